/*
 * Keeps, for the user who is signed in, lists by type of the files in the local folder and of
 * those in the cloud, and a third record of which files of the same name hold the same content.
 * Initialize has to come first: it fills in the known types, then starts a look into the folders
 * and a listing of the cloud. Slow work runs as tasks on copies or as routines that wait for the
 * service, and only their outcome goes into the lists. Counters taken before a wait and compared
 * after it (_users, _changes, _cloudChanges) tell whether that outcome still holds. Uploads,
 * downloads and deletions update the lists first and then tell of the storage, so whoever listens
 * finds them up to date.
 */
#include "accounts/files/UserAssetsManager.h"

#include "accounts/files/FileFolders.h"
#include "accounts/files/cloud/CloudListing.h"
#include "accounts/files/cloud/CloudRequests.h"
#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "core/Session.h"
#include "core/settings/Cryptor.h"
#include "core/util/HelperFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Cipher.h"
#include "engine/files/Gzip.h"
#include "ui/services/NotSaved.h"

#include <algorithm>
#include <memory>

using namespace Engine;
using namespace Brantor;
using Brantor::Utilities::Web::ServiceAddresses;

namespace {

// Asks for the present user at each call. Work that waits keeps the path it began with, since a
// later call may give another user's folder.
std::filesystem::path UserFolder() { return Session::Current()._UserPath; }

// Rethrowing is the way to get at the type of what was thrown. The pointer must not be null, so
// the caller tests it first.
std::string WhatWentWrong(std::exception_ptr thrown) {
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& failure) {
        return failure.what();
    } catch (...) {
        return "Unknown error";
    }
}

/// What a routine is told while it waits.
template <class T> class Answer {
public:
    // The action holds a share of the result, not a reference to this object, so an answer that
    // comes after the routine has ended still has somewhere to go.
    operator Action<const Result<T>&>() const {
        return [result = _result](const Result<T>& answer) { *result = answer; };
    }
    // All copies lead to the same result, so a copy captured by a lambda sees what was answered
    // through another.
    Result<T>& operator*() const { return *_result; }

private:
    // Begins as a failure, so a request that ends without calling back reads as one that failed,
    // not as an empty success.
    std::shared_ptr<Result<T>> _result = std::make_shared<Result<T>>(Error("There was no answer."));
};

Running Run(Routine routine) { return Runtime::Current().Scene().Routines().Start(std::move(routine)); }

/// The next one that no scene has which this device doesn't list.
std::string NameHere(const std::string& name, const std::string& fileType) {
    const std::filesystem::path folder = FileFolders::GetFileTypeDirectory(UserFolder(), fileType);
    std::string free = name;
    // The bare name is tried first, and each number goes behind the original name, not behind the
    // last try: "Cave", "Cave 2", "Cave 3".
    for (int i = 2; FileFolders::IsOfOtherDevices(AssetFile::In(folder, free, fileType)); ++i)
        free = name + " " + std::to_string(i);
    return free;
}

/// Once more when the service has died meanwhile.
Routine Send(AssetFile file, PostFileForm form, std::function<Routine(PostFileForm)> post,
             Answer<ResultPostFileData> reply) {
    // The count of lives is taken before the first try. If it has changed by the time the wait
    // below is over, the service has come back anew and a second try makes sense.
    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    const int lives = services->Lives();
    co_await post(std::move(form));
    // A success ends it here, and so does a failure that waiting won't mend. The caller finds
    // either in the reply, which it shares with post.
    if (*reply || !CloudRequests::CanComeLater((*reply).Why()))
        co_return;
    co_await services->UntilLookedAfter();
    // With the same life as before, the first failure stands. The handle is tested first because
    // the wait may have outlasted the service object.
    if (!services || services->Lives() == lives)
        co_return;
    // The first form was moved into the first try, so the file is read again for the second.
    // Should that fail, nothing is posted and the reply keeps the first failure.
    const auto again = std::make_shared<Result<PostFileForm>>(Error((*reply).Why()));
    co_await Runtime::Current().Tasks().Run([again, file] { *again = PostFileForm::Of(file); });
    if (*again)
        co_await post(std::move(**again));
}

AssetFileTaskData Refused(AssetFileTaskState state, std::string message) {
    return {._State = state, ._Message = std::move(message)};
}

// Name and type come from the local file, everything else from the service's answer, so the entry
// stands in the cloud list under the same name as here.
FileData CopyOf(const AssetFile& file, const ResultPostFileData& sent) {
    return {.id = sent.id,
            .unique_hash = sent.unique_hash,
            .name = file._Name,
            .thumbnail = sent.thumbnail,
            .file = sent.file_path,
            .file_type = file._FileType,
            .additional_resources = sent.additional_resources_path};
}

Result<DocumentDigest> DigestOf(const AssetFile& file) {
    // With an error code file_size doesn't throw. The length is meaningless when the code is set,
    // so it's used only after the test below.
    std::error_code missing;
    const auto length = std::filesystem::file_size(file._FilePath, missing);
    const Result<std::string> digest = Sha256OfFile(file._FilePath);
    // When both have failed, the reason for the missing size is the one reported.
    if (missing || !digest)
        return Error(missing ? missing.message() : digest.Why());
    return DocumentDigest{std::int64_t(length), ToHex(*digest)};
}

/// Only a document whose digest the service knows can be compared.
Routine CompareContents(AssetFile here, FileData there, Answer<bool> areAlike) {
    // The service is asked before the local file is read, so when it knows no digest the hashing
    // is spared. The outcome has three forms: alike, different, or an error when it can't be told.
    const Answer<DocumentDigest> known;
    co_await CloudRequests::AskForDigest(there.unique_hash, known);
    if (!*known) {
        *areAlike = Error((*known).Why());
        co_return;
    }
    // Hashing reads the whole file and so runs as a task. The shared result keeps its first error
    // if the task ends without writing to it.
    const auto own = std::make_shared<Result<DocumentDigest>>(Error("QX0346"));
    co_await Runtime::Current().Tasks().Run([own, here] { *own = DigestOf(here); });
    *areAlike = *own ? Result<bool>(**own == **known) : Error(own->Why());
}

// The user reads what he can do something about, not what the service or the network has answered.

CloudFileTaskData NotSent(const AssetFile& file, const std::string& trouble) {
    // HTTP 507 means insufficient storage, the one failure the user can mend by deleting
    // something. Others get the general answer.
    if (trouble == "HTTP 507")
        return {CloudFileTaskState::StorageError, "There is no room left in the cloud.", file};
    return {CloudFileTaskState::ServerError, "QX0370", file};
}

// The limit is shared: Compare and FetchMetaData count in the same _metaDataComing, so digests and
// texts together stay within it.
constexpr int TextsAtOnce = 8; // a list may need hundreds

// Compared with the whole text of an error, so these must match to the letter what the requests
// report.
constexpr std::string_view NotThere = "HTTP 404", NameTaken = "HTTP 409";

/// Why nothing came for a share code.
std::string WhyNotShared(const std::string& trouble) {
    return trouble == NotThere ? "No file has this share hash" : "QX0370";
}

} // namespace

Handle<UserAssetsManager> UserAssetsManager::Instance() {
    return Runtime::Current().Single<UserAssetsManager>();
}

void UserAssetsManager::Initialize(Action<> onComplete) {
    // Comes first: routines begun for the user before compare their own copy of this number and
    // then keep their hands off the new lists.
    ++_users;
    _email = PlayerRegistry::GetEmail();
    Runtime::Current().Single<ServiceAddresses>()->SetAccount(_email, PlayerRegistry::GetAccountKey());
    _fileTypeLocalDictionaries = {};
    // Each known type gets a list, even an empty one. FilesOf demands an entry, and a type without
    // one is refused as invalid when a file is added or downloaded.
    for (const std::string& type : FileFolders::FileTypes())
        _fileTypeLocalDictionaries[type];
    _fileTypeRemoteDictionaries = CloudFileList(FileFolders::FileTypes());
    _fileTypeIntersectingDictionaries = {};
    _cloudStorageSize = 0;
    _ready = false;
    RefreshFiles(std::move(onComplete));
}

void UserAssetsManager::RefreshFiles(Action<> onComplete) {
    // A new errand ends the claim of earlier looks: their isLast turns false and what they have
    // found is dropped.
    _refresh = Errand(*this);
    // Counts the two halves, folders and cloud. Whichever ends second calls onComplete: 2, 1, 0.
    const auto running = std::make_shared<int>(2);
    const auto end = [running, onComplete] {
        if (--*running == 0)
            onComplete();
    };
    RefreshLocalFiles(end);
    Run(RefreshCloudFiles(end));
}

void UserAssetsManager::RefreshLocalFiles(Action<> onComplete) {
    // When this starts over below it doesn't renew the errand, so the repeated look still gives
    // way to a later RefreshFiles.
    const Errand::Watch isLast = _refresh.Watched();
    const int changes = _changes;
    // Begins as a copy of what is known, so a folder that can't be read keeps its old list when
    // the copy takes the place of the whole.
    const auto found = std::make_shared<FilesOfTypes>(_fileTypeLocalDictionaries);
    // The user's folder and the types are taken now, and the task works on its own copy alone. It
    // never touches the members, which may change meanwhile.
    const auto look = [found, user = UserFolder(), types = FileFolders::FileTypes()] {
        for (const std::string& type : types)
            ListFiles(user, type, (*found)[type]);
    };
    Runtime::Current().Tasks().Run(look, [=, self = Handle(*this)](std::exception_ptr) {
        if (!self)
            return;
        // Something was written or deleted during the look, which may have missed it or may still
        // show it. Taking the result would undo that entry, so the look is repeated and onComplete
        // waits for the repetition.
        if (isLast && changes != self->_changes)
            return self->RefreshLocalFiles(onComplete);
        // A look that was overtaken changes nothing, but its caller is still told below. Otherwise
        // the count in RefreshFiles would never reach 0.
        if (isLast) {
            self->_fileTypeLocalDictionaries = std::move(*found);
            self->_ready = true;
            HelperFunctions::InitializeTransferFunctions();
        }
        onComplete();
    });
}

/// Completes with the first answer, or without one; the rest follows by itself. Until then all stays as it
/// was last known.
Routine UserAssetsManager::RefreshCloudFiles(Action<> onComplete) {
    // The pause doubles with each round that brings nothing: 1, 2, 4, 8, 16 and 32 seconds, then
    // 32 each time.
    constexpr float ShortestPause = 1, LongestPause = 32;
    _listing = Errand(*this);
    const Errand::Watch isLast = _listing.Watched();
    CloudListing listing;
    float pause = ShortestPause;
    // UpdateCloud waits for this to turn false. Without an account it is false from the start, the
    // loop is skipped and the caller is told at once.
    _isCloudComing = !_email.empty();
    while (isLast && !_email.empty() && !listing.IsWhole()) {
        // Taken anew for each page, to notice an upload or a deletion of our own that falls into
        // the wait.
        const int changes = _cloudChanges;
        const Answer<CloudRequests::Listing> page;
        co_await CloudRequests::List(_email, listing.NextPage(), page);
        // A later listing has taken over. _isCloudComing belongs to that one now, so it's left
        // alone here and below.
        if (!isLast)
            break;
        // The page may have been made before our own change and would bring back a deleted file or
        // lose a new one. So the listing begins again at its first page, without a pause.
        if (changes != _cloudChanges) {
            listing = {};
            continue;
        }
        // A failure lets those who wait in UpdateCloud go on, although this routine may still try
        // again. A later success sets it once more.
        _isCloudComing = bool(*page);
        if (*page && listing.Add(**page)) {
            TakeListed(listing.Files(), listing.IsWhole());
            UpdateStorage((*page)->occupied_size);
            // The exchange leaves an empty action behind, so the caller hears of the first page
            // only, and neither the next rounds nor the end tell it again.
            std::exchange(onComplete, {})();
            continue;
        }
        if (*page)
            listing = {}; // another device has changed something meanwhile
        else if (!CloudRequests::CanComeLater((*page).Why()))
            break;
        std::exchange(onComplete, {})();
        co_await Seconds(pause);
        pause = std::min(2 * pause, LongestPause);
    }
    // Reached with a whole list, without an account, or after a failure that waiting won't mend.
    if (isLast)
        _isCloudComing = false;
    // Still holds the caller's action only if no round has handed it on, as when there is no
    // account or a later listing took over early.
    onComplete();
}

void UserAssetsManager::RefreshCloud(Action<> onComplete) { Run(UpdateCloud(std::move(onComplete))); }

// RefreshCloudFiles would complete with the first page already. Waiting for _isCloudComing instead
// gives the whole list, or the point at which the service failed to answer.
Routine UserAssetsManager::UpdateCloud(Action<> onComplete) {
    Run(RefreshCloudFiles({}));
    co_await Until([this] { return !_isCloudComing; });
    onComplete();
}

// A part replaces the known list only when it holds more, so files don't vanish while the rest is
// coming. With 200 known, a part of 100 is held back and one of 250 is taken. The whole list
// counts even if it is shorter.
void UserAssetsManager::TakeListed(const std::vector<FileData>& files, bool areAll) {
    CloudFileList listed(FileFolders::FileTypes());
    listed.Replace(files);
    if (areAll || listed.Count() > _fileTypeRemoteDictionaries.Count())
        _fileTypeRemoteDictionaries = std::move(listed);
}

/// A list whose folder can't be read stays as it was.
void UserAssetsManager::ListFiles(const std::filesystem::path& user, const std::string& fileType,
                                  Files& list) {
    // Static and working on its arguments alone, as it runs within a task. The files are gathered
    // in a list of their own, so an exception halfway leaves the old one complete.
    try {
        Files files;
        for (AssetFile& file : FileFolders::List(FileFolders::GetFileTypeDirectory(user, fileType), fileType))
            files[file._Name] = file;
        list = std::move(files);
    } catch (...) {
        Log::Exception("The user's files can't be listed");
    }
}

// The reference points into the list itself, and a refresh replaces that. Don't keep it across a
// wait.
const UserAssetsManager::Files& UserAssetsManager::FilesOf(const std::string& fileType) const {
    const Files* files = _fileTypeLocalDictionaries.Find(fileType);
    // An unknown type is the caller's mistake here, not an answer. Types from outside are tested
    // before they get this far.
    Require(files != nullptr, "A file's type is one of this build's");
    return *files;
}

bool UserAssetsManager::LocalAssetFileExists(const std::string& name, const std::string& fileType) const {
    return FilesOf(fileType).contains(name);
}

// Refers to the entry in the list, so it ends with the entry: copy it before anything that deletes
// or refreshes.
const AssetFile& UserAssetsManager::GetLocalAssetFile(const std::string& name,
                                                      const std::string& fileType) const {
    const AssetFile* file = FilesOf(fileType).Find(name);
    Require(file != nullptr, "There is a file " + name);
    return *file;
}

std::vector<AssetFile> UserAssetsManager::EnumarateLocalFilesByType(const std::string& fileType) const {
    std::vector<AssetFile> all;
    for (const auto& [name, file] : FilesOf(fileType))
        all.push_back(file);
    return all;
}

// Wraps finished content so that both ways of adding share the same checks and the same write.
void UserAssetsManager::AddLocalAssetFile(std::string name, const std::string& fileType,
                                          AssetFileContent content, OnWritten onComplete, Existing existing) {
    AddLocalAssetFile(
        std::move(name), fileType, [content = std::move(content)] { return content; }, std::move(onComplete),
        existing);
}

void UserAssetsManager::AddLocalAssetFile(std::string name, const std::string& fileType, Describe describe,
                                          OnWritten onComplete, Existing existing) {
    // Refusals call onComplete before this returns, while a write answers later. Callers must be
    // ready for both.
    if (!_fileTypeLocalDictionaries.contains(fileType))
        return onComplete(Refused(AssetFileTaskState::FileTypeError, "Invalid file type: " + fileType));
    if (name.empty())
        name = HelperFunctions::ReplaceInvalidChars(Cryptor::GetRandomString(16));
    // Kept for Register, which has to know whose folder this was once the write has ended.
    const std::filesystem::path user = UserFolder();
    AssetFile file = AssetFile::In(FileFolders::GetFileTypeDirectory(user, fileType), name, fileType);
    if (AssetFileTaskData refused = Check(file, existing); refused._State != AssetFileTaskState::Success)
        return onComplete(refused);

    // Marks the path until the task has ended. Meanwhile Check refuses a second write to it and
    // DeleteLocalAssetFile refuses to delete it.
    _beingWritten.insert(file._FilePath);
    const auto written = std::make_shared<Result<>>();
    Runtime::Current().Tasks().Run([=] { *written = file.Write(describe()); },
                                   [=, self = Handle(*this)](std::exception_ptr thrown) {
                                       if (!self)
                                           return;
                                       // Taken off before anybody is told, and after failures too,
                                       // so that onComplete may at once write or delete the same
                                       // file.
                                       self->_beingWritten.erase(file._FilePath);
                                       // describe() and Write run in the task, and what either
                                       // throws is turned into the same kind of failure as a write
                                       // that reports one.
                                       if (thrown)
                                           *written = Error(WhatWentWrong(thrown));
                                       if (!*written)
                                           return onComplete(
                                               Refused(AssetFileTaskState::GenericError, written->Why()));
                                       onComplete({._AssetFile = self->Register(file, user)});
                                   },
                                   Tasks::At::Must);
}

// A default result counts as success, which is what the caller tests for.
AssetFileTaskData UserAssetsManager::Check(const AssetFile& file, Existing existing) const {
    if (!FileFolders::IsName(file._Name))
        return Refused(AssetFileTaskState::GenericError, "This can't be a file's name: " + file._Name);
    // Keep refuses when there is a file of that name. Replace refuses only one that is listed by
    // other devices alone.
    const bool isKept = existing == Existing::Keep ? file.IsThere() : FileFolders::IsOfOtherDevices(file);
    // A path being written is refused for Replace as well, so two tasks never write the same
    // document at once.
    if (_beingWritten.contains(file._FilePath) || isKept)
        return Refused(AssetFileTaskState::NameExistsError, "File already exists: " + file._Name);
    return {};
}

AssetFile UserAssetsManager::Register(const AssetFile& written, const std::filesystem::path& user) {
    // Counts for another user's folder too. A look under way sees the new number and starts over,
    // as it may have passed the folder before this file was there.
    ++_changes;
    const std::filesystem::path folder = std::filesystem::path(written._FilePath).parent_path();
    const AssetFile file = AssetFile::In(folder, written._Name, written._FileType);
    if (user == UserFolder()) { // another one may have come meanwhile
        _fileTypeLocalDictionaries[file._FileType][file._Name] = file;
        // The content is new, so what was found out about the old one no longer holds.
        // DownloadFile records its pair after this, once it's told of the write.
        _fileTypeIntersectingDictionaries[file._FileType].Erase(file._Name);
    }
    return file;
}

Result<> UserAssetsManager::DeleteLocalAssetFile(const std::string& name, const std::string& fileType) {
    // A copy, because erasing the entry below would end a reference into the list while the file
    // is still in use.
    const AssetFile file = GetLocalAssetFile(name, fileType);
    if (_beingWritten.contains(file._FilePath))
        return Error(name + " is just being saved.");
    // Counted before the attempt and whatever comes of it, so a look under way is repeated and
    // can't bring the entry back.
    ++_changes;
    const Result<> deleted = file.Delete();
    // When the disk refuses, the file is still there and so the lists keep it.
    if (deleted) {
        _fileTypeLocalDictionaries[fileType].Erase(name);
        _fileTypeIntersectingDictionaries[fileType].Erase(name);
    }
    return deleted;
}

std::vector<FileData> UserAssetsManager::EnumarateCloudFilesByType(const std::string& fileType) const {
    std::vector<FileData> all;
    for (const auto& [name, file] : _fileTypeRemoteDictionaries.OfType(fileType))
        all.push_back(file);
    return all;
}

// Gives a copy, which callers may keep while they wait and the list is replaced.
std::optional<FileData> UserAssetsManager::FindInCloud(const std::string& name,
                                                       const std::string& fileType) const {
    const FileData* file = _fileTypeRemoteDictionaries.OfType(fileType).Find(name);
    return file ? std::optional(*file) : std::nullopt;
}

/// First what is in both places, then what is here, then what is only in the cloud.
std::vector<CommonFile> UserAssetsManager::AllFilesOf(const std::string& fileType) const {
    const Files& local = FilesOf(fileType);
    const CloudFileList::Files& remote = _fileTypeRemoteDictionaries.OfType(fileType);
    std::vector<CommonFile> all;
    std::set<std::string> paired;
    // There may be no record for a type yet, and a const method can't create one as [] would.
    if (const auto* copies = _fileTypeIntersectingDictionaries.Find(fileType)) {
        for (const auto& [name, likeness] : *copies) {
            const AssetFile* here = local.Find(name);
            const FileData* there = remote.Find(name);
            // Only a proven likeness makes one entry here. A comparison still under way counts as
            // two files, unlike in EnumerateComparedFilesByType. With A and B here, A and C in the
            // cloud and A alike, the list is A as a pair, B, C.
            if (!here || !there || likeness.result != Likeness::Alike ||
                there->unique_hash != likeness.hash) // it was changed from elsewhere
                continue;
            all.push_back({*here, *there});
            paired.insert(name);
        }
    }
    for (const auto& [name, file] : local) {
        if (!paired.contains(name))
            all.push_back({._AssetFile = file});
    }
    for (const auto& [name, file] : remote) {
        if (!paired.contains(name))
            all.push_back({._FileData = file});
    }
    return all;
}

// Not const, because asking has an effect: MayBeAlike starts a comparison for each pair of names
// that it doesn't know yet.
std::vector<CommonFile> UserAssetsManager::EnumerateComparedFilesByType(const std::string& fileType) {
    const Files& local = FilesOf(fileType);
    std::vector<CommonFile> all;
    std::set<std::string> paired;
    for (const auto& [name, file] : local) {
        std::optional<FileData> there = FindInCloud(name, fileType);
        // A cloud file that differs is left out of this entry and gets its own in the second loop.
        if (there && MayBeAlike(file, *there))
            paired.insert(name);
        else
            there.reset();
        all.push_back({file, there});
    }
    for (const auto& [name, file] : _fileTypeRemoteDictionaries.OfType(fileType)) {
        if (!paired.contains(name))
            all.push_back({._FileData = file});
    }
    return all;
}

bool UserAssetsManager::MayBeAlike(const AssetFile& here, const FileData& there) {
    Likeness& known = _fileTypeIntersectingDictionaries[here._FileType][here._Name];
    // The record is about this very cloud file. Unknown counts as alike until Compare has found
    // out.
    if (known.hash == there.unique_hash)
        return known.result != Likeness::Different;
    // Noted before the routine starts: Compare accepts only an entry that is Unknown with this
    // hash, and the next call finds it and doesn't start a second comparison.
    known = {there.unique_hash, Likeness::Unknown};
    Run(Compare(here, there));
    return true;
}

Routine UserAssetsManager::Compare(AssetFile here, FileData there) {
    const int user = _users;
    // Waits frame by frame until there is room under the common limit.
    while (_metaDataComing >= TextsAtOnce)
        co_await NextFrame();
    ++_metaDataComing;
    const Answer<bool> areAlike;
    co_await CompareContents(here, there, areAlike);
    // Given back right after the wait, before the ways out below. A place not given back would be
    // lost to all later texts and digests.
    --_metaDataComing;
    // Looked up again, as entries may have come and gone during the wait.
    auto& files = _fileTypeIntersectingDictionaries[here._FileType];
    Likeness* known = files.Find(here._Name);
    // Another user has come, the entry was erased, the cloud file is another, or an upload or
    // download has settled it as alike. In each case this answer is out of date.
    if (user != _users || !known || known->hash != there.unique_hash || known->result != Likeness::Unknown)
        co_return;
    if (!*areAlike)
        co_return files.Erase(here._Name); // the next one who asks may find out
    known->result = **areAlike ? Likeness::Alike : Likeness::Different;
    // Unknown was already shown as alike, so only a difference changes a list. The event repeats
    // the size it had, just to make listeners ask again.
    if (!**areAlike)
        UpdateStorage(_cloudStorageSize);
}

std::vector<CommonFile> UserAssetsManager::EnumerateAllFilesByType(const std::string& fileType, int page,
                                                                   int pageSize) const {
    Require(page >= 0 && pageSize > 0, "A page has a number and a size");
    const std::vector<CommonFile> all = AllFilesOf(fileType);
    // Both ends are cut to the list, so a page beyond it is empty. Of 45 files, page 2 at 20 each
    // runs from 40 to 45, and page 3 from 45 to 45.
    const std::size_t begin = std::min(std::size_t(page) * std::size_t(pageSize), all.size());
    const std::size_t end = std::min(begin + std::size_t(pageSize), all.size());
    return {all.begin() + std::ptrdiff_t(begin), all.begin() + std::ptrdiff_t(end)};
}

int UserAssetsManager::GetNumberOfPages(const std::string& fileType, int pageSize) const {
    Require(pageSize > 0, "A page has a size");
    // Rounds up without fractions: 45 files at 20 a page give 64 / 20 = 3, and no files give 19 /
    // 20 = 0.
    return (int(AllFilesOf(fileType).size()) + pageSize - 1) / pageSize;
}

// The size is stored before the event, so a listener that asks for it gets the new one. Callers
// change the lists before they call this.
void UserAssetsManager::UpdateStorage(std::int64_t occupied) {
    _cloudStorageSize = occupied;
    OnStorageUpdated(occupied);
}

void UserAssetsManager::AddCloudFile(const AssetFile& file, OnCloudFile onComplete, Existing existing,
                                     OnProgress onProgress) {
    Run(Upload(file, std::move(onComplete), existing, std::move(onProgress)));
}

Routine UserAssetsManager::Upload(AssetFile file, OnCloudFile onComplete, Existing existing,
                                  OnProgress onProgress) {
    const auto refuse = [&](std::string why) {
        onComplete({CloudFileTaskState::GenericError, std::move(why), file});
    };
    if (!_fileTypeRemoteDictionaries.Knows(file._FileType))
        co_return refuse("Invalid fileType: " + file._FileType);
    // What the outcome is measured against later: the user decides whether the lists are touched,
    // the changes whether the local file can still be taken for the one that was sent.
    const int user = _users, changes = _changes;
    const std::string email = _email;
    // For another user this finds nothing, so that user's file of the same name is never taken for
    // an obstacle.
    const auto listed = [&] {
        return user == _users ? FindInCloud(file._Name, file._FileType) : std::nullopt;
    };
    const auto refuseName = [&](const FileData& other) {
        onComplete({CloudFileTaskState::NameExistsError, "QX0371", file, other});
    };
    // Fixed before the first wait. Only this one is deleted in the end, not whatever has that name
    // by then.
    const std::optional<FileData> replaced = existing == Existing::Replace ? listed() : std::nullopt;
    if (existing == Existing::Keep) {
        // The list may be old, so it's asked for again before the name counts as free. If the
        // service doesn't answer, what was last known has to do.
        co_await UpdateCloud({});
        if (const std::optional<FileData> other = listed())
            co_return refuseName(*other);
    }
    const auto form = std::make_shared<Result<PostFileForm>>(Error("QX0346"));
    co_await Runtime::Current().Tasks().Run([form, file] { *form = PostFileForm::Of(file); });
    if (!*form)
        co_return refuse((*form).Why());
    // True means refused. This measures against what the service last told; the service may still
    // answer that it's full, which NotSent puts into words.
    if ((*form)->CheckStorageSize(_cloudStorageSize, _CloudStorageSizeMax))
        co_return refuse("QX0382");
    // Preparing has taken time, and what was begun for an earlier user isn't sent any more.
    if (user != _users || email.empty())
        co_return onComplete({CloudFileTaskState::ServerError, "QX0370", file});

    const Answer<ResultPostFileData> reply;
    // Send may call this twice with different forms, so the replaced hash is set on each.
    // Everything is captured by value, and the copies of reply share one result.
    const auto post = [=](PostFileForm parts) {
        parts.replaces = replaced ? replaced->unique_hash : "";
        return CloudRequests::Upload(email, std::move(parts), reply, onProgress);
    };
    co_await Send(file, std::move(**form), post, reply);
    // The list is fetched again so that the caller can be shown the file in the way. If it isn't
    // listed even then, this goes on as an ordinary failure.
    if (!*reply && (*reply).Why() == NameTaken) { // another device was faster
        co_await UpdateCloud({});
        if (const std::optional<FileData> other = listed())
            co_return refuseName(*other);
    }
    if (!*reply) {
        Log::Warning("The upload failed: " + (*reply).Why());
        Run(RefreshCloudFiles({})); // it may have arrived all the same
        co_return onComplete(NotSent(file, (*reply).Why()));
    }
    const FileData sent = CopyOf(file, **reply);
    // Another user's lists stay untouched, but the caller still hears below that the file has
    // arrived.
    if (user == _users) {
        // A listing under way may lack this file, so this makes it begin again.
        ++_cloudChanges;
        _fileTypeRemoteDictionaries.Add(sent);
        // The record begins as alike, which is true of a file just sent as long as no local file
        // was written or deleted since the start.
        if (changes == _changes) // else it may be another one by now
            _fileTypeIntersectingDictionaries[file._FileType][file._Name] = {sent.unique_hash};
        UpdateStorage((*reply)->occupied_size);
        // Comes last, when the new file has arrived and is listed. A failure before this point
        // leaves the old one where it was.
        if (replaced)
            co_await DeleteFromCloud(*replaced, {}); // older services keep it
    }
    onComplete({._AssetFile = file, ._FileData = sent});
}

void UserAssetsManager::AddTempCloudFile(const AssetFile& file, const std::string& room,
                                         OnCloudFile onComplete, OnProgress onProgress) {
    Run(UploadForRoom(file, room, std::move(onComplete), std::move(onProgress)));
}

Routine UserAssetsManager::UploadForRoom(AssetFile file, std::string room, OnCloudFile onComplete,
                                         OnProgress onProgress) {
    // Copied before any wait, so the upload stays with the account it was begun for. No list,
    // storage or counter is touched, hence no look at _users.
    const std::string email = _email;
    if (email.empty())
        co_return onComplete({CloudFileTaskState::ServerError, "QX0370", file});
    const auto form = std::make_shared<Result<PostFileForm>>(Error("QX0346"));
    co_await Runtime::Current().Tasks().Run([form, file] { *form = PostFileForm::Of(file); });
    if (!*form)
        co_return onComplete({CloudFileTaskState::GenericError, (*form).Why(), file});

    const Answer<ResultPostFileData> reply;
    const auto post = [=](PostFileForm parts) {
        return CloudRequests::UploadForRoom(email, room, std::move(parts), reply, onProgress);
    };
    co_await Send(file, std::move(**form), post, reply);
    if (*reply)
        co_return onComplete({._AssetFile = file, ._FileData = CopyOf(file, **reply)});
    Log::Warning("The upload for a room failed: " + (*reply).Why());
    onComplete(NotSent(file, (*reply).Why()));
}

void UserAssetsManager::DeleteTempCloudFile(const std::string& hash) {
    Run(CloudRequests::Delete(hash, {})); // else it goes with the room
}

void UserAssetsManager::FindSameInCloud(const AssetFile& file,
                                        Action<const std::optional<FileData>&> onComplete) {
    Run(FindSame(file, std::move(onComplete)));
}

Routine UserAssetsManager::FindSame(AssetFile file, Action<const std::optional<FileData>&> onComplete) {
    // The type is tested first because it comes from the local file and the cloud list may not
    // know it.
    const FileData* listed = _fileTypeRemoteDictionaries.Knows(file._FileType)
                                 ? _fileTypeRemoteDictionaries.OfType(file._FileType).Find(file._Name)
                                 : nullptr;
    if (!listed)
        co_return onComplete({});
    // Copied, since the pointer leads into a list that may be replaced during the comparison.
    const FileData other = *listed;
    const Answer<bool> areAlike;
    co_await CompareContents(file, other, areAlike);
    // A comparison that failed counts as no match: the caller gets a file only when the contents
    // were found equal.
    onComplete(*areAlike && **areAlike ? std::optional(other) : std::nullopt);
}

void UserAssetsManager::DeleteCloudFile(const std::string& name, const std::string& fileType,
                                        Action<const Result<>&> onComplete) {
    if (!_fileTypeRemoteDictionaries.Knows(fileType))
        return onComplete(Error("Invalid file type: " + fileType));
    const std::optional<FileData> file = FindInCloud(name, fileType);
    if (!file)
        return onComplete(Error("File does not exists: " + name));
    Run(DeleteFromCloud(*file, std::move(onComplete)));
}

// Takes the file by value and goes by its hash, so it removes just that one, also when Upload has
// already put another under the same name.
Routine UserAssetsManager::DeleteFromCloud(FileData file, Action<const Result<>&> onComplete) {
    const int user = _users;
    const Answer<CloudRequests::Deletion> deletion;
    co_await CloudRequests::Delete(file.unique_hash, deletion);
    // What isn't there any more needn't be deleted, so a 404 ends as a success.
    const bool wasGone = !*deletion && (*deletion).Why() == NotThere;
    if (!*deletion && !wasGone) {
        Run(RefreshCloudFiles({})); // it may have gone by another way
        Log::Warning("A file can't be deleted in the cloud: " + (*deletion).Why());
        co_return onComplete(Error("QX0370"));
    }
    if (user == _users) {
        // A listing under way may still hold the file, so it has to begin again.
        ++_cloudChanges;
        _fileTypeRemoteDictionaries.Forget(file);
        if (wasGone) // what that has made free isn't known, nor what is there instead
            Run(RefreshCloudFiles({}));
        else
            UpdateStorage((*deletion)->occupied_size);
    }
    onComplete({});
}

void UserAssetsManager::DownloadFile(const FileData& file, OnCloudFile onComplete, Existing existing,
                                     OnProgress onProgress) {
    // Comes between Download and the caller: the pair is noted before the caller is told, so a
    // list drawn in answer shows one file. Import goes without this and records no pair.
    const auto pair = [self = Handle(*this), user = _users, onComplete](const CloudFileTaskData& data) {
        if (data._State == CloudFileTaskState::Success && self && user == self->_users)
            self->_fileTypeIntersectingDictionaries[data._AssetFile->_FileType][data._AssetFile->_Name] = {
                data._FileData->unique_hash};
        onComplete(data);
    };
    Run(Download(file, pair, existing, std::move(onProgress)));
}

Routine UserAssetsManager::Download(FileData file, OnCloudFile onComplete, Existing existing,
                                    OnProgress onProgress) {
    // Captures by reference, which holds because it's only called within this routine, whose
    // arguments live as long as it does.
    const auto end = [&](CloudFileTaskState state, std::string why) {
        onComplete({state, std::move(why), {}, file});
    };
    if (!_fileTypeLocalDictionaries.contains(file.file_type))
        co_return end(CloudFileTaskState::NotSupportedError, "QX0506");
    // Has to come before the look for an existing file, as the name may change here. The caller
    // gets the file back under the new name.
    file.name = NameHere(file.name, file.file_type);
    // Spares fetching what couldn't be kept. AddLocalAssetFile checks again, since the name may be
    // taken during the transfer.
    if (existing == Existing::Keep && LocalAssetFileExists(file.name, file.file_type))
        co_return end(CloudFileTaskState::NameExistsError, "Already Exists");

    const int user = _users;
    const Answer<CloudFileContentRef> content;
    co_await CloudRequests::Fetch(file, content, onProgress);
    if (!*content) {
        Run(RefreshCloudFiles({})); // another device may have replaced or removed it
        co_return end(CloudFileTaskState::ServerError, "QX0346");
    }
    const CloudFileContentRef parts = **content;
    // Begins as a success with nothing in it, so a file without additional resources passes the
    // test below.
    const auto resources = std::make_shared<Result<std::string>>("");
    if (parts->additional_resources) {
        constexpr std::uint64_t Most = 1 << 30; // pictures that belong to one scene
        co_await Runtime::Current().Tasks().Run(
            [=] { *resources = Gunzipped(*parts->additional_resources, Most); });
    }
    // The user is checked before the write, because AddLocalAssetFile takes the folder of whoever
    // is there when it's called.
    if (!*resources || user != _users)
        co_return end(CloudFileTaskState::GenericError, "Save failed");

    // The document is handed on by reference from the fetched parts, not copied into the content.
    // The lambda holds the parts, so they last until the task has written them.
    AssetFileContent saved{.document = [parts](const auto& take) { return take(parts->file); },
                           .metaData = parts->thumbnail};
    if (parts->additional_resources)
        saved.resources = std::move(**resources);
    const Moment ended;
    const auto written = std::make_shared<AssetFileTaskData>();
    AddLocalAssetFile(
        file.name, file.file_type, std::move(saved),
        [=](const AssetFileTaskData& data) {
            *written = data;
            ended.Happen();
        },
        existing);
    // A refusal calls back before AddLocalAssetFile returns, so the moment may have happened
    // before this line waits for it.
    co_await ended;
    if (written->_State == AssetFileTaskState::NameExistsError)
        co_return end(CloudFileTaskState::NameExistsError, "Already Exists");
    // No file means that the write has failed. The details go to the log and the user gets the
    // text made from them.
    if (!written->_AssetFile) {
        Log::Warning(written->_Message);
        co_return end(CloudFileTaskState::StorageError, NotSaved::Text(written->_Message));
    }
    onComplete({._AssetFile = written->_AssetFile, ._FileData = file});
}

void UserAssetsManager::DownloadFileMetaData(const FileData& file,
                                             Action<const Result<std::string>&> onComplete) {
    Run(FetchMetaData(file.thumbnail, std::move(onComplete)));
}

Routine UserAssetsManager::FetchMetaData(std::string path, Action<const Result<std::string>&> onComplete) {
    while (_metaDataComing >= TextsAtOnce)
        co_await NextFrame();
    ++_metaDataComing;
    const Answer<std::string> text;
    co_await CloudRequests::FetchPart(path, text);
    // Given back before the caller is told, so a request it makes in answer finds the place free.
    --_metaDataComing;
    onComplete(*text);
}

void UserAssetsManager::DownloadFileFromHash(const std::string& hash, OnCloudFile onComplete,
                                             Existing existing, OnProgress onProgress) {
    Run(Import(hash, std::move(onComplete), existing, std::move(onProgress)));
}

Routine UserAssetsManager::Import(std::string hash, OnCloudFile onComplete, Existing existing,
                                  OnProgress onProgress) {
    const Answer<ResultGetFileData> shared;
    co_await CloudRequests::View(hash, shared);
    // Download answers for itself, so onComplete is called here only when the code led to nothing.
    if (*shared)
        co_await Download(**shared, onComplete, existing, onProgress);
    else
        onComplete({CloudFileTaskState::ServerError, WhyNotShared((*shared).Why())});
}

void UserAssetsManager::StreamFileFromHash(const std::string& hash,
                                           Action<const Result<CloudFileContentRef>&> onComplete) {
    // Two steps: the code is looked up, then the content fetched, and each ends in the one answer.
    // Nothing is written and no list changes.
    CheckFileTypeOfHash(hash, [onComplete](const Result<ResultGetFileData>& shared) {
        if (!shared)
            return onComplete(Error(shared.Why()));
        Run(CloudRequests::Fetch(*shared,
                                 [onComplete](const Result<CloudFileContentRef>& content) {
                                     // Whatever the fetch reports, the caller sees one general
                                     // text. A failure of the lookup was put into words by
                                     // CheckFileTypeOfHash and passes as it is.
                                     onComplete(content ? content : Error("QX0346"));
                                 },
                                 {}));
    });
}

void UserAssetsManager::CheckFileTypeOfHash(const std::string& hash,
                                            Action<const Result<ResultGetFileData>&> onComplete) {
    Run(CloudRequests::View(hash, [onComplete](const Result<ResultGetFileData>& shared) {
        onComplete(shared ? shared : Error(WhyNotShared(shared.Why())));
    }));
}
