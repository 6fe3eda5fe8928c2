#pragma once

#include "engine/Math.h"
#include "engine/Runtime.h"

#include <optional>
#include <vector>

/// What the flat camera's picture is about: all of it shall be seen beside the windows, as large as these
/// leave room for. Whoever shows something else says so here.
///
/// Lengths are halves of the picture's height and count from the camera's axis, as if no window lay over the
/// picture. So they are the same on every screen.
struct Subject : Engine::Tracked {
    static Engine::Handle<Subject> Current() { return Engine::Runtime::Current().Single<Subject>(); }
    /// So far from its middle goes the picture on most screens.
    static constexpr Engine::Vector2 UsualFrame{16 / 9.0f, 1};

    /// Nothing: a whole body, whose form the canvas knows.
    std::optional<Engine::Rect> area;
    /// With what reaches beyond that area but ends in the picture, as a heart's vessels: gets free as well,
    /// if the screen is wide enough.
    std::optional<Engine::Rect> around;
    /// Another number whenever somebody has chosen what to see, also when that has the same area. With what
    /// was left for a while, its number comes back.
    int choice = 0;
    int choices = 0; // so far
    void Choose(std::optional<float> size = {}) {
        choice = ++choices;
        Turn();
        sizeWhenSaved = size;
    }
    /// The same is seen from another side, which no saved view has shown.
    void Turn() {
        sizeWhenSaved.reset();
        widthWhenSaved.reset();
        seenWhenSaved.reset();
        placeWhenSaved.reset();
    }
    /// Of a saved view: how large windows had left the picture. What it shows from near is as large again,
    /// whichever windows there are now.
    std::optional<float> sizeWhenSaved;
    std::optional<float> widthWhenSaved; // of the screen there, in its heights
    /// What stood out there: a narrower screen shows all of it that was seen.
    std::optional<Engine::Rect> seenWhenSaved;
    /// Where its picture stood beside the windows, in which the user had moved it by hand or come nearer.
    std::optional<Engine::Vector2> placeWhenSaved;
    /// Another screen shows less to the sides than the one on which the view was saved.
    static bool IsNarrower(const Engine::Vector2& screen, float width) {
        constexpr float Rounding = 0.001f;
        return screen.x < (width - Rounding) * screen.y;
    }
    /// The area of an action has room for its whole movement. While that is paused, one looks only at where
    /// its parts are seen now.
    std::optional<Engine::Rect> paused;
    /// So many times as large as it came has somebody made it since, by coming nearer. Then one looks at its
    /// middle, and the rest may go on below windows.
    float enlarged = 1;
    static bool IsNear(float enlarged) { return enlarged > 1.05f; }
    Engine::Vector2 wayByHand{0}; // so far has the user moved it since then
    /// The same, or how far it has got by being turned around one of its parts.
    Engine::Vector2 wayAside{0};

    /// A selected part, or what lies around an ultrasound's probe, where it is seen now. The picture moves
    /// until that is free, too: a narrow screen would lose it before others do. Of several pieces one is
    /// enough.
    std::vector<Engine::Rect> selected;
    int selections = 0; // so far
    /// The user has moved the model himself since he selected it, so the picture doesn't follow the part.
    bool isMovedByHand = false;

    /// Where others have drawn over the picture of one who may not act: he sees all of that beside his
    /// windows, also on a narrower screen than theirs.
    std::optional<Engine::Rect> drawn;

    /// How others have moved the subject since it came into the picture: that many times as large as then,
    /// and then so far away. The picture moves as far as a narrow screen needs, so that it shows what others
    /// see.
    struct Move {
        float size = 1;
        Engine::Vector2 way{0};
        friend bool operator==(const Move&, const Move&) = default;
    };
    Move byOthers;
};
