#pragma once

#include "service/Content.h"
#include "service/http/Router.h"

namespace Service {

/// Catalogues lie here, with the payloads in a folder beside them.
constexpr const char* ContentPath = "/files/content/";

/// What programs fetch when they need it: content, languages, quizzes, and the help that a browser shows.
void AddContentRoutes(Router& router, const Content& content);

} // namespace Service
