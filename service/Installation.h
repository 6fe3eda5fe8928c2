#pragma once

#include "service/Database.h"

#include <string>

namespace Service {

/// What stays the same from run to run over one folder. Whatever isn't as it should be is made anew, since
/// nobody could ask anything otherwise.
class Installation {
public:
    explicit Installation(Database& database) : _database(database) {}

    /// What programs show, as "user:password".
    std::string Credential();
    /// Where they found the service before; 0 for none.
    int Port();
    void SetPort(int port);

private:
    Database& _database;
};

} // namespace Service
