/*
 * Serves catalogues and payloads, language lists and files, quiz questions and a help page to
 * anybody who asks. Each handler looks for the name in Content, among the languages or in the
 * embedded files, and Text or File makes an answer of the result, or NotFound() when there is
 * none.
 */
#include "service/routes/ContentRoutes.h"

#include "core/content/LanguageSources.h"
#include "engine/files/Embedded.h"

namespace Service {

namespace {

Answer Text(std::optional<std::string> text, const char* type) {
    return text ? Answer{std::move(*text), type} : NotFound();
}

/// Only what is there under exactly this name: no path is put together from a request.
std::optional<std::string> Authored(const std::string& folder, const std::string& name) {
    for (const std::string& path : Engine::EmbeddedIn(folder)) {
        if (path == folder + "/" + name)
            return Engine::ReadEmbedded(path);
    }
    return std::nullopt;
}

std::optional<std::string> LanguageFile(const std::string& name) {
    // Bounds the search: a language with an index of 100 or more isn't found.
    constexpr int Most = 100;
    for (int index = 0; index < Most; ++index) {
        // The slash makes the whole file name count: "man.xml" doesn't fit a path that ends in
        // "/German.xml".
        if (!Languages::LanguageFilePath(index).ends_with("/" + name))
            continue;
        const auto texts = Languages::AuthoredTexts(index);
        return texts ? std::optional(Languages::ToLanguageFile(*texts)) : std::nullopt;
    }
    return std::nullopt;
}

Answer File(const std::optional<std::filesystem::path>& file, const char* type) {
    return file ? Answer{.type = type, .file = *file, .isContent = true} : NotFound();
}

} // namespace

void AddContentRoutes(Router& router, const Content& content) {
    const std::string path = ContentPath;
    // The handlers keep a reference to `content` beyond this call, so it has to live as long as
    // the router uses them.
    router.Add("GET", path + "*", Asker::Anybody, [&](const Question& question) {
        return File(content.Find(question.names[0]), "application/json");
    });
    router.Add("GET", path + "payloads/*", Asker::Anybody, [&](const Question& question) {
        return File(content.FindPayload(question.names[0]), "application/octet-stream");
    });
    router.Add("GET", "/files/Dorv2024/Test_Lang_Versions.txt", Asker::Anybody, [](const Question& question) {
        return Text(Languages::LanguageList(question.server), "text/plain; charset=utf-8");
    });
    router.Add("GET", "/files/languages/*", Asker::Anybody,
               [](const Question& question) { return Text(LanguageFile(question.names[0]), "text/plain"); });
    router.Add("GET", "/files/Assets/QuizLanguagesXml/*", Asker::Anybody, [&](const Question& question) {
        return File(content.FindQuestions(question.names[0]), "application/xml");
    });
    router.Add("GET", "/knowledge-base/", Asker::Anybody, [](const Question&) {
        return Text(Authored("content/help", "index.html"), "text/html; charset=utf-8");
    });
}

} // namespace Service
