#pragma once

#include "anatomy/FadeController.h"

namespace Brantor::Anatomy {

/// Fades the selected parts, or all others.
class AnatomyFadeController : public FadeController {
public:
    void Fade(bool value);
    /// Switched off, it brings back exactly what it faded.
    void FadeOther(bool value);
    /// Not once all that it faded have come back in another way.
    bool AreOthersFaded() const;

private:
    std::vector<std::string> _fadedOthers;
};

} // namespace Brantor::Anatomy
