/*
 * Lets a headset user paint, pin and measure in the volume, and keeps these marks in step with the
 * room and with saved scenes. The tools are made in Begin and destroyed in End; without them
 * lookups by type give null. A stroke runs through Use, which opens a mark at its first place and
 * shares every place, until ReleaseContinousTool closes it. Marks are matched between users by
 * name, so names travel with the actions and, through MarkNames and NameMarks, with scenes.
 * UpdateValues clears, loads and names the marks when a view is applied.
 */
#include "dicom/DICOMToolsManager.h"

#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Gliding.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMModule.h"
#include "dicom/tools/Distance.h"
#include "dicom/tools/Limits.h"
#include "dicom/tools/Paint.h"
#include "dicom/tools/Pin.h"
#include "dicom/tools/ToolActions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/JsonDocument.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/Screenshot.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using namespace Brantor::Tools;

namespace {

/// The functions of the menu that have one of these tools.
constexpr struct {
    const char* function;
    ToolType tool;
} Functions[] = {{"Paint", ToolType::Paint}, {"Pins", ToolType::Pin}, {"Distance", ToolType::Distance}};

// SaveToolData, MarkNames and NameMarks walk the tools in this order. Names carry no tool with
// them, so a change of order here would give them to the wrong marks.
constexpr ToolType Placing[] = {ToolType::Paint, ToolType::Pin, ToolType::Distance};

/// It may come from anybody.
bool IsName(const std::string& name) {
    constexpr std::size_t Longest = 40;
    // Space and semicolon separate the names in the text of MarkNames; a name that had one would
    // fall apart there.
    return !name.empty() && name.size() <= Longest && name.find_first_of(" ;") == std::string::npos;
}

Color Sound(const Color& color) {
    const auto within = [](float channel) { return std::clamp(channel, 0.0f, 1.0f); };
    return {within(color.r), within(color.g), within(color.b), 1};
}

template <class Mark> std::int32_t NumberOf(const Mark& mark, const std::vector<Handle<Mark>>& marks) {
    // Compares addresses, not contents. A mark that isn't in the list gives the size of the list,
    // one past its last index.
    return std::int32_t(std::ranges::find(marks, &mark, &Handle<Mark>::Get) - marks.begin());
}

} // namespace

Handle<DICOMToolsManager> DICOMToolsManager::Instance() {
    return Runtime::Current().Single<DICOMToolsManager>();
}

Routine DICOMToolsManager::Begin() {
    if (!Brantor::Platform::Current()._IsVR())
        co_return;
    const DICOMInfoHolder& holder = *DICOMInfoHolder::instance();
    // Has to come before FollowTools, which takes Pin and Distance from these tools and listens to
    // them.
    _tools = holder._ToolsTemplate.Instantiate(holder.Scene(), &holder._Volume->Transform());
    FollowModule();
    FollowTools();
    FollowRoom();
}

Routine DICOMToolsManager::End() {
    // An open mark is closed first, while the tool it belongs to can still be looked up.
    ReleaseContinousTool({});
    if (_tools)
        _tools->Destroy();
    co_return;
}

void DICOMToolsManager::FollowModule() {
    DICOMModule::Instance()->OnSwitched.Add(*this, [this](const std::string& function, bool isOn) {
        const auto found =
            std::ranges::find_if(Functions, [&](const auto& each) { return each.function == function; });
        // A function without a tool here leaves the active tool as it is.
        if (found == std::end(Functions))
            return;
        SetActiveTool(isOn ? found->tool : ToolType::None);
    });
}

void DICOMToolsManager::FollowTools() {
    const Handle<Brantor::Tools::Pin> pins = GetTool<Brantor::Tools::Pin>();
    pins->OnTyped.Add(*this, [pins](PinBehaviour& pin, const std::string& text) {
        // The handler in FollowRoom finds the pin by its name and makes no use of the number.
        ShareAction(ToolActions::WritePin, std::int32_t(ToolType::Pin), text, NumberOf(pin, pins->Pins()),
                    pin.Name);
    });
    const Handle<Distance> distances = GetTool<Distance>();
    distances->OnPointMoved.Add(*this, [distances](DistanceMeasurement& pair, const DistancePoint& point) {
        // Both the position in the world and the local one are sent. FollowRoom moves the point by
        // the local one, which holds wherever the receiver's volume stands.
        ShareAction(ToolActions::MovePoint, point.Transform().Position(), NumberOf(pair, distances->Pairs()),
                    pair._StartPoint.Get() == &point, pair.DistanceText(), pair.Name,
                    point.Transform().LocalPosition());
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
    // Must come before _ActiveTool changes, because the release looks up and reports the mark
    // under the tool that is still active.
    ReleaseContinousTool({});
    _ActiveTool = type == ToolType::Screenshot ? ToolType::None : type;
    // Where no tool is found, an empty lock takes the place of the old one, and the volume can be
    // moved again.
    _volumeLock = GetToolByType(_ActiveTool) ? ModelLock{ModelControl::Move} : ModelLock();
    if (type == ToolType::Screenshot && _tools)
        Brantor::Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(
            TakeScreenshot([self = Handle(this)] {
                // The picture is finished later, and this manager may be gone by then.
                if (self)
                    self->ScreenshotCompleted();
            }));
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
    GetTool<Paint>()->AdjustBrushSize(steps);
    OnToolChanged(ToolType::Paint);
    ShareAction(ToolActions::SizeBrush, steps, std::int32_t(ToolType::Paint));
}

void DICOMToolsManager::ToggleToolInstancesVisibility(ToolType type, bool isVisible) {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    tool->SetVisible(isVisible);
    OnToolChanged(type);
    // One action serves for hiding and for deleting: the leading false means that visibility is
    // set to the last value, a leading true that the marks are removed.
    ShareAction(ToolActions::Remove, false, std::int32_t(type), isVisible);
}

void DICOMToolsManager::DeleteToolInstances(ToolType type) {
    const Handle<VolumeTool> tool = GetToolByType(type);
    if (!tool)
        return;
    tool->Reset();
    ShareAction(ToolActions::Remove, true, std::int32_t(type), false);
}

void DICOMToolsManager::ActivateTool(const Vector3& position) {
    // A mark of a single place: it is forgotten right after, so the next call begins a new one,
    // and a release that follows finds nothing to close.
    Use(position);
    _mark.reset();
}

void DICOMToolsManager::UseContinousTool(const Vector3& position) { Use(position); }

void DICOMToolsManager::Use(const Vector3& position) {
    const Handle<VolumeTool> tool = GetToolByType(_ActiveTool);
    if (!tool || !tool->IsVisible())
        return;
    // Comes before PointToLocal, whose result depends on where the tool stands at that moment.
    Gliding::End(tool->Transform()); // with the volume
    // Only the first place of a stroke makes a mark. Its name, colour and width then stay the same
    // until the release, even if the tool's colour or brush is changed meanwhile.
    if (!_mark)
        _mark = tool->NewMark();
    const VolumeMark& mark = *_mark;
    const Vector3 place = tool->Transform().PointToLocal(position);
    tool->PlaceTool(place, mark);
    ShareAction(ToolActions::Place, tool->IsContinuous(), position, Vector3(0), std::int32_t(_ActiveTool),
                mark.name, mark.places, place, mark.rotation, mark.color, mark.width);
    // Raised after placing and sharing, so each place goes out with the count of those before it:
    // the third one carries the number from NewMark plus 2.
    ++_mark->places;
}

void DICOMToolsManager::ReleaseContinousTool(const Vector3& position) {
    // Emptied before anything else, so a second release does nothing. SetActiveTool and End rely
    // on this, as they call it without knowing whether a mark is open.
    const std::optional<VolumeMark> mark = std::exchange(_mark, {});
    if (!mark)
        return;
    // Without the right to act, the user's own mark is given up here and no release is sent. The
    // handler of OnActingEnded does the same with marks of others.
    if (!NetworkManager::Instance()->IsEntitled())
        return GetToolByType(_ActiveTool)->GiveUp(mark->name);
    // Stays empty unless Distance knows a pair by the name of this mark.
    std::optional<std::string> distance;
    if (const Distance::Pair measured = GetTool<Distance>()->Find(mark->name))
        distance = measured->DistanceText();
    SendActionTo(nullptr, ToolActions::Release, true, position, std::int32_t(_ActiveTool), distance,
                 mark->name); // also while something is loading
}

void DICOMToolsManager::FollowRoom() {
    using std::string, std::int32_t;
    NetworkManager::Instance()->OnActingEnded.Add(*this, [this](const Player& player) {
        for (auto& [ofWhom, name] : _ofOthers) {
            const bool isHis = ofWhom.first == player.userId;
            // The entry stays in the map with an empty name, since erasing it here would break the
            // loop that is walking the map.
            if (const Handle<VolumeTool> tool = isHis ? GetToolByType(ofWhom.second) : nullptr)
                tool->GiveUp(std::exchange(name, ""));
        }
    });
    FollowAction(*this, ToolActions::Place,
                 [this](bool isContinuous, const Vector3&, const Vector3&, int32_t type, const string& name,
                        int32_t places, const Vector3& place, const Quaternion& rotation, const Color& color,
                        float width) {
                     const Handle<VolumeTool> tool = GetToolByType(ToolType(type));
                     // A place is dropped as a whole when its tool isn't here, when the sender
                     // takes the tool for another kind, or when the name couldn't be kept in a
                     // list of names.
                     if (!tool || tool->IsContinuous() != isContinuous || !IsName(name))
                         return;
                     // One open mark for each person and tool: a new name replaces the one before.
                     // It is kept so that the mark can be given up if its maker loses the right to
                     // act halfway.
                     _ofOthers[{NetworkManager::Instance()->Actor(), tool->ToolID()}] = name;
                     tool->PlaceTool(place, {name, places, Sound(color),
                                             std::clamp(width, 0.0f, Paint::Thickest), rotation});
                 });
    FollowAction(*this, ToolActions::Release,
                 [this](bool, const Vector3&, int32_t type, const std::optional<string>&, const string&) {
                     // The mark is finished and stays; once its entry is gone, OnActingEnded no
                     // longer gives it up.
                     _ofOthers.erase({NetworkManager::Instance()->Actor(), ToolType(type)});
                 });
    FollowAction(*this, ToolActions::Remove, [this](bool isForGood, int32_t type, bool isVisible) {
        if (isForGood)
            DeleteToolInstances(ToolType(type));
        else
            ToggleToolInstancesVisibility(ToolType(type), isVisible);
    });
    // Everybody has his own, and his marks tell it.
    FollowAction(*this, ToolActions::SetColor, [](int32_t, const Color&) {});
    FollowAction(*this, ToolActions::SizeBrush, [](int32_t, int32_t) {});
    FollowAction(*this, ToolActions::WritePin,
                 [this](int32_t, const string& text, int32_t, const string& name) {
                     const Handle<PinBehaviour> pin = GetTool<Brantor::Tools::Pin>()->Find(name);
                     // A text that is too long is dropped, not shortened, and the pin keeps what
                     // it had.
                     if (pin && text.size() <= VolumeLimits::TextOfPin)
                         pin->SetPinText(text);
                 });
    FollowAction(*this, ToolActions::MovePoint,
                 [this](const Vector3&, int32_t, bool isStart, const string&, const string& name,
                        const Vector3& place) {
                     const Handle<Distance> distance = GetTool<Distance>();
                     if (const Distance::Pair pair = distance->Find(name))
                         distance->MovePoint(*pair, isStart, place);
                 });
}

// Clears the marks here and shares nothing, unlike DeleteToolInstances. UpdateValues uses it when
// the volume changes.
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
    // The entry for Screenshot closes the list, so the comma after the last tool is always
    // followed by an object and the text stays valid JSON.
    return text + ToJson(ToolInstanceData{"Screenshot"}) + "]";
}

std::string DICOMToolsManager::MarkNames() const {
    std::string names;
    for (const ToolType type : Placing) {
        const Handle<VolumeTool> tool = GetToolByType(type);
        for (const std::string* name : tool ? tool->Names() : std::vector<std::string*>())
            names += *name + " ";
        // Written for a tool without marks too, so that sections can be told by their position.
        // Strokes a and b, no pins and a distance c give "a b ;;c ;".
        names += ";";
    }
    return names;
}

void DICOMToolsManager::NameMarks(std::string_view names) {
    for (const ToolType type : Placing) {
        const auto [ofTool, others] = SplitOnce(names, ';');
        names = others;
        const Handle<VolumeTool> tool = GetToolByType(type);
        std::string_view left = ofTool;
        // Names are handed out by position. If there are fewer names than marks, the rest is
        // empty, IsName refuses it, and the remaining marks keep their own names.
        for (std::string* name : tool ? tool->Names() : std::vector<std::string*>()) {
            const auto [first, next] = SplitOnce(left, ' ');
            left = next;
            // A name that is refused has already been taken off the text, so those after it still
            // meet the right marks.
            if (IsName(std::string(first)))
                *name = first;
        }
    }
}

/// Marks lie on the volume in which they were made: another one begins without any.
Routine DICOMToolsManager::UpdateValues(Handle<VolumeRenderedObject> volume,
                                        DICOMInformationRef information) {
    if (!_tools)
        co_return;
    const Vector3 extent = DICOMInfoHolder::instance()->_startingScale;
    // An extent of (2, 1, 0.5) gives the tools a scale of (0.5, 1, 2), so that both multiply to 1
    // on each axis. An extent with a zero would divide by zero and leaves the scale as it was.
    if (extent.x > 0 && extent.y > 0 && extent.z > 0)
        _tools->Transform().SetLocalScale(1.0f / extent);
    // On the first call, and once the earlier dataset has been freed, lock gives null, which
    // differs from the new dataset and clears the marks. This has to happen before the scene's own
    // marks are loaded below.
    if (_volume.lock() != volume->_GlobalDataset)
        ResetTools();
    _volume = volume->_GlobalDataset;
    // On the same volume, paint and pins outlast a view that brings no marks; only the distances
    // go.
    if (!information || information->_VolumeScene._SceneTools.empty())
        GetTool<Distance>()->Reset();
    else if (information->_VolumeScene._SceneTools != SaveToolData()) // else somebody may be writing on a pin
        LoadToolData(information->_VolumeScene._SceneTools);
    // Comes last, because names are given by position to the marks that loading has just made.
    if (information)
        NameMarks(information->_VolumeScene._MarkNames);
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
        // An unknown name counts as None, and an entry for which no tool is found is passed over
        // without a warning.
        const Handle<VolumeTool> tool = GetToolByType(FromName<ToolType>(data._ID).value_or(ToolType::None));
        if (!tool)
            continue;
        if (const Result<> loaded = tool->LoadTool(saved); !loaded)
            Log::Warning(loaded.Why());
        // Told after a failed load too, since the tool may have taken over a part of it; the
        // remaining entries are still read.
        OnToolChanged(tool->ToolID());
    }
}
