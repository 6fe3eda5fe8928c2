/*
 * Connects the colour window with the colour manager, which holds the points, the selection and
 * the saved schemes. Setup creates the buttons and input fields first and binds to the manager's
 * events afterwards, because the handler for these events writes into those fields. Edits run from
 * a control to the manager, and its events bring the selected point back into the controls through
 * setters that don't notify, so the two directions don't feed each other. Each scheme in the list
 * is kept under the path of its file, and saving, replacing and deleting find it by that path.
 */
#include "dicom_ui/DICOMColorsUIManager.h"

#include "accounts/files/FileFolders.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom_ui/ColorSchemePicture.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/ui/ScrollView.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemBadges.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace Engine;
using namespace Brantor;
namespace fs = std::filesystem;

namespace {

DICOMColorManager& Colors() { return *DICOMColorManager::Instance(); }

constexpr const char* HounsfieldValue = "QX0414";

void ShowMessage(const std::string& text) { DialogueUIManager::Instance()->OpenOkDialogue(text); }

/// What isn't a number counts as 0, and one that is too large as the largest.
int WholeNumber(const std::string& text, float lowest, float highest) {
    // The limits apply before the cast, because a double beyond the range of int can't be
    // converted. The cast drops the fraction, so "12.9" becomes 12, and text without a number ends
    // at the lowest value if that is above 0.
    return int(std::clamp(std::strtod(text.c_str(), nullptr), double(lowest), double(highest)));
}

/// Halves go to the even neighbour.
std::string Rounded(float value) { return std::to_string(int(std::nearbyint(value))); }

} // namespace

Routine DICOMColorsUIManager::Begin() {
    const Handle<DICOMUIManager> shell = DICOMUIManager::instance();
    _DICOMColorizePanel = shell->Window<DICOMColorizePanel>(&DICOMUIManager::_DICOMColorizePanel);
    // Without the window nothing has been created or bound yet, so leaving here needs no cleanup.
    if (!_DICOMColorizePanel)
        co_return;
    const DICOMColorizePanel& panel = *_DICOMColorizePanel;
    shell->SetUpWindow(*_DICOMColorizePanel, "Colorize",
                       {panel._WindowTitleRect, panel._CloseColorsButtonPosition, nullptr}, "QX0424");
    CreateButtons();
    CreateInputs();
    FollowSlider();
    panel._Histogram->Begin();
    // The picker starts hidden and appears when its toggle is switched on.
    panel._ColorPicker->Object().SetActive(false);
    panel._ColorPicker->OnColorChosen.Add(*this,
                                          [](const Color& color) { Colors().UpdateCurrentNodeColor(color); });
    Colors().SelectNewNode.Add(*this, [this] { DisplayNodeInfo(); });
    Colors().OnColorsChanged.Add(*this, [this] { DisplayNodeInfo(); });
    // The events only tell of later changes, so the present selection is shown once by hand.
    DisplayNodeInfo();
    // Schemes that the manager already holds get their items here; those saved later get theirs in
    // Save.
    for (const auto& [file, function] : Colors()._SavedTransferFunctions)
        SetupNewTransferFunction(file, *function);
    co_await NextFrame();
}

Routine DICOMColorsUIManager::End() {
    Runtime::Current().Drop<DICOMColorsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void DICOMColorsUIManager::CreateButtons() {
    const DICOMColorizePanel& panel = *_DICOMColorizePanel;
    const Handle<ColorSchemeGraph> graph = panel._Histogram;
    CreateMode(panel._AddingNodesModeTogglePosition, "I0094", true,
               [graph](bool isOn) { graph->_AddingNodesMode = isOn; });
    // The panel for removing points is visible exactly while its mode is on, so both change in the
    // same handler.
    CreateMode(panel._RemovingNodesModeTogglePosition, "I0095", true,
               [graph, around = panel._RemovingNodesPanel](bool isOn) {
                   graph->_RemovingNodesMode = isOn;
                   around->SetActive(isOn);
               });
    // This toggle stays out of the group, so the picker can be open while points are added or
    // removed.
    CreateMode(panel._ColorPickerTogglePosition, "I0105", false, [this](bool isOn) {
        _DICOMColorizePanel->_ColorPicker->Object().SetActive(isOn);
        // DisplayNodeInfo leaves a hidden picker alone, so on opening it has to catch up with the
        // colour of the selected point.
        DisplayNodeInfo();
    });
    panel._ResetColorSchemeButton->OnClicked.Add(*this, [] {
        AnalyticsManager::RegisterEntry("Dicom/Colors/Reset");
        if (const Result<> reset = Colors().ResetColorScheme(); !reset)
            ShowMessage(reset.Why());
    });
    Button& save = *panel._ConfirmSavingColorSchemeButton;
    Languages::LanguagesController::Instance()->Translate(*save.Object().FindInChildren<Label>(), "QX0276");
    save.OnClicked.Add(*this, [this] { AskForName(); });
}

void DICOMColorsUIManager::CreateMode(const DICOMColorizePanel::Rect& place, const char* icon, bool isAlone,
                                      Action<bool> onSwitched) {
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(onSwitched),
        place, [&](MenuToggleInfo& info) {
            // The group is shared by the modes for adding and removing points, and sits on the
            // main window object.
            if (isAlone)
                info._Toggle->SetGroup(_DICOMColorizePanel->_ColorsMainWindow->Get<ToggleGroup>());
            AppUIManager::ShowAsTile(info);
        });
}

void DICOMColorsUIManager::CreateInputs() {
    const DICOMColorizePanel& panel = *_DICOMColorizePanel;
    _valueTitle = DICOMUIManager::CreateText(panel._HUInputTitleRect, HounsfieldValue);
    _currentNodeHU = CreateInput(panel._HUInputRect, [this](const std::string& text) {
        // The scale is read at each edit, not once at setup, so the limits are those of the volume
        // shown at that moment.
        const ValueScale scale = DICOMInfoHolder::instance()->Scale();
        const int value = WholeNumber(text, scale.first, scale.last);
        // The limited number goes back into the field, so that the user sees what was applied:
        // typing 5000 on a scale that ends at 3000 leaves 3000. The manager then gets it as a
        // share of the scale.
        _currentNodeHU->SetTextWithoutNotify(std::to_string(value));
        Colors().SetCurrentNodeValue(scale.ShareOf(float(value)));
    });
    DICOMUIManager::CreateText(panel._AlphaInputTitleRect, "QX0415");
    _currentNodeAlpha = CreateInput(panel._AlphaInputRect, [this](const std::string& text) {
        // The field works in percent and the manager in shares: 35 becomes 0.35, and 150 is cut to
        // 100 and becomes 1.
        const int percent = WholeNumber(text, 0, 100);
        _currentNodeAlpha->SetTextWithoutNotify(std::to_string(percent));
        Colors().SetCurrentNodeAlpha(float(percent) / 100);
    });
}

Handle<InputField> DICOMColorsUIManager::CreateInput(const DICOMColorizePanel::Rect& place,
                                                     std::function<void(const std::string&)> onTyped) {
    Handle<InputField> field;
    AppUIManager::Instance()->CreateInputfieldItem(
        UIData()._InputfieldTemplate, *place->Parent(), "0", {}, place, [&](InputFieldInfo& info) {
            // The callback has to run before the call returns, because the handler is bound
            // through this handle right below.
            field = info._InputField;
            info._InputFieldText->SetAlignment(Alignment::MiddleCenter);
            info._PlaceHolderText->SetAlignment(Alignment::MiddleCenter);
            KeepPainted(info);
        });
    field->OnEndEdit.Add(*this, std::move(onTyped));
    return field;
}

void DICOMColorsUIManager::FollowSlider() {
    SliderRange& range = *_DICOMColorizePanel->_HUSlider;
    // The least distance between both ends, so that the graph never gets a part with no width.
    // With the upper end at 0.5, dragging the lower one to 0.45 stops it at 0.399. The end that
    // isn't dragged stays where it is.
    constexpr float Narrowest = 0.101f;
    range.SetBounds(0, 1);
    range.SetMinValueWithoutNotify(0);
    range.SetMaxValueWithoutNotify(1);
    // Reads both ends back from the slider, so the handlers below have to store the limited value
    // before they call it.
    const auto zoom = [&range, this] {
        _DICOMColorizePanel->_Histogram->Zoom(range.value(), range.valueMax());
    };
    range.onValueChanged.Add(*this, [&range, zoom](float value) {
        range.SetMinValueWithoutNotify(std::min(value, range.valueMax() - Narrowest));
        zoom();
    });
    range.onValueMaxChanged.Add(*this, [&range, zoom](float value) {
        range.SetMaxValueWithoutNotify(std::max(value, range.value() + Narrowest));
        zoom();
    });
}

/// Of the selected point.
void DICOMColorsUIManager::DisplayNodeInfo() {
    const std::vector<TFControlPoint> nodes = Colors()._ColorSchemeNodes();
    const int index = Colors()._CurrentNodeIndex;
    // An index below zero or past the last point counts as no selection and hides the inputs. The
    // second case matters when the list has become shorter than the index.
    const bool isSelected = index >= 0 && index < int(nodes.size());
    _DICOMColorizePanel->_NodeInputPanel->SetActive(isSelected);
    if (!isSelected)
        return;
    const TFControlPoint& node = nodes[std::size_t(index)];
    // The unit is asked for each time, so the title follows the volume. With a point selected, a
    // volume has to be there.
    const VolumeDatasetRef volume = DICOMInfoHolder::instance()->_Volume->_GlobalDataset;
    Languages::LanguagesController::Instance()->Translate(
        *_valueTitle, volume->IsInHounsfieldUnits() ? HounsfieldValue : "Value");
    // Only the shown text is rounded: an alpha of 0.354 reads 35, and since the setter doesn't
    // notify, the point keeps its exact value.
    _currentNodeAlpha->SetTextWithoutNotify(Rounded(node.alphaPoint.alphaValue * 100));
    _currentNodeHU->SetTextWithoutNotify(
        Rounded(DICOMInfoHolder::instance()->Scale().ValueAt(node.colorPoint.dataValue)));
    const Handle<Tools::ColorPicker> picker = _DICOMColorizePanel->_ColorPicker;
    // Opacity is left out of the comparison by setting it to 1, as it has its own field. A colour
    // that the picker already has isn't set again, so a change that began in the picker ends here.
    if (picker->Object().IsSwitchedOn() && picker->CurrentColor != node.colorPoint.colourValue.WithAlpha(1))
        picker->SetColorExternal(node.colorPoint.colourValue);
}

void DICOMColorsUIManager::SetupNewTransferFunction(const fs::path& file,
                                                    const DICOMTransferFunction& function) {
    // Saving under a taken name comes here with a file that already has an item; without this the
    // list would show it twice.
    RemoveColorSchemeButton(file);
    const std::string name = file.filename().string();
    const bool isBuiltIn = DICOMColorManager::IsDefaultColorScheme(name); // these have texts
    SceneObject& item = AppUIManager::Instance()->CreateItemButton(
        _DICOMColorizePanel->_SchemeTemplate, *_DICOMColorizePanel->_TransferFunctionContainer, "",
        isBuiltIn ? name : "", [this, file] { Apply(file); }, _DICOMColorizePanel->_ColorSchemeRect,
        [&](ItemButtonInfo& info) {
            info._Foreground->SetTexture(ColorSchemePicture::Strip(function));
            // The strip is a single pixel high, so it has to stretch to fill the item.
            info._Foreground->SetKeepAspect(false);
            // A built-in name went in as the label above, to be looked up as a text; a name that a
            // user has given must appear as it was typed.
            if (!isBuiltIn)
                info.ShowOwnName(name);
            info.ActivateBorderOnHover();
            KeepPainted(info);
        });
    item.SetName(name);
    ItemButtonInfo& info = *item.Get<ItemButtonInfo>();
    constexpr float LabelHeight = 28; // these are lower than other items
    AsRect(&info._Label->Transform())->SetHeight(LabelHeight);
    // Uses the same height as the label, so that the picture ends where the label begins.
    info._Mask->Area().SetOffsetMin({0, LabelHeight});
    SizeBadges(info);
    // The handlers hold their own copy of the path, because they run long after the reference
    // passed in here is gone.
    AddBadge(_DICOMColorizePanel->_BadgeTemplate, info, *info._ButtonsLayout, "I0116",
             [this, file] { ConfirmDeletion(file); });
    _ColorSchemes[file.string()] = info;
}

void DICOMColorsUIManager::RemoveColorSchemeButton(const fs::path& file) {
    // Finding nothing is normal, since new files pass through here too. The object is destroyed
    // first, because the pointer leads into the entry that is erased next.
    if (const auto* item = _ColorSchemes.Find(file.string()))
        (*item)->Object().Destroy();
    _ColorSchemes.Erase(file.string());
}

void DICOMColorsUIManager::Apply(const fs::path& file) {
    if (const Result<> applied = Colors().ApplyColorScheme(file); !applied)
        ShowMessage(applied.Why());
}

void DICOMColorsUIManager::AskForName() {
    // The answer can come after this manager has ended, so the handle is tested and a late answer
    // is dropped.
    const auto save = [self = Handle(this)](const std::string& name) {
        if (self)
            self->SaveAs(name);
    };
    DialogueUIManager::Instance()->OpenUserInputDialogue("QX0058", save, "QX0294", "QX0301");
}

void DICOMColorsUIManager::SaveAs(const std::string& name) {
    if (name.empty())
        return ShowMessage("QX0489");
    AnalyticsManager::RegisterEntry("Dicom/Colors/NewColorScheme");
    std::error_code unknown; // saving tells what is wrong
    // The order matters: a path is only formed from a name that passes as a file name. Malformed
    // and built-in names count as not taken, so they skip the question and go straight to Save,
    // which shows the reason if they are refused.
    const bool isTaken = FileFolders::IsName(name) && !DICOMColorManager::IsDefaultColorScheme(name) &&
                         fs::exists(Colors().FileOf(name), unknown);
    // With no current function there is nothing to replace a file with, so the question would be
    // pointless.
    if (!isTaken || !Colors()._CurrentTransferFunction()) {
        Save(name);
        return;
    }
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0286",
        [this, name] {
            // The message appears only on success, as Save has already shown the reason for a
            // failure.
            if (Save(name))
                ToastMessageUIManager::Instance()->ShowToastMessage(
                    Languages::Translated("Saved at") + ": " + Colors().FileOf(name).string(), 1);
        },
        {}, {}, {}, name);
}

bool DICOMColorsUIManager::Save(const std::string& name) {
    const Result<fs::path> file = Colors().SaveNewColorScheme(name);
    if (!file) {
        ShowMessage(file.Why());
        return false;
    }
    SetupNewTransferFunction(*file, *Colors()._CurrentTransferFunction());
    Apply(*file);
    // The look-up isn't tested, because SetupNewTransferFunction has just stored an item under
    // this same path.
    const SceneObject& item = (*_ColorSchemes.Find(file->string()))->Object();
    // The list may be scrolled elsewhere, so it is moved to where the saved scheme can be seen.
    item.FindInParents<ScrollView>()->Show(*item.Get<AnchoredRect>());
    return true;
}

void DICOMColorsUIManager::ConfirmDeletion(const fs::path& file) {
    const std::string name = file.filename().string();
    // Built-in schemes carry the deletion badge like the others, so they are turned away here,
    // before any question.
    if (DICOMColorManager::IsDefaultColorScheme(name))
        return ShowMessage("QX0378");
    AnalyticsManager::RegisterEntry("Dicom/Colors/Delete");
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0285",
        [this, file] {
            // The item goes only once the file is deleted; after a failure the scheme stays in the
            // list and can still be used.
            if (const Result<> deleted = Colors().DeleteColorScheme(file))
                RemoveColorSchemeButton(file);
            else
                ShowMessage(deleted.Why());
        },
        {}, {}, {}, name);
}
