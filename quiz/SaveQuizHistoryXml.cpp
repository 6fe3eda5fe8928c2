/*
 * Turns a finished exam into one history record and adds it to the list named "QuizHistory". The
 * record carries the moment of saving, not of the start, and keeps of each question only ids: its
 * own, the picked part, the view and the first body system. Whether adding worked is passed
 * straight back to the caller.
 */
#include "quiz/SaveQuizHistoryXml.h"

#include "core/persistence/SimpleXmlList.h"

#include <ctime>
#include <iomanip>
#include <locale>
#include <sstream>

using Brantor::Utilities::Files::SimpleXmlList;

namespace {

/// That of this machine; the plain one where it names one that isn't installed.
std::locale LocaleOfMachine() {
    try {
        return std::locale("");
    } catch (const std::runtime_error&) {
        return std::locale::classic();
    }
}

std::string Now() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    const std::locale locale = LocaleOfMachine();
    // In the plain locale %x writes the year with two digits, so the format is spelled out there.
    // A name such as "C.UTF-8" counts as plain too.
    const bool isPlain = locale.name() == "C" || locale.name().find("C.") == 0;
    std::ostringstream text;
    text.imbue(locale);
    text << std::put_time(&local, isPlain ? "%m/%d/%Y %H:%M:%S" : "%x %X");
    return text.str();
}

} // namespace

Engine::Result<> SaveQuizHistoryXml::SaveResulttoHistoryXml(const std::string& score,
                                                            const std::string& completionTime,
                                                            const std::vector<CurrentAnswerInfo>& exam) {
    const auto result = std::make_shared<XmlHistoryResult>();
    result->ResultDate = Now();
    result->ResultScore = score + " / " + std::to_string(exam.size());
    result->ResultCompletionTime = completionTime;
    // SelectedCategory() takes the front of BodySystemIDs, so each question needs at least one
    // system by now.
    for (const CurrentAnswerInfo& answered : exam)
        result->ResultQuestions.push_back({.QuestionID = answered._Question.QuestionID,
                                           .AnswerText = answered._AnswerId,
                                           .RegionalID = answered._Question.RegionalID,
                                           .Category = answered._Question.SelectedCategory()});
    return SimpleXmlList<XmlHistoryResult>("QuizHistory").AddElement(result);
}
