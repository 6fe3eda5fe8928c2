/*
 * Passes what a page reports about writing on to the shared keyboard: text opens it for that page,
 * no text closes it.
 */
#include "ui/headset/PageKeyboard.h"

#include "engine/web/WebView.h"
#include "ui/headset/KeyboardManager.h"

using namespace Engine;

void PageKeyboard::OnStarted() {
    const Handle<WebView> page = Object().Get<WebView>();
    page->OnWriting.Add(*this, [page](const std::optional<std::string>& text) {
        const Handle<KeyboardManager> keyboard = KeyboardManager::instance();
        if (keyboard && text)
            keyboard->TypeInto(*page, *text);
        else if (keyboard && keyboard->TargetPage == page)
            keyboard->CloseKeyboard();
    });
}
