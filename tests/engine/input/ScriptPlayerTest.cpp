/*
 * Plays scripts of input steps and compares the exit code, standard output and standard error to
 * the letter. Scripts in a file go through Play, which builds a runtime of its own and lets it run
 * to its end. The script "-" means standard input, which TypedInput swaps for a pipe; there the
 * test drives the player itself, frame by frame.
 */
#include "engine/input/ScriptPlayer.h"

#include "engine/Runtime.h"
#include "engine/files/Files.h"
#include "tests/SceneTest.h"

#include <unistd.h>

using namespace Engine;

namespace {

/// Standard input as a pipe that the test writes into.
class TypedInput {
public:
    // The former standard input is kept under a second descriptor, so that the destructor can put
    // it back for the tests that follow.
    TypedInput() : _before(dup(STDIN_FILENO)) {
        int ends[2];
        Require(pipe(ends) == 0, "There is a pipe");
        dup2(ends[0], STDIN_FILENO);
        // Descriptor 0 now refers to the read end as well, so this first descriptor for it is no
        // longer needed.
        close(ends[0]);
        _end = ends[1];
    }
    ~TypedInput() {
        Close();
        dup2(_before, STDIN_FILENO);
        close(_before);
    }
    void Write(std::string_view text) {
        Require(write(_end, text.data(), text.size()) == ssize_t(text.size()), "A pipe takes a line");
    }
    void Close() {
        // The exchange leaves -1 behind, so the destructor may call this again after a test has
        // closed the pipe. Closing the same number twice could hit a descriptor opened in between.
        if (_end >= 0)
            close(std::exchange(_end, -1));
    }

private:
    int _before, _end;
};

struct ScriptPlayerTest : SceneTest {
    /// What a script in a file makes the program say and return.
    struct Said {
        int exitCode;
        std::string output, errors;
    };
    Said Play(const std::string& script, std::function<void(Runtime&)> prepare = {}) {
        const std::filesystem::path file = Folder() / "script";
        EXPECT_TRUE(WriteFile(file, script));
        // The fixture's runtime goes before the played one is made, so the two don't exist side by
        // side. A second Play in the same test finds the pointer empty, which does no harm.
        runtime.reset();
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        Runtime played({.data = Folder(), .headless = true, .drawing = false, .script = file});
        if (prepare)
            prepare(played);
        const int exitCode = played.Run();
        // The texts are taken while the played runtime still exists, so whatever its destructor
        // might print isn't among them.
        return {exitCode, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
    }
};

} // namespace

TEST_F(ScriptPlayerTest, TheFirstFailureEndsTheRunWithOneLine) {
    const Said said = Play("# a remark\n\npart N1\n  frames 2\nclick Nowhere within 0\npart N2\n");
    EXPECT_EQ(said.exitCode, 1);
    EXPECT_EQ(said.output, "hidden\n");
    EXPECT_EQ(said.errors, "Line 5, click Nowhere within 0: Nowhere isn't there\n");
}

TEST_F(ScriptPlayerTest, AScriptThatEndsLeavesQuietly) {
    const Said said = Play("part N1\nquit\npart N2");
    EXPECT_EQ(said.exitCode, 0);
    EXPECT_EQ(said.output + said.errors, "hidden\n");
    EXPECT_EQ(Play("part N1").exitCode, 0);
}

/// Closes the program in the given frame.
struct Closes : Component {
    int frames = 0;
    void OnUpdate(float) override {
        // Counts down before it compares: 5 quits in the fifth update, while the default of 0 goes
        // straight to -1 and passes the mark.
        if (--frames == 0)
            Runtime::Current().Quit();
    }
};

TEST_F(ScriptPlayerTest, AProgramThatClosesUnderAScriptHasFailed) {
    const auto closeInFrame = [](int frame) {
        return [frame](Runtime& played) { played.Scene().Create("Closes").Add<Closes>().frames = frame; };
    };
    const Said during = Play("frames 10\n", closeInFrame(5));
    EXPECT_EQ(during.exitCode, 1);
    EXPECT_EQ(during.errors, "Line 1, frames 10: the program has ended\n");
    const Said between = Play("frames 3\n\npart N1\n", closeInFrame(4));
    EXPECT_EQ(between.exitCode, 1);
    EXPECT_EQ(between.errors, "Line 3, part N1: the program has ended\n");
    // What the last step closes may close.
    EXPECT_EQ(Play("key Escape", closeInFrame(3)).exitCode, 0);
}

TEST_F(ScriptPlayerTest, StandardInputIsAnsweredLineByLineWithoutWaitingForIt) {
    TypedInput typed;
    ScriptPlayer player(*runtime, "-");
    const auto answer = [&] {
        testing::internal::CaptureStdout();
        for (int frame = 0; frame < 10; ++frame) {
            player.Update();
            Frame();
        }
        return testing::internal::GetCapturedStdout();
    };
    EXPECT_EQ(answer(), "");
    // The remark gets no answer, and the failed click doesn't end the run as it does for a file.
    // The unfinished "part " stays unanswered until the rest of its line arrives.
    typed.Write("frames 1\n# nothing\nclick Nowhere within 0\npart ");
    EXPECT_EQ(answer(), "ok\nfailed Nowhere isn't there\n");
    typed.Write("N1\n");
    EXPECT_EQ(answer(), "ok hidden\n");
    EXPECT_FALSE(runtime->IsQuitting());
    // The end of the input, and not a failure before it, is what makes the runtime quit.
    typed.Close();
    EXPECT_EQ(answer(), "");
    EXPECT_TRUE(runtime->IsQuitting());
}
