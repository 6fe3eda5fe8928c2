#pragma once

#include "anatomy/PartState.h"
#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "tools/ToolProfile.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Brantor::Tools {

/// Spreads the parts of the body, so that one sees what lies between them. Each moves straight away from the
/// body's middle, the further the higher the level is and the larger what is shown.
class Explode : public Engine::Component, public Manager {
public:
    RECORD(Explode)

    /// What they spread around, in the model's own measure.
    struct Seen {
        Engine::Vector3 middle{0}, size{0}; // of the parts' places, and of all together
        float reach = 0;                    // their mean distance from there
        std::int32_t parts = 0;             // in the scene
    };

    bool ExplodeEnabled() const { return _isExplosionToolEnabled; }
    float _currentExplodeValue() const { return _level; }
    const Tools::ExplodeSettings& ExplodeSettings() const;
    /// When the parts began to spread, while they do.
    const std::optional<Seen>& SeenBefore() const { return _before; }

    /// Off, all parts go back to where they were.
    void UpdateExplosionStatus(bool status);
    /// Kept on the steps between the smallest and the largest value.
    void UpdateExplosionLevelFromUI(float level);
    /// Of a saved scene, whose parts stand at their places.
    void UpdateExplosionFromSave(float level);

    Engine::Event<bool> OnSwitched;      // not by the user's own switch
    Engine::Event<float> OnLevelChanged; // whoever has changed it

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct SpreadPart {
        Engine::Handle<Anatomy::PartState> part;
        Engine::Handle<Engine::Transform> holder; // of its subsystem
        Engine::Vector3 way;                      // at the largest level
        Engine::Vector3 from{0};                  // where it began to glide

        void Move(const Engine::Vector3& spread) const;
    };

    void Spread(bool status);
    void SetLevel(float level);
    void ResetExplosion();
    /// The level that can be seen.
    float Target() const { return _isExplosionToolEnabled ? _level : 0; }
    Engine::Routine Glide();
    void Settle();
    /// Without moving them.
    void TakeParts();
    void PopulateParts();
    float FurthestWay() const;
    float WidenedAt(float level) const;
    static void Widen(float widened);
    void MoveParts(float level);

    bool _isExplosionToolEnabled = false;
    float _level = 0;
    std::vector<SpreadPart> _parts;
    std::optional<Seen> _before;
    Seen _around; // the same, as long as no other parts are in the scene
    Engine::Running _glide;
};

} // namespace Brantor::Tools
