/*
 * Encodes a picture in memory, as JPEG or PNG by the file's extension, and hands the bytes to the
 * engine to be written. Both ways start from the same rounded RGBA bytes, but only PNG keeps the
 * opacity. The extension is compared exactly, so anything but ".jpg" gives a PNG.
 */
#include "authoring/drawing/pictures/PictureFile.h"

#include "engine/Require.h"
#include "engine/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <jpeglib.h>
#include <png.h>

namespace Drawing {

namespace {

using Bytes = std::vector<uint8_t>;

/// Four bytes a pixel.
Bytes ToBytes(const Image& image) {
    Bytes bytes;
    for (const vec4& pixel : image.pixels) {
        for (int i = 0; i < 4; ++i)
            bytes.push_back(uint8_t(Saturate(pixel[i]) * 255 + 0.5f));
    }
    return bytes;
}

/// Takes its time to become small, as everybody has to fetch it.
std::string ToPng(const Image& image) {
    const Bytes pixels = ToBytes(image);
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = image.width;
    png.height = image.height;
    png.format = PNG_FORMAT_RGBA;
    // An upper bound for the space. The library then sets `size` to what it really used, and the
    // string is cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string bytes(size, '\0');
    Engine::Require(png_image_write_to_memory(&png, bytes.data(), &size, 0, pixels.data(), 0, nullptr),
                    "A drawn picture can be written as PNG");
    bytes.resize(size);
    return bytes;
}

std::string ToJpeg(const Image& image) {
    Bytes pixels = ToBytes(image);
    jpeg_compress_struct compressor{};
    jpeg_error_mgr errors;
    compressor.err = jpeg_std_error(&errors);
    jpeg_create_compress(&compressor);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&compressor, &bytes, &size);
    compressor.image_width = image.width;
    compressor.image_height = image.height;
    compressor.input_components = 4;
    // The fourth byte is skipped, so transparent pixels keep just their colour.
    compressor.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&compressor);
    jpeg_set_quality(&compressor, 86, TRUE);
    compressor.optimize_coding = TRUE;
    jpeg_start_compress(&compressor, TRUE);
    // The library advances `next_scanline` with each row it takes.
    while (compressor.next_scanline < compressor.image_height) {
        const size_t start = size_t(compressor.next_scanline) * image.width * 4;
        JSAMPROW row = &pixels[start];
        jpeg_write_scanlines(&compressor, &row, 1);
    }
    jpeg_finish_compress(&compressor);
    jpeg_destroy_compress(&compressor);
    // The library allocated `bytes` with malloc as the picture grew, and leaves it to the caller
    // to free. The copy has to come first.
    std::string result(reinterpret_cast<const char*>(bytes), size);
    std::free(bytes);
    return result;
}

} // namespace

Engine::Result<> Write(const Image& image, const std::filesystem::path& file) {
    return Engine::WriteFile(file, file.extension() == ".jpg" ? ToJpeg(image) : ToPng(image));
}

} // namespace Drawing
