/*
 * Enters and leaves the work modules through the lobby and checks that nothing stays behind, that
 * quick or late clicks do no harm to the order of modules, and that content which could not be had
 * comes by itself later. The tests read the recorded list of modules, which is emptied after the
 * lobby has opened so that it holds just the moves under test. Broken connections are played by a
 * trial file with rules for addresses; replacing that file while the application runs breaks or
 * mends the connection. The content tests follow one path: break, open, go on without, check the
 * gap, mend, wait for the gap to close.
 */
#include "accounts/login/LoginManager.h"
#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/SystemsManager.h"
#include "core/AppModule.h"
#include "core/ModuleSwitch.h"
#include "core/util/AnalyticsManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"
#include "interaction/parts/PartToolsManager.h"
#include "quiz/QuizSession.h"
#include "tests/ApplicationTest.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ultrasound/DrapedCloth.h"
#include "ultrasound/Skin.h"
#include "ultrasound/UltrasoundManager.h"

#include <cmath>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;
using Modules = std::vector<AppModule>;

namespace {
// Pairs the lobby's method with the module it must lead to. The tests also use positions in this
// table, 0 for Anatomy and 3 for Quiz, so a new row belongs at the end.
constexpr struct {
    void (LobbyManager::*open)();
    AppModule module;
} WorkModules[] = {{&LobbyManager::OpenAnatomy, AppModule::Anatomy},
                   {&LobbyManager::OpenDICOM, AppModule::Dicom},
                   {&LobbyManager::OpenUltrasound, AppModule::Ultrasound},
                   {&LobbyManager::OpenQuiz, AppModule::Quiz}};
} // namespace

class ModulesTest : public ApplicationTest {
protected:
    // Forgets the modules passed on the way to the lobby, so that a test can compare the whole
    // list with its own moves.
    void Begin() {
        OpenLobby();
        modules.clear();
    }
};

TEST_F(ModulesTest, EachIsEnteredAndLeftWithoutATrace) {
    Begin();
    // Both counts are taken after the first round, since a first visit may create things that are
    // meant to last. The four rounds after it must add nothing.
    std::size_t objects = 0, labels = 0;
    for (int round = 0; round < 5; ++round) {
        for (const auto& [open, module] : WorkModules) {
            ((*LobbyManager::Instance()).*open)();
            RunFor(2);
            EXPECT_EQ(ModuleSwitch::Current()._AppModule, module);
            app->Close(module);
            app->Close(module); // a second time is once too often
            // Checked before another frame has run: closing puts the loading screen up at once,
            // and two seconds later it must be gone.
            EXPECT_TRUE(LoadingUIManager::Instance()->Object().IsActive());
            RunFor(2);
            EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
            // Two calls of Close must leave one entry for the lobby, for example {Anatomy, Lobby}
            // and not {Anatomy, Lobby, Lobby}.
            EXPECT_EQ(modules, (Modules{module, AppModule::Lobby}));
            modules.clear();
        }
        Languages::LanguagesController::Instance()->TranslateAllTexts(); // drops labels that are gone
        if (round == 0) {
            objects = Scene().ObjectCount();
            labels = Languages::LanguagesController::Instance()->_TextsToTranslate.size();
        }
    }
    EXPECT_EQ(Scene().ObjectCount(), objects);
    EXPECT_EQ(Languages::LanguagesController::Instance()->_TextsToTranslate.size(), labels);
}

TEST_F(ModulesTest, EachOpensWithTheSamePictureWhateverCameBefore) {
    constexpr const char *Femur = "N01720190", *Osteon = "MI01001000";
    const struct {
        const char* what;
        std::size_t module; // of those above
        // A plain function pointer, so the lambdas in the table must not capture anything.
        void (*look)();
    } before[] = {
        {"a question about the skull", 3, [] { QuizSession::Instance()->SpawnRegional("01SkullFront"); }},
        {"an isolated bone", 0,
         [] {
             SelectionController::Select(Femur);
             PartToolsManager::s_Instance()->Isolate(true);
         }},
        {"an action", 0,
         [] {
             AnatomyModule::Instance()->FunctionsListener("Actions", true);
             ActionsManager::Instance()->ActionsListener("A01Knee");
         }},
        {"a tissue", 0,
         [] {
             AnatomyModule::Instance()->FunctionsListener("Microscopic", true);
             MicroscopicManager::Instance()->MicroListener(Osteon);
         }},
    };
    // Equality is exact, without a tolerance, so the slightest remainder of an earlier view makes
    // two pictures differ.
    struct Picture {
        Vector3 eye;
        ViewPlace place;
        bool operator==(const Picture&) const = default;
    };
    // Reads the camera after the same four seconds at each visit, so that pictures of the same
    // module can be compared.
    const auto enter = [this](std::size_t module) {
        ((*LobbyManager::Instance()).*WorkModules[module].open)();
        RunFor(4);
        const Camera& camera = *Session::Current().PlayerCamera();
        return Picture{camera.Transform().Position(), camera.Place()};
    };
    const auto leave = [this](std::size_t module) {
        app->Close(WorkModules[module].module);
        RunFor(2);
    };
    Begin();
    std::vector<Picture> fresh;
    // The reference pictures come from visits in which nothing was touched.
    for (std::size_t module = 0; module < std::size(WorkModules); ++module) {
        fresh.push_back(enter(module));
        leave(module);
    }
    // Four things to look at times four modules to open next makes 16 pairs. The module is entered
    // anew for each pair, because what was looked at has to be the last thing before the module
    // under test.
    for (const auto& [what, module, look] : before) {
        for (std::size_t next = 0; next < fresh.size(); ++next) {
            enter(module);
            look();
            RunFor(2);
            leave(module);
            EXPECT_TRUE(enter(next) == fresh[next]) << NameOf(WorkModules[next].module) << " after " << what;
            leave(next);
        }
    }
}

TEST_F(ModulesTest, TheFirstOfTwoQuickClicksCounts) {
    Begin();
    // The handle is fetched while the lobby still stands. By the time of the late click it may
    // have become empty, and then there is nothing to click.
    const Handle<Button> quiz = ButtonWith("Quiz");
    Click("Anatomy");
    Click("Anatomy");
    RunFor(0.1f);
    if (quiz)
        quiz->Click();
    RunFor(3);
    EXPECT_EQ(modules, Modules{AppModule::Anatomy});
    // The second click must not be counted as a use either, hence a 1 here.
    EXPECT_EQ(AnalyticsManager::GetAnalyticsJSONContent(),
              R"({"data":[{"app_name":"windows","functionality":"Anatomy","uses":1}]})");
}

TEST_F(ModulesTest, AModuleCanBeLeftWhileItStillStarts) {
    Begin();
    for (const auto& [open, module] : WorkModules) {
        ((*LobbyManager::Instance()).*open)();
        // Goes frame by frame, so that Close comes as soon as the module is the current one and
        // not after some fixed time in which it could have finished its start.
        while (ModuleSwitch::Current()._AppModule != module)
            Frame();
        app->Close(module);
        RunFor(3);
        EXPECT_EQ(modules, (Modules{module, AppModule::Lobby}));
        modules.clear();
    }
}

TEST_F(ModulesTest, SigningOutLeadsToTheSignInFromEverywhere) {
    Begin();
    app->LogoutFromModule();
    RunFor(3);
    EXPECT_EQ(modules, Modules{AppModule::Login});
    // Counted at the first sign-in screen; the second one, reached from the quiz, must hold as
    // many objects.
    const std::size_t objects = Scene().ObjectCount();
    PlayerRegistry::SetEmail("user@example.org");
    PlayerRegistry::SetPassword("secret");
    LoginManager::Instance()->Email = "user@example.org";
    LoginManager::Instance()->Password = "secret";
    LoginManager::Instance()->Login();
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Lobby; }));
    LobbyManager::Instance()->OpenQuiz();
    RunFor(2);
    app->LogoutFromModule();
    app->Close(AppModule::Quiz); // too late
    RunFor(3);
    // The Close that came after signing out must not add a lobby between the quiz and the sign-in.
    EXPECT_EQ(modules, (Modules{AppModule::Login, AppModule::Lobby, AppModule::Quiz, AppModule::Login}));
    EXPECT_EQ(Scene().ObjectCount(), objects);
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
}

// Takes away the payloads of one kind and the network with them, so they can be neither read nor
// fetched. The user must then be told by a toast instead of waiting for ever.
TEST_F(ModulesTest, ABodyThatCantBeHadIsMissed) {
    for (const std::string lost : {"model", "text"}) {
        Begin();
        runtime->Requests().SetOffline(true);
        // The catalogues tell which payload is of which kind; the payload files themselves are
        // named by hash.
        for (const auto& file :
             std::filesystem::directory_iterator(runtime->RemoteAssets().CatalogueFolder())) {
            const auto catalogue = FromJson<Catalogue>(*ReadFile(file.path()));
            for (const CatalogueEntry& entry : catalogue->entries) {
                if (entry.kind == lost)
                    std::filesystem::remove(Folder() / "content/payloads" / entry.hash);
            }
        }
        LobbyManager::Instance()->OpenAnatomy();
        EXPECT_TRUE(WaitUntil([] { return ToastMessageUIManager::Instance()->Object().IsActive(); })) << lost;
        EXPECT_FALSE(TakeErrors().empty());
        // Removed before the restart, so that the second round doesn't meet the gaps of the first.
        std::filesystem::remove_all(Folder() / "content");
        Restart();
    }
}

TEST_F(ModulesTest, WhatABrokenConnectionHoldsBackComesByItself) {
    // Left without its closing brace, so that further rules can be added before the "}" that makes
    // it valid JSON.
    const std::string signIn =
        R"({"/device/login": {"reply": "{\"data\":{\"id\":1,\"email\":\"\"},\"status\":\"success\"}"})";
    // Breaks off whatever is fetched from the payloads' address, while signing in still works.
    const std::string fine = signIn + "}", broken = signIn + R"(, "/files/content/payloads/": {"cut": 10}})";
    SetTrial(fine);
    OpenLobby({.service = "", .trial = TrialFile().string()});
    SetTrial(broken);
    LobbyManager::Instance()->OpenAnatomy();
    const auto goOn = [this] { return ButtonWith("Cancel"); };
    ASSERT_TRUE(WaitUntil([&] { return goOn() && goOn()->Object().IsActive(); })) << "the user may go on";
    SetTrial(fine);
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // A system is whole when it is known and each of its listed parts has been spawned. One that
    // isn't known yet counts as not whole.
    const auto isWhole = [&](const std::string& system) {
        const SystemInfo* info = data->_systemInfos.Find(system);
        return info && std::ranges::all_of(info->_PartListIds, [&](const std::string& id) {
                   return data->_SpawnedParts.contains(id);
               });
    };
    // Nothing is clicked after the connection is mended: the parts have to arrive by themselves.
    ASSERT_TRUE(WaitUntil([&] { return isWhole("S01"); }));
    EXPECT_FALSE(ActionsManager::Instance()->ActionXmlFiles().Size() == 0);

    // The second break meets a module that already runs. Here the news comes as a toast, not as a
    // loading screen with a button.
    SetTrial(broken);
    SystemsManager::Instance()->EnableSystem(true, "S05");
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    const auto tells = [&](const std::string& text) {
        const Handle<Label> label = toast->Object().FindInChildren<Label>();
        // The label is read only when the toast is active, and the text may stand anywhere in it.
        return toast->Object().IsActive() && label->Text().find(text) != std::string::npos;
    };
    ASSERT_TRUE(WaitUntil([&] { return tells("Veins "); })) << "what is missing is told";
    EXPECT_FALSE(isWhole("S05"));
    SetTrial(fine);
    EXPECT_TRUE(WaitUntil([&] { return isWhole("S05"); }));
    EXPECT_FALSE(TakeErrors().empty());
}

/// A service that breaks off some of the content; all else is on the disk.
class WaivedContentTest : public ModulesTest {
protected:
    void SetUp() override {
        SetTrial(SignIn + "}");
        OpenLobby({.service = "", .trial = TrialFile().string()});
    }
    // Sorts the payloads of both catalogues in two. Where the address contains the given text, the
    // file is removed and a rule cuts its download; the others become links to the built content
    // and need no network. With "Models/S01/", an entry under Models/S01/ is cut and one under
    // Models/S15/ is linked. A text that no address contains leaves everything at hand.
    void BreakOff(const std::string& inAddress) {
        const std::filesystem::path built = FolderOfProgram() / "content";
        std::string trial = SignIn;
        for (const char* catalogue : {"catalog_body.json", "catalog_microscopic.json"}) {
            const auto read = FromJson<Catalogue>(*ReadFile(built / catalogue));
            for (const CatalogueEntry& entry : read->entries) {
                const std::filesystem::path kept = Folder() / "content/payloads" / entry.hash;
                // Comes first for both kinds: a cut payload must not be found on the disk, and a
                // link can't be created where a file already is, for example one from an earlier
                // call.
                std::filesystem::remove(kept);
                if (entry.address.find(inAddress) == std::string::npos)
                    std::filesystem::create_symlink(built / "payloads" / entry.hash, kept);
                else
                    trial += R"(, "/files/content/payloads/)" + entry.hash + R"(": {"cut": 10})";
            }
        }
        SetTrial(trial + "}");
    }
    // Waits for the way out to be offered, takes it, and waits until the loading screen is gone. A
    // failed assertion ends this method but not the test that called it.
    void GoOnWithout() {
        ASSERT_TRUE(WaitUntil([&] {
            const Handle<Button> goOn = ButtonWith("Cancel");
            return goOn && goOn->Object().IsActive();
        }));
        Click("Cancel");
        ASSERT_TRUE(WaitUntil([] { return !LoadingUIManager::IsShown(); }));
    }
    // Drops the rules that cut downloads but doesn't put the files back. What is missing has to be
    // fetched, and that is what the tests then wait for.
    void Mend() { SetTrial(SignIn + "}"); }

    // Both BreakOff and Mend start from this text, so a rule appended to it by a test stays in
    // force after mending.
    std::string SignIn =
        R"({"/device/login": {"reply": "{\"data\":{\"id\":1,\"email\":\"\"},\"status\":\"success\"}"})";
};

TEST_F(WaivedContentTest, PartsOfTheBodyComeLater) {
    const struct {
        void (LobbyManager::*open)();
        AppModule module;
        std::string system;
    } cases[] = {{&LobbyManager::OpenAnatomy, AppModule::Anatomy, "S01"},
                 {&LobbyManager::OpenUltrasound, AppModule::Ultrasound, "S11"}};
    for (const auto& [open, module, system] : cases) {
        SCOPED_TRACE(system);
        BreakOff("Models/" + system + "/");
        ((*LobbyManager::Instance()).*open)();
        GoOnWithout();
        ASSERT_TRUE(WaitUntil([&] { return modules.back() == module; }));
        const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
        // Takes the system as known, so it may be asked only once the module has been opened.
        const auto isWhole = [&] {
            return std::ranges::all_of(
                data->_systemInfos.Find(system)->_PartListIds,
                [&](const std::string& id) { return data->_SpawnedParts.contains(id); });
        };
        EXPECT_FALSE(isWhole());
        Mend();
        EXPECT_TRUE(WaitUntil(isWhole));
        app->Close(module);
        // The next case breaks content off again, which must not happen while this module is still
        // being left.
        WaitForLobby();
    }
    EXPECT_FALSE(TakeErrors().empty());
}

TEST_F(WaivedContentTest, ClothAndProbeLieOnASkinThatComesLater) {
    BreakOff("Models/S15/");
    LobbyManager::Instance()->OpenUltrasound();
    GoOnWithout();
    ASSERT_TRUE(WaitUntil([&] { return modules.back() == AppModule::Ultrasound; }));
    const Handle<Ultrasound::UltrasoundManager> module = Ultrasound::UltrasoundManager::Instance();
    const Handle<Ultrasound::DrapedCloth> cloth = module->Object().FindInChildren<Ultrasound::DrapedCloth>();
    // The highest point of the cloth's mesh: below 0.05 while there is no skin to lie on, above
    // 0.15 once the cloth is draped over it.
    const auto height = [&] { return cloth->Object().Get<MeshRenderer>()->Mesh()->Extent().high.y; };
    EXPECT_LT(height(), 0.05f);
    Mend();
    EXPECT_TRUE(WaitUntil([&] { return height() > 0.15f; }));
    RunFor(1);
    const Transform& probe = module->Probe->Transform();
    // The probe's own z axis, turned into the scene.
    const Vector3 outward = probe.Rotation() * Vector3(0, 0, 1);
    const auto skin = Ultrasound::Skin::Near(probe.Position(), outward);
    ASSERT_TRUE(skin);
    // Measures along the outward direction alone. A skin point 0.01 further out and 0.05 to the
    // side counts as 0.01 and passes.
    EXPECT_LT(std::abs(glm::dot(skin->point - probe.Position(), outward)), 0.016f);
    EXPECT_FALSE(TakeErrors().empty());
}

TEST_F(WaivedContentTest, ActionsAndTissuesComeLater) {
    constexpr const char *Elbow = "A03Elbow", *Osteon = "MI01001000";
    // No address contains this text, so the content is complete and the module opens without
    // hindrance. The breaks follow later, one for each function.
    BreakOff("no such thing");
    LobbyManager::Instance()->OpenAnatomy();
    ASSERT_TRUE(WaitUntil([&] {
        const Handle<AnatomyModule> module = AnatomyModule::Instance();
        return module && module->_InitializationFinished && !LoadingUIManager::IsShown();
    }));
    const Handle<AnatomyModule> module = AnatomyModule::Instance();

    BreakOff("/S03"); // muscles and the movement of an arm
    module->FunctionsListener("Actions", true);
    RunFor(1);
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    actions->ActionsListener(Elbow);
    GoOnWithout();
    // The action was chosen but must not run without its content. After mending it starts without
    // being chosen again.
    EXPECT_EQ(actions->PlayedSeconds(), 0);
    Mend();
    EXPECT_TRUE(WaitUntil([&] { return actions->PlayedSeconds() > 0; }));

    // Starts over from the full content, so now the tissue alone is missing.
    BreakOff(Osteon);
    module->FunctionsListener("Microscopic", true);
    RunFor(1);
    const Handle<MicroscopicManager> tissues = MicroscopicManager::Instance();
    tissues->MicroListener(Osteon);
    GoOnWithout();
    EXPECT_TRUE(tissues->_SpawnedMicroscopicPartsObjects.IsEmpty());
    Mend();
    EXPECT_TRUE(WaitUntil([&] { return !tissues->_SpawnedMicroscopicPartsObjects.IsEmpty(); }));
    EXPECT_FALSE(TakeErrors().empty());
}

TEST_F(WaivedContentTest, WhatAStartWithoutAConnectionLacksComesWithIt) {
    // Static, so that the lambdas below can use the names without capturing them; with a capture
    // they couldn't become function pointers.
    static constexpr const char *Femur = "N01720190", *Osteon = "MI01001000";
    const struct {
        // Text in the address of what is missing; the two functions beside it ask for that thing
        // and tell whether it has come.
        std::string lacks;
        void (*show)();
        bool (*isThere)();
    } cases[] = {
        {"Models/S01/S0107/N01720190", [] {},
         [] { return AnatomyDataManager::Instance()->_SpawnedParts.contains(Femur); }},
        {"FeatureMaps/N01720190",
         [] {
             FeatureMappingManager::Instance()->SpawnFeatureMapsFromScene(
                 {{Femur, "", FeatureMapModes::Landmarks}});
         },
         [] { return FeatureMappingManager::Instance()->featureMapObjects().contains(Femur); }},
        {"Microscopic/MI01001000.glb",
         [] {
             AnatomyModule::Instance()->FunctionsListener("Microscopic", true);
             MicroscopicManager::Instance()->MicroListener(Osteon);
         },
         [] { return !MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.IsEmpty(); }},
    };
    // The service's interface answers with an error, so the session counts as without Internet.
    // The rule is part of SignIn and therefore outlasts Mend: the content must come although these
    // calls still fail.
    SignIn += R"(, "/api/": {"status": 500})";
    for (const auto& [lacks, show, isThere] : cases) {
        SCOPED_TRACE(lacks);
        BreakOff(lacks);
        // After BreakOff, so that the new start already finds the content missing.
        Restart();
        modules.clear();
        OpenLobby({.service = "", .trial = TrialFile().string()});
        ASSERT_FALSE(Session::Current().Internet);
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] {
            const Handle<AnatomyModule> module = AnatomyModule::Instance();
            return module && module->_InitializationFinished && !LoadingUIManager::IsShown();
        })) << "nobody waits for a connection";
        show();
        const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
        EXPECT_TRUE(WaitUntil([&] {
            return toast->Object().IsActive() &&
                   toast->Object().FindInChildren<Label>()->Text().starts_with("The connection is broken.");
        }));
        // Checked after the toast, when the attempt to get the content is known to have failed,
        // and before mending, when it may come at any moment.
        EXPECT_FALSE(isThere());
        Mend();
        EXPECT_TRUE(WaitUntil(isThere));
    }
    EXPECT_FALSE(TakeErrors().empty());
}
