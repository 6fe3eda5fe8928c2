#include "service/PageRoutes.h"

#include <array>

namespace Service {

namespace {

constexpr std::array<std::pair<std::string_view, const char*>, 5> Types = {{
    {".html", "text/html; charset=utf-8"},
    {".js", "text/javascript; charset=utf-8"},
    {".wasm", "application/wasm"},
    {".png", "image/png"},
    {"", "font/sfnt"},
}};

/// Only what lies there under exactly this name: no path is put together from a request.
Answer Packed(const std::filesystem::path& folder, const std::string& name, const char* caching) {
    std::error_code missing; // a folder that isn't there holds nothing
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().filename() != name || !entry.is_regular_file(missing))
            continue;
        Answer answer{.file = entry.path()};
        for (const auto& [ending, type] : Types) {
            if (name.ends_with(ending)) {
                answer.type = type;
                break;
            }
        }
        answer.headers = {{"Content-Encoding", "gzip"},
                          {"Cache-Control", caching},
                          // Without these a browser gives a page no threads.
                          {"Cross-Origin-Opener-Policy", "same-origin"},
                          {"Cross-Origin-Embedder-Policy", "require-corp"},
                          {"Cross-Origin-Resource-Policy", "same-origin"}};
        return answer;
    }
    return NotFound();
}

} // namespace

void AddPageRoutes(Router& router, const std::filesystem::path& folder) {
    // The page asks for all else by its content, so that this may be kept for good.
    constexpr const char *Anew = "no-cache", *ForGood = "public, max-age=31536000, immutable";
    router.Add("GET", "/", Asker::Anybody,
               [=](const Question&) { return Packed(folder, "index.html", Anew); });
    router.Add("GET", "/page/*", Asker::Anybody,
               [=](const Question& question) { return Packed(folder, question.names[0], ForGood); });
    router.Add("GET", "/page/fonts/*", Asker::Anybody, [=](const Question& question) {
        return Packed(folder / "fonts", question.names[0], ForGood);
    });
}

} // namespace Service
