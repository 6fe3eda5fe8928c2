#pragma once

#include "anatomy/FadeController.h"

#include <utility>

namespace Brantor::Anatomy {

/// Fades the selected parts, or all others.
class AnatomyFadeController : public FadeController {
public:
    void Fade(const std::vector<std::string>& parts, bool value);
    /// All but these. Switched off, it brings back exactly what it faded.
    void FadeOther(std::vector<std::string> standingOut, bool value);
    /// What is selected from now on stands out instead of what was.
    void FollowSelection();
    /// Not once all that it faded have come back in another way.
    bool AreOthersFaded() const;
    // For somebody who goes on with it elsewhere.
    const std::vector<std::string>& FadedOthers() const { return _fadedOthers; }
    const std::vector<std::string>& StandingOut() const { return _standingOut; }
    void Continue(std::vector<std::string> fadedOthers, std::vector<std::string> standingOut) {
        _fadedOthers = std::move(fadedOthers);
        _standingOut = std::move(standingOut);
    }

private:
    void FadeOtherPart(const std::string& id);
    void LetStandOut(std::vector<std::string> parts);

    std::vector<std::string> _fadedOthers;
    std::vector<std::string> _standingOut; // among them
};

} // namespace Brantor::Anatomy
