#pragma once

#include "service/http/Router.h"

namespace Service {

/// The application for a browser, from the folder that its build has packed.
void AddPageRoutes(Router& router, const std::filesystem::path& folder);

} // namespace Service
