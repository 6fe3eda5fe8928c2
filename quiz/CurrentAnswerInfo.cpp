/*
 * Keeps the picked part as the answer; matching one of the right parts is enough.
 */
#include "quiz/CurrentAnswerInfo.h"

#include <algorithm>

void CurrentAnswerInfo::ApplyAnswer(const std::string& partId) {
    const std::vector<std::string> right = _Question.CorrectParts();
    _AnswerId = partId;
    _AnswerIsCorrect = std::ranges::find(right, partId) != right.end();
}
