#pragma once

#include "service/http/Router.h"

namespace Service {

/// Packs an answer that is a text, which shrinks to a tenth. All browsers understand it; programs on the same
/// machine don't ask for it.
void PackText(Answer& answer);

} // namespace Service
