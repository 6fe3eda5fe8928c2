/*
 * Changes how a thumbnail looks: its name, its picture and its hover border. The border is driven
 * by three stored actions, which the pointer handlers in the class run.
 */
#include "ui/windows/ItemButtonInfo.h"

using namespace Engine;

void ItemButtonInfo::ShowOwnName(const std::string& name) {
    _Label->SetActive(true);
    _LabelText->SetText(name);
}

void ItemButtonInfo::FillWithPicture() {
    _Foreground->Area().Fill();
    _Foreground->SetKeepAspect(false);
}

void ItemButtonInfo::ActivateBorderOnHover() {
    // The actions hold a copy of the handle and check it on each call, since the border may be
    // gone by then.
    const auto show = [border = _HoverBorder](bool shown) {
        return [border, shown] {
            if (border)
                border->Object().SetActive(shown);
        };
    };
    _HoverOn = show(true);
    _HoverOff = show(false);
    _ItemClicked = show(false);
}
