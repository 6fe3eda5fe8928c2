/*
 * Decodes a JPEG 2000 picture from memory with OpenJPEG and copies out its first component. Source
 * plays the part of a file: the library calls its functions to read, skip and seek, and they move
 * one shared position that stays between 0 and the number of bytes. DecodeJpeg2000 sets up the
 * stream, reads the header, compares the size and then decodes. Each failure on the way ends in
 * the same error.
 */
#include "engine/files/dicom/Jpeg2000.h"

#include <openjpeg.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace Engine {

namespace {

// Makes a deleter from one of the library's free functions, so that its objects are released on
// each return.
template <auto Free> struct FreeBy {
    template <class T> void operator()(T* object) const { Free(object); }
};

/// The library asks for its bytes piece by piece.
struct Source {
    std::string_view bytes;
    std::size_t at = 0;

    static OPJ_SIZE_T Read(void* buffer, OPJ_SIZE_T count, void* self) {
        auto& [bytes, at] = *static_cast<Source*>(self);
        count = std::min(count, bytes.size() - at);
        if (count == 0)
            return OPJ_SIZE_T(-1); // the end
        std::memcpy(buffer, bytes.data() + at, count);
        at += count;
        return count;
    }
    static OPJ_OFF_T Skip(OPJ_OFF_T count, void* self) {
        auto& [bytes, at] = *static_cast<Source*>(self);
        // Returns how far it really went. At place 10 of 100 bytes, a skip of -20 gives -10 and
        // one of 200 gives 90.
        const auto skipped = std::clamp<OPJ_OFF_T>(count, -OPJ_OFF_T(at), OPJ_OFF_T(bytes.size() - at));
        at = std::size_t(OPJ_OFF_T(at) + skipped);
        return skipped;
    }
    static OPJ_BOOL Seek(OPJ_OFF_T place, void* self) {
        auto& [bytes, at] = *static_cast<Source*>(self);
        // The place just behind the last byte is allowed; the next read then reports the end.
        if (place < 0 || std::size_t(place) > bytes.size())
            return OPJ_FALSE;
        at = std::size_t(place);
        return OPJ_TRUE;
    }
};

} // namespace

Result<> DecodeJpeg2000(std::string_view bytes, int columns, int rows, std::span<std::int32_t> values) {
    const Error damaged("A JPEG 2000 picture is damaged.");
    const bool isBare = bytes.starts_with("\xFF\x4F\xFF\x51"); // without a file's boxes around it
    const std::unique_ptr<opj_codec_t, FreeBy<opj_destroy_codec>> codec(
        opj_create_decompress(isBare ? OPJ_CODEC_J2K : OPJ_CODEC_JP2));
    const std::unique_ptr<opj_stream_t, FreeBy<opj_stream_destroy>> stream(
        opj_stream_default_create(OPJ_TRUE));
    if (!codec || !stream)
        return damaged;
    Source source{bytes};
    // No function for freeing is given, because the source lives on this stack and belongs to this
    // call.
    opj_stream_set_user_data(stream.get(), &source, nullptr);
    opj_stream_set_user_data_length(stream.get(), bytes.size());
    opj_stream_set_read_function(stream.get(), Source::Read);
    opj_stream_set_skip_function(stream.get(), Source::Skip);
    opj_stream_set_seek_function(stream.get(), Source::Seek);
    opj_dparameters_t parameters;
    opj_set_default_decoder_parameters(&parameters);
    opj_image_t* made = nullptr;
    // The order matters: the decoder must be set up before the header is read. Strict mode makes
    // truncated data an error instead of a partly filled picture.
    const bool begins = opj_setup_decoder(codec.get(), &parameters) &&
                        opj_decoder_set_strict_mode(codec.get(), OPJ_TRUE) &&
                        opj_read_header(stream.get(), codec.get(), &made);
    // Owned before the outcome is examined, so that an image made by a failed start is freed as
    // well.
    const std::unique_ptr<opj_image_t, FreeBy<opj_image_destroy>> image(made);
    const auto fits = [&] {
        return image && image->numcomps > 0 && image->numcomps <= 4 &&
               image->comps[0].w == OPJ_UINT32(columns) && image->comps[0].h == OPJ_UINT32(rows);
    };
    // Its size first: a few damaged bytes could ask for all memory.
    if (!begins || !fits() || !opj_decode(codec.get(), stream.get(), image.get()) || !fits() ||
        !image->comps[0].data)
        return damaged;
    // The caller's span must have room for columns times rows values; its size isn't checked here.
    std::copy_n(image->comps[0].data, std::size_t(columns) * std::size_t(rows), values.begin());
    return {};
}

} // namespace Engine
