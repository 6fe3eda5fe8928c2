#include "core/util/Extensions.h"
#include "core/util/HelperFunctions.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AnotherPivotLeavesTheRectangleWhereItIs) {
    AnchoredRect& parent = static_cast<AnchoredRect&>(Scene().CreateRect("Parent").Transform());
    AnchoredRect& rect = static_cast<AnchoredRect&>(Scene().CreateRect("Rect", &parent).Transform());
    rect.SetPivot({0, 0});
    rect.SetSizeDelta({100, 50});
    const Vector3 before = rect.LocalPosition();
    RectTransformExtensions::SetPivot(rect, {0.5f, 0.5f});
    EXPECT_EQ(rect.LocalPosition() - before, Vector3(50, 25, 0));

    parent.SetLocalEuler({0, 90, 0});
    rect.SetLocalEuler({0, 0, 30});
    rect.SetLocalScale({2, 1, 1});
    rect.SetAnchors({0, 0}, {1, 1});
    const auto corner = [&] {
        const Rect area = rect.LocalRect();
        return rect.PointToWorld({area.x, area.y, 0});
    };
    const Vector3 cornerBefore = corner();
    RectTransformExtensions::SetPivot(rect, {1, 0.25f});
    EXPECT_LT(glm::distance(corner(), cornerBefore), 1e-3f);
}

TEST(HelperFunctions, NoNameLeadsToAnotherFolder) {
    const struct {
        std::string name, safe;
    } cases[] = {
        {"user@example.org", "user@example.org"},
        {"a//b", "a__b"},
        {std::string("a\0b", 3), "a_b"},
        {".", "_"},
        {"..", "__"},
        {"../x", ".._x"},
        {"...", "..."},
        {"", ""},
    };
    for (const auto& [name, safe] : cases)
        EXPECT_EQ(HelperFunctions::ReplaceInvalidChars(name), safe) << name;
}
