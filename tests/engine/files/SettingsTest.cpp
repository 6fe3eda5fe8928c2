/*
 * Stores values under keys in a JSON file and reads them back through a second object, so that the
 * file and not the memory is tested. Values reach the disk by Save, by Update as time passes, or
 * when the object goes. The tests also let two objects share a file, start from damaged files and
 * fill the disk.
 */
#include "engine/files/Settings.h"

#include "engine/Log.h"
#include "engine/files/Files.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <clocale>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

TEST(Settings, KeepTheirValuesAndKinds) {
    const TemporaryFolder folder;
    const auto file = folder / "settings.json";
    {
        // The block ends without a call of Save, so the destructor has to write the file before it
        // is read below.
        Settings settings(file);
        settings.Set("text", "ä \"quoted\"\n");
        // The smallest int; written as one literal it wouldn't fit into an int.
        settings.Set("number", -2147483647 - 1);
        // A decimal without a fraction must not come back as a whole number.
        settings.Set("whole", 2.0f);
        settings.Set("tenth", 0.1f);
        settings.Set("gone", "x");
        settings.Remove("gone");
    }
    EXPECT_EQ(std::filesystem::status(file).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    Settings settings(file);
    EXPECT_EQ(settings.Text("text"), "ä \"quoted\"\n");
    EXPECT_EQ(settings.Number("number"), -2147483647 - 1);
    EXPECT_EQ(settings.Decimal("whole"), 2.0f);
    EXPECT_EQ(settings.Decimal("tenth"), 0.1f);
    EXPECT_EQ(settings.Number("whole"), std::nullopt) << "each key has one kind";
    EXPECT_FALSE(settings.Has("gone"));
}

TEST(Settings, SurviveAKilledProgram) {
    const TemporaryFolder folder;
    const auto file = folder / "settings.json";
    const pid_t program = ::fork();
    if (program == 0) {
        Settings settings(file);
        settings.Set("language", 3);
        for (int frame = 0; frame < 60; ++frame) {
            // Nothing but Update can save here, and it must do so before the time it is given
            // reaches 59 / 60 of a second.
            settings.Update(frame / 60.0);
            std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
        ::_exit(0); // as if killed: no destructor runs
    }
    ::waitpid(program, nullptr, 0);
    EXPECT_EQ(Settings(file).Number("language"), 3);
}

TEST(Settings, OfTwoProgramsLoseNothing) {
    const TemporaryFolder folder;
    const auto file = folder / "settings.json";
    // Both read the file before either writes, so neither knows the other's keys.
    Settings first(file), second(file);
    first.Set("first", 1);
    first.Set("both", "first");
    first.Save();
    second.Set("second", 2);
    second.Set("both", "second");
    second.Save();
    first.Set("later", 3);
    // Only what changed since the last save may be written: "both" wasn't touched again here, so
    // the value of the second program stays.
    first.Save();
    for (const char* key : {"first", "second", "both", "later"})
        EXPECT_TRUE(first.Has(key)) << key;
    EXPECT_EQ(first.Text("both"), "second");

    // This also has to remove the keys that came from the other program.
    first.RemoveAll();
    first.Set("fresh", 1);
    first.Save();
    Settings third(file);
    EXPECT_TRUE(third.Has("fresh"));
    EXPECT_FALSE(third.Has("second"));
}

TEST(Settings, PutADamagedFileAside) {
    const TemporaryFolder folder;
    const auto file = folder / "settings.json";
    // Empty, cut off, JSON but not an object, and not UTF-8.
    for (const char* damaged : {"", "{\"a\": 1", "[1]", "\xff\xfe"}) {
        ASSERT_TRUE(WriteFile(file, damaged));
        std::vector<std::string> errors;
        // Set before the object is made, because its constructor reads the file and reports the
        // damage. The sink refers to a local list and must be taken away before that ends.
        Log::SetSink([&](Log::Level, const std::string& text) { errors.push_back(text); });
        Settings settings(file);
        Log::SetSink({});
        EXPECT_EQ(errors.size(), 1u) << damaged;
        EXPECT_EQ(*ReadFile(file.string() + ".damaged"), damaged);
        EXPECT_EQ(settings.Damaged(), file.string() + ".damaged");

        settings.Set("a", 2);
        settings.Save();
        EXPECT_EQ(Settings(file).Number("a"), 2);
        // The good file now in place must not be put aside as well.
        EXPECT_FALSE(Settings(file).Damaged());
    }
}

TEST(Settings, AreSavedWhenAFullDiskHasRoomAgain) {
    const FullDisk disk(64);
    if (!disk)
        GTEST_SKIP() << "Only root can mount a disk";
    disk.Fill();
    Log::SetSink([](Log::Level, const std::string&) {});
    Settings settings(disk / "settings.json");
    settings.Set("a", 2);
    EXPECT_FALSE(settings.Save());
    Log::SetSink({});
    EXPECT_EQ(settings.WhyNotSaved(), NoRoom);
    disk.MakeRoom();
    // Time is just a number handed to Update, so the next attempt comes without real waiting.
    for (double time = 0; !settings.WhyNotSaved().empty(); time += 1)
        settings.Update(time);
    EXPECT_EQ(Settings(disk / "settings.json").Number("a"), 2);
}
