/*
 * Starts a headless Chromium-like browser and exchanges messages with it over two pipes, each
 * message ending in a zero byte. A detached thread runs a Line, which locks a profile folder,
 * starts the browser and then loops over writing, waiting and reading. The BrowserProcess shares
 * that Line: it queues messages or sets isLeaving under the mutex, then wakes the thread. Its
 * destructor doesn't wait, so the callbacks can still be called afterwards, on the Line's thread.
 */
#include "engine/web/BrowserProcess.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/FileLock.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/eventfd.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Engine {

namespace {

using namespace std::chrono_literals;

constexpr const char* Names[] = {"chromium",         "google-chrome",  "google-chrome-stable",
                                 "chromium-browser", "microsoft-edge", "microsoft-edge-stable"};
constexpr int Hears = 3, Answers = 4; // where it expects the pipes

/// As a shell finds commands. Empty when there is none.
std::filesystem::path FindBrowser() {
    const char* folders = std::getenv("PATH");
    // Names go before folders: chromium in the last folder is preferred to google-chrome in the
    // first.
    for (const char* name : Names) {
        for (const std::string_view folder : Split(folders ? folders : "", ':')) {
            const std::filesystem::path file = std::filesystem::path(folder) / name;
            if (!folder.empty() && ::access(file.c_str(), X_OK) == 0)
                return file;
        }
    }
    return {};
}

/// Closed with its end.
class File {
public:
    explicit File(int file = -1) : _file(file) {}
    File(File&& other) noexcept : _file(std::exchange(other._file, -1)) {}
    // Swaps, so what this one held is closed when the other ends.
    File& operator=(File&& other) noexcept {
        std::swap(_file, other._file);
        return *this;
    }
    ~File() { Close(); }
    void Close() {
        if (_file >= 0)
            ::close(std::exchange(_file, -1));
    }
    int Number() const { return _file; }

private:
    int _file;
};

// Named from the pipe's view: bytes go in at `in`, the writing end, and come out at `out`, the
// reading end.
struct Pipe {
    File out, in;
};
/// Beyond the numbers under which the browser gets its ends.
std::optional<Pipe> MakePipe() {
    int ends[2];
    if (::pipe2(ends, O_CLOEXEC) != 0)
        return std::nullopt;
    // Closes the two original ends on return. The copies are numbered 5 or higher, so putting one
    // end at 3 or 4 in the browser can't overwrite the other, and dup2 gives it a new number
    // without the close-on-exec flag.
    const File first(ends[0]), second(ends[1]);
    return Pipe{File(::fcntl(ends[0], F_DUPFD_CLOEXEC, Answers + 1)),
                File(::fcntl(ends[1], F_DUPFD_CLOEXEC, Answers + 1))};
}

/// 0 when it can't be started.
pid_t StartBrowser(std::vector<std::string> words, int hears, int answers) {
    // Points into `words`, which is this function's own copy and outlasts the start.
    std::vector<char*> texts;
    for (std::string& word : words)
        texts.push_back(word.data());
    texts.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) // ours may be a script's
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_adddup2(&files, hears, Hears);
    posix_spawn_file_actions_adddup2(&files, answers, Answers);
    // Closes whatever else this program has open, including files without the close-on-exec flag.
    posix_spawn_file_actions_addclosefrom_np(&files, Answers + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // A new process inherits the signal mask, and Run has blocked SIGPIPE on this thread. The
    // browser gets an empty one instead.
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    // Ctrl+C is for this program, which ends it.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
    pid_t process = 0;
    if (::posix_spawn(&process, texts[0], &files, &attributes, texts.data(), environ) != 0)
        process = 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return process;
}

/// The system keeps an ended process until somebody has asked for it.
void AwaitEnd(pid_t process) {
    constexpr std::chrono::milliseconds Patience = 3s, Step = 20ms;
    // Asks every 20 ms for about 3 seconds and then kills the process. The last waitpid has no
    // WNOHANG, so nothing is left behind.
    for (auto waited = 0ms; ::waitpid(process, nullptr, WNOHANG) == 0; waited += Step) {
        if (waited >= Patience) {
            ::kill(process, SIGKILL);
            ::waitpid(process, nullptr, 0);
            return;
        }
        std::this_thread::sleep_for(Step);
    }
}

} // namespace

/// Lives as long as the thread, which nobody waits for.
struct BrowserProcess::Line {
    Line(std::filesystem::path profile, std::vector<std::string> options, Hearing hearing)
        : profile(std::move(profile)), options(std::move(options)), hearing(std::move(hearing)) {}

    void Run() {
        // With the signal blocked, a write to a browser that has ended fails with an error, which
        // Write turns into false.
        sigset_t broken; // it may end while it is written to
        sigemptyset(&broken);
        sigaddset(&broken, SIGPIPE);
        ::pthread_sigmask(SIG_BLOCK, &broken, nullptr);
        // Held until Run returns, so nobody else gets the profile while the browser still uses it.
        const std::optional<FileLock> place = TakeProfile();
        if (place)
            Talk();
        // Called on each way out, also when no profile was free or no browser started.
        hearing.onEnded();
        // Lets go of what the callbacks hold, as the BrowserProcess may keep this Line for much
        // longer.
        hearing = {};
    }

    /// Two browsers can't share one, and the last may still be leaving it.
    std::optional<FileLock> TakeProfile() {
        constexpr int Tries = 40, Places = 8;
        const std::filesystem::path first = profile;
        // 40 tries at 50 ms are about two seconds. After that other folders get one try each: for
        // "web" these are "web2" to "web8". The one that was free stays in `profile` for Talk.
        for (int attempt = 0; attempt < Tries && !IsLeaving(); ++attempt) {
            if (std::optional<FileLock> lock = Lock())
                return lock;
            std::this_thread::sleep_for(50ms);
        }
        for (int place = 2; place <= Places && !IsLeaving(); ++place) {
            profile = first.string() + std::to_string(place);
            if (std::optional<FileLock> lock = Lock())
                return lock;
        }
        return std::nullopt;
    }
    std::optional<FileLock> Lock() const {
        return FileLock::Try(profile.string() + ".lock", FileLock::Kind::Alone);
    }

    void Talk() {
        std::optional<Pipe> there = MakePipe(), back = MakePipe();
        std::vector<std::string> words = {FindBrowser().string(), "--headless=new", "--remote-debugging-pipe",
                                          "--user-data-dir=" + profile.string()};
        if (::geteuid() == 0)
            words.push_back("--no-sandbox"); // root can't have one
        words.insert(words.end(), options.begin(), options.end());
        const pid_t process = there && back && !words[0].empty()
                                  ? StartBrowser(words, there->out.Number(), back->in.Number())
                                  : 0;
        if (process == 0)
            return;
        // The browser has its own copies. If ours stayed open, reading would never come to an end
        // after it has gone.
        there->out.Close();
        back->in.Close();
        ::fcntl(there->in.Number(), F_SETFL, O_NONBLOCK);
        // The pipe to the browser doesn't block, so a full one can't keep this thread from
        // reading. Otherwise both sides could wait for each other.
        while (Write(there->in) && Await(there->in, back->out) && Read(back->out)) {
        }
        there->in.Close();
        back->out.Close();
        AwaitEnd(process);
    }

    /// False when there is nobody to write to, or nothing more to say.
    bool Write(const File& pipe) {
        const std::lock_guard lock(mutex);
        while (!out.empty()) {
            const std::string& message = out.front();
            const ssize_t count = ::write(pipe.Number(), message.data() + written, message.size() - written);
            // A full pipe isn't a failure: the rest of the message waits, with `written` marking
            // how far it got.
            if (count < 0)
                return errno == EAGAIN || errno == EINTR;
            written += std::size_t(count);
            if (written == message.size()) {
                out.pop_front();
                written = 0;
            }
        }
        // Reached only with an empty queue, so messages sent before the end still go out.
        return !isLeaving;
    }
    bool Await(const File& there, const File& back) {
        const bool hasMore = HasMore();
        // Room for writing is asked for only when something is queued, since an idle pipe would
        // end the wait at once. A message queued after HasMore isn't missed, because Wake leaves
        // its mark in `wake`.
        pollfd files[] = {{back.Number(), POLLIN, 0},
                          {wake.Number(), POLLIN, 0},
                          {there.Number(), short(hasMore ? POLLOUT : 0), 0}};
        constexpr int LongestLeave = 1000, ForEver = -1; // milliseconds
        // While leaving, a second without news ends the loop, so a browser that has stopped
        // reading can't hold it up.
        const int count = ::poll(files, 3, IsLeaving() ? LongestLeave : ForEver);
        if (count > 0 && files[1].revents) {
            std::uint64_t calls = 0;
            [[maybe_unused]] const ssize_t taken = ::read(wake.Number(), &calls, sizeof calls);
        }
        // Set for a closed pipe too, so that Read finds the end.
        hasNews = count > 0 && files[0].revents;
        return count > 0 || (count < 0 && errno == EINTR);
    }
    bool Read(const File& pipe) {
        if (!hasNews)
            return true;
        char piece[1 << 16];
        const ssize_t count = ::read(pipe.Number(), piece, sizeof piece);
        if (count <= 0)
            return count < 0 && errno == EINTR;
        // One read may bring several messages or part of one. After "ab\0c", "ab" is handed on and
        // "c" stays in `in` for the next read.
        for (std::string_view rest(piece, std::size_t(count)); !rest.empty();) {
            const std::size_t end = rest.find('\0');
            in += rest.substr(0, end);
            if (end == rest.npos)
                break;
            hearing.onMessage(std::exchange(in, {}));
            rest.remove_prefix(end + 1);
        }
        return true;
    }

    bool HasMore() {
        const std::lock_guard lock(mutex);
        return !out.empty();
    }
    bool IsLeaving() {
        const std::lock_guard lock(mutex);
        return isLeaving;
    }
    void Wake() {
        const std::uint64_t one = 1;
        [[maybe_unused]] const ssize_t told = ::write(wake.Number(), &one, sizeof one);
    }

    std::filesystem::path profile;
    const std::vector<std::string> options;
    Hearing hearing;
    // Counts the calls of Wake. Several before a read become one, which is enough, as the loop
    // looks at the whole queue.
    const File wake{::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)};
    std::string in;
    bool hasNews = false;

    // Guards the three fields below. `in` and `hasNews` need no lock, since only the Line's thread
    // uses them.
    std::mutex mutex;
    std::deque<std::string> out;
    std::size_t written = 0; // of the first
    bool isLeaving = false;
};

bool BrowserProcess::IsInstalled() { return !FindBrowser().empty(); }

BrowserProcess::BrowserProcess(std::filesystem::path profile, std::vector<std::string> options,
                               Hearing hearing)
    : _line(std::make_shared<Line>(std::move(profile), std::move(options), std::move(hearing))) {
    // The thread holds its own share of the Line, which therefore outlives this object if need be.
    std::thread([line = _line] { line->Run(); }).detach();
}

BrowserProcess::~BrowserProcess() {
    {
        const std::lock_guard lock(_line->mutex);
        // Set before Wake, so the thread finds it when it looks.
        _line->isLeaving = true;
    }
    _line->Wake();
}

void BrowserProcess::Send(std::string message) {
    {
        const std::lock_guard lock(_line->mutex);
        _line->out.push_back(std::move(message) + '\0');
    }
    _line->Wake();
}

} // namespace Engine
