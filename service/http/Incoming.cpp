#include "service/http/Incoming.h"

namespace Service {

namespace {

constexpr std::size_t MostText = 64 * 1024; // in memory, of each who asks
constexpr std::size_t MostParts = 32;
constexpr const char* CantKeep = "The service can't keep the file.";

} // namespace

Incoming::~Incoming() {
    std::error_code moved; // then somebody else has it
    for (const auto& [name, file] : _files)
        std::filesystem::remove(file, moved);
}

bool Incoming::BeginPart(const std::string& name, PartKind kind) {
    if (_texts.size() + _files.size() == MostParts || _texts.contains(name) || _files.contains(name))
        return Refuse(400, "The form has too many parts, or one twice.");
    if (!EndFile())
        return false;
    if (kind == PartKind::Text) {
        _text = &_texts[name];
        return true;
    }
    if (!_space)
        return Refuse(413, "No files are taken here.");
    _text = nullptr;
    const std::filesystem::path& file = _files[name] = _folder / Engine::ToHex(Engine::RandomBytes(8));
    std::error_code exists; // opening the file tells
    std::filesystem::create_directories(_folder, exists);
    _file.open(file, std::ios::binary);
    _fileName = name;
    _digest.emplace();
    return _file || Refuse(500, CantKeep);
}

bool Incoming::Add(std::string_view bytes) {
    if (_text) {
        if (bytes.size() > MostText - _inTexts)
            return Refuse(413, "This is too much text.");
        _inTexts += bytes.size();
        _text->append(bytes);
        return true;
    }
    if (std::optional<Answer> refusal = _space->Take(bytes.size()))
        return Refuse(std::move(*refusal));
    _digest->Add(bytes);
    return _file.write(bytes.data(), std::streamsize(bytes.size())) || Refuse(500, CantKeep);
}

std::optional<Answer> Incoming::Finish(Question& question) {
    if (!EndFile() || _refusal)
        return std::move(_refusal);
    question.body = std::move(_body);
    question.texts = std::move(_texts);
    question.files = _files;
    question.digests = std::move(_digests);
    return std::nullopt;
}

bool Incoming::EndFile() {
    if (!_file.is_open())
        return true;
    _file.close();
    _digests[_fileName] = Engine::ToHex(_digest->Take());
    return _file || Refuse(500, CantKeep);
}

bool Incoming::Refuse(int status, std::string why) { return Refuse({std::move(why), "text/plain", status}); }

bool Incoming::Refuse(Answer why) {
    if (!_refusal)
        _refusal = std::move(why);
    return false;
}

} // namespace Service
