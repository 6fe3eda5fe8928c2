#pragma once

#include <cstddef>
#include <list>
#include <unordered_map>
#include <utility>

namespace Engine {

/// A table that keeps its keys in the order in which they came. What it holds stays in its place until it is
/// erased.
template <class Key, class Value> class OrderedMap {
public:
    using Entry = std::pair<const Key, Value>;
    using key_type = Key;
    using mapped_type = Value;

    OrderedMap() = default;
    OrderedMap(const OrderedMap& other) { CopyFrom(other); }
    OrderedMap(OrderedMap&& other) noexcept { *this = std::move(other); }
    OrderedMap& operator=(const OrderedMap& other) {
        if (this != &other) {
            Clear();
            CopyFrom(other);
        }
        return *this;
    }
    OrderedMap& operator=(OrderedMap&& other) noexcept {
        _entries.swap(other._entries);
        _places.swap(other._places);
        return *this;
    }

    /// Adds an empty value for a new key.
    Value& operator[](const Key& key) { return Add(key).first; }
    /// The value of the key, and whether it is new.
    template <class... Arguments> std::pair<Value&, bool> Add(const Key& key, Arguments&&... arguments) {
        if (Value* found = Find(key))
            return {*found, false};
        _entries.emplace_back(std::piecewise_construct, std::forward_as_tuple(key),
                              std::forward_as_tuple(std::forward<Arguments>(arguments)...));
        _places.emplace(key, std::prev(_entries.end()));
        return {_entries.back().second, true};
    }
    /// Null for an unknown key.
    const Value* Find(const Key& key) const {
        const auto found = _places.find(key);
        return found == _places.end() ? nullptr : &found->second->second;
    }
    Value* Find(const Key& key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
    void Erase(const Key& key) {
        const auto found = _places.find(key);
        if (found == _places.end())
            return;
        const auto entry = found->second;
        _places.erase(found); // the key may be the entry's own
        _entries.erase(entry);
    }
    void Clear() {
        _places.clear();
        _entries.clear();
    }

    std::size_t Size() const { return _entries.size(); }
    bool IsEmpty() const { return _entries.empty(); }
    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    // By their usual names, for what takes any table.
    auto find(const Key& key) const { return Place(key, end()); }
    auto find(const Key& key) { return Place(key, end()); }
    bool contains(const Key& key) const { return _places.contains(key); }

private:
    template <class Iterator> Iterator Place(const Key& key, Iterator none) const {
        const auto found = _places.find(key);
        return found == _places.end() ? none : Iterator(found->second);
    }
    void CopyFrom(const OrderedMap& other) {
        for (const auto& [key, value] : other)
            Add(key, value);
    }

    std::list<Entry> _entries;
    std::unordered_map<Key, typename std::list<Entry>::iterator> _places;
};

} // namespace Engine
