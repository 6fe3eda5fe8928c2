#pragma once

#include "engine/Routine.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

class PartState;

/// Which way a part goes when it fades.
enum class Fading { Out, In };

/// Makes parts of the model see-through, and solid again.
class FadeController : public Engine::Tracked {
public:
    static constexpr float FADE_DURATION = 0.3f;

    FadeController();

    /// Out slowly, from the first opacity to the second; in at once. Replaces what the object was doing.
    void FadeObject(Engine::SceneObject& object, Fading fading, float from, float to);

    // Unknown ids are ignored, and so are parts that are what they should be already. One that isn't there
    // yet comes like this.
    void FadeOutPart(const std::string& partId);
    void FadeInPart(const std::string& partId);
    /// Only its look, at once: for parts that come faded.
    void ForceFadeOutPart(const std::string& partId);

private:
    struct Running {
        Engine::Handle<Engine::SceneObject> object;
        float from, to, seconds = 0;
    };

    void FadeWhole(const PartState& part, Fading fading, float from, float to);
    /// One for all that fade at the moment.
    static Engine::Routine Advance(Engine::Handle<FadeController> controller);

    float _fadeAlpha;
    std::vector<Running> _running;
    bool _isAdvancing = false;
};

} // namespace Brantor::Anatomy
