#pragma once

#include "core/util/HelperFunctions.h"
#include "engine/Record.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Cipher.h"

#include <string>
#include <utility>

/// What a list needs to know of a document: its name, a picture, and whatever else its kind tells.
template <class T> struct MetaData {
    std::string _Name;
    std::string _Thumbnail; // a PNG as Base64
    T _Data;
    RECORD(MetaData, _Name, _Thumbnail, _Data)

    MetaData() = default;
    MetaData(std::string name, const Engine::Picture& thumbnail, T data)
        : _Name(std::move(name)), _Thumbnail(Engine::ToBase64(Engine::ToPng(thumbnail))),
          _Data(std::move(data)) {}

    /// All of the picture; null when it can't be read.
    Engine::SpriteRef GetSprite() const {
        const Engine::Result<std::string> bytes = Engine::FromBase64(_Thumbnail);
        Engine::Result<Engine::Picture> picture =
            bytes ? Engine::ReadPicture(*bytes) : Engine::Error(bytes.Why());
        return picture ? HelperFunctions::CreateThumbnail(std::move(*picture)) : nullptr;
    }
};

/// A film within a document.
struct SavedVideo {
    std::string _Video; // as Base64
    RECORD(SavedVideo, _Video)
};
