#include "engine/drawing/device/MeshTargets.h"

#include <GLES3/gl3.h>

#include <utility>

namespace Engine {

namespace {

constexpr int SampleCount = 4;

unsigned MakeBuffer(int samples, GLenum format, int width, int height) {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    return buffer;
}

unsigned MakeTexture(GLenum format, int width, int height) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    return texture;
}

} // namespace

MeshTargets::~MeshTargets() { Free(); }

void MeshTargets::Free() {
    if (_width == 0)
        return;
    for (Layer* layer : {&_picture, &_mask, &_rays, &_mean}) {
        glDeleteFramebuffers(1, &layer->sampled);
        glDeleteFramebuffers(1, &layer->single);
        glDeleteRenderbuffers(1, &layer->samples);
        glDeleteTextures(1, &layer->texture);
        *layer = {};
    }
    glDeleteRenderbuffers(1, &_sampledDepths);
    glDeleteRenderbuffers(1, &_depths);
    for (Copy* copy : {&_copy, &_roughCopy, &_keptCopy}) {
        glDeleteFramebuffers(1, &copy->framebuffer);
        glDeleteTextures(1, &copy->texture);
        *copy = {};
    }
    _sampledDepths = _depths = 0;
    _copiedDepths = 0;
    _pixelsOfRay = 0;
    _width = _height = 0;
}

void MeshTargets::Resize(int width, int height) {
    if (width == _width && height == _height)
        return;
    Free();
    _width = width;
    _height = height;
    _sampledDepths = MakeBuffer(SampleCount, GL_DEPTH24_STENCIL8, width, height);
    Make(_picture, GL_RGBA8);
}

void MeshTargets::Make(Layer& layer, unsigned format) {
    layer.samples = MakeBuffer(SampleCount, format, _width, _height);
    glGenFramebuffers(1, &layer.sampled);
    glBindFramebuffer(GL_FRAMEBUFFER, layer.sampled);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, layer.samples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _sampledDepths);

    layer.texture = MakeTexture(format, _width, _height);
    glGenFramebuffers(1, &layer.single);
    glBindFramebuffer(GL_FRAMEBUFFER, layer.single);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, layer.texture, 0);
}

void MeshTargets::MakePlain(Layer& layer, unsigned format, int width, int height) {
    layer.texture = MakeTexture(format, width, height);
    glGenFramebuffers(1, &layer.single);
    glBindFramebuffer(GL_FRAMEBUFFER, layer.single);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, layer.texture, 0);
}

void MeshTargets::BindMean(bool begins) {
    if (_mean.single == 0)
        MakePlain(_mean, GL_RGBA8, _width, _height);
    if (begins) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _picture.single);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _mean.single);
        glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    Bind(_mean, Samples::One);
}

void MeshTargets::BindMask(Samples samples) {
    if (_mask.texture == 0)
        Make(_mask, GL_R8);
    Bind(_mask, samples);
}

void MeshTargets::Bind(Layer& layer, Samples samples) {
    glBindFramebuffer(GL_FRAMEBUFFER, samples == Samples::Four ? layer.sampled : layer.single);
    if (samples == Samples::One && layer.samples != 0 && !std::exchange(layer.hasDepths, true)) {
        if (_depths == 0)
            _depths = MakeBuffer(0, GL_DEPTH24_STENCIL8, _width, _height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _depths);
    }
    glViewport(0, 0, _width, _height);
}

void MeshTargets::CopyDepths(Samples samples) {
    CopyDepths(samples == Samples::Four ? _picture.sampled : _picture.single, _copy, _width, _height);
}

void MeshTargets::KeepDepths(Samples samples) {
    CopyDepths(samples == Samples::Four ? _picture.sampled : _picture.single, _keptCopy, _width, _height);
}

void MeshTargets::CopyDepths(unsigned from, Copy& copy, int width, int height) {
    if (copy.framebuffer == 0) {
        copy.texture = MakeTexture(GL_DEPTH24_STENCIL8, width, height);
        glGenFramebuffers(1, &copy.framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, copy.framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, copy.texture, 0);
    }
    _copiedDepths = copy.texture;
    if (!_hasDepths && copy.isClear)
        return;
    copy.isClear = !_hasDepths;
    glBindFramebuffer(GL_FRAMEBUFFER, copy.framebuffer);
    if (copy.isClear) {
        glClear(GL_DEPTH_BUFFER_BIT);
        return;
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
}

MeshTargets::Strips MeshTargets::BindRays(int pixels) {
    const Strips strips{(_width + pixels - 1) / pixels, (_height + pixels - 1) / pixels};
    CopyDepths(_picture.single, pixels == 1 ? _copy : _roughCopy, strips.width, strips.height);
    if (std::exchange(_pixelsOfRay, pixels) != pixels) {
        glDeleteFramebuffers(1, &_rays.single);
        glDeleteTextures(1, &_rays.texture);
        MakePlain(_rays, GL_RGBA8, strips.width, strips.Count() * Strips::Apart);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, _rays.single);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    return strips;
}

void MeshTargets::Resolve(const Layer& layer, Samples samples) {
    if (samples == Samples::One)
        return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, layer.sampled);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, layer.single);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

} // namespace Engine
