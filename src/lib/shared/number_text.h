// Numbers as a user reads and types them.
#pragma once

#include <string>
#include <string_view>

std::string FormatNumberText(double value);  // all its decimals, without zeros at the end

// The number of a dimension, its digits in groups where the settings of dimensions want them.
std::string SeparateDimNumber(std::string_view number);

// A scale is shown as a fraction where a simple one matches, and typed as a number or as two with one of + - * /
// between them.
std::string FormatFraction(double value);
double EvalSimpleExpression(std::string_view typed);  // 0 where it cannot be read
