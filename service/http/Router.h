#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Service {

struct Question {
    std::string method;
    std::vector<std::string> names;           // what stood in the places of the route's "*", decoded
    std::map<std::string, std::string> query; // decoded
    std::string body;
    std::map<std::string, std::string> texts; // of a form, by name
    /// The form's files by name. They go after the answer, unless it has moved them to a place of their own.
    std::map<std::string, std::filesystem::path> files;
    std::map<std::string, std::string> digests; // SHA-256 of each, in hexadecimal digits
    std::string encodings;                      // that the asker understands: "gzip, br"
    std::string accountKey;                     // what a sign-in has given him
    bool hasCredential = false;                 // the installation's
    std::string address;                        // of the asker's machine
    std::string server;                         // as the asking program reaches it, "http://127.0.0.1:8080"
    /// Few questions are answered at a time. Whoever waits or takes long calls this before.
    std::function<void()> letOthersGoOn = [] {};
    /// Whether the asker still waits for the answer; any thread may ask.
    std::function<bool()> isAwaited = [] { return true; };
};

struct Answer {
    std::string body;
    std::string type = "application/json";
    int status = 200;
    std::filesystem::path file; // its bytes are the body
    bool isContent = false;     // the file; what users bring is sent as it lies there
    std::vector<std::pair<std::string, std::string>> headers{};
};

inline Answer NotFound() { return {"Not found", "text/plain", 404}; }

/// That a question's files take while they arrive, and until it is answered.
class Space {
public:
    virtual ~Space() = default;
    /// Tells why there isn't so much more.
    virtual std::optional<Answer> Take(std::uint64_t bytes) = 0;
};

enum class Asker {
    Anybody,
    Page,       // of this service, or the application
    Application // shows the installation's credential, or has signed in
};

/// Which question is answered by what.
class Router {
public:
    using Answering = std::function<Answer(const Question&)>;

    /// Whether he may ask this, by the names and his account's key alone.
    using Judging = std::function<bool(const Question&)>;

    /// For the files of somebody who may ask this, by the same. Without it none are taken.
    using Spacing = std::function<std::unique_ptr<Space>(const Question&)>;

    /// In `path`, "*" stands for one segment, and "**" at its end for all that follow.
    void Add(std::string method, std::string path, Asker asker, Answering answering, Judging mayAsk = {},
             Spacing space = {});

    struct Found {
        const Answering* answering;
        const Judging* mayAsk; // empty: whoever `asker` names
        const Spacing* space;
        Asker asker;
        std::vector<std::string> names;
    };
    /// The path as it was sent: it is split before it is decoded, so a name may hold a "/".
    std::optional<Found> Find(std::string_view method, std::string_view path) const;

private:
    struct Route {
        std::string method;
        std::vector<std::string> segments;
        Asker asker;
        Answering answering;
        Judging mayAsk;
        Spacing space;
    };
    std::vector<Route> _routes;
};

/// None for a text that isn't escaped properly.
std::optional<std::string> Decoded(std::string_view segment);

} // namespace Service
