#pragma once

#include "anatomy/FadeController.h"

#include <string>
#include <vector>

/// Fades all that isn't a right answer.
class QuizFadeController : public Brantor::Anatomy::FadeController {
public:
    /// Pieces of parts are right ones too.
    void FadeOther(const std::vector<std::string>& rightIds);
};
