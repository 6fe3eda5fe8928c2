#pragma once

#include <string_view>

/// Where code tells what it does, with a colour. It writes nothing: what matters goes to the engine's log.
class Tester {
public:
    struct LogColor {
        static constexpr std::string_view Red = "red", LightRed = "#FF9393", DarkRed = "#960000",
                                          Green = "green", LightGreen = "#03FF2C", DarkGreen = "#003D0A";
    };

    template <class... Told> static void PrintString(const Told&...) {}
    template <class... Told> static void Log(const Told&...) {}
    template <class... Told> static void PrintObjectName(const Told&...) {}
    template <class... Told> static void Error(const Told&...) {}
    template <class... Told> static void PrintList(const Told&...) {}
    template <class... Told> static void PrintCollection(const Told&...) {}
};
