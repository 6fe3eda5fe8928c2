#include "anatomy/RegionalPart.h"

#include "anatomy/ItemIds.h"
#include "engine/Text.h"

using namespace Engine;

namespace Brantor::Anatomy {

RegionalPart::RegionalPart(std::string id, std::string address, const Vector3& position,
                           const Vector3& eulerAngles)
    : RemoteAssetItem{std::move(id), std::move(address)}, _Position(position), _EulerAngles(eulerAngles) {
    constexpr std::size_t IdLength = 5;
    const std::vector<std::string_view> names = Split(_Address, '/');
    if (names.size() < 3)
        return;
    _SystemID = names[names.size() - 3];
    _SubSystemID = names[names.size() - 2].substr(0, IdLength);
    _Gender = GenderOfSubsystem(_SubSystemID);
}

RegionalSubSystemPart::RegionalSubSystemPart(std::string id, const Vector3& position)
    : _Id(std::move(id)), _Position(position), _Gender(GenderOfSubsystem(_Id)) {}

void RegionalSubSystemPart::AssignSystemAndPart(const RegionalPart& part) {
    _SystemID = part._SystemID;
    _PartIds.push_back(part._Id);
}

std::string RegionalSubSystemPart::ToString() const {
    std::string parts;
    for (const std::string& id : _PartIds)
        parts += id + ", ";
    return "ID: " + _Id + ", Gender: " + std::string(NameOf(_Gender)) + ", System: " + _SystemID +
           ", Parts: [" + parts + "]";
}

} // namespace Brantor::Anatomy
