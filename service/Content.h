#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Service {

/// A file that lies there under exactly this name: no path is put together from a request.
std::optional<std::filesystem::path> FindIn(const std::filesystem::path& folder, const std::string& name);

/// Catalogues and their payloads, as they were built. They may be built anew while the service runs.
class Content {
public:
    explicit Content(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// Another one for other content; "0" when there is none.
    std::string Number() const;
    /// Names of the catalogues' files, sorted.
    std::vector<std::string> Catalogues() const;
    /// A catalogue or its hash.
    std::optional<std::filesystem::path> Find(const std::string& name) const { return FindIn(_folder, name); }
    std::optional<std::filesystem::path> FindPayload(const std::string& hash) const;
    /// The quiz's questions: "German.xml".
    std::optional<std::filesystem::path> FindQuestions(const std::string& name) const {
        return FindIn(_folder / "quiz", name);
    }

private:
    std::filesystem::path _folder;
};

} // namespace Service
