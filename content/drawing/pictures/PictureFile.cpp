/*
 * Turns a drawn image into bytes, packs them as JPEG or PNG and writes the file. The choice rests
 * on the extension alone: exactly ".jpg" gives JPEG, everything else PNG.
 */
#include "content/drawing/pictures/PictureFile.h"

#include "engine/Files.h"
#include "engine/Picture.h"

#include <cstdio>
#include <cstdlib>
#include <jpeglib.h>

namespace Drawing {

namespace {

Engine::Picture ToPicture(const Image& image) {
    Engine::Picture picture{image.width, image.height, {}};
    for (const vec4& pixel : image.pixels) {
        // The added half rounds to the nearest step: 0.5 becomes 128 and 1 stays 255.
        for (int i = 0; i < 4; ++i)
            picture.pixels.push_back(uint8_t(Saturate(pixel[i]) * 255 + 0.5f));
    }
    return picture;
}

std::string ToJpeg(const Engine::Picture& picture) {
    jpeg_compress_struct compressor{};
    jpeg_error_mgr errors;
    // This standard handler ends the process on a fatal error, so no error has to be handled
    // below.
    compressor.err = jpeg_std_error(&errors);
    jpeg_create_compress(&compressor);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // With a null buffer, libjpeg allocates the memory itself and leaves it to the caller to free.
    jpeg_mem_dest(&compressor, &bytes, &size);
    compressor.image_width = picture.width;
    compressor.image_height = picture.height;
    compressor.input_components = 4;
    // Four bytes per pixel, of which the last is skipped, so the rows of the picture can be passed
    // on without repacking. It has to be set before the defaults, which depend on it.
    compressor.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&compressor);
    jpeg_set_quality(&compressor, 90, TRUE);
    compressor.optimize_coding = TRUE;
    jpeg_start_compress(&compressor, TRUE);
    while (compressor.next_scanline < compressor.image_height) {
        const size_t start = size_t(compressor.next_scanline) * picture.width * 4;
        JSAMPROW row = const_cast<JSAMPROW>(&picture.pixels[start]);
        jpeg_write_scanlines(&compressor, &row, 1);
    }
    jpeg_finish_compress(&compressor);
    jpeg_destroy_compress(&compressor);
    // The buffer's address and size are final only after finishing, so the copy can't be made
    // earlier.
    std::string result(reinterpret_cast<const char*>(bytes), size);
    std::free(bytes);
    return result;
}

} // namespace

Engine::Result<> Write(const Image& image, const std::filesystem::path& file) {
    const Engine::Picture picture = ToPicture(image);
    return Engine::WriteFile(file, file.extension() == ".jpg" ? ToJpeg(picture) : Engine::ToPng(picture));
}

} // namespace Drawing
