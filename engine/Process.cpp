#include "engine/Process.h"

#include <cstring>

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

namespace Engine {

namespace {

constexpr int FirstUnusual = 3; // beyond standard input, output and errors

std::string ReadLine(int pipe) {
    std::string line;
    char letter = 0;
    while (::read(pipe, &letter, 1) == 1 && letter != '\n')
        line += letter;
    return letter == '\n' ? line : std::string();
}

} // namespace

std::filesystem::path FolderOfProgram() {
    std::error_code unknown; // then the program is looked for in the current folder
    return std::filesystem::read_symlink("/proc/self/exe", unknown).parent_path();
}

Result<std::string> StartProgram(const std::filesystem::path& program,
                                 const std::vector<std::string>& arguments) {
    int pipe[2];
    if (::pipe2(pipe, O_CLOEXEC) != 0)
        return Error("No pipe to " + program.string() + ": " + std::strerror(errno));

    std::vector<char*> texts = {const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments)
        texts.push_back(const_cast<char*>(argument.c_str()));
    texts.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&files, pipe[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, FirstUnusual);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID); // Ctrl+C is for this program alone
    pid_t id = 0;
    const int failure = ::posix_spawn(&id, program.c_str(), &files, &attributes, texts.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    ::close(pipe[1]);

    const std::string line = failure ? std::string() : ReadLine(pipe[0]);
    ::close(pipe[0]);
    if (failure)
        return Error(program.string() + " can't be started: " + std::strerror(failure));
    if (line.empty())
        return Error(program.string() + " ended at once.");
    return line;
}

} // namespace Engine
