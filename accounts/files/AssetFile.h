#pragma once

#include "engine/Result.h"
#include "engine/files/Xml.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// What a user's file is to hold.
struct AssetFileContent {
    using Take = std::function<Engine::Result<>(std::string_view piece)>;

    /// Gives the document piece by piece, as it may be large. Runs on a background task.
    std::function<Engine::Result<>(const Take&)> document;
    std::string metaData;
    std::optional<std::string> resources;
};

/// A document that a user keeps on this device, with what belongs to it.
struct AssetFile {
    static constexpr std::string_view MetaDataSuffix = ".metadata", ResourcesSuffix = ".res";

    std::string _Name, _FileType;
    std::string _FilePath, _MetaDataPath;
    std::optional<std::string> _ResoursesPath;

    /// With resources if there are any.
    static AssetFile In(const std::filesystem::path& folder, const std::string& name,
                        const std::string& fileType);
    /// A document without its metadata doesn't count.
    bool IsThere() const;

    // Its parts, read anew each time. One without resources fails to give them.
    Engine::Result<std::string> GetFileBytes() const;
    Engine::Result<std::string> GetMetaDataBytes() const;
    Engine::Result<std::string> GetResoursesBytes() const;
    Engine::Result<std::string> GetFileString() const { return GetFileBytes(); }
    Engine::Result<std::string> GetMetaDataString() const { return GetMetaDataBytes(); }
    Engine::Result<std::string> GetResoursesString() const { return GetResoursesBytes(); }
    template <class T> Engine::Result<T> GetFileXML() const { return FromText<T>(GetFileBytes()); }
    template <class T> Engine::Result<T> GetMetaDataXML() const { return FromText<T>(GetMetaDataBytes()); }
    template <class T> Engine::Result<T> GetResoursesXML() const { return FromText<T>(GetResoursesBytes()); }
    /// Leaves the record as it is where that fails.
    template <class T> bool TryGetResoursesXML(T& resources) const {
        Engine::Result<T> read = GetResoursesXML<T>();
        if (read)
            resources = std::move(*read);
        return bool(read);
    }

    /// For people: a line for each member.
    std::string ToString() const;

    /// An old content goes only when the new one is on the disk as a whole.
    Engine::Result<> Write(const AssetFileContent& content) const;
    Engine::Result<> Delete() const;

private:
    template <class T> static Engine::Result<T> FromText(const Engine::Result<std::string>& text) {
        return text ? Engine::FromXml<T>(*text, T::RecordName) : Engine::Error(text.Why());
    }
};
