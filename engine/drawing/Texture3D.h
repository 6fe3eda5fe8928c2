#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine {

/// Values in a box, for shaders. It reaches the graphics driver when it is first drawn, or by
/// `Drawing::Upload`, and then only the driver has them.
class Texture3D {
public:
    /// Shaders get what lies between two values, from all but `R8UI`: that holds whole numbers and is read as
    /// it stands. `R16F` and `RGBA16F` are half floats.
    enum class Format { R8, R8UI, R16F, RGBA8, RGBA16F };

    /// The values as the format has them: along the width first, then the height, then the depth.
    Texture3D(int width, int height, int depth, Format format, std::vector<std::uint8_t> values);
    ~Texture3D();

    int Width() const { return _width; }
    int Height() const { return _height; }
    int Depth() const { return _depth; }

private:
    friend class DeviceTextures;
    struct OnDevice;

    int _width, _height, _depth;
    Format _format;
    std::vector<std::uint8_t> _values; // empty once the device has them
    std::unique_ptr<OnDevice> _device;
};
using Texture3DRef = std::shared_ptr<Texture3D>;

} // namespace Engine
