/*
 * Reads the joints of the user's bare hands through OpenXR's extension for hand tracking. The
 * constructor looks up the extension's functions, BeginSession() makes a tracker for each hand,
 * and Read() copies the joints it locates into the report. Where the extension or a tracker is
 * missing, the handles stay null and Read() passes over that hand.
 */
#include "engine/xr/library/Fingers.h"

#include "engine/xr/BareHand.h"

namespace Engine::OpenXr {

static_assert(HandJointCount == XR_HAND_JOINT_COUNT_EXT); // in the same order

// Functions of an extension have to be asked of the instance by name. If it was made without the
// extension, both pointers stay null, and BeginSession() then makes no trackers.
Fingers::Fingers(XrInstance instance, bool areOffered) {
    if (!areOffered)
        return;
    NEED(xrGetInstanceProcAddr(instance, "xrCreateHandTrackerEXT",
                               reinterpret_cast<PFN_xrVoidFunction*>(&_create)));
    NEED(xrGetInstanceProcAddr(instance, "xrLocateHandJointsEXT",
                               reinterpret_cast<PFN_xrVoidFunction*>(&_locate)));
}

/// The extension may be there for a headset without cameras: that one has no trackers.
void Fingers::BeginSession(XrSession session) {
    for (const HandSide side : HandSides) {
        const XrHandTrackerCreateInfoEXT info{XR_TYPE_HAND_TRACKER_CREATE_INFO_EXT, nullptr,
                                              side == HandSide::Left ? XR_HAND_LEFT_EXT : XR_HAND_RIGHT_EXT,
                                              XR_HAND_JOINT_SET_DEFAULT_EXT};
        // A failure here is no reason to throw, unlike elsewhere: the hand just goes without a
        // tracker. The handle is cleared so that Read() can't use one left by a failed call.
        if (_create && XR_FAILED(_create(session, &info, &_trackers[std::size_t(side)])))
            _trackers[std::size_t(side)] = XR_NULL_HANDLE;
    }
}

void Fingers::Read(XrSpace space, XrTime time, HeadsetReport& report) const {
    for (const HandSide side : HandSides) {
        HandReport& hand = report.HandAt(side);
        const XrHandTrackerEXT tracker = _trackers[std::size_t(side)];
        if (!tracker || hand.kind == HandKind::Controller)
            continue;
        std::array<XrHandJointLocationEXT, HandJointCount> joints{};
        XrHandJointLocationsEXT found{XR_TYPE_HAND_JOINT_LOCATIONS_EXT, nullptr, XR_FALSE,
                                      std::uint32_t(joints.size()), joints.data()};
        const XrHandJointsLocateInfoEXT info{XR_TYPE_HAND_JOINTS_LOCATE_INFO_EXT, nullptr, space, time};
        // `joints` must have exactly the count of the default joint set, which the assertion above
        // ensures.
        NEED(_locate(tracker, &info, &found));
        if (!found.isActive || !IsWhole(joints[std::size_t(HandJoint::Wrist)].locationFlags))
            continue;
        hand.kind = HandKind::Fingers;
        for (std::size_t i = 0; i < joints.size(); ++i) {
            if (IsWhole(joints[i].locationFlags)) // else it stays where it was
                hand.joints[i] = {FromDevice(joints[i].pose), joints[i].radius};
        }
        // This comes last, as it works on the joints just stored. It also takes the head's pose,
        // so Headset::Update() locates the head first.
        ReadFingers(hand, side, report.head);
    }
}

} // namespace Engine::OpenXr
