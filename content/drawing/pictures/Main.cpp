/*
 * Draws a fixed table of pictures one after another and writes each below the folder given on the
 * command line. Each row holds a relative file name, the full size and the function that draws it.
 * The name's extension also decides the format in which Write stores it.
 */
#include "content/drawing/pictures/BodyPictures.h"
#include "content/drawing/pictures/FilesPicture.h"
#include "content/drawing/pictures/HandPicture.h"
#include "content/drawing/pictures/HeadPicture.h"
#include "content/drawing/pictures/LightPictures.h"
#include "content/drawing/pictures/PictureFile.h"
#include "content/drawing/pictures/UltrasoundPicture.h"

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

} // namespace

// Draws the lobby's and the sign-in's pictures: draw-pictures FOLDER [draft]
int main(int count, char** words) {
    // The count is checked first, so the third word is read only if there is one.
    const bool isDraft = count == 3 && words[2] == std::string_view("draft");
    if (count != 2 && !isDraft) {
        std::fprintf(stderr, "draw-pictures FOLDER [draft]\n");
        return 2;
    }
    // A draft has a quarter of the width and height, rounded down, and fewer samples: 1066 by 434
    // becomes 266 by 108.
    const int divisor = isDraft ? 4 : 1, samples = isDraft ? 4 : 9;
    for (const auto& [name, width, height, draw] : Pictures) {
        const std::filesystem::path file = std::filesystem::path(words[1]) / name;
        std::printf("%s\n", name);
        // Drawing can take long, so the name has to appear before it begins, also where the output
        // is buffered.
        std::fflush(stdout);
        const auto written = Write(draw({width / divisor, height / divisor, samples}), file);
        if (!written) {
            std::fprintf(stderr, "%s\n", written.Why().c_str());
            // The first failure ends the run, and the pictures after it are not drawn.
            return EXIT_FAILURE;
        }
    }
}
