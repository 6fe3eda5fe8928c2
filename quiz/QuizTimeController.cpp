/*
 * Adds the seconds of each update to the exam's timer; outside an exam time stands still, and once
 * it is up the exam ends.
 */
#include "quiz/QuizTimeController.h"

#include "quiz/QuizController.h"
#include "quiz/QuizSession.h"

void QuizTimeController::OnUpdate(float seconds) {
    const Engine::Handle<QuizSession> quiz = QuizSession::Instance();
    if (!quiz || quiz->QuizModule != QuizSession::QuizModules::Exam)
        return;
    QuizController& exam = *QuizController::Instance();
    if (exam.IsTimeUp())
        return exam.EndExam();
    exam.SetTimer(exam.timer + seconds);
}
