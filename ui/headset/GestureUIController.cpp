/*
 * Builds four direction icons for one hand and shows them as a panel in which HighLight gives one
 * of them the selection colour. Initialize has to come first, because the icon handles that all
 * the other steps go through are filled while the icons are created. Opening and closing switch
 * only the images, so the object itself stays active and its visibility is a separate matter.
 */
#include "ui/headset/GestureUIController.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <utility>

using namespace Engine;
using namespace Brantor;

void GestureUIController::Initialize(bool isLeftHand) {
    // The flag is set before the icons are made, so a second call makes no more of them. It also
    // keeps the icons of the first hand, whatever it is told then.
    if (!std::exchange(_initialized, true))
        CreateIcons(isLeftHand);
    Object().SetActive(true);
    ClosePanel();
}

void GestureUIController::CreateIcons(bool isLeftHand) {
    // Pointers to members let one loop fill all four handles. A right hand uses the same image
    // four times, so only the turn tells its icons apart: -90 about z for up, and 180 about x as
    // well for down.
    const struct {
        Handle<AnchoredRect> place;
        Icon GestureUIController::* icon;
        const char* leftId;
        Vector3 left, right; // how it is turned
    } icons[] = {
        {UpIconRect, &GestureUIController::UpIcon, "I0047", {0, 0, 0}, {0, 0, -90}},
        {LeftIconRect, &GestureUIController::LeftIcon, "I0059", {0, 0, 180}, {0, 0, 0}},
        {RightIconRect, &GestureUIController::RightIcon, "I0059", {0, 0, 0}, {0, 0, 0}},
        {DownIconRect, &GestureUIController::DownIcon, "I0047", {0, 0, 0}, {180, 0, -90}},
    };
    for (const auto& [place, icon, leftId, left, right] : icons) {
        const Vector3& turn = isLeftHand ? left : right;
        // The callback has to run before this call returns: it holds the loop's variables by
        // reference, and Initialize closes the icons right afterwards.
        AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, *place->Parent(),
                                                  isLeftHand ? leftId : "I0057", place,
                                                  [&](ItemImageInfo& made) {
                                                      this->*icon = made._ItemImage;
                                                      made.Transform().SetLocalEuler(turn);
                                                      _GesturesColoredElements.push_back(made);
                                                  });
    }
}

void GestureUIController::OpenPanel() {
    for (const Icon& icon : Icons())
        icon->SetEnabled(true);
}

void GestureUIController::ClosePanel() {
    for (const Icon& icon : Icons()) {
        icon->SetEnabled(false);
        // Without this, the icon highlighted last would still stand out when the panel opens
        // again.
        icon->SetColor(ThemeManager::Instance()->_CurrentTheme._FontColor);
    }
}

void GestureUIController::HighLight(const Icon& icon) {
    OpenPanel();
    const UITheme& theme = ThemeManager::Instance()->_CurrentTheme;
    for (const Icon& each : Icons())
        each->SetColor(each == icon ? theme._SelectionColor : theme._FontColor);
}

void GestureUIController::SetUiTheme(const UITheme& theme) {
    PanelBase::SetUiTheme(theme);
    Repaint(_GesturesColoredElements);
}
