/*
 * Fits the field's height to its text: after layout it adds the margins around the text area to
 * the preferred text height and demands the sum, rounded up, as its minimum.
 */
#include "tools/notes/NotesInputField.h"

#include <cmath>

using namespace Engine;

namespace Brantor::Tools {

void NotesInputField::OnLaidOut() {
    const AnchoredRect& text = TextLabel()->Area();
    const float edges = AsRect(&Transform())->Height() - text.Height();
    const float height = std::ceil(TextLabel()->PreferredHeight() + edges);
    Object().Get<LayoutElement>()->SetMin({-1, height});
    ShowCaret();
}

} // namespace Brantor::Tools
