/*
 * Gathers from a DICOM dataset what is needed before its values are read: identity, size, the
 * place of each picture in space and the scale of its numbers. ReadDicomHeader refuses excessive
 * sizes first, then asks PlaceOf about each picture. PlaceOf and ScaleOf both look through
 * GroupOf, since files with several pictures keep such facts in nested tables, while simple files
 * keep them in the dataset itself. Facts that are absent become empty, zero or a default instead
 * of an error.
 */
#include "engine/files/dicom/Header.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dctk.h>

#include <cmath>

namespace Engine {

namespace {

constexpr int MostPictures = 1 << 16;
// This is 67,108,864 values, as many as 8192 columns by 8192 rows have.
constexpr int MostValues = 1 << 26; // of one picture

/// The part of the file that tells this about one of its pictures: files with several keep a table.
DcmItem* GroupOf(DcmItem& dataset, int picture, const DcmTagKey& group) {
    DcmItem *table = nullptr, *found = nullptr;
    // The picture's own entry goes before the one shared by all. If it lacks this group, the
    // shared table is still asked.
    if (dataset.findAndGetSequenceItem(DCM_PerFrameFunctionalGroupsSequence, table, picture).good() &&
        table->findAndGetSequenceItem(group, found, 0).good())
        return found;
    if (dataset.findAndGetSequenceItem(DCM_SharedFunctionalGroupsSequence, table, 0).good() &&
        table->findAndGetSequenceItem(group, found, 0).good())
        return found;
    return nullptr;
}

// All or nothing: a null item, a missing number or one that isn't finite gives an empty result.
template <int Count> std::optional<glm::vec<Count, double>> Numbers(DcmItem* item, const DcmTagKey& tag) {
    glm::vec<Count, double> numbers{0};
    for (int i = 0; i < Count; ++i) {
        if (!item || item->findAndGetFloat64(tag, numbers[i], i).bad() || !std::isfinite(numbers[i]))
            return {};
    }
    return numbers;
}

std::optional<DicomPlace> PlaceOf(DcmItem& dataset, int picture, int pictures) {
    // A lone picture may have its facts directly in the dataset. With several pictures that
    // fallback would put all of them in the same place, so the result stays null and the picture
    // gets no place.
    const auto group = [&](const DcmTagKey& name) {
        DcmItem* found = GroupOf(dataset, picture, name);
        return found || pictures > 1 ? found : &dataset;
    };
    const auto origin = Numbers<3>(group(DCM_PlanePositionSequence), DCM_ImagePositionPatient);
    const auto spacing = Numbers<2>(group(DCM_PixelMeasuresSequence), DCM_PixelSpacing);
    DcmItem* orientation = group(DCM_PlaneOrientationSequence);
    const auto row = Numbers<3>(orientation, DCM_ImageOrientationPatient);
    // The element holds six numbers: 0 to 2 are the direction along a row, 3 to 5 the one along a
    // column.
    glm::dvec3 column{0};
    for (int i = 0; i < 3; ++i) {
        if (!orientation ||
            orientation->findAndGetFloat64(DCM_ImageOrientationPatient, column[i], 3 + i).bad())
            return {};
    }
    constexpr double Rounded = 0.01; // files write few digits
    // The comparisons are negated so that NaN fails them too; the column's numbers haven't been
    // tested for it before. Both directions must have a length of about 1 and stand at right
    // angles.
    if (!origin || !spacing || !row || !(spacing->x > 0) || !(spacing->y > 0) ||
        !(std::abs(glm::length(*row) - 1) < Rounded) || !(std::abs(glm::length(column) - 1) < Rounded) ||
        !(std::abs(glm::dot(*row, column)) < Rounded))
        return {};
    // For a stored spacing of 0.5 and 0.7, rows lie 0.5 apart and columns 0.7, so the result is
    // {0.7, 0.5}: the step along a row comes first.
    return DicomPlace{.origin = *origin,
                      .alongRow = glm::normalize(*row),
                      .alongColumn = glm::normalize(column),
                      .spacing = {spacing->y, spacing->x}}; // the file names the distance of rows first
}

std::string Text(DcmItem& dataset, const DcmTagKey& tag) {
    OFString text;
    dataset.findAndGetOFString(tag, text); // absent: empty
    return {text.c_str(), text.length()};
}

/// Whether the list of what the pictures are names this.
bool IsOfType(DcmItem& dataset, std::string_view type) {
    OFString types;
    dataset.findAndGetOFStringArray(DCM_ImageType, types); // absent: empty
    return std::string_view(types.c_str(), types.length()).find(type) != std::string_view::npos;
}

int Number(DcmItem& dataset, const DcmTagKey& tag) {
    Sint32 number = 0;
    dataset.findAndGetSint32(tag, number); // absent: 0
    return number;
}

} // namespace

DicomHeader ReadDicomHeader(DcmItem& dataset) {
    DicomHeader header{.series = Text(dataset, DCM_SeriesInstanceUID),
                       .modality = Text(dataset, DCM_Modality),
                       .acquisition = Number(dataset, DCM_AcquisitionNumber),
                       .instance = Number(dataset, DCM_InstanceNumber),
                       .isLocalizer = IsOfType(dataset, "LOCALIZER")};
    Uint16 columns = 0, rows = 0;
    // Without a size there is no picture: the header goes back with an empty list of them.
    if (dataset.findAndGetUint16(DCM_Columns, columns).bad() ||
        dataset.findAndGetUint16(DCM_Rows, rows).bad() || columns == 0 || rows == 0)
        return header;
    const int pictures = std::max(Number(dataset, DCM_NumberOfFrames), 1);
    // The product is taken in 64 bits, since 65535 times 65535 doesn't fit an int. A refused file
    // still gets one entry without a place, and its columns and rows aren't filled in.
    if (pictures > MostPictures || std::int64_t(columns) * rows > MostValues) {
        header.trouble = DicomTroubles::TooLarge;
        header.pictures.push_back(std::nullopt);
        return header;
    }
    header.columns = columns;
    header.rows = rows;
    if (Text(dataset, DCM_PhotometricInterpretation) == "PALETTE COLOR")
        header.trouble = DicomTroubles::Palette; // its numbers are places in a table
    for (int picture = 0; picture < pictures; ++picture)
        header.pictures.push_back(PlaceOf(dataset, picture, pictures));
    return header;
}

DicomScale ScaleOf(DcmItem& dataset, int picture) {
    DcmItem* group = GroupOf(dataset, picture, DCM_PixelValueTransformationSequence);
    DicomScale scale;
    // Slope and intercept are looked up separately, so if one is missing or not finite, it keeps
    // its default while the other is used.
    for (const auto& [tag, number] :
         {std::pair{DCM_RescaleSlope, &scale.slope}, std::pair{DCM_RescaleIntercept, &scale.intercept}}) {
        double found = 0;
        if ((group ? group : &dataset)->findAndGetFloat64(tag, found).good() && std::isfinite(found))
            *number = found;
    }
    if (scale.slope == 0) // every value would be the same
        scale.slope = 1;
    return scale;
}

} // namespace Engine
