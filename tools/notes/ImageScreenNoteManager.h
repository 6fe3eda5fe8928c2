#pragma once

#include "engine/Event.h"
#include "engine/Handle.h"
#include "tools/ScreenNoteData.h"
#include "tools/notes/ScreenNote.h"

#include <filesystem>

namespace Brantor::Tools {

/// Lets the user choose a picture for a note, and shows it over the whole screen.
class ImageScreenNoteManager : public Engine::Tracked {
public:
    void OpenFileBrowser(ScreenNote& note);
    void LoadSelectedImagePath(ScreenNote& note, const std::filesystem::path& file);
    /// From a saved scene.
    void LoadSavedImage(ScreenNote& note, ScreenNote::PictureData picture);
    void OpenImageToolFullScreen(const ScreenNote& note);
    Engine::Event<const std::string&> OnPictureRefused; // gets the id of the text that says why

private:
    /// For one that can't be read.
    Engine::Action<> RefuseLater();

    bool _hasFilledScreen = false;
};

} // namespace Brantor::Tools
