/*
 * Casts rays at square colliders and checks which one is hit, by name. Most rays start at z 10 and
 * look down along z, so of two squares at the same place the one with the larger z wins. The tests
 * change transforms, layers, trees and lifetimes and ask again at once, mostly without a frame in
 * between, so picking has to be up to date at every cast.
 */
#include "engine/picking/Picking.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

class PickingTest : public SceneTest {
protected:
    /// A square of 2 by 2 that faces along z.
    std::shared_ptr<const TriangleTree> square =
        std::make_shared<TriangleTree>(std::vector<Vector3>{{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}},
                                       std::vector<std::uint32_t>{0, 1, 2, 1, 3, 2});

    // All squares share one tree, so a collider's place has to come from its own transform and not
    // from the triangles.
    Handle<MeshCollider> AddSquare(const std::string& name, const Vector3& position) {
        const Handle<MeshCollider> collider = Add<MeshCollider>(name);
        collider->SetTree(square);
        collider->Transform().SetPosition(position);
        return collider;
    }

    /// The name of what lies under a place, seen from far along z.
    std::string At(float x, float y, std::uint32_t layers = Picking::AllLayers,
                   float furthest = Picking::Endless) {
        const auto hit = runtime->Single<Picking>()->Cast(Down(x, y), layers, furthest);
        return hit ? hit->collider->Object().Name() : "";
    }
    // The direction is 3 long on purpose: distances have to come out in units of the world, not in
    // lengths of the direction.
    static Ray Down(float x, float y) { return {{x, y, 10}, {0, 0, -3}}; }
};

} // namespace

TEST_F(PickingTest, FindsPartsWhereTheyStandTurnedAndScaled) {
    SceneObject& body = Scene().Create("Body");
    const Handle<MeshCollider> part = AddSquare("Part", {0, 0, 0});
    // Made a child while the body is still at the origin, so the part has no offset of its own and
    // goes wherever the body goes.
    part->Transform().SetParent(&body.Transform());
    body.Transform().SetPosition({100, 0, 1});
    body.Transform().SetLocalScale({-2, 2, 2}); // mirrored
    part->Transform().SetLocalScale({1, 3, 1});
    // The square of 2 by 2 becomes 2 by 6, the turn makes it 6 by 2, and the body's scale of 2
    // makes it 12 by 4. Around x 100 it covers 94 to 106 and -2 to 2, which the cases probe just
    // inside and just outside.
    part->Transform().SetLocalEuler({0, 0, 90}); // now 12 wide and 4 high
    const struct {
        float x, y;
        const char* name;
    } cases[] = {{100, 0, "Part"}, {105.9f, 1.9f, "Part"}, {94.1f, -1.9f, "Part"},
                 {106.1f, 0, ""},  {100, 2.1f, ""},        {0, 0, ""}};
    for (const auto& [x, y, name] : cases)
        EXPECT_EQ(At(x, y), name) << x << " " << y;

    const auto hit = runtime->Single<Picking>()->Cast(Down(103, 1));
    ASSERT_TRUE(hit);
    // From z 10 down to the part at z 1.
    EXPECT_FLOAT_EQ(hit->distance, 9);
    EXPECT_LT(glm::distance(hit->point, Vector3(103, 1, 1)), 1e-4f);

    // A scale of 0 can't be inverted, so there is no way back into the part's own space; it has to
    // count as missed.
    part->Transform().SetLocalScale({0, 0, 0});
    EXPECT_EQ(At(100, 0), "");
}

TEST_F(PickingTest, FollowsEveryChangeAtOnce) {
    const Handle<MeshCollider> front = AddSquare("Front", {0, 0, 2}), back = AddSquare("Back", {0, 0, 0});
    EXPECT_EQ(At(0, 0), "Front");

    front->Transform().SetPosition({5, 0, 2});
    EXPECT_EQ(At(0, 0), "Back");
    EXPECT_EQ(At(5, 0), "Front");
    front->Transform().SetPosition({0, 0, 2});

    front->Object().SetActive(false);
    EXPECT_EQ(At(0, 0), "Back");
    front->Object().SetActive(true);
    front->SetEnabled(false);
    EXPECT_EQ(At(0, 0), "Back");
    front->SetEnabled(true);
    EXPECT_EQ(At(0, 0), "Front");

    front->Object().SetLayer(9);
    // A layer is a bit of the mask: all but bit 9 sees past the front square, bit 9 alone sees it,
    // and bit 10 sees neither.
    EXPECT_EQ(At(0, 0, ~(1u << 9)), "Back");
    EXPECT_EQ(At(0, 0, 1u << 9), "Front");
    EXPECT_EQ(At(0, 0, 1u << 10), "");

    // A collider without a tree is allowed and can't be hit; giving the tree back is enough to
    // bring it in again.
    front->SetTree(nullptr);
    EXPECT_EQ(At(0, 0), "Back");
    front->SetTree(square);
    EXPECT_EQ(At(0, 0), "Front");

    front->Object().Destroy();
    EXPECT_EQ(At(0, 0), "Back") << "before the frame has ended";
    Frame();
    EXPECT_EQ(At(0, 0), "Back");
    // Destroys the collider alone, while above the whole object went; both have to vanish before
    // the frame ends.
    back->Destroy();
    EXPECT_EQ(At(0, 0), "");
    Frame();
    EXPECT_EQ(At(0, 0), "");
    // Adding after the others were removed checks that nothing of them lingers in the place of the
    // new one.
    AddSquare("New", {0, 0, 0});
    EXPECT_EQ(At(0, 0), "New");
}

TEST_F(PickingTest, FindsManyPartsThatWander) {
    std::vector<Handle<MeshCollider>> parts;
    for (int i = 0; i < 100; ++i)
        parts.push_back(AddSquare(std::to_string(i), {float(i) * 3, 0, 0}));
    // In steps 0 to 19 the part with the number of the step rises by 50, in 20 to 39 all of them
    // do, and from 40 on they are dealt out anew along x. As 7 and 100 have no common factor, (i *
    // 7 + step) % 100 gives each part a place of its own.
    for (int step = 0; step < 60; ++step) {
        // First a part at a time, then all together, at last each to the other end.
        for (int i = 0; i < 100; ++i) {
            const Vector3 now = parts[i]->Transform().Position();
            if (step < 20 ? i == step : step < 40)
                parts[i]->Transform().SetPosition(now + Vector3(0, 50, 0));
            else if (step >= 40)
                parts[i]->Transform().SetPosition({float((i * 7 + step) % 100) * 3, 0, 0});
        }
        for (int i = 0; i < 100; ++i) {
            const Vector3 place = parts[i]->Transform().Position();
            ASSERT_EQ(At(place.x, place.y), std::to_string(i)) << "step " << step;
        }
        // Squares 2 wide stand 3 apart, so the first covers -1 to 1 and the next 2 to 4. At 1.5
        // there is a gap in every step, which a box drawn too wide would fill.
        ASSERT_EQ(At(1.5f, 0), "") << "step " << step;
    }
}
