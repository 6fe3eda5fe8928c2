#pragma once

#include "engine/Box.h"
#include "engine/Handle.h"
#include "quiz/QuizSelectablePart.h"

#include <string>
#include <vector>

/// Lights the right parts of a question that is reviewed, and moves the camera to them.
class QuizSelectionController : public Engine::Tracked {
public:
    /// Of these, those that are in the scene, in place of others.
    void SelectParts(const std::vector<std::string>& ids);
    void DeselectSelectedParts();

private:
    void MoveCamera() const;

    std::vector<std::string> _Multiselectionids;
};
