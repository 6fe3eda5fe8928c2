#include "content/body/BodyTexts.h"

#include "engine/Xml.h"

namespace Content {

namespace {

struct TextDocument {
    std::vector<std::string> DatasId;
    std::vector<std::vector<std::string>> DatasTranslation;
    RECORD(TextDocument, DatasId, DatasTranslation)
};

} // namespace

std::string MakeTexts(const BodySource& source, const std::vector<RegionalView>& views,
                      std::string SourceItem::* name, std::string RegionalView::* viewName) {
    TextDocument document;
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

} // namespace Content
