#pragma once

#include "accounts/files/CloudRecords.h"
#include "accounts/files/PostFileForm.h"
#include "accounts/web/WebRecords.h"
#include "engine/Event.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <string>

/// What the service does with files in the cloud. Each answers once, before its routine ends.
class CloudRequests {
public:
    template <class T> using OnResult = Engine::Action<const Engine::Result<T>&>;
    using OnProgress = Engine::Action<float>;
    using Listing = Brantor::Utilities::Web::FileListingPagedData<FileData>;
    using Deletion = Brantor::Utilities::Web::DeleteResponce;

    /// A page of them; pages count from 1. `CloudListing` puts them together.
    static Engine::Routine List(const std::string& email, int page, OnResult<Listing> onResult);
    /// Whether it is of use to ask the same again after this trouble.
    static bool CanComeLater(const std::string& trouble);
    static Engine::Routine Upload(const std::string& email, PostFileForm form,
                                  OnResult<ResultPostFileData> onResult, OnProgress onProgress);
    /// A copy that goes with this room, and is listed nowhere.
    static Engine::Routine UploadForRoom(const std::string& email, const std::string& room, PostFileForm form,
                                         OnResult<ResultPostFileData> onResult, OnProgress onProgress);
    static Engine::Routine Delete(const std::string& hash, OnResult<Deletion> onResult);
    /// What stands behind a share code.
    static Engine::Routine View(const std::string& hash, OnResult<ResultGetFileData> onResult);
    static Engine::Routine AskForDigest(const std::string& hash, OnResult<DocumentDigest> onResult);
    /// All parts or none.
    static Engine::Routine Fetch(FileData file, OnResult<CloudFileContentRef> onResult,
                                 OnProgress onProgress);
    static Engine::Routine FetchPart(const std::string& path, OnResult<std::string> onResult);
};
