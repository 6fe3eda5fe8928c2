#pragma once

#include "core/input/InputManager.h"
#include "core/scheduling/Manager.h"
#include "engine/SceneObject.h"
#include "interaction/parts/AnatomyFadeController.h"
#include "interaction/parts/IsolateController.h"
#include "interaction/parts/PartReading.h"
#include "interaction/selection/SelectionController.h"

#include <memory>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

class AnatomyModule;

/// What a user can switch on for the selected parts, or for all others.
enum class PartTool { Hide, Fade, FadeOther };

/// What a user can do with the selected parts. The others in the room see it too, and what they do comes the
/// same way.
class PartToolsManager : public Engine::Tracked, public Manager {
public:
    /// There is always one; its tools exist while a module with parts is open.
    static Engine::Handle<PartToolsManager> s_Instance();
    // Null while no such module is open.
    static Engine::Handle<SelectionController> s_SelectionController();
    static Engine::Handle<AnatomyFadeController> s_FadeController();
    static Engine::Handle<IsolateController> s_IsolateController();
    /// Only in the anatomy module.
    static Engine::Handle<PartReading> s_Reading();

    void ManageSelectedPartsVisibility(bool hides);
    // All that are selected; never true for none.
    bool AreSelectedHidden() const;
    bool AreSelectedFaded() const;
    /// Until it is spawned again.
    void HidePart(const std::string& partId);
    void Fade(bool value);
    void FadeOther(bool value);
    /// Where somebody else has begun, or a saved scene. With none, none are.
    void ContinueFadingOthers(const std::vector<std::string>& faded,
                              const std::vector<std::string>& standingOut);
    void Isolate(bool value);
    void ToggleMultiSelection(bool value);
    /// The same by the user's own hand, which the others in the room follow.
    void SwitchMultiSelection(bool value);
    // What hands have pulled out goes back: with the model to its place, or the pieces of a microscopic one.
    void ResetPartTool();
    void ResetMicroscopic();

    Engine::Event<PartTool, bool> OnToolUsed; // by whomever
    /// When parts have been changed otherwise.
    void TellWhatWasDoneToSelected();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    using Ids = std::vector<std::string>;
    Ids SelectedIds() const;
    // The same with parts that others have chosen.
    void Hide(const Ids& ids, bool hides);
    void Fade(const Ids& ids, bool value);
    void FadeOther(const Ids& standingOut, bool value);
    void Isolate(const Ids& ids, bool value);
    /// The windows tell of what is selected.
    void TellUse(PartTool tool, const Ids& ids, bool isOn);
    /// The others in the room see by themselves that it is over.
    void StopFadingOthers();
    void FollowModel(AnatomyModule& module);
    void FollowRoom();

    Input::ActionHolder _ctrlToggleMultiselect, __delToggleHide;
    std::unique_ptr<SelectionController> _selection;
    std::unique_ptr<AnatomyFadeController> _fade;
    std::unique_ptr<IsolateController> _isolate;
    std::unique_ptr<PartReading> _reading;
};

} // namespace Brantor::Anatomy
