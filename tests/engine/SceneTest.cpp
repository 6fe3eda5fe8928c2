/*
 * Pins down the order in which components are created, enabled, started, updated, disabled and
 * destroyed, also when a hook changes the scene under way. Witness writes a letter for the hook
 * and its own name into a static trace, and runs one prepared action at a chosen entry. The tests
 * build the same family of three from a template, run frames and compare the trace, which Take
 * empties for the next comparison.
 */
#include "tests/SceneTest.h"

#include "engine/Template.h"

#include <functional>

using namespace Engine;

namespace {

/// Writes down what happens to it, and does one thing in one of its hooks.
struct Witness : Component {
    RECORD(Witness, _name)
    std::string _name;
    static inline std::string trace;
    static inline std::string when; // "cb": when b is created
    static inline std::function<void(Witness&)> act;

    void Note(const char* what) {
        trace += what + _name + " ";
        if (act && when == what + _name)
            std::exchange(act, nullptr)(*this);
    }
    void OnCreated() override { Note("c"); }
    void OnEnabled() override { Note("e"); }
    void OnStarted() override { Note("s"); }
    void OnUpdate(float) override { Note("u"); }
    void OnDisabled() override { Note("d"); }
    void OnDestroyed() override { Note("x"); }
};

class LifeTest : public SceneTest {
protected:
    // The trace and the action are static and would otherwise carry over from the test before.
    LifeTest() {
        RegisterComponents<Witness>();
        Witness::trace.clear();
        Witness::act = nullptr;
    }
    /// a above b and c.
    Handle<SceneObject> Family(bool active = true) {
        const auto family = Template::Parse(R"(<Object name="a"><Witness name="a"/>
            <Object name="b"><Witness name="b"/></Object><Object name="c"><Witness name="c"/></Object></Object>)",
                                            "test");
        return family->Instantiate(Scene(), active ? nullptr : &Closed());
    }
    Transform& Closed() {
        SceneObject& closed = Scene().Create("closed");
        closed.SetActive(false);
        return closed.Transform();
    }
    std::string Take() { return std::exchange(Witness::trace, {}); }
};

} // namespace

TEST_F(LifeTest, CreationIsAtOnceTheRestWaitsForAllAbove) {
    const Handle<SceneObject> family = Family(false);
    EXPECT_EQ(Take(), "ca cb cc ");
    Frame();
    EXPECT_EQ(Take(), "");
    family->Transform().Parent()->Object().SetActive(true);
    EXPECT_EQ(Take(), "ea eb ec ");
    Frame();
    // Everyone is started before the first one is updated.
    EXPECT_EQ(Take(), "sa sb sc ua ub uc ");
    family->Transform().Find("b")->Object().SetActive(false);
    EXPECT_EQ(Take(), "db ");
    family->Destroy();
    EXPECT_EQ(Take(), "");
    Frame();
    // Destroy only marks: the hooks run in the next frame, where nobody is updated any more. Those
    // above go first, each disabled and then destroyed. There is no second "db", as b was already
    // disabled.
    EXPECT_EQ(Take(), "da xa xb dc xc ");
}

// Hooks come in pairs: who was never created hears nothing of its destruction (b in the case
// "ca"), and who was never enabled isn't disabled (c in the case "eb"). What is destroyed in a
// hook gets no further start or update, but its "d" and "x" wait for the end of the frame.
TEST_F(LifeTest, AHookMayDestroyWhatItLikes) {
    const struct {
        const char* when;
        std::function<void(Witness&)> act;
        const char* trace;
    } cases[] = {
        {"cb", [](Witness& self) { self.Destroy(); }, "ca cb cc ea ec sa sc ua uc xb "},
        {"cb", [](Witness& self) { self.Object().Destroy(); }, "ca cb cc ea ec sa sc ua uc xb "},
        {"ca", [](Witness& self) { self.Transform().Find("b")->Object().Destroy(); },
         "ca cc ea ec sa sc ua uc "},
        {"ea", [](Witness& self) { self.Object().SetActive(false); }, "ca cb cc ea da "},
        {"eb", [](Witness& self) { self.Transform().Parent()->Object().Destroy(); },
         "ca cb cc ea eb da xa db xb xc "},
        {"sa", [](Witness& self) { self.Transform().Find("b")->Object().Destroy(); },
         "ca cb cc ea eb ec sa sc ua uc db xb "},
        {"ua", [](Witness& self) { self.Transform().Find("b")->Object().Destroy(); },
         "ca cb cc ea eb ec sa sb sc ua uc db xb "},
    };
    for (const auto& [when, act, trace] : cases) {
        Witness::when = when;
        Witness::act = act;
        const Handle<SceneObject> family = Family();
        Frame();
        EXPECT_EQ(Take(), trace) << when;
        // In the case "eb" the family has destroyed itself by now, and the handle is empty.
        if (family)
            family->Destroy();
        Frame();
        Take();
        EXPECT_EQ(Scene().ObjectCount(), 0u);
    }
}

TEST_F(LifeTest, NothingIsAddedToWhatIsGone) {
    const auto refused = [&](const std::function<void(Witness&)>& act, const char* when) {
        Witness::when = when;
        Witness::act = act;
        // The action fires within Frame, while the family is being taken down: at its first hook,
        // in the middle and at the last one. Each attempt must give exactly one error and leave no
        // object behind.
        Family()->Destroy();
        Frame();
        Take();
        EXPECT_EQ(TakeErrors().size(), 1u) << when;
        EXPECT_EQ(Scene().ObjectCount(), 0u);
    };
    for (const char* when : {"da", "xa", "xc"}) {
        refused([](Witness& self) { self.Scene().Create("late", &self.Transform()); }, when);
        refused([](Witness& self) { self.Object().Add<Witness>(); }, when);
        refused([](Witness& self) { self.Transform().SetParent(nullptr); }, when);
        refused([](Witness& self) { self.Transform().SetSiblingIndex(0); }, when);
    }
}
