#pragma once

#include "engine/files/Cipher.h"
#include "service/http/Router.h"

#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Service {

enum class PartKind { Text, File };

/// What a question brings along, as it arrives. Files go to the disk, and are gone with this unless the
/// answer has moved them elsewhere.
class Incoming {
public:
    /// Without a space no files may come.
    Incoming(std::filesystem::path folder, std::unique_ptr<Space> space)
        : _folder(std::move(folder)), _space(std::move(space)) {}
    ~Incoming();
    Incoming(const Incoming&) = delete;
    Incoming& operator=(const Incoming&) = delete;

    /// What follows belongs to this part of a form. False, here and below, when no more is taken.
    bool BeginPart(const std::string& name, PartKind kind);
    bool Add(std::string_view bytes);
    /// Puts all that came into the question, or tells why it was refused.
    std::optional<Answer> Finish(Question& question);

private:
    bool EndFile();
    bool Refuse(int status, std::string why);
    bool Refuse(Answer why);

    std::filesystem::path _folder;
    std::unique_ptr<Space> _space;
    std::size_t _inTexts = 0;
    std::string _body;
    std::map<std::string, std::string> _texts;
    std::map<std::string, std::filesystem::path> _files;
    std::string* _text = &_body; // where bytes go; none: to the file
    std::ofstream _file;
    std::string _fileName; // of the part
    std::optional<Engine::Sha256Sum> _digest;
    std::map<std::string, std::string> _digests;
    std::optional<Answer> _refusal;
};

} // namespace Service
