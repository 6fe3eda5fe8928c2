#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// The questions of one file, in its order.
struct QuizXml {
    struct XmlQuestion {
        std::string QuestionID;
        std::string RegionalID;                 // the view that is shown with it
        std::vector<std::string> BodySystemIDs; // under which it is asked: "N01000000"
        std::string QuestionStem,
            QuestionLead; // the case, and what is asked about it; the second may be empty
        /// Parts, and what each is called; the right one first. Those at the end may be empty.
        std::array<std::string, 5> Distractors, TextDistractors;
        std::string Difficulty; // "1" to "5"
        std::string Rationale;

        /// One part's id or several with "," between them, each of which is right.
        const std::string& DistractorCorrect() const { return Distractors[0]; }
        std::vector<std::string> CorrectParts() const;
        const std::string& TextDistractorCorrect() const { return TextDistractors[0]; }
        const std::string& SelectedCategory() const { return BodySystemIDs.front(); }
    };

    std::vector<XmlQuestion> Questions;

    /// Adds those of a document, up to the first that isn't whole.
    void LoadQuestionsXml(std::string_view quiztext);
};
