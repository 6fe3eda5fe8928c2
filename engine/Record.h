#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

// A record names its members once; files, wire forms, templates and bound names all follow from that.
//
//     struct DynamicLink {
//         int id = 0;
//         std::string link, code;
//         RECORD(DynamicLink, id, link, code)
//     };
//     struct Extra : DynamicLink {
//         float weight = 1;
//         RECORD_ON(DynamicLink, Extra, weight)
//     };
//     enum class ItemType { Toggle, Button };
//     ENUMERATION(ItemType, Toggle, Button)

#define ENGINE_PARENTHESES ()
#define ENGINE_AGAIN(...) ENGINE_AGAIN3(ENGINE_AGAIN3(ENGINE_AGAIN3(ENGINE_AGAIN3(__VA_ARGS__))))
#define ENGINE_AGAIN3(...) ENGINE_AGAIN2(ENGINE_AGAIN2(ENGINE_AGAIN2(ENGINE_AGAIN2(__VA_ARGS__))))
#define ENGINE_AGAIN2(...) ENGINE_AGAIN1(ENGINE_AGAIN1(ENGINE_AGAIN1(ENGINE_AGAIN1(__VA_ARGS__))))
#define ENGINE_AGAIN1(...) ENGINE_AGAIN0(ENGINE_AGAIN0(ENGINE_AGAIN0(ENGINE_AGAIN0(__VA_ARGS__))))
#define ENGINE_AGAIN0(...) __VA_ARGS__
#define ENGINE_EACH(Macro, Type, ...) __VA_OPT__(ENGINE_AGAIN(ENGINE_EACH_NEXT(Macro, Type, __VA_ARGS__)))
#define ENGINE_EACH_NEXT(Macro, Type, First, ...)                                                            \
    Macro(Type, First) __VA_OPT__(ENGINE_EACH_DEFERRED ENGINE_PARENTHESES(Macro, Type, __VA_ARGS__))
#define ENGINE_EACH_DEFERRED() ENGINE_EACH_NEXT

#define ENGINE_MEMBER(Type, Name) visit(std::string_view(#Name), &Type::Name);
#define ENGINE_ENUMERATOR(Type, Name) ::Engine::Enumerator<Type>{#Name, Type::Name},

/// Stands in the public part of the type.
#define RECORD(Type, ...)                                                                                    \
    using RecordBase = void;                                                                                 \
    ENGINE_RECORD_BODY(Type, __VA_ARGS__)
/// The same for a type whose base is a record too.
#define RECORD_ON(Base, Type, ...)                                                                           \
    using RecordBase = Base;                                                                                 \
    ENGINE_RECORD_BODY(Type, __VA_ARGS__)
#define ENGINE_RECORD_BODY(Type, ...)                                                                        \
    using RecordType = Type;                                                                                 \
    [[maybe_unused]] static constexpr std::string_view RecordName = #Type;                                   \
    template <class Visitor> static void EachOwnMember([[maybe_unused]] Visitor&& visit) {                   \
        ENGINE_EACH(ENGINE_MEMBER, Type, __VA_ARGS__)                                                        \
    }
/// Stands behind the enumeration, in its namespace.
#define ENUMERATION(Type, ...)                                                                               \
    [[maybe_unused]] constexpr auto EnumeratorsOf(Type) {                                                    \
        return std::array{ENGINE_EACH(ENGINE_ENUMERATOR, Type, __VA_ARGS__)};                                \
    }

namespace Engine {

template <class T> struct Enumerator {
    std::string_view name;
    T value;
};

template <class T>
concept IsRecord =
    std::is_class_v<T> && requires { typename T::RecordType; } && std::is_same_v<typename T::RecordType, T>;

template <class T>
concept IsEnumeration = std::is_enum_v<T> && requires(T value) { EnumeratorsOf(value); };

enum class BaseMembers { First, Last };

/// Calls `visit(name, pointer to member)` for each member, in the order of declaration.
template <class T, BaseMembers order = BaseMembers::First, class Visitor> void EachMember(Visitor&& visit) {
    if constexpr (!std::is_void_v<typename T::RecordBase> && order == BaseMembers::First)
        EachMember<typename T::RecordBase, order>(visit);
    T::EachOwnMember(visit);
    if constexpr (!std::is_void_v<typename T::RecordBase> && order == BaseMembers::Last)
        EachMember<typename T::RecordBase, order>(visit);
}

/// Empty for a value without a name.
template <IsEnumeration T> constexpr std::string_view NameOf(T value) {
    for (const auto& [name, enumerator] : EnumeratorsOf(value)) {
        if (enumerator == value)
            return name;
    }
    return {};
}

template <IsEnumeration T> constexpr std::optional<T> FromName(std::string_view wanted) {
    for (const auto& [name, enumerator] : EnumeratorsOf(T())) {
        if (name == wanted)
            return enumerator;
    }
    return std::nullopt;
}

} // namespace Engine
