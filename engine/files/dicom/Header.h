#pragma once

#include "engine/files/DicomFile.h"

class DcmItem;

namespace Engine {

DicomHeader ReadDicomHeader(DcmItem& dataset);

/// Turns stored numbers into what was measured.
struct DicomScale {
    double slope = 1, intercept = 0;
};
DicomScale ScaleOf(DcmItem& dataset, int picture);

} // namespace Engine
