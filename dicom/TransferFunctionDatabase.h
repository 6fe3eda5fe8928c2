#pragma once

#include "dicom/DICOMTransferFunction.h"
#include "engine/Result.h"

#include <cstdint>
#include <filesystem>
#include <string>

/// Reads and writes colour schemes: a file each in the user's folder, or a record in a preset or a room's
/// action.
class TransferFunctionDatabase {
public:
    struct TF1DSerialisationData {
        std::int32_t version = 0;
        std::vector<TFColourControlPoint> colourPoints;
        std::vector<TFAlphaControlPoint> alphaPoints;
        RECORD(TF1DSerialisationData, version, colourPoints, alphaPoints)
        WIRE_FORM(240, 0)
    };

    /// Of a scheme: far more than anybody would set by hand, and each is shown.
    static constexpr std::size_t MostNodes = 200;

    /// That of a new dataset: the first of the schemes that come along, as the user has left it.
    static TransferFunctionRef CreateTransferFunction();
    /// The same one as it came along.
    static TransferFunctionRef BuiltInTransferFunction();
    static Engine::Result<TransferFunctionRef> LoadTransferFunction(const std::filesystem::path& file);
    static Engine::Result<> SaveTransferFunction(const DICOMTransferFunction& function,
                                                 const std::filesystem::path& file);
    /// An error for fewer than two nodes, for more than `MostNodes`, and for fewer opacities than colours.
    static Engine::Result<TransferFunctionRef> DeserializeTransferFunction(const TF1DSerialisationData& data);
    static TF1DSerialisationData SerializeTransferFunction(const DICOMTransferFunction& function);
};
