#pragma once

#include "service/Router.h"

namespace Service {

/// Languages, the quiz's questions in each, and the help pages.
void AddContentRoutes(Router& router);

} // namespace Service
