#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

/// Gone with all that is in it when the test ends.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "vitrane-XXXXXX").string();
        _path = ::mkdtemp(name.data());
    }
    ~TemporaryFolder() {
        std::error_code ignored; // a file may vanish meanwhile
        std::filesystem::remove_all(_path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& Path() const { return _path; }
    std::filesystem::path operator/(const std::filesystem::path& name) const { return _path / name; }

private:
    std::filesystem::path _path;
};
