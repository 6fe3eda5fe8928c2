#pragma once

#include "engine/files/DicomFile.h"

class DcmItem;

namespace Engine {

/// An error for what holds no picture, or one of a kind that measures nothing.
Result<DicomHeader> ReadDicomHeader(DcmItem& dataset);

/// Turns stored numbers into what was measured.
struct DicomScale {
    double slope = 1, intercept = 0;
};
DicomScale ScaleOf(DcmItem& dataset, int picture);

} // namespace Engine
