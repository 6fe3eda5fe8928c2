#pragma once

#include "engine/Record.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

// What the service tells of files in the cloud.

/// Paths lead to its parts on the file server; those of resources are empty without any.
struct FileData {
    std::int32_t id = 0;
    std::string unique_hash; // whoever knows it may have the file
    std::string name;
    std::string thumbnail; // the metadata
    std::string file;      // the document
    std::string file_type;
    std::string additional_resources;
    std::string created_at, updated_at;
    RECORD(FileData, id, unique_hash, name, thumbnail, file, file_type, additional_resources, created_at,
           updated_at)
};

/// A file found by its hash.
struct ResultGetFileData : FileData {
    std::int32_t user_id = 0; // of its owner
    std::int64_t size = 0;
    RECORD_ON(FileData, ResultGetFileData, user_id, size)
};

/// Tells whether two documents are alike.
struct DocumentDigest {
    std::int64_t length = 0; // in bytes
    std::string sha256;      // as hexadecimal digits
    bool operator==(const DocumentDigest&) const = default;
    RECORD(DocumentDigest, length, sha256)
};

/// A file that has just been uploaded.
struct ResultPostFileData {
    std::int32_t id = 0;
    std::string unique_hash;
    std::string file_path;
    std::string additional_resources_path;
    std::string name;
    std::string thumbnail;
    std::int64_t occupied_size = 0; // of all the user's files, in KiB
    RECORD(ResultPostFileData, id, unique_hash, file_path, additional_resources_path, name, thumbnail,
           occupied_size)
};

/// The parts of a file as the cloud keeps them. They can be large.
struct CloudFileContent {
    std::string file, thumbnail;
    std::optional<std::string> additional_resources; // packed
};
using CloudFileContentRef = std::shared_ptr<const CloudFileContent>;
