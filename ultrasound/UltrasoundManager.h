#pragma once

#include "anatomy/PartState.h"
#include "core/persistence/SimpleXmlList.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "engine/drawing/Material.h"
#include "multiuser/bus/RoomConnection.h"
#include "ultrasound/ProbePosition.h"
#include "ultrasound/USProbesSettings.h"
#include "ultrasound/USSystemColor.h"
#include "ultrasound/UltraProbeController.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Ultrasound {

class BedLift;

/// What the ultrasound module shows, whatever its windows look like: a body on its bed, a probe on its skin,
/// what is set for the probe, and the places that the user has saved for it.
class UltrasoundManager : public Engine::Component {
public:
    RECORD(UltrasoundManager, ProbeTemplate, ProbeStartPos, ProbeStartRot, SystemsColors, USProbeSettings)
    using Position = std::shared_ptr<ProbePosition>;

    /// That of the open module.
    static Engine::Handle<UltrasoundManager> Instance();

    Engine::Handle<UltraProbeController> Probe;
    USProbeSet CurrentProbeSettings;
    float CurrentDepth = 0.1f;

    // Body and probe, in the order of the start.
    void CreateProbe(Engine::Transform& body);
    /// All systems but joints and nerves, one after another.
    Engine::Routine SpawnUSBody();
    /// For a part that comes into the scene: its layer, and how the probe sees it.
    void AssignPartSelectionScript(Engine::SceneObject& part, Brantor::Anatomy::PartState& state);
    /// The same for all that are there.
    void ChangeShader();
    /// From now on the parts of this system answer like this.
    void ChangeCapColor(const USSystemColor& color);
    /// All systems answer by their impedance alone.
    void ChangeSystemsColors();
    /// Of all parts in the scene, system by system, each followed by those of its subparts.
    static std::vector<std::shared_ptr<const Engine::Material>> GetMaterialsFromInstantiatedParts();
    void ChangeModelGender(bool isMale);
    Engine::Event<bool> OnGenderChanged; // whether it is male now
    /// Puts probe and cloth on the skin as it is now.
    void Settle();

    // The probe's type, and what is set for it. Whoever changes something, the room hears of it, and those
    // who show it by events.
    void LoadProbe(USProbesIDs type);
    void ChangeDepth(float depth) { Change(ProbeSettings::Depth, depth); }
    void ChangeNoiseOpactiy(float opacity) { Change(ProbeSettings::Noise, opacity); }
    void ChangeAttenuation(float attenuation) { Change(ProbeSettings::Attenuation, attenuation); }
    /// To where this type of probe begins.
    void ResetProbeSettings();
    /// How far down a linear probe looks, whose picture is less high than its reach.
    void ChangeLinearCamSlide(float place);

    Engine::Event<const USProbeSet&> OnProbeLoaded; // its ranges and defaults
    Engine::Event<ProbeSettings, float> OnSettingChanged;
    Engine::Event<float, float> OnLinearReach; // the range of the slide, which begins at its end
    Engine::Event<float> OnLinearMoved;

    // The user's places for the probe. The list changes also when its file can't be written.
    const std::vector<Position>& ProbePositions() const { return _ProbePositions->_List(); }
    Engine::Result<> SaveProbePosition(const std::string& name);
    void LoadProbePosition(const ProbePosition& position);
    Engine::Result<> RemoveProbePosition(const std::string& id);
    Engine::Result<> ClearAllProbePositions();
    Engine::Event<const Position&> OnPositionSaved;

    /// Shows somebody who enters the room late what the others see.
    void RestoreClient();
    Engine::Event<const Player*> OnClientRestored; // null: all others. For what else they see

protected:
    void OnCreated() override;

private:
    BedLift& Bed() const;
    Engine::Routine SpawnSystem(std::string id);
    const USProbeSet* SettingsOf(USProbesIDs type) const;
    void FollowRoom();
    void FollowSkin();
    /// Puts probe and cloth on the skin, but leaves a probe that others in the room move from now on.
    Engine::Action<> SettlingFromNow(Engine::Action<> onEnd);
    void SettleProbe(Engine::Action<> onEnd);
    void SettleCloth();
    void Change(ProbeSettings setting, float value);
    void Apply(ProbeSettings setting, float value);
    void ApplyDefaults();
    void ApplyDepth(float depth);
    void ScaleRectangle(const Engine::Handle<Engine::SceneObject>& rectangle, float scale);
    void PlaceCamera(float height, float halfHeight);
    void ChangeDepthLinear(float depth);
    void PlaceLinearPicture(float place);
    float HighestLinearPlace() const;
    float LowestLinearPlace(float depth) const;
    Engine::Routine Restore(std::optional<Player> player);

    Engine::Template ProbeTemplate;
    Engine::Vector3 ProbeStartPos{0}, ProbeStartRot{0};
    std::vector<USSystemColor> SystemsColors;
    USProbesSettings USProbeSettings;

    std::optional<Utilities::Files::SimpleXmlList<ProbePosition>> _ProbePositions;
    Engine::Action<> _settle; // when the skin comes; nothing before all other parts had their turn
    float _cameraHeight = 0;  // as authored, for a depth of 0.1
    float _noise = 0, _attenuation = 0, _linearPlace = 0;
};

} // namespace Brantor::Ultrasound
