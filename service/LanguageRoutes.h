#pragma once

#include "service/Router.h"

namespace Service {

/// The list of languages, their texts, and the questions of the quiz in each.
void AddLanguageRoutes(Router& router);

} // namespace Service
