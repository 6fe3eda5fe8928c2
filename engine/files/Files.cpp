/*
 * Reads whole files, and replaces them so that a reader meets the old content or the new one. New
 * content goes into a sibling file with random digits in its name, which its writer keeps locked
 * while it is open; a rename then puts it in place. The ending of a name tells what may become of
 * a leftover, and the lock tells whether its writer still lives. Files that change together are
 * first written down in a list, from which another program can complete the renames. The order for
 * a caller is to append or write, flush, then move.
 */
#include "engine/files/Files.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/FileLock.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine {

namespace {

// RemoveUnfinishedFiles deletes the first kind once it is unlocked; the second kind waits for
// TakeRemains.
constexpr std::string_view Unfinished = ".new", Staying = ".begun";
constexpr std::size_t RandomDigits = 12;           // before it
constexpr std::string_view Together = ".together"; // behind such digits: a list of files that change together
constexpr char Separator = '/';                    // in such a list, since no name has it

class OpenFile {
public:
    explicit OpenFile(const std::filesystem::path& file)
        : _file(::open(file.c_str(), O_RDONLY | O_CLOEXEC)) {}
    ~OpenFile() {
        if (_file >= 0)
            ::close(_file);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    explicit operator bool() const { return _file >= 0; }

    /// Fewer bytes than asked for mean the end of the file; a negative number a failure.
    ssize_t Read(char* to, std::size_t count) {
        std::size_t read = 0;
        while (read < count) {
            const ssize_t more = ::read(_file, to + read, count - read);
            // An interrupted read returns -1 too, but counts as 0 bytes below and is tried again.
            if (more < 0 && errno != EINTR)
                return more;
            if (more == 0)
                break;
            read += std::size_t(std::max<ssize_t>(more, 0));
        }
        return ssize_t(read);
    }
    // When the answer is no, this object has the lock itself until it is destroyed, so a caller
    // can move or delete the file under it.
    bool IsBeingWritten() const { return Engine::IsBeingWritten(_file); }

private:
    int _file;
};

Error FailureOf(const std::filesystem::path& file, std::string_view what, int reason) {
    return Error(file.string() + " " + std::string(what) + ": " + std::strerror(reason));
}

// "a.0123456789ab.new" has 18 characters: the digits begin at 18 - 4 - 12 = 2, and the dot before
// them is at 1. The check of the size keeps that last index from falling below 0.
bool IsNameOfUnfinished(std::string_view name, std::string_view ending = Unfinished) {
    if (!name.ends_with(ending) || name.size() <= RandomDigits + ending.size())
        return false;
    const std::string_view random = name.substr(name.size() - ending.size() - RandomDigits, RandomDigits);
    return random.find_first_not_of("0123456789abcdef") == random.npos &&
           name[name.size() - ending.size() - RandomDigits - 1] == '.';
}

/// Another program may have been faster, and have moved or removed it.
bool IsStill(const std::filesystem::path& path, int file) {
    // Inode and device together identify a file, so a new file under the same name isn't mistaken
    // for the one held open.
    struct stat there{}, held{};
    return ::stat(path.c_str(), &there) == 0 && ::fstat(file, &held) == 0 && there.st_ino == held.st_ino &&
           there.st_dev == held.st_dev;
}

// Can run again after being cut short: lines whose new file has already been moved are skipped,
// and the list goes last.
void FinishReplacement(const std::filesystem::path& listFile) {
    const Result<std::string> list = ReadFile(listFile);
    if (!list) // another program was faster
        return;
    std::error_code gone; // by the same
    std::filesystem::path unwanted;
    for (const std::string_view line : Lines(*list)) {
        // A line holds the new file's name, the separator and the final name. The first line that
        // MoveTogether writes has nothing before the separator and names the file to drop; with
        // none to drop, both sides are empty and the line is skipped.
        const auto [fresh, name] = SplitOnce(line, Separator);
        // Only plain names pass, so a list can't reach beyond its own folder.
        if (name.empty() || name == ".." || name.find(Separator) != name.npos)
            continue;
        if (fresh.empty()) {
            unwanted = listFile.parent_path() / name;
            continue;
        }
        const std::filesystem::path left = listFile.parent_path() / fresh;
        const OpenFile file(left);
        // The list stays too, since the living program goes on to use and remove it.
        if (file && file.IsBeingWritten()) // its program lives
            return;
        if (!file || !IsNameOfUnfinished(fresh))
            continue;
        // The old file goes only once a new one is found that still has to be moved.
        if (!unwanted.empty())
            std::filesystem::remove(unwanted, gone);
        std::filesystem::rename(left, listFile.parent_path() / name, gone);
    }
    std::filesystem::remove(listFile, gone);
}

} // namespace

Result<std::string> ReadFile(const std::filesystem::path& file) {
    OpenFile source(file);
    if (!source)
        return FailureOf(file, "can't be opened", errno);

    std::error_code unknown; // a device or pipe has no size
    const auto size = std::filesystem::file_size(file, unknown);
    // For a file of 100 bytes 101 are asked for; getting just 100 shows the end, and the loop
    // below is not entered. Without a size, 0 of 0 bytes enters it at once.
    std::string content(unknown ? 0 : size + 1, '\0'); // one more, to see the end in the same go
    ssize_t read = source.Read(content.data(), content.size());
    // What was appended meanwhile, or files that don't tell their size.
    while (read >= 0 && std::size_t(read) == content.size()) {
        constexpr std::size_t step = 16384;
        content.resize(content.size() + step);
        const ssize_t more = source.Read(content.data() + read, step);
        // Read comes back short only at the end of the file, so a step that isn't filled ends the
        // loop.
        read = more < 0 ? more : read + more;
    }
    if (read < 0)
        return FailureOf(file, "can't be read", errno);
    content.resize(std::size_t(read));
    return content;
}

Result<> WriteFile(const std::filesystem::path& file, std::string_view content, Readers readers) {
    // On a failure at any step before the rename the old file is untouched, and the destructor
    // removes the new one. Flushing comes first, so that the name doesn't lead to content that the
    // disk hasn't got yet.
    FileReplacement replacement(file, readers);
    Result<> written = replacement.Append(content);
    if (written)
        written = replacement.Flush();
    return written ? replacement.MoveIntoPlace() : written;
}

Result<> MakeOwnFolder(const std::filesystem::path& folder) {
    std::error_code exists; // making the folder itself tells what is wrong
    if (folder.has_parent_path())
        std::filesystem::create_directories(folder.parent_path(), exists);
    if (::mkdir(folder.c_str(), S_IRWXU) == 0)
        return {};
    struct stat found{};
    if (errno != EEXIST)
        return FailureOf(folder, "can't be made", errno);
    if (::stat(folder.c_str(), &found) != 0 || !S_ISDIR(found.st_mode))
        return FailureOf(folder, "can't be used", ENOTDIR);
    const bool isForAll = (found.st_mode & S_ISVTX) != 0; // as the system's folder for temporary files
    // A folder of one's own with mode 0755 has 055 of these bits and becomes 0700; one with 1777
    // has the sticky bit and is left as it is.
    const bool isOpen = (found.st_mode & (S_IRWXG | S_IRWXO)) != 0;
    if (isOpen && !isForAll && found.st_uid == ::geteuid() && ::chmod(folder.c_str(), S_IRWXU) != 0)
        return FailureOf(folder, "can't be closed to others", errno);
    return {};
}

FileReplacement::FileReplacement(std::filesystem::path file, Readers readers, Remains remains)
    : _file(std::move(file)) {
    std::error_code exists; // opening the file tells what is wrong
    if (_file.has_parent_path())
        std::filesystem::create_directories(_file.parent_path(), exists);
    // Between opening and locking, RemoveUnfinishedFiles of another program may lock and delete
    // the new file. The handle would then lead to a file without a name, so another one is begun
    // under new digits.
    do { // it may be taken for a leftover before it is locked
        Open(readers, remains);
    } while (_handle >= 0 && !IsStill(_fresh, _handle));
}

std::vector<std::unique_ptr<FileReplacement>>
FileReplacement::TakeRemains(const std::filesystem::path& folder) {
    std::vector<std::unique_ptr<FileReplacement>> taken;
    std::error_code unreadable; // what can't be seen can't be taken
    for (const auto& entry : std::filesystem::directory_iterator(folder, unreadable)) {
        const std::string name = entry.path().filename().string();
        if (!IsNameOfUnfinished(name, Staying) || !entry.is_regular_file(unreadable))
            continue;
        const int file = ::open(entry.path().c_str(), O_RDWR | O_CLOEXEC);
        if (file < 0)
            continue;
        // The lock alone isn't enough: before it was free, its last holder may have moved the file
        // into place or deleted it.
        if (::flock(file, LOCK_EX | LOCK_NB) != 0 || !IsStill(entry.path(), file)) { // its program lives
            ::close(file);
            continue;
        }
        // "scan.dcm.0123456789ab.begun" has 27 characters, and 27 - 6 - 12 - 1 = 8 leaves
        // "scan.dcm", the file to be replaced.
        const std::size_t own = name.size() - Staying.size() - RandomDigits - 1;
        // The handle goes over with its lock. Its position is at the start, so Append would write
        // over what is there, while Write names its place.
        taken.emplace_back(new FileReplacement(folder / name.substr(0, own), entry.path(), file));
    }
    return taken;
}

void FileReplacement::Open(Readers readers, Remains remains) {
    if (_handle >= 0)
        ::close(_handle);
    _fresh = _file;
    // Each byte gives two hex digits, so half as many bytes make the length that
    // IsNameOfUnfinished expects.
    _fresh += "." + ToHex(RandomBytes(RandomDigits / 2)) +
              std::string(remains == Remains::Stay ? Staying : Unfinished);
    // O_EXCL refuses a name that is already there instead of writing into somebody's file. The
    // mode counts from the start, so an owner's content is at no time open to others.
    _handle = ::open(_fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC,
                     readers == Readers::Owner ? 0600 : 0666);
    // A constructor can't return an error, and later calls change errno; the first Append, Write,
    // Flush or move reports this one.
    _whyNotOpen = errno;
    while (_handle >= 0 && ::flock(_handle, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FileReplacement::~FileReplacement() {
    // After MoveIntoPlace or Leave there is no handle, and nothing may be deleted. Otherwise the
    // name goes while the lock is still held.
    if (_handle < 0)
        return;
    ::unlink(_fresh.c_str());
    ::close(_handle);
}

Error FileReplacement::Failure(int reason) const {
    // The bare id goes out here, without the file's name, so that it can still be found as a text.
    return reason == ENOSPC ? Error(NoRoom) : FailureOf(_file, "can't be written", reason);
}

Result<> FileReplacement::Append(std::string_view content) {
    if (_handle < 0)
        return Failure(_whyNotOpen);
    while (!content.empty()) {
        const ssize_t written = ::write(_handle, content.data(), content.size());
        if (written < 0 && errno != EINTR)
            return Failure(errno);
        // The system may take only a part of it; the rest goes in the next round. An interrupted
        // call counts as 0.
        content.remove_prefix(std::size_t(std::max<ssize_t>(written, 0)));
    }
    return {};
}

// Leaves the position of Append alone, since pwrite doesn't move it.
Result<> FileReplacement::Write(std::int64_t place, std::string_view content) {
    if (_handle < 0)
        return Failure(_whyNotOpen);
    while (!content.empty()) {
        const ssize_t written = ::pwrite(_handle, content.data(), content.size(), place);
        if (written < 0 && errno != EINTR)
            return Failure(errno);
        place += std::max<ssize_t>(written, 0);
        content.remove_prefix(std::size_t(std::max<ssize_t>(written, 0)));
    }
    return {};
}

Result<> FileReplacement::Flush() {
    if (_handle < 0)
        return Failure(_whyNotOpen);
    return ::fsync(_handle) == 0 ? Result<>() : Failure(errno);
}

Result<> FileReplacement::MoveIntoPlace() {
    if (_handle < 0)
        return Failure(_whyNotOpen);
    // On failure the handle stays, so the destructor still cleans up the new file.
    if (::rename(_fresh.c_str(), _file.c_str()) != 0)
        return Failure(errno);
    ::close(std::exchange(_handle, -1)); // not before, or it could be taken for a leftover
    return {};
}

// Closing gives up the lock but keeps the name, so that TakeRemains or RemoveUnfinishedFiles can
// deal with the file.
void FileReplacement::Leave() {
    if (_handle >= 0)
        ::close(std::exchange(_handle, -1));
}

// Needs at least one file, and all in the folder of the first, because the list has only names
// without folders.
Result<> FileReplacement::MoveTogether(const std::vector<FileReplacement*>& files,
                                       const std::filesystem::path& unwanted) {
    // From the moment when this list is there, the new files count.
    std::string list = Separator + unwanted.filename().string() + "\n";
    for (const FileReplacement* each : files)
        list += each->_fresh.filename().string() + Separator + each->_file.filename().string() + "\n";
    std::filesystem::path listFile =
        files.front()->_fresh.parent_path() / ToHex(RandomBytes(RandomDigits / 2));
    listFile += Together; // with no user's name in it, which may be as long as names can be
    // The list itself comes into place by a rename, so it is there whole or not at all. Other
    // programs that find it leave it alone while the new files are locked by this one.
    Result<> moved = WriteFile(listFile, list);
    std::error_code gone; // as wanted
    if (moved && !unwanted.empty())
        std::filesystem::remove(unwanted, gone);
    for (FileReplacement* each : files) {
        if (moved)
            moved = each->MoveIntoPlace();
    }
    // Not before the renames, or a kill between them would leave nothing to finish from.
    std::filesystem::remove(listFile, gone);
    return moved;
}

bool IsNameOfReplacement(std::string_view name) {
    return IsNameOfUnfinished(name) || IsNameOfUnfinished(name, Staying) || name.ends_with(Together);
}

void FinishReplacements(const std::filesystem::path& folder) {
    std::error_code unreadable; // what can't be seen can't be finished
    // Gathered first, because finishing renames and deletes entries of the very folder that is
    // being walked.
    std::vector<std::filesystem::path> lists;
    for (const auto& entry : std::filesystem::directory_iterator(folder, unreadable)) {
        // A list that is still being written ends in ".new" and isn't taken for one here.
        if (entry.path().extension() == Together)
            lists.push_back(entry.path());
    }
    std::ranges::for_each(lists, FinishReplacement);
}

void RemoveUnfinishedFiles(const std::filesystem::path& folder) {
    // Lists come first: the new files they name look like leftovers and would be deleted below.
    // Folders further down are likewise finished when they are met, before their own entries are.
    FinishReplacements(folder);
    using Entries = std::filesystem::recursive_directory_iterator;
    std::error_code unreadable; // what can't be seen can't be removed
    Entries entry(folder, std::filesystem::directory_options::skip_permission_denied, unreadable);
    for (; entry != Entries(); entry.increment(unreadable)) {
        std::error_code gone;
        if (entry->is_directory(gone))
            FinishReplacements(entry->path());
        if (!IsNameOfUnfinished(entry->path().filename().string()) || !entry->is_regular_file(gone))
            continue;
        // The lock taken by asking lasts until after the deletion, so a writer that has only just
        // made the file waits, finds it gone and begins another.
        if (const OpenFile left(entry->path()); left && !left.IsBeingWritten())
            ::unlink(entry->path().c_str());
    }
}

} // namespace Engine
