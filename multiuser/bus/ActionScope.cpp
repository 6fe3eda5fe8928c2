#include "multiuser/bus/ActionScope.h"

#include "engine/Text.h"
#include "multiuser/wire/ActionKeys.h"

#include <algorithm>
#include <iterator>
#include <string_view>

using namespace Engine;

namespace {

// The sides of a workspace.
enum Side : std::uint64_t {
    Function = 1 << 0, // of the menu
    Parts = 1 << 1,    // which are there, and seen
    Opacity = 1 << 2,
    Maps = 1 << 3,
    Region = 1 << 4, // the selected one
    Selection = 1 << 5,
    Several = 1 << 6,    // can be selected
    PointedOut = 1 << 7, // of several
    PulledOut = 1 << 8,  // where parts stand in the body
    Position = 1 << 9,   // of the model
    Rotation = 1 << 10,
    Size = 1 << 11,
    Nearness = 1 << 12,
    Sex = 1 << 13,
    Muscles = 1 << 14, // their level
    Skin = 1 << 15,    // its outline
    Merging = 1 << 16,
    Isolation = 1 << 17,
    Micro = 1 << 18,
    Half = 1 << 19, // of a microscopic model
    Motion = 1 << 20,
    Player = 1 << 21, // of a motion
    Looping = 1 << 22,
    Names = 1 << 23, // of a region
    Tree = 1 << 24,
    TreeItem = 1 << 25,
    Reading = 1 << 26,
    Unfolded = 1 << 27,
    Photographs = 1 << 28,
    Marks = 1 << 29,
    Lines = 1 << 30,
    Shown = std::uint64_t(1) << 31, // what tools have left
    Hands = std::uint64_t(1) << 32, // the tool of each user
    Cut = std::uint64_t(1) << 33,
    CutSystems = std::uint64_t(1) << 34,
    Spread = std::uint64_t(1) << 35,
    Web = std::uint64_t(1) << 36,
    Notes = std::uint64_t(1) << 37,
    Probe = std::uint64_t(1) << 38,
    ScanPicture = std::uint64_t(1) << 39, // how it is made
    VolumeCuts = std::uint64_t(1) << 40,  // by planes and a box, of which one is in use
    Rendering = std::uint64_t(1) << 41,
    Colors = std::uint64_t(1) << 42,
    VolumeMarks = std::uint64_t(1) << 43,
    Frozen = std::uint64_t(1) << 44, // ultrasound picture
    SpreadLevel = std::uint64_t(1) << 45,
    StandingOut = std::uint64_t(1) << 46 // among faded parts: whatever is selected then
};

constexpr std::uint64_t View = Position | Rotation | Nearness | Size;  // in the body's mode
constexpr std::uint64_t Look = View | VolumeCuts | Rendering | Colors; // of a volume
constexpr std::uint64_t Everything = ~std::uint64_t(0);

/// The models that take the body's place, by their modes.
enum Model : std::int32_t { Action = 1, Microscopic = 2 };

/// Each of them has a view of its own, whose sides stand behind all others.
constexpr std::uint64_t OfModel(std::int32_t model, std::uint64_t sides) {
    constexpr int First = 47, InView = 4;
    if (model != Action && model != Microscopic)
        return sides;
    return (sides & ~View) | (sides & View) / Position << (First + (model - Action) * InView);
}

constexpr const char* OfCut = "4."; // by its tool's number, as what is hidden and shown

struct Rule {
    Wire::Receiver receiver;
    std::uint64_t changes, replaces;
    const char* things = ""; // the value that names them, or `OfCut`; "": all
};

/// Whoever adds an action says here what it is about.
constexpr Rule Rules[] = {
    {Wire::SetMode, Function, Function},
    {Wire::SetRegional, Function | Parts | Opacity | Maps | Selection | Several | Isolation | Sex | View,
     Parts | Opacity | Maps | Isolation | View},
    {Wire::SetAnimation, OfModel(Action, Motion | Player | View), OfModel(Action, Motion | Player | View)},
    {Wire::SetSystem, Parts | Opacity, Parts | Opacity, "System"},
    {Wire::SetMicro, OfModel(Microscopic, Micro | Half | View), OfModel(Microscopic, Micro | Half | View)},
    {Wire::SetBodyPosition, Position, Position},
    {Wire::SetBodyRotation, Rotation, Rotation},
    {Wire::SetGender, Sex | Parts | Probe, Sex},
    {Wire::SetMerge, Merging, Merging},
    {Wire::SetSelect, Selection | Region | StandingOut, Selection | Region | StandingOut},
    {Wire::SetZoom, Nearness, Nearness},
    {Wire::SetReset, Everything & ~(Hands | Web), Everything & ~(Hands | Web)},
    {Wire::SetMuscleLevel, Muscles | Parts, Muscles},
    {Wire::SetSearchSelect, Parts | Opacity | Selection | Region | View, 0},
    {Wire::SetMultiSelect, Several | Selection, Several},
    {Wire::SetTopographicSubSystem, Parts | Maps, 0},
    {Wire::SetTopographicReset, Parts | Muscles | Maps, Parts | Muscles | Maps},
    {Wire::SetTopographicLines, Names, Names},
    {Wire::SetPaintActive, Shown | Frozen, Shown | Frozen},
    {Wire::SetExplode, Spread | PulledOut, Spread},
    {Wire::SetWebViewer, Web, Web},
    {Wire::SetToolSpawn, Marks, 0, "Name"},
    {Wire::SetToolsHide, Shown, Shown, "toolsid"},
    {Wire::SetToolsRedo, Marks | Lines, 0, "Name"},
    {Wire::SetToolsClear, Marks, 0, "Names"},
    {Wire::SetPaintCreateLine, Lines, 0, "Name"},
    {Wire::SetPaintAddPoint, Lines, 0, "Name"},
    {Wire::SetPaintClear, Lines, 0, "Names"},
    {Wire::SetStartDissolve, Cut, 0, OfCut},
    {Wire::SetStopDissolve, Cut | Shown, Cut | Shown, OfCut},
    {Wire::SetWhileDissolve, Cut, 0, OfCut},
    {Wire::SetSystemDissolve, CutSystems, CutSystems, "System"},
    {Wire::SetChangeURL, Web, Web},
    {Wire::SetHideSelected, Parts, Parts, "Parts"},
    {Wire::SetIsolate, Isolation | Parts | View, Isolation},
    {Wire::SetFade, Opacity, Opacity, "Parts"},
    {Wire::SetFadeOther, Opacity | StandingOut, 0},
    {Wire::SetFeatures, Maps, Maps, "Parts"},
    {Wire::SetMapSelect, Region | Selection | StandingOut, Region | Selection | StandingOut},
    {Wire::SetMapDeSelect, Region, Region},
    {Wire::SetMapHighlight, Region | Selection | StandingOut, Region | Selection | StandingOut},
    {Wire::SetSceneData, Notes, Notes, "Name"}, // without a whole workspace
    {Wire::SetDiagramExpand, Tree, 0},
    {Wire::SetDiagramSelect, TreeItem, TreeItem},
    {Wire::SetExplodeSlider, SpreadLevel, SpreadLevel},
    {Wire::SetResetDissolve, Cut | Shown, Cut | Shown, OfCut},
    {Wire::SetViewport, View, 0},
    {Wire::SetMultiselectPart, PointedOut, 0, "PartId"},
    {Wire::SetMultiSelectSelection, PointedOut, PointedOut, "PartId"},
    {Wire::SetDeSelect, Selection | Region, 0},
    {Wire::SetStopAnimation, Player, Player},
    {Wire::SetPauseAnimation, Player, Player},
    {Wire::SetLoopAnimation, Looping, Looping},
    {Wire::SetFocusItem, View, 0},
    {Wire::SetOutline, Skin, Skin},
    {Wire::SetMicroDissect, Half, Half},
    {Wire::SetBodyScale, Size, Size},
    {Wire::SetDrag, PulledOut, PulledOut, "PartID"},
    {Wire::SetResetPartTool, PulledOut | Maps | Selection | Region | View | Parts,
     PulledOut | Maps | Region | View},
    {Wire::SetResetMicroscopic, PulledOut, PulledOut},
    {Wire::SetDragDissolveVR, Cut | Shown, Cut | Shown, OfCut},
    {Wire::SetToggleClinicalList, Reading, Reading},
    {Wire::SetToggleClinical, Unfolded, 0},
    {Wire::SetToggleCadaverList, Reading, Reading},
    {Wire::SetToggleCadaver, Photographs, 0},
    {Wire::SetMoveProbe, Probe, Probe},
    {Wire::SetProbe, ScanPicture, ScanPicture},
    {Wire::SetProbeSettings, ScanPicture, 0},
    {Wire::SetDicomSlice, VolumeCuts, 0},
    {Wire::SetDicomCutOff, VolumeCuts, 0},
    {Wire::SetDicomShaders, Rendering, 0},
    {Wire::SetLoadDicomFile, Look | VolumeMarks, Look | VolumeMarks},
    {Wire::SetLoadDicomPreset, Look | VolumeMarks, Look},
    {Wire::SetApplyDicomColorScheme, Colors, 0},
    {Wire::SetLoadDicomScene, Look | VolumeMarks, Look | VolumeMarks},
    {Wire::SetDicomDrag, Position | Rotation, Position | Rotation},
    {Wire::SetPlaceDicomTool, VolumeMarks, 0, "Name"},
    {Wire::SetRemoveDicomTool, VolumeMarks, 0},
    {Wire::SetAdjustDicomTool, VolumeMarks, 0, "Name"},
};

/// They only say that something changes to and fro.
constexpr Wire::Receiver Toggles[] = {Wire::SetDiagramExpand, Wire::SetToggleClinical};

/// Ids of parts begin with an "N", and those of systems with an "S". No number is the beginning of another
/// one.
std::vector<std::string> ThingsIn(const NetValue& value) {
    if (const auto* number = value.As<std::int32_t>())
        return {std::to_string(*number) + "."};
    std::vector<std::string> things;
    const std::string* text = value.As<std::string>();
    for (std::string_view thing : Split(text ? std::string_view(*text) : "", ' ')) {
        if (thing.starts_with('N') || thing.starts_with('S'))
            thing.remove_prefix(1);
        if (!thing.empty())
            things.emplace_back(thing);
    }
    return things;
}

bool IsSet(const NetValues& values, std::string_view name) {
    const auto found = values.find(name);
    const bool* value = found == values.end() ? nullptr : found->second.As<bool>();
    return value && *value;
}

bool IsWithin(const std::string& thing, const std::vector<std::string>& others) {
    return std::ranges::any_of(others, [&](const std::string& other) { return thing.starts_with(other); });
}

/// Only the text of a note, say, or its place.
bool IsSide(std::string_view note) { return note.find('.') != std::string_view::npos; }

/// In the viewer for scans, functions may be on together, but only one of some.
void ReadScanFunction(ActionScope& scope, const NetValues& values) {
    const auto mode = values.find("Mode");
    const std::vector<std::string> function =
        mode == values.end() ? std::vector<std::string>() : ThingsIn(mode->second);
    const std::vector<std::string> alone = ThingsIn("Colorize Shaders Slicing Cutoff Scenes Presets"),
                                   cuts = ThingsIn("Slicing Cutoff"), views = ThingsIn("Views");
    if (function.empty())
        return;
    if (IsWithin(function.front(), cuts))
        scope.changes |= VolumeCuts;
    if (IsSet(values, "Value") && IsWithin(function.front(), alone))
        scope.things = alone;
    else if (function == views)
        scope.things = function;
}

} // namespace

ActionScope ActionScope::Of(int key, const NetValues& values) {
    const auto receiver = Wire::Receiver(key / Wire::KeysPerReceiver);
    const auto* rule = std::ranges::find(Rules, receiver, &Rule::receiver);
    if (rule == std::end(Rules))
        return {};
    ActionScope scope{rule->changes, rule->replaces, {}};
    std::string_view things = rule->things;
    if (receiver == Wire::SetMode && !IsSet(values, "Value"))
        things = "Mode"; // only that one is switched off
    if (receiver == Wire::SetRegional && IsSet(values, "Merged"))
        scope = {Function | Parts | Opacity | Sex | View, 0, {}};
    constexpr std::uint64_t OnBody = Maps | Isolation | Selection | Region | Spread | SpreadLevel;
    if (receiver == Wire::SetMode && IsSet(values, "Value"))
        scope.mayEnd = OnBody;
    if (receiver == Wire::SetMode && IsSet(values, "Left"))
        scope = {OnBody, OnBody, View}; // one looked at what was isolated
    const auto model = values.find("Model");
    if (const auto* mode = model == values.end() ? nullptr : model->second.As<std::int32_t>()) {
        scope.changes = OfModel(*mode, scope.changes);
        scope.replaces = OfModel(*mode, scope.replaces);
    }
    if (receiver == Wire::SetSelect && IsSet(values, "Several")) {
        scope.replaces = 0;
        things = "SelectItem";
    }
    if (receiver == Wire::SetSystem)
        scope.mayEnd = Maps; // which come back with it
    if (receiver == Wire::SetSystem && IsSet(values, "Locked"))
        scope.replaces = 0; // its parts stay as they are
    if (receiver == Wire::SetIsolate && !IsSet(values, "Status"))
        scope.replaces |= View; // which was there before
    if (receiver == Wire::SetHideSelected && values.contains("PartID"))
        things = "PartID";
    if (std::ranges::count(Toggles, receiver) > 0)
        scope.toggled = receiver;
    if (things == OfCut)
        scope.things = {OfCut};
    else if (const auto named = values.find(things); named != values.end())
        scope.things = ThingsIn(named->second);
    if (receiver == Wire::SetSceneData && std::ranges::any_of(scope.things, IsSide))
        scope.replaces = 0; // it brings all of a note that was closed before
    if (receiver == Wire::SetMode)
        ReadScanFunction(scope, values);
    if (receiver == Wire::SetLoadDicomPreset && IsSet(values, Wire::RestoreFlag))
        scope.replaces |= VolumeMarks;
    if (receiver == Wire::SetReset && !values.contains("Reset")) // only what is set for the ultrasound
        scope = {ScanPicture, ScanPicture, {}};
    return scope;
}

bool ActionScope::Covers(const ActionScope& other) const {
    if (other.changes == 0 || (other.changes & ~replaces) != 0)
        return false;
    return things.empty() ||
           (!other.things.empty() &&
            std::ranges::all_of(other.things, [&](const auto& thing) { return IsWithin(thing, things); }));
}

bool ActionScope::IsApartFrom(const ActionScope& other) const {
    const std::uint64_t common = (changes & (other.changes | other.mayEnd)) | (mayEnd & other.changes);
    if (common == 0 || (toggled != 0 && toggled == other.toggled))
        return true;
    const auto touches = [](const ActionScope& one, const ActionScope& another) {
        return std::ranges::any_of(one.things,
                                   [&](const auto& thing) { return IsWithin(thing, another.things); });
    };
    return !things.empty() && !other.things.empty() && !touches(*this, other) && !touches(other, *this);
}
