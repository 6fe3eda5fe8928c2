#include "authoring/drawing/pictures/FilesPicture.h"

#include "authoring/drawing/pictures/BodyPictures.h"
#include "authoring/drawing/pictures/HandPicture.h"
#include "authoring/drawing/pictures/HeadPicture.h"
#include "authoring/drawing/pictures/UltrasoundPicture.h"

namespace Drawing {

namespace {

// In parts of the picture's height.
constexpr float TileWidth = 0.3134f, TileHeight = 0.2558f, Gap = 0.0253f, Top = 0.0876f, Rounding = 0.0346f;

/// Puts a tile with round corners and a fine bright edge behind the picture.
void MakeTile(Image& picture, float pixel) {
    const vec2 half = vec2(picture.width, picture.height) / 2.0f;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            const vec2 beyond = glm::abs(vec2(x, y) + 0.5f - half) - half;
            const float outside = Plate(beyond.x, beyond.y, Rounding * pixel * 434);
            vec4& here = picture.At(x, y);
            const vec3 color = mix(StoredColor(0x121B23), vec3(here), here.w);
            const float edge = Saturate(1.5f * pixel - std::abs(outside + 0.75f * pixel));
            here = vec4(mix(color, vec3(1), 0.10f * edge), Saturate(0.5f - outside));
        }
    }
}

} // namespace

Image DrawFiles(const ImageSize& size) {
    const float height = float(size.height);
    const ImageSize tile{int(TileWidth * height + 0.5f), int(TileHeight * height + 0.5f), size.samples};
    Image files[] = {DrawChest(tile), DrawDicomFile(tile), DrawUltrasoundFile(tile), DrawQuizFile(tile)};
    Image picture(size.width, size.height);
    for (int i = 0; i < 4; ++i) {
        MakeTile(files[i], height / 434);
        const float left = size.width / 2.0f + (i % 2 ? Gap / 2 : -Gap / 2 - TileWidth) * height;
        const float top = (Top + i / 2 * (TileHeight + Gap)) * height;
        LayOver(picture, files[i], int(left + 0.5f), int(top + 0.5f));
    }
    return picture;
}

} // namespace Drawing
