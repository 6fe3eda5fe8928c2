#pragma once

#include <memory>
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwrContext;
struct SwsContext;

namespace Engine {

/// Frees what the library has made, each kind in its own way.
struct FreeOfLibrary {
    void operator()(AVCodecContext* codec) const;
    void operator()(AVFormatContext* film) const;
    void operator()(AVFrame* frame) const;
    void operator()(AVIOContext* file) const;
    void operator()(AVPacket* packet) const;
    void operator()(SwrContext* samples) const;
    void operator()(SwsContext* scaler) const;
};
template <class T> using Owned = std::unique_ptr<T, FreeOfLibrary>;

/// What the library's code for a failure means.
std::string ReasonOf(int code);

} // namespace Engine
