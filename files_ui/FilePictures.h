#pragma once

#include "accounts/files/CommonFile.h"
#include "engine/Event.h"
#include "engine/drawing/Sprite.h"

#include <map>
#include <memory>
#include <string>

/// The pictures that stand in the metadata of the user's files, wherever these are kept.
class FilePictures {
public:
    /// Null for a file without one; an icon when the cloud doesn't hand it over. Comes in a later frame, or
    /// at once when it is known.
    using OnPicture = Engine::Action<const Engine::SpriteRef&>;
    void Read(const CommonFile& file, OnPicture onPicture);
    void Clear() { _ofCloudFiles = std::make_shared<Pictures>(); }

private:
    using Pictures = std::map<std::string, Engine::SpriteRef>; // by share code
    std::shared_ptr<Pictures> _ofCloudFiles = std::make_shared<Pictures>();
};
