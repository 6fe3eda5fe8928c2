#include "service/http/Packing.h"

#include "engine/files/Cipher.h"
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

Packing::Packing(std::filesystem::path folder) : _folder(std::move(folder)) {
    std::error_code missing; // there was no service here before
    std::filesystem::remove_all(_folder, missing);
}

void Packing::Pack(Answer& answer) {
    const bool isPacked = std::ranges::any_of(
        answer.headers, [](const auto& header) { return header.first == "Content-Encoding"; });
    if (isPacked || answer.status != 200)
        return;
    if (!answer.file.empty()) {
        std::optional<std::filesystem::path> packed;
        if (answer.isContent && IsTextFile(answer.file))
            packed = PackedFile(answer.file);
        if (!packed)
            return;
        answer.file = std::move(*packed);
    } else {
        if (!IsText(answer.body))
            return;
        std::string packed = Engine::Gzipped(answer.body);
        if (packed.size() >= answer.body.size()) // browsers hold it against the length that they expect
            return;
        answer.body = std::move(packed);
    }
    answer.headers.emplace_back("Content-Encoding", "gzip");
    answer.headers.emplace_back("Vary", "Accept-Encoding");
}

std::optional<std::filesystem::path> Packing::PackedFile(const std::filesystem::path& file) {
    std::error_code gone; // then it can't be read either
    const auto written = std::filesystem::last_write_time(file, gone).time_since_epoch().count();
    const std::filesystem::path packed =
        _folder / Engine::ToHex(Engine::Sha256(file.string() + '\0' + std::to_string(written)));
    const std::lock_guard lock(_mutex);
    if (std::filesystem::exists(packed, gone))
        return packed;
    const Engine::Result<std::string> text = Engine::ReadFile(file);
    if (!text)
        return std::nullopt;
    const std::string bytes = Engine::Gzipped(*text);
    std::filesystem::create_directories(_folder, gone); // else writing tells
    if (bytes.size() >= text->size() || !Engine::WriteFile(packed, bytes, Engine::Readers::Owner))
        return std::nullopt;
    return packed;
}

} // namespace Service
