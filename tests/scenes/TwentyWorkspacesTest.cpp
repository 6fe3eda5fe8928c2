/*
 * Compares workspaces as pictures, so that anything lost on the way shows, whichever part of the
 * program should have kept it. One test sends each workspace through saving, sharing, a restart
 * and an import by another user; the other hands it to somebody who enters the room later. Both go
 * through the same list, whose entries assume the untouched skeleton, so a reset has to follow
 * each of them. A mean difference of 0.1 is the border between the same picture and another.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/parts/AnatomyFadeController.h"
#include "interaction/parts/IsolateController.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/PictureMatch.h"
#include "tests/multiuser/FakeRoom.h"
#include "tests/scenes/WorkspaceTest.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"

#include <functional>

using namespace Brantor::Anatomy;
using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace {

constexpr const char *FrontalBone = "N01130020", *Mandible = "N01130010", *Femur = "N01710190",
                     *Heart = "N08320020";

/// Quite different workspaces, each made from the skeleton that the module begins with.
class TwentyWorkspacesTest : public WorkspaceTest {
protected:
    void SetUp() override {
        OpenLobbyOf("a@example.org");
        EnterBody();
    }
    void OpenLobbyOf(const std::string& user) {
        OpenLobby(); // needs no service
        StartService();
        ChangeUser(user);
    }

    /// The code under which others get it.
    std::string Share(const std::string& name) {
        // The callback is empty because the wait below looks at the scene itself. The code is read
        // only once the scene counts as remote.
        Scenes().UploadScene(name, [] {});
        EXPECT_TRUE(WaitUntil([&] { return Scenes().IsRemote(name); })) << name;
        return Scenes().GetShareHash(name);
    }
    void Import(const std::string& code) {
        // Stays empty until the download reports a state, which keeps "not finished" apart from
        // "failed".
        std::optional<CloudFileTaskState> end;
        UserAssetsManager::Instance()->DownloadFileFromHash(
            code, [&](const CloudFileTaskData& file) { end = file._State; });
        EXPECT_TRUE(WaitUntil([&] { return end.has_value(); }));
        EXPECT_EQ(end, CloudFileTaskState::Success) << code;
    }

    struct Workspace {
        const char* name;
        std::function<void()> make;
    };

    void Show(const std::vector<std::string>& systems) {
        for (const std::string& system : systems)
            ShowSystem(system);
    }
    static void HideSkeleton() { SystemsManager::Instance()->EnableSystem(false, "S01"); }
    static void Turn(const Vector3& degrees) {
        ModelTransformInteractionControllerNonVrBase::Current()->Transform().SetLocalEuler(degrees);
    }
    // Only places the camera. The overload without arguments is the one that takes the picture.
    static void Look(const Vector3& from) { CameraController::s_Instance()->PlaceCamera(from); }
    static PartState& Part(const std::string& id) {
        return *AnatomyDataManager::Instance()->GetPartState(id);
    }
    // Fades the part through the controller and also marks its state, which have to agree.
    static void Fade(const std::string& id) {
        PartToolsManager::s_FadeController()->ForceFadeOutPart(id);
        Part(id).SetFade(true);
    }
    /// With the part's own window.
    void WithSelected(const std::string& id, const std::function<void()>& change) {
        // The change acts on the selected part, so the selection comes first and has a moment to
        // settle. It is taken back at the end, so that it doesn't become part of the workspace.
        SelectionController::Select(id);
        RunFor(0.2f);
        change();
        RunFor(1);
        PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    }
    void SwitchMode(ModelModes mode) {
        AnatomyModule::Instance()->SetModelModeAndNotifyUI(mode);
        RunFor(1);
    }
    template <class Tool> static Tool& Find() { return *GenericToolsManager::s_Instance()->Find<Tool>(); }
    static void Mark(ToolsIds tool, const std::string& partId, int count) {
        // All marks form one group, as from a single stroke. They lie 0.02 apart along x, so five
        // of them reach from 0 to 0.08.
        ToolArtifactGroup stroke;
        for (int i = 0; i < count; ++i)
            stroke.Group.push_back({._PoolType = int(tool),
                                    ._PartId = partId,
                                    ._LocalPosition = {0.02f * float(i), 0, 0.03f},
                                    ._LocalScale = Vector3(0.04f)});
        Find<Brantor::Tools::Spawner>().LoadArtifactsFromScene({}, {stroke});
    }

    /// Movements go on by themselves, so they are looked at in their middle.
    Picture Look() {
        const Handle<ActionsManager> actions = ActionsManager::Instance();
        // The movement is paused before the time is set; otherwise it would run on from there, and
        // two pictures of the same workspace could differ.
        if (AnatomyModule::Instance()->ModelMode() == ModelModes::Action) {
            actions->PlayPauseAnimation(false);
            actions->SetToTime(0.4f);
        }
        return Shot();
    }

    // The names also serve as the names of the saved scenes, so they must be unique. An entry that
    // captures this may wait for frames or use the fixture's tools; the others need only static
    // helpers.
    const std::vector<Workspace> workspaces = {
        {"nothing", [] { HideSkeleton(); }},
        {"skeleton from behind", [] { Turn({15, 170, 0}); }},
        {"skull from near", [] { Look({0, 0.75f, 1}); }},
        {"deep muscles", [this] { Show({"S03"}); }},
        {"all muscles",
         [this] {
             Show({"S03"});
             // Three calls, for layers 1 to 3, on top of what S03 shows at first.
             for (int layer = 1; layer < 4; ++layer)
                 SystemsManager::Instance()->AddMuscleLevel();
         }},
        {"female organs",
         [this] {
             SystemsManager::Instance()->ChangeModelGender(Gender::FEMALE);
             HideSkeleton();
             Show({"S11", "S12", "S13"});
         }},
        {"vessels alone",
         [this] {
             HideSkeleton();
             Show({"S04", "S05"});
         }},
        {"hidden",
         [] {
             for (const char* id : {FrontalBone, Mandible, Femur})
                 Part(id).HidePart();
         }},
        {"faded", [] { Fade(Femur); }},
        {"others faded",
         [this] {
             Show({"S08"});
             WithSelected(Heart, [] { PartToolsManager::s_Instance()->FadeOther(true); });
         }},
        {"isolated", [this] { WithSelected(Femur, [] { PartToolsManager::s_Instance()->Isolate(true); }); }},
        {"moved by hand",
         [] {
             Transform& femur = Part(Femur)._PartObject->Transform();
             // Shifts the part from where it is, so the result doesn't depend on its place in the
             // body.
             femur.SetLocalPosition(femur.LocalPosition() + Vector3(0.3f, 0.1f, 0.2f));
             femur.SetLocalEuler({0, 0, 50});
             // The object was moved directly, so the part's state is told of the new transform and
             // that the part has left its start. Saving goes by that state.
             Part(Femur).SetPartTransform(femur);
             Part(Femur)._PartStateData()->_isAtStartingPosition = false;
         }},
        {"cut open",
         [this] {
             Show({"S11"});
             // The direction is brought to length 1: (0.3, -1, 0) becomes about (0.29, -0.96, 0).
             Find<DissolveController>().Cut({0, 0.2f, 0}, glm::normalize(Vector3(0.3f, -1, 0)));
             // Exempts one system after the cut, so the exemption has to survive along with the
             // cut itself.
             Find<DissolveController>().SetSystemSlicable("S11", false);
         }},
        {"exploded",
         [] {
             // Switched on first, since the level belongs to an explosion that is running.
             Find<Brantor::Tools::Explode>().UpdateExplosionStatus(true);
             Find<Brantor::Tools::Explode>().UpdateExplosionLevelFromUI(0.5f);
         }},
        {"marked",
         [] {
             Mark(ToolsIds::Pain, Femur, 5);
             Mark(ToolsIds::Growth, FrontalBone, 3);
             Look({0.1f, -0.3f, 1.5f});
         }},
        {"painted on",
         [] {
             Find<Brantor::Tools::PaintTool>().CreateLinesFromScene(
                 {{{1, 0, 0, 1}, 20, {{-1, 0, 8}, {1, 1, 8}}}, {{0, 1, 0, 1}, 9, {{1, -1, 8}, {-1, 1, 8}}}});
         }},
        {"mapped",
         [this] {
             const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
             maps->EnableFeatureMap(Femur, FeatureMapModes::Landmarks,
                                    *maps->FindAssets("S01", FeatureMapModes::Landmarks));
             Look({0.1f, -0.2f, 1});
             RunFor(1);
         }},
        {"a view from the list",
         [this] {
             // Takes the last view whatever it is called, so the entry doesn't depend on a certain
             // one. The list must not be empty.
             RegionalManager::Instance()->SpawnNewRegionalById(
                 RegionalManager::Instance()->_regionalXmlFiles.back().name);
             RunFor(2);
         }},
        {"tissue",
         [this] {
             // The mode comes before the tissue, and the turn comes last, when the tissue has had
             // a second to appear.
             SwitchMode(ModelModes::Micro);
             const Handle<MicroscopicManager> tissues = MicroscopicManager::Instance();
             tissues->EnableMicroscopic(tissues->_RemoteAssetMicroscopic.begin()->first);
             RunFor(1);
             Turn({0, 30, 0});
         }},
        {"in motion",
         [this] {
             SwitchMode(ModelModes::Action);
             ActionsManager::Instance()->EnableAction("A03Elbow");
             RunFor(2);
         }},
    };
};

} // namespace

TEST_F(TwentyWorkspacesTest, LookTheSameToOthersAfterTheProgramHasBeenStartedAgain) {
    // Serves twice: each workspace must differ from it, and each reset must lead back to it.
    const Picture start = Look();
    std::vector<Picture> pictures;
    std::vector<std::string> codes;
    for (const auto& [name, make] : workspaces) {
        make();
        pictures.push_back(Look());
        // Without this check an entry that does nothing would pass the comparison at the end.
        EXPECT_GT(MeanDifference(pictures.back(), start), 0.1f) << name << " shows nothing of its own";
        Save(name);
        codes.push_back(Share(name));
        Reset();
        // What is left of one workspace would get into the next one and its picture.
        EXPECT_LT(MeanDifference(Look(), start), 0.1f) << name << " stays after a reset";
    }
    // After the restart another user signs in, so the scenes have to come by their codes and not
    // from what the first user has saved.
    Restart();
    OpenLobbyOf("b@example.org");
    // All are fetched in the lobby, before the body is entered.
    for (const std::string& code : codes)
        Import(code);
    EnterBody();
    for (std::size_t i = 0; i < workspaces.size(); ++i) {
        // An empty text means that loading reported no error.
        EXPECT_EQ(Load(workspaces[i].name), "");
        EXPECT_LT(MeanDifference(Look(), pictures[i]), 0.1f) << workspaces[i].name;
    }
}

TEST_F(TwentyWorkspacesTest, LookTheSameToWhoeverEntersTheRoomLater) {
    for (const auto& [name, make] : workspaces) {
        make();
        const Picture byHost = Look();
        // Entered only after the workspace has been made, so the room hears nothing of the single
        // changes. The latecomer has to get everything from what is sent on the arrival.
        FakeRoom& room = FakeRoom::EnterAsMaster();
        room.Come({"late"});
        RunFor(0.5f);
        // Moved out before the program leaves and resets, so that nothing sent by these steps is
        // replayed.
        const auto sent = std::exchange(room.sent, {});
        NetworkManager::Instance()->LeaveRoom(); // what this one has done is forgotten
        Reset();
        room.inRoom = true;
        room.BecomeMember();
        for (const auto& [key, values] : sent)
            room.OnReceived(key, values);
        RunFor(3);
        EXPECT_LT(MeanDifference(Look(), byHost), 0.1f) << name;
        // An equal picture isn't enough; the loading must also have come to its end.
        EXPECT_FALSE(IsLoading()) << name;
        // Out of the room before the reset, so that the next workspace is again made by somebody
        // alone.
        room.inRoom = false;
        Reset();
    }
}
