/*
 * Looks up the label of a system in the interface data; an id that isn't listed there is returned
 * unchanged.
 */
#include "anatomy_ui/views/SystemNames.h"

#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

namespace Brantor::Anatomy {

std::string NameOfSystem(const std::string& id) {
    const auto& systems = UIData()._SystemFunctions;
    const auto found = std::ranges::find(systems, id, &FunctionData::_FunctionID);
    return found == systems.end() ? id : found->_Label;
}

} // namespace Brantor::Anatomy
