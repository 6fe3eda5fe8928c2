/*
 * Turns control points for colour and opacity into a texture of one row, which gives each value of
 * the volume its colour. GenerateTexture uses the object's own points and ClearTF a fixed set,
 * without changing those points. Both go through Write, which works out the columns, keeps them in
 * _columns and uploads them to the texture that GetTexture makes on first need.
 */
#include "dicom/DICOMTransferFunction.h"

#include "core/util/DICOMConstants.h"
#include "dicom/HUScaleTransform.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>
#include <cstdint>

using namespace Engine;

namespace {

/// How far a value lies between two others, from 0 to 1 with soft ends. Two on the same value are a step.
float ShareBetween(float value, float low, float high) {
    // Also keeps the division below from a width of zero.
    if (high <= low)
        return value < low ? 0 : 1;
    const float share = std::clamp((value - low) / (high - low), 0.0f, 1.0f);
    // Flat at both ends: a share of 0.25 becomes 0.15625, while 0.5 stays 0.5.
    return share * share * (3 - 2 * share);
}

Vector4 Between(const TFControlPoint& left, const TFControlPoint& right, float value) {
    // A node's colour and opacity may lie at different values, so each gets a share of its own.
    const float ofColor = ShareBetween(value, left.colorPoint.dataValue, right.colorPoint.dataValue);
    const float ofOpacity = ShareBetween(value, left.alphaPoint.dataValue, right.alphaPoint.dataValue);
    const Color &low = left.colorPoint.colourValue, &high = right.colorPoint.colourValue;
    return {glm::mix(Vector3(low.r, low.g, low.b), Vector3(high.r, high.g, high.b), ofColor),
            glm::mix(left.alphaPoint.alphaValue, right.alphaPoint.alphaValue, ofOpacity)};
}

} // namespace

void DICOMTransferFunction::GenerateTexture() { Write(_ColorAlphaPair); }

void DICOMTransferFunction::ClearTF() {
    constexpr struct {
        int value; // in Hounsfield units
        Color color;
        float opacity;
    } Usual[] = {
        {-1000, {0, 0, 0}, 0},
        {-600, {1, 0.5614471f, 0.4481132f}, 0},
        {-400, {1, 0.54645383f, 0.4292453f}, 0.024f},
        {-100, {1, 0.8578935f, 0.5990566f}, 0.03f},
        {40, {0.7075472f, 0, 0}, 0.546f},
        {80, {1, 0, 0}, 0.5266f},
        {400, {1, 1, 1}, 0.5266f},
        {2000, {1, 1, 1}, 0.5266f},
    };
    std::vector<TFControlPoint> nodes;
    for (const auto& [value, color, opacity] : Usual) {
        const float place = HUScaleTransform::NormalizedValue(value, int(DICOMConstants::_HUSCALEMIN),
                                                              int(DICOMConstants::_HUSCALEMAX));
        nodes.push_back({{place, opacity}, {place, color}});
    }
    Write(nodes);
}

void DICOMTransferFunction::Write(const std::vector<TFControlPoint>& nodes) {
    // A line needs two ends; with fewer nodes the columns and the texture stay as they were.
    if (nodes.size() < 2)
        return;
    _columns.resize(TEXTURE_WIDTH);
    std::size_t left = 0;
    for (int column = 0; column < TEXTURE_WIDTH; ++column) {
        const float value = float(column) / (TEXTURE_WIDTH - 1);
        // Only moves forward, as the values rise, so nodes must be sorted by the place of their
        // opacity. It stops at the last pair: with 8 nodes left ends at 6, and values beyond node
        // 7 keep its colour and opacity.
        while (left + 2 < nodes.size() && nodes[left + 1].alphaPoint.dataValue < value)
            ++left;
        _columns[std::size_t(column)] =
            glm::clamp(Between(nodes[left], nodes[left + 1], value), Vector4(0), Vector4(1));
    }
    std::vector<std::uint64_t> pixels;
    pixels.reserve(_columns.size());
    // Four half floats make 8 bytes for each pixel, as the texture's format expects.
    for (const Vector4& column : _columns)
        pixels.push_back(glm::packHalf4x16(column));
    GetTexture()->Write(0, 0, TEXTURE_WIDTH, 1, reinterpret_cast<const std::uint8_t*>(pixels.data()));
}

const TextureRef& DICOMTransferFunction::GetTexture() {
    if (!_texture)
        _texture = std::make_shared<Texture>(TEXTURE_WIDTH, 1, Texture::Format::HalfFloats);
    return _texture;
}
