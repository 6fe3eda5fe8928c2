/*
 * Brings the headset session of a web page into the engine. In each frame the page's script lays
 * out its state as one row of floats, which Told copies and then reads from front to back. Nothing
 * in the row is labelled, so the Take methods have to read exactly what the script wrote, in its
 * order, even values that they don't use. Pictures, vibration and the wish to see the surroundings
 * go the other way, through the small script functions.
 */
#include "engine/xr/DeviceHeadset.h"

#include "engine/xr/BareHand.h"

#include <emscripten/emscripten.h>
#include <glm/gtc/matrix_transform.hpp>

#include <utility>

// The page's own script speaks with the browser about it, and begins and ends its sessions.
// clang-format off
EM_JS(bool, HasSession, (), { return Boolean(Module.headset && Module.headset.session); });

// How many numbers there are to tell.
EM_JS(int, ReadSession, (), { return (Module.headset.told = Module.headset.read()).length; });

// HEAPF32 counts in floats and `to` in bytes, so the address is divided by 4: byte 1024 is element
// 256. What it copies is the row that ReadSession has stored.
EM_JS(void, CopySession, (float* to), { HEAPF32.set(Module.headset.told, to >> 2); });

EM_JS(void, ShowInSession, (int width, int height, bool isOverRoom), { Module.headset.show(width, height, isOverRoom); });

EM_JS(void, VibrateInSession, (bool isLeft, float strength, float seconds), {
    Module.headset.vibrate(isLeft ? "left" : "right", strength, seconds);
});
// clang-format on

namespace Engine {

namespace {

/// What the page's script tells, in its order.
class Told {
public:
    // The length has to come first: the copy writes the whole row and doesn't ask how much room
    // there is.
    void Read() {
        _numbers.resize(std::size_t(ReadSession()));
        CopySession(_numbers.data());
        _next = 0;
    }

    // Reading beyond the end throws std::out_of_range instead of returning whatever lies there.
    float Number() { return _numbers.at(_next++); }
    bool Flag() { return Number() != 0; }
    Vector2 Pair() {
        const float first = Number();
        return {first, Number()};
    }
    Matrix4 Matrix() {
        Matrix4 matrix;
        // Column by column, as glm stores it: number 6 goes to column 1, row 2.
        for (int i = 0; i < 16; ++i)
            matrix[i / 4][i % 4] = Number();
        return matrix;
    }
    /// The browser's space is right-handed, and looks along -z.
    Engine::Pose Pose() {
        float part[7];
        for (float& number : part)
            number = Number();
        // Mirroring z negates the position's z and the rotation's x and y. A point 2 metres ahead,
        // (0, 1.6, -2), becomes (0, 1.6, 2). The script puts w last, the quaternion takes it
        // first.
        return {{part[0], part[1], -part[2]}, {part[6], -part[3], -part[4], part[5]}};
    }
    /// False where there is none; the pose stays what it was.
    bool PoseIfAny(Engine::Pose& pose) {
        // Without a pose only the flag is in the row; with one, seven numbers follow it.
        const bool isAny = Flag();
        if (isAny)
            pose = Pose();
        return isAny;
    }
    std::string Text() {
        // The length comes first, then one number for each character.
        std::string text(std::size_t(Number()), ' ');
        for (char& letter : text)
            letter = char(Number());
        return text;
    }

private:
    std::vector<float> _numbers;
    std::size_t _next = 0;
};

/// The browser knows no palm: it lies in the middle of the middle finger's first bone.
void AddPalm(HandReport& hand) {
    const JointPose &begin = hand.JointAt(HandJoint::MiddleMetacarpal),
                    &end = hand.JointAt(HandJoint::MiddleProximal);
    JointPose& palm = hand.joints[std::size_t(HandJoint::Palm)];
    // Rotation and radius are those of the metacarpal; only the position is changed.
    palm = begin;
    palm.position = (begin.position + end.position) * 0.5f;
}

/// A headset that the user has entered from the page.
class SessionOfPage : public HeadsetSource {
public:
    bool IsThere() override { return HasSession(); }
    void Update(HeadsetReport& report) override;
    Vector2 EyeSize() const override { return _eyeSize; }
    void Show(Picture) override { // the browser keeps no old one
        // Twice the width, since both eyes stand side by side in the picture.
        ShowInSession(int(_eyeSize.x) * 2, int(_eyeSize.y), _showsSurroundings);
    }
    void Vibrate(HandSide side, float strength, float seconds) override {
        VibrateInSession(side == HandSide::Left, strength, seconds);
    }
    void ShowSurroundings(bool shown) override { _showsSurroundings = shown; }

private:
    void TakeEyes(HeadsetReport& report);
    void TakeHand(HandSide side, HeadsetReport& report);
    void TakeFingers(HandSide side, HeadsetReport& report);
    void TakeController(HandReport& hand);
    void TakePlanes(HeadsetReport& report);

    Told _told;
    Vector2 _eyeSize{0};
    bool _showsSurroundings = false;
};

void SessionOfPage::Update(HeadsetReport& report) {
    _told.Read();
    report.isWorn = _told.Flag();
    report.isHeard = _told.Flag();
    report.canShowSurroundings = _told.Flag();
    // The three flags above come in each frame, the rest only with a new frame of the headset.
    // Until then, head, eyes, hands and planes keep their last values.
    if (!_told.Flag()) // between two of the headset's frames
        return;
    // The head has to be read before the hands, because TakeFingers passes it on to ReadFingers.
    report.isTracked = _told.PoseIfAny(report.head);
    TakeEyes(report);
    for (const HandSide side : HandSides)
        TakeHand(side, report);
    TakePlanes(report);
}

void SessionOfPage::TakeEyes(HeadsetReport& report) {
    const auto count = std::size_t(_told.Number());
    if (count > 0) // else they are where they were last seen
        report.eyes.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        _eyeSize = _told.Pair();
        report.eyes[i].pose = _told.Pose();
        // The browser's projection expects -z ahead, while the engine's points have +z. The scale
        // is applied to a point before the projection and turns (0, 0, 2) into (0, 0, -2).
        report.eyes[i].projection = glm::scale(_told.Matrix(), Vector3(1, 1, -1));
    }
}

void SessionOfPage::TakeHand(HandSide side, HeadsetReport& report) {
    HandReport& hand = report.HandAt(side);
    // Puts buttons, stick and kind back to their defaults, so that nothing stays pressed on a hand
    // that is lost. The poses are carried over, for a hand out of sight to stay in place.
    hand = {.grip = hand.grip, .aim = hand.aim, .joints = hand.joints};
    const auto kind = HandKind(int(_told.Number()));
    if (kind == HandKind::Fingers)
        TakeFingers(side, report);
    else if (kind == HandKind::Controller)
        TakeController(hand);
}

void SessionOfPage::TakeFingers(HandSide side, HeadsetReport& report) {
    HandReport& hand = report.HandAt(side);
    bool isSeen = false;
    // Runs to the end even when the wrist isn't seen, or the next reader would begin in the middle
    // of the joints. The radius is in the row for unseen joints too. The wrist alone decides
    // whether the hand counts as seen.
    for (auto joint = std::size_t(HandJoint::Wrist); joint < HandJointCount; ++joint) {
        const bool isJointSeen = _told.PoseIfAny(hand.joints[joint]); // else it stays where it was
        const float radius = _told.Number();
        if (isJointSeen)
            hand.joints[joint].radius = radius;
        if (joint == std::size_t(HandJoint::Wrist))
            isSeen = isJointSeen;
    }
    if (!isSeen)
        return;
    hand.kind = HandKind::Fingers;
    AddPalm(hand);
    ReadFingers(hand, side, report.head);
}

void SessionOfPage::TakeController(HandReport& hand) {
    const bool isAimSeen = _told.PoseIfAny(hand.aim), isGripSeen = _told.PoseIfAny(hand.grip);
    // All numbers are read into a copy, which is taken over only when both poses are seen.
    // Otherwise the hand keeps the kind and the buttons from the reset in TakeHand.
    HandReport held = hand;
    held.kind = HandKind::Controller;
    held.trigger = _told.Number();
    held.squeeze = _told.Number();
    // The browser counts a stick pulled towards the user as positive; here pushing it away is.
    held.stick = _told.Pair() * Vector2(1, -1);
    held.primary = _told.Flag();
    held.secondary = _told.Flag();
    held.stickPressed = _told.Flag();
    if (isAimSeen && isGripSeen)
        hand = held;
}

void SessionOfPage::TakePlanes(HeadsetReport& report) {
    report.planes.resize(std::size_t(_told.Number()));
    for (FoundPlane& plane : report.planes) {
        // A float holds whole numbers exactly only up to 16777216, so larger ids could run
        // together.
        plane.id = std::uint64_t(_told.Number());
        const Pose origin = _told.Pose();
        const Vector2 x = _told.Pair(), z = _told.Pair(); // from and to
        // The origin needn't be the middle. With x from -1 to 3 and z from 0 to 2, the middle lies
        // at (1, 0, -1) from it, z being mirrored, and the size is (4, 2).
        plane.pose = {origin * Vector3((x[0] + x[1]) / 2, 0, -(z[0] + z[1]) / 2), origin.rotation};
        plane.size = {x[1] - x[0], z[1] - z[0]};
        plane.kind = _told.Text();
    }
}

} // namespace

// Made even when no session runs; IsThere tells in each frame whether there is one.
std::unique_ptr<HeadsetSource> FindDeviceHeadset() { return std::make_unique<SessionOfPage>(); }

} // namespace Engine
