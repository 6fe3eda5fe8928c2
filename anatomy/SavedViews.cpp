#include "anatomy/SavedViews.h"

#include "anatomy/data/ReadRecord.h"
#include "engine/Text.h"

using namespace Engine;
using Brantor::Anatomy::ReadRecord;

namespace {

constexpr std::string_view Root = "Status";

} // namespace

namespace Brantor::DevelopmentTools {

Result<> Precon::LoadXMLFromTextAsset(std::string_view text) { return ReadRecord(*this, text, Root); }
Result<> Micro::LoadXMLFromTextAsset(std::string_view text) { return ReadRecord(*this, text, Root); }

} // namespace Brantor::DevelopmentTools

Result<> LoadMicroscopicPositions::LoadMicrosscopicPositionsXml(std::string_view text) {
    return ReadRecord(*this, text, Root);
}

Result<> LoadIDRemoteContent::LoadXMLFromTextAsset(std::string_view text) {
    LoadIDRemoteContent read;
    if (Result<> result = ReadRecord(read, text, Root); !result)
        return result;
    for (std::string& entry : read.AllChildrenItemNames) {
        const std::vector<std::string_view> pieces = Split(entry, ',');
        read.AllChildrenFadeBool.push_back(pieces.size() > 1 &&
                                           pieces[1].find("True") != std::string_view::npos);
        entry = std::string(pieces[0]);
    }
    *this = std::move(read);
    return {};
}

Result<> LoadXmlAnimations::LoadXMLFromTextAsset(std::string_view text) {
    return ReadRecord(*this, text, Root);
}
