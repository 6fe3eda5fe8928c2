/*
 * Exports what the body shows through the buttons of a photo booth panel and checks the pictures
 * and XML that end up in the Precons folder below the data folder. The round-trip tests put the
 * model and the camera into a known pose, export, disturb the pose and load the written XML again,
 * then compare world matrices with those taken before. The others check what is written: one entry
 * per action with its moment, and nothing for a name that would lead into another folder.
 */
#include "anatomy_ui/authoring/PhotoBooth.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Authoring.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Files.h"
#include "engine/ui/InputField.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/AnatomyFadeController.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/services/DialogueUIManager.h"

#include <map>

using namespace Brantor::Anatomy;
using namespace Engine;
using Brantor::DevelopmentTools::Micro;
using Brantor::DevelopmentTools::PhotoBooth;
using Brantor::DevelopmentTools::Precon;

namespace {

constexpr const char *Mandible = "N01130010", *Femur = "N01710190";

class PhotoBoothTest : public BodyInterfaceTest {
protected:
    PhotoBoothTest() : BodyInterfaceTest(StartOptions{.size = {1280, 720}}) {}
    void SetUp() override {
        // Set before the body opens, because the lookup below needs the component to be in the
        // scene already.
        runtime->Single<Brantor::Authoring>()->hasPhotoBooth = true;
        OpenBody();
        booth = Scene().FindComponent<PhotoBooth>();
        // A fatal failure in SetUp keeps GoogleTest from running the test itself, so no test goes
        // on with an empty handle.
        ASSERT_TRUE(booth);
    }
    std::filesystem::path Written(const std::string& file) const {
        return runtime->DataFolder() / "Precons" / file;
    }
    // Pairs the id of each spawned part with its fade flag. One comparison of two such maps
    // notices a missing part, an additional one and a changed fade.
    static std::map<std::string, bool> Parts() {
        std::map<std::string, bool> parts;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            parts[id] = part->_Fade();
        return parts;
    }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    static Engine::Transform& Eyes() { return Brantor::Session::Current()._PlayerController->Transform(); }
    // Types the name into the dialogue that New opens. The callers read the written files or
    // answer the next dialogue as soon as this returns, so the short wait belongs here.
    void ExportNew(const std::string& name) {
        Press("PhotoBooth/Panel/New");
        DialogueUIManager::Instance()->Object().FindInChildren<InputField>()->SetText(name);
        Answer("OK");
        RunFor(0.2f);
    }

    Handle<PhotoBooth> booth;
};

} // namespace

TEST_F(PhotoBoothTest, AViewIsShownAgainAsItWasExported) {
    bool isThere = false;
    RegionalManager::Instance()->SpawnRegional(RegionalManager::RegionalMode::NewOnSysystems,
                                               {Mandible, Femur}, [&] { isThere = true; });
    ASSERT_TRUE(WaitUntil([&] { return isThere; }));
    PartToolsManager::s_FadeController()->ForceFadeOutPart(Femur);
    // Parts() reads the fade from the state of the part, so the flag is set here besides telling
    // the fade controller.
    AnatomyDataManager::Instance()->GetPartState(Femur)->SetFade(true);
    Model().SetPosition({0.1f, -0.2f, 0.05f});
    Model().SetRotation(glm::angleAxis(0.7f, Vector3(0, 1, 0)));
    CameraController::s_Instance()->SetCameraPosition({0.2f, 0.1f, 3});
    // The reference is taken after a second, so that it holds the view at rest.
    RunFor(1);
    const auto parts = Parts();
    const Matrix4 model = Model().WorldMatrix(), eyes = Eyes().WorldMatrix();
    EXPECT_EQ(parts, (std::map<std::string, bool>{{Mandible, false}, {Femur, true}}));

    Camera& camera = *Brantor::Session::Current().PlayerCamera();
    // The export must leave the user's camera as it was, so background and glow are read before it
    // and compared after it.
    const Color background = camera.Background();
    const float glow = camera.Glow();
    ExportNew("Two bones");
    EXPECT_EQ(camera.Background(), background);
    EXPECT_EQ(camera.Glow(), glow);
    const Result<std::string> picture = ReadFile(Written("Regional/Thumbnails/Two bones.png"));
    ASSERT_TRUE(picture) << picture.Why();
    const Result<Picture> thumbnail = ReadPicture(*picture);
    ASSERT_TRUE(thumbnail) << thumbnail.Why();
    EXPECT_EQ(thumbnail->width, 512);
    EXPECT_EQ(thumbnail->height, 512);
    // A pixel takes four values, so index 3 is the alpha of the first pixel: the background has to
    // be transparent.
    EXPECT_EQ(thumbnail->pixels[3], 0) << "a corner";
    int solid = 0;
    // Starting at 3 and stepping by 4 visits the alpha of each pixel. More than 100 opaque ones
    // among 512 x 512 show that something was drawn.
    for (std::size_t i = 3; i < thumbnail->pixels.size(); i += 4)
        solid += thumbnail->pixels[i] == 255;
    EXPECT_GT(solid, 100);

    ClickReset();
    RunFor(4);
    // If the reset had changed nothing, the comparisons after loading would pass without the view
    // having been restored.
    ASSERT_NE(Parts(), parts);
    const Result<std::string> view = ReadFile(Written("Regional/XML/Two bones.xml"));
    ASSERT_TRUE(view) << view.Why();
    isThere = false;
    RegionalManager::Instance()->SpawnRegionalFromTextAsset({"Two bones", *view}, [&] { isThere = true; });
    ASSERT_TRUE(WaitUntil([&] { return isThere; }));
    RunFor(2);
    EXPECT_EQ(Parts(), parts);
    // Column 3 of a matrix is the translation and column 0 its x axis. The turn by 0.7 about y
    // takes x to about (0.76, 0, -0.64), so column 0 reveals a lost rotation.
    EXPECT_TRUE(AlmostEqual(Vector3(Model().WorldMatrix()[3]), Vector3(model[3])));
    EXPECT_TRUE(AlmostEqual(Vector3(Model().WorldMatrix()[0]), Vector3(model[0])));
    EXPECT_TRUE(AlmostEqual(Vector3(Eyes().WorldMatrix()[3]), Vector3(eyes[3])));
}

TEST_F(PhotoBoothTest, ANameLeadsToNoOtherFolder) {
    // A climb out of the folder, both kinds of separator and the parent folder itself. The refusal
    // has to be answered in each round, or its dialogue would still be open for the next name.
    for (const char* name : {"../outside", "a/b", "a\\b", ".."}) {
        ExportNew(name);
        Answer("OK"); // to why it is refused
    }
    // A thumbnail named "../outside" would go from Regional/Thumbnails to this path.
    EXPECT_FALSE(std::filesystem::exists(Written("Regional/outside.png")));
    // std::filesystem::is_empty throws if the folder does not exist, so this also relies on the
    // folder having been created.
    EXPECT_TRUE(std::filesystem::is_empty(Written("Regional/XML")));
}

TEST_F(PhotoBoothTest, AnActionIsRememberedWithItsMoment) {
    SwitchTo("Actions");
    const std::string action = ActionsManager::Instance()->ActionXmlFiles().begin()->first;
    bool isReady = false;
    ActionsManager::Instance()->EnableAction(action, {}, [&] { isReady = true; });
    ASSERT_TRUE(WaitUntil([&] { return isReady; }));
    // Playback has to stand still, or the moment would run on between setting and exporting it.
    ActionsManager::Instance()->PlayPauseAnimation(false);
    // Constructs the list anew at each call, so the checks see what the latest export has written.
    const auto moments = [&] {
        return Brantor::Utilities::Files::SimpleXmlList<ActionThumbnailTime>("ActionFrames",
                                                                             Written("Action"))
            ._List();
    };
    // The same action is exported twice. The list must still have one entry, with 0.25 replaced by
    // 0.5 in the second round.
    for (const float time : {0.25f, 0.5f}) {
        ActionsManager::Instance()->SetToTime(time);
        Press("PhotoBooth/Panel/Current");
        ASSERT_EQ(moments().size(), 1u);
        EXPECT_EQ(moments()[0]->_ActionID, action);
        EXPECT_NEAR(moments()[0]->_Time, time, 0.02f);
    }
    const Result<std::string> view = ReadFile(Written("Action/XML/" + action + ".xml"));
    ASSERT_TRUE(view) << view.Why();
    Precon read;
    ASSERT_TRUE(read.LoadXMLFromTextAsset(*view));
    const auto& parts = ActionsManager::Instance()->_SpawnedActionPartsObjects();
    // Equal counts together with the lookup of each id show that no part is missing, provided that
    // no id is listed twice.
    EXPECT_EQ(read.Parts.size(), parts.Size());
    for (const std::string& id : read.Parts)
        EXPECT_TRUE(parts.Find(id)) << id;
}

TEST_F(PhotoBoothTest, AMicroscopicModelIsSeenAgainAsItWasExported) {
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    SwitchTo("Microscopic");
    Press("PhotoBooth/Panel/Current");
    Answer("Ok"); // there is no model
    EXPECT_TRUE(std::filesystem::is_empty(Written("Microscopic/XML")));
    // The flag is not applied to the model here; it is what the written XML is expected to say
    // about it.
    for (const auto& [id, isDissected] : {std::pair("MI01001000", false), std::pair("MI07001000", true)}) {
        bool isThere = false;
        models->EnableMicroscopic(id, [&] { isThere = true; });
        ASSERT_TRUE(WaitUntil([&] { return isThere; }));
        RunFor(0.1f);
        Model().SetRotation(glm::angleAxis(0.7f, Vector3(0, 1, 0)));
        CameraController::s_Instance()->PlaceCamera({0.02f, 0.01f, 2});
        RunFor(0.1f);
        const Matrix4 model = Model().WorldMatrix(), eyes = Eyes().WorldMatrix();
        Press("PhotoBooth/Panel/Current");
        EXPECT_TRUE(ReadPicture(*ReadFile(Written("Microscopic/Thumbnails/" + std::string(id) + ".png"))));
        const std::string view = *ReadFile(Written("Microscopic/XML/" + std::string(id) + ".xml"));
        // The same text goes through two readers: this one for the Dissect flag, the other for the
        // pose.
        Micro whole;
        ASSERT_TRUE(whole.LoadXMLFromTextAsset(view));
        EXPECT_EQ(whole.Dissect, isDissected) << id;

        LoadMicroscopicPositions pose; // as content is read
        ASSERT_TRUE(pose.LoadMicrosscopicPositionsXml(view));
        // Model and camera are moved away from the exported pose, so that only OnPose can make the
        // comparisons below succeed. The quaternion has its w first and is the identity.
        Model().SetRotation({1, 0, 0, 0});
        Model().SetPosition({0.1f, 0, 0});
        CameraController::s_Instance()->PlaceCamera({0, 0, 3});
        RunFor(0.1f);
        models->OnPose(pose);
        RunFor(1); // the camera glides there
        EXPECT_TRUE(AlmostEqual(Vector3(Model().WorldMatrix()[0]), Vector3(model[0]))) << id;
        EXPECT_TRUE(AlmostEqual(Vector3(Model().WorldMatrix()[3]), Vector3(model[3]))) << id;
        EXPECT_TRUE(AlmostEqual(Vector3(Eyes().WorldMatrix()[3]), Vector3(eyes[3]))) << id;
    }
}
