/*
 * Turns the bytes of a PNG or JPEG into pixels, writes pixels as PNG and scales them with a smooth
 * filter. Both readers learn the size from the header and refuse too large a picture before they
 * take memory for its pixels. The JPEG library reports errors by a jump, so what that reader fills
 * belongs to its caller. Scaling runs the same pass twice, and each pass scales along the rows and
 * swaps rows with columns.
 */
#include "engine/drawing/Picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <optional>

#include <jpeglib.h>

#include <jerror.h>
#include <png.h>

namespace Engine {

namespace {

Error Damaged(const char* kind, const char* why) {
    return Error(std::string("The ") + kind + " picture is damaged: " + why);
}

Error TooLarge() { return Error("The picture is too large"); }

// The bytes start as zeros, which `Scaled` relies on for the colours of clear pixels.
Picture WithSize(std::size_t width, std::size_t height) {
    return {int(width), int(height), std::vector<std::uint8_t>(width * height * 4)};
}

Result<Picture> ReadPng(std::string_view bytes, std::size_t mostPixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        return Damaged("PNG", image.message);
    // Widened before multiplying: 65536 by 65536 would wrap to 0 in 32 bits and pass. The library
    // frees its state by itself when a call fails or the reading is finished, so leaving early is
    // the one case that has to free it here.
    if (std::size_t(image.width) * image.height > mostPixels) {
        png_image_free(&image);
        return TooLarge();
    }
    // Set after the header is read, which puts the file's own format here. Grey, palette and 16
    // bit pictures are thus converted to four bytes a pixel, as `WithSize` provides.
    image.format = PNG_FORMAT_RGBA;
    Picture picture = WithSize(image.width, image.height);
    if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr))
        return Damaged("PNG", image.message);
    return picture;
}

struct JpegErrors {
    jpeg_error_mgr manager; // first, so that the library's pointer to it is one to this
    std::jmp_buf leave;
    char why[JMSG_LENGTH_MAX];
};

// Stands in for the library's own handler, which would end the process. The message is formatted
// before the jump, while the reader still exists.
[[noreturn]] void LeaveJpeg(j_common_ptr reader) {
    auto* errors = reinterpret_cast<JpegErrors*>(reader->err);
    errors->manager.format_message(reader, errors->why);
    std::longjmp(errors->leave, 1);
}

/// The library fills what is missing with grey and calls that a warning.
void JudgeJpegWarning(j_common_ptr reader, int level) {
    // Negative levels are warnings, the others mere traces. These four codes mean that data is
    // missing or broken, so they count as errors; other warnings are dropped without a word.
    const int code = reader->err->msg_code;
    if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE ||
                      code == JWRN_MUST_RESYNC))
        LeaveJpeg(reader);
}

/// Printers' colours, which some programs store inverted.
void ToRgb(std::uint8_t* pixel, bool inverted) {
    // `black` is the light that the black ink lets through, 255 for no ink. Stored inverted, a
    // colour of 200 with 128 in the fourth byte gives 200 * 128 / 255 = 100; stored plainly, the
    // same ink is 55 and 127 and gives 100 too.
    const int black = inverted ? pixel[3] : 255 - pixel[3];
    for (int i = 0; i < 3; ++i)
        pixel[i] = std::uint8_t((inverted ? pixel[i] : 255 - pixel[i]) * black / 255);
    pixel[3] = 255;
}

/// Nothing in here has a destructor: errors jump out of it.
enum class JpegEnd { Read, Damaged, TooLarge };
JpegEnd ReadJpeg(std::string_view bytes, std::size_t mostPixels, Picture& picture, JpegErrors& errors) {
    jpeg_decompress_struct reader;
    reader.err = jpeg_std_error(&errors.manager);
    errors.manager.error_exit = LeaveJpeg;
    errors.manager.emit_message = JudgeJpegWarning;
    jpeg_create_decompress(&reader);
    // Returns 0 at first and 1 when `LeaveJpeg` jumps back here, from whichever library call below
    // failed. Destroying the reader frees what the library took until then.
    if (setjmp(errors.leave)) {
        jpeg_destroy_decompress(&reader);
        return JpegEnd::Damaged;
    }
    jpeg_mem_src(&reader, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&reader, TRUE);
    if (std::size_t(reader.image_width) * reader.image_height > mostPixels) {
        jpeg_destroy_decompress(&reader);
        return JpegEnd::TooLarge;
    }
    const bool printed = reader.jpeg_color_space == JCS_CMYK || reader.jpeg_color_space == JCS_YCCK;
    // The library turns YCCK into CMYK but not CMYK into RGB, so `ToRgb` does the rest. Either way
    // a pixel has four bytes, and the rows have the same length.
    reader.out_color_space = printed ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_start_decompress(&reader);
    picture = WithSize(reader.output_width, reader.output_height);
    // `jpeg_read_scanlines` moves `output_scanline` on, so the row's address is taken before the
    // call. Printed colours are converted in place, directly after their row is read.
    while (reader.output_scanline < reader.output_height) {
        JSAMPROW row = picture.pixels.data() + std::size_t(reader.output_scanline) * reader.output_width * 4;
        jpeg_read_scanlines(&reader, &row, 1);
        for (int x = 0; printed && x < picture.width; ++x)
            ToRgb(row + x * 4, reader.saw_Adobe_marker);
    }
    jpeg_finish_decompress(&reader);
    jpeg_destroy_decompress(&reader);
    return JpegEnd::Read;
}

/// Which pixels make up a new one along a row or column, and how much of each.
struct Share {
    int first = 0;
    std::vector<float> weights;
};

// The filter reaches two pixels to each side, or `stretch` times that when the picture shrinks.
// From 4 pixels to 2, the first new one has its center at 0.5 and takes the old ones 0 to 3, with
// weights of about 0.46, 0.46, 0.12 and -0.04.
std::vector<Share> SharesAlong(int from, int to) {
    const float ratio = float(from) / float(to);
    const float stretch = std::max(ratio, 1.0f); // a smaller picture averages over all that a pixel covers
    const auto weight = [](float x) {            // Catmull-Rom
        x = std::abs(x);
        return x < 1 ? (1.5f * x - 2.5f) * x * x + 1 : x < 2 ? ((-0.5f * x + 2.5f) * x - 4) * x + 2 : 0;
    };
    std::vector<Share> shares(to);
    for (int i = 0; i < to; ++i) {
        // Pixels are compared by their middles, hence the halves; without them the picture would
        // shift as it is scaled.
        const float center = (float(i) + 0.5f) * ratio - 0.5f;
        const int first = std::max(0, int(std::ceil(center - 2 * stretch)));
        const int last = std::min(from - 1, int(std::floor(center + 2 * stretch)));
        float sum = 0;
        shares[i].first = first;
        for (int j = first; j <= last; ++j)
            sum += shares[i].weights.emplace_back(weight((float(j) - center) / stretch));
        // At the edges part of the filter falls outside the picture. Dividing by the sum makes the
        // weights add up to 1 again, so the edges don't darken.
        for (float& share : shares[i].weights)
            share /= sum;
    }
    return shares;
}

using Pixel = std::array<float, 4>;

/// Scales each row and turns the picture on its side, so that two calls scale both ways.
template <class RowAt>
std::vector<Pixel> ScaleAndTurn(int width, int height, int newWidth, const RowAt& rowAt) {
    const std::vector<Share> shares = SharesAlong(width, newWidth);
    std::vector<Pixel> turned(std::size_t(newWidth) * height);
    // A row is used up before the next is asked for, so `rowAt` may return the same buffer each
    // time.
    for (int y = 0; y < height; ++y) {
        const Pixel* row = rowAt(y);
        for (int x = 0; x < newWidth; ++x) {
            Pixel sum{};
            const Pixel* from = row + shares[x].first;
            for (const float weight : shares[x].weights) {
                for (int i = 0; i < 4; ++i)
                    sum[i] += (*from)[i] * weight;
                ++from;
            }
            // Column `x` of the scaled picture becomes row `x` of the result, whose rows are
            // `height` long.
            turned[std::size_t(x) * height + y] = sum;
        }
    }
    return turned;
}

} // namespace

// The first bytes decide the format, not a file name. `errors.why` is filled only when the reader
// reports damage, so it is read in that case alone.
Result<Picture> ReadPicture(std::string_view bytes, std::size_t mostPixels) {
    if (bytes.starts_with("\x89PNG"))
        return ReadPng(bytes, mostPixels);
    if (!bytes.starts_with("\xFF\xD8"))
        return Error("The file is neither a PNG nor a JPEG picture");
    Picture picture;
    JpegErrors errors;
    switch (ReadJpeg(bytes, mostPixels, picture, errors)) {
    case JpegEnd::Damaged:
        return Damaged("JPEG", errors.why);
    case JpegEnd::TooLarge:
        return TooLarge();
    case JpegEnd::Read:
        break;
    }
    return picture;
}

std::string ToPng(const Picture& picture) {
    Require(picture.width > 0 && picture.height > 0 &&
                picture.pixels.size() == std::size_t(picture.width) * picture.height * 4,
            "A picture that is written has pixels");
    // One pixel that isn't fully opaque is enough to keep the fourth channel. Otherwise it is left
    // out, and a pixel takes three bytes instead of four.
    bool opaque = true;
    for (std::size_t i = 3; i < picture.pixels.size() && opaque; i += 4)
        opaque = picture.pixels[i] == 255;
    std::vector<std::uint8_t> packed;
    if (opaque) {
        packed.resize(picture.pixels.size() / 4 * 3);
        for (std::size_t i = 0; i < packed.size() / 3; ++i)
            std::memcpy(&packed[i * 3], &picture.pixels[i * 4], 3);
    }

    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = opaque ? PNG_FORMAT_RGB : PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    const std::uint8_t* pixels = opaque ? packed.data() : picture.pixels.data();
    // Room for the largest PNG that this size and format can give, so both must be set before. The
    // call then puts the real length into `size`, and the string is cut to it.
    std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = bytes.size();
    Require(png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels, 0, nullptr),
            "A picture of a usual size can be written as PNG");
    bytes.resize(size);
    return bytes;
}

Picture Scaled(const Picture& picture, int width, int height) {
    Require(picture.width > 0 && picture.height > 0 && width > 0 && height > 0,
            "A picture has a size before and after scaling");
    // Colours count as much as they can be seen, or what lies behind clear pixels would shine through.
    std::vector<Pixel> row(picture.width);
    const auto weighted = [&](int y) {
        const std::uint8_t* from = &picture.pixels[std::size_t(y) * picture.width * 4];
        for (Pixel& pixel : row) {
            // White beside clear red, in equal parts, sums to 127.5 in each colour and in opacity.
            // Divided by the opacity of 0.5 below, that is pure white again at half opacity,
            // without a trace of red.
            const float opacity = float(from[3]) / 255;
            pixel = {float(from[0]) * opacity, float(from[1]) * opacity, float(from[2]) * opacity,
                     float(from[3])};
            from += 4;
        }
        return row.data();
    };
    const std::vector<Pixel> turned = ScaleAndTurn(picture.width, picture.height, width, weighted);
    // The turned picture's rows are the old columns, so width and height change places. The second
    // turn sets it upright again.
    const std::vector<Pixel> pixels = ScaleAndTurn(
        picture.height, width, height, [&](int x) { return &turned[std::size_t(x) * picture.height]; });

    Picture scaled = WithSize(std::size_t(width), std::size_t(height));
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const float opacity = pixels[i][3] / 255;
        // Negative weights can bring the opacity to 0 or below. Such a pixel keeps its zero
        // colours, which also avoids dividing by 0.
        for (int channel = 0; channel < 3 && opacity > 0; ++channel)
            scaled.pixels[i * 4 + channel] =
                std::uint8_t(std::clamp(pixels[i][channel] / opacity, 0.0f, 255.0f) + 0.5f);
        scaled.pixels[i * 4 + 3] = std::uint8_t(std::clamp(pixels[i][3], 0.0f, 255.0f) + 0.5f);
    }
    return scaled;
}

} // namespace Engine
