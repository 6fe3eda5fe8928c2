#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/drawing/Texture.h"
#include "multiuser/wire/WireForm.h"

#include <memory>
#include <vector>

// Data values run from 0 to 1 over the scale of the volume's values.

struct TFColourControlPoint {
    float dataValue = 0;
    Engine::Color colourValue;
    RECORD(TFColourControlPoint, dataValue, colourValue)
    WIRE_FORM(243, 4)
    friend bool operator==(const TFColourControlPoint&, const TFColourControlPoint&) = default;
};

struct TFAlphaControlPoint {
    float dataValue = 0, alphaValue = 0;
    RECORD(TFAlphaControlPoint, dataValue, alphaValue)
    WIRE_FORM(241, 0)
    friend bool operator==(const TFAlphaControlPoint&, const TFAlphaControlPoint&) = default;
};

/// One node of the function.
struct TFControlPoint {
    TFAlphaControlPoint alphaPoint;
    TFColourControlPoint colorPoint;
    friend bool operator==(const TFControlPoint&, const TFControlPoint&) = default;
};

/// Gives each value of a volume its colour and opacity.
class DICOMTransferFunction {
public:
    static constexpr int TEXTURE_WIDTH = 512;

    /// In the order of their data values. After a change `GenerateTexture` shows it.
    std::vector<TFControlPoint> _ColorAlphaPair;
    void AddControlPoint(const TFControlPoint& node) { _ColorAlphaPair.push_back(node); }

    /// Column i belongs to the data value i / 511. Its alpha is the opacity; colours aren't multiplied by it.
    const std::vector<Engine::Vector4>& Columns() const { return _columns; }
    /// Computes the columns and writes them into the texture. Fewer than two nodes change nothing.
    void GenerateTexture();
    /// One row of half floats. Always the same one, whose content changes.
    const Engine::TextureRef& GetTexture();
    /// Another one from now on, of the same size and format. It shows the function after `GenerateTexture`.
    void SetTexture(Engine::TextureRef texture) { _texture = std::move(texture); }
    /// Shows a body's usual colours instead, until `GenerateTexture`. The nodes stay.
    void ClearTF();

private:
    void Write(const std::vector<TFControlPoint>& nodes);

    std::vector<Engine::Vector4> _columns;
    Engine::TextureRef _texture;
};
using TransferFunctionRef = std::shared_ptr<DICOMTransferFunction>;
