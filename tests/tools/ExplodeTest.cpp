/*
 * Opens a body, pulls its parts apart with the explode tool and checks where the parts and the
 * camera end up. The tests note the places or the view, switch the explosion on, set its level,
 * let time run and compare; switching it off has to bring the first state back. Order matters:
 * places serve as home only if they are read while nothing is apart, and the parts need time to
 * arrive before they are measured. Systems and regional views add and remove parts in between,
 * which the tool has to take into account.
 */
#include "tools/Explode.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/Session.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ModelView.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/GenericToolsManager.h"
#include "ui/windows/Subject.h"

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

class ExplodeTest : public BodyInterfaceTest {
protected:
    using Places = std::map<std::string, Vector3>;

    void SetUp() override {
        OpenBody();
        explode = GenericToolsManager::s_Instance()->Find<Explode>();
    }
    // World positions by part id, copied into the map, so a snapshot keeps its values when the
    // parts move on.
    static Places PartPlaces() {
        Places places;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            places[id] = part->_PartObject->Transform().Position();
        return places;
    }
    // The sizes are compared as well because the loop only looks up the ids in places; a part
    // missing there would otherwise go unnoticed. An id that expected lacks makes at() throw.
    static void ExpectSame(const Places& places, const Places& expected) {
        EXPECT_EQ(places.size(), expected.size());
        for (const auto& [id, place] : places)
            EXPECT_LT(glm::distance(place, expected.at(id)), 1e-4f) << id;
    }

    Handle<Explode> explode;
};

TEST_F(ExplodeTest, PartsComeBackToTheirPlaces) {
    const Places home = PartPlaces();
    explode->UpdateExplosionStatus(true);
    explode->UpdateExplosionLevelFromUI(0.5f);
    RunFor(2);
    // At level 0.5 each part has to be 0.25 from home, give or take 0.01, whichever part it is.
    for (const auto& [id, place] : PartPlaces())
        EXPECT_NEAR(glm::distance(place, home.at(id)), 0.25f, 0.01f) << id;

    // These parts arrive while the others are already apart and leave again before the end, so the
    // last comparison with home also needs their number to be back where it was.
    SystemsManager::Instance()->EnableSystem(true, "S04"); // joins in
    RunFor(3);
    SystemsManager::Instance()->EnableSystem(false, "S04");
    explode->UpdateExplosionLevelFromUI(0.8f);
    // After 0.2 seconds at the new level the parts are between two places. Switching off now shows
    // that they return to the home they had at first, not to one worked out from where they happen
    // to be.
    RunFor(0.2f); // still on their way
    explode->UpdateExplosionStatus(false);
    RunFor(2);
    ExpectSame(PartPlaces(), home);

    // What is moved now stays where it is put.
    Engine::Transform& moved =
        AnatomyDataManager::Instance()->_SpawnedParts.begin()->second->_PartObject->Transform();
    moved.SetLocalPosition({1, 2, 3});
    // The explosion is already off here, so this second call must not write the old home places
    // again over what was set by hand.
    explode->UpdateExplosionStatus(false);
    RunFor(1);
    EXPECT_EQ(moved.LocalPosition(), Vector3(1, 2, 3));
}

TEST_F(ExplodeTest, SmallThingsStayCloseTogether) {
    using Ids = std::vector<std::string>;
    // Bounds for the way each part goes at full level. Two bones have to part by at least 0.1 but
    // by no more than 0.4, while a single one has nothing to move away from and may shift by a
    // millimetre at most.
    const struct {
        Ids shown;
        float least, most;                                                              // metres
    } cases[] = {{{"N01710190", "N01710210"}, 0.1f, 0.4f}, {{"N01710190"}, 0, 0.001f}}; // a leg's bones
    for (const auto& [shown, least, most] : cases) {
        // The round before left the explosion on. It has to end before the next parts appear, or
        // their home would be read while they are apart.
        explode->UpdateExplosionStatus(false);
        RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::NewOnSysystems, shown);
        RunFor(2);
        const Places home = PartPlaces();
        explode->UpdateExplosionStatus(true);
        explode->UpdateExplosionLevelFromUI(1);
        RunFor(2);
        for (const auto& [id, place] : PartPlaces()) {
            EXPECT_GE(glm::distance(place, home.at(id)), least) << id;
            EXPECT_LE(glm::distance(place, home.at(id)), most) << id;
        }
    }
}

TEST_F(ExplodeTest, AllStaysInThePicture) {
    const Camera& camera = *Brantor::Session::Current().PlayerCamera();
    const float before = camera.Widened();
    explode->UpdateExplosionStatus(true);
    explode->UpdateExplosionLevelFromUI(1);
    RunFor(2);
    const Vector2 screen = runtime->Screen().Size();
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        // Corners are tested rather than the centre, so a part that sticks out of the picture only
        // partly fails, too.
        for (const Vector3& corner : BoundsOf(*part->_PartObject).Corners()) {
            const Vector2 pixel(camera.WorldToScreen(corner));
            EXPECT_TRUE(Rect({0, 0, screen.x, screen.y}).Contains(pixel)) << id;
        }
    }
    explode->UpdateExplosionStatus(false);
    RunFor(2);
    // An exact comparison: the camera has to return to the very value it had, not merely near it.
    EXPECT_EQ(camera.Widened(), before);
}

TEST_F(ExplodeTest, ThePictureIsAboutAllThatHasGoneApart) {
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    RunFor(3);
    const std::optional<Rect> alone = Subject::Current()->area;
    ASSERT_TRUE(alone);
    explode->UpdateExplosionStatus(true);
    explode->UpdateExplosionLevelFromUI(1);
    RunFor(3);
    const Camera& camera = *Brantor::Session::Current().PlayerCamera();
    // An axis of 0 gives the middle of the screen, and -1 and 1 its borders: with a half width of
    // 960, an axis of 0.5 puts middle.x at 1440.
    const Vector2 half = runtime->Screen().Size() / 2.0f, middle = half * (camera.Place().axis + 1.0f);
    const Rect area = *Subject::Current()->area;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        // Both directions are divided by the half height, so a unit is equally long in x and y.
        // With half.y 540 and size 1, a centre 270 pixels right of the middle has seen.x 0.5.
        const Vector2 pixel(camera.WorldToScreen(BoundsOf(*part->_PartObject).Center())),
            seen = (pixel - middle) / (half.y * camera.Place().size);
        if (std::abs(seen.x) < 0.56f && std::abs(seen.y) < 1)
            EXPECT_TRUE(area.Contains(seen)) << id;
    }
    explode->UpdateExplosionStatus(false);
    RunFor(3);
    EXPECT_EQ(Subject::Current()->area, alone);
}

TEST_F(ExplodeTest, AViewComesIntoThePictureAsItDoesWithoutIt) {
    // Returns a copy of what the view shows, so the first result outlives the second opening.
    const auto open = [this] {
        RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
        RunFor(3);
        return *ModelView::Instance()->Thing();
    };
    explode->UpdateExplosionStatus(true);
    explode->UpdateExplosionLevelFromUI(0.9f);
    RunFor(2);
    const ShownThing spread = open();
    explode->UpdateExplosionStatus(false);
    RunFor(2);
    const ShownThing alone = open();
    EXPECT_LT(glm::distance(spread.middle, alone.middle), 0.001f);
    EXPECT_LT(glm::distance(spread.camera, alone.camera), 0.001f);
    EXPECT_LT(glm::distance(spread.halfSize, alone.halfSize), 0.001f);
}

TEST_F(ExplodeTest, PartsStandAlikeWhateverCameOrWentFirst) {
    const auto hide = [] {
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            if (id.starts_with("N017"))
                part->_PartObject->SetActive(false);
        }
    };
    const auto nerves = [](bool isOn) { SystemsManager::Instance()->EnableSystem(isOn, "S07"); };
    const auto vessels = [](bool isOn) { SystemsManager::Instance()->EnableSystem(isOn, "S04"); };
    // The first order sets the yardstick, and the later ones are compared with it.
    std::optional<Places> expected;
    // All three orders end alike, with S04 on, S07 off and the N017 parts hidden; the last one
    // never shows S07 at all.
    for (const std::vector<Action<>>& orders :
         {std::vector<Action<>>{hide, [&] { nerves(true); }, [&] { vessels(true); }, [&] { nerves(false); }},
          {[&] { nerves(true); }, [&] { nerves(false); }, [&] { vessels(true); }, hide},
          {[&] { vessels(true); }, hide}}) {
        // Each round needs the same start: no explosion, no S04, and S01 switched off and on so
        // that what hide did before does not carry over.
        GenericToolsManager::s_Instance()->ResetTools();
        SystemsManager::Instance()->EnableSystem(false, "S04");
        SystemsManager::Instance()->EnableSystem(false, "S01");
        SystemsManager::Instance()->EnableSystem(true, "S01");
        RunFor(2);
        explode->UpdateExplosionStatus(true);
        explode->UpdateExplosionLevelFromUI(0.5f);
        for (const Action<>& act : orders) {
            act();
            RunFor(2);
        }
        if (!expected)
            expected = PartPlaces();
        ExpectSame(PartPlaces(), *expected);
    }
}

TEST_F(ExplodeTest, LevelsStayOnTheirSteps) {
    explode->UpdateExplosionStatus(true);
    const float step = explode->ExplodeSettings().ValueStep();
    // Twelve steps have to reach the end and stop there. The comparison with 1, and later with 0,
    // is exact, so adding a float step again and again may leave no rounding remainder.
    for (int i = 0; i < 12; ++i)
        explode->UpdateExplosionLevelFromUI(explode->_currentExplodeValue() + step);
    EXPECT_EQ(explode->_currentExplodeValue(), 1);
    for (int i = 0; i < 12; ++i)
        explode->UpdateExplosionLevelFromUI(explode->_currentExplodeValue() - step);
    EXPECT_EQ(explode->_currentExplodeValue(), 0);
}
