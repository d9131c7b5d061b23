// Elements as lines of text, UTF-8, and back again: for scripts, their expectations and the drawings of the program.
//
//   line 0,0 100,0 layer=3 width=2
//   text 50,5 3 "事務室" align=6
//   group
//     circle 50,50 12.5
//
// An element is its kind, its geometry, and `name=value` for each attribute that is not the usual one. Points may have
// a third number, their level. What plug-ins keep with it shows as `data="3:KO_WIRX;62d:10000;120b:3"`: the first byte,
// then a text or a number of 8 (d), 4 (i), 2 (w) or 1 (b) bytes. Members stand below their group, two blanks further
// in. Angles are degrees. What follows "#" at the start of a line is a remark.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "lib/drawdb/drawdb.h"

namespace element_text {

std::string TextOf(const PX_DB& db);  // figure groups first

// Appends the elements. False, and what is wrong in which line, when one can't be read; those before it stay.
bool ReadElements(std::string_view text, PX_DB& db, std::string& error);

// The words of a line. Quotes keep blanks together and stay; \" and \\ stand for themselves within.
std::vector<std::string> WordsOf(std::string_view line);
std::string Quoted(std::string_view text);
std::string Unquoted(std::string_view word);

std::string NumberText(double value);      // up to six decimals
double ReadNumber(std::string_view word);  // throws std::runtime_error

}  // namespace element_text
