#pragma once

#include "engine/Event.h"

#include <algorithm>
#include <iterator>
#include <list>
#include <memory>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

template <class T> struct SlideShowElement {
    T Element;
    Engine::Action<const T&> Play; // it has become the current one
    Engine::Action<> OnMovedToPrevious, OnMovedToNext;
};

/// Shows one of its entries after another. An entry is itself and no equal one, so the same thing can be
/// there twice.
template <class T> class SlideShow {
public:
    using Entry = std::shared_ptr<SlideShowElement<T>>;

    // For whoever plays it. The position reads as in "2/5".
    Engine::Action<const std::string&> ActionOnSequenceIndex;
    Engine::Action<> CurrentElementIsFirst, CurrentElementIsLast;
    // For whoever edits it.
    Engine::Action<const Entry&> OnAddedElement, OnRemovedElement;
    Engine::Action<> OnSequenceEmpty;

    void AddElementToSlideShow(Entry entry) {
        _sequence.push_back(entry);
        OnAddedElement(entry);
    }
    /// One that is shown at the time ends the show.
    void RemoveElementFromSlideShow(Entry entry) {
        if (const auto found = Find(entry); found != _sequence.end())
            _sequence.erase(found);
        if (_currentSlide == entry)
            _currentSlide = nullptr;
        OnRemovedElement(entry);
        if (_sequence.empty())
            OnSequenceEmpty();
    }
    // Nothing happens at either end.
    void MoveElementPrevious(Entry entry) {
        const auto found = Find(entry);
        if (found == _sequence.end() || found == _sequence.begin())
            return;
        std::iter_swap(found, std::prev(found));
        entry->OnMovedToPrevious();
    }
    void MoveElementNext(Entry entry) {
        const auto found = Find(entry);
        if (found == _sequence.end() || std::next(found) == _sequence.end())
            return;
        std::iter_swap(found, std::next(found));
        entry->OnMovedToNext();
    }

    /// From the first one.
    void StartSlideShow() { Show(_sequence.begin()); }
    // Nothing happens at either end, or before the start.
    void NextSlide() {
        if (const auto current = Find(_currentSlide); current != _sequence.end())
            Show(std::next(current));
    }
    void PreviousSlide() {
        if (const auto current = Find(_currentSlide);
            current != _sequence.end() && current != _sequence.begin())
            Show(std::prev(current));
    }
    void PlayCurrentSlide() {
        const Entry current = _currentSlide; // what follows may change it
        if (!current)
            return;
        const int position = IndexOf(current) + 1, count = int(_sequence.size());
        current->Play(current->Element);
        ActionOnSequenceIndex(std::to_string(position) + "/" + std::to_string(count));
        if (position == 1)
            CurrentElementIsFirst();
        if (position == count)
            CurrentElementIsLast();
    }

    const Entry& _CurrentSlide() const { return _currentSlide; }
    /// From 0; -1 for one that isn't there.
    int IndexOf(const Entry& entry) const {
        const auto found = std::ranges::find(_sequence, entry);
        return found == _sequence.end() ? -1 : int(std::distance(_sequence.begin(), found));
    }
    std::vector<T> EnumerateSequenceElements() const {
        std::vector<T> elements;
        for (const Entry& entry : _sequence)
            elements.push_back(entry->Element);
        return elements;
    }

private:
    using Place = typename std::list<Entry>::iterator;

    Place Find(const Entry& entry) { return std::ranges::find(_sequence, entry); }
    void Show(Place place) {
        if (place == _sequence.end())
            return;
        _currentSlide = *place;
        PlayCurrentSlide();
    }

    std::list<Entry> _sequence;
    Entry _currentSlide; // none until the show starts
};

} // namespace Brantor::Anatomy
