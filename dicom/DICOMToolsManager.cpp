#include "dicom/DICOMToolsManager.h"

#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Gliding.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMModule.h"
#include "dicom/tools/Distance.h"
#include "dicom/tools/Paint.h"
#include "dicom/tools/Pin.h"
#include "dicom/tools/ToolActions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/JsonDocument.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/Screenshot.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using namespace Brantor::Tools;

namespace {

/// The functions of the menu that have one of these tools, with their numbers in rooms.
constexpr struct {
    const char* function;
    ToolType tool;
    std::int32_t number;
} Functions[] = {
    {"Paint", ToolType::Paint, 8}, {"Pins", ToolType::Pin, 9}, {"Distance", ToolType::Distance, 10}};

constexpr ToolType Placing[] = {ToolType::Paint, ToolType::Pin, ToolType::Distance};

} // namespace

Handle<DICOMToolsManager> DICOMToolsManager::Instance() {
    return Runtime::Current().Single<DICOMToolsManager>();
}

Routine DICOMToolsManager::Begin() {
    if (!Brantor::Platform::Current()._IsVR())
        co_return;
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    _tools = holder._ToolsTemplate.Instantiate(holder.Scene(), &holder._Volume->Transform());
    FollowModule();
    FollowTools();
    FollowRoom();
}

Routine DICOMToolsManager::End() {
    if (_tools)
        _tools->Destroy();
    co_return;
}

void DICOMToolsManager::FollowModule() {
    DICOMModule::Instance()->OnSwitched.Add(*this, [this](const std::string& function, bool isOn) {
        const auto found =
            std::ranges::find_if(Functions, [&](const auto& each) { return each.function == function; });
        if (found == std::end(Functions))
            return;
        SetActiveTool(isOn ? found->tool : ToolType::None);
        ShareAction(ToolActions::Activate, std::int32_t(_ActiveTool), found->number);
    });
}

void DICOMToolsManager::FollowTools() {
    GetTool<Brantor::Tools::Pin>()->OnTyped.Add(*this, [](std::int32_t index, const std::string& text) {
        ShareAction(ToolActions::WritePin, std::int32_t(ToolType::Pin), text, index);
    });
    GetTool<Distance>()->OnPointMoved.Add(*this, [this](std::int32_t index, const DistancePoint& point) {
        const Distance::Pair pair = GetTool<Distance>()->Pairs().at(std::size_t(index));
        ShareAction(ToolActions::MovePoint, point.Transform().Position(), index,
                    pair->_StartPoint.Get() == &point, pair->DistanceText());
    });
}

Handle<VolumeTool> DICOMToolsManager::GetToolByType(ToolType type) const {
    if (_tools) {
        for (const Handle<VolumeTool>& tool : _tools->FindAllInChildren<VolumeTool>(Inactive::Include)) {
            if (tool->ToolID() == type)
                return tool;
        }
    }
    return nullptr;
}

bool DICOMToolsManager::CanPlaceTool() const {
    return DICOMInfoHolder::instance()->IsDICOM_Visible() && !LoadingUIManager::IsShown() &&
           NetworkManager::Instance()->CheckNet();
}

void DICOMToolsManager::SetActiveTool(ToolType type) {
    ReleaseTools(Author::User);
    _ActiveTool = type == ToolType::Screenshot ? ToolType::None : type;
    _volumeLock = GetToolByType(_ActiveTool) ? ModelLock{ModelControl::Move} : ModelLock();
    if (type == ToolType::Screenshot && _tools)
        Brantor::Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(
            TakeScreenshot([self = Handle(this)] {
                if (self)
                    self->ScreenshotCompleted();
            }));
}

void DICOMToolsManager::ReleaseTools(Author author) const {
    for (const ToolType type : Placing) {
        if (const Handle<VolumeTool> tool = GetToolByType(type))
            tool->ReleaseTool(author);
    }
}

void DICOMToolsManager::SetToolColor(ToolType type, const Color& color) {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    tool->ChangeColor(color);
    OnToolChanged(type);
    ShareAction(ToolActions::SetColor, std::int32_t(type), color);
}

void DICOMToolsManager::AdjustBrushSize(int steps) {
    const Handle<Paint> paint = GetTool<Paint>();
    paint->AdjustBrushSize(steps);
    OnToolChanged(ToolType::Paint);
    ShareAction(ToolActions::SizeBrush, steps, std::int32_t(ToolType::Paint), paint->BrushSize());
}

void DICOMToolsManager::ToggleToolInstancesVisibility(ToolType type, bool isVisible) {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    tool->SetVisible(isVisible);
    OnToolChanged(type);
    ShareAction(ToolActions::Remove, false, std::int32_t(type), isVisible);
}

void DICOMToolsManager::DeleteToolInstances(ToolType type) {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    tool->Reset();
    ShareAction(ToolActions::Remove, true, std::int32_t(type), false);
}

void DICOMToolsManager::Place(ToolType type, const Vector3& position, Author author) const {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    Gliding::End(tool->Transform()); // with the volume
    tool->PlaceTool(position, author);
}

void DICOMToolsManager::ActivateTool(const Vector3& position) {
    Place(_ActiveTool, position, Author::User);
    ShareAction(ToolActions::Place, false, false, position, Vector3(0), std::int32_t(_ActiveTool), {});
}

void DICOMToolsManager::UseContinousTool(const Vector3& position) {
    Place(_ActiveTool, position, Author::User);
    ShareAction(ToolActions::Place, true, false, position, Vector3(0), std::int32_t(_ActiveTool), {});
}

void DICOMToolsManager::ReleaseContinousTool(const Vector3& position) {
    const Handle<VolumeTool> tool = GetToolByType(_ActiveTool);
    if (!tool)
        return;
    tool->ReleaseTool(Author::User);
    std::optional<std::string> distance;
    if (const Handle<Distance> measured = GetTool<Distance>();
        _ActiveTool == ToolType::Distance && !measured->Pairs().empty())
        distance = measured->Pairs().back()->DistanceText();
    ShareAction(ToolActions::Place, true, true, position, {}, std::int32_t(_ActiveTool), distance);
}

void DICOMToolsManager::FollowRoom() {
    NetworkManager::Instance()->OnPlayersChanged.Add(*this, [this] {
        const int players = NetworkManager::Instance()->PlayerCount();
        if (players < std::exchange(_players, players)) // who has left won't end what he began
            ReleaseTools(Author::Room);
    });
    FollowAction(*this, ToolActions::Activate, [](std::int32_t tool, std::int32_t number) {
        const auto found =
            std::ranges::find_if(Functions, [number](const auto& each) { return each.number == number; });
        if (found != std::end(Functions) && NetworkManager::Instance()->IsEntitled())
            DICOMModule::Instance()->Switch(found->function, ToolType(tool) != ToolType::None);
    });
    FollowAction(*this, ToolActions::Place,
                 [this](bool isContinuous, bool isReleased, const Vector3& position,
                        const std::optional<Vector3>&, std::int32_t type, const std::optional<std::string>&) {
                     const Handle<VolumeTool> tool = GetToolByType(ToolType(type));
                     if (!tool || tool->IsContinuous() != isContinuous)
                         return;
                     if (isReleased)
                         tool->ReleaseTool(Author::Room);
                     else
                         Place(ToolType(type), position, Author::Room);
                 });
    FollowAction(*this, ToolActions::Remove, [this](bool isForGood, std::int32_t type, bool isVisible) {
        if (isForGood)
            DeleteToolInstances(ToolType(type));
        else
            ToggleToolInstancesVisibility(ToolType(type), isVisible);
    });
    FollowAction(*this, ToolActions::SetColor, [this](std::int32_t type, const Color& color) {
        const auto within = [](float channel) { return std::clamp(channel, 0.0f, 1.0f); };
        SetToolColor(ToolType(type), {within(color.r), within(color.g), within(color.b), 1});
    });
    FollowAction(*this, ToolActions::SizeBrush,
                 [this](std::int32_t steps, std::int32_t, const std::optional<float>& size) {
                     const Handle<Paint> paint = GetTool<Paint>();
                     const ValueSteps all = paint->BrushSteps();
                     AdjustBrushSize(size ? all.StepOf(*size) - all.StepOf(paint->BrushSize())
                                          : std::clamp(steps, -1, 1));
                 });
    FollowAction(*this, ToolActions::WritePin,
                 [this](std::int32_t, const std::string& text, std::int32_t index) {
                     GetTool<Brantor::Tools::Pin>()->SetPinText(index, text);
                 });
    FollowAction(*this, ToolActions::MovePoint,
                 [this](const Vector3& position, std::int32_t pair, bool isStart, const std::string&) {
                     const Handle<Distance> distance = GetTool<Distance>();
                     Gliding::End(distance->Transform());
                     distance->MovePoint(pair, isStart, position);
                 });
}

void DICOMToolsManager::ShareSettings(const Player* to) const {
    if (!_tools)
        return;
    for (const ToolType type : Placing)
        SendActionTo(to, ToolActions::SetColor, std::int32_t(type), GetToolByType(type)->ToolColor());
    SendActionTo(to, ToolActions::SizeBrush, 0, std::int32_t(ToolType::Paint), GetTool<Paint>()->BrushSize());
}

void DICOMToolsManager::ResetTools() {
    for (const ToolType type : Placing) {
        if (const Handle<VolumeTool> tool = GetToolByType(type))
            tool->Reset();
    }
}

std::string DICOMToolsManager::SaveToolData() const {
    if (!_tools)
        return "";
    std::string text = "[";
    for (const ToolType type : Placing)
        text += GetToolByType(type)->SerializeToolData() + ",\n";
    return text + ToJson(ToolInstanceData{"Screenshot"}) + "]";
}

/// Marks lie on the volume in which they were made: another one begins without any.
Routine DICOMToolsManager::UpdateValues(Handle<VolumeRenderedObject> volume,
                                        DICOMInformationRef information) {
    if (!_tools)
        co_return;
    const Vector3 extent = DICOMInfoHolder::instance()->_startingScale;
    if (extent.x > 0 && extent.y > 0 && extent.z > 0)
        _tools->Transform().SetLocalScale(1.0f / extent);
    if (_volume.lock() != volume->_GlobalDataset)
        ResetTools();
    _volume = volume->_GlobalDataset;
    if (information && !information->_VolumeScene._SceneTools.empty())
        LoadToolData(information->_VolumeScene._SceneTools);
    else
        GetTool<Distance>()->Reset();
    co_await NextFrame();
}

void DICOMToolsManager::LoadToolData(const std::string& text) {
    const Result<JsonDocument> document = JsonDocument::Parse(text);
    if (!document || document->Root().GetKind() != JsonValue::Kind::List)
        return Log::Warning("What tools have left in this scene can't be read.");
    for (std::size_t i = 0; i < document->Root().Size(); ++i) {
        const JsonValue saved = document->Root().At(i);
        ToolInstanceData data;
        Json::Read(saved, data);
        const Handle<VolumeTool> tool = GetToolByType(FromName<ToolType>(data._ID).value_or(ToolType::None));
        if (!tool)
            continue;
        if (const Result<> loaded = tool->LoadTool(saved); !loaded)
            Log::Warning(loaded.Why());
        OnToolChanged(tool->ToolID());
    }
}
