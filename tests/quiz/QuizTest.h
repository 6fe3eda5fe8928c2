/*
 * Base for the quiz tests: it opens the lobby and the quiz, then drives an exam through the quiz's
 * own objects. OpenQuiz or EnterQuiz has to come first, then Begin, after which Pick, AnswerWith
 * and Next work on the question shown. The ASSERTs in these helpers leave the helper, not the test
 * that called it.
 */
#pragma once

#include "anatomy/AnatomyDataManager.h"
#include "core/persistence/SimpleXmlList.h"
#include "quiz/QuizController.h"
#include "quiz/QuizSelectablePart.h"
#include "quiz/QuizSession.h"
#include "quiz/SaveQuizHistoryXml.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"

#include <string>
#include <vector>

/// The quiz with the questions and the body that come along.
class QuizTest : public ApplicationTest {
protected:
    using ApplicationTest::ApplicationTest;
    using QuizModules = QuizSession::QuizModules;

    void OpenQuiz(Brantor::AppOptions options = {.service = "none"}) {
        OpenLobby(std::move(options));
        EnterQuiz();
    }
    /// From the lobby.
    void EnterQuiz() {
        // Cleared so that the wait below ends with a module opened from here on; an older entry
        // would end it at once.
        modules.clear();
        LobbyManager::Instance()->OpenQuiz();
        ASSERT_TRUE(WaitUntil([this] { return !modules.empty(); }));
        RunFor(1);
    }
    void LeaveQuiz() {
        app->Close(Brantor::AppModule::Quiz);
        WaitForLobby();
    }
    static QuizSession& Module() { return *QuizSession::Instance(); }
    static QuizController& Quiz() { return *QuizController::Instance(); }
    static Brantor::Anatomy::AnatomyDataManager& Body() {
        return *Brantor::Anatomy::AnatomyDataManager::Instance();
    }

    /// The exams that the user's folder keeps.
    static std::vector<XmlHistoryResult> History() {
        // Built anew at each call, so a test sees what is stored at that moment. The entries are
        // copied out because the list ends with this function.
        const Brantor::Utilities::Files::SimpleXmlList<XmlHistoryResult> list("QuizHistory");
        std::vector<XmlHistoryResult> history;
        for (const auto& result : list._List())
            history.push_back(*result);
        return history;
    }

    // The systems and the time are set before the quiz is created. If they yield another number of
    // questions than asked for, the exam isn't started.
    void Begin(const std::vector<std::string>& systems, int questions, float minutes) {
        for (const std::string& system : systems)
            Quiz().AddSystem(system);
        Quiz()._SelectedTime = minutes;
        Quiz().CreateQuiz(questions);
        ASSERT_EQ(Quiz()._questions().size(), std::size_t(questions));
        Quiz().StartQuiz();
        WaitForQuestion();
    }
    /// Until it is on show.
    void WaitForQuestion() {
        ASSERT_TRUE(WaitUntil([] { return !LoadingUIManager::Instance()->Object().IsActive(); }));
    }
    // Selects the part directly, without a pointer, so it doesn't matter what covers it. The part
    // must already be spawned.
    static void Pick(const std::string& id) { Body().SpawnedObject(id)->Get<ISelectable>()->OnSelect(); }
    static void AnswerWith(const std::string& id) {
        Pick(id);
        Quiz().ApplyAnswer();
    }
    void Next() {
        Quiz().NextQuestion();
        WaitForQuestion();
    }
};
