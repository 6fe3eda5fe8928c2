/*
 * Checks how tissue models are spawned from assets, replaced by one another and placed. The
 * fixture adds a path table, two poses and two small models, opens the module in Micro mode and
 * records the model position of each pose announced by OnPose. The tests then ask the manager for
 * a holder id, run the engine for a second and compare the ids of the spawned pieces.
 */
#include "anatomy/MicroscopicManager.h"

#include "anatomy/AnatomyModule.h"
#include "engine/Template.h"
#include "engine/drawing/MeshRenderer.h"
#include "tests/anatomy/BodyTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::DevelopmentTools::SavedPose;

namespace {

/// Made content, in the model's mode.
class MicroscopicManagerTest : public BodyTest {
protected:
    void SetUp() override {
        RegisterComponents<MeshRenderer>();
        // An entry joins a holder id and a model name with a semicolon. "nonsense" has none, and
        // "MI01;other" repeats an id for a model that isn't added, so the pieces of "tissue" turn
        // up under MI01 just if the first entry counts.
        AddText("Assets/AddressablesMicro.xml",
                "<AddressablesPaths><HolderPaths><string>MI01;tissue</string><string>nonsense</string>"
                "<string>MI01;other</string><string>MI02;plain</string></HolderPaths></AddressablesPaths>");
        AddPose("MI01", "<Status><ModelPosition><x>1</x><y>2</y><z>3</z></ModelPosition></Status>");
        AddPose("MI02", "<Status><ModelPo");
        AddModel("tissue", R"(<Object name="Model">
            <Object name="WALL_MI0101"><MeshRenderer/><Object name="MI0102"><MeshRenderer/></Object></Object>
            <Object name="MORE_OF_MI0102"><MeshRenderer/></Object>
            <Object name="EMPTY_MI0103"/>
        </Object>)");
        AddModel(
            "plain",
            R"(<Object name="Model"><Object name="RIGHT_HALF_MI0201"><MeshRenderer/></Object></Object>)");
        Open();
        module = std::make_unique<AnatomyModule>(holder->Object(), ModelModes::Micro);
        Run(Models().InitializeFeature());
        TakeErrors(); // about the damaged pose
        Models().OnPose.Add(*module, [this](const SavedPose& pose) { poses.push_back(pose.ModelPosition); });
    }

    static MicroscopicManager& Models() { return *MicroscopicManager::Instance(); }
    Ids Pieces() {
        Ids ids;
        for (const auto& [id, piece] : Models()._SpawnedMicroscopicPartsObjects)
            ids.push_back(id);
        return ids;
    }

    std::unique_ptr<AnatomyModule> module;
    std::vector<Vector3> poses;
};

} // namespace

TEST_F(MicroscopicManagerTest, PiecesAreKnownByTheEndsOfTheirNames) {
    Models().EnableMicroscopic("MI01");
    RunFor(1);
    // Four named nodes give two pieces: MORE_OF_MI0102 shares its id with the nested MI0102, and
    // EMPTY_MI0103 has no renderer.
    EXPECT_EQ(Pieces(), (Ids{"MI0102", "MI0101"}));
    EXPECT_EQ(Models()._SpawnedMicroscopicPartsObjects.Find("MI0102")->Get()->Name(), "MI0102");
    EXPECT_EQ(poses, std::vector{Vector3(1, 2, 3)});
    Models().EnableMicroscopic("MI02");
    RunFor(1);
    EXPECT_EQ(Pieces(), Ids{"MI0201"});
    EXPECT_FALSE(Models().IsDissectable());
    // The pose of MI02 is cut off in mid-tag, so showing that model announces nothing and the
    // count stays at 1.
    EXPECT_EQ(poses.size(), 1u);
}

TEST_F(MicroscopicManagerTest, AScenesModelStandsWhereTheSceneHasPutIt) {
    Models().SpawnMicroFronScene("MI01", false);
    RunFor(1);
    EXPECT_EQ(Pieces().size(), 2u);
    Models().DeleteAndCacheAllMicroscopic();
    EXPECT_EQ(Pieces(), Ids());

    Models().CacheMicroFromScene("MI01", false);
    ModelHolderNonVRTransformValues stored;
    stored._Position = {0, 0, 0.5f};
    ModelView::Instance()->SetMicroscopicView(stored, Vector3(0));
    Models().SelectMicroscopicMode();
    RunFor(1);
    EXPECT_EQ(Pieces().size(), 2u);
    EXPECT_EQ(holder->Position(), stored._Position);
    // MI01 has a saved pose at (1, 2, 3), but a model cached from a scene takes the stored view
    // instead.
    EXPECT_TRUE(poses.empty());
}
