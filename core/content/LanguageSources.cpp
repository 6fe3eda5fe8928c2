/*
 * Provides the languages that are embedded in the program, as texts, as a list for a server and in
 * the served form. An index ties it all together: it is the number at the front of an authored
 * file's name, the place in list.xml and the number in the served address. BuiltInLanguageText
 * answers a name with the list or with an encoded language, and with nothing for other names.
 */
#include "core/content/LanguageSources.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Embedded.h"
#include "engine/files/XmlDocument.h"

#include <algorithm>
#include <vector>

namespace Languages {

using namespace Engine;

namespace {

constexpr std::string_view Folder = "content/languages";

// A missing file is parsed as empty text, so it takes the same path as a malformed one: an entry
// in the log and no document.
std::optional<XmlDocument> ReadDocument(const std::string& path) {
    const std::optional<std::string> text = ReadEmbedded(path);
    Result<XmlDocument> document = XmlDocument::Parse(text.value_or(""));
    if (document)
        return std::move(*document);
    Log::Error(path + ", " + document.Why());
    return std::nullopt;
}

/// The highest of a language's lines, since a merge may have left several.
int VersionOf(std::string_view language, std::string_view versions) {
    // Stays 0 for a language without a line or without a readable number; lines with 3 and 5 give
    // 5.
    int version = 0;
    for (const std::string_view line : Lines(versions)) {
        const std::vector<std::string_view> fields = Split(line, '\t');
        if (fields.size() > 1 && fields[0] == language)
            version = std::max(version, ParseInt(fields[1]).value_or(0));
    }
    return version;
}

std::string AttributeOf(const XmlElement& element, std::string_view name) {
    return std::string(element.Attribute(name).value_or(""));
}

} // namespace

std::optional<LanguageTexts> AuthoredTexts(int index) {
    for (const std::string& path : EmbeddedIn(Folder)) {
        const std::string_view file = std::string_view(path).substr(Folder.size() + 1);
        // For "00-English.xml" the part before the dash is "00", which is 0. A name without a
        // number in front gives an empty optional, which is unequal to any index.
        if (ParseInt(SplitOnce(file, '-').first) != index)
            continue;
        const std::optional<XmlDocument> document = ReadDocument(path);
        if (!document)
            return std::nullopt;
        LanguageTexts language{.name = AttributeOf(document->Root(), "name")};
        for (const XmlElement& text : document->Root().Children())
            language.texts.emplace_back(AttributeOf(text, "id"), std::string(text.Text()));
        return language;
    }
    return std::nullopt;
}

std::string LanguageFilePath(int index) { return "/files/languages/L-E_" + std::to_string(index) + ".xml"; }

std::string LanguageList(std::string_view server) {
    std::string list;
    const std::optional<XmlDocument> document = ReadDocument(std::string(Folder) + "/list.xml");
    if (!document)
        return list;
    const std::string versions = ReadEmbedded(std::string(Folder) + "/versions.tsv").value_or("");
    // Counts the entries of list.xml, so a new language put between others would shift the
    // addresses of those after it.
    int index = 0;
    for (const XmlElement& language : document->Root().Children()) {
        const std::string name = AttributeOf(language, "name");
        list += (index == 0 ? "" : "\r\n") + name + "*" + std::to_string(VersionOf(name, versions)) + "*" +
                std::string(server) + LanguageFilePath(index) + "*" + AttributeOf(language, "quiz");
        ++index;
    }
    return list;
}

std::optional<std::string> BuiltInLanguageText(std::string_view name, std::string_view server) {
    if (name == "LanguagesTest/Test_Lang_Versions")
        return LanguageList(server);
    for (const int index : {0, 1}) {
        if (name == "LanguagesTest/L-E_" + std::to_string(index)) {
            const std::optional<LanguageTexts> texts = AuthoredTexts(index);
            return texts ? std::optional(ToLanguageFile(*texts)) : std::nullopt;
        }
    }
    return std::nullopt;
}

} // namespace Languages
