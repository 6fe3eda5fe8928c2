#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/TextLayout.h"

#include <filesystem>
#include <string>
#include <vector>

using namespace Engine;

namespace {

std::vector<std::string> Labels(int count) {
    const char* const words[] = {"Musculus", "gluteus", "maximus", "arteria",
                                 "Ανατομία", "femur",   "Right",   "knee"};
    std::vector<std::string> labels;
    for (int i = 0; i < count; ++i)
        labels.push_back(std::string(words[i % 8]) + " " + words[i / 8 % 8] + " " + std::to_string(i));
    return labels;
}

const Measurements measurements([] {
    const Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench",
                           .headless = true,
                           .drawing = false}};
    const std::vector<std::string> labels = Labels(1000);
    std::vector<TextLayout> layouts(labels.size());
    const auto layOut = [&](float width) {
        for (std::size_t i = 0; i < labels.size(); ++i)
            layouts[i] = LayOutText(labels[i], {}, width);
    };
    Measure("text: 1000 known labels laid out", 0.5, [&] { layOut(0); });
    Measure("text: 1000 known labels wrapped", 1, [&] { layOut(100); });
    int round = 0;
    Measure("text: 1000 new labels laid out", 10, [&] {
        ++round;
        for (std::size_t i = 0; i < labels.size(); ++i)
            layouts[i] = LayOutText(labels[i] + std::to_string(round), {});
    });
    layOut(0);
    PaintList list;
    Measure("text: 1000 labels painted", 2, [&] {
        list.Clear();
        Painter painter(list, 0.7f);
        for (std::size_t i = 0; i < layouts.size(); ++i)
            painter.Draw(layouts[i], {float(i / 50) * 90, float(i % 50) * 22}, Color::White());
    });
});

} // namespace
