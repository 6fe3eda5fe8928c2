/*
 * Marks the thumbnails of files that are only in the cloud with a picture laid on their
 * foreground.
 */
#include "anatomy_ui/scenes/AnatomyScenesPanel.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

void AnatomyScenesPanel::AddDownloadSign(ItemButtonInfo& item) const {
    AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, item._Foreground->Transform(),
                                              "I0096", {}, [](ItemImageInfo& sign) {
                                                  // No place is handed over above, so the size is set
                                                  // here, 56 by 56.
                                                  constexpr float Side = 56;
                                                  sign._ItemImage->Area().SetSize(Vector2(Side));
                                              });
}
