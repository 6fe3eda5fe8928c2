/*
 * Looks up by path which trouble a test has ordered, and appends what was asked to a file of
 * requests. When the file of troubles can't be read or parsed, that is logged and counts as no
 * trouble.
 */
#include "service/http/Trial.h"

#include "engine/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <fstream>

namespace Service {

namespace {

struct RecordedRequest {
    std::string method, path, body;
    std::map<std::string, std::size_t> parts; // of a form, with their sizes
    RECORD(RecordedRequest, method, path, body, parts)
};

} // namespace

Trouble Trial::TroubleWith(std::string_view path) const {
    const Engine::Result<std::string> text = Engine::ReadFile(_file);
    const auto troubles = text ? Engine::FromJson<std::map<std::string, Trouble>>(*text)
                               : Engine::Result<std::map<std::string, Trouble>>(Engine::Error(text.Why()));
    if (!troubles) {
        Engine::Log::Error("No trial: " + troubles.Why());
        return {};
    }
    std::size_t longest = 0;
    Trouble trouble;
    // With `/api/` and `/api/dynamic-links/` in the file, the path `/api/dynamic-links/x` matches
    // both, and 19 characters win over 5. An empty beginning matches every path and gives way to
    // any longer one that fits.
    for (const auto& [beginning, described] : *troubles) {
        if (path.starts_with(beginning) && beginning.size() >= longest) {
            longest = beginning.size();
            trouble = described;
        }
    }
    return trouble;
}

void Trial::Record(const Question& question, std::string_view path) {
    RecordedRequest record{question.method, std::string(path), question.body};
    for (const auto& [name, text] : question.texts)
        record.parts.emplace(name, text.size());
    for (const auto& [name, file] : question.files)
        record.parts.emplace(name, std::filesystem::file_size(file));
    // Keeps the lines of requests that are recorded at the same time from mixing.
    const std::lock_guard lock(_mutex);
    std::ofstream(_file.string() + ".requests", std::ios::app) << Engine::ToJson(record) << std::endl;
}

} // namespace Service
