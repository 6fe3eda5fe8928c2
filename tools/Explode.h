#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "tools/ToolProfile.h"

#include <vector>

namespace Brantor::Tools {

/// Spreads the parts of the body, so that one sees what lies between them. Each moves straight away from the
/// body's middle, the further the higher the level is and the larger what is shown.
class Explode : public Engine::Component, public Manager {
public:
    RECORD(Explode)

    bool ExplodeEnabled() const { return _isExplosionToolEnabled; }
    float _currentExplodeValue() const { return _level; }
    const Tools::ExplodeSettings& ExplodeSettings() const;

    /// Off, all parts go back to where they were.
    void UpdateExplosionStatus(bool status);
    /// Kept on the steps between the smallest and the largest value.
    void UpdateExplosionLevelFromUI(float level);
    /// Of a saved scene, whose parts stand at their places.
    void UpdateExplosionFromSave(float level);

    Engine::Event<bool> OnSwitchedByRoom;
    Engine::Event<float> OnLevelChanged; // whoever has changed it

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct SpreadPart {
        Engine::Handle<Engine::Transform> transform;
        Engine::Vector3 startLocalPosition, direction;
    };

    void Spread(bool status);
    void SetLevel(float level);
    void ResetExplosion();
    /// First back, so that all start from their places.
    Engine::Routine GatherAndSpread();
    Engine::Routine GlideTo(float level);
    /// The same without the way.
    void Arrive();
    void TakeParts();
    void PopulateParts();
    void ShowFrom(float spread);
    void MoveParts(float spread);

    bool _isExplosionToolEnabled = false;
    float _level = 0;
    float _spread = 0; // where the parts are now, as a level
    std::vector<SpreadPart> _parts;
    float _furthest = 0, _furthestInWorld = 0; // way at the largest level
    Engine::Vector2 _size{1};                  // of what is shown, in the world, before it spreads
    Engine::Running _glide;
};

} // namespace Brantor::Tools
