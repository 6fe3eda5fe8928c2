#pragma once

#include "service/Database.h"
#include "service/http/Router.h"

namespace Service {

/// Signs users in, and makes their accounts.
void AddAccountRoutes(Router& router, Database& database);

} // namespace Service
