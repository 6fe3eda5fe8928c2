#pragma once

#include "authoring/body/BodySource.h"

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

/// What such documents tell. One that can't be read tells nothing.
std::vector<BodyText> ReadTextDocuments(const std::string& english, const std::string& latin);

/// By English names.
std::map<std::string, KnownItem> KnownItems(const std::vector<BodyText>& texts);

} // namespace Content
