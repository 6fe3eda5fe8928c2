/*
 * Checks the sizes a screen takes on and which addresses it hands to the system's browser. The
 * second test puts a script of its own first in PATH, lets OpenAddress start it and reads from a
 * file what arrived. PATH belongs to the whole process, so it is put back at the end.
 */
#include "engine/Screen.h"

#include "engine/files/Files.h"
#include "tests/SceneTest.h"

#include <chrono>
#include <cstdlib>
#include <thread>

using namespace Engine;

class ScreenTest : public SceneTest {};

TEST_F(ScreenTest, LeavesFullScreenWithTheGivenSize) {
    Screen screen({1280, 720}, 96);
    int resized = 0;
    screen.OnResized.Add([&] { ++resized; });
    screen.SetResolution({1000, 600}, false);
    EXPECT_EQ(screen.Size(), Vector2(1000, 600));
    screen.SetResolution(screen.DisplaySize(), true);
    EXPECT_TRUE(screen.IsFullScreen());
    EXPECT_EQ(screen.Size(), Vector2(1280, 720));
    screen.SetResolution({1000, 600}, false);
    EXPECT_FALSE(screen.IsFullScreen());
    EXPECT_EQ(screen.Size(), Vector2(1000, 600));
    // One call for each of the three changes of size.
    EXPECT_EQ(resized, 3);
}

TEST_F(ScreenTest, OpensOnlyWebAddressesAndNeverAShell) {
    // Stands in for the system's starter of browsers and notes what it was given.
    const std::filesystem::path notes = Folder() / "opened";
    // Notes the number of arguments too, so an address split in two would show. As it appends, a
    // refused address that was started after all would leave a line of its own and spoil the
    // comparison below.
    ASSERT_TRUE(WriteFile(Folder() / "xdg-open", "#!/bin/sh\necho \"$#:$1\" >>'" + notes.string() + "'\n"));
    std::filesystem::permissions(Folder() / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (Folder().string() + ":" + path).c_str(), 1);

    Screen& screen = runtime->Screen();
    for (const char* refused :
         {"", "https://", "file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "-x http://a.org",
          "http:/a.org", "ftp://a.org", "https://a.org/ b", "https://a.org/\nb", "example.org//http://"})
        EXPECT_FALSE(screen.OpenAddress(refused)) << refused;
    // The scheme may be in capitals, and signs that mean something to a shell must arrive
    // unchanged.
    const std::string address = "HTTPS://a.org/?q=1&b=$(touch%20x);echo`id`'\"";
    EXPECT_TRUE(screen.OpenAddress(address));
    Result<std::string> noted = ReadFile(notes);
    // The script runs in a process of its own, so its note may come late: wait up to 500 times 10
    // ms, 5 seconds.
    for (int i = 0; i < 500 && (!noted || noted->empty()); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        noted = ReadFile(notes);
    }
    ASSERT_TRUE(noted) << noted.Why();
    EXPECT_EQ(*noted, "1:" + address + "\n");

    setenv("PATH", "/nowhere", 1);
    // A good address still fails when no starter is found.
    EXPECT_FALSE(screen.OpenAddress("http://a.org"));
    setenv("PATH", path.c_str(), 1);
}
