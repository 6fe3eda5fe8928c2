#include "quiz/QuizTimeController.h"

#include "quiz/QuizController.h"
#include "quiz/QuizSession.h"

void QuizTimeController::OnUpdate(float seconds) {
    constexpr int SecondsPerMinute = 60;
    const Engine::Handle<QuizSession> quiz = QuizSession::Instance();
    if (!quiz || quiz->QuizModule != QuizSession::QuizModules::Exam)
        return;
    QuizController& exam = *QuizController::Instance();
    if (int(exam.timer / SecondsPerMinute) >= int(exam._SelectedTime))
        return exam.EndExam();
    exam.SetTimer(exam.timer + seconds);
}
