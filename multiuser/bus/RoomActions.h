#pragma once

#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/NetworkManager.h"

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>

/// What a room shares about one kind of change: who replays it, and the names of its values, whose kinds are
/// the template's. Its sender and its receiver both go by this. An optional value may be missing.
template <class... Values> struct RoomAction {
    AllStateactions::Receiver receiver;
    std::array<const char*, sizeof...(Values)> names;
    RoomFunction function = {}; // for a receiver that does several things
    int subKey = 0;             // up to 99: the room remembers the last values of each

    constexpr int Key() const { return int(receiver) * AllStateactions::KeysPerReceiver + subKey; }
    constexpr RoomAction WithSubKey(int key) const { return {receiver, names, function, key}; }
    /// What travels.
    NetValues Named(const Values&... values) const;
};

/// The actions whose values are of plain kinds. Those with records are declared beside these.
namespace RoomActions {

using Engine::Quaternion;
using Engine::Vector3;
using std::string;
using All = AllStateactions;

// The anatomy module.
inline constexpr RoomAction<string, bool> Mode{All::SetMode, {"Mode", "Value"}};
// The function is switched on for what it shows, and its window stays closed.
inline constexpr RoomAction<string, bool> ModeAlone{All::SetMode, {"Mode", "Value"}, {"Alone", true}};
// Before another model takes the body's place. Whoever is already back at the body does without that one, but
// not without what ends with it, as a selection.
inline constexpr RoomAction<> BodyLeft{All::SetMode, {}, {"Left", true}, 90};
// A view: its name, the system that lists it, and whether it was added to what was shown.
inline constexpr RoomAction<string, string, bool> Regional{All::SetRegional,
                                                           {"XmlName", "CategoryID", "Merged"}};
inline constexpr RoomAction<bool> Merge{All::SetMerge, {"RegionalMerge"}};
inline constexpr RoomAction<string> Micro{All::SetMicro, {"MicroName"}};          // a model's id
inline constexpr RoomAction<bool> MicroDissect{All::SetMicroDissect, {"Status"}}; // its half is off
// With whether the sender has locked the systems, so that all of it stays in the scene.
inline constexpr RoomAction<string, bool, std::optional<bool>> System{All::SetSystem,
                                                                      {"System", "Value", "Locked"}};
inline constexpr RoomAction<bool> Gender{All::SetGender, {"GenderState"}};
// "+" or "-", and the level that this leads to.
inline constexpr RoomAction<string, std::int32_t> MuscleLevel{All::SetMuscleLevel, {"MuscleLevel", "Level"}};
inline constexpr RoomAction<bool> Outline{All::SetOutline, {"Status"}};
inline constexpr RoomAction<string, bool> SearchResult{All::SetSearchSelect, {"SearchPartID", "IsPart"}};
inline constexpr RoomAction<bool> Reset{All::SetReset, {"Reset"}};
// What a region has of a body system: one of its subsystems, and the region.
inline constexpr RoomAction<string, string, bool> TopographicSubsystem{All::SetTopographicSubSystem,
                                                                       {"id", "panelid", "Status"}};
inline constexpr RoomAction<> TopographicReset{All::SetTopographicReset, {}};
inline constexpr RoomAction<bool> TopographicLines{All::SetTopographicLines, {"Status"}};

// Parts in motion.
inline constexpr RoomAction<string> ShowAction{All::SetAnimation, {"ActionID"}};
inline constexpr RoomAction<> StopAnimation{All::SetStopAnimation, {}};
// With the seconds that it has played.
inline constexpr RoomAction<bool, std::optional<float>> PlayAnimation{All::SetPauseAnimation,
                                                                      {"Status", "Time"}};
inline constexpr RoomAction<bool> LoopAnimation{All::SetLoopAnimation, {"Status"}};

// Model and camera. All of these tell the mode that shows the model: others may have just chosen another one.
// With the middle of what the sender looks at, in the model's space.
inline constexpr RoomAction<Vector3, std::optional<std::int32_t>, std::optional<Vector3>> BodyPosition{
    All::SetBodyPosition, {"Position", "Model", "Middle"}};
inline constexpr RoomAction<Quaternion, std::optional<std::int32_t>> BodyRotation{All::SetBodyRotation,
                                                                                  {"Rotation", "Model"}};
// With how far the sender's camera has come by zooming.
inline constexpr RoomAction<Vector3, std::optional<float>, std::optional<std::int32_t>> Zoom{
    All::SetZoom, {"ZoomVelocity", "Way", "Model"}};
inline constexpr RoomAction<Vector3, std::optional<std::int32_t>> BodyScale{
    All::SetBodyScale, {"Scale", "Model"}}; // among headsets
inline constexpr RoomAction<std::int32_t, std::optional<std::int32_t>> ViewFace{All::SetViewport,
                                                                                {"ViewFace", "Model"}};
// A part, or the ids of several.
inline constexpr RoomAction<string, bool> FocusItem{All::SetFocusItem, {"PartID", "Status"}};
// Where that has led the camera, and to which parts, for those who lack them because they see another model:
// the middle of what it sees then and where that stands, half its size, and how far it reaches in the
// picture. Without these, it is the whole model. Whoever goes back to the body tells the same of how he finds
// it, with its place.
inline constexpr RoomAction<std::int32_t, Vector3, string, std::optional<Vector3>, std::optional<Vector3>,
                            std::optional<Vector3>, std::optional<Vector3>>
    Flight{All::SetFocusItem,
           {"Model", "Camera", "Parts", "Middle", "Place", "HalfSize", "Reach"},
           {"Flight", true},
           1};

// A part that somebody pulls out by hand: where it is in the world, and whether it is still held; and its
// place in its system, as the model may move meanwhile.
inline constexpr RoomAction<string, Vector3, Quaternion, bool, std::optional<Vector3>,
                            std::optional<Quaternion>>
    DragPart{All::SetDrag, {"PartID", "PartPos", "PartRot", "isGrabbed", "LocalPos", "LocalRot"}};

// The selected parts. With whether the part joins others.
inline constexpr RoomAction<string, std::optional<bool>> Select{All::SetSelect, {"SelectItem", "Several"}};
inline constexpr RoomAction<string> Deselect{All::SetDeSelect, {"DeSelectPartID"}};
inline constexpr RoomAction<bool> MultiSelect{All::SetMultiSelect, {"Status"}};
inline constexpr RoomAction<string> MultiSelectPart{All::SetMultiselectPart, {"PartId"}};
// With whether the part is pointed out now, else that changes; and whether the view stays where it is.
inline constexpr RoomAction<string, std::optional<bool>, std::optional<bool>> MultiSelectSelection{
    All::SetMultiSelectSelection, {"PartId", "Status", "Stays"}};
// What users do with the selected parts, and which they are, with spaces between their ids. Others may have
// selected something else by then.
inline constexpr RoomAction<bool, string> HideSelected{All::SetHideSelected, {"Status", "Parts"}};
// Whatever is selected.
inline constexpr RoomAction<string> HidePart{All::SetHideSelected, {"PartID"}, {"OnePart", true}};
inline constexpr RoomAction<bool, string> Isolate{All::SetIsolate, {"Status", "Parts"}};
inline constexpr RoomAction<bool, string> Fade{All::SetFade, {"Status", "Parts"}};
inline constexpr RoomAction<bool, string> FadeOther{All::SetFadeOther, {"Status", "Parts"}};
inline constexpr RoomAction<> ResetPartTool{All::SetResetPartTool, {}};
inline constexpr RoomAction<> ResetMicroscopic{All::SetResetMicroscopic, {}}; // its pieces go home

// Their feature maps.
inline constexpr RoomAction<bool, string, string> FeatureMode{All::SetFeatures,
                                                              {"Status", "featuremode", "Parts"}};
inline constexpr RoomAction<string> MapSelect{All::SetMapSelect, {"MapID"}};
inline constexpr RoomAction<string> MapDeselect{All::SetMapDeSelect, {"MapID"}};
inline constexpr RoomAction<string> MapHighlight{All::SetMapHighlight, {"MapName"}};

// What there is to read about them.
inline constexpr RoomAction<bool> ClinicalList{All::SetToggleClinicalList, {"Status"}};
inline constexpr RoomAction<std::int32_t> ClinicalNote{All::SetToggleClinical, {"ClinicalIndex"}};
inline constexpr RoomAction<bool> CadaverList{All::SetToggleCadaverList, {"Status"}};
// With which of several is closed.
inline constexpr RoomAction<bool, string, std::optional<std::int32_t>> CadaverImage{
    All::SetToggleCadaver, {"Status", "CadaverImageID", "CadaverIndex"}};

// The tools for the model. Tools go by their numbers. Everybody has his own in hand: what he tells of it, as
// its size and colour, changes nothing for others, as his marks tell it, too.
inline constexpr RoomAction<std::int32_t> OpenTool{All::SetGrowth, {"ToolsId"}};
// Somebody, by his id, has begun something that counts only when he has finished it, and its name, if it has
// one; then he has none in hand.
inline constexpr RoomAction<string, std::int32_t, string> ToolInHand{All::SetSpur,
                                                                     {"UserID", "ToolsId", "Name"}};
inline constexpr RoomAction<float> ToolObjectSize{All::SetToolObjectSize, {"value"}};
inline constexpr RoomAction<float> ToolDensity{All::SetToolDensity, {"value"}};
inline constexpr RoomAction<float> ToolBrushSize{All::SetToolBrushSize, {"value"}};
inline constexpr RoomAction<Vector3> ToolColor{All::SetToolHue, {"value"}}; // red, green and blue
// With the tool, the name of its group and its number there; and how it lies on its part, how large it is,
// and its colour.
inline constexpr RoomAction<Vector3, string, bool, std::int32_t, string, std::int32_t, Vector3, Vector3,
                            float, Vector3>
    SpawnMark{All::SetToolSpawn,
              {"SpawnPos", "PartName", "NewGroup", "ToolsId", "Name", "Number", "Place", "Rotation", "Size",
               "Color"}};
// A step that is taken back or done again, and its name.
inline constexpr RoomAction<std::int32_t, bool, string> ToolStep{All::SetToolsRedo,
                                                                 {"ToolsId", "Undo", "Name"}};
inline constexpr RoomAction<bool, std::int32_t> ToolShown{All::SetToolsHide, {"status", "toolsid"}};
// A step that takes several away: its name and theirs, with spaces between.
inline constexpr RoomAction<std::int32_t, string> ClearMarks{All::SetToolsClear, {"ToolsId", "Names"}};
inline constexpr RoomAction<bool> PaintShown{All::SetPaintActive, {"Status"}};
// A line and its points, by its name and their numbers.
inline constexpr RoomAction<Vector3, float, string> PaintLine{All::SetPaintCreateLine,
                                                              {"Cvalue", "Bvalue", "Name"}};
inline constexpr RoomAction<Vector3, string, std::int32_t> PaintPoint{All::SetPaintAddPoint,
                                                                      {"PaintPoint", "Name", "Number"}};
// As `ClearMarks`. Without names, all go for good.
inline constexpr RoomAction<std::optional<string>> PaintClear{All::SetPaintClear, {"Names"}};
inline constexpr RoomAction<Vector3> DissolveStart{All::SetStartDissolve, {"DissPos"}};
inline constexpr RoomAction<Vector3, float> DissolveLine{All::SetWhileDissolve, {"DissPos", "DissWidth"}};
// Both with where the plane is in the model's own space, and how it is turned there, in degrees.
inline constexpr RoomAction<Vector3, Vector3, std::optional<Vector3>, std::optional<Vector3>> DissolveCut{
    All::SetStopDissolve, {"DissDir", "Pos", "Place", "Turn"}};
// Among headsets, whose hands carry it. `DissolveOpen` tells whether somebody works with it; without an id,
// the sender.
inline constexpr RoomAction<bool, Vector3, Quaternion, std::optional<Vector3>, std::optional<Vector3>>
    DissolvePlane{All::SetDragDissolveVR, {"PlaneActive", "DisPlanePos", "DisPlaneRot", "Place", "Turn"}};
inline constexpr RoomAction<bool, std::optional<string>> DissolveOpen{All::SetDissolve, {"Status", "UserID"}};
inline constexpr RoomAction<string, bool> DissolveSystem{All::SetSystemDissolve, {"System", "Status"}};
inline constexpr RoomAction<> DissolveReset{All::SetResetDissolve, {}};
// With what the sender saw: its middle and size, how far the parts lay from there, and how many were in the
// scene.
inline constexpr RoomAction<bool, std::optional<Vector3>, std::optional<Vector3>, std::optional<float>,
                            std::optional<std::int32_t>>
    Explode{All::SetExplode, {"status", "Middle", "Size", "Reach", "Parts"}};
inline constexpr RoomAction<float> ExplodeLevel{All::SetExplodeSlider, {"ExplodeValue"}};
// The web beside the model, and the page that the sender sees.
inline constexpr RoomAction<bool> WebOpen{All::SetWebViewer, {"status"}};
inline constexpr RoomAction<string> WebAddress{All::SetChangeURL, {"NewURL"}};
// The tree of names: the name that the sender sees, and the item's id, which all languages share.
inline constexpr RoomAction<string, std::optional<string>> DiagramExpand{All::SetDiagramExpand,
                                                                         {"item", "id"}};
inline constexpr RoomAction<string, std::optional<string>> DiagramSelect{All::SetDiagramSelect,
                                                                         {"item", "id"}};

// How a volume is drawn.
inline constexpr RoomAction<std::int32_t> DicomRenderMode{
    All::SetDicomShaders, {"VolumeRenderMode"}, {"ShadersFunction", 0}};
inline constexpr RoomAction<> DicomShadersReset{All::SetDicomShaders, {}, {"ShadersFunction", 1}};
inline constexpr RoomAction<float> DicomDensity{
    All::SetDicomShaders, {"QualityValue"}, {"ShadersFunction", 2}};
inline constexpr RoomAction<string, float> DicomTissue{
    All::SetDicomShaders, {"Layer", "Value"}, {"ShadersFunction", 3}}; // "Min" or "Max"

// What cuts a volume: its planes, each with a slider, and the box.
constexpr RoomAction<float> DicomSlice(int slider) {
    return {All::SetDicomSlice, {"PositionValue"}, {"SlicingPlaneAxis", slider}};
}
inline constexpr RoomAction<> DicomSliceReset{All::SetDicomSlice, {}, {"SlicingPlaneAxis", 3}};
inline constexpr RoomAction<std::int32_t> DicomCutoffMode{
    All::SetDicomCutOff, {"CutOutType"}, {"CutOffFunction", 0}};
inline constexpr RoomAction<float> DicomCutoffScale{All::SetDicomCutOff, {"BoxScale"}, {"CutOffFunction", 1}};
inline constexpr RoomAction<std::int32_t, float> DicomCutoffPosition{
    All::SetDicomCutOff, {"CutOffAxis", "CutOffPosVal"}, {"CutOffFunction", 2}};
inline constexpr RoomAction<float> DicomCutoffReset{
    All::SetDicomCutOff, {"DModifier"}, {"CutOffFunction", 3}};
// Among headsets, whose hands carry plane and box: where they are in the world, and on the volume, which may
// be on its way elsewhere; and whether the tool has been switched on or off. The resets bring how large the
// sender sees the volume.
inline constexpr RoomAction<bool, Vector3, Quaternion, std::optional<bool>, std::optional<Vector3>,
                            std::optional<Quaternion>>
    DicomSlicePose{All::SetDicomSlice,
                   {"PlaneActive", "SlicePlanePos", "SlicePlaneRot", "isOpen", "LocalPos", "LocalRot"},
                   {"isReset", false}};
inline constexpr RoomAction<bool, float> DicomSliceHandReset{
    All::SetDicomSlice, {"PlaneActive", "DModifier"}, {"isReset", true}};
inline constexpr RoomAction<> DicomSliceClosed{All::SetDicomSlice, {}, {"isClose", true}};
inline constexpr RoomAction<bool, Vector3, Quaternion, std::optional<Vector3>, std::optional<Quaternion>>
    DicomCutoffPose{All::SetDicomCutOff,
                    {"CutOffEnabled", "BoxPlanePos", "BoxPlaneRot", "LocalPos", "LocalRot"},
                    {"CutOffFunction", 2}};
inline constexpr RoomAction<std::optional<Vector3>, std::optional<Quaternion>, std::optional<bool>,
                            std::optional<bool>, std::optional<Vector3>, std::optional<Quaternion>>
    DicomCutoffSwitched{All::SetDicomCutOff,
                        {"BoxPlanePos", "BoxPlaneRot", "isOpen", "isClose", "LocalPos", "LocalRot"},
                        {"CutOffFunction", 4}};
// Among headsets: a hand carries the volume.
inline constexpr RoomAction<Vector3, Quaternion> DicomDrag{All::SetDicomDrag, {"DicomPos", "DicomRot"}};

// The ultrasound's probe: where it is in the world, and on the body, whose bed may be moving; which type it
// is of, and what is set for it, by numbers.
inline constexpr RoomAction<Vector3, Quaternion, std::optional<Vector3>, std::optional<Quaternion>> ProbePose{
    All::SetMoveProbe, {"ProbePos", "ProbeRot", "LocalPos", "LocalRot"}};
inline constexpr RoomAction<std::int32_t> ProbeType{All::SetProbe, {"ProbeMode"}};
inline constexpr RoomAction<std::int32_t, float> ProbeSetting{All::SetProbeSettings,
                                                              {"ProbeSetting", "Value"}};
constexpr std::int32_t LinearPlace = 3; // beside `ProbeSettings`: how far down a linear probe looks
inline constexpr RoomAction<> ProbeReset{All::SetReset, {}};

// The host gives a member rights, or takes them back. Everybody hears of it from the service.
inline constexpr RoomAction<> SwitchRights{All::SetClientFunctions, {}};
// The host opens a member's microphone or closes it, and tells the others whose.
inline constexpr RoomAction<bool> SwitchMic{All::SetClientMic, {"Status"}};
inline constexpr RoomAction<string, bool> MicSwitched{All::SetChangeClientNameColor, {"UserID", "Status"}};
// Somebody asks the host for the workspace. The server says who.
inline constexpr RoomAction<string> WorkspaceMissed{
    All::SetDicomModelLoaded, {"UserID"}, {"WorkspaceMissed", true}};
// The host keeps the others waiting, or tells them something at the end.
inline constexpr RoomAction<bool, std::optional<string>> LoadingScreen{All::SetLoadingScreen,
                                                                       {"LoadScreenEnabled", "Message"}};

} // namespace RoomActions

/// How a receiver finds one: null where it can't be used.
template <class T> struct RoomValue {
    static constexpr bool IsOptional = false;
    static auto Find(const NetValues& values, const char* name) {
        return AllStateactions::Find<T>(values, name);
    }
};
template <class T> struct RoomValue<std::optional<T>> {
    static constexpr bool IsOptional = true;
    static std::optional<std::optional<T>> Find(const NetValues& values, const char* name) {
        std::optional<std::optional<T>> value;
        if (!values.contains(name))
            value.emplace();
        else if (const auto found = AllStateactions::Find<T>(values, name))
            value.emplace(*found);
        return value;
    }
};

template <class... Values> NetValues RoomAction<Values...>::Named(const Values&... values) const {
    NetValues named;
    if (!function.name.empty())
        std::visit([&](auto value) { named.emplace(function.name, value); }, function.value);
    [[maybe_unused]] const auto add = [&]<class T>(const char* name, const T& value) {
        if constexpr (!RoomValue<T>::IsOptional)
            named.emplace(name, value);
        else if (value)
            named.emplace(name, *value);
    };
    [[maybe_unused]] std::size_t next = 0;
    (add(names[next++], values), ...);
    return named;
}

/// Sends a change to the others in the room, if this user may make it; the answer says so. Most callers act
/// first and share then.
template <class... Values>
bool ShareAction(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
    return ShareValues(action.Key(), action.Named(values...));
}

/// The same without asking, to one player; null: to all others.
template <class... Values>
void SendActionTo(const Player* to, const RoomAction<Values...>& action,
                  const std::type_identity_t<Values>&... values) {
    SendAction(action.Key(), action.Named(values...), to);
}

/// Until `owner` is gone, `replay` gets the values that others send. An action that lacks one of them, or
/// brings another kind, changes nothing.
template <class... Values>
void FollowAction(const Engine::Tracked& owner, const RoomAction<Values...>& action,
                  std::type_identity_t<std::function<void(const Values&...)>> replay) {
    AllStateactions::Bind(
        owner, action.receiver,
        [action, replay](const NetValues& values) {
            [[maybe_unused]] std::size_t next = 0;
            const std::tuple found{RoomValue<Values>::Find(values, action.names[next++])...};
            std::apply(
                [&](const auto&... each) {
                    (each && ...) ? replay(*each...) : AllStateactions::LogRefusal(action.receiver);
                },
                found);
        },
        action.function);
}
