/*
 * Fits a name to its label by shrinking the font in proportion.
 */
#include "anatomy_ui/shell/ShowName.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Anatomy {

void ShowName(Label& label, const std::string& name, const NameSize& size) {
    label.SetText(name);
    label.SetFontSize(float(size.largest));
    // Measured at the largest size: 200 of 220 turns 22 into 20.
    const float share = label.Area().Width() / label.PreferredWidth();
    if (share < 1)
        label.SetFontSize(std::max(std::floor(float(size.largest) * share), float(size.smallest)));
}

} // namespace Brantor::Anatomy
