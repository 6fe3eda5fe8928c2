#pragma once

namespace Brantor {

/// Makes every kind of component of the program known to templates.
void RegisterAllComponents();

} // namespace Brantor
