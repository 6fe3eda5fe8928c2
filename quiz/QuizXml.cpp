/*
 * Turns the quiz's XML text into questions. A sound document is read element by element; a damaged
 * one is cut into single questions, each parsed by itself. Either way reading stops at the first
 * question that can't be used, and those before it are kept.
 */
#include "quiz/QuizXml.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/XmlText.h"

#include <optional>

using namespace Engine;

namespace {

using XmlQuestion = QuizXml::XmlQuestion;

/// Reads the members of one element, and notices when one is missing that has to be there.
class QuestionReader {
public:
    explicit QuestionReader(const XmlElement& question) : _question(question) {}

    std::string Needed(const char* name) {
        // Once false it stays false, so one check at the end covers all the needed members, in
        // whatever order they are read.
        _isWhole = _isWhole && _question.Child(name);
        return Optional(name);
    }
    std::string Optional(const char* name) const { return WholeText(_question.Child(name)); }
    bool IsWhole() const { return _isWhole; }

private:
    XmlElement _question;
    bool _isWhole = true;
};

/// None for one that lacks something.
std::optional<XmlQuestion> ReadQuestion(const XmlElement& element) {
    QuestionReader reader(element);
    XmlQuestion question;
    question.QuestionID = reader.Needed("QuestionID");
    question.RegionalID = reader.Needed("RegionalID");
    const std::string systems = reader.Needed("BodySystemID");
    for (const std::string_view system : Split(systems, ','))
        question.BodySystemIDs.emplace_back(system);
    question.QuestionStem = reader.Needed("QuestionStem");
    question.QuestionLead = reader.Optional("QuestionLead");
    // The right answer comes first, the wrong ones after it. Four of these are needed, but only
    // two of the text ones below; each list still gets five entries, so an answer keeps its
    // position.
    question.Distractors = {reader.Needed("DistractorCorrect"), reader.Needed("Distractor1"),
                            reader.Needed("Distractor2"), reader.Needed("Distractor3"),
                            reader.Optional("Distractor4")};
    question.TextDistractors = {reader.Needed("TextDistractorCorrect"), reader.Needed("TextDistractor1"),
                                reader.Optional("TextDistractor2"), reader.Optional("TextDistractor3"),
                                reader.Optional("TextDistractor4")};
    question.Difficulty = reader.Needed("Difficulty");
    question.Rationale = reader.Needed("Rationale");
    return reader.IsWhole() ? std::optional(question) : std::nullopt;
}

/// Of a document that is damaged further on.
std::vector<XmlQuestion> ReadUpToDamage(std::string_view text) {
    // The closing bracket belongs to the search text, so that <QuestionID> isn't taken for the
    // start of a question.
    constexpr std::string_view Begin = "<Question>", End = "</Question>";
    std::vector<XmlQuestion> questions;
    for (std::size_t at = text.find(Begin); at != text.npos; at = text.find(Begin, at)) {
        const std::size_t end = text.find(End, at);
        // Reaches to the end of the closing tag: for "<Question>ab</Question>" at 0 the tag is
        // found at 12, and 12 + 11 - 0 = 23. Without a closing tag the rest of the text is taken,
        // which doesn't parse and ends the loop.
        const std::size_t length = end == text.npos ? text.npos : end + End.size() - at;
        const Result<XmlDocument> document = XmlDocument::Parse(text.substr(at, length));
        const std::optional<XmlQuestion> question = document ? ReadQuestion(document->Root()) : std::nullopt;
        if (!question)
            break;
        questions.push_back(*question);
        at += length;
    }
    return questions;
}

} // namespace

// One answer may name several parts: "a, b" gives "a" and "b", without the space.
std::vector<std::string> QuizXml::XmlQuestion::CorrectParts() const {
    std::vector<std::string> parts;
    for (const std::string_view part : Split(DistractorCorrect(), ','))
        parts.emplace_back(Trimmed(part));
    return parts;
}

void QuizXml::LoadQuestionsXml(std::string_view quiztext) {
    const Result<XmlDocument> document = XmlDocument::Parse(quiztext);
    if (!document) {
        Log::Error("The quiz's questions are damaged: " + document.Why());
        // Parsing the whole failed, so the sound questions in front of the damage are rescued from
        // the raw text.
        const std::vector<XmlQuestion> sound = ReadUpToDamage(quiztext);
        Questions.insert(Questions.end(), sound.begin(), sound.end());
        return;
    }
    for (const XmlElement& element : document->Root().Children()) {
        if (element.Name() != "Question")
            continue;
        const std::optional<XmlQuestion> question = ReadQuestion(element);
        // Ends the loading here: the questions before this one stay, those after it aren't read.
        if (!question)
            return Log::Error("A question of the quiz isn't whole, in line " +
                              std::to_string(document->LineOf(element)));
        Questions.push_back(*question);
    }
}
