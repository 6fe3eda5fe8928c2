#pragma once

#include "engine/Handle.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace Engine {

class RoutineRun;

/// Work that spans frames. Calling one makes it and runs nothing; starting it (`Component::Start`) runs its
/// first step inside that call, and `co_await` runs it inside the waiting routine. One that throws is logged
/// and counts as ended. A member function's object keeps its memory, though not its life, until the routine
/// has ended.
class [[nodiscard]] Routine {
public:
    struct promise_type;

    Routine() = default;
    Routine(Routine&& other) noexcept : _frame(std::exchange(other._frame, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_frame, other._frame);
        return *this;
    }
    ~Routine() {
        if (_frame)
            _frame.destroy();
    }

    explicit operator bool() const { return bool(_frame); }
    /// What the log calls it when it fails, or one that it waits for.
    Routine Named(const char* name) &&;

    bool await_ready() const { return !_frame; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> waiting);
    void await_resume() {}

private:
    friend class RoutineRun;
    explicit Routine(std::coroutine_handle<promise_type> frame) : _frame(frame) {}

    std::coroutine_handle<promise_type> _frame;
};

/// A started routine: can be asked, stopped, and waited for. An empty one counts as ended.
class Running {
public:
    Running() = default;
    bool HasEnded() const;
    /// From the next moment on it does nothing more; what it holds is freed, and whoever waits for it goes
    /// on.
    void Stop() const;
    friend bool operator==(const Running&, const Running&) = default;

private:
    friend class RoutineRun;
    friend class Scheduler;
    explicit Running(std::shared_ptr<RoutineRun> run) : _run(std::move(run)) {}
    std::shared_ptr<RoutineRun> _run;
};

/// Something that happens once, later: the end of a task or of a request. Copies stand for the same moment;
/// routines wait for it with `co_await`. Main thread only.
class Moment {
public:
    Moment() : _state(std::make_shared<State>()) {}
    void Happen() const { _state->happened = true; }
    bool HasHappened() const { return _state->happened; }

private:
    struct State {
        bool happened = false;
    };
    std::shared_ptr<State> _state;
};

/// What a routine can wait for.
struct Wait {
    enum class Kind { Frame, FrameEnd, Seconds, Condition, Other };
    Kind kind = Kind::Frame;
    float seconds = 0;
    std::function<bool()> condition;
    Running other;

    bool await_ready() const {
        return (kind == Kind::Condition && condition()) || (kind == Kind::Other && other.HasEnded());
    }
    void await_suspend(std::coroutine_handle<Routine::promise_type> waiting);
    void await_resume() const {}
};

inline Wait NextFrame() { return {}; }
/// After everything of this frame has been drawn.
inline Wait FrameEnd() { return {.kind = Wait::Kind::FrameEnd}; }
inline Wait Seconds(float seconds) { return {.kind = Wait::Kind::Seconds, .seconds = seconds}; }
/// Asked at once and then once a frame.
inline Wait Until(std::function<bool()> condition) {
    return {.kind = Wait::Kind::Condition, .condition = std::move(condition)};
}

struct Routine::promise_type {
    promise_type() = default;
    /// A member function gets its object first.
    template <class First, class... Rest> explicit promise_type(First& first, Rest&...) {
        if constexpr (std::is_base_of_v<Tracked, std::remove_const_t<First>>)
            object = Pin(first);
    }

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() const { return {}; }
    struct Final {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) const noexcept;
        void await_resume() const noexcept {}
    };
    Final final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() const;

    Wait await_transform(Wait wait) const { return wait; }
    Routine await_transform(Routine&& inner) const { return std::move(inner); }
    Wait await_transform(Running other) const {
        return {.kind = Wait::Kind::Other, .other = std::move(other)};
    }
    Wait await_transform(Moment moment) const {
        return Until([moment] { return moment.HasHappened(); });
    }

    Pin object;
    const char* name = nullptr;
    RoutineRun* run = nullptr;
    std::coroutine_handle<promise_type> waiting;
};

inline Routine Routine::Named(const char* name) && {
    if (_frame)
        _frame.promise().name = name;
    return std::move(*this);
}

} // namespace Engine
