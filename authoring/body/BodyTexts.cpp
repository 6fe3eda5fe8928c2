#include "authoring/body/BodyTexts.h"

#include "engine/files/Xml.h"

#include <algorithm>

namespace Content {

namespace {

struct TextDocument {
    std::vector<std::string> DatasId;
    std::vector<std::vector<std::string>> DatasTranslation;
    RECORD(TextDocument, DatasId, DatasTranslation)

    void Add(const std::string& id, const std::string& text) {
        DatasTranslation.resize(1);
        DatasId.push_back(id);
        DatasTranslation[0].push_back(text);
    }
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
    for (const BodyText& text : texts)
        document.Add(text.id, (text.*language).empty() ? text.english : text.*language);
    return Engine::ToXml(document, "L", {.indent = 1});
}

std::string ToNameDocument(const std::vector<BodyText>& texts, const Names& names) {
    TextDocument document;
    for (const BodyText& text : texts) {
        const auto found = names.find(text.english);
        const std::string& name = found == names.end() ? text.latin : found->second;
        if (!name.empty())
            document.Add(text.id, name);
    }
    return Engine::ToXml(document, "L", {.indent = 1});
}

Names ReadNameDocument(const std::vector<BodyText>& texts, const std::string& document) {
    const std::map<std::string, std::string> translated = ReadDocument(document);
    Names names;
    for (const BodyText& text : texts) {
        const auto found = translated.find(text.id);
        if (found != translated.end())
            names[text.english] = found->second;
    }
    return names;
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
