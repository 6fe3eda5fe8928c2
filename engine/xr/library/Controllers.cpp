/*
 * Turns the controllers in the user's hands into hand reports by way of OpenXR's actions, and
 * sends vibration back to them. The constructor makes one action set for the instance and
 * suggests, for several kinds of controller, which part drives which action. BeginSession()
 * attaches that set to a session and makes the spaces for aim and grip, so it has to come before
 * Read() and Vibrate(). Both hands share the same actions; the value of a HandSide picks the path
 * and the spaces of one hand.
 */
#include "engine/xr/library/Controllers.h"

#include <cstring>
#include <vector>

namespace Engine::OpenXr {

namespace {

// The order has to follow the values of HandSide, which index this array as well as `_paths` and
// the spaces. Swapped entries would suggest the right hand's buttons for the left controller.
constexpr const char* Sides[] = {"/user/hand/right", "/user/hand/left"};

/// The parts of each usual controller, as its makers call them; null where there is none. A path that one
/// lacks would cost it all others.
constexpr struct {
    // These parts have the same name in both hands, while the buttons below may differ. Bind()
    // puts the hand and "/input/" in front: "x/click" on the left becomes
    // "/user/hand/left/input/x/click".
    const char *profile, *trigger, *squeeze, *stick, *stickPress;
    struct {
        const char *primary, *secondary, *menu;
    } right, left;
} Known[] = {
    {"khr/simple_controller",
     "select/click",
     nullptr,
     nullptr,
     nullptr,
     {nullptr, nullptr, "menu/click"},
     {nullptr, nullptr, "menu/click"}},
    {"oculus/touch_controller",
     "trigger/value",
     "squeeze/value",
     "thumbstick",
     "thumbstick/click",
     {"a/click", "b/click", nullptr},
     {"x/click", "y/click", "menu/click"}},
    {"valve/index_controller",
     "trigger/value",
     "squeeze/value",
     "thumbstick",
     "thumbstick/click",
     {"a/click", "b/click", nullptr},
     {"a/click", "b/click", nullptr}},
    {"htc/vive_controller",
     "trigger/value",
     "squeeze/click",
     "trackpad",
     "trackpad/click",
     {nullptr, nullptr, "menu/click"},
     {nullptr, nullptr, "menu/click"}},
    {"microsoft/motion_controller",
     "trigger/value",
     "squeeze/click",
     "thumbstick",
     "thumbstick/click",
     {"trackpad/click", nullptr, "menu/click"},
     {"trackpad/click", nullptr, "menu/click"}},
};

} // namespace

// The order matters: Create() hands `_paths` and `_set` to OpenXR, so both must be filled first,
// and Bind() needs the finished actions. None of this belongs to a session, so it outlasts one
// that ends and serves the next.
Controllers::Controllers(XrInstance instance) : _instance(instance) {
    for (std::size_t i = 0; i < 2; ++i)
        _paths[i] = PathOf(Sides[i]);
    XrActionSetCreateInfo set{XR_TYPE_ACTION_SET_CREATE_INFO, nullptr, "hands", "Hands", 0};
    NEED(xrCreateActionSet(_instance, &set, &_set));
    Create("aim", "Point", XR_ACTION_TYPE_POSE_INPUT, _aim);
    Create("grip", "Hold", XR_ACTION_TYPE_POSE_INPUT, _grip);
    Create("trigger", "Select and grab", XR_ACTION_TYPE_FLOAT_INPUT, _trigger);
    Create("squeeze", "Use a tool", XR_ACTION_TYPE_FLOAT_INPUT, _squeeze);
    Create("stick", "Turn, move and scale", XR_ACTION_TYPE_VECTOR2F_INPUT, _stick);
    Create("primary", "First button", XR_ACTION_TYPE_BOOLEAN_INPUT, _primary);
    Create("secondary", "Second button", XR_ACTION_TYPE_BOOLEAN_INPUT, _secondary);
    Create("menu", "Menu", XR_ACTION_TYPE_BOOLEAN_INPUT, _menu);
    Create("stick_press", "Press the stick", XR_ACTION_TYPE_BOOLEAN_INPUT, _stickPress);
    Create("vibration", "Vibration", XR_ACTION_TYPE_VIBRATION_OUTPUT, _vibration);
    // OpenXR refuses suggestions once the set is attached to a session, so they are made here,
    // ahead of BeginSession().
    Bind();
}

XrPath Controllers::PathOf(const std::string& text) const {
    XrPath path = XR_NULL_PATH;
    NEED(xrStringToPath(_instance, text.c_str(), &path));
    return path;
}

// Both texts must fit the fixed arrays of the structure, with their terminators. OpenXR takes
// lower-case letters, digits and a few signs such as the underscore in `name`, and wants it unique
// within the set; `shownName` may be free text.
void Controllers::Create(const char* name, const char* shownName, XrActionType type, XrAction& action) {
    XrActionCreateInfo info{XR_TYPE_ACTION_CREATE_INFO};
    std::strcpy(info.actionName, name);
    std::strcpy(info.localizedActionName, shownName);
    info.actionType = type;
    // With both hands as subaction paths, one action holds a separate state for each of them, and
    // a query names the hand it means.
    info.countSubactionPaths = std::uint32_t(_paths.size());
    info.subactionPaths = _paths.data();
    NEED(xrCreateAction(_set, &info, &action));
}

// Makes one list of suggestions per profile, with both hands in it, because a second call for the
// same profile would replace the first. For "khr/simple_controller" each hand gets aim, grip,
// vibration, trigger and menu, which makes 10 bindings; the null parts are skipped.
void Controllers::Bind() {
    for (const auto& known : Known) {
        std::vector<XrActionSuggestedBinding> bindings;
        for (const HandSide side : HandSides) {
            const std::string hand = Sides[std::size_t(side)];
            const auto& own = side == HandSide::Right ? known.right : known.left;
            bindings.push_back({_aim, PathOf(hand + "/input/aim/pose")});
            bindings.push_back({_grip, PathOf(hand + "/input/grip/pose")});
            bindings.push_back({_vibration, PathOf(hand + "/output/haptic")});
            for (const auto& [action, part] : {std::pair(_trigger, known.trigger),
                                               {_squeeze, known.squeeze},
                                               {_stick, known.stick},
                                               {_stickPress, known.stickPress},
                                               {_primary, own.primary},
                                               {_secondary, own.secondary},
                                               {_menu, own.menu}}) {
                if (part)
                    bindings.push_back({action, PathOf(hand + "/input/" + part)});
            }
        }
        const XrInteractionProfileSuggestedBinding suggested{
            XR_TYPE_INTERACTION_PROFILE_SUGGESTED_BINDING, nullptr,
            PathOf(std::string("/interaction_profiles/") + known.profile), std::uint32_t(bindings.size()),
            bindings.data()};
        NEED(xrSuggestInteractionProfileBindings(_instance, &suggested));
    }
}

// A session takes action sets once, so this is called once for each new session. The spaces belong
// to the session and die with it; the next call overwrites their old handles.
void Controllers::BeginSession(XrSession session) {
    const XrSessionActionSetsAttachInfo attached{XR_TYPE_SESSION_ACTION_SETS_ATTACH_INFO, nullptr, 1, &_set};
    NEED(xrAttachSessionActionSets(session, &attached));
    for (std::size_t i = 0; i < 2; ++i) {
        // Space i is tied to `_paths[i]`, so that Read() can find it by the same index as the
        // hand's other values.
        for (const auto& [action, space] : {std::pair(_aim, &_aimSpaces[i]), {_grip, &_gripSpaces[i]}}) {
            const XrActionSpaceCreateInfo info{XR_TYPE_ACTION_SPACE_CREATE_INFO, nullptr, action, _paths[i],
                                               Origin};
            NEED(xrCreateActionSpace(session, &info, space));
        }
    }
}

// `type` and `read` must both belong to State, as OpenXR checks the structure's type before it
// fills it. A part that is not bound or not active is no error: its value comes back as zero or
// false.
template <class State>
State Controllers::Value(XrSession session, HandSide side, XrAction action, XrStructureType type,
                         XrResult (*read)(XrSession, const XrActionStateGetInfo*, State*)) const {
    const XrActionStateGetInfo info{XR_TYPE_ACTION_STATE_GET_INFO, nullptr, action,
                                    _paths[std::size_t(side)]};
    State state{type};
    NEED(read(session, &info, &state));
    return state;
}

// `time` should be the moment at which the frame will be seen, so that the poses are predicted for
// it. It has to run before Fingers::Read(), which passes over hands that are marked as controllers
// here.
void Controllers::Read(XrSession session, XrSpace space, XrTime time, HeadsetReport& report) const {
    const XrActiveActionSet active{_set, XR_NULL_PATH};
    const XrActionsSyncInfo sync{XR_TYPE_ACTIONS_SYNC_INFO, nullptr, 1, &active};
    // Value() reads what this call has gathered, so one call serves both hands and their values
    // are of the same moment. Lack of focus is answered with a success code, which NEED() lets
    // through.
    NEED(xrSyncActions(session, &sync)); // while the program isn't heard, all are inactive
    for (const HandSide side : HandSides) {
        const auto value = [&](XrAction action) {
            return Value(session, side, action, XR_TYPE_ACTION_STATE_FLOAT, xrGetActionStateFloat)
                .currentState;
        };
        const auto isDown = [&](XrAction action) {
            return Value(session, side, action, XR_TYPE_ACTION_STATE_BOOLEAN, xrGetActionStateBoolean)
                       .currentState == XR_TRUE;
        };
        XrSpaceLocation aim{XR_TYPE_SPACE_LOCATION}, grip{XR_TYPE_SPACE_LOCATION};
        NEED(xrLocateSpace(_aimSpaces[std::size_t(side)], space, time, &aim));
        NEED(xrLocateSpace(_gripSpaces[std::size_t(side)], space, time, &grip));
        // Both poses must be known in place and direction, or the hand keeps what the report held
        // before, its kind included.
        if (!IsWhole(aim.locationFlags) || !IsWhole(grip.locationFlags))
            continue;
        const XrVector2f stick =
            Value(session, side, _stick, XR_TYPE_ACTION_STATE_VECTOR2F, xrGetActionStateVector2f)
                .currentState;
        HandReport& hand = report.HandAt(side);
        hand.kind = HandKind::Controller;
        hand.aim = FromDevice(aim.pose);
        hand.grip = FromDevice(grip.pose);
        hand.trigger = value(_trigger);
        hand.squeeze = value(_squeeze);
        hand.stick = {stick.x, stick.y};
        hand.primary = isDown(_primary);
        hand.secondary = isDown(_secondary);
        hand.menu = isDown(_menu);
        hand.stickPressed = isDown(_stickPress);
    }
}

void Controllers::Vibrate(XrSession session, HandSide side, float strength, float seconds) const {
    const XrHapticActionInfo action{XR_TYPE_HAPTIC_ACTION_INFO, nullptr, _vibration,
                                    _paths[std::size_t(side)]};
    // OpenXR counts durations in nanoseconds: 0.25 seconds become 250,000,000. The product is
    // formed as a double because a float has too few digits for such numbers. `strength` is the
    // amplitude, from 0 to 1.
    const XrHapticVibration vibration{XR_TYPE_HAPTIC_VIBRATION, nullptr, XrDuration(double(seconds) * 1e9),
                                      XR_FREQUENCY_UNSPECIFIED, strength};
    NEED(xrApplyHapticFeedback(session, &action, reinterpret_cast<const XrHapticBaseHeader*>(&vibration)));
}

} // namespace Engine::OpenXr
