// The windows of 用語.
#pragma once

#include "app/cmdarch/terms/label.h"

// Which term comes next, and of which set. Its buttons edit the terms and the look of that set. False: it stays.
bool AskForTerm(std::vector<TermSet>& sets, int& set, const std::vector<Decoration>& decorations, int& continues,
                LabelStyle& style);

// 飾り設定. The set's look is stored at once. A leader with several lines, 連続引出線, is one; vertical texts have
// none.
void AskForLook(TermSet& set, const std::vector<Decoration>& decorations, int& continues, LabelStyle& style);
