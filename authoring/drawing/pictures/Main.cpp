#include "authoring/drawing/pictures/BodyPictures.h"
#include "authoring/drawing/pictures/FilesPicture.h"
#include "authoring/drawing/pictures/HandPicture.h"
#include "authoring/drawing/pictures/HeadPicture.h"
#include "authoring/drawing/pictures/HeadVolume.h"
#include "authoring/drawing/pictures/LightPictures.h"
#include "authoring/drawing/pictures/PictureFile.h"
#include "authoring/drawing/pictures/UltrasoundPicture.h"
#include "engine/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

using namespace Drawing;

namespace {

constexpr struct {
    const char* file;
    int width, height;
    Image (*draw)(const ImageSize&);
} Pictures[] = {
    {"lobby/Anatomy.png", 676, 925, DrawAnatomy},
    {"lobby/Background.png", 960, 540, DrawBackground},
    {"lobby/Dicom.png", 525, 462, DrawDicom},
    {"lobby/Files.png", 1066, 434, DrawFiles},
    {"lobby/Gleam.png", 256, 256, DrawGleam},
    {"lobby/Quiz.png", 1066, 434, DrawQuiz},
    {"lobby/Rooms.png", 1066, 434, DrawRooms},
    {"lobby/Ultrasound.png", 525, 462, DrawUltrasound},
    {"sign-in/First.jpg", 1200, 1080, DrawWholeHead},
    {"sign-in/Second.jpg", 1200, 1080, DrawVesselsOfHead},
    {"sign-in/Third.jpg", 1200, 1080, DrawNervesOfHead},
};

/// Those whose names begin so.
Engine::Result<> DrawAll(const std::filesystem::path& folder, std::string_view beginning, bool isDraft) {
    const int divisor = isDraft ? 4 : 1, samples = isDraft ? 4 : 9;
    for (const auto& [name, width, height, draw] : Pictures) {
        if (!std::string_view(name).starts_with(beginning))
            continue;
        std::puts(name);
        const auto written = Write(draw({width / divisor, height / divisor, samples}), folder / name);
        if (!written)
            return written;
    }
    constexpr std::string_view Volume = "dicom/Head.bytes";
    if (!Volume.starts_with(beginning))
        return {};
    std::puts(Volume.data());
    return Engine::WriteFile(folder / Volume, MakeHeadVolume());
}

} // namespace

// Draws the pictures of lobby and sign-in and the sample volume, or some of them:
// draw-pictures FOLDER [NAME-BEGINNING [draft]]
int main(int count, char** words) {
    if (count < 2 || count > 4) {
        std::fprintf(stderr, "draw-pictures FOLDER [NAME-BEGINNING [draft]]\n");
        return 2;
    }
    const Engine::Result<> drawn = DrawAll(words[1], count > 2 ? words[2] : "", count > 3);
    if (!drawn)
        std::fprintf(stderr, "%s\n", drawn.Why().c_str());
    return drawn ? EXIT_SUCCESS : EXIT_FAILURE;
}
