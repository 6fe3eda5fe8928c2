#pragma once

namespace Engine {

/// Runs in every page, in a world that its own scripts can't reach. It tells `vitranePage` what a window of
/// the system would otherwise do for the user: lists to choose from, the clipboard, and where he writes.
constexpr const char* PageScript = R"js((() => {
    const tell = message => globalThis.vitranePage?.(JSON.stringify(message));
    const focused = () => {
        let element = document.activeElement;
        while (element?.shadowRoot?.activeElement)
            element = element.shadowRoot.activeElement;
        return element;
    };

    const buttons = /^(button|checkbox|color|file|hidden|image|radio|range|reset|submit)$/;
    const takesText = element => element && !element.readOnly && !element.disabled && (element.isContentEditable ||
        element.localName == 'textarea' || element.localName == 'input' && !buttons.test(element.type));
    const shownLength = 60, textIn = element => {
        const text = element.value ?? element.innerText;
        return (element.type == 'password' ? '•'.repeat(text.length) : text).slice(-shownLength);
    };
    const tellWriting = () => setTimeout(() => {
        const element = focused(), area = element?.getBoundingClientRect();
        tell(takesText(element) ? {kind: 'writes', area: [area.x, area.y, area.width, area.height], text: textIn(element)} :
            {kind: 'rests'});
    });
    for (const type of ['focusin', 'focusout', 'load', 'click'])
        addEventListener(type, tellWriting, true);
    addEventListener('input', () => {
        if (takesText(focused()))
            tell({kind: 'wrote', text: textIn(focused())});
    }, true);

    let list = null;
    const askToChoose = event => {
        const select = event.composedPath()[0]?.closest?.('select');
        const opens = event.type == 'mousedown' ? event.button == 0 : ['Enter', ' ', 'ArrowDown', 'ArrowUp'].includes(event.key);
        if (!event.isTrusted || !opens || !select || select.disabled || select.multiple || select.size > 1)
            return;
        event.preventDefault();
        select.focus();
        list = select;
        tell({kind: 'list', choices: [...select.options].filter(option => !option.disabled && !option.hidden).map(option => option.label)});
    };
    addEventListener('mousedown', askToChoose, true);
    addEventListener('keydown', askToChoose, true);
    globalThis.choose = label => {
        const chosen = [...list.options].findIndex(option => !option.disabled && !option.hidden && option.label == label);
        if (chosen < 0 || chosen == list.selectedIndex)
            return;
        list.selectedIndex = chosen;
        for (const type of ['input', 'change'])
            list.dispatchEvent(new Event(type, {bubbles: true}));
    };

    const tellCopied = event => {
        const element = focused(), from = element?.selectionStart, to = element?.selectionEnd;
        const text = event.clipboardData?.getData('text/plain') ||
            (from != null && element.type != 'password' ? element.value.slice(from, to) : String(getSelection()));
        if (event.isTrusted && text)
            tell({kind: 'copied', text});
    };
    addEventListener('copy', tellCopied);
    addEventListener('cut', tellCopied);
})())js";

} // namespace Engine
