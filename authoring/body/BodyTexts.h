#pragma once

#include "authoring/body/BodySource.h"
#include "authoring/body/NameTable.h"

namespace Content {

struct BodyText {
    std::string id, english, latin; // without a Latin text, the English one holds
};

/// Names and definitions of all items.
std::vector<BodyText> TextsOf(const BodySource& source);

/// All of one language, by their ids:
///     <L><DatasId><string>N01130010</string>…</DatasId>
///     <DatasTranslation><ArrayOfString><string>Mandible</string>…</ArrayOfString></DatasTranslation></L>
std::string ToTextDocument(const std::vector<BodyText>& texts, std::string BodyText::* language);

/// The names alone, those that are missing here in Latin.
std::string ToNameDocument(const std::vector<BodyText>& texts, const Names& names);

/// What such documents tell. One that can't be read tells nothing.
std::vector<BodyText> ReadTextDocuments(const std::string& english, const std::string& latin);

/// What such a document tells of these texts.
Names ReadNameDocument(const std::vector<BodyText>& texts, const std::string& document);

/// By English names.
std::map<std::string, KnownItem> KnownItems(const std::vector<BodyText>& texts);

} // namespace Content
