/*
 * Shows a page of a WebBrowser as a texture on the Image beside it, and passes pointer, keys and
 * text on to the page. SetBrowser asks for a page, Begin prepares it, and until that is answered
 * Load keeps its address waiting. From then on OnUpdate follows size, visibility and pointer in
 * each frame, while events come in through TakeEvent and pictures through Show. What the page asks
 * of the user goes through AskUser, one question at a time. Callbacks that may come late hold a
 * Handle, which tells whether the view is still there.
 */
#include "engine/web/WebView.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "engine/web/PageKeys.h"
#include "engine/web/PageScript.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

constexpr const char* World = "vitrane"; // of the script that helps in each page

/// As it counts them: two for what lies beyond the first 65,536 characters.
std::size_t LengthInPage(const std::string& text) {
    // Counts UTF-16 units: a letter and an emoji are two characters here, but 1 + 2 = 3 in the
    // page.
    const std::u32string characters = ToCodePoints(text);
    return characters.size() +
           std::size_t(std::ranges::count_if(characters, [](char32_t c) { return c > 0xFFFF; }));
}

} // namespace

void WebView::OnCreated() { _image = Object().Get<Image>(); }

// Also called with the browser it already has, for a new page after a crash, and with null to let
// go. Everything that belonged to the old page is reset, but _html stays, so that Begin can load
// it again.
void WebView::SetBrowser(std::shared_ptr<WebBrowser> browser) {
    if (_browser && _page)
        _browser->Close(*_page);
    _page.reset();
    _address.clear(); // the next one has a history of its own
    _question = nullptr;
    _writing.reset();
    // FollowSize never works out less than 1 by 1, so this makes it send the size to the new page.
    _size = Vector2(0);
    _hasPictures = _isReady = false;
    _browser = std::move(browser);
    if (!_browser)
        return;
    // The page comes later, when the view may be gone or have another browser. Then nobody would
    // show it, and it is closed at once.
    _browser->OpenPage([self = Handle(this), from = _browser.get()](const WebBrowser::Page& page) {
        if (self && self->_browser.get() == from)
            self->Begin(page);
        else
            from->Close(page);
    });
}

// Without a page nothing is sent and the answer is never called, so callers needn't ask first
// whether there is one.
void WebView::Tell(const char* method, const JsonObject& values, WebBrowser::Answer answer) {
    if (_page)
        _browser->Ask(_page->session, method, values, std::move(answer));
}

void WebView::Begin(const WebBrowser::Page& page) {
    _page = page;
    // Wraps a method so that it is called while the view exists, and does nothing afterwards.
    const auto listen = [self = Handle(this)](auto call) {
        return [self, call](auto&&... values) {
            if (self)
                (self.Get()->*call)(std::forward<decltype(values)>(values)...);
        };
    };
    _browser->Listen(page, {.onEvent = listen(&WebView::TakeEvent),
                            .onPicture = listen(&WebView::Show),
                            .onOther = [self = Handle(this)](const std::string& address) {
                                if (self)
                                    self->Load(address);
                            }});
    Tell("Page.enable");
    Tell("Inspector.enable");
    Tell("Page.setInterceptFileChooserDialog",
         {{"enabled", true}, {"cancel", true}}); // it would see the user's files
    if (_browser->Settings().isForFingers)
        Tell("Emulation.setTouchEmulationEnabled", {{"enabled", true}});
    // Set for the page, since the browser would otherwise tell it the name that still has
    // "Headless" in it.
    Tell("Emulation.setUserAgentOverride", {{"userAgent", _browser->Name()}});
    Tell("Runtime.enable");
    // Bound to the world of PageScript alone, so the page's own scripts don't find it.
    Tell("Runtime.addBinding", {{"name", "vitranePage"}, {"executionContextName", World}});
    // Text that was given before there was a page, or that a crashed one had shown.
    if (!_html.empty())
        LoadText(_html);
    // Only what has been answered also holds for the next page.
    Tell("Page.addScriptToEvaluateOnNewDocument",
         {{"source", PageScript}, {"worldName", World}, {"runImmediately", true}},
         [self = Handle(this), target = page.target](const Result<JsonValue>&) {
             // SetBrowser may have put another page in its place meanwhile, which has to wait for
             // its own answer.
             if (!self || !self->_page || self->_page->target != target)
                 return;
             self->_isReady = true;
             // Both are emptied as they are handed over, so that a later page doesn't load them
             // again.
             if (!self->_wanted.empty())
                 self->Load(std::exchange(self->_wanted, {}), std::exchange(self->_wantedEnded, {}));
         });
}

// `ended` hears false at once if the address doesn't lead to the web. Before the page is ready one
// address waits: a later one takes its place.
void WebView::Load(const std::string& address, std::function<void(bool)> ended) {
    if (!IsWebAddress(address)) {
        if (ended)
            ended(false);
        return;
    }
    if (!_isReady) {
        _wanted = address;
        _wantedEnded = std::move(ended);
        return;
    }
    // A page with an open dialogue stands still until that is answered, so this goes before the
    // navigation.
    DeclineQuestion();
    Tell("Page.navigate", {{"url", address}}, [ended](const Result<JsonValue>& loaded) {
        constexpr std::string_view Superseded = "net::ERR_ABORTED"; // or a download
        // No errorText means success, and so does being overtaken by another navigation.
        // "net::ERR_NAME_NOT_RESOLVED" makes `ended` hear false.
        const std::string trouble = loaded ? TextOf(*loaded, "errorText") : loaded.Why();
        if (ended)
            ended(trouble.empty() || trouble == Superseded);
    });
}

void WebView::LoadText(const std::string& html) {
    // Kept even if there is a page, since Begin loads it again after a crash.
    _html = html;
    if (!_page)
        return;
    _isOwnPage = true;
    // With an alpha of 0, whatever lies behind the view shows where the page paints nothing.
    // ShowPictures asks for "png" to keep that.
    Tell("Emulation.setDefaultBackgroundColorOverride",
         {{"color", JsonObject{{"r", 0}, {"g", 0}, {"b", 0}, {"a", 0}}}});
    // No world is named, so the page's own scripts can call it; TakeEvent passes on what they say
    // through OnMessage.
    Tell("Runtime.addBinding", {{"name", "tellProgram"}});
    // The outermost frame of a page bears the same id as its target.
    Tell("Page.setDocumentContent", {{"frameId", _page->target}, {"html", html}});
}

void WebView::Post(const std::string& message) {
    // A quoted JSON text is also a literal in JavaScript, so quotes and line breaks in the message
    // can't end the expression early.
    Tell("Runtime.evaluate",
         {{"expression", "dispatchEvent(new MessageEvent('message', {data: " + JsonQuoted(message) + "}))"}});
}

void WebView::AskHistory(std::function<void(const History&)> answer) {
    Tell("Page.getNavigationHistory", {}, [self = Handle(this), answer](const Result<JsonValue>& values) {
        if (!values || !self)
            return;
        History history{.present = std::size_t(values->Find("currentIndex")->Integer())};
        const JsonValue entries = *values->Find("entries");
        for (std::size_t i = 0; i < entries.Size(); ++i)
            history.entries.push_back({entries.At(i).Find("id")->Integer(), TextOf(entries.At(i), "url")});
        // Callers count on this: TakeEvent reads entries[present] without asking. If the view is
        // gone or the browser reports an error, `answer` isn't called at all.
        if (history.present < history.entries.size())
            answer(history);
    });
}

/// Null where there is no page of the web: the first one is empty.
const WebView::History::Entry* WebView::History::At(int step) const {
    // At place 0 a step of -1 gives the largest std::size_t, which is no less than the size, so
    // the result is null as it is beyond the last entry.
    const std::size_t place = present + std::size_t(step); // may have wrapped around
    return place < entries.size() && IsWebAddress(entries[place].address) ? &entries[place] : nullptr;
}

void WebView::AskWays(std::function<void(bool, bool)> answer) {
    // The entries' pointers become bools: whether there is a page of the web one step back, and
    // one step on.
    AskHistory([answer](const History& history) { answer(history.At(-1), history.At(1)); });
}

void WebView::GoTo(int step) {
    MarkUsed();
    // Needs no Handle of its own, since AskHistory calls this just while the view is there.
    AskHistory([this, step](const History& history) {
        if (const History::Entry* entry = history.At(step))
            Tell("Page.navigateToHistoryEntry", {{"entryId", entry->id}});
    });
}

void WebView::TakeEvent(const std::string& method, const Values& values) {
    constexpr std::string_view Moves[] = {"Page.frameNavigated", "Page.navigatedWithinDocument",
                                          "Page.frameStoppedLoading"}; // the first is missing now and then
    if (std::ranges::count(Moves, method)) {
        // The history gives the address in the same way for all three events. Repeats do no harm,
        // as TakeAddress drops an address it already has.
        AskHistory([this](const History& history) { TakeAddress(history.entries[history.present].address); });
    } else if (method == "Page.loadEventFired") {
        // OnUpdate turns them on again in a later frame, which makes the browser send a fresh one.
        ShowPictures(false); // and again: a picture may be missing when several pages begin at once
    } else if (method == "Page.javascriptDialogOpening") {
        TakeDialogue(values);
    } else if (method == "Inspector.targetCrashed") {
        // A new page goes through Begin, which loads _html again.
        if (_isOwnPage)
            SetBrowser(_browser); // has nowhere to load it from
        else
            Tell("Page.reload");
    } else if (method == "Runtime.bindingCalled" && TextOf(values, "name") == "tellProgram") {
        OnMessage(TextOf(values, "payload"));
    } else if (method == "Runtime.bindingCalled") {
        // The number of the world goes along because a frame within the page has a world of its
        // own, and "choose" has to run where the list was opened.
        if (const Result<JsonDocument> message = JsonDocument::Parse(TextOf(values, "payload")))
            TakePageMessage(message->Root(), values.Find("executionContextId")->Integer());
    }
}

void WebView::TakeAddress(const std::string& address) {
    if (!IsWebAddress(address) || address == _address)
        return; // the user may write there while the rest of it comes
    // The field that was written in belonged to the page before.
    EndWriting();
    OnAddressChanged(_address = address);
}

void WebView::TakePageMessage(const Values& message, std::int64_t world) {
    const std::string kind = TextOf(message, "kind");
    if (kind == "copied") {
        Runtime::Current().Screen().SetClipboard(TextOf(message, "text"));
    } else if (kind == "writes") {
        const JsonValue area = *message.Find("area");
        const auto number = [&](std::size_t place) { return float(area.At(place).Decimal()); };
        // In the page's units and from its upper left corner; FollowWriting converts it to the
        // screen.
        _writing = Rect{number(0), number(1), number(2), number(3)};
        FollowWriting();
        if (_isFocused) // else the page has chosen the place
            OnWriting(TextOf(message, "text"));
    } else if (kind == "wrote") {
        if (_isFocused)
            OnWriting(TextOf(message, "text"));
    } else if (kind == "rests") {
        EndWriting();
    } else if (kind == "list") {
        PageQuestion question{.kind = PageQuestion::Kind::Choose};
        const JsonValue choices = *message.Find("choices");
        for (std::size_t i = 0; i < choices.Size(); ++i)
            question.choices.push_back(choices.At(i).Text());
        question.answer = [self = Handle(this), world](const std::optional<std::string>& chosen) {
            // If the user chooses nothing, nothing is sent and the list stays as it was.
            if (self && chosen)
                self->Tell("Runtime.evaluate",
                           {{"expression", "choose(" + JsonQuoted(*chosen) + ")"}, {"contextId", world}});
        };
        AskUser(std::move(question));
    }
}

void WebView::TakeDialogue(const Values& values) {
    const std::string type = TextOf(values, "type");
    // The page waits for this. Any text, even an empty one, accepts; none at all refuses, which is
    // what DeclineQuestion sends.
    const auto answer = [self = Handle(this)](const std::optional<std::string>& text) {
        if (self)
            self->Tell("Page.handleJavaScriptDialog",
                       {{"accept", text.has_value()}, {"promptText", text.value_or("")}});
    };
    if (type == "beforeunload")
        return answer(""); // the user has decided to leave
    AskUser({.kind = type == "confirm"  ? PageQuestion::Kind::Confirm
                     : type == "prompt" ? PageQuestion::Kind::Enter
                                        : PageQuestion::Kind::Tell,
             .text = TextOf(values, "message"),
             .answer = answer});
}

// The true answer stays in _question, and what OnAsked hands out takes it from there, so that no
// question is answered twice, whether by the user or by DeclineQuestion.
void WebView::AskUser(PageQuestion question) {
    DeclineQuestion();
    _question = question.answer;
    question.answer = [self = Handle(this)](const std::optional<std::string>& text) {
        if (self && self->_question)
            std::exchange(self->_question, nullptr)(text);
    };
    // One question for each use of the page: MarkUsed allows it and this takes it back. If a click
    // leads to three alerts in a row, the first is shown and the other two are declined, unless
    // the user does something in between. Where nobody listens to OnAsked, it is declined too, or
    // the page would wait forever.
    if (std::exchange(_mayAsk, false) && OnAsked.Count() > 0)
        OnAsked(question);
    else
        DeclineQuestion();
}

void WebView::DeclineQuestion() {
    // Emptied before the call, so that whatever the answer leads to finds no open question.
    if (const auto answer = std::exchange(_question, nullptr))
        answer(std::nullopt);
}

void WebView::Show(const Picture& picture) {
    _isPictured = true;
    // The texture is used again as long as the size stays the same; a new one has to be given to
    // the image.
    if (!_picture || _picture->Width() != picture.width || _picture->Height() != picture.height) {
        _picture = std::make_shared<Texture>(picture.width, picture.height, Texture::Format::Color);
        _image->SetTexture(_picture);
        _image->SetColor({1, 1, 1, 1});
    }
    _picture->Write(0, 0, picture.width, picture.height, picture.pixels.data());
    Scene().MarkVisibleChange();
}

void WebView::OnUpdate(float) {
    if (!_page)
        return;
    // Comes before ShowPictures, so that the first pictures already have the right size.
    FollowSize();
    constexpr double Patience = 1; // seconds until the first picture
    // If none has come after a second, this frame stops the pictures and the next starts them
    // again with a new count, because _hasPictures is false by then.
    const bool isMissing =
        _hasPictures && !_isPictured && Runtime::Current().Time() - _picturesSince > Patience;
    ShowPictures(_image->IsActive() && !isMissing);
    FollowPointer();
}

void WebView::OnDisabled() { ShowPictures(false); }
void WebView::OnDestroyed() { SetBrowser(nullptr); }

/// So that the picture's pixels are those of the screen.
void WebView::FollowSize() {
    const WebBrowser::Options& browser = _browser->Settings();
    // An area of 400 by 300 at a scale of 2 makes a page of 800 by 600 with a density of 1. With a
    // density of 2 it is 400 by 300, and the browser draws two pixels for each unit. A
    // deviceScaleFactor of 0 leaves the density that the browser was started with.
    const float scale = Canvas::Of(Transform())->Outermost().Scale() / browser.density;
    const Vector2 size = glm::max(glm::round(_image->Area().Size() * scale), Vector2(1));
    if (size == _size)
        return;
    _size = size;
    Tell("Emulation.setDeviceMetricsOverride", {{"width", int(size.x)},
                                                {"height", int(size.y)},
                                                {"deviceScaleFactor", 0},
                                                {"mobile", browser.isForFingers && !_isOwnPage}});
    if (_isOwnPage) // which counts like the interface around it
        Tell("Runtime.evaluate", {{"expression", "document.documentElement.style.zoom = " + ToText(scale)}});
}

void WebView::ShowPictures(bool areWanted) {
    // OnUpdate calls this in every frame, so just a change may send something or restart the count
    // of _picturesSince.
    if (std::exchange(_hasPictures, areWanted) == areWanted)
        return;
    _picturesSince = Runtime::Current().Time();
    _isPictured = false;
    // JPEG has no transparency, which pages of the program's own need.
    if (areWanted)
        Tell("Page.startScreencast", {{"format", _isOwnPage ? "png" : "jpeg"}, {"quality", 92}});
    else
        Tell("Page.stopScreencast");
}

Vector2 WebView::InPage(const Vector2& point) const {
    const Rect area = _image->Area().LocalRect();
    // The area counts upwards and the page downwards. In a page of 800 by 600, a point a quarter
    // from the left and a quarter from the bottom is at (200, 450).
    const Vector2 share = (point - area.Position()) / area.Size();
    return Vector2(share.x, 1 - share.y) * _size;
}

/// While no button is down.
void WebView::FollowPointer() {
    // While it is held, OnDrag reports the moves.
    if (_isHeld || Runtime::Current().Pointing().Hovered() != &Object())
        return;
    // Passes on each move of the frame, not just the last, so that the page sees the whole path.
    for (const InputEvent& event : Runtime::Current().Input().Events()) {
        const bool isHand = event.kind == InputEvent::Kind::HandMoved;
        if (event.kind != InputEvent::Kind::PointerMoved && !isHand)
            continue;
        if (const auto point = PointOn(_image->Area(), isHand ? Aim(event.ray) : Aim(event.position)))
            MovePointer("mouseMoved", InPage(*point), false);
    }
}

// `isPressed` says that the event concerns the left button, and is true for its release too.
// "buttons" says what is down afterwards, hence 0 there. The place is kept for a release that
// misses the area.
void WebView::MovePointer(const char* type, const Vector2& place, bool isPressed) {
    _pointer = place;
    Tell("Input.dispatchMouseEvent",
         {{"type", type},
          {"x", place.x},
          {"y", place.y},
          {"button", isPressed ? "left" : "none"},
          {"buttons", isPressed && std::string_view(type) != "mouseReleased" ? 1 : 0},
          {"clickCount", isPressed ? _presses : 0},
          {"modifiers", PageModifiers(Runtime::Current().Input())}});
}

// A hand's ray counts as a finger if the browser is set up for fingers, and as a mouse otherwise.
bool WebView::IsTouch(const PointerEvent& event) const {
    return event.byFinger ||
           (_browser && _browser->Settings().isForFingers && std::holds_alternative<Ray>(event.aim));
}

void WebView::Touch(const char* type, const std::optional<Vector2>& place) {
    using Value = JsonObject::Value;
    // The braces make a list of one object; parentheses would give the bare object. The end of a
    // touch has to come with an empty list.
    const Value points =
        place ? Value{JsonObject{{"x", place->x}, {"y", place->y}}} : Value(std::initializer_list<Value>{});
    Tell("Input.dispatchTouchEvent", {{"type", type}, {"touchPoints", points}});
}

void WebView::OnPointerDown(const PointerEvent& event) {
    const auto point = event.PointOn(_image->Area());
    if (!point)
        return;
    constexpr double DoubleClickSeconds = 0.5;
    constexpr float Trembling = 4;
    MarkUsed();
    const Vector2 place = InPage(*point);
    const double now = Runtime::Current().Time();
    // Each press is measured against the one before. Presses at 0, 0.3 and 0.6 seconds in one
    // place count 1, 2 and 3, as for a double and a triple click; one at 2 seconds starts again at
    // 1.
    const bool follows =
        now - _pressedAt < DoubleClickSeconds && glm::distance(place, _pressedPlace) <= Trembling;
    _presses = follows ? _presses + 1 : 1;
    _pressedAt = now;
    _isHeld = true;
    // Set before FollowWriting, which decides by it whether a keyboard on the screen should stay.
    _wasTouched = IsTouch(event);
    FollowWriting();
    _pointer = _pressedPlace = place;
    if (IsTouch(event))
        Touch("touchStart", place);
    else
        MovePointer("mousePressed", place, true);
}

void WebView::OnDrag(const PointerEvent& event) {
    const auto point = event.PointOn(_image->Area());
    if (!point || !_isHeld)
        return;
    if (IsTouch(event))
        Touch("touchMove", InPage(*point));
    else
        MovePointer("mouseMoved", InPage(*point), true);
}

void WebView::OnPointerUp(const PointerEvent& event) {
    // A release without a press in this view isn't the page's business.
    if (!std::exchange(_isHeld, false))
        return;
    const auto point = event.PointOn(_image->Area());
    if (IsTouch(event))
        Touch("touchEnd", std::nullopt);
    else
        MovePointer("mouseReleased", point ? InPage(*point) : _pointer, true);
}

void WebView::OnWheel(const PointerEvent& event) {
    constexpr float Step = 100; // as far as browsers go
    const auto point = event.PointOn(_image->Area());
    if (!point)
        return;
    MarkUsed();
    const Vector2 place = InPage(*point);
    Tell("Input.dispatchMouseEvent", {{"type", "mouseWheel"},
                                      {"x", place.x},
                                      {"y", place.y},
                                      {"deltaX", event.wheel.x * Step},
                                      {"deltaY", -event.wheel.y * Step},
                                      {"modifiers", PageModifiers(Runtime::Current().Input())}});
}

void WebView::OnFocused(bool byKeys) {
    _isFocused = true;
    // Makes the page behave as if its window had the focus.
    Tell("Emulation.setFocusEmulationEnabled", {{"enabled", true}});
    if (byKeys)
        FollowWriting(); // else the press tells first with what
}

void WebView::OnFocusLost() {
    _isFocused = false;
    Tell("Emulation.setFocusEmulationEnabled", {{"enabled", false}});
    Runtime::Current().Screen().EndTextEntry();
}

/// Lets input methods come up where the user writes. With a mouse there is no keyboard on the screen that
/// would be in the way, so letters reach whatever the page does with them.
void WebView::FollowWriting() {
    if (!_isFocused)
        return;
    Screen& screen = Runtime::Current().Screen();
    // After a touch, a keyboard on the screen would cover the page for nothing.
    if (!_writing && _wasTouched)
        return screen.EndTextEntry();
    const Rect view = AreaOnScreen(Object());
    if (!_writing)
        return screen.BeginTextEntry(view);
    // Until FollowSize has run, _size is 0; the lower limit of 1 keeps this from dividing by it.
    const Vector2 scale = view.Size() / glm::max(_size, Vector2(1));
    // The page counts downwards, so Top() is the field's lower edge there. With a view from 100 to
    // 400 on the screen and a page 600 high, the scale is 0.5; a field at 40 with a height of 20
    // starts at 400 - 60 * 0.5 = 370 and is 10 high.
    screen.BeginTextEntry({view.x + _writing->x * scale.x, view.Top() - _writing->Top() * scale.y,
                           _writing->width * scale.x, _writing->height * scale.y});
}

void WebView::EndWriting() {
    // Emptied first, since FollowWriting decides by it.
    _writing.reset();
    FollowWriting();
    OnWriting(std::nullopt);
}

void WebView::ClearWriting() {
    // Carries no key and no text, just two editing commands that run in this order.
    Tell("Input.dispatchKeyEvent", {{"type", "keyDown"}, {"commands", {"selectAll", "deleteBackward"}}});
}

void WebView::MarkUsed() {
    // Has to come before _mayAsk is set: the old question ends, then one new one is allowed.
    DeclineQuestion(); // whatever showed it has gone
    _mayAsk = true;
    OnUsed();
}

// True means that the page has taken the event, even where nothing is sent.
bool WebView::OnKey(const InputEvent& event) {
    const Input& input = Runtime::Current().Input();
    switch (event.kind) {
    case InputEvent::Kind::Text:
        MarkUsed();
        Write(event.text);
        return true;
    case InputEvent::Kind::Composing: {
        _composing = event.text;
        // Puts the caret behind the composed text, in the page's own count.
        const std::size_t end = LengthInPage(_composing);
        Tell("Input.imeSetComposition",
             {{"text", _composing}, {"selectionStart", end}, {"selectionEnd", end}});
        return true;
    }
    default:
        break;
    }
    // Covers F1 and whatever comes after it in Key, so the order there matters.
    if (event.key >= Key::F1)
        return false; // the program's own
    if (!_composing.empty())
        return true; // the keys are the input method's
    const bool isDown = event.kind == InputEvent::Kind::KeyDown;
    if (isDown)
        MarkUsed();
    // Pastes the text that the system's clipboard holds. The page hears neither the press nor the
    // release of V.
    if (event.key == Key::V && (input.IsDown(Key::Control) || input.IsDown(Key::Command))) {
        if (isDown)
            Tell("Input.insertText", {{"text", Runtime::Current().Screen().Clipboard()}});
        return true;
    }
    // Letters sent here write nothing; what they write follows as a Text event and goes through
    // Write.
    Tell("Input.dispatchKeyEvent", PageKey(event, input));
    return true;
}

/// A single letter as from a keyboard, since some pages listen to that.
void WebView::Write(const std::string& text) {
    // Also ends the composition, so that OnKey passes keys on again. Composed text is inserted
    // even if it is one letter, and so is an emoji, whose length in the page is 2.
    const bool isComposed = !std::exchange(_composing, {}).empty();
    if (isComposed || LengthInPage(text) != 1)
        return Tell("Input.insertText", {{"text", text}});
    Tell("Input.dispatchKeyEvent", {{"type", "char"}, {"text", text}, {"key", text}});
}

} // namespace Engine
