#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Pointing.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Functions that all subsystems share.
class HelperFunctions {
public:
    static bool IsPointerOverUIElement(const std::vector<Engine::Pointing::Hit>& hits, int layer);
    static bool IsPointerOverUIElement(const Engine::Aim& aim);
    /// Mouse or first finger, as they are now.
    static bool IsPointerOverUIElement();
    /// A press that isn't over yet began on a window, wherever the pointer has gone since.
    static bool IsWindowPressed();

    /// What a camera sees, drawn once for this; nothing without a camera.
    static std::optional<Engine::Picture> GetScreenShot(Engine::Handle<Engine::Camera> camera, int width,
                                                        int height);
    static Engine::SpriteRef CreateThumbnail(Engine::Picture picture);
    /// Of a picture as Base64. Logs one that is missing or damaged and returns null.
    static Engine::SpriteRef CreateThumbnail(const std::string& thumbnail);

    /// The folders for volumes, presets and scenes, with the colour schemes that come with the program.
    /// Nothing without a user's folder; what is there already stays as it is.
    static void InitializeDICOMFolders();
    static void InitializeTransferFunctions();

    /// As UTF-8 with its mark, packed with gzip.
    static std::string Zip(std::string_view text);
    static std::string ZipBytes(std::string_view bytes);
    static Engine::Result<std::string> Unzip(std::string_view bytes);

    /// Fit to be the name of one file or folder: no separator, and neither this folder nor the one above.
    static std::string ReplaceInvalidChars(std::string fileName);
};
