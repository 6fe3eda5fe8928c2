#pragma once

#include "authoring/body/BodyShapes.h"
#include "authoring/body/Cover.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Content {

/// What parts of a body have to do with each other. Both of these must outlive it, and keep their items.
class Contacts {
public:
    Contacts(const BodySource& source, const BodyShapes& shapes) : _source(source), _shapes(shapes) {}

    const BodySource& Source() const { return _source; }
    const std::vector<SourceItem>& Items() const { return _source.Items(); }
    const Cover& CoverOf(const SourceItem& item);
    Engine::Box ExtentOf(const SourceItem& item) const;

    static constexpr float Attached = 0.005f; // metres: some are by thin ligaments or fasciae
    bool Touch(const SourceItem& one, const SourceItem& other, float gap = Attached);
    /// Where one of them ends, so that those which only cross don't count.
    bool TouchAtEnd(const SourceItem& one, const SourceItem& other);

    /// Tendons that are parts of their own, and into which a muscle passes.
    const std::vector<const SourceItem*>& TendonsOf(const SourceItem& muscle);

private:
    bool Meet(const SourceItem& one, const SourceItem& other, float gap,
              const std::function<bool(const Engine::Vector3&)>& condition);

    const BodySource& _source;
    const BodyShapes& _shapes;
    std::map<std::string, Cover> _covers;
    std::map<std::string, std::vector<const SourceItem*>> _tendons;
};

/// False for a right and a left one.
bool AreOnOneSide(const SourceItem& one, const SourceItem& other);

} // namespace Content
