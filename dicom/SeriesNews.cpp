/*
 * Joins the translated notices about an imported series into a single toast. With both flags set
 * it has two lines, the damaged slices first; with neither, no toast appears.
 */
#include "dicom/SeriesNews.h"

#include "dicom/SeriesImport.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/ToastMessageUIManager.h"

#include <string>
#include <utility>

void TellWhatLacked(const VolumeDataset& imported) {
    std::string news;
    for (const auto& [isSo, text] : {std::pair(imported.lacksSlices, SeriesImportTexts::Lacking),
                                     {imported.hasFilledSlices, SeriesImportTexts::Filled}}) {
        if (isSo)
            news += (news.empty() ? "" : "\n") + Languages::Translated(std::string(text));
    }
    if (!news.empty())
        ToastMessageUIManager::Instance()->ShowToastMessage(news, 5);
}
