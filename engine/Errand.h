#pragma once

#include "engine/Event.h"

#include <memory>
#include <utility>

namespace Engine {

/// Something long that others do for its owner, who keeps this for as long as he wants to hear of it. A new
/// one takes the place of the one before, and an owner that ends calls his off. Main thread only.
class Errand {
public:
    /// Nothing is under way.
    Errand() = default;
    static Errand Begin() {
        Errand begun;
        begun._life = std::make_shared<char>();
        return begun;
    }

    bool IsUnderWay() const { return _life != nullptr; }
    void CallOff() { _life.reset(); }

    /// For routines, which ask after each wait whether somebody still wants what they do.
    class Watch {
    public:
        Watch() = default;
        explicit operator bool() const { return !_life.expired(); }

    private:
        friend class Errand;
        explicit Watch(std::weak_ptr<const char> life) : _life(std::move(life)) {}
        std::weak_ptr<const char> _life;
    };
    Watch Watched() const { return Watch(_life); }

    /// An answer that comes only while this is under way. So it may use its owner.
    template <class... Args> Action<Args...> Answer(Action<Args...> answer) const {
        return [watch = Watched(), answer = std::move(answer)](Args... args) {
            if (watch)
                answer(std::forward<Args>(args)...);
        };
    }

private:
    std::shared_ptr<const char> _life;
};

} // namespace Engine
