#include "anatomy_ui/authoring/PhotoBooth.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SavedPart.h"
#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Files.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/PcZoomController.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>
#include <cstdio>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace Brantor::DevelopmentTools {

namespace {

constexpr const char* Root = "Status";

void Say(const std::string& message) { DialogueUIManager::Instance()->OpenOkDialogue(message); }

bool IsModuleReady() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    return module && module->_InitializationFinished;
}

std::string ThreeDecimals(float value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.3f", double(value));
    return text;
}

const std::string& IdOf(const std::shared_ptr<ActionThumbnailTime>& moment) { return moment->_ActionID; }

/// Else it would lead to another folder.
bool IsFileName(const std::string& name) {
    return name.find_first_of(std::string_view("/\\\0", 3)) == name.npos && name.find("..") == name.npos;
}

} // namespace

/// What the model can show, and how that is written.
struct PhotoBooth::Mode {
    ModelModes mode;
    const char *name, *folder;
    const char* missing; // nothing is shown there
    std::string (*id)();
    Result<> (*save)(PhotoBooth&, const std::filesystem::path&, const std::string& id);
};

const PhotoBooth::Mode PhotoBooth::Modes[] = {
    {ModelModes::Model, "Regional", "Regional", "Invalid regional",
     [] { return RegionalManager::Instance()->_CurrentTextAssetName; },
     [](PhotoBooth& booth, const std::filesystem::path& file, const std::string&) {
         return booth.SaveRegionalPreconXML(file);
     }},
    {ModelModes::Action, "Action", "Action", "Invalid action",
     [] { return ActionsManager::Instance()->_CachedActionId(); },
     [](PhotoBooth& booth, const std::filesystem::path& file, const std::string&) {
         return booth.SaveActionPreconXML(file);
     }},
    {ModelModes::Micro, "Microscopic", "Microscopic", "Invalid micro",
     [] { return MicroscopicManager::Instance()->CachedMicroscopicId(); },
     [](PhotoBooth& booth, const std::filesystem::path& file, const std::string& id) {
         return booth.SaveMicroThumbnail(file, id == "MI07001000" || id == "MI14002000");
     }},
};

const PhotoBooth::Mode* PhotoBooth::PresentMode() {
    const auto found = std::ranges::find(Modes, AnatomyModule::Instance()->ModelMode(), &Mode::mode);
    return found == std::end(Modes) ? nullptr : found;
}

void PhotoBooth::OnCreated() {
    _folder = Runtime::Current().DataFolder() / "Precons";
    for (const Mode& mode : Modes) {
        for (const char* kind : {"XML", "Thumbnails"}) {
            std::error_code ignored; // writing tells what is wrong
            std::filesystem::create_directories(_folder / mode.folder / kind, ignored);
        }
    }
    _actionsFramesXML.emplace("ActionFrames", _folder / "Action");

    _ExportCurrentPrecon->OnClicked.Add(*this, [this] { CreateFilesForCurrentPrecon(); });
    _ExportNewPrecon->OnClicked.Add(*this, [this] { CreateFilesForNewPrecon(); });
    _ZoomValue->SetText("1");
    _PanValue->SetText("1");
    _ZoomSlider->OnValueChanged.Add(*this, [this](float value) {
        if (const Handle<PcZoomController> zoom = PcZoomController::s_Instance()) {
            zoom->_TempSensitivity = value;
            _ZoomValue->SetText(ThreeDecimals(value));
        }
    });
    _PanSlider->OnValueChanged.Add(*this, [this](float value) {
        if (const auto model = ModelTransformInteractionControllerPC::s_Instance()) {
            model->_TempSensitivity = value;
            _PanValue->SetText(ThreeDecimals(value));
        }
    });
}

void PhotoBooth::OnUpdate(float) {
    const bool isReady = IsModuleReady();
    _Panel->SetActive(isReady);
    _PreviewImageRectTransform->Object().SetActive(isReady);
    const Mode* mode = isReady ? PresentMode() : nullptr;
    _ModuleText->SetText(mode ? mode->name : "");
    _IDText->SetText(mode ? mode->id() : "");
    _ExportNewPrecon->Object().SetActive(mode && mode->mode == ModelModes::Model);
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!isReady || !camera)
        return;
    const Vector2 canvas = _CanvasRectTransform->Size();
    const ViewPlace& place = camera->Place(); // beside windows
    _PreviewImageRectTransform->SetSize(Vector2(canvas.y * place.size));
    _PreviewImageRectTransform->SetAnchoredPosition(place.axis * canvas / 2.0f);
}

void PhotoBooth::CreateFilesForCurrentPrecon() {
    if (!IsModuleReady())
        return Say("Anatomy module not initialised yet");
    const Mode* mode = PresentMode();
    if (!mode)
        return Say("Invalid anatomy mode");
    const std::string id = mode->id();
    if (id.empty())
        return Say(mode->missing);
    Export(*mode, id);
}

void PhotoBooth::CreateFilesForNewPrecon() {
    if (!IsModuleReady())
        return Say("Anatomy module not initialised yet");
    const Mode* mode = PresentMode();
    if (!mode || mode->mode != ModelModes::Model)
        return Say("Invalid anatomy mode");
    if (AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty())
        return Say("No parts selected");
    const auto save = [self = Handle(this), mode](const std::string& name) {
        if (self)
            self->Export(*mode, name);
    };
    DialogueUIManager::Instance()->OpenUserInputDialogue("Enter precon name", save, "QX0294", "QX0301",
                                                         "QX0294", IsFileName,
                                                         "A name can't have \"/\", \"\\\" or \"..\" in it.");
}

void PhotoBooth::Export(const Mode& mode, const std::string& id) {
    const std::filesystem::path folder = _folder / mode.folder;
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    const Result<> pictured = TakeTransparentScreenshot(*camera, _ThumbnailSize, _ThumbnailSize,
                                                        folder / "Thumbnails" / (id + ".png"));
    const Result<> saved = pictured ? mode.save(*this, folder / "XML" / (id + ".xml"), id) : pictured;
    if (!saved)
        Say(saved.Why());
}

Result<> PhotoBooth::TakeTransparentScreenshot(Camera& camera, int width, int height,
                                               const std::filesystem::path& file) {
    const Color background = camera.Background(), outline = camera.Outline();
    const float glow = camera.Glow();
    camera.SetBackground({0, 0, 0, 0});
    camera.SetOutline({0, 0, 0, 0});
    camera.SetGlow(0);
    const Picture picture = Runtime::Current().Drawing().Capture(camera, width, height);
    camera.SetBackground(background);
    camera.SetOutline(outline);
    camera.SetGlow(glow);
    const Result<> written = WriteFile(file, ToPng(picture));
    if (written)
        ToastMessageUIManager::Instance()->ShowToastMessage(
            Languages::Translated("Saved at") + ": " + file.string(), 2);
    return written;
}

void PhotoBooth::FillPose(SavedPose& view) {
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    view.ModelPosition = model.LocalPosition();
    view.ModelRotation = model.LocalRotation();
    view.CameraPosition = Session::Current()._PlayerController->Transform().LocalPosition();
}

Result<> PhotoBooth::SaveRegionalPreconXML(const std::filesystem::path& file) {
    Precon view;
    FillPose(view);
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
        view.Parts.push_back(SavedPart{id, part->_Fade(), part->ShownBeside()}.ToText());
    return WriteFile(file, ToXml(view, Root));
}

Result<> PhotoBooth::SaveActionPreconXML(const std::filesystem::path& file) {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    const auto moment = std::make_shared<ActionThumbnailTime>();
    moment->_ActionID = actions->_CachedActionId();
    moment->_Time = actions->GetActionTime();
    const auto& moments = _actionsFramesXML->_List();
    const auto old = std::ranges::find(moments, moment->_ActionID, IdOf);
    if (old != moments.end()) {
        if (const Result<> removed = _actionsFramesXML->RemoveElement(std::shared_ptr(*old)); !removed)
            return removed;
    }
    if (const Result<> added = _actionsFramesXML->AddElement(moment); !added)
        return added;

    Precon view;
    FillPose(view);
    for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
        view.Parts.push_back(id);
    return WriteFile(file, ToXml(view, Root));
}

Result<> PhotoBooth::SaveMicroThumbnail(const std::filesystem::path& file, bool dissect) {
    Micro view;
    FillPose(view);
    view.Dissect = dissect;
    return WriteFile(file, ToXml(view, Root));
}

void PhotoBooth::TestSpawnActionAndJumpToTime() {
    if (!ActionsManager::Instance()->ActionXmlFiles().Find(TestActionID))
        return;
    ActionsManager::Instance()->EnableAction(TestActionID, {}, [self = Handle(this)] {
        if (!self)
            return;
        const auto& moments = self->_actionsFramesXML->_List();
        const auto moment = std::ranges::find(moments, self->TestActionID, IdOf);
        if (moment != moments.end())
            ActionsManager::Instance()->SetToTime((*moment)->_Time);
    });
}

} // namespace Brantor::DevelopmentTools
