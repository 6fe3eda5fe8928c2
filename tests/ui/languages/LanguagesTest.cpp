/*
 * Checks how translations are looked up, fetched, stored and kept from one start to the next. A
 * start runs the controller's coroutine to its end; a test may do this several times, and each
 * start builds on the files and settings that the last one left. Trials bend the service's answers
 * and have to be set before the start that should meet them. The results are read from the
 * translated texts, the player's registry and the names of the files on the device.
 */
#include "accounts/settings/PlayerRegistry.h"
#include "core/Session.h"
#include "core/content/LanguageFile.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/files/Settings.h"
#include "tests/ServiceTest.h"
#include "ui/languages/LanguagesController.h"

#include <set>

using namespace Languages;

namespace {

class LanguagesTest : public ServiceTest {
protected:
    /// As at the start of the program.
    void StartLanguages(bool online) {
        using Brantor::Scheduling::Coroutines::CoroutineInvoker;
        // A test may start the languages more than once, so the scheduler is added only the first
        // time.
        if (!CoroutineInvoker::Instance())
            Add<CoroutineInvoker>("Scheduler");
        // Set before the coroutine starts, so that it finds the right state from its first step.
        Brantor::Session::Current().Internet = online;
        const Engine::Running start = Scene().Routines().Start(Controller().InitializeFeature());
        ASSERT_TRUE(WaitUntil([&] { return start.HasEnded(); }));
    }
    /// Installs a language as the settings window does.
    void Install(Language& language) {
        // The callback sets the flag and the wait watches it, so that a test can go on as if the
        // installation were immediate.
        bool ended = false;
        Controller().AddLanguage(language, [&] { ended = true; });
        ASSERT_TRUE(WaitUntil([&] { return ended; }));
    }
    LanguagesController& Controller() { return *LanguagesController::Instance(); }
    // The index is the place in the list; one beyond its end throws.
    Language& At(int index) { return *LanguagesController::Languages().at(std::size_t(index)); }
    std::string FullScreen() { return Controller().ReturnTranslationofId("QX0030"); }
    /// The translation files on the device.
    std::set<std::string> Files() {
        std::set<std::string> names;
        // Looks at the folder itself and not below it. Names without their paths make the result
        // comparable with a plain set.
        for (const auto& entry : std::filesystem::directory_iterator(Folder())) {
            if (entry.path().extension() == ".xml")
                names.insert(entry.path().filename());
        }
        return names;
    }
};

using Names = std::set<std::string>;

std::string FileWith(std::vector<std::pair<std::string, std::string>> texts) {
    return ToLanguageFile({"Any", std::move(texts)});
}

/// Their texts and the questions of the quiz.
const Names EnglishAndLatin = {"English.xml", "L-E_0.xml", "L-E_1.xml", "Latin.xml"};

} // namespace

TEST_F(LanguagesTest, LooksATextUpInSeveralPlaces) {
    // The line joins name, version, address and one more value with stars. The number before it is
    // the language's index, which also names its file: 2 belongs to L-E_2.xml. Italian gets no
    // file here, so it has no table.
    Language english(0, "English*1*http://host/0*0"), french(2, "French*1*http://host/2*0"),
        removed(3, "Italian*1*http://host/3*0");
    ASSERT_TRUE(Engine::WriteFile(
        Folder() / "L-E_0.xml",
        FileWith({{"A", " Exit "}, {"B", "Help"}, {"C", "C_round"}, {"D", "E_x"}, {"E", "D_x"}})));
    // A text such as "B_see there" sends the search on to the id before the underscore. French has
    // no B, so F ends at the English "Help".
    ASSERT_TRUE(Engine::WriteFile(
        Folder() / "L-E_2.xml",
        FileWith({{"A", " Quitter\n"}, {"A", "Again"}, {"F", "B_see there"}, {"G", "H_x"}, {"C", "C_x"}})));
    ASSERT_TRUE(english.LoadStoredFile());
    ASSERT_TRUE(french.LoadStoredFile());

    const struct {
        const char *id, *inFrench, *inEnglish;
    } cases[] = {
        {"A", "Quitter", "Exit"}, // without blanks; of a repeated id the first holds
        {"B", "Help", "Help"},    // missing: English
        {"F", "Help", "F"},       // sent on to another id in English
        {"G", "H", "G"},          // sent on to an id that nobody has
        {"C", "C", "C"},          // sent on to itself
        {"D", "E_x", "D"},        // sent round
        {"Not an id", "Not an id", "Not an id"},
        {"", "", ""},
    };
    Controller()._DefaultLanguage = english;
    // Each id is asked for in French, with English behind it, and then in English alone. G shows
    // the difference: French sends it on to H, which neither table has, so H comes back; English
    // doesn't know G and returns G itself.
    for (const auto& [id, inFrench, inEnglish] : cases) {
        EXPECT_EQ(Controller().ReturnTranslationofId(id, french), inFrench) << id;
        EXPECT_EQ(Controller().ReturnDefaultTranslation(id), inEnglish) << id;
    }
    EXPECT_EQ(Controller().ReturnTranslationofId("A", removed), "Exit") << "no table";
    // With neither a table nor a default language there is nothing to fall back on, and the id
    // itself is the answer.
    Controller()._DefaultLanguage = nullptr;
    EXPECT_EQ(Controller().ReturnTranslationofId("A", removed), "A") << "no table at all";
}

TEST_F(LanguagesTest, SurvivesWhatTheServiceAnswers) {
    // Makes a trial that replaces the list of languages by three, with the same version for each.
    // English points to file 0 and the two others to file 1. The line ends are escaped twice, as
    // they have to reach the JSON as escapes and become real line ends only when it is read.
    const auto list = [](const std::string& second, int version) {
        std::string text;
        for (const std::string& name : {std::string("English"), second, std::string("French")})
            text += name + "*" + std::to_string(version) + "*{server}/files/languages/L-E_" +
                    (name == "English" ? "0" : "1") + ".xml*0\\r\\n";
        return "\"/files/Dorv2024/\": {\"reply\": \"" + text + "\"}";
    };
    // Newer than the list that the service has by itself.
    const struct {
        std::string what, trial;
        int version; // that English has afterwards
    } cases[] = {
        {"nothing wrong", list("Latin", 1002), 1002},
        {"an error", list("Latin", 1003) + ", \"/files/languages/\": {\"status\": 500}", 1002},
        {"a page to sign in at",
         list("Latin", 1003) + ", \"/files/languages/\": {\"reply\": \"<html>Hello</html>\"}", 1002},
        {"half a file", list("Latin", 1003) + ", \"/files/languages/\": {\"cut\": 1000}", 1002},
        {"a page instead of the list",
         "\"/files/Dorv2024/\": {\"reply\": \"<html>\\r\\nHello\\r\\n</html>\"}", 1002},
        {"a name that leads elsewhere", list("../x", 1004), 1004},
    };
    StartService();
    // A start with the service's own list comes first, so that each case meets a device that
    // already has its files.
    StartLanguages(true);
    // The cases build on each other. The first brings English to 1002; the next three announce
    // 1003 but spoil the file, and the fourth spoils the list, so 1002 has to stay. Storing 1003
    // without its file would make the old texts pass for new ones. The last case delivers 1004.
    for (const auto& [what, trial, version] : cases) {
        SetTrial("{" + trial + "}");
        StartLanguages(true);
        EXPECT_EQ(FullScreen(), "Full screen") << what;
        EXPECT_EQ(PlayerRegistry::GetLanguageVersion("0"), version) << what;
        // A failed download may neither remove a file nor leave another one behind.
        EXPECT_EQ(Files(), EnglishAndLatin) << what;
        EXPECT_TRUE(At(0).LoadStoredFile()) << what;
        // Joined to the folder, the name "../x" would put its file one level higher.
        EXPECT_FALSE(std::filesystem::exists(Folder().parent_path() / "x.xml")) << what;
    }
}

TEST_F(LanguagesTest, QuestionsThatDidNotComeAreFetchedAtTheNextStart) {
    StartService();
    SetTrial(R"({"/files/Assets/QuizLanguagesXml/": {"status": 500}})");
    StartLanguages(true);
    // The texts are installed even though the questions failed; only the two files of questions
    // are absent.
    EXPECT_EQ(Files(), (Names{"L-E_0.xml", "L-E_1.xml"}));
    SetTrial("{}");
    StartLanguages(true);
    // The texts are there already, yet this start still has to notice the absent questions and
    // fetch them.
    EXPECT_EQ(Files(), EnglishAndLatin);
}

TEST_F(LanguagesTest, WithoutANetworkTheBuiltInCopiesServe) {
    StartLanguages(false);
    EXPECT_EQ(LanguagesController::Languages().size(), 16u);
    EXPECT_EQ(FullScreen(), "Full screen");
    // Nothing has been chosen yet, so the secondary language is the default one, Latin.
    EXPECT_EQ(Controller().ReturnTranslationofId("S08", Controller()._SelectedSecondaryLanguage), "Cor");

    // A damaged file, an installed language without a file, and a choice beyond the list.
    ASSERT_TRUE(Engine::WriteFile(Folder() / "L-E_0.xml", "damaged"));
    // Language 14 is marked as installed though it has no file, and 99 lies beyond the 16 in the
    // list.
    PlayerRegistry::SetDownloadedLanguage("14");
    PlayerRegistry::SetDownloadedLanguage("99");
    PlayerRegistry::SetPrimaryLanguage(99);
    PlayerRegistry::SetSecondaryLanguage(99);
    StartLanguages(false);
    // The start has to put this right by itself: the built-in English replaces the damaged file,
    // the mark of 14 goes, and the two choices return to their defaults, 0 and 1.
    EXPECT_EQ(FullScreen(), "Full screen");
    EXPECT_FALSE(PlayerRegistry::HasDownloadedLanguage(14));
    EXPECT_EQ(PlayerRegistry::GetPrimaryLanguage(), 0);
    EXPECT_EQ(PlayerRegistry::GetSecondaryLanguage(), 1);
}

TEST_F(LanguagesTest, AChosenLanguageStaysUntilItIsRemoved) {
    StartService();
    StartLanguages(true);
    auto label = Add<Engine::Label>("Label");
    // The controller remembers the label with its id, so later changes of language reach it
    // without another call.
    Controller().Translate(*label, "QX0030");
    Install(At(14));
    Controller().SetPrimaryLanguage(At(14), true);
    EXPECT_EQ(label->Text(), "Πλήρης οθόνη");

    // Without a network Greek has to come from what the installation left on the device.
    StartLanguages(false);
    EXPECT_EQ(label->Text(), "Πλήρης οθόνη");
    int primaryChanges = 0, secondaryChanges = 0;
    // Greek is the primary language, so removing it leads back to English and calls the first
    // callback, once. The secondary language isn't touched, and its callback stays silent.
    Controller().RemoveLanguage(At(14), [&] { ++primaryChanges; }, [&] { ++secondaryChanges; });
    EXPECT_EQ(label->Text(), "Full screen");
    EXPECT_EQ(primaryChanges, 1);
    EXPECT_EQ(secondaryChanges, 0);
    EXPECT_EQ(PlayerRegistry::GetPrimaryLanguage(), 0);
    EXPECT_FALSE(PlayerRegistry::HasDownloadedLanguage(14));
    EXPECT_FALSE(runtime->Settings().Has("LanguageVersion_14"));
    EXPECT_EQ(Files(), EnglishAndLatin);

    // The controller still lists the label when it is destroyed. Translating again has to drop the
    // entry, and as it was the only one, the list ends up empty.
    label->Object().Destroy();
    Controller().TranslateAllTexts();
    EXPECT_TRUE(Controller()._TextsToTranslate.empty());
}
