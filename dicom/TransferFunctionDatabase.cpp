/*
 * Converts colour schemes between JSON text, serialisable records and functions that can be drawn.
 * Files and the built-in asset both pass through Read into DeserializeTransferFunction, which
 * checks a scheme before anyone gets it. Loading yields only the nodes; the two methods that
 * supply a default also generate the texture, and other callers have to do so themselves before it
 * shows the scheme.
 */
#include "dicom/TransferFunctionDatabase.h"

#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

// Goes into each serialized record. DeserializeTransferFunction doesn't look at it, so a new
// number alone changes nothing in how a scheme is read.
constexpr std::int32_t VERSION_ID = 1;

Result<TransferFunctionRef> Read(std::string_view text) {
    const auto data = FromJson<TransferFunctionDatabase::TF1DSerialisationData>(text);
    return data ? TransferFunctionDatabase::DeserializeTransferFunction(*data) : Error(data.Why());
}

// One infinite value or NaN in a node is enough to have the whole scheme refused.
bool IsSound(const TFControlPoint& node) {
    const auto& [alpha, color] = node;
    const Color& shown = color.colourValue;
    return std::ranges::all_of(std::initializer_list<float>{alpha.dataValue, alpha.alphaValue,
                                                            color.dataValue, shown.r, shown.g, shown.b},
                               [](float value) { return std::isfinite(value); });
}

} // namespace

TransferFunctionRef TransferFunctionDatabase::CreateTransferFunction() {
    const std::filesystem::path folder = Brantor::Session::Current()._UserPath;
    const std::filesystem::path file =
        folder / DICOMConstants::COLOR_SCHEMES_FOLDER / DICOMConstants::DEFAULT_COLOR_SCHEMES.front();
    const Result<TransferFunctionRef> function = LoadTransferFunction(file);
    // A file that is absent or refused is only logged, and the caller gets the built-in scheme
    // instead of an error.
    if (!function) {
        Log::Warning(file.string() + ": " + function.Why());
        return BuiltInTransferFunction();
    }
    (*function)->GenerateTexture();
    return *function;
}

TransferFunctionRef TransferFunctionDatabase::BuiltInTransferFunction() {
    const std::string name(DICOMConstants::DEFAULT_COLOR_SCHEMES.front());
    const Result<TransferFunctionRef> function =
        Read(Runtime::Current().Assets().Document("DICOMTransferFunctions/" + name).value_or(""));
    (*function)->GenerateTexture();
    return *function;
}

Result<TransferFunctionRef>
TransferFunctionDatabase::LoadTransferFunction(const std::filesystem::path& file) {
    std::error_code unknown; // reading tells what is wrong
    // Only a file known to be absent ends here. If the check itself fails, ReadFile is tried and
    // gives the reason.
    if (!std::filesystem::exists(file, unknown) && !unknown)
        return Error("File doesn't exist");
    const Result<std::string> text = ReadFile(file);
    return text ? Read(*text) : Error(text.Why());
}

Result<> TransferFunctionDatabase::SaveTransferFunction(const DICOMTransferFunction& function,
                                                        const std::filesystem::path& file) {
    return WriteFile(file, ToJson(SerializeTransferFunction(function)));
}

Result<TransferFunctionRef>
TransferFunctionDatabase::DeserializeTransferFunction(const TF1DSerialisationData& data) {
    // GenerateTexture changes nothing for fewer than two nodes, so such a scheme could never be
    // shown.
    if (data.colourPoints.size() < 2)
        return Error("A colour scheme has at least two points.");
    if (data.colourPoints.size() > MostNodes)
        return Error("The colour scheme has more points than can be shown.");
    // The loop below takes both lists by the same index, so this must come before it. Surplus
    // opacities are ignored: three colours with five opacities make three nodes.
    if (data.alphaPoints.size() < data.colourPoints.size())
        return Error("The colour scheme lacks the opacity of some of its points.");
    auto function = std::make_shared<DICOMTransferFunction>();
    // Points are paired by their place in the lists, not by their data values, and keep the order
    // of the record; nothing is sorted here.
    for (std::size_t i = 0; i < data.colourPoints.size(); ++i)
        function->_ColorAlphaPair.push_back({data.alphaPoints[i], data.colourPoints[i]});
    if (!std::ranges::all_of(function->_ColorAlphaPair, IsSound))
        return Error("The colour scheme holds something that is no number.");
    return function;
}

TransferFunctionDatabase::TF1DSerialisationData
TransferFunctionDatabase::SerializeTransferFunction(const DICOMTransferFunction& function) {
    TF1DSerialisationData data{.version = VERSION_ID};
    // Both lists get one entry from each node, in the same order, which is what lets reading pair
    // them again by index.
    for (const auto& [alpha, color] : function._ColorAlphaPair) {
        data.colourPoints.push_back(color);
        data.alphaPoints.push_back(alpha);
    }
    return data;
}
