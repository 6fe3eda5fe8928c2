#include "tests/SceneTest.h"

using namespace Engine;

namespace {
template <int n> struct Manager : Tracked {
    Manager() {
        if constexpr (n > 0)
            next = Runtime::Current().Single<Manager<n - 1>>();
    }
    Handle<Tracked> next;
};
} // namespace

TEST_F(SceneTest, ASingleManagerMayAskForOthersWhileItIsMade) {
    const Handle<Manager<9>> manager = runtime->Single<Manager<9>>();
    EXPECT_EQ(runtime->Single<Manager<9>>(), manager);
    EXPECT_EQ(manager->next, runtime->Single<Manager<8>>());
}
