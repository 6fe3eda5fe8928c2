/*
 * Times the tree of names in the diagram: its unfolding as a whole, and the busiest frame while
 * somebody turns the wheel or drags. Reader walks to the open diagram, and the measurements fold,
 * unfold and scale its tree directly. Frames leave out the painting of the canvas, so TimeToPaint
 * is added to each result.
 */
#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"
#include "benchmarks/User.h"

#include "anatomy_ui/diagram/DiagramPanel.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/app/Components.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/ui/Canvas.h"

#include <memory>

using namespace Engine;

namespace {

/// Somebody who looks at all names of the body as a tree.
class Reader : public User {
public:
    Reader() : User(ContentWithBody()) {
        Do("click \"Anatomy\"");
        Do("click \"Diagram\"");
        Do("hover 500,400");
        Settle();
    }

    static Diagram::TreeDiagram& Tree() {
        return *PanelOf<DiagramPanel>(CanvasUIReferencesHolder::s_Instance()->_DiagramPanel)->_Tree;
    }
    static void Unfold(bool isUnfolded) {
        // The number of layers is read anew each time round, so one that appears meanwhile has its
        // turn too.
        for (std::size_t layer = 0; layer < Tree().LayerList().size(); ++layer)
            Tree().ExpendAll(layer, isUnfolded);
    }
    /// Frames don't count this.
    static double TimeToPaint() {
        Canvas& canvas = *Canvas::Of(Tree().Transform());
        // Otherwise Painted could find nothing to do.
        canvas.MarkChanged();
        const double begin = ThreadMilliseconds();
        canvas.Painted();
        return ThreadMilliseconds() - begin;
    }
};

void MeasureDiagram() {
    std::unique_ptr<Reader> made; // only if something here is wanted
    const auto reader = [&]() -> Reader& {
        // A name that isn't wanted never gets this far, so no program starts for it.
        if (!made)
            made = std::make_unique<Reader>();
        return *made;
    };
    MeasurePart("diagram: the whole body unfolds", 50, 10, [&] {
        // Folded before the clock starts, so that each run has the whole tree to unfold.
        reader().Unfold(false);
        reader().Frame();
        const double begin = ThreadMilliseconds();
        reader().Unfold(true);
        const double unfolding = ThreadMilliseconds() - begin;
        return unfolding + reader().MostWorkIn([&] { reader().Frame(); }) + reader().TimeToPaint();
    });
    for (const char* step : {"wheel -7", "drag 500,600 to 500,100"}) { // many nodes come into view
        MeasurePart(std::string("diagram: most work in a frame, ") + step, 16, 10, [&] {
            reader().Unfold(true);
            // Every run begins at the same scale, whatever the step before did to it.
            reader().Tree().layerContainer->SetLocalScale(Vector3(1));
            return reader().MostWorkIn([&] { reader().Do(step); }) + reader().TimeToPaint();
        });
    }
}

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    Brantor::RegisterAllComponents();
    MeasureDiagram();
    Log::SetSink({});
});

} // namespace
