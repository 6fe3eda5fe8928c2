#pragma once

#include "content/body/RegionalViews.h"

namespace Content {

/// All names and definitions in one language, by their ids:
///     <L><DatasId><string>N01130010</string>…</DatasId>
///     <DatasTranslation><ArrayOfString><string>Mandible</string>…</ArrayOfString></DatasTranslation></L>
/// What has no name in this language keeps the English one.
std::string MakeTexts(const BodySource& source, const std::vector<RegionalView>& views,
                      std::string SourceItem::* name, std::string RegionalView::* viewName);

/// What two such documents tell, by English names. One that can't be read tells nothing.
std::map<std::string, KnownItem> ReadTexts(const std::string& english, const std::string& latin);

} // namespace Content
