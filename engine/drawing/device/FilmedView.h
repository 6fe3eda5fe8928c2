#pragma once

#include "engine/drawing/Drawing.h"

#include <array>
#include <cstdint>

namespace Engine {

/// Reads what is drawn, picture after picture, without waiting for the device.
class FilmedView {
public:
    using Take = Drawing::TakePicture;

    FilmedView(int width, int height, Take take);
    ~FilmedView();
    FilmedView(const FilmedView&) = delete;
    FilmedView& operator=(const FilmedView&) = delete;

    enum class FirstRow { Top, Bottom };
    /// What the framebuffer holds that is bound now. One of another size is fitted in. Binds another one.
    void Read(const Vector2& size, FirstRow first, double time);
    /// Passes on what has arrived.
    void Deliver() { Deliver(Wait::No); }
    void DeliverAll() { Deliver(Wait::Yes); }

private:
    enum class Wait { No, Yes };
    void Deliver(Wait wait);
    /// But for an odd edge, which films don't have.
    bool Fits(const Vector2& size) const;
    void FitIn(const Vector2& size, FirstRow first);

    /// A picture on its way from the device.
    struct Reading {
        unsigned buffer = 0;
        void* fence = nullptr; // null: nothing is on its way
        double time = 0;
    };

    int _width, _height;
    Take _take;
    std::array<Reading, 3> _readings;
    std::size_t _oldest = 0;
    unsigned _texture = 0, _framebuffer = 0; // made for views of another size
};

} // namespace Engine
