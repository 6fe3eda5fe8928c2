/*
 * Gives a browser files that lie compressed on the disk, and compresses nothing itself. The routes
 * differ in folder and caching and leave the rest to `Packed`, which picks the copy, its type and
 * the headers.
 */
#include "service/routes/PageRoutes.h"

#include "service/Content.h"

#include <algorithm>
#include <array>

namespace Service {

namespace {

// The first ending that fits wins, and the empty one fits every name. So it has to stay last, and
// a search here never comes back without a result.
constexpr std::array<std::pair<std::string_view, const char*>, 6> Types = {{
    {".html", "text/html; charset=utf-8"},
    {".js", "text/javascript; charset=utf-8"},
    {".wasm", "application/wasm"},
    {".png", "image/png"},
    {".txt", "text/plain; charset=utf-8"},
    {"", "font/sfnt"}, // all others
}};

Answer Packed(const std::filesystem::path& folder, const std::string& name, const char* caching,
              const std::string& encodings) {
    // A brotli copy lies beside the plain name with ".br" added. Without one, or when the browser
    // doesn't name "br", the plain name is sent, and its content is announced as gzip.
    const bool isSmaller = encodings.find("br") != encodings.npos && FindIn(folder, name + ".br");
    const std::optional<std::filesystem::path> file = FindIn(folder, name + (isSmaller ? ".br" : ""));
    if (!file)
        return NotFound();
    const auto* type =
        std::ranges::find_if(Types, [&](const auto& known) { return name.ends_with(known.first); });
    // `Vary` keeps a cache on the way from handing the brotli copy to a browser that can't read
    // it.
    return {.type = type->second,
            .file = *file,
            .headers = {{"Content-Encoding", isSmaller ? "br" : "gzip"},
                        {"Vary", "Accept-Encoding"},
                        {"Cache-Control", caching},
                        // Without these a browser gives a page no threads.
                        {"Cross-Origin-Opener-Policy", "same-origin"},
                        {"Cross-Origin-Embedder-Policy", "require-corp"},
                        {"Cross-Origin-Resource-Policy", "same-origin"}}};
}

} // namespace

void AddPageRoutes(Router& router, const std::filesystem::path& folder) {
    // The page asks for all else by its content, so that this may be kept for good.
    constexpr const char *Anew = "no-cache", *ForGood = "public, max-age=31536000, immutable";
    router.Add("GET", "/", Asker::Anybody, [=](const Question& question) {
        Answer page = Packed(folder, "index.html", Anew, question.encodings);
        // Only the text changes; the status stays that of `NotFound`.
        if (page.status == NotFound().status)
            page.body = "There is no page for browsers yet.";
        return page;
    });
    router.Add("GET", "/page/*", Asker::Anybody, [=](const Question& question) {
        return Packed(folder, question.names[0], ForGood, question.encodings);
    });
    router.Add("GET", "/page/fonts/*", Asker::Anybody, [=](const Question& question) {
        return Packed(folder / "fonts", question.names[0], ForGood, question.encodings);
    });
}

} // namespace Service
