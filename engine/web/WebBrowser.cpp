/*
 * Speaks the browser's protocol, JSON messages with numbers, over the pipe of a BrowserProcess.
 * Ask stores an answer under a new number and sends; replies and events arrive on the process's
 * thread, where Inbox parses them and posts them to the main thread. There Take hands a reply to
 * its answer and an event to the listener of its session. Pictures take a shorter way: they are
 * decoded on the process's thread and wait in Inbox for TakePictures.
 */
#include "engine/web/WebBrowser.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Cipher.h"
#include "engine/web/WebAddress.h"

#include <mutex>

namespace Engine {

namespace {

std::string Written(std::int64_t id, const std::string& session, const char* method,
                    const JsonObject& values) {
    JsonObject message{{"id", id}, {"method", method}, {"params", values}};
    if (!session.empty())
        message.Add({"sessionId", session});
    return message.Text();
}

std::vector<std::string> WordsOf(const WebBrowser::Options& options) {
    std::vector<std::string> words = {"--force-device-scale-factor=" + ToText(options.density),
                                      "--disable-gpu", // pictures come to this program
                                      "--disk-cache-size=104857600",
                                      "--no-first-run",
                                      "--no-default-browser-check",
                                      "--noerrdialogs",
                                      "--no-startup-window",
                                      "--disable-sync",
                                      "--disable-background-networking",
                                      "--password-store=basic"}; // it would ask the user to open his
    if (options.isSilent)
        words.push_back("--mute-audio");
    return words;
}

} // namespace

/// What the browser's thread leaves for the frame loop.
struct WebBrowser::Inbox : std::enable_shared_from_this<Inbox> {
    // Shared by the process's callbacks and the posted tasks, so it may outlive its owner; a null
    // owner then means that nobody listens.
    explicit Inbox(WebBrowser& owner) : owner(&owner), tasks(&Runtime::Current().Tasks()) {}

    // On that thread. Pictures are read there, and only the latest of a page is kept.

    void Take(const std::string& text) {
        Result<JsonDocument> document = JsonDocument::Parse(text);
        if (!document)
            return Log::Error("The web browser's answer can't be read: " + document.Why());
        const JsonValue message = document->Root();
        if (TextOf(message, "method") == "Page.screencastFrame")
            return TakePicture(TextOf(message, "sessionId"), *message.Find("params"));
        // std::function needs a call that can be copied. Behind a shared pointer the document is
        // moved in once and lives as long as the task.
        Post([read = std::make_shared<JsonDocument>(std::move(*document))](WebBrowser& browser) {
            browser.Take(read->Root());
        });
    }
    void TakePicture(const std::string& session, const JsonValue& values) {
        // Decoded before the lock is taken, so that the main thread needn't wait for it.
        const Result<std::string> bytes = FromBase64(TextOf(values, "data"));
        Result<Picture> picture = bytes ? ReadPicture(*bytes) : Error(bytes.Why());
        // The number of the frame, though named like the page's session, which stands outside the
        // params.
        const std::int64_t number = values.Find("sessionId")->Integer();
        const std::lock_guard lock(mutex);
        if (!owner)
            return;
        // Sent even if the picture can't be read, since the browser holds back further frames
        // until it is told. Ask counts from 1, so a reply to 0 finds no answer in Take and is
        // dropped.
        owner->_process->Send(Written(0, session, "Page.screencastFrameAck", {{"sessionId", number}}));
        if (picture)
            pictures[session] = std::move(*picture);
        // One task serves all pages: the first picture posts it, and one of a second page makes
        // the size 2 and just joins. A lone page may post again before the task runs; the later
        // task then finds nothing.
        if (picture && pictures.size() == 1)
            PostLocked([](WebBrowser& browser) { browser.TakePictures(); });
    }
    void End() {
        Post([](WebBrowser& browser) {
            browser._hasEnded = true;
            browser.OnEnded();
        });
    }

    void Post(std::function<void(WebBrowser&)> call) {
        const std::lock_guard lock(mutex);
        PostLocked(std::move(call));
    }
    // For callers that hold the mutex already, as TakePicture does: locking it twice on one thread
    // isn't allowed.
    void PostLocked(std::function<void(WebBrowser&)> call) {
        if (!owner)
            return;
        tasks->Post([self = shared_from_this(), call = std::move(call)] {
            // Asked again, since the browser may have gone between posting and running. No lock is
            // needed to read it on the main thread, where it changes.
            if (self->owner)
                call(*self->owner);
        });
    }

    std::mutex mutex;
    WebBrowser* owner; // changes on the main thread
    Tasks* const tasks;
    std::map<std::string, Picture> pictures; // by session
};

WebBrowser::WebBrowser(const Options& options) : _options(options), _inbox(std::make_shared<Inbox>(*this)) {
    // Held until the constructor ends, so that the other thread can't reach _process through the
    // owner before it is set.
    const std::lock_guard lock(_inbox->mutex); // it may be heard at once
    _process = std::make_unique<BrowserProcess>(
        options.profile, WordsOf(options),
        BrowserProcess::Hearing{[inbox = _inbox](const std::string& message) { inbox->Take(message); },
                                [inbox = _inbox] { inbox->End(); }});
    Ask({}, "Browser.getVersion", {}, [this](const Result<JsonValue>& version) {
        if (version)
            _name = Replaced(TextOf(*version, "userAgent"), "Headless", "");
    });
    Ask({}, "Browser.setDownloadBehavior", {{"behavior", "deny"}});
    Ask({}, "Browser.grantPermissions",
        {{"permissions",
          JsonObject::Value(std::initializer_list<JsonObject::Value>{})}}); // all others are refused
    // Brings the events about targets on which TakeTarget depends.
    Ask({}, "Target.setDiscoverTargets", {{"discover", true}});
}

WebBrowser::~WebBrowser() {
    Ask({}, "Browser.close");
    // TakePicture uses the owner and its process under this lock on the other thread. Whatever is
    // heard later finds no owner and is dropped. "Browser.close" has to go before, while there is
    // a process to send it.
    const std::lock_guard lock(_inbox->mutex);
    _inbox->owner = nullptr;
    _process = nullptr;
}

void WebBrowser::Ask(const std::string& session, const char* method, const JsonObject& values,
                     Answer answer) {
    const std::int64_t id = ++_asked;
    if (answer)
        _answers[id] = std::move(answer);
    _process->Send(Written(id, session, method, values));
}

// Takes two replies: one names the new target, the next the session attached to it. If either
// fails, `opened` isn't called.
void WebBrowser::OpenPage(std::function<void(const Page&)> opened) {
    // In a window of its own, since one behind others isn't drawn.
    Ask({}, "Target.createTarget", {{"url", "about:blank"}, {"newWindow", true}},
        [this, opened](const Result<JsonValue>& created) {
            if (!created)
                return Log::Error("The web browser opens no page: " + created.Why());
            const std::string target = TextOf(*created, "targetId");
            Ask({}, "Target.attachToTarget", {{"targetId", target}, {"flatten", true}},
                [target, opened](const Result<JsonValue>& attached) {
                    if (attached)
                        opened({target, TextOf(*attached, "sessionId")});
                });
        });
}

void WebBrowser::Listen(const Page& page, Listener listener) {
    // Events name a session but openers name a target, so TakeTarget goes from target to session
    // to listener.
    _sessions[page.target] = page.session;
    _listeners[page.session] = std::move(listener);
}

void WebBrowser::Close(const Page& page) {
    _sessions.erase(page.target);
    _listeners.erase(page.session);
    Ask({}, "Target.closeTarget", {{"targetId", page.target}});
}

void WebBrowser::Take(const JsonValue& message) {
    if (const auto id = message.Find("id")) {
        const auto asked = _answers.find(id->Integer());
        if (asked == _answers.end())
            return;
        // Taken out before the call, so that it is called once at most and may itself Ask, which
        // changes _answers.
        const Answer answer = std::move(asked->second);
        _answers.erase(asked);
        if (const auto error = message.Find("error"))
            return answer(Error(TextOf(*error, "message")));
        return answer(*message.Find("result"));
    }
    const std::string method = TextOf(message, "method"), session = TextOf(message, "sessionId");
    const auto values = message.Find("params");
    if (!values)
        return;
    if (method == "Target.targetCreated" || method == "Target.targetInfoChanged")
        return TakeTarget(*values->Find("targetInfo"));
    const auto found = _listeners.find(session);
    if (found == _listeners.end())
        return;
    const Listener listener = found->second; // it may leave meanwhile
    listener.onEvent(method, *values);
}

/// A page that another one has opened in a window of its own, which nobody would see.
void WebBrowser::TakeTarget(const JsonValue& target) {
    const auto opener = _sessions.find(TextOf(target, "openerId"));
    const std::string address = TextOf(target, "url"), id = TextOf(target, "targetId");
    // Pages opened by Listen's own, and not among them, are meant. A new one may not have its
    // address yet; it is then left until "Target.targetInfoChanged" brings one.
    if (opener == _sessions.end() || _sessions.contains(id) || !IsWebAddress(address))
        return;
    Ask({}, "Target.closeTarget", {{"targetId", id}});
    const Listener listener = _listeners[opener->second];
    listener.onOther(address);
}

void WebBrowser::TakePictures() {
    std::map<std::string, Picture> pictures;
    {
        const std::lock_guard lock(_inbox->mutex);
        // Leaves an empty map behind, so that the next picture posts a task again, and frees the
        // lock before listeners run.
        pictures.swap(_inbox->pictures);
    }
    for (auto& [session, picture] : pictures) {
        if (const auto found = _listeners.find(session); found != _listeners.end())
            found->second.onPicture(std::move(picture));
    }
}

} // namespace Engine
