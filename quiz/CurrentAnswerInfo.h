#pragma once

#include "quiz/QuizXml.h"

#include <optional>

/// A question that can be drawn for an exam, or has been, with the user's answer.
struct CurrentAnswerInfo {
    QuizXml::XmlQuestion _Question;
    int _CurrentIndex = 0;                // in the exam, from 1
    std::optional<std::string> _AnswerId; // the part that was picked; none until it is answered
    bool _AnswerIsCorrect = false;

    /// In place of an earlier answer.
    void ApplyAnswer(const std::string& partId);
};
