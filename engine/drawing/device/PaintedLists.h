#pragma once

#include "engine/Math.h"

#include <cstdint>
#include <vector>

namespace Engine {

class DeviceTextures;
struct DrawingStatistics;
struct PaintList;
class Shaders;

/// Draws what canvases have painted. The driver keeps the triangles until they are painted anew.
class PaintedLists {
public:
    PaintedLists(Shaders& shaders, DeviceTextures& textures) : _shaders(shaders), _textures(textures) {}
    ~PaintedLists();

    /// `toTarget`: from the canvas's space to the target's, where each side runs from -1 to 1.
    /// `depths` is a texture with those of what may hide it, as large as the target; 0: nothing does.
    void Draw(const PaintList& list, const Matrix4& toTarget, unsigned depths, DrawingStatistics& statistics);
    /// Buffers that were not used since the last call are free for others.
    void EndFrame();

private:
    struct Buffers {
        std::uint64_t revision = 0; // 0: free
        bool used = false;
        unsigned layout = 0, vertices = 0, indices = 0;
    };
    const Buffers& Uploaded(const PaintList& list);

    Shaders& _shaders;
    DeviceTextures& _textures;
    std::vector<Buffers> _buffers;
};

} // namespace Engine
