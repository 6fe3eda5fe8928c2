#pragma once

#include "engine/Record.h"
#include "engine/Result.h"
#include "quiz/CurrentAnswerInfo.h"

#include <optional>
#include <string>
#include <vector>

/// An exam as the user's history keeps it.
struct XmlHistoryResult {
    struct Answer {
        std::optional<std::string> QuestionID;
        std::optional<std::string> AnswerText;                                     // the part that was picked
        std::optional<std::string> Correct, Rationale, QuestionStem, QuestionLead; // none are kept
        std::optional<std::string> RegionalID, Category;
        RECORD(Answer, QuestionID, AnswerText, Correct, Rationale, QuestionStem, QuestionLead, RegionalID,
               Category)
    };

    std::string ResultDate;           // as this machine writes dates
    std::string ResultScore;          // "3 / 5"
    std::string ResultCompletionTime; // in the user's language
    std::vector<Answer> ResultQuestions;
    RECORD(XmlHistoryResult, ResultDate, ResultScore, ResultCompletionTime, ResultQuestions)
};

/// Adds exams to the history in the user's folder.
class SaveQuizHistoryXml {
public:
    /// `score` is the number of right answers.
    static Engine::Result<> SaveResulttoHistoryXml(const std::string& score,
                                                   const std::string& completionTime,
                                                   const std::vector<CurrentAnswerInfo>& exam);
};
