/*
 * Times how the interface is laid out and painted after four kinds of change: none, one colour,
 * the width of each window, and every text. Interface builds its canvas from two templates, and
 * Frame steps a runtime that doesn't draw and then asks the canvas for its painting. The same
 * Interface serves all four in turn, so each starts from what the one before left.
 */
#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

#include <filesystem>
#include <string>
#include <vector>

using namespace Engine;

namespace {

// Seven elements.
constexpr const char* Row = R"(
    <Object>
        <Image color="#243441"/><Button/>
        <HorizontalLayout spacing="8" alignment="MiddleLeft"><padding left="8" right="8"/></HorizontalLayout>
        <Object><Image/><LayoutElement width="24" height="24"/></Object>
        <Object><VerticalLayout expandsWidth="true"/><LayoutElement flexibleWidth="1"/>
            <Object><Label text="Musculus gluteus" size="17"/></Object>
            <Object><Label text="Great muscle" size="15"/></Object>
        </Object>
        <Object><Image/><LayoutElement width="40" height="24"/></Object>
        <Object><Label text="17" size="15"/></Object>
    </Object>)";

/// 25 windows of 10 rows.
struct Interface {
    // The components are registered before the templates that name them are used.
    Interface() : scene(runtime.Scene()) {
        RegisterInterfaceComponents();
        SceneObject& top = scene.CreateRect("Canvas");
        area = AsRect(&top.Transform());
        canvas = top.Add<Canvas>();
        const Template window = *Template::Parse(
            R"(<Object size="350 0"><VerticalLayout spacing="4" expandsWidth="true"/><SizeFitter vertical="Preferred"/></Object>)",
            "window");
        const Template row = *Template::Parse(Row, "row");
        for (int i = 0; i < 25; ++i) {
            Transform& rows = window.Instantiate(scene, area.Get()).Transform();
            for (int j = 0; j < 10; ++j)
                row.Instantiate(scene, &rows);
        }
        // Gathered after the last row is there: three in each of 250 rows, so 750.
        labels = top.FindAllInChildren<Label>();
    }

    void Frame() {
        runtime.Step(1.0f / 60);
        // Asked for here, since the runtime is told not to draw.
        canvas->Painted();
    }

    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench",
                     .headless = true,
                     .drawing = false}};
    // After the runtime, from which it is taken. Members are made in the order in which they stand
    // here.
    Scene& scene;
    Handle<AnchoredRect> area;
    Handle<Canvas> canvas;
    std::vector<Handle<Label>> labels;
};

const Measurements measurements([] {
    // Made even if the filter wants none of the four, as it is no part of any one of them.
    Interface interface;
    Measure("interface: a frame without changes", 0.1, [&] { interface.Frame(); });
    Measure("interface: one colour changed", 4, [&] {
        const Handle<Label>& label = interface.labels.front();
        // White becomes black and anything else white, so each run changes something.
        label->SetColor(label->BaseColor() == Color::White() ? Color::Black() : Color::White());
        interface.Frame();
    });
    int round = 0;
    Measure("interface: all laid out and painted anew", 4, [&] {
        ++round;
        // By turns 351 and 350, so no window keeps its width. The cast isn't checked: whatever
        // hangs directly below the canvas has to be an AnchoredRect.
        for (Transform* window : interface.area->Children())
            static_cast<AnchoredRect*>(window)->SetWidth(float(350 + round % 2));
        interface.Frame();
    });
    Measure("interface: every text another one", 20, [&] {
        ++round;
        // All labels get the same text in a run, and the next run has another number. After 99
        // comes 0 again.
        for (const Handle<Label>& label : interface.labels)
            label->SetText("Musculus gluteus " + std::to_string(round % 100));
        interface.Frame();
    });
});

} // namespace
