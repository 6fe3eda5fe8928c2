#pragma once

#include <cstdint>
#include <string_view>

namespace Wire {

/// Who replays an action. Number i takes the keys from i * 100 to i * 100 + 99.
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
constexpr int KeysPerReceiver = 100, ReceiverCount = SetLoadingScreen + 1;
constexpr bool IsKey(std::int32_t key) { return key >= 0 && key < ReceiverCount * KeysPerReceiver; }

/// In place of a player's id: whoever speaks for the room.
constexpr std::string_view MasterClient = "*";

/// In `SetLoadDicomPreset`: it belongs to the scan that the room shows, and goes the same ways as that.
constexpr std::string_view RestoreFlag = "IsRestorePreset";

/// What the server knows of a sender.
enum class Role { Member, MemberWithRights, Host };
/// Whether it passes his action on. `to` is that of `ActionFrame`. Of the presets of scans, whoever has
/// rights may send those without `RestoreFlag`.
bool MaySend(Role role, std::int32_t key, std::string_view to);
/// Which scan a room shows. Only the host may say it to all; others tell it to somebody who can't know.
bool IsScan(std::int32_t key);
/// Rights, microphones, avatars and the like: nothing that the room shows depends on them.
bool IsAboutPeople(std::int32_t key);
/// Such an action tells something of its sender, whomever it names. All may send it, so it is small.
bool IsAboutSender(std::int32_t key);
/// How its sender looks and where he is, so of several the last one alone counts.
bool IsAvatar(std::int32_t key);

} // namespace Wire
