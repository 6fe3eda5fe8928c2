/*
 * Runs the built program as a process of its own, gives it a script of clicks and keys, and judges
 * it by its exit status and by what it leaves in files. A test owns a temporary folder that holds
 * script, data and output. Playing a second script in the same folder starts the program again on
 * the data of the first, which is how the tests check what is kept from one day to the next.
 */
#include "engine/files/Files.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"
#include "tests/dicom/MadeSlice.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

using namespace Engine;

namespace {

/// Runs the built program without a window until its script has ended; returns its exit code.
int Play(const std::filesystem::path& folder, const std::string& script, const std::string& options = "") {
    EXPECT_TRUE(WriteFile(folder / "script", script));
    // The data folder survives from call to call, while script, output and errors are overwritten.
    // The errors therefore belong to the latest run.
    const std::string command = (ProgramFolder() / "vitrane").string() + " --headless --data " +
                                (folder / "data").string() + " --play " + (folder / "script").string() + " " +
                                options + " >" + (folder / "out").string() + " 2>" +
                                (folder / "errors").string();
    return std::system(command.c_str());
}

// A file that can't be read gives an empty text, so this can be used in a failure message without
// a check.
std::string Text(const std::filesystem::path& file) {
    const Result<std::string> content = ReadFile(file);
    return content ? *content : "";
}

// Ends with a line break, so that the next step can be appended directly.
const std::string FirstSignIn = R"(
click "Email"
type mia@example.org
key Tab
type secret
key Enter
click "Ok"
click "Sign in"
)";

} // namespace

TEST(Program, TellsTheServiceWhatWasUsed) {
    const TemporaryFolder folder;
    ASSERT_TRUE(WriteFile(folder.Path() / "trial.json", "{}"));
    const std::string service = "--trial " + (folder.Path() / "trial.json").string();
    const std::string signIn = "click \"Email\"\ntype user@example.org\nkey Tab\ntype secret\nkey Enter\n"
                               "click \"Ok\"\nclick \"Sign in\"\n";
    const std::string enterAndLeave = "click \"Anatomy\"\nclick \"Exit\"\nclick \"Yes\"\n";
    // Two visits to the same module are expected as one entry with 2 uses. Waiting for "Quiz"
    // makes sure that the lobby is back before the program quits.
    ASSERT_EQ(Play(folder.Path(), signIn + enterAndLeave + enterAndLeave + "wait \"Quiz\"\nquit\n", service),
              0)
        << Text(folder.Path() / "errors");
    EXPECT_NE(
        Text(folder.Path() / "trial.json.requests")
            .find(R"({\"data\":[{\"app_name\":\"windows\",\"functionality\":\"Anatomy\",\"uses\":2}]})"),
        std::string::npos)
        << Text(folder.Path() / "trial.json.requests");
}

TEST(Program, BeginsAnewAfterARepair) {
    const TemporaryFolder folder;
    ASSERT_EQ(Play(folder.Path(), "wait \"Sign in\"\nkey ctrl+F5\nclick \"Yes\"\n"), 0);
    const std::string log = Text(folder.Path() / "errors"), banner = "App Version";
    // The first and the last place differ only if the banner was written at least twice, once for
    // each start. With one banner, or none, they are equal and the test fails.
    EXPECT_NE(log.find(banner), log.rfind(banner)) << log;
}

TEST(Program, LeadsANewUserThroughEverythingAndKeepsWhatWasChosen) {
    const TemporaryFolder folder;
    // The password holds characters with a meaning of their own in web addresses, a space and a
    // letter outside ASCII, so it also shows that they get through signing in. The day ends with
    // Greek as the primary language.
    const std::string firstDay = R"(
click "Email"
type eleni@example.org
key Tab
type p&+# ä
key Enter
click "Ok"
click "Sign in"
click "DICOM"
click "Yes"
click "Exit"
click "Yes"
click "Ultrasound"
wait I0092 within 120
click I0092
click "Yes"
click "Quiz"
click "Main Menu"
hover Russian/Installed
wheel -20
sleep 0.5
click Greek/Installed
sleep 1
click Greek/Primary
click SettingsWindow/Header/I0120
wait "Κουίζ"
quit
)";
    ASSERT_EQ(Play(folder.Path(), firstDay), 0) << Text(folder.Path() / "errors");
    // Types neither address nor password and looks for Greek texts, so it gets through only if the
    // account and the language were kept.
    const std::string nextDay =
        "wait \"Ακύρωση\"\nclick \"Ανατομία\"\nwait \"Ρυθμίσεις\"\nquit\n"; // signed in by itself
    ASSERT_EQ(Play(folder.Path(), nextDay), 0) << Text(folder.Path() / "errors");
}

TEST(Program, TeachesAFirstLesson) {
    const TemporaryFolder folder;
    // The click at 601,417 goes by place and not by name. It meets the femur only as long as the
    // window's size and the opening view stay as they are; the wait for the name shows that it
    // did. Hide, fade and isolate are clicked twice in a row, and after the reset the name must be
    // gone.
    const std::string lesson = FirstSignIn + R"(click "Anatomy"
click "Muscular"
click "Muscular"
click 601,417
wait "Femur dextrum"
click "Definition"
click "Hide"
click "Hide"
click "Fade others"
click "Fade others"
click "Isolate"
click "Isolate"
click "Reset"
gone "Femur dextrum"
click "Exit"
click "Yes"
wait "Quiz"
quit
)";
    ASSERT_EQ(Play(folder.Path(), lesson), 0) << Text(folder.Path() / "errors");
}

TEST(Program, FindsAPartByThreeLettersInAnyLanguage) {
    const TemporaryFolder folder;
    // Opens the menu, makes the language the primary one and clicks the menu's button again. A
    // language that isn't installed needs a click on Installed before, as German does below.
    const auto choose = [](const std::string& language) {
        return "click Menu/I0065\nclick " + language + "/Primary\nclick Menu/I0065\n";
    };
    // Ctrl+a selects what the search before has left, so that typing replaces it. The part's tools
    // are closed at the end and must be gone; otherwise the next search could take them for its
    // own.
    const auto find = [](const std::string& letters, const std::string& name) {
        return "click Search/InputField\nkey ctrl+a\ntype " + letters + "\nclick \"" + name +
               "\"\nwait PartTools/I0120\nclick PartTools/I0120\ngone PartTools/I0120\n";
    };
    // The letters may be in capitals, and may stand inside a word: "elk" is found in the middle of
    // "Oberschenkelknochen".
    const std::string script = FirstSignIn + "click \"Anatomy\"\n" + find("fem", "Right femur") +
                               choose("Latin") + find("FEM", "Femur dextrum") +
                               "click Menu/I0065\nclick German/Installed\nsleep 1\nclick Menu/I0065\n" +
                               choose("German") + find("elk", "Rechter Oberschenkelknochen") + "quit\n";
    ASSERT_EQ(Play(folder.Path(), script), 0) << Text(folder.Path() / "errors");
}

TEST(Program, ShowsAFirstScanAndKeepsIt) {
    const TemporaryFolder folder;
    constexpr int Side = 32, Slices = 24;
    for (int z = 0; z < Slices; ++z) {
        // Slices lie 6 apart, as do pixels in both directions, so a distance counted in steps is
        // the same along the three axes and the ball is round.
        MadeSlice slice{.position = "0\\0\\" + std::to_string(z * 6),
                        .spacing = "6\\6",
                        .number = z,
                        .columns = Side,
                        .rows = Side};
        std::vector<std::int16_t> values;
        for (int y = 0; y < Side; ++y) { // a ball of bone in one of skin
            for (int x = 0; x < Side; ++x) {
                const float way = glm::length(glm::vec3(x, y, z) - glm::vec3(Side, Side, Slices) / 2.0f);
                // Counted from the middle at 16,16,12: the middle itself gets 900, a pixel 8 steps
                // away gets 40, and one exactly 10 away already gets -1000.
                values.push_back(way < 6 ? 900 : way < 10 ? 40 : -1000);
            }
        }
        slice.SetPixels(values);
        ASSERT_TRUE(WriteFile(folder.Path() / "Ball" / (std::to_string(z) + ".dcm"), slice.Bytes()));
    }
    // Imports the folder by its typed path, then changes the view and saves the colours under a
    // name. The drags go by window coordinates and so depend on the layout.
    const std::string firstDay = FirstSignIn + R"(click "DICOM"
click "Yes"
click "Library"
click Library/Import
click FileBrowser/Path/InputField
key ctrl+a
type )" + (folder.Path() / "Ball").string() +
                                 R"(
key Enter
wait "0.dcm"
click FileBrowser/Buttons/Submit
gone "DICOM Library"
click "Views"
click Viewport/I0089
click "Rendering"
drag 1021,406 to 1100,406
wait "438"
click "Slicing"
drag 421,212 to 320,212
click "Colorize"
drag 1033,224 to 1033,270
click "Save"
type Skin v2
click "OK"
wait "Skin v2"
click "Exit"
click "Yes"
wait "Quiz"
quit
)";
    ASSERT_EQ(Play(folder.Path(), firstDay), 0) << Text(folder.Path() / "errors");
    // Imports nothing and saves nothing: both the scan "Ball" and the colours "Skin v2" have to be
    // there from the first run. The wheel scrolls the list before the saved entry is clicked.
    const std::string nextDay = R"(
click "DICOM"
click "Yes"
click "Library"
click "Ball"
gone "DICOM Library"
click "Colorize"
hover "Bone"
wheel -20
sleep 0.5
click "Skin v2"
quit
)";
    ASSERT_EQ(Play(folder.Path(), nextDay), 0) << Text(folder.Path() / "errors");
}
