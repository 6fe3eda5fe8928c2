/*
 * Turns a language into the form in which it is served, and back. Writing puts ids and texts into
 * two parallel lists of an XML document, encrypts that with AES and encodes the result as Base64.
 * Reading undoes these steps in reverse order and passes on the reason of the step that failed.
 */
#include "core/content/LanguageFile.h"

#include "engine/files/Cipher.h"
#include "engine/files/XmlDocument.h"

#include <algorithm>

namespace Languages {

using namespace Engine;

namespace {

// The format needs a key; it protects nothing secret.
constexpr std::string_view Key = LANGUAGE_KEY;
// AES-256 takes a key of 32 bytes, so a key of another length stops the build.
static_assert(Key.size() == 32);

// Inserts the content as finished markup; plain text goes through TextElement, or a "<" in it
// would break the document.
std::string Element(std::string_view name, std::string_view content) {
    return "<" + std::string(name) + ">" + std::string(content) + "</" + std::string(name) + ">";
}

std::string TextElement(std::string_view text) { return Element("string", XmlEscaped(text)); }

void AddTexts(const XmlElement& list, std::vector<std::string>& texts) {
    for (const XmlElement& text : list.Children()) {
        if (text.Name() == "string")
            texts.emplace_back(text.Text());
    }
}

} // namespace

std::string ToLanguageFile(const LanguageTexts& language) {
    // Both grow in the same step, because an id and its text are tied together by position alone.
    std::string ids, texts;
    for (const auto& [id, text] : language.texts) {
        ids += TextElement(id);
        texts += TextElement(text);
    }
    const std::string document =
        Element("L", Element("DatasId", ids) + Element("DatasTranslation", Element("ArrayOfString", texts)) +
                         Element("LanguagesName", TextElement(language.name)));
    return ToBase64(*EncryptAes(document, Key));
}

Result<LanguageTexts> FromLanguageFile(std::string_view file) {
    const Result<std::string> bytes = FromBase64(file);
    if (!bytes)
        return Error(bytes.Why());
    const Result<std::string> plain = DecryptAes(*bytes, Key);
    if (!plain)
        return Error(plain.Why());
    return FromLanguageDocument(*plain);
}

Result<LanguageTexts> FromLanguageDocument(std::string_view text) {
    const Result<XmlDocument> document = XmlDocument::Parse(text);
    if (!document)
        return Error(document.Why());

    std::vector<std::string> ids, texts, names;
    for (const XmlElement& part : document->Root().Children()) {
        if (part.Name() == "DatasId")
            AddTexts(part, ids);
        if (part.Name() == "LanguagesName")
            AddTexts(part, names);
        if (part.Name() != "DatasTranslation")
            continue;
        for (const XmlElement& list : part.Children()) {
            if (list.Name() == "ArrayOfString")
                AddTexts(list, texts);
        }
    }
    // Pairs by position as far as both lists reach: 5 ids and 3 texts give 3 entries, and the last
    // 2 ids are dropped.
    const std::size_t count = std::min(ids.size(), texts.size());
    if (count == 0)
        return Error("The language file holds no texts");
    LanguageTexts language{.name = names.empty() ? "" : names.back()};
    for (std::size_t i = 0; i < count; ++i)
        language.texts.emplace_back(std::move(ids[i]), std::move(texts[i]));
    return language;
}

} // namespace Languages
