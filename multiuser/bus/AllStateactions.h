#pragma once

#include "engine/Event.h"
#include "engine/Require.h"
#include "multiuser/bus/NetValues.h"

#include <functional>
#include <initializer_list>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

/// The receivers of room actions. Number i replays the keys from i * 100 to i * 100 + 99.
class AllStateactions {
public:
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

    /// Until `owner` is gone, the receiver calls `replay` with the values of these names. An action that
    /// lacks one of them, or brings another kind, changes nothing.
    template <class Replay>
    static void Bind(const Engine::Tracked& owner, Receiver receiver,
                     std::initializer_list<const char*> names, Replay replay) {
        BindTo(owner, receiver, names, std::function(std::move(replay)));
    }
    /// For actions that don't always bring the same values; it asks for each with `Find`.
    static void Bind(const Engine::Tracked& owner, Receiver receiver, SetNetAction replay) {
        ONetList()[receiver] = [owner = Engine::Handle(&owner), replay](const NetValues& values) {
            if (owner)
                replay(values);
        };
    }
    /// Null for one that is missing, of another kind, or no sound number.
    template <class T> static const T* Find(const NetValues& values, const char* name) {
        const auto found = values.find(name);
        return found != values.end() && found->second.IsSound() ? found->second.template As<T>() : nullptr;
    }

private:
    template <class... Values>
    static void BindTo(const Engine::Tracked& owner, Receiver receiver, std::vector<const char*> names,
                       std::function<void(Values...)> replay) {
        Engine::Require(names.size() == sizeof...(Values), "each value of a room action has its name");
        Bind(owner, receiver, [=](const NetValues& values) {
            [[maybe_unused]] std::size_t next = 0; // braces read them in order
            const std::tuple<const std::decay_t<Values>*...> found{
                Find<std::decay_t<Values>>(values, names[next++])...};
            std::apply([&](const auto*... each) { (each && ...) ? replay(*each...) : LogRefusal(receiver); },
                       found);
        });
    }
    static void LogRefusal(Receiver receiver);
};
