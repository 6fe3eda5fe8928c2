/*
 * Prepares the two columns on a thumbnail and fills them with small buttons. Both functions work
 * on the places held by the ItemButtonInfo, whose size AddBadge passes on by way of
 * `_ButtonPosition`.
 */
#include "ui/windows/ItemBadges.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;

void SizeBadges(const ItemButtonInfo& item) {
    constexpr Vector2 Size(32, 28);
    // Where fingers need room, 32 x 28 becomes 51.2 x 44.8; the spacing of 4 stays the same.
    const float scale = FingerRoom::Current().IsNeeded() ? 1.6f : 1;
    for (const Handle<AnchoredRect>& place : {item._ButtonPosition, item._BadgePosition})
        place->SetSize(scale * Size);
    for (const Handle<Transform>& column : {item._ButtonsLayout, item._BadgesLayout})
        column->Object().Get<VerticalLayout>()->SetSpacing(4);
}

SceneObject& AddBadge(const Template& badge, const ItemButtonInfo& item, Transform& column,
                      const std::string& icon, Action<> onClicked) {
    return Brantor::AppUIManager::Instance()->CreateMenuButton(badge, column, icon, "", ItemStatus::Active,
                                                               std::move(onClicked), item._ButtonPosition,
                                                               KeepPainted, {}, 3);
}
