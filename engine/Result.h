/*
 * Carries either a value or a reason out of work that may fail, and makes the caller ask which
 * before reading one. The general form tells them apart by the variant's index; the one for void
 * has no value and keeps a flag beside the reason. Reading the side that isn't there throws
 * through `Require`.
 */
#pragma once

#include "engine/Require.h"

#include <string>
#include <utility>
#include <variant>

namespace Engine {

/// Why something from outside was refused: a sentence fit to be shown.
struct Error {
    explicit Error(std::string why) : why(std::move(why)) {}
    std::string why;
};

/// The value or the reason why there is none.
template <class T = void> class [[nodiscard]] Result {
public:
    Result(T value) : _content(std::in_place_index<0>, std::move(value)) {}
    Result(Error error) : _content(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return _content.index() == 0; }
    T& operator*() {
        Require(bool(*this), "A result is asked for its value only when it has one");
        return std::get<0>(_content);
    }
    // Const is cast away only to share the check; the other operator writes nothing.
    const T& operator*() const { return const_cast<Result&>(*this).operator*(); }
    T* operator->() { return &**this; }
    const T* operator->() const { return &**this; }
    const std::string& Why() const {
        Require(!*this, "A result is asked for its reason only when it failed");
        return std::get<1>(_content).why;
    }

private:
    std::variant<T, Error> _content;
};

template <> class [[nodiscard]] Result<void> {
public:
    Result() = default;
    Result(Error error) : _why(std::move(error.why)), _failed(true) {}

    explicit operator bool() const { return !_failed; }
    const std::string& Why() const {
        Require(_failed, "A result is asked for its reason only when it failed");
        return _why;
    }

private:
    std::string _why;
    // Kept apart from the reason, so that an Error with an empty sentence still counts as failed.
    bool _failed = false;
};

} // namespace Engine
