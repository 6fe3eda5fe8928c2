/*
 * Brings pictures into notes, either from a file that the user chooses or from a saved scene, and
 * opens them over the whole screen. Both ways read and shrink the picture in a task through
 * ReadFor, and touch the note only when that is done. As the note or this manager may be gone by
 * then, the callbacks hold handles and check them. A chosen picture is kept as PNG bytes, while
 * the note shows a sprite made from the pixels.
 */
#include "tools/notes/ImageScreenNoteManager.h"

#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Files.h"
#include "tools/ScreenNoteManager.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ImageToolFullScreenPanel.h"
#include "ui/files/FileBrowser.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

using namespace Engine;
using std::filesystem::path;

namespace Brantor::Tools {

namespace {

const FolderList::CanOpen IsPicture = FolderList::WithExtension({".jpg", ".png"});

/// As large as a screen; scenes with photographs would be huge.
Picture Fitting(Picture picture) {
    // 4096 x 3072 has a share of 0.5 and becomes 2048 x 1536; smaller pictures pass unchanged. For
    // 10000 x 2 the height would round down to 0, so each side keeps at least 1.
    constexpr float Longest = 2048;
    const float share = Longest / float(std::max(picture.width, picture.height));
    return share >= 1 ? std::move(picture)
                      : Scaled(picture, std::max(1, int(float(picture.width) * share)),
                               std::max(1, int(float(picture.height) * share)));
}

struct ChosenPicture {
    ImageNoteData data;
    Picture pixels;
};

// Runs within a task, so it works on the file and its own values only and leaves the notes alone.
Result<ChosenPicture> ReadChosen(const path& file) {
    constexpr std::uintmax_t MostBytes = 256 << 20;
    std::error_code error;
    // On failure file_size returns the largest number there is, which would pass for a huge file.
    // The error check leaves that case to ReadFile, which gives the real reason.
    if (std::filesystem::file_size(file, error) > MostBytes && !error)
        return Error("The picture is too large");
    const Result<std::string> bytes = ReadFile(file);
    Result<Picture> picture = bytes ? ReadPicture(*bytes) : Error(bytes.Why());
    if (!picture)
        return Error(picture.Why());
    ChosenPicture chosen;
    chosen.pixels = Fitting(std::move(*picture));
    // The bytes are made from the shrunken pixels, not copied from the file, so they are PNG even
    // for a .jpg.
    const std::string png = ToPng(chosen.pixels);
    chosen.data = {file.stem().string(), {png.begin(), png.end()}};
    return chosen;
}

/// With a number behind it while another picture has the name.
std::string FreeName(const ImageNoteData& picture) {
    const std::vector<Handle<ScreenNote>>& notes = ScreenNoteManager::Instance()->_ScreenNotes();
    // The same bytes may share a name. If another picture is called "Hand", this one becomes "Hand
    // 2", or "Hand 3" if that is taken as well.
    const auto isTaken = [&](const std::string& name) {
        return std::ranges::any_of(notes, [&](const Handle<ScreenNote>& note) {
            const ScreenNote::PictureData& other = note->Picture();
            return other && other->_ImageName == name &&
                   other->_ImagePathArrayBytes != picture._ImagePathArrayBytes;
        });
    };
    std::string name = picture._ImageName;
    for (int number = 2; isTaken(name); ++number)
        name = picture._ImageName + " " + std::to_string(number);
    return name;
}

/// Reads beside the frame loop. `take` comes unless the note is gone.
template <class T>
void ReadFor(ScreenNote& note, std::function<Result<T>()> read, std::function<void(ScreenNote&, T)> take,
             Action<> onFailed) {
    // Shared by both functions: the first fills it, the second reads it afterwards.
    const auto result = std::make_shared<std::optional<Result<T>>>();
    Runtime::Current().Tasks().Run([result, read] { *result = read(); },
                                   [result, take, onFailed, note = Handle(note)](std::exception_ptr) {
                                       // It is still empty if reading threw, and holds an error if
                                       // reading failed; both count as refused, even when the note
                                       // is gone.
                                       if (!*result || !**result)
                                           onFailed();
                                       else if (note)
                                           take(*note, std::move(***result));
                                   });
}

} // namespace

void ImageScreenNoteManager::OpenFileBrowser(ScreenNote& note) {
    const auto browser = ToolWindows::Instance()->_FileBrowser->Object().Get<FileBrowser>();
    browser->Choose(
        {.picks = FileBrowser::Picks::File,
         .canOpen = IsPicture,
         .title = "Select an Image",
         .submit = "Select"},
        [self = Handle(this), note = Handle(note)](const path& file) {
            if (self && note)
                self->LoadSelectedImagePath(*note, file);
        },
        [note = Handle(note)] {
            // The click that led here has switched the toggle on. Cancelling brings it back in
            // line with whether the note has a picture.
            if (note)
                note->OpenImage(bool(note->Picture()));
        });
}

Action<> ImageScreenNoteManager::RefuseLater() {
    return [self = Handle(this)] {
        if (self)
            self->OnPictureRefused("This picture can’t be shown.");
    };
}

void ImageScreenNoteManager::LoadSelectedImagePath(ScreenNote& note, const path& file) {
    // The toggle shows the present state until the picture is ready. With notification, its
    // handler would open the browser again or close the image.
    note._addImageToggle->SetIsOnWithoutNotify(note.IsImageShown());
    if (!IsPicture(file))
        return OnPictureRefused("The file you selected is not type of .jpg or .png ");
    ReadFor<ChosenPicture>(
        note, [file] { return ReadChosen(file); },
        [](ScreenNote& note, ChosenPicture chosen) {
            // The name is chosen only now, outside the task, among the notes as they are at this
            // moment.
            chosen.data._ImageName = FreeName(chosen.data);
            note.SetPicture(std::make_shared<const ImageNoteData>(std::move(chosen.data)),
                            HelperFunctions::CreateThumbnail(std::move(chosen.pixels)));
            note.OpenImage(true);
        },
        RefuseLater());
}

void ImageScreenNoteManager::LoadSavedImage(ScreenNote& note, ScreenNote::PictureData picture) {
    constexpr std::size_t MostPixels = 1 << 25; // as photographs have
    // The picture is set at once, without a sprite, so that the note has its data while the pixels
    // are read. The same pointer later tells whether it is still the current one.
    note.SetPicture(picture, nullptr);
    // Unlike OpenImage, this leaves the note's height as it is.
    note.ShowImage(true);
    ReadFor<Picture>(
        note,
        [picture]() -> Result<Picture> {
            const std::vector<std::uint8_t>& bytes = picture->_ImagePathArrayBytes;
            Result<Picture> pixels =
                ReadPicture({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, MostPixels);
            return pixels ? Fitting(std::move(*pixels)) : pixels;
        },
        [picture](ScreenNote& note, Picture pixels) {
            if (note.Picture() == picture) // and no other one meanwhile
                note.SetPicture(picture, HelperFunctions::CreateThumbnail(std::move(pixels)));
        },
        RefuseLater());
}

void ImageScreenNoteManager::OpenImageToolFullScreen(const ScreenNote& note) {
    const Handle<PanelBase> panel = ToolWindows::Instance()->_ImageToolFullScreenPanel;
    const auto screen = panel->Object().Get<ImageToolFullScreenPanel>();
    if (!note.Picture())
        return;
    // The screen is filled the first time only; later calls just change what it shows.
    if (!std::exchange(_hasFilledScreen, true))
        screen->Fill([screen] { screen->ClosePanel(false); });
    screen->Show(note._ScreenNoteImage->Sprite(), note.Picture()->_ImageName);
}

} // namespace Brantor::Tools
