/*
 * Turns the public requests into two kinds of exchange: a routine that waits frame by frame and
 * may send a second time, and a call that sends at once and hands back a moment. The public
 * methods differ in method, body, credential and direction of progress, and leave the rest to
 * Exchange or AsyncExchange. What happens with the reply is packed beforehand into one function,
 * mostly by ManageResult; signing in and loading a file bring their own. That function calls the
 * result callback first and onComplete last.
 */
#include "accounts/web/WebUtilities.h"

#include "accounts/web/ServiceAddresses.h"
#include "engine/Runtime.h"
#include "engine/network/Fingerprint.h"

namespace Brantor::Utilities::Web {

using namespace Engine;

namespace {

Request Post(std::string link, std::string json) {
    return {.method = "POST",
            .address = std::move(link),
            .headers = {{"Content-Type", "application/json"}},
            .body = std::move(json)};
}

// The credential and the key are read when the request is prepared. Where the account key is
// empty, the Account-Key header is left out altogether.
void AddCredential(Request& request) {
    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    request.headers.emplace_back("Authorization", "Basic " + services->Credential());
    if (!services->AccountKey().empty())
        request.headers.emplace_back("Account-Key", services->AccountKey());
}

/// A callback that throws ends the exchange too.
struct EndsWith {
    Moment moment;
    ~EndsWith() { moment.Happen(); }
};

/// For whoever signs in.
std::string WhyOf(const Reply& reply) {
    // A broken exchange is told by a fixed code, but a wrong fingerprint keeps its own error text.
    if (reply.isBroken && reply.error != WrongFingerprint)
        return "QX0370";
    // Only from 500 on is the body read as a ServiceFailure: a 503 with the failure "disk full"
    // gives "The service failed: disk full". If the body can't be read so, or names no failure,
    // the reply's own error is told.
    const Result<ServiceFailure> told = FromJson<ServiceFailure>(reply.status >= 500 ? reply.body : "");
    return told && !told->failure.empty() ? "The service failed: " + told->failure : reply.error;
}

// A total of 0 gives 0 instead of a division by zero; 512 of 2048 gives 0.25.
float Fraction(std::uint64_t done, std::uint64_t total) {
    return total > 0 ? float(double(done) / double(total)) : 0;
}

} // namespace

Routine WebUtilities::MakeSimpleGetRequest(std::string link, OnReply onSuccess, OnError onError,
                                           Action<> onComplete, OnProgress actionOnProgress) {
    return Exchange({.address = std::move(link)}, As::Anybody, Shown::Download, actionOnProgress,
                    ManageResult(onSuccess, onError, onComplete));
}

Routine WebUtilities::MakeSimplePostRequest(std::string link, std::string bodyJsonString, OnReply onSuccess,
                                            OnError onError, Action<> onComplete,
                                            OnProgress actionOnProgress) {
    // The body is JSON text and not a form, so Exchange may send it twice, and the progress is
    // that of the reply.
    return Exchange(Post(std::move(link), std::move(bodyJsonString)), As::Anybody, Shown::Download,
                    actionOnProgress, ManageResult(onSuccess, onError, onComplete));
}

Moment WebUtilities::AsyncMakeSimplePostRequest(std::string link, std::string bodyJsonString,
                                                OnReply onSuccess, OnError onError, Action<> onComplete,
                                                OnProgress actionOnProgress) {
    return AsyncExchange(Post(std::move(link), std::move(bodyJsonString)), As::Anybody, actionOnProgress,
                         ManageResult(onSuccess, onError, onComplete));
}

Routine WebUtilities::MakeGetRequest(std::string link, OnReply onSuccess, OnError onError,
                                     Action<> onComplete, OnProgress actionOnProgress) {
    return Exchange({.address = std::move(link)}, As::Application, Shown::Download, actionOnProgress,
                    ManageResult(onSuccess, onError, onComplete));
}

Moment WebUtilities::AsyncMakeGetRequest(std::string link, OnReply onSuccess, OnError onError,
                                         Action<> onComplete, OnProgress actionOnProgress) {
    return AsyncExchange({.address = std::move(link)}, As::Application, actionOnProgress,
                         ManageResult(onSuccess, onError, onComplete));
}

Routine WebUtilities::MakePostRequest(std::string link, std::vector<FormPart> form, OnReply onSuccess,
                                      OnError onError, Action<> onComplete, OnProgress actionOnProgress) {
    // A request with a form is sent once only, and its progress counts what goes out.
    return Exchange({.method = "POST", .address = std::move(link), .form = std::move(form)}, As::Application,
                    Shown::Upload, actionOnProgress, ManageResult(onSuccess, onError, onComplete));
}

Routine WebUtilities::MakeDeleteRequest(std::string link, OnReply onSuccess, OnError onError,
                                        Action<> onComplete, OnProgress actionOnProgress) {
    return Exchange({.method = "DELETE", .address = std::move(link)}, As::Application, Shown::Download,
                    actionOnProgress, ManageResult(onSuccess, onError, onComplete));
}

Routine WebUtilities::MakeLoginRequest(std::string link, Action<const LoginResponse<AccountData>&> onSuccess,
                                       OnError onLoginError, OnError onServerError, Action<> onComplete,
                                       OnProgress actionOnProgress) {
    // A successful reply can still be a refusal. The shape of data decides, not the status text:
    // an object means signed in, while null, a list or nothing means refused, with the reason in
    // the message.
    const auto read = [=](const Reply& reply) {
        const Result<JsonDocument> document = JsonDocument::Parse(reply.body);
        // A list or a bare number at the root has no data to look for, so it counts as a failure
        // of the service, not of the user.
        if (!document || document->Root().GetKind() != JsonValue::Kind::Object)
            return onServerError(Unreadable);
        const std::optional<JsonValue> data = document->Root().Find("data");
        if (data && data->GetKind() == JsonValue::Kind::Object)
            onSuccess(*FromJson<LoginResponse<AccountData>>(reply.body));
        else
            onLoginError(FromJson<LoginResponseWithouData>(reply.body)->message);
    };
    return Exchange({.address = std::move(link)}, As::Application, Shown::Download, actionOnProgress,
                    [=](const Reply& reply) {
                        // read has early returns, but being a function of its own it can't skip
                        // the onComplete below.
                        if (reply)
                            read(reply);
                        else if (reply.status >= 400 && reply.status < 500) // refused, not unreachable
                            onLoginError("LS09");
                        else
                            onServerError(WhyOf(reply));
                        onComplete();
                    });
}

Routine WebUtilities::LoadFileFromLink(std::string link, Action<std::string> onSuccess, OnError onError,
                                       Action<> onComplete, OnProgress actionOnProgress) {
    // Widened before the shift, since 2 << 30 doesn't fit a 32-bit int; the result is 2147483648.
    constexpr std::uint64_t Largest = std::uint64_t(2) << 30; // as much as a user may keep in the cloud
    // The reply is taken by plain reference so that its body can be moved out; through OnReply,
    // which is const, a large file would be copied.
    return Exchange({.address = std::move(link), .largest = Largest}, As::Anybody, Shown::Download,
                    actionOnProgress, [=](Reply& reply) {
                        if (reply)
                            onSuccess(std::move(reply.body));
                        else
                            onError(reply.error);
                        onComplete();
                    });
}

Routine WebUtilities::Exchange(Request request, As sender, Shown progress, OnProgress actionOnProgress,
                               Manage manage) {
    if (sender == As::Application)
        AddCredential(request);
    // Shared, because the request's callback writes it while the loop below reads it, and the
    // request itself is copied or moved in between.
    const auto fraction = std::make_shared<float>(0.0f);
    (progress == Shown::Upload ? request.onSent : request.onProgress) =
        [fraction](std::uint64_t done, std::uint64_t total) { *fraction = Fraction(done, total); };

    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    const bool canBeRepeated = request.form.empty(); // what is sent may be large
    // At most two rounds. Without a form the first sends a copy and the second moves the request;
    // with a form the single round moves it at once.
    for (bool isLast = !canBeRepeated;; isLast = true) {
        // Taken before sending, so that a change during the exchange or the wait after it shows.
        const int lives = services->Lives();
        const auto sent = Runtime::Current().Requests().Send(isLast ? std::move(request) : request);
        // The loop ends as soon as the exchange does, so the last fraction told may be below 1.
        while (!sent->ended.HasHappened()) {
            actionOnProgress(*fraction);
            co_await NextFrame();
        }
        // A reply that isn't broken goes to manage whatever its status. A broken one is sent again
        // only if Lives has changed by the end of the wait.
        if (!isLast && sent->reply.isBroken) {
            co_await services->UntilLookedAfter();
            // The services may have gone during the wait, so the handle is checked before it is
            // used again.
            if (services && services->Lives() != lives)
                continue;
        }
        co_return manage(sent->reply);
    }
}

Moment WebUtilities::AsyncExchange(Request request, As sender, OnProgress actionOnProgress, Manage manage) {
    if (sender == As::Application)
        AddCredential(request);
    // Calls within 0.1 seconds of the last report are dropped, the final one too, so a caller
    // can't count on seeing 1.
    request.onProgress = [actionOnProgress, last = 0.0](std::uint64_t done, std::uint64_t total) mutable {
        constexpr double SecondsBetween = 0.1;
        const double now = Runtime::Current().Time();
        if (now - last < SecondsBetween)
            return;
        last = now;
        actionOnProgress(Fraction(done, total));
    };
    const Moment ended;
    // All is captured by value, because this method may have returned long before the reply comes.
    Runtime::Current().Requests().Send(std::move(request), [=](Reply reply) {
        // Declared before manage is called, so that its destructor runs after it and the moment
        // follows onComplete.
        const EndsWith over{ended};
        manage(reply);
    });
    return ended;
}

} // namespace Brantor::Utilities::Web
