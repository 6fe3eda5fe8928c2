#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The same courses, but their ends don't come out of the lungs.
std::vector<Curve> WithinLungs(std::vector<Curve> courses);

/// Where the courses of bronchi or vessels end within the lungs, they go on in ever finer branches. So often
/// these fork.
Mesh LungBranches(const std::vector<Curve>& courses, int forks);

} // namespace Drawing
