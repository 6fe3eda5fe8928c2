/*
 * Keeps a document as up to three files in one folder: the document under its bare name, and its
 * metadata and resources under that name plus a suffix. In works out the paths without reading any
 * content, and the getters then go to the disk through them. Write fills a replacement for each
 * part first and moves them together only once each has been flushed, so a failure while filling
 * leaves the old files in place. Delete starts with the document, and IsThere asks for both the
 * document and its metadata.
 */
#include "accounts/files/AssetFile.h"

#include "engine/files/Files.h"

#include <filesystem>

using namespace Engine;

namespace {

// A file that isn't there counts as removed, since std::filesystem::remove sets no error for it.
Result<> Remove(const std::string& file) {
    std::error_code failure;
    std::filesystem::remove(file, failure);
    return failure ? Error(file + " can't be deleted: " + failure.message()) : Result<>();
}

bool IsFile(const std::string& path) {
    std::error_code unknown; // then there is nothing to be read either
    return std::filesystem::is_regular_file(path, unknown);
}

/// Waits until the disk has it.
Result<> Fill(FileReplacement& file, std::string_view content) {
    const Result<> written = file.Append(content);
    return written ? file.Flush() : written;
}

} // namespace

AssetFile AssetFile::In(const std::filesystem::path& folder, const std::string& name,
                        const std::string& fileType) {
    const std::string path = (folder / name).string();
    const std::string resources = path + std::string(ResourcesSuffix);
    // The metadata path is set even if there is no such file, but the resources path only if one
    // lies there now. So "a" gives "a.metadata" in any case, and "a.res" only when it is found.
    return {name, fileType, path, path + std::string(MetaDataSuffix),
            IsFile(resources) ? std::optional(resources) : std::nullopt};
}

bool AssetFile::IsThere() const { return IsFile(_FilePath) && IsFile(_MetaDataPath); }

Result<std::string> AssetFile::GetFileBytes() const { return ReadFile(_FilePath); }
Result<std::string> AssetFile::GetMetaDataBytes() const { return ReadFile(_MetaDataPath); }
Result<std::string> AssetFile::GetResoursesBytes() const {
    return _ResoursesPath ? ReadFile(*_ResoursesPath) : Error(_Name + " has no resources");
}

std::string AssetFile::ToString() const {
    const auto shown = [](const std::string& value) { return value.empty() ? "NA" : value; };
    return "Name: " + shown(_Name) + ",\n type: " + shown(_FileType) + ",\n file path: " + shown(_FilePath) +
           ",\n meta data path: " + shown(_MetaDataPath) +
           ",\n resourses path:  " + shown(_ResoursesPath.value_or(""));
}

Result<> AssetFile::Write(const AssetFileContent& content) const {
    FileReplacement document(_FilePath), metaData(_MetaDataPath);
    std::optional<FileReplacement> resources;
    Result<> written = content.document([&](std::string_view piece) { return document.Append(piece); });
    // The document came in pieces, so it is flushed once after the last of them; the other parts
    // are written in one go by Fill.
    if (written)
        written = document.Flush();
    if (written)
        written = Fill(metaData, content.metaData);
    // Built anew rather than taken from _ResoursesPath, which is empty if there were no resources
    // when this record was made.
    const std::string resourcesPath = _FilePath + std::string(ResourcesSuffix);
    if (written && content.resources)
        written = Fill(resources.emplace(resourcesPath), *content.resources);

    if (!written)
        return written;
    // A failed Fill has returned above, so an empty `resources` can only mean that the new content
    // has none.
    if (!resources) // those of the old one go
        return FileReplacement::MoveTogether({&metaData, &document}, resourcesPath);
    return FileReplacement::MoveTogether({&metaData, &*resources, &document});
}

Result<> AssetFile::Delete() const {
    Result<> deleted = Remove(_FilePath); // first, as without it the others count for nothing
    if (deleted)
        deleted = Remove(_MetaDataPath);
    // Each step needs the one before it: if the document can't be deleted, its metadata and
    // resources stay with it.
    return deleted && _ResoursesPath ? Remove(*_ResoursesPath) : deleted;
}
