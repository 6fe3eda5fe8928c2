#include "engine/Process.h"

#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fstream>
#include <optional>
#include <thread>

#include <fcntl.h>
#include <malloc.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Engine {

namespace {

constexpr int FirstUnusual = 3; // beyond standard input, output and errors

std::filesystem::path OwnFile() {
    std::error_code unknown; // then it is looked for in the current folder
    return std::filesystem::read_symlink("/proc/self/exe", unknown);
}

/// As programs are given them.
std::vector<char*> TextsOf(std::vector<std::string>& words) {
    std::vector<char*> texts;
    for (std::string& word : words)
        texts.push_back(word.data());
    texts.push_back(nullptr);
    return texts;
}

/// None at the end.
std::optional<std::string> ReadLine(int pipe) {
    std::string line;
    char letter = 0;
    while (::read(pipe, &letter, 1) == 1 && letter != '\n')
        line += letter;
    return letter == '\n' || !line.empty() ? std::optional(line) : std::nullopt;
}

struct Started {
    pid_t id = 0;
    int output = 0; // to be closed
};

enum class Life { Own, Ours }; // whether Ctrl+C ends it along with this program

Result<Started> Start(const std::filesystem::path& program, const std::vector<std::string>& arguments,
                      Life life) {
    int pipe[2];
    if (::pipe2(pipe, O_CLOEXEC) != 0)
        return Error("No pipe to " + program.string() + ": " + std::strerror(errno));

    std::vector<std::string> words = {program.string()};
    words.insert(words.end(), arguments.begin(), arguments.end());
    const std::vector<char*> texts = TextsOf(words);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&files, pipe[1], STDOUT_FILENO);
    if (life == Life::Ours)
        posix_spawn_file_actions_adddup2(&files, pipe[1], STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, FirstUnusual);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    if (life == Life::Own)
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    Started started{.output = pipe[0]};
    const int failure =
        ::posix_spawn(&started.id, program.c_str(), &files, &attributes, texts.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    ::close(pipe[1]);
    if (failure == 0)
        return started;
    ::close(pipe[0]);
    return Error(program.string() + " can't be started: " + std::strerror(failure));
}

/// The system keeps an ended process until somebody has asked for it.
void AskForEnd(pid_t process) {
    std::thread([process] { ::waitpid(process, nullptr, 0); }).detach();
}

} // namespace

std::filesystem::path FolderOfProgram() { return OwnFile().parent_path(); }

void KeepMemoryTogether() {
    mallopt(M_ARENA_MAX, int(ThreadsForWork())); // with fewer, they wait for each other
    mallopt(M_MMAP_THRESHOLD, 1 << 20);          // else it rises with what is freed
    mallopt(M_TRIM_THRESHOLD, 4 << 20);          // what goes back and is fetched anew costs time
}

unsigned ThreadsForWork() { return std::thread::hardware_concurrency(); }

double ThreadMilliseconds() {
    timespec taken{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &taken);
    return double(taken.tv_sec) * 1000 + double(taken.tv_nsec) / 1e6;
}

double MegabytesInUse() {
    std::ifstream file("/proc/self/statm");
    double all = 0, resident = 0;
    file >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE)) / (1024 * 1024);
}

void BeginAnew(std::vector<std::string> words) {
    std::vector<char*> texts = TextsOf(words);
    ::execv(OwnFile().c_str(), texts.data());
}

// Found like any command, but without a shell, so the address is nothing but an argument.
bool ShowPage(const std::string& address) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) // ours may be a script's
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
    std::vector<std::string> words = {"xdg-open", address};
    const std::vector<char*> texts = TextsOf(words);
    pid_t process = 0;
    const bool started = posix_spawnp(&process, texts[0], &files, nullptr, texts.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    if (started)
        AskForEnd(process);
    return started;
}

Result<std::string> StartProgram(const std::filesystem::path& program,
                                 const std::vector<std::string>& arguments) {
    const Result<Started> started = Start(program, arguments, Life::Own);
    if (!started)
        return Error(started.Why());
    const std::string line = ReadLine(started->output).value_or("");
    ::close(started->output);
    AskForEnd(started->id);
    if (line.empty())
        return Error(program.string() + " ended at once.");
    return line;
}

Result<> RunProgram(const std::filesystem::path& program, const std::vector<std::string>& arguments,
                    const std::function<void(const std::string&)>& onLine) {
    const Result<Started> started = Start(program, arguments, Life::Ours);
    if (!started)
        return Error(started.Why());
    while (const std::optional<std::string> line = ReadLine(started->output))
        onLine(*line);
    ::close(started->output);
    int status = 0;
    ::waitpid(started->id, &status, 0);
    const bool isGood = WIFEXITED(status) && WEXITSTATUS(status) == EXIT_SUCCESS;
    return isGood ? Result<>() : Error(program.string() + " has failed.");
}

} // namespace Engine
