#pragma once

#include "engine/Result.h"

#include <glm/glm.hpp>

#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Where a picture lies in the patient, in millimetres: x to the patient's left, y to the back, z to the
/// crown.
struct DicomPlace {
    glm::dvec3 origin{0};                   // the middle of the first value
    glm::dvec3 alongRow{0}, alongColumn{0}; // of length 1, at a right angle
    glm::dvec2 spacing{0};                  // of the values in a row, and of the rows
};

/// Why the pictures of a file can't be read, as sentences for the user.
struct DicomTroubles {
    static constexpr std::string_view UnknownCompression = "The compression of these pictures can't be read",
                                      Palette = "The colour palette of these pictures can't be read",
                                      UnknownForm = "These pictures are stored in a way that can't be read",
                                      Segmentation = "A segmentation doesn't make a volume",
                                      Damaged = "These pictures are damaged",
                                      TooLarge = "This series is too large for this device";
};

/// What a file of a scanner tells, without its pictures.
struct DicomHeader {
    std::string series; // names the series that it belongs to
    std::string modality;
    int acquisition = 0, instance = 0; // its number in the series
    int columns = 0, rows = 0;
    bool isLocalizer = false; // a few pictures by which the scan was planned
    std::string trouble;      // one of those above; empty: its values can be read
    // Usually one; null where its place isn't given. Reports and the like have none.
    std::vector<std::optional<DicomPlace>> pictures;
};

/// A file of a scanner. Its pictures stay on the disk until somebody asks for their values. All of this goes
/// on any thread, and one file serves several.
class DicomFile {
public:
    static Result<std::shared_ptr<const DicomFile>> Open(const std::filesystem::path& file);
    virtual ~DicomFile() = default;

    const DicomHeader& Header() const { return _header; }
    /// What the scanner measured, in its unit: Hounsfield units for a CT. Row by row, as many as the header
    /// says. Of a picture in colour it's the first component.
    virtual Result<> ReadValues(int picture, std::span<float> values) const = 0;

protected:
    DicomHeader _header;
};

} // namespace Engine
