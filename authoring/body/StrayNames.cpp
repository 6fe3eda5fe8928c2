#include "authoring/body/StrayNames.h"

#include "authoring/body/RegionalViews.h"
#include "engine/Text.h"
#include "engine/files/XmlDocument.h"

#include <algorithm>
#include <set>

using namespace Engine;

namespace Content {

namespace {

std::set<std::string_view> NamesIn(std::string_view text) {
    std::set<std::string_view> names;
    for (const std::string_view line : Lines(text)) {
        for (const std::string_view name : Split(line, ','))
            names.insert(Trimmed(name));
    }
    return names;
}

class Search {
public:
    Search(const XmlDocument& document, const BodySource& source, std::string_view elsewhere)
        : _document(document), _source(source), _known(NamesIn(elsewhere)) {
        _known.insert(""); // all parts there
    }

    void In(const XmlElement& element) {
        if (const std::optional<std::string_view> ids = element.Attribute("ids")) {
            for (const std::string_view name : Split(element.Attribute("names").value_or(""), ','))
                Check(std::string(*ids), std::string(Trimmed(name)), element);
        }
        for (const XmlElement& child : element.Children())
            In(child);
    }

    std::vector<std::string> found;

private:
    void Check(const std::string& ids, const std::string& name, const XmlElement& element) {
        const auto isIt = [choice = PartChoice{ids, name, ""}](const SourceItem& item) {
            return item.IsPart() && choice.Holds(item);
        };
        if (!_known.contains(name) && std::ranges::none_of(_source.Items(), isIt))
            found.push_back("line " + std::to_string(_document.LineOf(element)) + ": the body has no \"" +
                            name + "\" in " + ids);
    }

    const XmlDocument& _document;
    const BodySource& _source;
    std::set<std::string_view> _known;
};

} // namespace

std::vector<std::string> FindStrayNames(std::string_view document, const BodySource& source,
                                        std::string_view elsewhere) {
    const Result<XmlDocument> read = XmlDocument::Parse(document);
    if (!read)
        return {read.Why()};
    Search search(*read, source, elsewhere);
    search.In(read->Root());
    return std::move(search.found);
}

} // namespace Content
