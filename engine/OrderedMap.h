#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Engine {

/// A table that keeps its keys in the order in which they came. It is looked through from the front: for some
/// dozen entries.
template <class Key, class Value> class OrderedMap {
public:
    using Entry = std::pair<Key, Value>;

    /// Adds an empty value for a new key.
    Value& operator[](const Key& key) {
        if (Value* found = Find(key))
            return *found;
        return _entries.emplace_back(key, Value()).second;
    }
    /// Null for an unknown key.
    const Value* Find(const Key& key) const {
        const auto found = std::find_if(_entries.begin(), _entries.end(),
                                        [&](const Entry& entry) { return entry.first == key; });
        return found == _entries.end() ? nullptr : &found->second;
    }
    Value* Find(const Key& key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
    void Erase(const Key& key) {
        std::erase_if(_entries, [&](const Entry& entry) { return entry.first == key; });
    }
    void Clear() { _entries.clear(); }

    std::size_t Size() const { return _entries.size(); }
    bool IsEmpty() const { return _entries.empty(); }
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

private:
    std::vector<Entry> _entries;
};

} // namespace Engine
