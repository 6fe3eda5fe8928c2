/*
 * Tests that a saved scene brings back what was on screen, and that a scene which can't be loaded
 * or saved leaves things as they were. Most tests follow one path: change the body through its
 * managers, save, reset or restart, load, then compare. Comparisons use the scene document as
 * text, the rendered picture, or the state of single parts and the camera. The reset between
 * saving and loading matters, since without it a load that did nothing could pass.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/files/Files.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/parts/AnatomyFadeController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "tests/PictureMatch.h"
#include "tests/scenes/WorkspaceTest.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "ui/windows/Subject.h"

#include <cmath>
#include <future>

using namespace Brantor::Anatomy;
using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace {

class WorkSpaceSceneTest : public WorkspaceTest {
protected:
    /// A bit of everything.
    void ChangeEverything() {
        SystemsManager::Instance()->ChangeModelGender(Gender::FEMALE);
        ShowSystem("S03");
        ShowSystem("S13");
        SystemsManager::Instance()->AddMuscleLevel();
        SystemsManager::Instance()->AddMuscleLevel();
        const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
        // The iterators below reach up to the sixth part, so there must be enough of them.
        ASSERT_GT(parts.Size(), 40u);
        // The ids are copied as strings, so they don't depend on the container staying as it is
        // during the calls that follow.
        const std::string hidden = parts.begin()->first, faded = std::next(parts.begin())->first;
        AnatomyDataManager::Instance()->GetPartState(hidden)->HidePart();
        PartToolsManager::s_FadeController()->ForceFadeOutPart(faded);
        AnatomyDataManager::Instance()->GetPartState(faded)->SetFade(true);
        AnatomyDataManager::Instance()->GetPartState("N01710190")->ShowBeside(Vector4(0, 0.8f, 0.6f, 0.1f));
        const auto model = ModelTransformInteractionControllerNonVrBase::Current();
        model->Transform().SetLocalEuler({10, 40, 0});
        model->Transform().SetPosition({0.05f, 0.1f, 0});
        PartInSight::Tell(PartInSight::MovedBy::User);
        CameraController::s_Instance()->PlaceCamera({0.1f, 0.2f, 2});
        const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
        tools->Find<Brantor::Tools::Explode>()->UpdateExplosionStatus(true);
        tools->Find<Brantor::Tools::Explode>()->UpdateExplosionLevelFromUI(0.3f);
        tools->Find<DissolveController>()->Cut({0, 0.4f, 0}, glm::normalize(Vector3(0.2f, -1, 0.1f)));
        tools->Find<DissolveController>()->SetSystemSlicable("S01", false);
        tools->Find<Brantor::Tools::PaintTool>()->CreateLinesFromScene(
            {{{1, 0, 0, 1}, 4, {{-1, 0, 8}, {1, 1, 8}}}});
        ToolArtifact mark{._PoolType = int(ToolsIds::Pain),
                          ._PartId = std::next(parts.begin(), 5)->first,
                          ._LocalScale = Vector3(0.02f)};
        tools->Find<Brantor::Tools::Spawner>()->LoadArtifactsFromScene({mark}, {{{mark, mark}}});
        AddNote();
        // Gives whatever is still moving or fading time to settle, so that the document and the
        // picture taken afterwards describe the same state.
        RunFor(2);
    }
    static void AddNote() {
        // Two by two pixels of four bytes each make the 16 bytes. The note finds the picture by
        // the name "nerve", so both lists have to use the same one.
        const std::string png = ToPng({2, 2, std::vector<std::uint8_t>(16, 200)});
        Brantor::Tools::ScreenNoteManager::Instance()->CreateNotesFromScene(
            {{._LocalPosition = {10, 20},
              ._SizeDelta = {210, 120},
              ._Text = "N. vagus",
              ._ImageName = "nerve"}},
            {{"nerve", {png.begin(), png.end()}}});
    }
};

} // namespace

TEST_F(WorkSpaceSceneTest, EverythingComesBackAsItWas) {
    ChangeEverything();
    // Pictures are kept in a document of their own, so they are compared separately from the
    // scene.
    const std::string before = Document(), pictures = ToSceneDocument(Scenes().SaveImageData(""));
    EXPECT_GT(pictures.size(), 200u);
    const Picture picture = Shot();
    Save("Heart \"1\" ♥", SaveAs::New, {"Lecture"});
    Reset();
    // Proves that the reset really changed the picture. Only then does the small difference after
    // loading mean anything.
    EXPECT_GT(MeanDifference(Shot(), picture), 2);

    EXPECT_EQ(Load("Heart \"1\" ♥"), "");
    EXPECT_EQ(Document(), before);
    EXPECT_EQ(ToSceneDocument(Scenes().SaveImageData("")), pictures);
    EXPECT_LT(MeanDifference(Shot(), picture), 0.2f);
    EXPECT_FALSE(Scenes()._isLoading());
}

TEST_F(WorkSpaceSceneTest, TheViewStaysWhereWhatOneLookedAtIsHidden) {
    const char* scapula = "N01620020";
    ModelView::Instance()->LookAtAll({scapula});
    RunFor(2);
    // Hidden after the camera has come to rest on it, so the loaded scene doesn't show the part
    // that the view was made for. The eye still has to return to within 0.01 of its place.
    AnatomyDataManager::Instance()->GetPartState(scapula)->HidePart();
    const Vector3 eye = CameraController::s_Instance()->GetCurrentCameraPosition();
    Save("Beside the scapula");
    Reset();
    ASSERT_EQ(Load("Beside the scapula"), "");
    RunFor(2);
    EXPECT_LT(glm::distance(CameraController::s_Instance()->GetCurrentCameraPosition(), eye), 0.01f);
}

// Fading the others is a mode that follows the selection, while fading a part by itself belongs to
// that part. Both have to survive a load without being mixed up, so the test saves once in each
// state and once with the faded part isolated.
TEST_F(WorkSpaceSceneTest, FadedOthersAlsoComeBackAfterASavedScene) {
    constexpr const char *Femur = "N01710190", *Mandible = "N01130010";
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    const auto saveAndLoad = [this](const char* name) {
        Save(name);
        Reset();
        ASSERT_EQ(Load(name), "");
    };
    const auto faded = [] {
        return std::ranges::count_if(AnatomyDataManager::Instance()->_SpawnedParts,
                                     [](const auto& part) { return part.second->_Fade(); });
    };
    const auto isFaded = [](const char* id) {
        return AnatomyDataManager::Instance()->GetPartState(id)->_Fade();
    };
    SelectionController::Select(Femur);
    tools->FadeOther(true);
    saveAndLoad("A bone");
    EXPECT_FALSE(isFaded(Femur));
    // The mode must still be on after loading: selecting the mandible clears it and fades the
    // femur in its place.
    SelectionController::Select(Mandible);
    EXPECT_FALSE(isFaded(Mandible));
    EXPECT_TRUE(isFaded(Femur)) << "which stood out before";
    EXPECT_GT(faded(), 50);
    tools->FadeOther(false);
    EXPECT_EQ(faded(), 0);

    SelectionController::Select(Femur);
    tools->Fade(true);
    saveAndLoad("Through a bone");
    SelectionController::Select(Mandible);
    // Switching the mode on and off again may only undo its own fading. The femur was faded by
    // itself before saving, so exactly one faded part is left.
    tools->FadeOther(true);
    tools->FadeOther(false);
    EXPECT_EQ(faded(), 1) << "which the user has faded by itself";

    SelectionController::Select(Femur);
    tools->Isolate(true);
    saveAndLoad("Through a single bone");
    SelectionController::Select(Femur);
    EXPECT_TRUE(isFaded(Femur));
}

// A scene saved while one part is isolated must still know which parts isolating has hidden and
// which the user had hidden before. After loading, ending the isolation brings back the first kind
// and leaves the second hidden.
TEST_F(WorkSpaceSceneTest, WhatIsolatingHasHiddenComesBackByIt) {
    const char *const Femur = "N01710190", *const Mandible = "N01130010";
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    const auto seen = [] { return Scenes().SaveSceneData()._PartStateData.size(); };
    const auto isSeen = [](const char* id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id)->IsActive();
    };
    SelectionController::Select(Mandible);
    tools->ManageSelectedPartsVisibility(true);
    // Counted after the mandible is hidden and before isolating, so this is the number that must
    // return once the isolation ends.
    const std::size_t before = seen();
    SelectionController::Select(Femur);
    tools->Isolate(true);
    Save("A single bone");
    Reset();
    ASSERT_EQ(Load("A single bone"), "");
    EXPECT_TRUE(PartToolsManager::s_IsolateController()->IsIsolating());
    EXPECT_TRUE(isSeen(Femur));
    EXPECT_FALSE(isSeen("N01110010"));

    SelectionController::Select(Femur);
    tools->Isolate(false);
    RunFor(2);
    EXPECT_EQ(seen(), before);
    EXPECT_TRUE(isSeen("N01110010"));
    EXPECT_FALSE(AnatomyDataManager::Instance()->IsShown(Mandible)) << "which was hidden before";
    EXPECT_FALSE(Subject::Current()->area) << "the view is about the whole body again";
}

TEST_F(WorkSpaceSceneTest, ItsViewIsAboutTheSameAndCentreLeadsToTheSamePlace) {
    // Only the distance along z shrinks: with a share of 0.7, a camera at z 2 goes to 1.4 and
    // keeps its x and y.
    const auto comeNearer = [](float share) {
        const Handle<CameraController> camera = CameraController::s_Instance();
        camera->PlaceCamera(camera->GetCurrentCameraPosition() * Vector3(1, 1, share));
    };
    const std::pair<const char*, std::function<void()>> looks[] = {
        {"a whole body", [] {}},
        {"a part within it",
         [] {
             GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject("N01130010"))
                 ->ToggleFocus(true);
         }},
        {"a part alone",
         [] {
             SelectionController::Select("N01710190");
             PartToolsManager::s_Instance()->Isolate(true);
         }},
        {"a region", [] { RegionalManager::Instance()->RegionalsListener("01Loin", false); }},
    };
    // The whole body has no area of its own, so an empty Rect stands for it and all four looks can
    // be compared in the same way.
    const auto area = [] { return Subject::Current()->area.value_or(Rect()); };
    const auto centred = [this] {
        ViewportManager::Instance()->ResetObjectPositionAndZoom();
        RunFor(2);
        return CameraController::s_Instance()->GetCurrentCameraPosition();
    };
    for (const auto& [what, look] : looks) {
        look();
        RunFor(3);
        // Moves the camera off the place that the look itself has chosen, so the saved view isn't
        // simply the centred one.
        comeNearer(0.7f);
        Save(what);
        const Rect before = area();
        // Centring moves the camera, so it has to come after saving. The area is read before it
        // for the same reason.
        const Vector3 place = centred();
        Reset();
        ASSERT_EQ(Load(what), "");
        EXPECT_LT(glm::distance(area().Center(), before.Center()), 0.02f) << what;
        EXPECT_LT(glm::distance(area().Size(), before.Size()), 0.02f) << what;
        EXPECT_LT(glm::distance(centred(), place), 0.01f) << what;
        // Ends the isolation or region of this round, so that the next look starts from the usual
        // body.
        Reset();
    }
}

// Notes don't appear on the phone, yet saving there must write them and their pictures back. The
// scene therefore goes from the desktop to the phone and back again, with a restart each time, and
// the last load has to find the one note with its text and the same pictures.
TEST_F(WorkSpaceSceneTest, APhoneThatSavesASceneKeepsTheNotesThatItCannotShow) {
    // Both lambdas ask for the instance on each call, so they keep no handle across the restarts.
    const auto notes = [] { return Brantor::Tools::ScreenNoteManager::Instance()->_ScreenNotes().size(); };
    const auto pictures = [] { return ToSceneDocument(Scenes().SaveImageData("")); };
    AddNote();
    RunFor(1);
    Save("Nerve");
    const std::string before = pictures();
    Restart();
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    ASSERT_EQ(Load("Nerve"), "");
    EXPECT_EQ(notes(), 0u);
    Save("From the phone");
    Restart();
    OpenBody();
    ASSERT_EQ(Load("From the phone"), "");
    EXPECT_EQ(notes(), 1u);
    EXPECT_NE(Document().find("N. vagus"), std::string::npos);
    EXPECT_EQ(pictures(), before);
}

TEST_F(WorkSpaceSceneTest, EachModeComesBackWithItsModel) {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const auto switchTo = [&](ModelModes mode) {
        module->SetModelModeAndNotifyUI(mode);
        RunFor(2);
    };
    const std::string brainstem = "MI07001000", rightHalf = "MI07001001",
                      action = ActionsManager::Instance()->ActionXmlFiles().begin()->first;
    switchTo(ModelModes::Micro);
    MicroscopicManager::Instance()->EnableMicroscopic(brainstem);
    RunFor(2);
    MicroscopicManager::Instance()->TakeHalfOff(true);
    Save("Tissue");
    const std::string tissueScene = Document();
    switchTo(ModelModes::Action);
    ActionsManager::Instance()->EnableAction(action);
    RunFor(2);
    Save("Action");
    const std::string actionScene = Document();
    // Leaves both special modes, so that loading has to switch the mode by itself.
    switchTo(ModelModes::Model);

    EXPECT_EQ(Load("Tissue"), "");
    EXPECT_EQ(module->ModelMode(), ModelModes::Micro);
    // Find gives a pointer, which is checked first. The right half must exist and be inactive,
    // which shows that it was taken off again and not merely left out.
    const auto* half = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.Find(rightHalf);
    ASSERT_TRUE(half);
    EXPECT_FALSE((*half)->IsActive());
    EXPECT_EQ(Document(), tissueScene);
    EXPECT_EQ(Load("Action"), "");
    EXPECT_FALSE(ActionsManager::Instance()->_SpawnedActionPartsObjects().IsEmpty());
    EXPECT_EQ(Document(), actionScene);
    switchTo(ModelModes::Model); // the body waits there as it was
    EXPECT_FALSE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty());
}

// The muscle level has to come back with the scene, so that the next layer added after loading is
// the same one that followed before saving. The count of active muscles stands for the level.
TEST_F(WorkSpaceSceneTest, FurtherLayersOfMusclesCanStillBeAdded) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    const auto muscles = [] {
        return std::ranges::count_if(AnatomyDataManager::Instance()->_SpawnedParts, [](const auto& entry) {
            return entry.first.starts_with("N03") && entry.second->_PartObject->IsActive();
        });
    };
    ShowSystem("S03");
    Save("Deep muscles");
    const auto deep = muscles();
    systems->AddMuscleLevel();
    const auto more = muscles();
    ASSERT_GT(more, deep);

    EXPECT_EQ(Load("Deep muscles"), "");
    EXPECT_EQ(muscles(), deep);
    systems->AddMuscleLevel();
    RunFor(1);
    EXPECT_EQ(muscles(), more);

    std::vector<std::string> others = AnatomyDataManager::Instance()->ShownParts();
    std::erase_if(others, [](const std::string& id) { return !id.starts_with("N03"); });
    // Leaves one muscle out of the list, so all the shown muscles but that one are despawned.
    // Adding a level afterwards must not bring back the rest.
    others.pop_back();
    AnatomyDataManager::Instance()->DespawnParts(others, true);
    systems->ResetMuscleLevel();
    systems->AddMuscleLevel();
    RunFor(1);
    EXPECT_LE(muscles(), 1) << "who looks at one muscle doesn't want all of them";
}

// Holds up the loading of a model with blocked tasks to show three things: waiting has no time
// limit, calling it off ends the load at once, and a model that arrives late changes nothing.
// Afterwards the scene that was called off doesn't count as the current one.
TEST_F(WorkSpaceSceneTest, ASlowSceneIsWaitedForUntilTheUserCallsItOff) {
    const std::string organ = AnatomyDataManager::Instance()->_systemInfos.Find("S08")->_PartListIds.front();
    SceneXML slow;
    slow._PartStateData.emplace_back()._Id = organ;
    slow._LineData = {{{1, 0, 0, 1}, 4, {{-1, 0, 8}, {1, 1, 8}}}};
    // Saving first creates the scene under its name; its file is then replaced by the small
    // document made above.
    Save("Slow");
    const std::string document = ToSceneDocument(slow), path = FileOf("Slow")._FilePath;
    ASSERT_TRUE(WriteFile(path, document));

    std::promise<void> disk;
    // Shared, because a hundred tasks wait for the same signal. If an assertion ends the test
    // early, destroying the promise also makes the future ready and lets them go.
    const std::shared_future<void> isFree = disk.get_future().share();
    tasksTakeNoTime = false;
    // Stays unset until the callback runs, which tells "no answer yet" apart from an answer with
    // an empty reason.
    std::optional<std::string> why;
    ASSERT_TRUE(
        Scenes().LoadScene("Slow", [&](const Result<>& result) { why = result ? "" : result.Why(); }));
    for (int task = 0; task < 100; ++task) // more than run at once, so the document is read, and no model
        runtime->Tasks().Run([isFree] { isFree.wait(); }, {});
    ASSERT_TRUE(WaitUntil([&] { return AnatomyDataManager::Instance()->IsShown(organ); }));
    // A thousand frames of 0.25 make 250 seconds of the scene's time, and the load must still be
    // waiting after them.
    for (int frame = 0; frame < 1000; ++frame)
        Frame(0.25f);
    EXPECT_TRUE(Scenes()._isLoading());
    EXPECT_FALSE(why);

    Answer("Cancel");
    EXPECT_FALSE(Scenes()._isLoading());
    // The callback has run by now, and calling off gives no reason that would be shown as an
    // error.
    EXPECT_EQ(why, "");
    // Lets the blocked tasks finish, so whatever was held up can still arrive. The organ and the
    // line of the scene must stay away all the same.
    disk.set_value();
    tasksTakeNoTime = true;
    RunFor(3);
    EXPECT_FALSE(IsLoading());
    EXPECT_TRUE(GenericToolsManager::s_Instance()->Find<Brantor::Tools::PaintTool>()->GetLines().empty());
    EXPECT_FALSE(AnatomyDataManager::Instance()->IsShown(organ));
    EXPECT_GT(AnatomyDataManager::Instance()->_SpawnedParts.Size(), 40u) << "as after a reset";
    int asked = 0;
    Scenes().SaveNewSceneAction = [&] { ++asked; };
    // With no current scene there is no file to write to, so saving has to ask for a new one and
    // leave the slow scene's file untouched.
    Scenes().SaveCurrentScene();
    RunFor(1);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(*ReadFile(path), document);
}

TEST_F(WorkSpaceSceneTest, WhatIsSavedRightBeforeTheEndIsThere) {
    ShowSystem("S08");
    const std::string before = Document();
    // The scene is saved directly and the test runs no frames before the restart, so a save that
    // is still under way must be completed rather than dropped.
    Scenes().SaveAsScene("Last", SaveAs::New, {"Lecture"});
    Restart();
    OpenBody();
    ASSERT_TRUE(Scenes().IsLocal("Last"));
    EXPECT_EQ(Load("Last"), "");
    EXPECT_EQ(Document(), before);
}

TEST_F(WorkSpaceSceneTest, MapsThatAreStillOnTheirWayAreSavedToo) {
    constexpr const char* Mandible = "N01130010";
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    maps->EnableFeatureMap(Mandible, FeatureMapModes::Landmarks,
                           *maps->FindAssets("S01", FeatureMapModes::Landmarks));
    // Makes sure that the map is still loading. Saving must record that it was asked for, not only
    // what is already there.
    ASSERT_TRUE(maps->featureMapObjects().IsEmpty());
    Save("Mandible");
    Reset();
    EXPECT_EQ(Load("Mandible"), "");
    EXPECT_TRUE(maps->featureMapObjects().contains(Mandible));
}

// Each document here has to be refused as a whole: loading gives a reason, nobody is told of a
// loaded file, and the scene on screen stays as it was. The counts and lengths are one above their
// limit, so they check the limit itself.
TEST_F(WorkSpaceSceneTest, WhatIsNoSceneChangesNothing) {
    Save("Mine");
    const std::string mine = *ReadFile(FileOf("Mine")._FilePath), before = Document();
    // Repeats the element inside the root: a count of 2 with "<_LineData/>" gives a scene with two
    // empty lines.
    const auto with = [](std::size_t count, const std::string& element) {
        std::string document = "<SceneXML>";
        for (std::size_t i = 0; i < count; ++i)
            document += element;
        return document + "</SceneXML>";
    };
    namespace Limits = Brantor::Tools::Limits;
    const std::string longText(Limits::LettersOfNote + 1, 'W');
    SceneXML longLine;
    longLine._LineData.push_back({._LinePoints = {Limits::LinePoints + 1, Vector3(1)}});
    const struct {
        const char* name;
        std::string document;
    } cases[] = {
        {"another root", "<SceneMetadataXML/>"},
        {"cut off", mine.substr(0, mine.size() / 2)},
        {"too many parts", with(200'000, "<_PartStateData/>")},
        {"too many notes", with(Limits::Notes + 1, "<_ScreenNoteData/>")},
        {"a note that is too long",
         with(1, "<_ScreenNoteData><_Text>" + longText + "</_Text></_ScreenNoteData>")},
        {"too many marks", with(Limits::Marks + 1, "<_ToolArtifacts/>")},
        {"too many lines", with(Limits::Lines + 1, "<_LineData/>")},
        {"a line that is too long", ToSceneDocument(longLine)},
        {"no enumerator", "<SceneXML><_ModelMode>Soup</_ModelMode></SceneXML>"},
        {"empty", ""},
    };
    for (const auto& [name, document] : cases) {
        ASSERT_TRUE(WriteFile(FileOf("Mine")._FilePath, document));
        int announced = 0;
        Scenes().onFileLoaded.Add([&](const std::string&) { ++announced; });
        EXPECT_NE(Load("Mine"), "") << name;
        // The listener refers to the counter of this round, so it has to go before the round ends;
        // the next load would otherwise call it with a counter that is gone.
        Scenes().onFileLoaded.Clear();
        EXPECT_EQ(announced, 0) << name;
        EXPECT_EQ(Document(), before) << name;
    }
    ASSERT_TRUE(WriteFile(FileOf("Mine")._FilePath, mine));
    EXPECT_EQ(Load("Mine"), ""); // one that failed keeps none from coming
    // A name without a scene isn't even tried: the result is "ignored" instead of a reason for
    // failing.
    EXPECT_EQ(Load("Nobody's"), "ignored");
}

TEST_F(WorkSpaceSceneTest, ADocumentWrittenByHandIsShown) {
    Save("Hand");
    ASSERT_TRUE(WriteFile(FileOf("Hand")._FilePath, R"(<?xml version="1.0"?>
<SceneXML>
  <_Gender>FEMALE</_Gender>
  <_PartStateData><_Id>N01710190</_Id><_isAtStartingPosition>true</_isAtStartingPosition><_LocalPositon><x>10000</x></_LocalPositon></_PartStateData>
  <_PartStateData><_Id>N01130020</_Id><_IsFaded>true</_IsFaded></_PartStateData>
  <_PartStateData><_Id>N99999999</_Id></_PartStateData>
</SceneXML>)"));
    EXPECT_EQ(Load("Hand"), "");
    EXPECT_EQ(TakeErrors().size(), 1u); // the part that no body has
    // Three parts are listed and one of them is unknown, so two remain. The unknown one is
    // reported but doesn't stop the rest from loading, and the body shown before is gone.
    EXPECT_EQ(AnatomyDataManager::Instance()->_SpawnedParts.Size(), 2u);
    EXPECT_EQ(SystemsManager::Instance()->SystemGender(), Gender::FEMALE);
    EXPECT_TRUE(AnatomyDataManager::Instance()->GetPartState("N01130020")->_Fade());
}

// A document can be well formed and still hold a view that shows nothing. Such a view is replaced
// by the usual one, with the whole model on screen and at its usual size, while the load itself
// succeeds.
TEST_F(WorkSpaceSceneTest, AViewFromWhichNothingIsSeenIsTheUsualOne) {
    const ShownThing hand{.halfSize = Vector3(0.1f), .camera = {0, 0, 1}, .reach = Vector2(1e30f)};
    const std::pair<const char*, std::function<void(SceneXML&)>> cases[] = {
        {"behind the camera", [](SceneXML& scene) { scene._ModelCameraPosition = {0, 0, -50}; }},
        {"just behind it", [](SceneXML& scene) { scene._ModelCameraPosition = {0, 0, -1}; }},
        {"away", [](SceneXML& scene) { scene._ModelHolderValues._Position = {1000, 0, 0}; }},
        {"without a size", [](SceneXML& scene) { scene._ModelHolderValues._Scale = Vector3(0); }},
        {"inside out", [](SceneXML& scene) { scene._ModelHolderValues._Scale = Vector3(-1); }},
        {"too small to be seen", [&](SceneXML& scene) { scene._ModelLookedAt = {hand, hand, {{hand, {}}}}; }},
    };
    Save("Body");
    const SceneXML sound = *ReadScene(*ReadFile(FileOf("Body")._FilePath));
    // The size on screen in the usual view, measured before any file is spoiled; each case must
    // come back to it within 1.
    const double metre = ModelInSight::Measure()->metre;
    for (const auto& [what, spoil] : cases) {
        // Each case spoils a fresh copy, so no fault carries over to the next.
        SceneXML scene = sound;
        spoil(scene);
        ASSERT_TRUE(WriteFile(FileOf("Body")._FilePath, ToSceneDocument(scene)));
        ASSERT_EQ(Load("Body"), "");
        const auto shown = ModelInSight::Measure();
        EXPECT_EQ(shown->onScreen, 1) << what;
        EXPECT_NEAR(shown->metre, metre, 1) << what;
        // Leaving the mode and coming back must not restore the unusable view from the scene
        // either.
        AnatomyModule::Instance()->SetModelModeAndNotifyUI(ModelModes::Micro);
        RunFor(1);
        AnatomyModule::Instance()->SetModelModeAndNotifyUI(ModelModes::Model);
        RunFor(2);
        EXPECT_EQ(ModelInSight::Measure()->onScreen, 1) << what << ", after another mode";
    }
}

TEST_F(WorkSpaceSceneTest, OnlyFreeNamesThatAFileCanHaveAreTaken) {
    Save("Taken");
    const struct {
        std::string name;
        bool isFree;
    } cases[] = {{"Heart", true},
                 {"Lesson 1.2", true},
                 {"", true}, // it gets one
                 {"New Scene", true},
                 {"Taken", false},
                 {"Heart.metadata", false},
                 {"Heart.res", false},
                 {"..", false},
                 {"a/b", false},
                 {"a\nb", false},
                 {std::string(221, 'a'), false}};
    for (const auto& [name, isFree] : cases)
        EXPECT_EQ(Scenes().SceneExists(name), isFree) << name;
    Save("");
    // An empty name is replaced by a made-up one. Only its first 13 characters are compared, so
    // the rest may vary.
    EXPECT_EQ(Scenes().GetSceneLocalFileNames().back().substr(0, 13), "New Scene_639");
}

TEST_F(WorkSpaceSceneTest, ASceneThatCouldNotBeSavedIsStillNew) {
    Save("Taken");
    const std::string taken = *ReadFile(FileOf("Taken")._FilePath);
    // After the reset the scene on screen is a new one, so saving it as "Taken" would overwrite
    // somebody else's file and has to fail.
    Reset();
    int asked = 0;
    std::string why;
    Scenes().SaveNewSceneAction = [&] { ++asked; };
    Scenes().OnSaveFailed.Add([&](const std::string& text) { why = text; });
    Save("Taken");
    EXPECT_EQ(why, "QX0365");
    Scenes().SaveCurrentScene();
    // The failed save must not have made "Taken" the current scene, or this call would write into
    // that file instead of asking for a name.
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(*ReadFile(FileOf("Taken")._FilePath), taken);
}

TEST_F(WorkSpaceSceneTest, OtherCategoriesLeaveTheSceneAlone) {
    Save("A", SaveAs::New, {"Lecture"});
    const std::string content = *ReadFile(FileOf("A")._FilePath);
    // Makes the scene on screen differ from "A", so that writing the screen into A's file while
    // changing its categories would be noticed.
    ShowSystem("S08");
    Save("B");
    Scenes().RefreshCategoriesOfScene("A", {"Exam", "Clinic"});
    EXPECT_EQ(*ReadFile(FileOf("A")._FilePath), content);
    const Result<SceneMetadataXML> metadata = ReadSceneMetadata(*FileOf("A").GetMetaDataString());
    EXPECT_EQ(metadata->_Categories, (std::vector<std::string>{"Exam", "Clinic"}));
    EXPECT_EQ(metadata->_SceneName, "A");
    // A scene that is loaded and saved again stays where it was sorted.
    EXPECT_EQ(Load("A"), "");
    Scenes().SaveCurrentScene();
    RunFor(0.5f);
    // Saving again passes no categories, so the two must have come from the scene's metadata.
    EXPECT_EQ(ReadSceneMetadata(*FileOf("A").GetMetaDataString())->_Categories.size(), 2u);
}

TEST(WorkSpaceDocument, KeepsWhatUsersType) {
    SceneXML scene;
    // The control character \x01 can't stand in an XML 1.0 document and is dropped. Quotes, markup
    // signs, the line break, the tab and letters beyond ASCII must come back unchanged.
    scene._ScreenNoteData.push_back({._Text = "„Größe“ <b>&\"\nnächste Zeile\t🫀\x01 Ende"});
    scene._LineData.push_back({._LinePoints = {{1, 2, 3}, {0.1f, 1e-7f, -4}}});
    scene._ModelHolderValues._Rotation = FromEuler({10, 20, 30});
    const std::string document = ToSceneDocument(scene);
    EXPECT_NE(document.find("<eulerAngles>"), document.npos);
    const Result<SceneXML> back = ReadScene(document);
    ASSERT_TRUE(back) << back.Why();
    EXPECT_EQ(back->_ScreenNoteData.front()._Text, "„Größe“ <b>&\"\nnächste Zeile\t🫀 Ende");
    // Writing the scene that was read again and comparing the texts also covers the rotation and
    // small numbers such as 1e-7, without comparing floats one by one.
    EXPECT_EQ(ToSceneDocument(*back), document);
}
