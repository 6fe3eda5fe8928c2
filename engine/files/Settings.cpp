/*
 * Keeps a map of values in memory that answers at once, and brings changes to a JSON file on
 * another thread. A setter changes the map and notes the change; Update lets changes gather, hands
 * them to a Writing and later takes its result in. The write merges the changes into what the file
 * then holds, so the map afterwards also has what other programs stored. Failed changes go back
 * among the waiting ones. Store isn't locked, so its callers must stay on one thread; the write
 * works on copies.
 */
#include "engine/files/Settings.h"

#include "engine/Log.h"
#include "engine/files/SharedFile.h"

#include <nlohmann/json.hpp>

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

namespace Engine {

namespace {

using Value = std::variant<std::string, std::int32_t, float>;
using Values = std::map<std::string, Value>;

constexpr double SecondsToGather = 0.25; // changes come in groups

std::optional<Value> FromJson(const nlohmann::json& json) {
    if (json.is_string())
        return json.get<std::string>();
    if (json.is_number_float())
        return json.get<float>();
    if (json.is_number_integer()) {
        const auto number = json.get<std::int64_t>();
        // A number that doesn't fit 32 bits is left out rather than cut: 3000000000 would turn
        // into -1294967296, which differs.
        if (number == std::int32_t(number))
            return std::int32_t(number);
    }
    return std::nullopt;
}

// Refuses only text that isn't a JSON object. An item of another kind, such as a list or true, is
// skipped and the rest still counts.
std::optional<Values> Parse(std::string_view text) {
    const auto json = nlohmann::json::parse(text, nullptr, /*allow_exceptions=*/false);
    if (!json.is_object())
        return std::nullopt;
    Values values;
    for (const auto& [key, item] : json.items()) {
        if (std::optional<Value> value = FromJson(item))
            values.emplace(key, std::move(*value));
    }
    return values;
}

std::string ToText(const Values& values) {
    auto json = nlohmann::json::object();
    for (const auto& [key, value] : values)
        std::visit([&, &key = key](const auto& content) { json[key] = content; }, value);
    // By default dump throws at bytes that aren't UTF-8; this puts the replacement character
    // there, so one odd text can't stop the whole write.
    return json.dump(1, ' ', false, nlohmann::json::error_handler_t::replace) + "\n";
}

std::filesystem::path Aside(const std::filesystem::path& file) { return file.string() + ".damaged"; }

/// What the file says, or `otherwise` where there is none. A damaged one is put aside.
Values ReadValues(const std::filesystem::path& file, const std::optional<std::string>& text,
                  const Values& otherwise) {
    if (!text)
        return otherwise;
    if (std::optional<Values> values = Parse(*text))
        return std::move(*values);
    std::error_code stays; // then it is replaced
    std::filesystem::rename(file, Aside(file), stays);
    Log::Error("The settings were damaged; the file is now " + Aside(file).string());
    return otherwise;
}

/// What has been asked for since the last write; no value means that the key is to go.
struct Changes {
    std::map<std::string, std::optional<Value>> keys;
    bool fromNothing = false; // all earlier keys are to go

    explicit operator bool() const { return fromNothing || !keys.empty(); }

    void ApplyTo(Values& values) const {
        if (fromNothing)
            values.clear();
        for (const auto& [key, value] : keys) {
            if (value)
                values.insert_or_assign(key, *value);
            else
                values.erase(key);
        }
    }

    // Afterwards this does what both did in turn. After a = 1, RemoveAll and b = 2 it holds
    // fromNothing and b alone; applied to values with a and c, that leaves just b.
    void Add(Changes later) {
        if (later.fromNothing)
            *this = {};
        fromNothing |= later.fromNothing;
        for (auto& [key, value] : later.keys)
            keys.insert_or_assign(key, std::move(value));
    }
};

/// Another program may have written meanwhile, so the changes go into what the file holds now.
Result<Values> Write(const std::filesystem::path& file, const Changes& changes, const Values& known) {
    // Captured by value, since ChangeFile may keep the function and call it again after this one
    // has returned.
    const auto change = [=](const std::optional<std::string>& present) -> Result<std::string> {
        Values values = ReadValues(file, present, known);
        changes.ApplyTo(values);
        return ToText(values);
    };
    if (const Result<> written = ChangeFile(file, change, Readers::Owner); !written)
        return Error(written.Why());
    const Result<std::string> text = ReadFile(file);
    std::optional<Values> values = text ? Parse(*text) : std::nullopt;
    if (!values) // somebody else has broken it since
        changes.ApplyTo(values.emplace(known));
    return std::move(*values);
}

Result<Values> Read(const std::filesystem::path& file, bool& isDamaged) {
    const Result<std::optional<std::string>> text = ReadIfThere(file);
    if (!text)
        return Error(text.Why());
    if (!*text)
        return Values();
    if (std::optional<Values> values = Parse(**text))
        return std::move(*values);
    isDamaged = true;
    return Write(file, {}, {}); // which puts it aside, unless another program just has
}

/// One write. A thread of its own does it, unless somebody needs it sooner than that has begun: a page may
/// have no thread left.
class Writing {
public:
    explicit Writing(std::function<Result<Values>()> write) : _write(std::move(write)) {}

    static std::shared_ptr<Writing> Begin(std::function<Result<Values>()> write) {
        const auto writing = std::make_shared<Writing>(std::move(write));
        // The thread shares ownership, so the object lives until both it and the Store are done,
        // whichever is last.
        std::thread([writing] { writing->Do(); }).detach();
        return writing;
    }
    bool HasEnded() const { return _hasEnded; }
    /// Waits at most for what has begun.
    Result<Values> End() {
        // If the thread hasn't begun, the write runs here; if it is running, call_once waits for
        // it. The result is moved out, so End is for one call.
        Do();
        return std::move(_written);
    }

private:
    void Do() {
        std::call_once(_once, [this] {
            // An exception that left here would end the program from the detached thread, and
            // call_once would count the write as not done.
            try {
                _written = _write();
            } catch (const std::exception& error) {
                _written = Error(error.what());
            }
            _hasEnded = true;
        });
    }

    const std::function<Result<Values>()> _write;
    std::once_flag _once;
    std::atomic<bool> _hasEnded = false;
    Result<Values> _written = Error("It hasn't been written");
};

} // namespace

struct Settings::Store {
    std::filesystem::path file;
    Values values;
    // What is in changes hasn't been handed to a write yet; inWriting has, and is kept in case
    // that fails. The values already show both.
    Changes changes, inWriting;
    std::optional<double> writeAt;
    std::shared_ptr<Writing> writing;
    std::string whyNot; // of the last write
    std::optional<std::filesystem::path> damaged;

    // Types aren't converted: after Set with the integer 1, Decimal gives none though Has is true.
    template <class T> std::optional<T> Get(const std::string& key) const {
        const auto found = values.find(key);
        const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? std::optional(*value) : std::nullopt;
    }

    void Change(Changes change) {
        change.ApplyTo(values);
        changes.Add(std::move(change));
    }

    void BeginWriting() {
        writeAt.reset();
        inWriting = std::exchange(changes, {});
        writing = Writing::Begin(
            [file = file, changes = inWriting, values = values] { return Write(file, changes, values); });
    }

    void EndWriting() {
        Result<Values> written = std::exchange(writing, nullptr)->End();
        if (written) {
            values = std::move(*written);
            // Changes made during the write go on top again. If 3 was being written and 5 set
            // meanwhile, the file gives 3 and this restores 5.
            changes.ApplyTo(values);
        } else {
            // The failed changes are older, so the newer ones are added over them; the other way
            // round would bring old values back.
            inWriting.Add(std::exchange(changes, {}));
            changes = std::move(inWriting);
            if (whyNot.empty()) // told once, until it works again
                Log::Error("The settings can't be kept: " + written.Why());
        }
        whyNot = written ? "" : written.Why();
    }
};

Settings::Settings(std::filesystem::path file) : _store(std::make_unique<Store>()) {
    _store->file = std::move(file);
    bool isDamaged = false;
    Result<Values> values = Read(_store->file, isDamaged);
    if (isDamaged)
        _store->damaged = Aside(_store->file);
    if (values)
        _store->values = std::move(*values);
    else
        Log::Error("The settings can't be read: " + values.Why());
}

Settings::~Settings() { Save(); }

bool Settings::Has(const std::string& key) const { return _store->values.contains(key); }
std::optional<std::string> Settings::Text(const std::string& key) const {
    return _store->Get<std::string>(key);
}
std::optional<std::int32_t> Settings::Number(const std::string& key) const {
    return _store->Get<std::int32_t>(key);
}
std::optional<float> Settings::Decimal(const std::string& key) const { return _store->Get<float>(key); }

void Settings::Set(const std::string& key, std::string value) {
    _store->Change({.keys = {{key, std::move(value)}}});
}
void Settings::Set(const std::string& key, std::int32_t value) { _store->Change({.keys = {{key, value}}}); }
void Settings::Set(const std::string& key, float value) { _store->Change({.keys = {{key, value}}}); }
// Noted even when the key isn't known here, as another program may have stored it.
void Settings::Remove(const std::string& key) { _store->Change({.keys = {{key, std::nullopt}}}); }
void Settings::RemoveAll() { _store->Change({.fromNothing = true}); }

void Settings::Update(double time) {
    Store& store = *_store;
    if (store.writing) {
        if (!store.writing->HasEnded())
            return;
        store.EndWriting();
    }
    if (!store.changes)
        return;
    // Counted from the first Update that sees the changes and not moved by later ones: seen at
    // 10.0 they are due at 10.25, after a failure at 20.0.
    if (!store.writeAt)
        store.writeAt = time + (!store.whyNot.empty() ? 10 : SecondsToGather);
    else if (time >= *store.writeAt)
        store.BeginWriting();
}

bool Settings::Save() {
    // Ended first, since only one write may run at a time and its failed changes must join the
    // next.
    if (_store->writing)
        _store->EndWriting();
    if (_store->changes) {
        _store->BeginWriting();
        _store->EndWriting();
    }
    return !_store->changes;
}

const std::string& Settings::WhyNotSaved() const { return _store->whyNot; }
const std::optional<std::filesystem::path>& Settings::Damaged() const { return _store->damaged; }

} // namespace Engine
