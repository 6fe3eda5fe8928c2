/*
 * Offers the application's web requests and holds, in its private templates, the way from a reply
 * to the callbacks. The templates build on each other: ManageResult<T> unwraps a RequestBody and
 * hands on to ManageGenericResult, which reads the JSON and hands on to the plain ManageResult,
 * which tells success from failure. The outcome is one Manage function, which Exchange or
 * AsyncExchange runs when the reply is there. The class keeps no state between requests: its
 * methods are static, and the callbacks travel by value with the request.
 */
#pragma once

#include "accounts/web/WebRecords.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"

#include <string>
#include <vector>

namespace Brantor::Utilities::Web {

using OnReply = Engine::Action<const Engine::Reply&>; // the reply lasts for the call
using OnError = Engine::Action<const std::string&>;
using OnProgress = Engine::Action<float>; // from 0 to 1

/// All that the application asks of its services. Each request answers `onSuccess` or `onError` and then
/// `onComplete`; every callback may be missing. Those that return a routine begin when it runs, the others at
/// once, and their moment comes after `onComplete`.
class WebUtilities {
public:
    // The reply is handed over unread. Whoever needs its body later must copy it within onSuccess.
    static Engine::Routine MakeSimpleGetRequest(std::string link, OnReply onSuccess = {},
                                                OnError onError = {}, Engine::Action<> onComplete = {},
                                                OnProgress actionOnProgress = {});
    /// The `data` of a `RequestBody`.
    template <class T>
    static Engine::Routine MakeSimpleDataRequest(std::string link, Engine::Action<const T&> onSuccess = {},
                                                 OnError onError = {}, Engine::Action<> onComplete = {},
                                                 OnProgress actionOnProgress = {}) {
        // T is the type of the envelope's data, not of the whole reply as in MakeGetDataRequest.
        return Exchange({.address = std::move(link)}, As::Anybody, Shown::Download, actionOnProgress,
                        ManageResult<T>(onSuccess, onError, onComplete));
    }
    // The body is sent as it stands with a JSON content type, so it must already be JSON text.
    static Engine::Routine MakeSimplePostRequest(std::string link, std::string bodyJsonString,
                                                 OnReply onSuccess = {}, OnError onError = {},
                                                 Engine::Action<> onComplete = {},
                                                 OnProgress actionOnProgress = {});
    // Sent once, while the routine above may send again after a broken exchange. Progress comes at
    // most every 0.1 seconds.
    static Engine::Moment AsyncMakeSimplePostRequest(std::string link, std::string bodyJsonString,
                                                     OnReply onSuccess = {}, OnError onError = {},
                                                     Engine::Action<> onComplete = {},
                                                     OnProgress actionOnProgress = {});

    // These carry the application's own credential.

    static Engine::Routine MakeGetRequest(std::string link, OnReply onSuccess = {}, OnError onError = {},
                                          Engine::Action<> onComplete = {}, OnProgress actionOnProgress = {});
    static Engine::Moment AsyncMakeGetRequest(std::string link, OnReply onSuccess = {}, OnError onError = {},
                                              Engine::Action<> onComplete = {},
                                              OnProgress actionOnProgress = {});
    /// The whole reply as a T.
    template <class T>
    static Engine::Routine MakeGetDataRequest(std::string link, Engine::Action<const T&> onSuccess = {},
                                              OnError onError = {}, Engine::Action<> onComplete = {},
                                              OnProgress actionOnProgress = {}) {
        // No envelope is taken off here, so a caller whose service wraps its answers names the
        // wrapper too, for instance a ResponseBody of its type.
        return Exchange({.address = std::move(link)}, As::Application, Shown::Download, actionOnProgress,
                        ManageGenericResult<T>(onSuccess, onError, onComplete));
    }
    template <class T>
    static Engine::Moment AsyncMakeGetDataRequest(std::string link, Engine::Action<const T&> onSuccess = {},
                                                  OnError onError = {}, Engine::Action<> onComplete = {},
                                                  OnProgress actionOnProgress = {}) {
        // The reply is read as in MakeGetDataRequest, but a broken exchange isn't repeated.
        return AsyncExchange({.address = std::move(link)}, As::Application, actionOnProgress,
                             ManageGenericResult<T>(onSuccess, onError, onComplete));
    }
    // These report how much has been sent.
    static Engine::Routine MakePostRequest(std::string link, std::vector<Engine::FormPart> form,
                                           OnReply onSuccess = {}, OnError onError = {},
                                           Engine::Action<> onComplete = {},
                                           OnProgress actionOnProgress = {});
    template <class T>
    static Engine::Routine MakeGenericPostRequest(std::string link, std::vector<Engine::FormPart> form,
                                                  Engine::Action<const T&> onSuccess = {},
                                                  OnError onError = {}, Engine::Action<> onComplete = {},
                                                  OnProgress actionOnProgress = {}) {
        // The answer to the form has to be a RequestBody, of which the caller gets only the data.
        return Exchange({.method = "POST", .address = std::move(link), .form = std::move(form)},
                        As::Application, Shown::Upload, actionOnProgress,
                        ManageResult<T>(onSuccess, onError, onComplete));
    }
    static Engine::Routine MakeDeleteRequest(std::string link, OnReply onSuccess = {}, OnError onError = {},
                                             Engine::Action<> onComplete = {},
                                             OnProgress actionOnProgress = {});
    /// A refusal with a message goes to `onLoginError`, everything else that fails to `onServerError`.
    static Engine::Routine MakeLoginRequest(std::string link,
                                            Engine::Action<const LoginResponse<AccountData>&> onSuccess = {},
                                            OnError onLoginError = {}, OnError onServerError = {},
                                            Engine::Action<> onComplete = {},
                                            OnProgress actionOnProgress = {});

    /// A file, without the credential.
    static Engine::Routine LoadFileFromLink(std::string link, Engine::Action<std::string> onSuccess = {},
                                            OnError onError = {}, Engine::Action<> onComplete = {},
                                            OnProgress actionOnProgress = {});

private:
    // Application adds the credential headers. Anybody leaves them out, so that a link to a
    // foreign host doesn't carry the credential there.
    enum class As { Anybody, Application };
    // Which direction feeds the progress callback. Only Exchange offers the choice; AsyncExchange
    // reports the download.
    enum class Shown { Download, Upload };
    using Manage = std::function<void(Engine::Reply&)>;

    // Told for text that can't be read as the expected type and also for an envelope without data.
    static constexpr const char* Unreadable = "Error parsing json";

    // Takes its arguments by value, since a routine can outlive the call that made it and
    // references would dangle.
    static Engine::Routine Exchange(Engine::Request request, As sender, Shown progress,
                                    OnProgress actionOnProgress, Manage manage);
    static Engine::Moment AsyncExchange(Engine::Request request, As sender, OnProgress actionOnProgress,
                                        Manage manage);

    // Calls one of onSuccess and onError, then onComplete. An exception from either of the first
    // two skips onComplete.
    static Manage ManageResult(OnReply onSuccess, OnError onError, Engine::Action<> onComplete) {
        return [=](const Engine::Reply& reply) {
            if (reply)
                onSuccess(reply);
            else
                onError(reply.error);
            onComplete();
        };
    }
    template <class T>
    static Manage ManageGenericResult(Engine::Action<const T&> onSuccess, OnError onError,
                                      Engine::Action<> onComplete) {
        // The reading sits inside the success callback of the plain ManageResult, so a reply that
        // can't be read still reaches onComplete, and just once. onError is passed twice: inside
        // for unreadable text, outside for a failed request.
        return ManageResult(
            [=](const Engine::Reply& reply) {
                // The content lives only as long as this statement, so onSuccess must copy what it
                // wants to keep.
                if (const Engine::Result<T> content = Engine::FromJson<T>(reply.body))
                    onSuccess(*content);
                else
                    onError(Unreadable);
            },
            onError, onComplete);
    }
    // Must be called with T written out. Without it the call means the plain ManageResult, as it
    // does in ManageGenericResult.
    template <class T>
    static Manage ManageResult(Engine::Action<const T&> onSuccess, OnError onError,
                               Engine::Action<> onComplete) {
        return ManageGenericResult<RequestBody<T>>(
            [=](const RequestBody<T>& reply) {
                // Neither status nor code of the envelope is looked at; data alone decides. With T
                // an int, a data of 7 gives onSuccess(7), and a null gives onError whatever the
                // status says.
                if (reply.data)
                    onSuccess(*reply.data);
                else
                    onError(Unreadable);
            },
            onError, onComplete);
    }
};

} // namespace Brantor::Utilities::Web
