#pragma once

#include "engine/Event.h"
#include "engine/Require.h"
#include "multiuser/bus/NetValues.h"

#include <cstdint>
#include <string_view>
#include <variant>
#include <vector>

/// What of several things a receiver is to do, as a value tells that is always the same.
struct RoomFunction {
    std::string_view name; // empty: the receiver does only one thing
    std::variant<bool, std::int32_t> value;
    friend bool operator==(const RoomFunction&, const RoomFunction&) = default;
};

/// The receivers of room actions. Number i replays the keys from i * 100 to i * 100 + 99.
class AllStateactions {
public:
    static constexpr int KeysPerReceiver = 100;
    enum Receiver {
        SetMode,
        SetRegional,
        SetAnimation,
        SetSystem,
        SetMicro,
        SetBodyPosition,
        SetBodyRotation,
        SetGender,
        SetMerge,
        SetSelect,
        SetZoom,
        SetReset,
        SetMuscleLevel,
        SetSearchSelect,
        SetMultiSelect,
        SetTopographicSubSystem,
        SetTopographicReset,
        SetTopographicLines,
        SetGrowth,
        SetSpur,
        SetPain,
        SetPaintActive,
        SetDissolve,
        SetExplode,
        SetWebViewer,
        SetToolSpawn,
        SetToolsHide,
        SetToolsRedo,
        SetToolsClear,
        SetToolsClearAll,
        SetToolObjectSize,
        SetToolDensity,
        SetToolBrushSize,
        SetToolHue,
        SetToolSat,
        SetToolBright,
        SetPaintCreateLine,
        SetPaintAddPoint,
        SetStartDissolve,
        SetStopDissolve,
        SetWhileDissolve,
        SetSystemDissolve,
        SetChangeURL,
        SetHideSelected,
        SetIsolate,
        SetFade,
        SetFadeOther,
        SetFeatures,
        SetParts,
        SetSurfaces,
        SetMapSelect,
        SetMapDeSelect,
        SetMapHighlight,
        SetSceneData,
        SetChangedPartStateData,
        SetDiagramExpand,
        SetDiagramSelect,
        SetExplodeSlider,
        SetResetDissolve,
        SetViewport,
        SetClientFunctions,
        SetPaintClear,
        SetMultiselectPart,
        SetMultiSelectSelection,
        SetDeSelect,
        SetStopAnimation,
        SetPauseAnimation,
        SetLoopAnimation,
        SetClientMic,
        SetChangeClientNameColor,
        SetFocusItem,
        SetOutline,
        SetMicroDissect,
        SetBodyScale,
        SetDrag,
        SetResetPartTool,
        SetSyncAvatarPart,
        SetSpawnAvatarFromNet,
        SetResetMicroscopic,
        SetDragDissolveVR,
        SetToggleClinicalList,
        SetToggleClinical,
        SetToggleCadaverList,
        SetToggleCadaver,
        SetMoveProbe,
        SetProbe,
        SetProbeSettings,
        SetDicomSlice,
        SetDicomCutOff,
        SetDicomShaders,
        SetLoadDicomFile,
        SetLoadDicomPreset,
        SetApplyDicomColorScheme,
        SetLoadDicomScene,
        SetDicomModelLoaded,
        SetDicomDrag,
        SetActivateDicomTool,
        SetPlaceDicomTool,
        SetRemoveDicomTool,
        SetAdjustDicomTool,
        SetLoadingScreen
    };
    using SetNetAction = Engine::Action<const NetValues&>;
    /// All 101. One without a target does nothing.
    static std::vector<SetNetAction>& ONetList();

    /// Until `owner` is gone. `FollowAction` is the way for actions that always bring the same values; this
    /// one asks for each with `Find`.
    static void Bind(const Engine::Tracked& owner, Receiver receiver, SetNetAction replay,
                     const RoomFunction& function = {});
    /// Null for one that is missing, of another kind, or no sound number.
    template <class T> static const T* Find(const NetValues& values, std::string_view name) {
        const auto found = values.find(name);
        return found != values.end() && found->second.IsSound() ? found->second.template As<T>() : nullptr;
    }

    static void LogRefusal(Receiver receiver);
};
