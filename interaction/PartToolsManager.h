#pragma once

#include "core/input/InputManager.h"
#include "core/scheduling/Manager.h"
#include "core/util/SpeechPlayer.h"
#include "engine/SceneObject.h"
#include "interaction/AnatomyFadeController.h"
#include "interaction/CadaverImages.h"
#include "interaction/Clinical.h"
#include "interaction/IsolateController.h"
#include "interaction/SelectionController.h"

#include <memory>
#include <string>
#include <vector>

class MenuButtonInfo;

namespace Brantor::Anatomy {

/// What a user can do with the selected parts. Others in the room see it too.
class PartToolsManager : public Engine::Tracked, public Manager {
public:
    /// There is always one; its tools exist while a module with parts is open.
    static Engine::Handle<PartToolsManager> s_Instance();
    // Null while no such module is open.
    static Engine::Handle<SelectionController> s_SelectionController();
    static Engine::Handle<AnatomyFadeController> s_FadeController();
    static Engine::Handle<IsolateController> s_IsolateController();
    static Engine::Handle<CadaverImages> s_CadaverImages();
    static Engine::Handle<Anatomy::Clinical> s_Clinical();

    void ManageSelectedPartsVisibility(bool hides);
    /// From the room.
    void HideSelectedListener(bool hides);
    void HidePart(const std::string& partId);
    bool DoHiddenPartsExist() const { return !_hiddenParts.empty(); }
    void Fade(bool value);
    void FadeOther(bool value);
    void Isolate(bool value);
    void ToggleMultiSelection(bool value);
    /// The same by the user's own hand, which the others in the room follow.
    void SwitchMultiSelection(bool value);
    /// Opens a view about the selected part, or closes it.
    void Cadaver(bool value);
    void Clinical(bool value);
    void DeselectAllParts();
    void ResetPartTools();
    /// Reads a name aloud; the button can't be pressed meanwhile. Web builds have no voice.
    Engine::Action<const std::string&, MenuButtonInfo&> ReadText;

    Engine::Event<> NotifyUIResetButton; // the selected part has been hidden from elsewhere
    Engine::Event<> OnHideSelectedPartByPressingDelete;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateSpeaker();
    void ReadTTS(const std::string& text, MenuButtonInfo& button);
    void SetHidden(bool hides);
    void HideByKey();
    void FollowSelection();

    std::vector<Engine::Handle<Engine::SceneObject>> _hiddenParts; // in the order of hiding
    Input::ActionHolder _ctrlToggleMultiselect, __delToggleHide;
    Engine::Handle<SpeechPlayer> _TTSSpeaker;
    std::unique_ptr<SelectionController> _selection;
    std::unique_ptr<AnatomyFadeController> _fade;
    std::unique_ptr<IsolateController> _isolate;
    std::unique_ptr<CadaverImages> _cadaver;
    std::unique_ptr<Anatomy::Clinical> _clinical;
};

} // namespace Brantor::Anatomy
