#pragma once

#include "engine/Event.h"
#include "engine/Result.h"
#include "engine/drawing/Picture.h"
#include "engine/files/JsonDocument.h"
#include "engine/web/BrowserProcess.h"
#include "engine/web/JsonObject.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Engine {

/// A browser that draws the pages of web views, in a process of its own, for as long as somebody holds it. It
/// keeps what pages remember in a folder of its own, saves no downloads, and grants pages neither camera nor
/// place nor anything else that they would ask for.
class WebBrowser {
public:
    struct Options {
        std::filesystem::path profile; // the folder
        float density = 1;             // pixels for each that a page counts
        bool isSilent = false;
        bool isForFingers = false; // pages then look as on phones and tablets
    };
    /// Whether this machine has one.
    static bool IsInstalled() { return BrowserProcess::IsInstalled(); }

    explicit WebBrowser(const Options& options);
    ~WebBrowser();
    WebBrowser(const WebBrowser&) = delete;
    WebBrowser& operator=(const WebBrowser&) = delete;

    const Options& Settings() const { return _options; }
    bool HasEnded() const { return _hasEnded; }
    /// By itself; all its pages are gone.
    Event<> OnEnded;

    // For web views. The browser's own protocol, whose names these are: each page has a session.

    using Answer = std::function<void(const Result<JsonValue>& values)>;
    void Ask(const std::string& session, const char* method, const JsonObject& values = {},
             Answer answer = {});

    struct Page {
        std::string target, session;
    };
    /// An empty one, which hears what happens to it until it is closed.
    struct Listener {
        std::function<void(const std::string& method, const JsonValue& values)> onEvent;
        std::function<void(Picture)> onPicture; // the latest one
        std::function<void(const std::string&)>
            onOther; // the address of a page that it wants to have beside it
    };
    void OpenPage(std::function<void(const Page&)> opened);
    void Listen(const Page& page, Listener listener);
    void Close(const Page& page);
    /// As pages know it: like any other of its kind.
    const std::string& Name() const { return _name; }

private:
    struct Inbox;

    void Take(const JsonValue& message);
    void TakePictures();
    void TakeTarget(const JsonValue& target);

    const Options _options;
    std::shared_ptr<Inbox> _inbox;
    std::unique_ptr<BrowserProcess> _process;
    std::map<std::int64_t, Answer> _answers; // that are still to come
    std::int64_t _asked = 0;
    std::map<std::string, Listener> _listeners;   // by session
    std::map<std::string, std::string> _sessions; // by target
    std::string _name;
    bool _hasEnded = false;
};

} // namespace Engine
