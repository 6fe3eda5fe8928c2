#pragma once

#include "engine/Math.h"

#include <vector>

/// Where something is seen on the screen.
struct FreeView {
    Engine::Vector2 middle{0}; // of the form, in pixels
    float size = 1;
    float covered = 0; // the share of the form over which something lies all the same
    friend bool operator==(const FreeView&, const FreeView&) = default;

    /// Where a rectangle of the form is then.
    Engine::Rect PlaceOf(const Engine::Rect& piece, const Engine::Vector2& screen) const;
    float CoveredOf(const std::vector<Engine::Rect>& form, const Engine::Vector2& screen,
                    const std::vector<Engine::Rect>& taken) const;
};

/// Around all pieces of a form.
Engine::Rect BoundsOf(const std::vector<Engine::Rect>& form);

/// Where what has been chosen stands: as large as possible and at most of its own size, in the middle of the
/// room that is left for all of `form`, or in that of the screen where this is as `near`, in halves of the
/// screen's height.
///
/// The form is made of rectangles, whose lengths are halves of the screen's height and count from its middle.
/// They and what is `taken` of the screen, in pixels, come with the most important first. Where the form
/// would get too small, the last ones are given up: the arms of a body are covered before its trunk.
FreeView FindMiddleView(const std::vector<Engine::Rect>& form, const Engine::Vector2& screen,
                        const std::vector<Engine::Rect>& taken, float near);

/// The same at `home` as long as next to nothing lies over it there, or no more than before. Else it goes the
/// least way, and gets smaller only where it has no room of its size.
FreeView FindFreeView(const std::vector<Engine::Rect>& form, const Engine::Vector2& screen,
                      const std::vector<Engine::Rect>& taken, const FreeView& home);

/// Where clearly more of the form is seen than at `home`, in the same size, and not far from there.
FreeView FindMostFree(const std::vector<Engine::Rect>& form, const Engine::Vector2& screen,
                      const std::vector<Engine::Rect>& taken, const FreeView& home);

/// How far, at least, a part that is seen there has to move so that it is free; of several pieces one is
/// enough. What is larger than the room gets into its middle.
Engine::Vector2 FindWayToFree(const std::vector<Engine::Rect>& pieces, const Engine::Vector2& screen,
                              const std::vector<Engine::Rect>& taken);

/// The same view as long as a thing on it, or beside the form, is free there. Else that gets free before the
/// form: the view goes the least way, and gets smaller only where both have no room otherwise.
FreeView ShowBeside(const FreeView& view, const Engine::Rect& thing, const std::vector<Engine::Rect>& form,
                    const Engine::Vector2& screen, const std::vector<Engine::Rect>& taken);

/// How far something that was moved away from `middle` has to come back, so that the screen shows all of it.
/// Of what is larger than the screen, it shows a part that lies as near to the middle as possible.
Engine::Vector2 FindWayBack(const Engine::Rect& thing, const Engine::Vector2& middle,
                            const Engine::Vector2& screen);
