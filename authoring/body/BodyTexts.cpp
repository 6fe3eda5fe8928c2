#include "authoring/body/BodyTexts.h"

#include "engine/Xml.h"

#include <algorithm>

namespace Content {

namespace {

struct TextDocument {
    std::vector<std::string> DatasId;
    std::vector<std::vector<std::string>> DatasTranslation;
    RECORD(TextDocument, DatasId, DatasTranslation)
};

std::map<std::string, std::string> ReadDocument(const std::string& text) {
    const auto document = Engine::FromXml<TextDocument>(text, "L");
    std::map<std::string, std::string> texts;
    if (!document || document->DatasTranslation.size() != 1)
        return texts;
    const std::size_t count = std::min(document->DatasId.size(), document->DatasTranslation[0].size());
    for (std::size_t i = 0; i < count; ++i)
        texts[document->DatasId[i]] = document->DatasTranslation[0][i];
    return texts;
}

} // namespace

std::vector<BodyText> TextsOf(const BodySource& source) {
    std::vector<BodyText> texts;
    for (const SourceItem& item : source.Items()) {
        texts.push_back({"N" + item.id, item.name, item.latin});
        if (!item.mesh.empty())
            texts.push_back(
                {"D" + item.id, item.definition, ""}); // an empty one too, or the id would be shown
    }
    return texts;
}

std::string ToTextDocument(const std::vector<BodyText>& texts, std::string BodyText::* language) {
    TextDocument document;
    document.DatasTranslation.emplace_back();
    for (const BodyText& text : texts) {
        document.DatasId.push_back(text.id);
        document.DatasTranslation[0].push_back((text.*language).empty() ? text.english : text.*language);
    }
    return Engine::ToXml(document, "L", {.indent = 1});
}

std::vector<BodyText> ReadTextDocuments(const std::string& english, const std::string& latin) {
    const std::map<std::string, std::string> inLatin = ReadDocument(latin);
    std::vector<BodyText> texts;
    for (const auto& [id, text] : ReadDocument(english)) {
        const auto other = inLatin.find(id);
        texts.push_back({id, text, other == inLatin.end() ? "" : other->second});
    }
    return texts;
}

std::map<std::string, KnownItem> KnownItems(const std::vector<BodyText>& texts) {
    std::map<std::string, std::string> definitions;
    for (const BodyText& text : texts) {
        if (text.id.starts_with("D"))
            definitions["N" + text.id.substr(1)] = text.english;
    }
    std::map<std::string, KnownItem> known;
    for (const BodyText& text : texts) {
        if (text.id.starts_with("N"))
            known[text.english] = {text.latin, definitions[text.id]};
    }
    return known;
}

} // namespace Content
