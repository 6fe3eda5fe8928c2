/*
 * Gives `Owned` its way of freeing each kind of FFmpeg object, and turns the library's error codes
 * into text. Where a free function nulls the pointer it is given, that reaches only the operator's
 * own copy.
 */
#include "engine/film/library/Owned.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace Engine {

void FreeOfLibrary::operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }

void FreeOfLibrary::operator()(AVFormatContext* film) const {
    // Only a film opened for reading has an `iformat`; one being written has just its context to
    // free.
    if (film->iformat)
        avformat_close_input(&film);
    else
        avformat_free_context(film);
}

void FreeOfLibrary::operator()(AVFrame* frame) const { av_frame_free(&frame); }

void FreeOfLibrary::operator()(AVIOContext* file) const {
    // The library may have replaced the buffer it was given, so the current one is taken from the
    // context, which doesn't free it itself.
    av_freep(&file->buffer);
    avio_context_free(&file);
}

void FreeOfLibrary::operator()(AVPacket* packet) const { av_packet_free(&packet); }

void FreeOfLibrary::operator()(SwrContext* samples) const { swr_free(&samples); }

void FreeOfLibrary::operator()(SwsContext* scaler) const { sws_freeContext(scaler); }

std::string ReasonOf(int code) {
    char why[AV_ERROR_MAX_STRING_SIZE] = "";
    av_strerror(code, why, sizeof why);
    return why;
}

} // namespace Engine
