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

Engine::Result<> DrawAll(const std::filesystem::path& folder, bool isDraft) {
    const int divisor = isDraft ? 4 : 1, samples = isDraft ? 4 : 9;
    for (const auto& [name, width, height, draw] : Pictures) {
        std::puts(name);
        const auto written = Write(draw({width / divisor, height / divisor, samples}), folder / name);
        if (!written)
            return written;
    }
    std::puts("dicom/Head.bytes");
    return Engine::WriteFile(folder / "dicom/Head.bytes", MakeHeadVolume());
}

} // namespace

// Draws the pictures of lobby and sign-in and the sample volume: draw-pictures FOLDER [draft]
int main(int count, char** words) {
    const bool isDraft = count == 3 && words[2] == std::string_view("draft");
    if (count != 2 && !isDraft) {
        std::fprintf(stderr, "draw-pictures FOLDER [draft]\n");
        return 2;
    }
    const Engine::Result<> drawn = DrawAll(words[1], isDraft);
    if (!drawn)
        std::fprintf(stderr, "%s\n", drawn.Why().c_str());
    return drawn ? EXIT_SUCCESS : EXIT_FAILURE;
}
