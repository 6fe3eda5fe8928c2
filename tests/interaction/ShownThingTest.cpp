#include "interaction/camera/ShownThing.h"

#include "engine/drawing/MeshRenderer.h"
#include "tests/SceneTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

class ShownThingTest : public SceneTest {
protected:
    SceneObject& AddPart(const Box& extent, SceneObject* parent = nullptr) {
        std::vector<MeshVertex> vertices;
        for (const Vector3& corner : extent.Corners())
            vertices.push_back({corner});
        SceneObject& object = Scene().Create("Part", parent ? &parent->Transform() : nullptr);
        object.Add<MeshRenderer>().SetMesh(
            std::make_shared<Mesh>(std::move(vertices), std::vector<std::uint32_t>{0, 1, 2, 5, 6, 7}));
        return object;
    }
};

} // namespace

TEST_F(ShownThingTest, APartReachesAsFarAsItsShownSubparts) {
    SceneObject& jaw = AddPart({Vector3(0), Vector3(1)});
    AddPart({Vector3(0), {1, 3, 1}}, &jaw);
    AddPart({Vector3(0), {1, 1, 5}}, &jaw).SetActive(false); // taken off
    AddPart({Vector3(0), {7, 1, 1}}, &jaw).SetTag("Poolable");
    Outlines outlines;
    outlines.Add(jaw);
    EXPECT_EQ(outlines.Bounds().high, Vector3(1, 3, 1));
    EXPECT_EQ(outlines.Points().size(), 2u);
}
