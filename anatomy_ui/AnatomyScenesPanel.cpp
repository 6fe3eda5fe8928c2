/*
 * Dresses the thumbnails in the window of kept scenes: stretches the picture over its button and
 * lays small buttons and a sign on top. The methods change the item handed in, not the panel, and
 * so are const.
 */
#include "anatomy_ui/AnatomyScenesPanel.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

// Without a fixed aspect the picture leaves no empty strips beside it.
void AnatomyScenesPanel::FitThumbnail(ItemButtonInfo& item) const {
    item._Foreground->Area().Fill();
    item._Foreground->SetKeepAspect(false);
}

void AnatomyScenesPanel::AddBadge(ItemButtonInfo& item, Engine::Transform& column, const std::string& icon,
                                  Action<> onClicked) const {
    AppUIManager::Instance()->CreateMenuButton(_BadgeTemplate, column, icon, "", ItemStatus::Active,
                                               std::move(onClicked), item._ButtonPosition, KeepPainted, {},
                                               3);
}

// Made as a child of the picture, so it moves and goes with it.
void AnatomyScenesPanel::AddDownloadSign(ItemButtonInfo& item) const {
    AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, item._Foreground->Transform(),
                                              "I0096", {}, [](ItemImageInfo& sign) {
                                                  constexpr float Side = 56;
                                                  sign._ItemImage->Area().SetSize(Vector2(Side));
                                              });
}
