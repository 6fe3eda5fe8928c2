#pragma once

#include "engine/Record.h"
#include "service/http/Router.h"

#include <filesystem>
#include <mutex>
#include <optional>
#include <string>

namespace Service {

/// What goes wrong with a reply.
struct Trouble {
    float delay = 0;                  // seconds before it
    std::optional<int> status;        // instead of the real one
    std::optional<std::string> reply; // instead of the real one; "{server}" becomes the service's address
    std::optional<int> cut;           // the connection breaks off behind so many bytes
    RECORD(Trouble, delay, status, reply, cut)
};

/// Makes the service misbehave, for tests. The file tells the trouble by the beginning of a path, of which
/// the longest counts: {"/api/dynamic-links/": {"delay": 2, "status": 500}}. It is read again for every
/// request. All requests are recorded in a file beside it, with ".requests" behind its name, one a line. A
/// folder with ".content" behind it is served in place of the built content.
class Trial {
public:
    explicit Trial(std::filesystem::path file) : _file(std::move(file)) {}

    std::filesystem::path ContentFolder() const { return _file.string() + ".content"; }
    Trouble TroubleWith(std::string_view path) const;
    /// Without the query, which may hold a password.
    void Record(const Question& question, std::string_view path);

private:
    std::filesystem::path _file;
    std::mutex _mutex;
};

} // namespace Service
