#pragma once

#include "service/Content.h"
#include "service/Database.h"
#include "service/http/Router.h"

namespace Service {

/// What programs ask for when they start and leave: settings, links, and the counts of what was used.
void AddStartRoutes(Router& router, Database& database, const Content& content);

} // namespace Service
