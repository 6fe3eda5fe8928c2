/*
 * Runs web requests through libcurl on one worker thread, while the main thread starts them and
 * hears of their progress and end. Sending puts a transfer into a list that the main thread owns
 * and hands a plain pointer to the worker, which prepares it, moves its bytes, concludes it and
 * hands the pointer back; the next update takes it out of the list and calls back. A mutex guards
 * these two handovers and the closing flag. In between, a transfer belongs to the worker, apart
 * from the atomic progress counters. Requests refused at once never reach the worker, but end
 * through the same update.
 */
#include "engine/network/Requests.h"

#include "engine/Cause.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/network/Fingerprint.h"

#include <curl/curl.h>
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <future>
#include <map>
#include <mutex>
#include <thread>

namespace Engine {

namespace {

/// The library brings thirty others along, so it is loaded with the first request, when the window has shown
/// its first picture long since.
void* FindInCurl(const char* name) {
    // Loaded once and never closed, so the functions found in it stay valid. A failed load leaves
    // null, which must not reach dlsym: there it can mean a search through everything already
    // loaded.
    static void* const library = dlopen("libcurl.so.4", RTLD_LAZY | RTLD_LOCAL);
    void* const found = library ? dlsym(library, name) : nullptr;
    Require(found, "The library for web requests is installed");
    return found;
}

// Each stands before the function of the same name.
#define FROM_CURL(function)                                                                                  \
    constexpr auto function = [](auto... values) {                                                           \
        static const auto found = reinterpret_cast<decltype(&::function)>(FindInCurl(#function));            \
        return found(values...);                                                                             \
    }
// From here on these names mean the lambdas above, which look the function up at their first call.
// Arguments are passed by value with the type they have, which matters for the variadic
// curl_easy_setopt.
FROM_CURL(curl_easy_cleanup);
FROM_CURL(curl_easy_getinfo);
FROM_CURL(curl_easy_init);
FROM_CURL(curl_easy_setopt);
FROM_CURL(curl_free);
FROM_CURL(curl_mime_addpart);
FROM_CURL(curl_mime_data_cb);
FROM_CURL(curl_mime_filename);
FROM_CURL(curl_mime_free);
FROM_CURL(curl_mime_init);
FROM_CURL(curl_mime_name);
FROM_CURL(curl_mime_type);
FROM_CURL(curl_multi_add_handle);
FROM_CURL(curl_multi_cleanup);
FROM_CURL(curl_multi_info_read);
FROM_CURL(curl_multi_init);
FROM_CURL(curl_multi_perform);
FROM_CURL(curl_multi_poll);
FROM_CURL(curl_multi_remove_handle);
FROM_CURL(curl_multi_wakeup);
FROM_CURL(curl_slist_append);
FROM_CURL(curl_slist_free_all);
FROM_CURL(curl_url);
FROM_CURL(curl_url_cleanup);
FROM_CURL(curl_url_get);
FROM_CURL(curl_url_set);
#undef FROM_CURL

// The numbers for curl options are `long`, since the library reads exactly that from its variable
// arguments.
constexpr long SecondsToConnect = 3;
constexpr long SlowestProgress = 256; // bytes a second, to and fro
constexpr long BufferSize = 512 * 1024;
// 1,048,576 bytes. Smaller pieces are gathered until they reach this, and only from this size on
// is a sum worth a thread.
constexpr std::size_t LargePiece = 1 << 20; // of a file

// The deleter is a type without state, so each of the pointers below is as small as a plain one.
template <const auto& Function> struct By {
    template <class T> void operator()(T* thing) const { Function(thing); }
};
using EasyHandle = std::unique_ptr<CURL, By<curl_easy_cleanup>>;
using MultiHandle = std::unique_ptr<CURLM, By<curl_multi_cleanup>>;
using Address = std::unique_ptr<CURLU, By<curl_url_cleanup>>;
using Form = std::unique_ptr<curl_mime, By<curl_mime_free>>;
using HeaderList = std::unique_ptr<curl_slist, By<curl_slist_free_all>>;

/// Of a form, read where it lies, as it can be large.
struct Outgoing {
    // Points into the request's own form, which therefore has to stay unchanged until the transfer
    // is over.
    std::string_view all;
    std::size_t place = 0;

    // Copies what fits or what is left, and 0 tells the library that the part is complete. Ten
    // bytes read into room for four give 4, 4, 2 and 0. `place` may equal the size but not pass
    // it, or the copy throws.
    static std::size_t Read(char* to, std::size_t size, std::size_t count, void* outgoing) {
        Outgoing& self = *static_cast<Outgoing*>(outgoing);
        const std::size_t copied = self.all.copy(to, size * count, self.place);
        self.place += copied;
        return copied;
    }
    // The library goes back to the start when it has to send the form again, for instance on
    // another connection.
    static int Seek(void* outgoing, curl_off_t place, int origin) {
        if (origin != SEEK_SET)
            return CURL_SEEKFUNC_CANTSEEK;
        static_cast<Outgoing*>(outgoing)->place = std::size_t(place);
        return CURL_SEEKFUNC_OK;
    }
};

// Gives an empty text when the address lacks the part. With the flag, an https address without a
// port still yields "443".
std::string PartOf(CURLU* address, CURLUPart part) {
    char* text = nullptr;
    if (curl_url_get(address, part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK)
        return {};
    // The library allocated the text, so its own function has to free it; the returned string is
    // copied before that happens.
    const std::unique_ptr<char, By<curl_free>> owned(text);
    return text;
}

/// "https://example.org:443", also where the port goes without saying.
std::string OriginOf(CURLU* address) {
    return PartOf(address, CURLUPART_SCHEME) + "://" + PartOf(address, CURLUPART_HOST) + ":" +
           PartOf(address, CURLUPART_PORT);
}

bool IsThisMachine(const std::string& host) {
    return host == "localhost" || host == "[::1]" ||
           (host.starts_with("127.") && host.find_first_not_of("0123456789.") == host.npos);
}

/// For people, who can do nothing with the library's own words.
std::string SentenceFor(CURLcode result) {
    // Asked only when no better reason is known: an error set while receiving, or a status from
    // 400 on, goes before it.
    switch (result) {
    case CURLE_SSL_PINNEDPUBKEYNOTMATCH:
        return WrongFingerprint;
    case CURLE_PEER_FAILED_VERIFICATION:
        return "The certificate there can\u2019t be trusted.";
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_RESOLVE_HOST:
        return "This name leads nowhere, or there is no network.";
    case CURLE_COULDNT_CONNECT:
        return "Nobody answers there.";
    case CURLE_OPERATION_TIMEDOUT:
        return "The answer takes too long.";
    default:
        return "The connection broke off.";
    }
}

std::string NotAnAddress(const Request& request) {
    return "Not an address: " + std::string(SplitOnce(request.address, '?').first); // secrets may follow
}

// One request, from sending to its callback. The library and the summing thread keep pointers to
// it and its members, so it must not move in memory. On the worker, Prepare comes first, then the
// library's callbacks, then Conclude; TellProgress belongs to the main thread.
struct Transfer {
    Transfer(Request request, std::function<void(Reply)> ended)
        : request(std::move(request)), ended(std::move(ended)) {}

    /// By their origins.
    using Fingerprints = std::map<std::string, std::string>;
    /// Empty, or why it can't be sent.
    std::string Prepare();
    void Conclude(CURLcode result);
    void TellProgress();

    Request request;
    // A copy from the moment of sending, so the worker never reads the table that the main thread
    // may be changing.
    Fingerprints trusted;
    std::function<void(Reply)> ended;
    Reply reply;
    // Refused ones were never given to the worker. The second flag lets one update pass before
    // they end.
    bool refused = false, waitedAFrame = false;

private:
    using Bytes = std::atomic<curl_off_t>;
    struct Progress {
        // Written by the worker while the main thread reads. The two are stored one after the
        // other, so a reader may see a new total beside an older count.
        Bytes done = 0, total = 0;
        curl_off_t told = 0; // to whom it concerns, on the main thread
    };

    void AddHeaders();
    void AddBody();
    // The value must have exactly the type that the option expects, as nothing converts it on the
    // way: hence 1L and not 1.
    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(handle.get(), option, value); }

    static std::size_t TakeHeader(char* text, std::size_t, std::size_t length, void* transfer);
    static std::size_t TakeBody(char* bytes, std::size_t, std::size_t length, void* transfer);
    static int TakeProgress(void* transfer, curl_off_t toReceive, curl_off_t received, curl_off_t toSend,
                            curl_off_t sent);

    void MakeRoom();
    Result<> Keep(std::string_view bytes);
    Result<> WritePiece();

    std::optional<FileReplacement> file; // that is asked for
    std::string piece, written;          // what comes next into it, and what came last
    Sha256Sum sum;                       // of all that was written
    // The task uses `sum` and `written`, so it has to be finished before either is touched.
    // Standing after both, this is destroyed before them, and its destructor waits for a task that
    // runs on another thread.
    std::future<void> summing;
    std::uint64_t taken = 0;
    Progress received, sent;
    // A deque, because the library keeps pointers to the elements while more are added.
    std::deque<Outgoing> outgoing;
    Address address;
    HeaderList headers;
    Form form;

public:
    EasyHandle handle; // goes first, since it uses all the others
};

// Runs on the worker. What it returns becomes the reply's error, and only after an empty text is
// the handle given to the library to run.
std::string Transfer::Prepare() {
    address.reset(curl_url());
    // With this flag, characters such as spaces are encoded instead of making the address invalid:
    // "a b" in a path becomes "a%20b".
    if (curl_url_set(address.get(), CURLUPART_URL, request.address.c_str(), CURLU_URLENCODE) != CURLUE_OK)
        return NotAnAddress(request);
    const std::string scheme = PartOf(address.get(), CURLUPART_SCHEME);
    const std::string host = PartOf(address.get(), CURLUPART_HOST);
    if (scheme != "https" && !(scheme == "http" && IsThisMachine(host)))
        return "Only https leads to " + host;

    handle.reset(curl_easy_init());
    Set(CURLOPT_CURLU, address.get());
    // Work gets the transfer back from the finished handle by this pointer.
    Set(CURLOPT_PRIVATE, this);
    // Signals concern the whole process and would disturb other threads, as this one isn't the
    // main thread.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L); // or giving up would wait for a name server that doesn't answer
    Set(CURLOPT_CONNECTTIMEOUT, SecondsToConnect);
    // Together with the next option: with a patience of 10, fewer than 256 bytes a second for ten
    // seconds end the request as timed out.
    Set(CURLOPT_LOW_SPEED_LIMIT, SlowestProgress);
    Set(CURLOPT_LOW_SPEED_TIME, long(request.patience));
    Set(CURLOPT_BUFFERSIZE, BufferSize);
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 10L);
    // Also for a request that began with http on this machine: it can only be led on to https.
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
    // Certificates from the one file are read once; with the folder beside it they are for each connection.
    Set(CURLOPT_CAPATH, static_cast<const char*>(nullptr));
    // For a known origin the key itself is compared, so neither an authority nor the name in the
    // certificate has to vouch for it. The two checks may only be switched off together with the
    // pin.
    if (const auto known = trusted.find(OriginOf(address.get())); known != trusted.end()) {
        Set(CURLOPT_PINNEDPUBLICKEY, ("sha256//" + known->second).c_str());
        Set(CURLOPT_SSL_VERIFYPEER, 0L);
        Set(CURLOPT_SSL_VERIFYHOST, 0L);
    }
    // Seen from a proxy, "localhost" would be the proxy's own machine.
    if (IsThisMachine(host))
        Set(CURLOPT_PROXY, "");
    Set(CURLOPT_HEADERFUNCTION, TakeHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, TakeBody);
    Set(CURLOPT_WRITEDATA, this);
    // Without this the library wouldn't call TakeProgress at all.
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, TakeProgress);
    Set(CURLOPT_XFERINFODATA, this);
    // Has to follow the option for redirects above, which it takes back for some requests.
    AddHeaders();
    AddBody();
    return {};
}

void Transfer::AddHeaders() {
    const auto add = [this](const std::string& line) {
        // Appending returns the head of the list, which is the old one except for the first line.
        // Ownership is given up before the call, or `reset` would free the very list it is about
        // to hold.
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    add("Expect:"); // or a server that ignores it costs a second
    for (const auto& [name, value] : request.headers) {
        add(name + ": " + value);
        if (name == "Authorization") // what such a request tells is for one host only
            Set(CURLOPT_FOLLOWLOCATION, 0L);
    }
    Set(CURLOPT_HTTPHEADER, headers.get());
}

void Transfer::AddBody() {
    // A form goes before a body; when both are given, the body is not sent.
    if (!request.form.empty()) {
        form.reset(curl_mime_init(handle.get()));
        for (const FormPart& content : request.form) {
            curl_mimepart* part = curl_mime_addpart(form.get());
            curl_mime_name(part, content.name.c_str());
            if (!content.fileName.empty())
                curl_mime_filename(part, content.fileName.c_str());
            if (!content.contentType.empty())
                curl_mime_type(part, content.contentType.c_str());
            Outgoing& bytes = outgoing.emplace_back(content.content);
            // The null stands for a function that would free the data, which belongs to the deque
            // here.
            curl_mime_data_cb(part, curl_off_t(bytes.all.size()), Outgoing::Read, Outgoing::Seek, nullptr,
                              &bytes);
        }
        Set(CURLOPT_MIMEPOST, form.get());
    } else if (!request.body.empty() || request.method == "POST") {
        // The size is told explicitly, so the body may contain zero bytes, and a POST without a
        // body is sent with length 0. The library doesn't copy the body, but reads it from the
        // request while sending.
        Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        Set(CURLOPT_POSTFIELDS, request.body.data());
    }
    // The library must know that a HEAD has no body to come, or it would wait for one. For other
    // methods just the word is replaced, so a PUT with a body is sent like a POST under another
    // name.
    if (request.method == "HEAD")
        Set(CURLOPT_NOBODY, 1L);
    else
        Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

// Called with one whole line at a time. The empty line that closes the headers matches neither
// case and is passed over.
std::size_t Transfer::TakeHeader(char* text, std::size_t, std::size_t length, void* transfer) {
    auto& headers = static_cast<Transfer*>(transfer)->reply.headers;
    const std::string_view line(text, length);
    if (line.starts_with("HTTP/")) { // the next answer of a redirected request
        headers.clear();
    } else if (line.find(':') != line.npos) {
        const auto [name, value] = SplitOnce(line, ':');
        headers.emplace_back(Trimmed(name), Trimmed(value));
    }
    // Any other number would make the library end the transfer.
    return length;
}

// Returning 0 for bytes that came makes the library break off with a write error; the reason is
// already in the reply by then, and Conclude keeps it unless the status is 400 or above.
std::size_t Transfer::TakeBody(char* bytes, std::size_t, std::size_t length, void* transfer) {
    Transfer& self = *static_cast<Transfer*>(transfer);
    self.taken += length;
    // Exactly `largest` bytes are still accepted: of 16,777,216 allowed, the one after that ends
    // it.
    if (self.taken > self.request.largest) {
        self.reply.error = "The answer is longer than it can be.";
        return 0;
    }
    if (self.request.file.empty()) {
        self.MakeRoom();
        self.reply.body.append(bytes, length);
        return length;
    }
    // The page that comes with an error status is counted but dropped, so it never gets into the
    // file.
    long status = 0;
    curl_easy_getinfo(self.handle.get(), CURLINFO_RESPONSE_CODE, &status);
    return status >= 400 || self.Keep({bytes, length}) ? length : 0;
}

/// Once, as far as it is known; a text that grows is copied again and again.
void Transfer::MakeRoom() {
    curl_off_t length = 0;
    // Only before the first bytes. An unknown length is given as -1 and reserves nothing, and a
    // stated one counts up to `largest` at most: 1 GiB announced with 16 MiB allowed reserves 16
    // MiB.
    if (reply.body.empty() &&
        curl_easy_getinfo(handle.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length) == CURLE_OK &&
        length > 0)
        reply.body.reserve(std::size_t(std::min(std::uint64_t(length), request.largest)));
}

Result<> Transfer::Keep(std::string_view bytes) {
    piece += bytes;
    // With chunks of 16 KiB, 63 of them are only gathered, and the 64th reaches 1 MiB and writes
    // them all. What remains at the end is written by Conclude.
    return piece.size() < LargePiece ? Result<>() : WritePiece();
}

/// An empty reply is a file too. A large one is summed on another thread, which takes as long as writing it.
Result<> Transfer::WritePiece() {
    if (!file)
        file.emplace(request.file);
    // The last sum still reads `written`, which changes below, and pieces have to be added in
    // their order. A deferred sum is calculated right here.
    if (summing.valid())
        summing.get();
    // The two buffers trade places, so their memory is used again for the next piece.
    written.swap(piece);
    piece.clear();
    // A piece below 1 MiB, which is the rest at the end, is summed by whoever calls `get`, without
    // a thread. For others the system may choose.
    if (!request.sha256.empty())
        summing = std::async(written.size() < LargePiece ? std::launch::deferred
                                                         : std::launch::async | std::launch::deferred,
                             [this] { sum.Add(written); });
    // Runs beside the sum without a lock, since both only read `written`.
    Result<> kept = file->Append(written);
    if (!kept) {
        reply.error = kept.Why();
        reply.cantBeKept = true;
    }
    return kept;
}

int Transfer::TakeProgress(void* transfer, curl_off_t toReceive, curl_off_t received, curl_off_t toSend,
                           curl_off_t sent) {
    Transfer& self = *static_cast<Transfer*>(transfer);
    self.received.total = toReceive;
    self.received.done = received;
    self.sent.total = toSend;
    self.sent.done = sent;
    // Anything but 0 would abort the transfer.
    return 0;
}

void Transfer::TellProgress() {
    const auto tell = [](const auto& callback, Progress& progress) {
        const curl_off_t done = progress.done;
        // Told only when the count has changed since the last time: 0, 0, 4096, 4096 in four
        // frames makes one call, with 4096.
        if (!callback || std::exchange(progress.told, done) == done)
            return;
        try {
            callback(std::uint64_t(done), std::uint64_t(progress.total));
        } catch (...) {
            Log::Exception("A request's progress could not be shown");
        }
    };
    tell(request.onProgress, received);
    tell(request.onSent, sent);
}

// Called by the worker once the handle has left the multi handle. A status from 400 on explains
// more than how the transfer ended, so it comes first, even if the connection broke afterwards.
void Transfer::Conclude(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    reply.status = int(status);
    if (status >= 400)
        reply.error = "HTTP " + std::to_string(status);
    else if (result != CURLE_OK && reply) {
        reply.error = SentenceFor(result);
        reply.isBroken = true;
    }

    // Writes the rest, and creates the file for an empty reply. After any error this is skipped,
    // so whatever was at the target stays there.
    if (!request.file.empty() && reply && WritePiece()) {
        // The sum is complete only after the last piece was added. It is compared before the move,
        // so that a damaged file doesn't replace a good one.
        if (summing.valid())
            summing.get();
        if (!request.sha256.empty() && ToHex(sum.Take()) != request.sha256) {
            reply.error = request.file.string() + " was damaged on its way.";
        } else if (const Result<> moved = file->MoveIntoPlace(); !moved) {
            reply.error = moved.Why();
            reply.cantBeKept = true;
        }
    }
    file.reset(); // an unfinished one goes
}

} // namespace

/// A thread of its own moves the bytes, and waits for the library; all else happens on the main thread.
struct Requests::Transfers {
    ~Transfers();
    void Begin(Transfer& transfer);
    std::vector<std::unique_ptr<Transfer>> TakeEnded();

    // For the main thread only, like the two below. It owns the transfers while the worker has
    // plain pointers, so one that was handed over may leave only after it came back in `ended`.
    std::vector<std::unique_ptr<Transfer>> running;
    Transfer::Fingerprints trusted;
    bool offline = false;

private:
    void Work();
    void Wake();

    std::thread thread; // with the first request
    std::mutex mutex;   // for all below
    // Made by the worker and stored under the mutex, because Wake reads it from the main thread.
    MultiHandle multi;
    std::vector<Transfer*> begun, ended;
    bool closing = false;
};

Requests::Transfers::~Transfers() {
    // No request ever reached the worker, so there is nothing to stop.
    if (!thread.joinable())
        return;
    {
        const std::lock_guard lock(mutex);
        closing = true;
        Wake();
    }
    thread.join();
    // Handles must leave the multi handle before either of them is freed. The callbacks of these
    // unfinished requests are not called.
    for (const auto& transfer : running)
        curl_multi_remove_handle(multi.get(), transfer->handle.get());
}

void Requests::Transfers::Begin(Transfer& transfer) {
    if (!thread.joinable())
        thread = std::thread([this] { Work(); });
    const std::lock_guard lock(mutex);
    begun.push_back(&transfer);
    Wake();
}

// Expects the mutex to be held. This is a call that the library allows from another thread, and
// one that comes before the wait ends the next wait at once, so none is lost. Without a multi
// handle yet, the worker will find the new transfer in `begun` on its first round.
void Requests::Transfers::Wake() {
    if (multi) // else it looks by itself
        curl_multi_wakeup(multi.get());
}

void Requests::Transfers::Work() {
    constexpr int LongestWait = 60'000; // milliseconds; whatever happens ends it
    // Made before locking, as it may first have to load the library, and Begin on the main thread
    // would wait for the mutex meanwhile.
    MultiHandle made(curl_multi_init());
    {
        const std::lock_guard lock(mutex);
        multi = std::move(made);
    }
    while (true) {
        std::vector<Transfer*> fresh;
        {
            const std::lock_guard lock(mutex);
            if (closing)
                return;
            // Taken out in one go, so that preparing them doesn't hold the lock.
            fresh.swap(begun);
        }
        for (Transfer* transfer : fresh) {
            transfer->reply.error = transfer->Prepare();
            if (transfer->reply) {
                curl_multi_add_handle(multi.get(), transfer->handle.get());
            } else {
                const std::lock_guard lock(mutex);
                ended.push_back(transfer);
            }
        }
        int count = 0;
        curl_multi_perform(multi.get(), &count);
        while (const CURLMsg* message = curl_multi_info_read(multi.get(), &count)) {
            if (message->msg != CURLMSG_DONE)
                continue;
            // Copied now, because the message is no longer valid once the handle is removed.
            const CURLcode result = message->data.result;
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            curl_multi_remove_handle(multi.get(), transfer->handle.get());
            transfer->Conclude(result);
            const std::lock_guard lock(mutex);
            // Has to be the last step: as soon as the lock is free, the main thread may take the
            // transfer and destroy it.
            ended.push_back(transfer);
        }
        // Returns when a connection has something to do, when one of the library's own times is
        // up, or when Wake is called.
        curl_multi_poll(multi.get(), nullptr, 0, LongestWait, nullptr);
    }
}

std::vector<std::unique_ptr<Transfer>> Requests::Transfers::TakeEnded() {
    std::vector<Transfer*> over;
    {
        const std::lock_guard lock(mutex);
        over.swap(ended);
    }
    for (const auto& transfer : running) {
        // The first update only sets the flag, as the exchange gives back false; the second one
        // takes the transfer. So a refused request doesn't end sooner than the caller can expect.
        if (transfer->refused && std::exchange(transfer->waitedAFrame, true))
            over.push_back(transfer.get());
    }
    std::vector<std::unique_ptr<Transfer>> taken;
    for (Transfer* transfer : over) {
        // Always found: Send puts each transfer into the list on this same thread, and only this
        // method takes any out.
        const auto found = std::ranges::find(running, transfer, &std::unique_ptr<Transfer>::get);
        taken.push_back(std::move(*found));
        running.erase(found);
    }
    return taken;
}

Requests::Requests() : _transfers(std::make_unique<Transfers>()) {}
// Stands here because the header knows Transfers only by name, and destroying it needs the whole
// type.
Requests::~Requests() = default;

// Counts for requests sent afterwards, as each takes a copy of the table along. A second
// fingerprint for the same origin replaces the first.
void Requests::Trust(const std::string& address, const std::string& fingerprint) {
    const Address parsed(curl_url());
    if (curl_url_set(parsed.get(), CURLUPART_URL, address.c_str(), 0) == CURLUE_OK)
        _transfers->trusted[OriginOf(parsed.get())] = fingerprint;
}

void Requests::Send(Request request, std::function<void(Reply)> ended) {
    if (ended)
        ended = Cause::Kept(std::move(ended));
    auto transfer = std::make_unique<Transfer>(std::move(request), std::move(ended));
    transfer->trusted = _transfers->trusted;
    if (_transfers->offline)
        transfer->reply.error = "There is no network.";
    else if (transfer->request.address.find("://") ==
             std::string::npos) // without a service nothing waits for the library
        transfer->reply.error = NotAnAddress(transfer->request);
    // Fixed before the handover, since from then on the worker may write the error itself.
    transfer->refused = !transfer->reply.error.empty();
    if (!transfer->refused)
        _transfers->Begin(*transfer);
    // The worker may have ended it already, but it is looked up in this list only by a later
    // update on this thread.
    _transfers->running.push_back(std::move(transfer));
}

void Requests::Update() {
    if (_transfers->running.empty())
        return;
    // Owned here until the update is over, so every transfer outlives its own callbacks.
    const auto ended = _transfers->TakeEnded();

    // Callbacks may send the next request, so they don't run over the list itself.
    for (std::size_t i = 0; i < _transfers->running.size(); ++i)
        _transfers->running[i]->TellProgress();
    for (const auto& transfer : ended) {
        // These are no longer in the list above, so their last count is told here, before the end.
        transfer->TellProgress();
        if (!transfer->ended)
            continue;
        // One failing callback doesn't keep the others from hearing of their replies.
        try {
            transfer->ended(std::move(transfer->reply));
        } catch (...) {
            Log::Exception("What follows a request failed");
        }
    }
}

// Transfers that are already under way go on.
void Requests::SetOffline(bool offline) { _transfers->offline = offline; }
// Includes refused requests and finished ones until an update has taken them out.
std::size_t Requests::RunningCount() const { return _transfers->running.size(); }

} // namespace Engine
