#include "engine/drawing/device/FilmedView.h"

namespace Engine {

// No films are recorded here, so nothing is read.

FilmedView::FilmedView(int width, int height, Take take)
    : _width(width), _height(height), _take(std::move(take)) {}
FilmedView::~FilmedView() = default;
void FilmedView::Read(const Vector2&, FirstRow, double) {}
void FilmedView::Deliver(Wait) {}

} // namespace Engine
