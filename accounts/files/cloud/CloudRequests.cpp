#include "accounts/files/cloud/CloudRequests.h"

#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "engine/Runtime.h"
#include "engine/Text.h"

#include <memory>
#include <vector>

using namespace Engine;
using namespace Brantor::Utilities::Web;

namespace {

const ServiceAddresses& Services() { return *Runtime::Current().Single<ServiceAddresses>(); }

std::string FilesOf(const std::string& owner) {
    return Services().Account() + "/api/nuvelta/files/" + PercentEncoded(owner);
}

/// Empty for a path that leads elsewhere.
std::string AddressOfPart(const std::string& path) {
    std::string address = Services().Files() + "/files/nuvelta_files";
    for (const std::string_view segment : Split(path, '/')) {
        if (segment.empty() || segment == "." || segment == "..")
            return {};
        address += "/" + PercentEncoded(segment);
    }
    return address;
}

template <class T> Action<const std::string&> Failing(CloudRequests::OnResult<T> onResult) {
    return [onResult](const std::string& why) { onResult(Error(why)); };
}

Routine Post(std::string address, PostFileForm form, CloudRequests::OnResult<ResultPostFileData> onResult,
             CloudRequests::OnProgress onProgress) {
    return WebUtilities::MakeGenericPostRequest<ResultPostFileData>(
        std::move(address), std::move(form).ToMultipartForm(),
        [onResult](const ResultPostFileData& reply) { onResult(reply); },
        Failing<ResultPostFileData>(onResult), {}, std::move(onProgress));
}

template <class T> Routine Get(std::string address, CloudRequests::OnResult<T> onResult) {
    const auto read = [onResult](const ResponseBody<T>& reply) {
        onResult(reply.data ? Result<T>(*reply.data) : Error("The reply tells nothing."));
    };
    return WebUtilities::MakeGetDataRequest<ResponseBody<T>>(std::move(address), read, Failing<T>(onResult));
}

Routine Load(const std::string& path, Action<std::string> onBytes, Action<const std::string&> onError,
             CloudRequests::OnProgress onProgress) {
    const std::string address = AddressOfPart(path);
    if (address.empty()) {
        onError("This leads to no file: " + path);
        return {};
    }
    return WebUtilities::LoadFileFromLink(address, std::move(onBytes), std::move(onError), {},
                                          std::move(onProgress));
}

} // namespace

Routine CloudRequests::List(const std::string& email, int page, OnResult<Listing> onResult) {
    return Get<Listing>(FilesOf(email) + "/?per_page=100&page=" + std::to_string(page), std::move(onResult));
}

bool CloudRequests::CanComeLater(const std::string& trouble) {
    return !Services().Account().empty() && !trouble.starts_with("HTTP 4"); // that was refused
}

Routine CloudRequests::Upload(const std::string& email, PostFileForm form,
                              OnResult<ResultPostFileData> onResult, OnProgress onProgress) {
    return Post(FilesOf(email), std::move(form), std::move(onResult), std::move(onProgress));
}

Routine CloudRequests::UploadForRoom(const std::string& email, const std::string& room, PostFileForm form,
                                     OnResult<ResultPostFileData> onResult, OnProgress onProgress) {
    return Post(FilesOf(email) + "/rooms/" + PercentEncoded(room), std::move(form), std::move(onResult),
                std::move(onProgress));
}

Routine CloudRequests::Delete(const std::string& hash, OnResult<Deletion> onResult) {
    const auto read = [onResult](const Reply& reply) { onResult(FromJson<Deletion>(reply.body)); };
    return WebUtilities::MakeDeleteRequest(FilesOf(hash), read, Failing<Deletion>(onResult));
}

Routine CloudRequests::View(const std::string& hash, OnResult<ResultGetFileData> onResult) {
    const std::string_view code = Trimmed(hash); // blanks come along from a message
    return Get<ResultGetFileData>(FilesOf(std::string(code)) + "/view", std::move(onResult));
}

Routine CloudRequests::AskForDigest(const std::string& hash, OnResult<DocumentDigest> onResult) {
    return Get<DocumentDigest>(FilesOf(hash) + "/digest", std::move(onResult));
}

Routine CloudRequests::FetchPart(const std::string& path, OnResult<std::string> onResult) {
    return Load(path, [onResult](std::string bytes) { onResult(std::move(bytes)); },
                Failing<std::string>(onResult), {});
}

Routine CloudRequests::Fetch(FileData file, OnResult<CloudFileContentRef> onResult, OnProgress onProgress) {
    const auto content = std::make_shared<CloudFileContent>();
    const auto trouble = std::make_shared<std::string>();
    std::vector<Running> fetches;
    const auto fetch = [&](const std::string& path, std::string& part, OnProgress shown) {
        fetches.push_back(Runtime::Current().Scene().Routines().Start(Load(
            path, [content, &part](std::string bytes) { part = std::move(bytes); },
            [trouble](const std::string& why) { *trouble = why; }, std::move(shown))));
    };
    fetch(file.file, content->file, onProgress); // the others are small
    fetch(file.thumbnail, content->thumbnail, {});
    if (!file.additional_resources.empty())
        fetch(file.additional_resources, content->additional_resources.emplace(), {});
    for (const Running& each : fetches)
        co_await each;
    if (trouble->empty())
        onResult(CloudFileContentRef(content));
    else
        onResult(Error(*trouble));
}
