#include "benchmarks/Measure.h"

#include "engine/Process.h"
#include "engine/files/Files.h"

#include <cstdlib>

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using namespace Engine;

/// Programs that are started inherit where errors go, and a measurement's list has no place for them.
class QuietErrors {
public:
    QuietErrors() : _errors(dup(STDERR_FILENO)) {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    ~QuietErrors() {
        dup2(_errors, STDERR_FILENO);
        close(_errors);
    }

private:
    int _errors;
};

void StartAndEnd(const std::string& program, const std::vector<std::string>& arguments) {
    const Result<std::string> line = StartProgram(FolderOfProgram() / program, arguments);
    Require(bool(line), line ? "" : line.Why());
}

const Measurements measurements([] {
    setenv("SDL_VIDEODRIVER", "offscreen", 1); // for the bare one
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vitrane-bench";
    const std::filesystem::path script = folder / "first-picture.txt";
    Require(bool(WriteFile(script, "frames 1\nstats\nquit\n")),
            "The script of the measurement can be written");
    const std::vector<std::string> arguments{"--headless",    "--service", "none", "--data",
                                             folder / "data", "--play",    script};
    const auto rest = [] { // what still closes would slow down the next one
        while (wait(nullptr) > 0) {
        }
    };
    const QuietErrors quiet;
    Compare(
        "start: first picture against a bare window", 1.6, rest, [] { StartAndEnd("vitrane-bare", {}); },
        [&] { StartAndEnd("vitrane", arguments); });
    std::filesystem::remove_all(folder);
});

} // namespace
