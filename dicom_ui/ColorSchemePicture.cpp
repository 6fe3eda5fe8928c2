/*
 * Turns a transfer function into pixels for two pictures: a strip with one pixel for each column,
 * and a graph whose colours come from the columns and whose height comes from the control points.
 * Both pack their colours into 32-bit values and upload them in one go. The upload takes its size
 * from the texture, so the pixel buffer has to hold width times height values.
 */
#include "dicom_ui/ColorSchemePicture.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

using Pixels = std::vector<std::uint32_t>;

/// Where the line that joins the points passes a value.
float LineAt(const std::vector<TFControlPoint>& nodes, float value) {
    const auto right = std::ranges::find_if(
        nodes, [value](const TFControlPoint& node) { return node.alphaPoint.dataValue > value; });
    // Left of the first point the line runs flat, as it does right of the last one. The list needs
    // at least one point.
    if (right == nodes.begin())
        return nodes.front().alphaPoint.alphaValue;
    const TFAlphaControlPoint& before = (right - 1)->alphaPoint;
    if (right == nodes.end())
        return before.alphaValue;
    const TFAlphaControlPoint& behind = right->alphaPoint;
    // The point behind is the first one above the value, so the divisor is above zero even if
    // points share a value. Between (0.2, 0) and (0.6, 1), a value of 0.3 gives 0.25.
    return glm::mix(before.alphaValue, behind.alphaValue,
                    (value - before.dataValue) / (behind.dataValue - before.dataValue));
}

std::uint32_t Packed(const Vector4& column, float opacity) {
    return Color{column.r, column.g, column.b, opacity}.Packed();
}

void Write(Texture& texture, const Pixels& pixels) {
    texture.Write(0, 0, texture.Width(), texture.Height(),
                  reinterpret_cast<const std::uint8_t*>(pixels.data()));
}

} // namespace

TextureRef ColorSchemePicture::Strip(const DICOMTransferFunction& function) {
    Pixels pixels;
    for (const Vector4& column : function.Columns())
        pixels.push_back(Packed(column, std::pow(column.a, 0.3f))); // or most would hardly be seen
    const auto texture = std::make_shared<Texture>(int(pixels.size()), 1, Texture::Format::Color);
    Write(*texture, pixels);
    return texture;
}

void ColorSchemePicture::DrawGraph(const DICOMTransferFunction& function, Texture& texture) {
    constexpr float Trace = 0.2f;
    const std::vector<Vector4>& columns = function.Columns();
    Pixels pixels(std::size_t(GraphWidth) * GraphHeight);
    for (int x = 0; x < GraphWidth; ++x) {
        const float value = float(x) / (GraphWidth - 1);
        // Adding a half picks the nearest column; at value 1 the cast still ends on the last one.
        const Vector4& column = columns[std::size_t(value * float(columns.size() - 1) + 0.5f)];
        const float height = LineAt(function._ColorAlphaPair, value) * GraphHeight;
        const std::uint32_t solid = Packed(column, 1), trace = Packed(column, Trace);
        for (int y = 0; y < GraphHeight; ++y) {
            // Height counts up from the last row. With a height of 64.5, row 64 is solid, row 62
            // is trace, and row 63 is half covered and gets an opacity of 0.6, which smooths the
            // edge.
            const float below = height - float(GraphHeight - 1 - y);
            pixels[std::size_t(y * GraphWidth + x)] =
                below >= 1   ? solid
                : below <= 0 ? trace
                             : Packed(column, glm::mix(Trace, 1.0f, below));
        }
    }
    Write(texture, pixels);
}
