/*
 * Checks how far shown parts reach and where the middle of a shown region lies. Parts are plain
 * boxes gathered in Outlines, whose bounds, points and height are compared directly or handed to
 * ShownThing::Of together with a camera.
 */
#include "interaction/camera/ShownThing.h"

#include "anatomy/CutObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "tests/SceneTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

class ShownThingTest : public SceneTest {
protected:
    // The box's eight corners become the vertices, so the extent is known exactly; two triangles
    // suffice.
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
    // The active subpart raises the height to 3. The inactive one would have brought z to 5, the
    // tagged one x to 7.
    EXPECT_EQ(outlines.Bounds().high, Vector3(1, 3, 1));
    EXPECT_EQ(outlines.Points().size(), 2u);
}

TEST_F(ShownThingTest, APartReachesAsFarAsItsViewShowsIt) {
    SceneObject& bone = AddPart({Vector3(0), {1, 9, 1}});
    bone.Add<MeshCollider>().SetTree(TreeOf(*bone.Get<MeshRenderer>()->Mesh()));
    // Keeps what has -y + 5 above zero, so 5 of the bone's 9 remain.
    const Vector4 below(0, -1, 0, 5);
    const auto height = [&bone] {
        Outlines outlines;
        outlines.Add(bone);
        return outlines.Height();
    };
    const CutRef users = std::make_shared<const Cut>(Cut{Scene().Create("Model").Transform(), below});
    CutObject(bone, users);
    EXPECT_EQ(height(), 9) << "the user may take his cut away";
    // This cut carries the user's cut within it, and only such a one shortens the outline.
    CutObject(bone, std::make_shared<const Cut>(Cut{bone.Transform(), below, users}));
    EXPECT_EQ(height(), 5);
}

// A nerve that runs out of the picture may not pull the middle away from the eyeball, which fits
// into it.
TEST_F(ShownThingTest, ARegionsMiddleLiesInWhatIsWholeInThePicture) {
    SceneObject& eyes = Scene().Create("Camera");
    eyes.Transform().SetRotation(glm::angleAxis(glm::pi<float>(), Vector3(0, 1, 0))); // back along z
    Camera& camera = eyes.Add<Camera>();
    // At a distance of 1 m this sees 2 * tan(10°) = 0.35 m in height.
    camera.SetFieldOfView(20);
    const Vector3 eye(0, 0, 1); // which sees 0.35 m of what is there in height, and 0.2 m between the windows
    const SceneObject& eyeball = AddPart({Vector3(-0.08f), Vector3(0.08f)});
    const struct {
        const char* what;
        Box nerve;
    } cases[] = {
        {"to the back, behind it", {{-0.01f, -0.01f, -0.7f}, {0.01f, 0.01f, -0.08f}}},
        {"beyond the picture's edge", {{-0.01f, -0.5f, -0.4f}, {0.01f, 0, 0}}},
        {"before the camera", {{0.05f, -0.01f, 0.08f}, {0.07f, 0.01f, 0.95f}}},
    };
    for (const auto& [what, nerve] : cases) {
        SceneObject& runsOn = AddPart(nerve);
        Outlines outlines;
        outlines.Add(eyeball);
        outlines.Add(runsOn);
        const std::optional<ShownThing> thing = ShownThing::Of(
            outlines, ShownThing::Extent::BetweenWindows, Scene().Create("Model").Transform(), camera, eye);
        ASSERT_TRUE(thing) << what;
        // The middle of both boxes together would fail: in the first case it lies at (-0.7 + 0.08)
        // / 2 = -0.31.
        EXPECT_NEAR(thing->middle.z, 0, 0.02f) << what;
        // Otherwise the next case would have two nerves in its scene.
        runsOn.Destroy();
    }
}
