#pragma once

#include <memory>
#include <utility>

namespace Engine {

/// What the present step follows from, where that isn't the user here. Routines, tasks and requests keep it,
/// so it also holds for whatever they lead to later.
class Cause {
public:
    virtual ~Cause() = default;

    using Ref = std::shared_ptr<const Cause>;
    /// Null for the user's own hand, and for what goes on by itself.
    static const Ref& Present() { return ThePresent(); }

    /// As long as it exists, all that is done follows from this.
    class Scope {
    public:
        explicit Scope(Ref cause) : _before(std::exchange(ThePresent(), std::move(cause))) {}
        Scope(const Scope&) = delete;
        ~Scope() { ThePresent() = std::move(_before); }

    private:
        Ref _before;
    };

    /// For a callback that comes later: it follows from what the present step follows from.
    template <class Function> static auto Kept(Function function) {
        return [cause = Present(), function = std::move(function)]<class... Args>(Args&&... args) mutable {
            const Scope scope(cause);
            return function(std::forward<Args>(args)...);
        };
    }

private:
    static Ref& ThePresent();
};

} // namespace Engine
