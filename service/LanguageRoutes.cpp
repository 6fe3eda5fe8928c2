/*
 * Answers three GET routes that anybody may ask: the list of languages, the file of one language
 * and one embedded file of the quiz. Each handler comes by an optional text, which Text turns into
 * an answer of the given type, or into NotFound when there is none.
 */
#include "service/LanguageRoutes.h"

#include "core/content/LanguageSources.h"
#include "engine/Embedded.h"

namespace Service {

namespace {

Answer Text(std::optional<std::string> text, const char* type) {
    return text ? Answer{std::move(*text), type} : NotFound();
}

std::optional<std::string> LanguageFile(const std::string& name) {
    constexpr int Most = 100;
    // The first path that ends in the name decides, even when it has no texts.
    for (int index = 0; index < Most; ++index) {
        // The slash makes the whole name count: "nch.txt" doesn't find a path that ends in
        // "/French.txt".
        if (!Languages::LanguageFilePath(index).ends_with("/" + name))
            continue;
        const auto texts = Languages::AuthoredTexts(index);
        return texts ? std::optional(Languages::ToLanguageFile(*texts)) : std::nullopt;
    }
    return std::nullopt;
}

} // namespace

void AddLanguageRoutes(Router& router) {
    router.Add("GET", "/files/Dorv2024/Test_Lang_Versions.txt", Asker::Anybody, [](const Question& question) {
        return Text(Languages::LanguageList(question.server), "text/plain");
    });
    router.Add("GET", "/files/languages/*", Asker::Anybody,
               [](const Question& question) { return Text(LanguageFile(question.names[0]), "text/plain"); });
    router.Add("GET", "/files/Assets/QuizLanguagesXml/*", Asker::Anybody, [](const Question& question) {
        return Text(Engine::ReadEmbedded("content/quiz/" + question.names[0]), "application/xml");
    });
}

} // namespace Service
