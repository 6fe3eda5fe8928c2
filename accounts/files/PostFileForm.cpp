#include "accounts/files/PostFileForm.h"

#include "engine/Files.h"
#include "engine/Gzip.h"

using namespace Engine;

Result<PostFileForm> PostFileForm::Of(const AssetFile& file) {
    Result<std::string> document = ReadFile(file._FilePath), metaData = file.GetMetaDataString();
    if (!document || !metaData)
        return Error(document ? metaData.Why() : document.Why());
    PostFileForm form{.file = std::move(*document),
                      .name = file._Name,
                      .thumbnail = std::move(*metaData),
                      .file_type = file._FileType};
    if (file._ResoursesPath) {
        const Result<std::string> resources = ReadFile(*file._ResoursesPath);
        if (!resources)
            return Error(resources.Why());
        form.additional_resources = Gzipped(*resources);
    }
    return form;
}

std::vector<FormPart> PostFileForm::ToMultipartForm() && {
    // Only parts with a file's name travel as files.
    std::vector<FormPart> parts = {
        {.name = "file", .fileName = "file", .content = std::move(file)},
        {.name = "name", .content = std::move(name)},
        {.name = "thumbnail", .fileName = "thumbnail", .content = std::move(thumbnail)}};
    if (additional_resources)
        parts.push_back({.name = "additional_resources",
                         .fileName = "additional_resources",
                         .content = std::move(*additional_resources)});
    parts.push_back({.name = "file_type", .content = std::move(file_type)});
    return parts;
}

bool PostFileForm::CheckStorageSize(std::int64_t currentStorage, std::int64_t maximumStorage) const {
    constexpr float KiB = 1.0f / 1024;
    return float(file.size()) * KiB + float(currentStorage) > float(maximumStorage);
}
