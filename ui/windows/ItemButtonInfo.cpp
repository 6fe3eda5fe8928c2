#include "ui/windows/ItemButtonInfo.h"

using namespace Engine;

void ItemButtonInfo::ActivateBorderOnHover() {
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
