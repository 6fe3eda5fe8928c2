/*
 * Turns the names and definitions of body items and the names of views into an XML document of two
 * parallel lists, ids and texts, and reads such documents back. MakeTexts writes one language per
 * call; ReadTexts joins an English and a Latin document through their shared ids. The first letter
 * of an id tells the kind of text, so both functions must agree on those letters.
 */
#include "content/body/BodyTexts.h"

#include "engine/Xml.h"

#include <algorithm>

namespace Content {

namespace {

struct TextDocument {
    std::vector<std::string> DatasId;
    std::vector<std::vector<std::string>> DatasTranslation;
    RECORD(TextDocument, DatasId, DatasTranslation)
};

using Texts = std::map<std::string, std::string>; // by id

Texts ReadDocument(const std::string& text) {
    const auto document = Engine::FromXml<TextDocument>(text, "L");
    Texts texts;
    if (!document || document->DatasTranslation.size() != 1)
        return texts;
    // Ids and texts pair by position: five ids with four texts give four pairs, and the fifth id
    // is dropped.
    const std::size_t count = std::min(document->DatasId.size(), document->DatasTranslation[0].size());
    for (std::size_t i = 0; i < count; ++i)
        texts[document->DatasId[i]] = document->DatasTranslation[0][i];
    return texts;
}

} // namespace

std::string MakeTexts(const BodySource& source, const std::vector<RegionalView>& views,
                      std::string SourceItem::* name, std::string RegionalView::* viewName) {
    TextDocument document;
    // This reference holds only while DatasTranslation gets no second list, since growth could
    // move the first.
    std::vector<std::string>& texts = document.DatasTranslation.emplace_back();
    const auto add = [&](std::string id, const std::string& text) {
        document.DatasId.push_back(std::move(id));
        texts.push_back(text);
    };
    for (const SourceItem& item : source.Items()) {
        add("N" + item.id, (item.*name).empty() ? item.name : item.*name);
        if (!item.mesh.empty())
            add("D" + item.id, item.definition); // an empty one too, or the id would be shown
    }
    for (const RegionalView& view : views)
        add("R" + view.id, view.*viewName);
    return Engine::ToXml(document, "L", {.indent = 1});
}

std::map<std::string, KnownItem> ReadTexts(const std::string& english, const std::string& latin) {
    const Texts names = ReadDocument(english), inLatin = ReadDocument(latin);
    const auto textOf = [](const Texts& texts, const std::string& id) {
        const auto found = texts.find(id);
        return found == texts.end() ? std::string() : found->second;
    };
    std::map<std::string, KnownItem> known;
    for (const auto& [id, name] : names) {
        // Swapping the letter leads from a name to its definition: "N01130010" to "D01130010".
        // Where items share an English name, the last id in order wins.
        if (id.starts_with("N"))
            known[name] = {textOf(inLatin, id), textOf(names, "D" + id.substr(1))};
    }
    return known;
}

} // namespace Content
