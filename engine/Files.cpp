/*
 * Reads and writes whole files with POSIX calls, through a descriptor that closes itself. Failures
 * come back as errors made from `errno`, so it has to be taken before another call changes it.
 * Writing goes to a new file beside the target, which replaces the target only once its content is
 * flushed and closed.
 */
#include "engine/Files.h"

#include "engine/Cipher.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

namespace Engine {

namespace {

class OpenFile {
public:
    OpenFile(const std::filesystem::path& file, int flags, mode_t mode = 0)
        : _file(::open(file.c_str(), flags | O_CLOEXEC, mode)) {}
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    explicit operator bool() const { return _file >= 0; }
    // The descriptor is given up before the result is known, so the destructor doesn't close it a
    // second time.
    bool Close() { return _file < 0 || ::close(std::exchange(_file, -1)) == 0; }

    bool Append(std::string_view content) {
        while (!content.empty()) {
            const ssize_t written = ::write(_file, content.data(), content.size());
            if (written < 0 && errno != EINTR)
                return false;
            // An interrupted call gives -1, which counts as 0 bytes here, and the loop tries
            // again.
            content.remove_prefix(std::size_t(std::max<ssize_t>(written, 0)));
        }
        return true;
    }
    bool Flush() { return ::fsync(_file) == 0; }

    /// Fewer bytes than asked for mean the end of the file; a negative number a failure.
    ssize_t Read(char* to, std::size_t count) {
        std::size_t read = 0;
        while (read < count) {
            const ssize_t more = ::read(_file, to + read, count - read);
            if (more < 0 && errno != EINTR)
                return more;
            if (more == 0)
                break;
            read += std::size_t(std::max<ssize_t>(more, 0));
        }
        return ssize_t(read);
    }

private:
    int _file;
};

Error Failure(const std::filesystem::path& file, std::string_view what, int reason) {
    return Error(file.string() + " " + std::string(what) + ": " + std::strerror(reason));
}

} // namespace

Result<std::string> ReadFile(const std::filesystem::path& file) {
    OpenFile source(file, O_RDONLY);
    if (!source)
        return Failure(file, "can't be opened", errno);

    std::error_code unknown; // a device or pipe has no size
    const auto size = std::filesystem::file_size(file, unknown);
    // A file of 10 bytes gets room for 11: reading only 10 shows the end, and the loop below is
    // skipped. Without a size, 0 of 0 bytes are read, which enters the loop.
    std::string content(unknown ? 0 : size + 1, '\0'); // one more, to see the end in the same go
    ssize_t read = source.Read(content.data(), content.size());
    // What was appended meanwhile, or files that don't tell their size.
    while (read >= 0 && std::size_t(read) == content.size()) {
        constexpr std::size_t step = 16384;
        content.resize(content.size() + step);
        const ssize_t more = source.Read(content.data() + read, step);
        read = more < 0 ? more : read + more;
    }
    if (read < 0)
        return Failure(file, "can't be read", errno);
    content.resize(std::size_t(read));
    return content;
}

Result<> WriteFile(const std::filesystem::path& file, std::string_view content, Readers readers) {
    std::error_code exists; // opening the file tells what is wrong
    if (file.has_parent_path())
        std::filesystem::create_directories(file.parent_path(), exists);

    std::filesystem::path fresh = file;
    // Random, so that two writers don't meet; `O_EXCL` below fails rather than take a file that
    // exists.
    fresh += "." + ToHex(RandomBytes(6)) + ".new";
    OpenFile target(fresh, O_WRONLY | O_CREAT | O_EXCL, readers == Readers::Owner ? 0600 : 0666);
    if (!target)
        return Failure(file, "can't be written", errno);
    // Flushed before the rename, or a crash could leave the name with incomplete content.
    if (!target.Append(content) || !target.Flush() || !target.Close() ||
        ::rename(fresh.c_str(), file.c_str()) != 0) {
        // `unlink` may change `errno`.
        const int reason = errno;
        ::unlink(fresh.c_str());
        return Failure(file, "can't be written", reason);
    }
    return {};
}

} // namespace Engine
