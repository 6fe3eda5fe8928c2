/*
 * Runs requests through the browser's XMLHttpRequest and looks at them once in each Update. Send
 * makes a Transfer, which begins at once, or is refused while offline. The browser's handlers only
 * write to an entry in Module.transfers, kept under a number. Update reads those entries: first
 * the progress, then which are over, and last the replies for the callbacks. A Transfer owns its
 * entry and drops it when it is destroyed.
 */
#include "engine/network/Requests.h"

#include "engine/Cause.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"

#include <emscripten/emscripten.h>

#include <algorithm>

// The browser's own requests. It decides about connections, redirects and what may be asked of whom.
// clang-format off
EM_JS(void, BeginTransfer, (int id, const char* method, const char* address, const char* headers,
                            const void* body, std::size_t size, double largest), {
    if (!Module.transfers)
        Module.transfers = new Map();
    const transfer = {received: 0, total: 0, sent: 0, toSend: size, error: "", isBroken: false, isOver: false, changed: performance.now()};
    Module.transfers.set(id, transfer);
    const end = error => {
        transfer.error = transfer.error || error;
        transfer.isOver = true;
    };
    try {
        // An address without a host is taken relative to the page. Plain http is left to the
        // machine itself and to the page's own origin. What is turned down here never gets a
        // request object, so later readers ask whether there is one.
        const target = new URL(UTF8ToString(address), location);
        const isHere = /^(localhost|127[.][0-9.]+|[[]::1])$/.test(target.hostname) || target.origin === location.origin;
        if (target.protocol !== "https:" && !(target.protocol === "http:" && isHere))
            return end("Only https leads to " + target.hostname);
        const request = transfer.request = new XMLHttpRequest();
        request.open(UTF8ToString(method), target);
        request.responseType = "arraybuffer";
        for (const line of UTF8ToString(headers).split("\n")) {
            if (line)
                request.setRequestHeader(line.slice(0, line.indexOf(":")), line.slice(line.indexOf(":") + 1));
        }
        request.onprogress = event => {
            transfer.changed = performance.now();
            transfer.received = event.loaded;
            transfer.total = event.lengthComputable ? event.total : 0;
            if (event.loaded > largest) {
                // The reason has to be set before abort, which calls onloadend at once: end keeps
                // an error that is already there, and would otherwise leave none.
                transfer.error = "The answer is longer than it can be.";
                request.abort();
            }
        };
        request.upload.onprogress = event => {
            transfer.changed = performance.now();
            transfer.sent = event.loaded;
        };
        request.onerror = () => {
            transfer.isBroken = true;
            end("There is no answer.");
        };
        request.onloadend = () => end("");
        // slice copies the bytes out of the C++ memory, so Begin can let go of the body as soon as
        // this returns.
        request.send(size ? HEAPU8.slice(body, body + size) : null);
    } catch (failure) {
        end(String(failure));
    }
});

// Patience is in seconds and counts from the last progress in either direction: with 30, a long
// download goes on as long as bytes keep coming within 30 seconds. abort runs onloadend before it
// returns, so the same call already answers true.
EM_JS(bool, IsTransferOver, (int id, int patience), {
    const transfer = Module.transfers.get(id);
    if (!transfer.isOver && performance.now() - transfer.changed > patience * 1000) {
        transfer.error = "The answer takes too long.";
        transfer.isBroken = true;
        transfer.request.abort();
    }
    return transfer.isOver;
});

// 0 and 1: received and how much there will be; 2 and 3: sent and how much that is; 4: the reply's size
EM_JS(double, BytesOfTransfer, (int id, int which), {
    const transfer = Module.transfers.get(id);
    const reply = which === 4 && transfer.request ? transfer.request.response : null;
    return which === 4 ? (reply ? reply.byteLength : 0)
                       : [transfer.received, transfer.total, transfer.sent, transfer.toSend][which];
});

// There must be a reply, and room for as many bytes as BytesOfTransfer gives for 4.
EM_JS(void, CopyReply, (int id, void* to), {
    HEAPU8.set(new Uint8Array(Module.transfers.get(id).request.response), to);
});

EM_JS(bool, IsTransferBroken, (int id), { return Module.transfers.get(id).isBroken; });

EM_JS(int, StatusOfTransfer, (int id), {
    const request = Module.transfers.get(id).request;
    return request ? request.status : 0;
});

// The headers, or why there are none. The caller frees it.
EM_JS(char*, TextOfTransfer, (int id, bool ofError), {
    const transfer = Module.transfers.get(id);
    const text = ofError ? transfer.error : transfer.request ? transfer.request.getAllResponseHeaders() : "";
    const size = lengthBytesUTF8(text) + 1, copy = _malloc(size);
    stringToUTF8(text, copy, size);
    return copy;
});

EM_JS(void, EndTransfer, (int id), {
    const transfer = Module.transfers.get(id);
    if (transfer && transfer.request && !transfer.isOver)
        transfer.request.abort();
    Module.transfers.delete(id);
});
// clang-format on

namespace Engine {

namespace {

std::string TakeText(char* owned) {
    std::string text = owned;
    std::free(owned);
    return text;
}

// With the boundary X, a part begins with --X and its headers; an empty line parts them from the
// content. --X-- ends the body, even if the last part is empty.
std::string FormOf(const std::vector<FormPart>& parts, const std::string& boundary) {
    std::string body;
    for (const FormPart& part : parts) {
        body += "--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + part.name + "\"";
        if (!part.fileName.empty())
            body += "; filename=\"" + part.fileName + "\"";
        if (!part.contentType.empty())
            body += "\r\nContent-Type: " + part.contentType;
        body += "\r\n\r\n" + part.content + "\r\n";
    }
    return body + "--" + boundary + "--\r\n";
}

class Transfer {
public:
    Transfer(Request request, std::function<void(Reply)> ended)
        : _request(std::move(request)), _ended(std::move(ended)) {}
    ~Transfer() {
        if (_id != 0)
            EndTransfer(_id);
    }
    // A copy would end the same transfer twice, and _directions refers to callbacks inside this
    // very object.
    Transfer(const Transfer&) = delete;

    void Begin();
    void TellProgress();
    bool IsOver() {
        // A refused transfer says no the first time and yes from then on, so its callback runs in
        // the second Update that asks, never inside Send.
        return _id == 0 ? std::exchange(_waitedAFrame, true) : IsTransferOver(_id, _request.patience);
    }
    /// Without having been sent.
    void Refuse(std::string why) { _reply.error = std::move(why); }
    void Conclude();

private:
    struct Direction {
        const std::function<void(std::uint64_t, std::uint64_t)>& callback;
        int done; // which number of the transfer's
        std::uint64_t told = 0;
    };

    void Keep();

    int _id = 0; // none: it was refused
    bool _waitedAFrame = false;
    Request _request;
    std::function<void(Reply)> _ended;
    Reply _reply;
    // Stands after _request, to which it refers. At 0 and 2 BytesOfTransfer has what is done, and
    // at 1 and 3 the totals that belong to it.
    Direction _directions[2] = {{_request.onProgress, 0}, {_request.onSent, 2}};
};

void Transfer::Begin() {
    if (!_request.form.empty()) {
        const std::string boundary = "----" + ToHex(RandomBytes(16));
        _request.body = FormOf(_request.form, boundary);
        _request.form.clear();
        _request.headers.emplace_back("Content-Type", "multipart/form-data; boundary=" + boundary);
    }
    std::string headers;
    for (const auto& [name, value] : _request.headers)
        headers += name + ":" + value + "\n";
    // The first number is 1, which leaves 0 to mean that nothing was begun.
    static int last = 0;
    BeginTransfer(_id = ++last, _request.method.c_str(), _request.address.c_str(), headers.c_str(),
                  _request.body.data(), _request.body.size(), double(_request.largest));
    _request.body = {};
}

// Calls back only when the number differs from the last one told, so a transfer is silent before
// its first byte, and a refused one stays so. The total to receive is 0 while the length is
// unknown.
void Transfer::TellProgress() {
    for (Direction& direction : _directions) {
        const auto done = _id == 0 ? 0 : std::uint64_t(BytesOfTransfer(_id, direction.done));
        if (!direction.callback || std::exchange(direction.told, done) == done)
            continue;
        try {
            direction.callback(done, std::uint64_t(BytesOfTransfer(_id, direction.done + 1)));
        } catch (...) {
            Log::Exception("A request's progress could not be shown");
        }
    }
}

// Reads everything out of the browser's entry while the Transfer still holds it. A refused one has
// no entry and hands on the reason that Refuse left.
void Transfer::Conclude() {
    if (_id != 0) {
        _reply.status = StatusOfTransfer(_id);
        _reply.error = TakeText(TextOfTransfer(_id, true));
        _reply.isBroken = IsTransferBroken(_id);
        // While the reply still counts as good, a status of 404 turns into the error "HTTP 404".
        // The body that came with it is copied all the same.
        if (_reply && _reply.status >= 400)
            _reply.error = "HTTP " + std::to_string(_reply.status);
        for (const std::string_view line : Lines(TakeText(TextOfTransfer(_id, false)))) {
            const auto [name, value] = SplitOnce(line, ':');
            _reply.headers.emplace_back(Trimmed(name), Trimmed(value));
        }
        _reply.body.resize(std::size_t(BytesOfTransfer(_id, 4)));
        if (!_reply.body.empty())
            CopyReply(_id, _reply.body.data());
        if (!_request.file.empty() && _reply)
            Keep();
    }
    if (_ended)
        _ended(std::move(_reply));
}

// The reply's body is empty afterwards, whether the file was written or not. The hash is compared
// first, so bytes that don't match are not written; cantBeKept marks only a failure to write.
void Transfer::Keep() {
    const std::string bytes = std::move(_reply.body);
    _reply.body = {};
    if (!_request.sha256.empty() && ToHex(Sha256(bytes)) != _request.sha256) {
        _reply.error = _request.file.string() + " was damaged on its way.";
    } else if (const Result<> written = WriteFile(_request.file, bytes); !written) {
        _reply.error = written.Why();
        _reply.cantBeKept = true;
    }
}

} // namespace

struct Requests::Transfers {
    std::vector<std::unique_ptr<Transfer>> running;
    bool offline = false;
};

Requests::Requests() : _transfers(std::make_unique<Transfers>()) {}
Requests::~Requests() = default;

// Does nothing, as the browser checks certificates itself and a page has no say in it.
void Requests::Trust(const std::string&, const std::string&) {}

void Requests::Send(Request request, std::function<void(Reply)> ended) {
    if (ended)
        ended = Cause::Kept(std::move(ended));
    auto transfer = std::make_unique<Transfer>(std::move(request), std::move(ended));
    if (_transfers->offline)
        transfer->Refuse("There is no network.");
    else
        transfer->Begin();
    _transfers->running.push_back(std::move(transfer));
}

void Requests::Update() {
    auto& running = _transfers->running;
    for (std::size_t i = 0; i < running.size(); ++i) // whoever hears of it may send more
        running[i]->TellProgress();
    // IsOver changes a refused transfer and may abort another, so it must be asked just once for
    // each. stable_partition does that, and also keeps the order of sending.
    const auto firstOver = std::stable_partition(running.begin(), running.end(),
                                                 [](const auto& transfer) { return !transfer->IsOver(); });
    std::vector<std::unique_ptr<Transfer>> over(std::make_move_iterator(firstOver),
                                                std::make_move_iterator(running.end()));
    // Finished transfers leave the list before a callback runs. One that calls Send then adds to
    // running without disturbing the loop below, and RunningCount no longer includes them.
    running.erase(firstOver, running.end());
    for (const auto& transfer : over) {
        try {
            transfer->Conclude();
        } catch (...) {
            Log::Exception("What follows a request failed");
        }
    }
}

// Only later calls of Send are refused; what already runs goes on.
void Requests::SetOffline(bool offline) { _transfers->offline = offline; }
std::size_t Requests::RunningCount() const { return _transfers->running.size(); }

} // namespace Engine
