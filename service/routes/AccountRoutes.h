#pragma once

#include "service/Database.h"
#include "service/http/Router.h"

namespace Service {

/// Signs users in, and makes their accounts. An accepted sign-in gives the account's key.
void AddAccountRoutes(Router& router, Database& database);
bool IsAccountKey(Database& database, const std::string& email, const std::string& key);

} // namespace Service
