#include "service/http/Packing.h"

#include "engine/files/Files.h"
#include "engine/files/Gzip.h"

#include <algorithm>
#include <fstream>
#include <utility>

namespace Service {

namespace {

constexpr std::uintmax_t Largest = 16 * 1024 * 1024; // they are packed in memory

/// Documents of all kinds begin so.
bool IsText(std::string_view beginning) {
    constexpr std::string_view Mark = "\xEF\xBB\xBF";
    if (beginning.starts_with(Mark))
        beginning.remove_prefix(Mark.size());
    return beginning.starts_with('<') || beginning.starts_with('{') || beginning.starts_with('[');
}

bool IsTextFile(const std::filesystem::path& file) {
    char beginning[4] = {};
    std::ifstream(file, std::ios::binary).read(beginning, sizeof beginning);
    std::error_code gone; // as is its text
    return IsText({beginning, sizeof beginning}) && std::filesystem::file_size(file, gone) <= Largest;
}

} // namespace

void PackText(Answer& answer) {
    const bool isPacked = std::ranges::any_of(
        answer.headers, [](const auto& header) { return header.first == "Content-Encoding"; });
    if (isPacked || answer.status != 200)
        return;
    if (!answer.file.empty() && IsTextFile(answer.file)) {
        if (Engine::Result<std::string> text = Engine::ReadFile(answer.file)) {
            answer.body = std::move(*text);
            answer.file.clear();
        }
    }
    if (!answer.file.empty() || !IsText(answer.body))
        return;
    std::string packed = Engine::Gzipped(answer.body);
    if (packed.size() >= answer.body.size()) // browsers hold it against the length that they expect
        return;
    answer.body = std::move(packed);
    answer.headers.emplace_back("Content-Encoding", "gzip");
    answer.headers.emplace_back("Vary", "Accept-Encoding");
}

} // namespace Service
