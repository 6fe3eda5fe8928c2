#pragma once

#include "engine/Handle.h"

#include <concepts>
#include <memory>
#include <utility>

namespace Engine {

/// Something long that others do for its owner, who keeps this for as long as he wants to hear of it. A new
/// one takes the place of the one before. Main thread only.
class Errand {
public:
    /// Nothing is under way.
    Errand() = default;
    explicit Errand(const Tracked& owner) : _owner(std::make_shared<const Handle<const Tracked>>(&owner)) {}
    Errand(Errand&&) = default;
    Errand& operator=(Errand&&) = default;

    bool IsUnderWay() const { return _owner != nullptr; }
    /// Done or called off: nothing more comes of it.
    void End() { _owner.reset(); }

    /// Tells whether the owner still wants it. For routines, which ask after each wait.
    class Watch {
    public:
        explicit operator bool() const {
            const auto owner = _owner.lock();
            return owner && *owner;
        }

    private:
        friend class Errand;
        explicit Watch(std::weak_ptr<const Handle<const Tracked>> owner) : _owner(std::move(owner)) {}
        std::weak_ptr<const Handle<const Tracked>> _owner;
    };
    Watch Watched() const { return Watch(_owner); }

    /// A callback that does nothing once this has ended or its owner is gone, so it may capture `this`. What
    /// has to come in every case, as the end of a loading screen, belongs around it.
    template <class Function> auto Answer(Function function) const {
        return [isWanted = Watched(), function = std::move(function)]<class... Args>(Args&&... args)
            requires std::invocable<const Function&, Args...>
        {
            if (isWanted)
                function(std::forward<Args>(args)...);
        };
    }

private:
    std::shared_ptr<const Handle<const Tracked>> _owner;
};

} // namespace Engine
