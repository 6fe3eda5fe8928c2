#include "engine/drawing/device/FilmedView.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <utility>

namespace Engine {

FilmedView::FilmedView(int width, int height, Take take)
    : _width(width), _height(height), _take(std::move(take)) {
    for (Reading& reading : _readings) {
        glGenBuffers(1, &reading.buffer);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, reading.buffer);
        glBufferData(GL_PIXEL_PACK_BUFFER, GLsizeiptr(width) * height * 4, nullptr, GL_STREAM_READ);
    }
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
}

FilmedView::~FilmedView() {
    for (const Reading& reading : _readings) {
        glDeleteSync(GLsync(reading.fence)); // ignores null
        glDeleteBuffers(1, &reading.buffer);
    }
    glDeleteFramebuffers(1, &_framebuffer);
    glDeleteTextures(1, &_texture);
}

void FilmedView::Read(const Vector2& size, FirstRow first, double time) {
    const auto isFree = [](const Reading& reading) { return !reading.fence; };
    if (std::ranges::none_of(_readings, isFree))
        DeliverAll(); // the device is far behind
    std::size_t next = _oldest;
    while (!isFree(_readings[next]))
        next = (next + 1) % _readings.size();
    if (!Fits(size) || first == FirstRow::Bottom)
        FitIn(size, first);
    Reading& reading = _readings[next];
    glBindBuffer(GL_PIXEL_PACK_BUFFER, reading.buffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    reading.fence = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    reading.time = time;
}

bool FilmedView::Fits(const Vector2& size) const {
    return int(size.x) / 2 * 2 == _width && int(size.y) / 2 * 2 == _height;
}

void FilmedView::FitIn(const Vector2& size, FirstRow first) {
    GLint source = 0;
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &source);
    if (!_framebuffer) {
        glGenTextures(1, &_texture);
        glBindTexture(GL_TEXTURE_2D, _texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, _width, _height);
        glGenFramebuffers(1, &_framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const Vector2 seen = Fits(size) ? Vector2(_width, _height) : size;
    const float scale = std::min(float(_width) / seen.x, float(_height) / seen.y);
    const int width = int(seen.x * scale + 0.5f), height = int(seen.y * scale + 0.5f);
    const int left = (_width - width) / 2, top = (_height - height) / 2;
    const bool turns = first == FirstRow::Bottom;
    const int lowest = turns ? int(size.y - seen.y) : 0;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(source));
    glBlitFramebuffer(0, lowest, int(seen.x), lowest + int(seen.y), left, turns ? top + height : top,
                      left + width, turns ? top : top + height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
}

void FilmedView::Deliver(Wait wait) {
    constexpr GLuint64 Longest = 1'000'000'000; // nanoseconds
    while (_readings[_oldest].fence) {
        Reading& reading = _readings[_oldest];
        const GLenum state = glClientWaitSync(GLsync(reading.fence), GL_SYNC_FLUSH_COMMANDS_BIT,
                                              wait == Wait::Yes ? Longest : 0);
        if (state == GL_TIMEOUT_EXPIRED && wait == Wait::No)
            return;
        glDeleteSync(GLsync(std::exchange(reading.fence, nullptr)));
        _oldest = (_oldest + 1) % _readings.size();
        glBindBuffer(GL_PIXEL_PACK_BUFFER, reading.buffer);
        if (const void* pixels =
                glMapBufferRange(GL_PIXEL_PACK_BUFFER, 0, GLsizeiptr(_width) * _height * 4, GL_MAP_READ_BIT))
            _take(static_cast<const std::uint8_t*>(pixels), reading.time);
        glUnmapBuffer(GL_PIXEL_PACK_BUFFER);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    }
}

} // namespace Engine
