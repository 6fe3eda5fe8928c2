#pragma once

#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/files/Gzip.h"
#include "engine/files/Json.h"
#include "engine/files/LargeArray.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

/// Reads a packed JSON text that would be too large for memory, value by value. After the first fault it
/// gives nothing more, so it's enough to ask for that at the end.
class PackedJson {
public:
    explicit PackedJson(std::string_view packed);

    /// Calls `visit` with each key of an object; it then takes the value in one of the ways below.
    void EachMember(const std::function<void(const std::string& key)>& visit);
    /// The text of a value that isn't large.
    std::string Value();
    /// Into the record's member of this name; one that it doesn't have is skipped.
    template <class T> void Member(const std::string& key, T& record);
    /// Of a list of at most so many. "null" is a NaN.
    void Numbers(Engine::LargeArray<float>& numbers, std::size_t most);
    void Skip();

    /// Makes sure that the text ends here, and as it was packed.
    Engine::Result<> Finish();

private:
    /// The next letter that is no blank; '\0' at the end.
    char Peek();
    bool Take(char letter);
    void Expect(char letter);
    float Number();
    /// As many as follow each other without blanks, which is quick.
    void TakeShortNumbers(Engine::LargeArray<float>& numbers, std::size_t most);

    // These hand on what they take unless `text` is null.
    void TakeValue(std::string* text);
    void TakeQuoted(std::string* text);
    char TakeLetter(std::string* text);

    bool HasMore();
    void Refill();
    void Fail(const std::string& why);

    Engine::GunzipStream _source;
    std::string _buffer;
    const char *_next, *_end; // a '\0' stands at the end
    bool _sourceHasEnded = false;
    std::string _fault;
};

template <class T> void PackedJson::Member(const std::string& key, T& record) {
    bool isKnown = false;
    Engine::EachMember<T>([&](std::string_view name, auto member) {
        if (name != key)
            return;
        isKnown = true;
        using Kind = std::remove_cvref_t<decltype(record.*member)>;
        if (Engine::Result<Kind> value = Engine::FromJson<Kind>(Value()))
            record.*member = std::move(*value);
    });
    if (!isKnown)
        Skip();
}
