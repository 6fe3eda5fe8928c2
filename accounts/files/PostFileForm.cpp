/*
 * Turns a file on this device into the parts of an upload request. Of reads its parts into memory
 * and packs the resources, CheckStorageSize compares the document with the space that is left, and
 * ToMultipartForm gives the contents away. The check therefore has to come before the conversion.
 */
#include "accounts/files/PostFileForm.h"

#include "engine/files/Files.h"
#include "engine/files/Gzip.h"

using namespace Engine;

Result<PostFileForm> PostFileForm::Of(const AssetFile& file) {
    Result<std::string> document = ReadFile(file._FilePath), metaData = file.GetMetaDataString();
    // Either failure ends it, and the document's reason goes first if both can't be read.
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

// Can be called only on an rvalue, because the contents, which may be large, are moved into the
// parts and not copied. The form is spent afterwards.
std::vector<FormPart> PostFileForm::ToMultipartForm() && {
    std::vector<FormPart> parts;
    const auto add = [&parts](const char* part, std::string& content) {
        parts.push_back({.name = part, .content = std::move(content)});
    };
    const auto addFile = [&](const char* part, std::string& content) {
        add(part, content);
        // Works on the part that `add` has just put at the end, so the order of these two matters.
        parts.back().fileName = part; // only parts with one travel as files
    };
    addFile("file", file);
    add("name", name);
    addFile("thumbnail", thumbnail);
    if (additional_resources)
        addFile("additional_resources", *additional_resources);
    add("file_type", file_type);
    // Sent only when a file is to be replaced.
    if (!replaces.empty())
        add("replaces", replaces);
    return parts;
}

bool PostFileForm::CheckStorageSize(std::int64_t currentStorage, std::int64_t maximumStorage) const {
    constexpr float KiB = 1.0f / 1024;
    // Only the document's size is added. With 99 of 100 KiB in use, 2048 bytes make 101 and are
    // too much, while 1024 bytes make exactly 100 and still fit.
    return float(file.size()) * KiB + float(currentStorage) > float(maximumStorage);
}
