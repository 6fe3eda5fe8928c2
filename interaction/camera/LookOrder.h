#pragma once

#include "engine/Record.h"
#include "interaction/camera/ShownThing.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// One look at the model.
struct Look {
    std::optional<ShownThing> thing; // none: the whole body, since the parts are only seen with that
    std::vector<std::string> parts;  // at which one looks; none: all that is shown
    RECORD(Look, thing, parts)
};

/// What one has looked at, one after another. The view is about the last of which parts are still shown;
/// without any, about the whole body.
class LookOrder {
public:
    using Ids = std::vector<std::string>;
    using IsPart = std::function<bool(const std::string&)>;

    /// More than anybody would go back through.
    static constexpr std::size_t Most = 16;

    LookOrder() = default;
    explicit LookOrder(std::vector<Look> looks);

    bool IsEmpty() const { return _looks.empty(); }
    /// What the view is about; none: the whole body.
    const std::optional<ShownThing>& Thing() const;
    /// What one has looked at is gone, and one sees others where it was.
    bool IsLeft(const IsPart& isShown) const;
    /// Up to the present one.
    std::vector<Look> Looks() const;
    /// The first one that has all of these parts in it; null for none.
    const Look* Around(const Ids& seen) const;

    /// The view is about this now.
    void Add(Look look);
    /// What the present look is at stands elsewhere.
    void Replace(std::optional<ShownThing> thing);
    /// Some parts are gone, or hidden with their system. True when the view is about something else now: it
    /// stays where others are `left` in the picture, which lay behind them.
    bool Follow(const IsPart& isThere, const IsPart& isShown, const std::function<Ids()>& left = {});
    /// Forgets looks at nothing but these parts.
    void Forget(const Ids& parts);
    /// Back to what is around the present look: to the first one with all that is seen, or to the whole body.
    void Widen(const Ids& seen);
    /// What is shown has come: these are the parts of a look at all of it.
    void Tell(const Ids& seen);
    /// The model is turned like this.
    void Turn(const Engine::Quaternion& turned, const Engine::Camera& camera);

private:
    std::vector<Look> _looks;
    std::size_t _present = 0; // counts from 1
};

/// What the view of a scene is about.
struct LookedAt {
    // What older scenes tell in place of looks: a part within the model, and what is shown alone.
    std::optional<ShownThing> focused, shown;
    std::vector<Look> looks;
    RECORD(LookedAt, focused, shown, looks)

    /// The model is turned like this.
    void Turn(const Engine::Quaternion& turned, const Engine::Camera& camera);
    /// What comes from elsewhere may hold anything.
    bool IsSound() const;
};

} // namespace Brantor::Anatomy
