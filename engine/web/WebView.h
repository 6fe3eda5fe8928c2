#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Image.h"
#include "engine/web/WebAddress.h"
#include "engine/web/WebBrowser.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

/// What a page asks its user. It waits for the answer.
struct PageQuestion {
    enum class Kind {
        Tell,    // something to know
        Confirm, // yes or no
        Enter,   // a text
        Choose   // one of some texts
    };
    Kind kind = Kind::Tell;
    std::string text; // of the question
    std::vector<std::string> choices;
    /// Nothing is a no.
    std::function<void(const std::optional<std::string>&)> answer;
};

/// A page of the web, shown by the image beside it, which takes pointer, wheel and keys like every element.
/// Only addresses of the web are opened.
class WebView : public Component,
                public PointerDownHandler,
                public PointerUpHandler,
                public DragHandler,
                public WheelHandler,
                public FocusHandler {
public:
    RECORD(WebView)

    /// Whatever is loaded before the browser is ready comes then. Null: for now there is none.
    void SetBrowser(std::shared_ptr<WebBrowser> browser);

    /// `ended` says whether there was such a page.
    void Load(const std::string& address, std::function<void(bool)> ended = {});
    /// A page of the program's own, which counts in the canvas's units. It may say something by
    /// `tellProgram`, and hears it by "message".
    void LoadText(const std::string& html);
    void Post(const std::string& message);
    Event<const std::string&> OnMessage;

    /// Also one that can't be reached. Empty before the first.
    const std::string& Address() const { return _address; }
    Event<const std::string&> OnAddressChanged;
    void GoBack() { GoTo(-1); }
    void GoForward() { GoTo(1); }
    void AskWays(std::function<void(bool back, bool forward)> answer);

    /// The user has done something there.
    Event<> OnUsed;
    /// Once for each thing that the user does, so that no page holds him up.
    Event<const PageQuestion&> OnAsked;

    /// The end of what stands where the user writes, whenever he begins or it changes; nothing once he has
    /// left that place. Who types there by other means than a keyboard says it to `OnKey`.
    Event<const std::optional<std::string>&> OnWriting;
    /// Takes away all that stands there.
    void ClearWriting();

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool DragsAtOnce(const PointerEvent&) const override { return true; }
    void OnWheel(const PointerEvent& event) override;
    void OnFocused(bool byKeys) override;
    void OnFocusLost() override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    using Values = JsonValue;

    struct History {
        struct Entry {
            std::int64_t id;
            std::string address;
        };
        std::size_t present = 0;
        std::vector<Entry> entries{};
        const Entry* At(int step) const;
    };
    /// While this is there.
    void AskHistory(std::function<void(const History&)> answer);
    void Tell(const char* method, const JsonObject& values = {}, WebBrowser::Answer answer = {});
    void Begin(const WebBrowser::Page& page);
    void TakeEvent(const std::string& method, const Values& values);
    void TakePageMessage(const Values& message, std::int64_t world);
    void TakeDialogue(const Values& values);
    void AskUser(PageQuestion question);
    void DeclineQuestion();
    void TakeAddress(const std::string& address);
    void Show(const Picture& picture);

    void FollowSize();
    void ShowPictures(bool areWanted);
    void FollowPointer();
    Vector2 InPage(const Vector2& point) const;
    void MovePointer(const char* type, const Vector2& place, bool isPressed);
    /// Fingers and hands move the page, while a mouse marks what stands there.
    bool IsTouch(const PointerEvent& event) const;
    void Touch(const char* type, const std::optional<Vector2>& place);
    void Write(const std::string& text);
    void FollowWriting();
    void EndWriting();
    void MarkUsed();
    void GoTo(int step);

    Handle<Image> _image;
    std::shared_ptr<WebBrowser> _browser;
    std::optional<WebBrowser::Page> _page; // once it is there
    TextureRef _picture;
    std::string _address;
    Vector2 _size{0};                               // as the page counts
    bool _hasPictures = false, _isPictured = false; // they are asked for, and have begun to come
    double _picturesSince = 0;
    bool _isOwnPage = false; // of the program, and lets shine through what lies behind it
    std::string _html;       // of that

    bool _isReady = false; // to load
    // Until then.
    std::string _wanted;
    std::function<void(bool)> _wantedEnded;

    Vector2 _pointer{-1}, _pressedPlace{-1};
    double _pressedAt = -1;
    int _presses = 0; // in quick succession
    bool _isHeld = false, _isFocused = false;
    bool _wasTouched = false;     // rather than clicked
    std::optional<Rect> _writing; // where, as the page counts
    std::string _composing;
    bool _mayAsk = false;
    std::function<void(const std::optional<std::string>&)> _question; // that is open
};

} // namespace Engine
