/*
 * Answers the OpenXR calls for spaces, actions, haptics and hand joints from TheHeadset, the state
 * that tests write to. Suggested bindings are kept per controller profile, attaching closes an
 * action set, and SyncActions copies the inputs that later reads look up through SourceOf and
 * ValueAt. Poses are not copied: Locate takes them from the device at the moment of the call.
 * Handles are addresses of elements in the shared objects, and input counts only while the session
 * is focused. InputFunctions hands all of this out as a table of names and functions.
 */
#include "tests/engine/xr/runtime/Objects.h"

#include <algorithm>
#include <cstring>
#include <sstream>
#include <string_view>
#include <utility>

using Engine::Pose;
using Side = SimulatedHeadset::Side;
using Tracking = SimulatedHeadset::Tracking;

namespace {

// Left comes first: Has and Locate tell the side by the place in this array.
const std::string Hands[] = {"/user/hand/left", "/user/hand/right"};
const std::string ProfileFolder = "/interaction_profiles/";

/// What each has beside grip, aim and haptic; "l:" and "r:" on one hand only.
const std::map<std::string, std::string> Profiles = {
    {"khr/simple_controller", "select/click menu/click"},
    {"htc/vive_controller",
     "system/click squeeze/click menu/click trigger/click trigger/value trackpad trackpad/x "
     "trackpad/y trackpad/click trackpad/touch"},
    {"microsoft/motion_controller",
     "menu/click squeeze/click trigger/value thumbstick thumbstick/x thumbstick/y thumbstick/click trackpad "
     "trackpad/x trackpad/y trackpad/click trackpad/touch"},
    {"oculus/touch_controller",
     "l:x/click l:x/touch l:y/click l:y/touch l:menu/click r:a/click r:a/touch r:b/click r:b/touch "
     "r:system/click "
     "squeeze/value trigger/value trigger/touch thumbstick thumbstick/x thumbstick/y thumbstick/click "
     "thumbstick/touch thumbrest/touch"},
    {"valve/index_controller",
     "system/click system/touch a/click a/touch b/click b/touch squeeze/value squeeze/force trigger/click "
     "trigger/value trigger/touch thumbstick thumbstick/x thumbstick/y thumbstick/click thumbstick/touch "
     "trackpad "
     "trackpad/x trackpad/y trackpad/force trackpad/touch"}};

/// Also without the last part, which the runtime then chooses: …/input/trigger.
bool Has(const std::string& profile, const std::string& path) {
    // Cuts the folder off by its length, so "/interaction_profiles/htc/vive_controller" is looked
    // up as "htc/vive_controller". The min keeps substr from throwing on a shorter text, which is
    // then simply not found.
    const auto known = Profiles.find(profile.substr(std::min(profile.size(), ProfileFolder.size())));
    const std::string* hand =
        std::ranges::find_if(Hands, [&path](const std::string& one) { return path.starts_with(one + "/"); });
    if (known == Profiles.end() || hand == std::end(Hands))
        return false;
    const std::string rest = path.substr(hand->size());
    // Grip and aim belong to each profile and are put in front here rather than in the table.
    std::istringstream parts("grip/pose aim/pose " + known->second);
    for (std::string part; parts >> part;) {
        // The mark is for one hand: "l:x/click" is passed over for the right and read as "x/click"
        // for the left.
        if (part[1] == ':' && part[0] != (hand == Hands ? 'l' : 'r'))
            continue;
        const std::string whole = "/input/" + part.substr(part[1] == ':' ? 2 : 0);
        // For "trigger/value" both "/input/trigger/value" and "/input/trigger" are accepted.
        if (rest == whole || rest == whole.substr(0, whole.rfind('/')))
            return true;
    }
    return rest == "/output/haptic";
}

bool IsHeard() { return objects.session && objects.session->state == XR_SESSION_STATE_FOCUSED; }

/// What feeds an action, for one hand or, with none named, for any.
std::string SourceOf(XrAction action, const std::string& hand) {
    // A profile without suggestions gets an empty entry here, so the action has no source. An
    // empty hand is the beginning of every path, and the first one is taken.
    for (const std::string& path : action->paths[ProfileFolder + TheHeadset.profile]) {
        if (path.starts_with(hand))
            return path;
    }
    return "";
}

/// "/user/hand/left/input/trigger" is "left/trigger", whatever follows there.
float ValueAt(const std::string& path) {
    // For "/user/hand/left/input/trigger" the hand begins at 11 and "/input/" at 15. That gives
    // "left" and, after the six characters of "/input", "/trigger" with its slash.
    const std::size_t hand = std::string_view("/user/hand/").size(), input = path.find("/input/");
    if (input == path.npos)
        return 0;
    const std::string name = path.substr(hand, input - hand) + path.substr(input + std::strlen("/input"));
    // The exact name goes first, then its value, then its click. A binding to "left/trigger" thus
    // finds an input set as "left/trigger/value".
    for (const char* part : {"", "/value", "/click"}) {
        if (const auto found = objects.inputs.find(name + part); found != objects.inputs.end())
            return found->second;
    }
    return 0;
}

XrResult CreateReferenceSpace(XrSession, const XrReferenceSpaceCreateInfo* info, XrSpace* space) {
    // Makes the program fall back to a space that does not need the floor.
    if (info->referenceSpaceType == XR_REFERENCE_SPACE_TYPE_STAGE && !TheHeadset.knowsFloor)
        return XR_ERROR_REFERENCE_SPACE_UNSUPPORTED;
    *space = &objects.spaces.emplace_back(
        XrSpace_T{info->referenceSpaceType, nullptr, "", FromXr(info->poseInReferenceSpace)});
    return XR_SUCCESS;
}

XrResult EnumerateReferenceSpaces(XrSession, std::uint32_t capacity, std::uint32_t* count,
                                  XrReferenceSpaceType* out) {
    // The types are numbered from 1: view, local, stage. Leaving out the last leaves out the
    // floor.
    return List(TheHeadset.knowsFloor ? 3 : 2, capacity, count,
                [&](std::size_t i) { out[i] = XrReferenceSpaceType(i + 1); });
}

// The reference type is one that no real space has, so Locate passes its cases for reference
// spaces and goes on to the action.
XrResult CreateActionSpace(XrSession, const XrActionSpaceCreateInfo* info, XrSpace* space) {
    *space =
        &objects.spaces.emplace_back(XrSpace_T{XR_REFERENCE_SPACE_TYPE_MAX_ENUM, info->action,
                                               TextOf(info->subactionPath), FromXr(info->poseInActionSpace)});
    return XR_SUCCESS;
}

// The element stays in the list, so other handles into it are not disturbed.
XrResult DestroySpace(XrSpace) { return XR_SUCCESS; }

XrResult LocateSpace(XrSpace space, XrSpace base, XrTime, XrSpaceLocation* out) {
    // Both are located in the room and then set against each other. A head at 1.6 m in a space
    // that begins at 1.6 m comes out at height 0. If the flags are empty, the pose is the neutral
    // one. The time asked for plays no part.
    const SimulatedHeadset::Device from = Locate(*base), device = Locate(*space);
    out->locationFlags = FlagsOf(std::min(from.tracking, device.tracking));
    out->pose = ToXr(out->locationFlags ? Inverse(from.pose) * device.pose : Pose());
    return XR_SUCCESS;
}

XrResult StringToPath(XrInstance, const char* text, XrPath* path) {
    *path = PathOf(text);
    return text[0] == '/' ? XR_SUCCESS : XR_ERROR_PATH_FORMAT_INVALID;
}

XrResult PathToString(XrInstance, XrPath path, std::uint32_t capacity, std::uint32_t* count, char* out) {
    const std::string text = TextOf(path);
    // One more than the text's length, for the closing zero that c_str() supplies.
    return List(text.size() + 1, capacity, count, [&](std::size_t i) { out[i] = text.c_str()[i]; });
}

XrResult CreateActionSet(XrInstance, const XrActionSetCreateInfo*, XrActionSet* set) {
    *set = &objects.sets.emplace_back();
    return XR_SUCCESS;
}

XrResult CreateAction(XrActionSet set, const XrActionCreateInfo* info, XrAction* action) {
    constexpr const char* Allowed = "abcdefghijklmnopqrstuvwxyz0123456789-_.";
    // strspn counts the allowed characters at the beginning, so the lengths agree only if there is
    // no other. "Trigger" gives 0 against 7 and is refused.
    if (std::strspn(info->actionName, Allowed) != std::strlen(info->actionName))
        return XR_ERROR_PATH_FORMAT_INVALID;
    // An attached set is closed, so all actions have to be made before AttachActionSets.
    if (set->isAttached)
        return XR_ERROR_ACTIONSETS_ALREADY_ATTACHED;
    *action = &objects.actions.emplace_back(XrAction_T{set, info->actionType, {}});
    return XR_SUCCESS;
}

XrResult DestroyActionSet(XrActionSet) { return XR_SUCCESS; }
XrResult DestroyAction(XrAction) { return XR_SUCCESS; }

/// One path that the controller lacks, and all are refused.
XrResult SuggestBindings(XrInstance, const XrInteractionProfileSuggestedBinding* info) {
    const std::string profile = TextOf(info->interactionProfile);
    // Everything is checked before anything is changed, so a refused suggestion leaves the earlier
    // bindings as they were.
    for (std::uint32_t i = 0; i < info->countSuggestedBindings; ++i) {
        if (!Has(profile, TextOf(info->suggestedBindings[i].binding)))
            return XR_ERROR_PATH_UNSUPPORTED;
        if (info->suggestedBindings[i].action->set->isAttached)
            return XR_ERROR_ACTIONSETS_ALREADY_ATTACHED;
    }
    // A new suggestion replaces the whole earlier one for this profile, also for actions that it
    // no longer names.
    for (XrAction_T& action : objects.actions)
        action.paths.erase(profile);
    for (std::uint32_t i = 0; i < info->countSuggestedBindings; ++i)
        info->suggestedBindings[i].action->paths[profile].insert(TextOf(info->suggestedBindings[i].binding));
    return XR_SUCCESS;
}

XrResult AttachActionSets(XrSession, const XrSessionActionSetsAttachInfo* info) {
    for (std::uint32_t i = 0; i < info->countActionSets; ++i) {
        // Marks the set and learns in one step whether it was attached before.
        if (std::exchange(info->actionSets[i]->isAttached, true))
            return XR_ERROR_ACTIONSETS_ALREADY_ATTACHED;
    }
    return XR_SUCCESS;
}

XrResult SyncActions(XrSession session, const XrActionsSyncInfo*) {
    if (session->isLost)
        return XR_ERROR_SESSION_LOST;
    // Reads between two syncs see the same values, even if a test changes the device meanwhile.
    objects.inputs = TheHeadset.inputs;
    // XR_SESSION_NOT_FOCUSED is a success code in OpenXR: the call went well, but the actions are
    // inactive.
    return IsHeard() ? XR_SUCCESS : XR_SESSION_NOT_FOCUSED;
}

// What the three getters share: the checks for type and attachment, the choice of the source and
// the rule that an inactive action reads as zero. They differ in how a value is read from the
// path.
template <class State, class Read>
XrResult ReadAction(const XrActionStateGetInfo* info, XrActionType type, State* out, const Read& read) {
    if (info->action->type != type)
        return XR_ERROR_ACTION_TYPE_MISMATCH;
    if (!info->action->set->isAttached)
        return XR_ERROR_ACTIONSET_NOT_ATTACHED;
    const std::string path = SourceOf(info->action, TextOf(info->subactionPath));
    out->isActive = IsHeard() && !path.empty();
    out->currentState = out->isActive ? read(path) : decltype(out->currentState){};
    // Changes are not tracked. A program has to compare the states itself to notice a press.
    out->changedSinceLastSync = XR_FALSE;
    out->lastChangeTime = 0;
    return XR_SUCCESS;
}

XrResult GetBoolean(XrSession, const XrActionStateGetInfo* info, XrActionStateBoolean* out) {
    // An analogue input counts as pressed above one half; 0.5 itself does not.
    return ReadAction(info, XR_ACTION_TYPE_BOOLEAN_INPUT, out,
                      [](const std::string& path) { return XrBool32(ValueAt(path) > 0.5f); });
}

XrResult GetFloat(XrSession, const XrActionStateGetInfo* info, XrActionStateFloat* out) {
    return ReadAction(info, XR_ACTION_TYPE_FLOAT_INPUT, out, ValueAt);
}

XrResult GetVector(XrSession, const XrActionStateGetInfo* info, XrActionStateVector2f* out) {
    // Bound to the stick as a whole, "/user/hand/right/input/thumbstick" becomes
    // "right/thumbstick/x" and "right/thumbstick/y", the names under which tests set it. An axis
    // that is not set is 0.
    return ReadAction(info, XR_ACTION_TYPE_VECTOR2F_INPUT, out, [](const std::string& path) {
        return XrVector2f{ValueAt(path + "/x"), ValueAt(path + "/y")};
    });
}

XrResult Vibrate(XrSession, const XrHapticActionInfo*, const XrHapticBaseHeader*) {
    // Only counted; strength and length are not looked at.
    ++TheHeadset.vibrations;
    return XR_SUCCESS;
}

XrResult CreateHandTracker(XrSession, const XrHandTrackerCreateInfoEXT* info, XrHandTrackerEXT* tracker) {
    *tracker = &objects.trackers.emplace_back(
        XrHandTrackerEXT_T{info->hand == XR_HAND_RIGHT_EXT ? Side::Right : Side::Left});
    return XR_SUCCESS;
}

XrResult DestroyHandTracker(XrHandTrackerEXT) { return XR_SUCCESS; }

XrResult LocateJoints(XrHandTrackerEXT tracker, const XrHandJointsLocateInfoEXT* info,
                      XrHandJointLocationsEXT* out) {
    // The caller provides the array, so its count has to be the full number of joints before it is
    // written to.
    if (out->jointCount != XR_HAND_JOINT_COUNT_EXT)
        return XR_ERROR_VALIDATION_FAILURE;
    const auto& joints = TheHeadset.fingers[tracker->side];
    // Tests give joints in the room; this brings them into the space that the caller asks for.
    // Unlike actions, they are answered without the session being focused.
    const Pose toBase = Inverse(Locate(*info->baseSpace).pose);
    out->isActive = joints.has_value();
    // Without fingers each joint is still filled in, as lost and with a neutral pose, so the
    // caller reads no old data. The last number is the radius, 1 cm.
    for (std::uint32_t i = 0; i < out->jointCount; ++i)
        out->jointLocations[i] = {FlagsOf(joints ? Tracking::Seen : Tracking::Lost),
                                  ToXr(joints ? toBase * (*joints)[i] : Pose()), 0.01f};
    return XR_SUCCESS;
}

} // namespace

// Gives the place of a space in the room, in the coordinates that tests use for the device, along
// with how well it is tracked. A pose action has no place while it has no source or the session is
// not focused.
SimulatedHeadset::Device Locate(const XrSpace_T& space) {
    // The space's own offset comes last and is therefore measured along the device's axes. What is
    // put between is for the grip, 5 cm back along +z, since ahead is -z here.
    const auto from = [&space](SimulatedHeadset::Device device, const Pose& more = {}) {
        device.pose = device.pose * more * space.offset;
        return device;
    };
    if (space.reference == XR_REFERENCE_SPACE_TYPE_VIEW)
        return from(TheHeadset.head);
    if (space.reference == XR_REFERENCE_SPACE_TYPE_LOCAL) // begins where the eyes were
        return from({{{0, 1.6f, 0}}});
    // The floor's space is the room itself, so its poses are those that tests wrote.
    if (space.reference == XR_REFERENCE_SPACE_TYPE_STAGE)
        return from({});
    const std::string path = SourceOf(space.action, space.hand);
    if (path.empty() || !IsHeard())
        return {{}, Tracking::Lost};
    // Tests place the ray's beginning; the grip lies behind it, as in real ones.
    return from(TheHeadset.controllers[path.starts_with(Hands[0]) ? 0 : 1],
                path.ends_with("/grip/pose") ? Pose{{0, 0, 0.05f}} : Pose());
}

const Functions& InputFunctions() {
// The static_cast lets the compiler check each function against the signature OpenXR declares for
// that name. The reinterpret_cast alone would accept a wrong one.
#define X(name, own) {#name, reinterpret_cast<PFN_xrVoidFunction>(static_cast<PFN_##name>(own))}
    // Built at the first call and kept, so the returned reference stays good.
    static const Functions functions = {X(xrCreateReferenceSpace, CreateReferenceSpace),
                                        X(xrEnumerateReferenceSpaces, EnumerateReferenceSpaces),
                                        X(xrCreateActionSpace, CreateActionSpace),
                                        X(xrDestroySpace, DestroySpace),
                                        X(xrLocateSpace, LocateSpace),
                                        X(xrStringToPath, StringToPath),
                                        X(xrPathToString, PathToString),
                                        X(xrCreateActionSet, CreateActionSet),
                                        X(xrCreateAction, CreateAction),
                                        X(xrDestroyActionSet, DestroyActionSet),
                                        X(xrDestroyAction, DestroyAction),
                                        X(xrSuggestInteractionProfileBindings, SuggestBindings),
                                        X(xrAttachSessionActionSets, AttachActionSets),
                                        X(xrSyncActions, SyncActions),
                                        X(xrGetActionStateBoolean, GetBoolean),
                                        X(xrGetActionStateFloat, GetFloat),
                                        X(xrGetActionStateVector2f, GetVector),
                                        X(xrApplyHapticFeedback, Vibrate),
                                        X(xrCreateHandTrackerEXT, CreateHandTracker),
                                        X(xrDestroyHandTrackerEXT, DestroyHandTracker),
                                        X(xrLocateHandJointsEXT, LocateJoints)};
#undef X
    return functions;
}
