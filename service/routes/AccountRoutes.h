#pragma once

#include "service/Database.h"
#include "service/Disk.h"
#include "service/http/Router.h"

namespace Service {

/// Signs users in, and makes their accounts. An accepted sign-in gives the account's key.
void AddAccountRoutes(Router& router, Database& database, Disk disk);
/// The e-mail may be spelt in any way, in capital and small letters.
bool IsAccountKey(Database& database, const std::string& email, const std::string& key);
/// As it was spelt when its account was made; the same when it has none.
std::string EmailOfAccount(Database& database, const std::string& email);

} // namespace Service
