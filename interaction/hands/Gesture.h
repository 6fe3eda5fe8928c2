#pragma once

#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

/// What a bare hand, or both, look like when a user means something by it.
struct Gesture {
    enum class Handiness { left, right, twoHanded };
    enum class FingerPosition { contracted, extended, any };
    enum class PalmRotation {
        up,
        down,
        left,
        right,
        front,
        back,
        any
    }; // where it faces, as its owner sees it
    enum class Finger { index, middle, ring, little, thumb };

    struct FingerDemand {
        FingerPosition position = FingerPosition::any;
        float contracted = 1, extended = 0.6f; // larger ones are easier to reach; 0: the general one
        RECORD(FingerDemand, position, contracted, extended)
    };
    struct HandDemand {
        FingerDemand index, middle, ring, little, thumb;
        RECORD(HandDemand, index, middle, ring, little, thumb)
    };

    Handiness _handiness = Handiness::right;
    bool _PerFingerGestureSensitivity = false; // else the general ones hold for all
    float _contractedGeneralSensitivity = 1, _extendedGeneralSensitivity = 0.6f;
    PalmRotation palmRotation = PalmRotation::any; // of a gesture with one hand
    HandDemand oneHand, rightHand, leftHand;
    RECORD(Gesture, _handiness, _PerFingerGestureSensitivity, _contractedGeneralSensitivity,
           _extendedGeneralSensitivity, palmRotation, oneHand, rightHand, leftHand)

    bool IsShown(const Engine::HeadsetReport& user) const;

    // One of these is called whenever the hands may have moved, always the same one.
    /// Tells when the gesture begins, each time that it is still shown, and when it ends.
    void CheckForStaticGestureAndInvokeEvents(const Engine::HeadsetReport& user);
    /// Tells when a hand that shows it has gone 0.2 m; again only after it has ended. Needs a single hand.
    void CheckForMovingGestureAndInvokeEvents(const Engine::HeadsetReport& user);
    Engine::Event<> _onGestureStart, _onGestureStay, _onGestureStop;
    bool _lastFrameGesture = false;        // it was shown the last time
    bool _gestureStarted = false;          // the hand hasn't gone that far yet
    Engine::Vector3 palmPositionVector{0}; // where it has begun

    /// The tip is no further from the wrist than the knuckle.
    static bool IsContracted(const Engine::HandReport& hand, Finger finger, float sensitivity = 1);
    static bool IsExtended(const Engine::HandReport& hand, Finger finger, float sensitivity = 0.6f);

private:
    enum class Sensitivity { General, PerFinger };
    const Engine::HandReport& HandOf(const Engine::HeadsetReport& user) const;
    bool Fits(const Engine::HandReport& hand, const HandDemand& demand, Sensitivity sensitivity) const;
    bool Fits(const Engine::HandReport& hand, Finger finger, const FingerDemand& demand,
              Sensitivity sensitivity) const;
    bool FitsPalm(const Engine::HandReport& hand, const Engine::Quaternion& head) const;
};
ENUMERATION(Gesture::Handiness, left, right, twoHanded)
ENUMERATION(Gesture::FingerPosition, contracted, extended, any)
ENUMERATION(Gesture::PalmRotation, up, down, left, right, front, back, any)
