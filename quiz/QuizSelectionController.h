#pragma once

#include "engine/Box.h"
#include "engine/Handle.h"
#include "quiz/QuizSelectablePart.h"

#include <string>
#include <vector>

/// Lights parts that aren't picked: the right ones of a question that is reviewed, to which it moves the
/// camera, and during an exam the answer.
class QuizSelectionController : public Engine::Tracked {
public:
    /// Of these, those that are in the scene, in place of others.
    void LightParts(const std::vector<std::string>& ids);
    /// Moves the camera to them too.
    void SelectParts(const std::vector<std::string>& ids);
    void DeselectSelectedParts();

private:
    void MoveCamera() const;

    std::vector<std::string> _Multiselectionids;
};
