/*
 * Runs the windows for scenes and presets with one set of methods, and keeps what differs between
 * them in the two rows of Kinds. Begin sets up each window that exists and ties its entry in
 * _windows to the row of the same index. A save goes from SaveClicked, which checks and may ask,
 * to Save, which writes and adds the result to the list. A click in the list, a finished fetch and
 * a shared file all end in Open. The listeners hold references into _windows, so the entries must
 * live as long as the bindings.
 */
#include "dicom_ui/DICOMScenesUIListeners.h"

#include "accounts/files/FileFolders.h"
#include "accounts/settings/PlayerRegistry.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom_ui/DICOMPresetsPanel.h"
#include "dicom_ui/DICOMScenesPanel.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/NotSaved.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;

namespace {

using Save = void (DICOMScenesManager::*)(const std::string&, const VolumeDatasetMetaData&,
                                          DICOMScenesManager::OnWritten, DICOMScenesManager::Existing);
using Load = void (DICOMScenesManager::*)(const AssetFile&);

bool IsVolumeShown() { return DICOMInfoHolder::instance()->IsDICOM_Visible(); }

// Gives the id of the text that names the obstacle, or null if the scene can be saved. The volume
// is tested first: with no volume and an empty name the result is QX0361, whereas WhyNoPreset
// tests the name first and gives QX0332.
const char* WhyNoScene(const std::string& name) {
    return !IsVolumeShown() ? "QX0361" : name.empty() ? "QX0331" : nullptr;
}

const char* WhyNoPreset(const std::string& name) {
    return name.empty() ? "QX0332" : !IsVolumeShown() ? "QX0362" : nullptr;
}

VolumeDatasetMetaData DescribeScene() {
    // This mark is what SceneFilter compares later to keep scenes of headsets and of other devices
    // apart.
    VolumeDatasetMetaData metaData{._IsVR = Platform::Current()._IsVR()};
    // Without a picture of the view, the scene is still described, just with no thumbnail.
    if (const std::optional<Picture> picture = DICOMManipulation::Instance()->PictureOfView())
        metaData.SetThumbnail(*picture);
    return metaData;
}

VolumeDatasetMetaData DescribePreset() {
    std::vector<Color> colors;
    // The order of the nodes is kept, so the first node's colour becomes the lowest band of the
    // thumbnail.
    for (const TFControlPoint& node : DICOMColorManager::Instance()->_ColorSchemeNodes())
        colors.push_back(node.colorPoint.colourValue);
    VolumeDatasetMetaData metaData;
    metaData.SetThumbnail(DICOMScenesUIListeners::ColorBands(colors));
    return metaData;
}

/// All kinds of scenes lie in one folder: those of headsets too, and what rooms leave there for a moment.
FileItems::Filter SceneFilter() {
    // Both values are read once, when SetUp asks for the filter, and not again for each file.
    return [isVR = Platform::Current()._IsVR(), restored = PlayerRegistry::GetDicomRestoreScene()](
               const std::string& name, const VolumeDatasetMetaData& metaData) {
        return metaData._IsVR == isVR && name != restored;
    };
}

FileItems::Filter NoFilter() { return {}; }

} // namespace

/// What differs between the windows.
struct DICOMScenesUIListeners::Kind {
    const char *function, *title;
    const char *placeholderId, *placeholder;
    // Serves to list the files in SetUp and to find the window for a shared file in TakeShared, so
    // the two kinds need different types.
    std::string (*fileType)();
    FileItems::Filter (*filter)();
    const char* (*whyNot)(const std::string& name); // the id of a text, if this can't be saved now
    const char *overwrite, *overwrittenName;        // the question, and what stands for the name in it
    const char* saved;                              // as the usage is counted
    // Called when the file is about to be written, after any question has been answered, so it
    // describes the volume as it is then.
    VolumeDatasetMetaData (*describe)();
    ::Save save;
    ::Load load;
};

// The rows are filled by position, in the order of the fields of Kind. Their own order counts too:
// Begin passes 0 for scenes and 1 for presets, and reads the scenes' function name from Kinds[0].
const DICOMScenesUIListeners::Kind DICOMScenesUIListeners::Kinds[] = {
    {"Scenes", "QX0428", "QX0330", "Enter new Scene name...", DICOMScenesManager::SceneFileType, SceneFilter,
     WhyNoScene, "QX0433", "#sceneName#", "Dicom/Scenes/NewScene", DescribeScene,
     &DICOMScenesManager::SaveSceneFile, &DICOMScenesManager::LoadSceneFile},
    {"Presets", "QX0429", "QX0335", "Enter new Preset name...", DICOMScenesManager::PresetFileType, NoFilter,
     WhyNoPreset, "QX0434", "#presetName#", "Dicom/Presets/NewPreset", DescribePreset,
     &DICOMScenesManager::SavePresetFile, &DICOMScenesManager::LoadPresetFile},
};

Routine DICOMScenesUIListeners::Begin() {
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    // A window that doesn't exist is skipped. Its entry in _windows then keeps a null kind, which
    // TakeShared tests for.
    if (const auto panel = shell.Window<DICOMScenesPanel>(&DICOMUIManager::_DICOMScenesPanel))
        co_await SetUp(0, *panel,
                       {panel->_WindowTitleRect, panel->_CloseScenesButtonPosition,
                        panel->_NewSceneNameInputfieldPosition, panel->_SaveSceneButton,
                        panel->_ScenesButtonsContainer});
    if (const auto panel = shell.Window<DICOMPresetsPanel>(&DICOMUIManager::_DICOMPresetsPanel))
        co_await SetUp(1, *panel,
                       {panel->_WindowTitleRect, panel->_ClosePresetsButtonPosition,
                        panel->_NewPresetNameInputfieldPosition, panel->_SavePresetsButton,
                        panel->_PresetsButtonsContainer});
    // A saved view that comes up outside VR closes the scenes window. The presets window is not
    // touched.
    DICOMLoader::Instance()->OnShown.Add(*this, [](const DICOMInformationRef& information) {
        if (information && !Platform::Current()._IsVR())
            DICOMUIManager::instance()->Switch(Kinds[0].function, false);
    });
    co_await NextFrame();
}

Routine DICOMScenesUIListeners::End() {
    Runtime::Current().Drop<DICOMScenesUIListeners>(); // with what it has bound
    co_await NextFrame();
}

Routine DICOMScenesUIListeners::SetUp(std::size_t index, PanelBase& panel, Places places) {
    const Kind& kind = Kinds[index];
    Window& window = _windows[index];
    // The name field is still null here; it is filled in below, before the listeners that read it
    // are bound.
    window = {&kind, places.items};
    DICOMUIManager::instance()->SetUpWindow(panel, kind.function, {places.title, places.close, nullptr},
                                            kind.title);
    AppUIManager::Instance()->CreateInputfieldItem(
        UIData()._InputfieldTemplate, *places.name->Parent(), kind.placeholder, {}, places.name,
        [&window](InputFieldInfo& info) {
            // SetUp uses window.name right after this call, so it relies on the field being made
            // before CreateInputfieldItem returns.
            window.name = info._InputField;
            KeepPainted(info);
        },
        kind.placeholderId, false, true);
    places.save->OnClicked.Add(*this, [this, &window] { SaveClicked(window); });
    window.name->OnSubmitted.Add(*this, [this, &window](const std::string&) { SaveClicked(window); });
    Languages::LanguagesController::Instance()->Translate(*places.save->Object().FindInChildren<Label>(),
                                                          "QX0296");
    places.items->OnChosen.Add(*this, [&window](const AssetFile& file) { Open(window, file, ""); });
    places.items->OnFetched.Add(
        *this, [&window](const AssetFile& file) { Open(window, file, FileItems::OpeningFetched); });
    // Clears a half-typed name when the window is closed. The event passes the name of the
    // function that was switched, hence the comparison with this window's own.
    if (!Platform::Current()._IsVR()) // where typing takes longer
        DICOMModule::Instance()->OnSwitched.Add(*this, [&window](const std::string& function, bool isOn) {
            if (!isOn && function == window.kind->function)
                window.name->SetText("");
        });
    co_await places.items->List(kind.fileType(), kind.filter());
}

void DICOMScenesUIListeners::SaveClicked(const Window& window) {
    const std::string name = window.name->Text();
    if (const char* why = window.kind->whyNot(name))
        return DialogueUIManager::Instance()->OpenOkDialogue(why);
    // A name that the list doesn't have is saved with Keep, without a question. Otherwise Replace
    // is passed, but only after a yes. The dialogue's handler holds a copy of the name, so the
    // answer applies to the name asked about even if the field has changed since.
    if (!window.items->HasHere(name))
        return Save(window, name, Existing::Keep);
    const char* token = window.kind->overwrittenName;
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        window.kind->overwrite, [this, &window, name] { Save(window, name, Existing::Replace); }, {}, {}, {},
        token, token, name);
}

void DICOMScenesUIListeners::Save(const Window& window, const std::string& name, Existing existing) {
    // Both paths from SaveClicked come through here, so one check covers them. It stands before
    // the counting and the cover, so a refused name leaves no trace of either.
    if (!FileFolders::IsName(name))
        return DialogueUIManager::Instance()->OpenOkDialogue(FileFolders::WhyNot(name));
    AnalyticsManager::RegisterEntry(window.kind->saved);
    LoadingUIManager::Instance()->Cover();
    const auto onWritten = [self = Handle(this), &window](const AssetFileTaskData& outcome) {
        // Done before the checks, so that the cover is lifted even if the manager or the list has
        // gone meanwhile. After that, self is tested first, because window lies inside the
        // manager.
        LoadingUIManager::Instance()->CloseLoadingScreen();
        if (!self || !window.items)
            return;
        // No file means that saving failed. The typed name stays in the field for another try, and
        // a name already taken gets a text of its own.
        if (!outcome._AssetFile) {
            Log::Warning(outcome._Message);
            const bool isTaken = outcome._State == AssetFileTaskState::NameExistsError;
            return DialogueUIManager::Instance()->OpenOkDialogue(isTaken ? "QX0365"
                                                                         : NotSaved::Text(outcome._Message));
        }
        window.items->Add(*outcome._AssetFile);
        window.name->SetText("");
    };
    ((*DICOMScenesManager::Instance()).*window.kind->save)(name, window.kind->describe(), onWritten,
                                                           existing);
}

void DICOMScenesUIListeners::Open(const Window& window, const AssetFile& file, const char* description) {
    // The description is empty for a file chosen in the list, and OpeningFetched for one that was
    // fetched or shared.
    LoadingUIManager::Instance()->Cover(description);
    ((*DICOMScenesManager::Instance()).*window.kind->load)(file);
}

bool DICOMScenesUIListeners::TakeShared(const AssetFile& file) {
    // The kind is tested before its fileType is called, since a window that was not set up has
    // none.
    const auto window = std::ranges::find_if(_windows, [&file](const Window& each) {
        return each.kind && each.kind->fileType() == file._FileType;
    });
    if (window == _windows.end())
        return false;
    window->items->AddShared(file);
    Open(*window, file, FileItems::OpeningFetched);
    return true;
}

Picture DICOMScenesUIListeners::ColorBands(const std::vector<Color>& colors) {
    constexpr int Side = 64;
    const Color grey(0.5f, 0.5f, 0.5f);
    // Without colours the height is 0 and the picture is plain grey. With more than 64 colours the
    // division gives 0 as well; the test in the loop then avoids dividing by it and stays with the
    // first colour.
    const int count = int(colors.size()), height = count > 0 ? Side / count : 0;
    Picture picture{.width = Side, .height = Side};
    for (int row = Side - 1; row >= 0; --row) { // the lowest is 0, and the picture's last
        // Three colours give a height of 64 / 3 = 21: rows 0 to 20 show the first, 21 to 41 the
        // second, and 42 to 63 the third. Row 63 alone would give 63 / 21 = 3, past the end, which
        // the minimum cuts to 2.
        const int band = height > 0 ? std::min(row / height, count - 1) : 0;
        const std::uint32_t pixel = (count > 0 ? colors[std::size_t(band)] : grey).WithAlpha(1).Packed();
        for (int x = 0; x < Side; ++x) {
            // The shift is by 8 * channel bits, so the lowest byte comes first: 0x44332211 is
            // stored as 11, 22, 33, 44.
            for (int channel = 0; channel < 4; ++channel)
                picture.pixels.push_back(std::uint8_t(pixel >> 8 * channel));
        }
    }
    return picture;
}
