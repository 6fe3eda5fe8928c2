#pragma once

#include "dicom/DICOMTransferFunction.h"

/// What windows show of a colour scheme.
namespace ColorSchemePicture {

/// All of its colours side by side, as clear as they are.
Engine::TextureRef Strip(const DICOMTransferFunction& function);

constexpr int GraphWidth = 1024, GraphHeight = 128;
/// The colours below the line that joins the points, and a trace of them above it.
void DrawGraph(const DICOMTransferFunction& function, Engine::Texture& texture);

} // namespace ColorSchemePicture
