/*
 * Puts a toggle into the part window that hands its state to MicroscopicManager, and keeps it in
 * step with the model. The manager holds the real state: whenever the model changes or is
 * dissected, the toggle is set from it without notifying, so that TakeHalfOff isn't called again
 * from within the manager's own event. The toggle's row starts hidden and is seen only while the
 * model can be dissected.
 */
#include "anatomy_ui/parts/DissectTool.h"

#include "anatomy/MicroscopicManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr const char *Icon = "I0068", *Name = "QX221";

void TakeHalfOff(bool isOff) { MicroscopicManager::Instance()->TakeHalfOff(isOff); }

} // namespace

void DissectTool::Create(const ::PartToolsPanel& panel) {
    const auto keep = [this](auto& element) {
        _DissectToggle = element._Toggle;
        KeepPainted(element);
    };
    // The place for a bare icon goes first, and the place for a tool with a name is the fallback.
    // A panel with neither gets no toggle, no reset button and no bindings.
    const ::PartToolsPanel::Rect icon = panel._DissectToggleRect, place = icon ? icon : panel._DissectRect;
    if (!place)
        return;
    if (icon)
        AppUIManager::Instance()->CreateIconToggle(UIData()._MenuToggleTemplate, *place->Parent(), Icon, "",
                                                   ItemStatus::Active, TakeHalfOff, place, keep);
    else
        AppUIManager::Instance()->CreatePartToolTemplate(*place->Parent(), TakeHalfOff, Icon, Name, place, {},
                                                         {}, keep);
    const Handle<SceneObject> row = place->Parent()->Object();
    row->SetActive(false);
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    if (VRLabelManager::s_instance()) // only hands pull pieces out
        CreateReset(*panel._VoiceButtonRect);
    // The row is switched as a whole, so what surrounds the toggle there goes with it.
    models->OnModelChanged.Add(*this, [this, models, row] {
        _DissectToggle->SetIsOnWithoutNotify(models->IsDissected());
        row->SetActive(models->IsDissectable());
    });
    models->OnDissected.Add(*this,
                            [this, models] { _DissectToggle->SetIsOnWithoutNotify(models->IsDissected()); });
}

void DissectTool::CreateReset(AnchoredRect& place) {
    const auto keep = [](MenuButtonInfo& button) {
        button.Object().SetName("ResetPieces");
        button.Object().SetActive(false);
        const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
        // The button itself is the listener, as CreateReset is static and keeps nothing. It is
        // seen only if pieces are out when the model changes.
        models->OnModelChanged.Add(button, [&button, models] {
            button.Object().SetActive(!models->_SpawnedMicroscopicPartsObjects.IsEmpty());
        });
        KeepPainted(button);
    };
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *place.Parent(), "I0055", "", ItemStatus::Active,
        [] { PartToolsManager::s_Instance()->ResetMicroscopic(); }, place, keep);
}

} // namespace Brantor::Anatomy
