/*
 * Loads small made-up volumes into the DICOM viewer and checks how they stand, how a saved view is
 * restored, and what remains after leaving or reloading. The tests go from the lobby into the
 * viewer, and Show then loads through DICOMLoader and checks that the holder has this very dataset
 * and the loading screen is gone. Sizes are given to the dataset in thousandths of what the scene
 * uses, so 300 becomes a scale of 0.3.
 */
#include "core/ModuleSwitch.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLoader.h"
#include "engine/Process.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"

#include <cmath>

using namespace Engine;
using namespace Brantor;

namespace {

/// As small as may be, unless it says otherwise.
VolumeDatasetRef MadeVolume(int side = 4) {
    VolumeDataset dataset;
    dataset.dimX = dataset.dimY = dataset.dimZ = side;
    dataset.scaleX = 300;
    dataset.scaleY = 250;
    dataset.scaleZ = 400;
    dataset.DatasetName = "Made";
    // All values are -1000 but the last, which is 1000, so the data have a range and are not
    // uniform. There must be as many as the dimensions say, 64 for a side of 4, before Checked
    // gets them.
    dataset.Data.assign(std::size_t(side) * std::size_t(side) * std::size_t(side), -1000);
    dataset.Data.back() = 1000;
    return *VolumeDataset::Checked(std::move(dataset));
}

float DegreesBetween(const Quaternion& a, const Quaternion& b) {
    // A quaternion and its negative are the same turn, hence the absolute value. Rounding can push
    // the product just above 1, where acos gives NaN, hence the limit. A product of 0.5 gives 2 *
    // 60 = 120 degrees.
    return glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(a, b)), 1.0f)));
}

} // namespace

class DICOMModuleTest : public ApplicationTest {
protected:
    using ApplicationTest::ApplicationTest;

    void OpenViewer() {
        LobbyManager::Instance()->OpenDICOM();
        ASSERT_TRUE(WaitUntil([] { return ModuleSwitch::Current()._AppModule == AppModule::Dicom; }));
        RunFor(1);
    }
    void Show(VolumeDatasetRef dataset, DICOMInformationRef information = {}) {
        if (information)
            DICOMLoader::Instance()->LoadSavedScene(dataset, information);
        else
            DICOMLoader::Instance()->LoadSavedDICOM(dataset);
        RunFor(1);
        EXPECT_EQ(Holder()._Volume->_GlobalDataset, dataset);
        EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
    }
    static DICOMInfoHolder& Holder() { return *DICOMInfoHolder::instance(); }
};

TEST_F(DICOMModuleTest, AVolumeStandsUprightAndComesBackThere) {
    OpenLobby();
    OpenViewer();
    Show(MadeVolume());
    Transform& volume = Holder()._Volume->Transform();
    EXPECT_TRUE(AlmostEqual(volume.LocalScale(), {0.3f, 0.25f, 0.4f}));
    // This is the longest of the three sides; in the next test, at twice the size, it is 0.8.
    EXPECT_FLOAT_EQ(Holder()._CurrentDistanceModifier, 0.4f);
    // In the data the head is towards +z and the face towards -y. The turn of -90 degrees about x
    // takes z to y and -y to z, which is what the two checks below expect.
    const Vector3 crown = volume.Rotation() * Vector3(0, 0, 1), face = volume.Rotation() * Vector3(0, -1, 0);
    EXPECT_TRUE(AlmostEqual(crown, {0, 1, 0}));
    EXPECT_TRUE(AlmostEqual(face, {0, 0, 1})); // towards the camera

    // The buttons for the sides turn the holder, a hand the volume.
    Holder().Transform().SetLocalEuler({-90, 0, 90});
    volume.SetLocalEuler({20, 30, 40});
    volume.SetPosition(volume.Position() + Vector3(0.1f, 0.2f, 0));
    DICOMLoader::Instance()->ResetModule();
    RunFor(0.5f);
    EXPECT_LT(DegreesBetween(volume.Rotation(), FromEuler({-90, 0, 0})), 0.1f);
    EXPECT_TRUE(AlmostEqual(volume.LocalPosition(), Vector3(0)));
}

TEST_F(DICOMModuleTest, ASavedViewComesBack) {
    OpenLobby();
    OpenViewer();
    const VolumeDatasetRef dataset = MadeVolume();
    Show(dataset);
    Holder().Transform().SetLocalEuler({-90, 0, -90}); // from before; the saved view has its own turn

    const auto information = std::make_shared<DICOMInformation>();
    DICOMVolumePreset& preset = *information->_VolumePreset;
    // Only x is filled. The factor 0.6 / 0.3 = 2 applies to the other sides as well, which gives
    // 0.6, 0.5 and 0.8.
    preset._Scale = {0.6f, 0, 0}; // twice its own size
    preset._Rotation = FromEuler({0, 0, 30});
    preset._Position = {0.01f, 0, 0};
    preset._ScaleModifier = 0.4f;
    preset._VisibleRangeMax = 1;
    Show(dataset, information);
    Transform& volume = Holder()._Volume->Transform();
    EXPECT_TRUE(AlmostEqual(volume.LocalScale(), {0.6f, 0.5f, 0.8f}));
    // The saved turn is applied within the upright position, so the order of this product matters.
    // The turn the holder had before must leave no trace.
    EXPECT_LT(DegreesBetween(volume.Rotation(), FromEuler({-90, 0, 0}) * FromEuler({0, 0, 30})), 0.1f);
    EXPECT_TRUE(AlmostEqual(volume.LocalPosition(), {0.01f, 0, 0}));
    EXPECT_FLOAT_EQ(Holder()._CurrentDistanceModifier, 0.8f);

    const auto bare = std::make_shared<DICOMInformation>(); // a record that was never filled
    Show(dataset, bare);
    // With nothing saved, the volume falls back to its own size and to no turn of its own, rather
    // than to a scale of zero.
    EXPECT_TRUE(AlmostEqual(volume.LocalScale(), {0.3f, 0.25f, 0.4f}));
    EXPECT_LT(DegreesBetween(volume.LocalRotation(), {1, 0, 0, 0}), 0.1f);
}

TEST_F(DICOMModuleTest, ItCanBeLeftWhileAVolumeIsPrepared) {
    OpenLobby();
    std::size_t objects = 0;
    for (int round = 0; round < 4; ++round) {
        OpenViewer();
        tasksTakeNoTime = false;
        DICOMLoader::Instance()->LoadSavedDICOM(MadeVolume(64));
        // The round is also the number of frames before closing, so the module is left after 0, 1,
        // 2 and 3 frames of the preparation.
        for (int frame = 0; frame < round; ++frame)
            Frame();
        app->Close(AppModule::Dicom);
        ASSERT_TRUE(WaitUntil([] { return ModuleSwitch::Current()._AppModule == AppModule::Lobby; }));
        RunFor(1);
        tasksTakeNoTime = true;
        EXPECT_FALSE(DICOMInfoHolder::instance());
        EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
        // The first round sets the measure, since opening the viewer once may leave objects that
        // stay. Any later round that ends with another number has left something behind or lost
        // something.
        if (round == 0)
            objects = Scene().ObjectCount();
        EXPECT_EQ(Scene().ObjectCount(), objects) << round;
    }
}

TEST_F(DICOMModuleTest, OneVolumeAfterAnotherTakesTheRoomOfOne) {
    OpenLobby();
    OpenViewer();
    constexpr int Side = 128;
    Show(MadeVolume(Side));
    Show(MadeVolume(Side));
    const double before = MegabytesInUse();
    for (int i = 0; i < 8; ++i)
        Show(MadeVolume(Side));
    // 128 * 128 * 128 values of 4 bytes are 8 MB. If the eight volumes all stayed, that would be
    // 64 MB, well above the 20 allowed. Two are loaded before the first measurement, so what is
    // set up once does not count.
    EXPECT_LT(MegabytesInUse(), before + 20); // each has 8 MB of values alone
}
