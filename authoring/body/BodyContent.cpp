#include "authoring/body/BodyContent.h"

#include "anatomy/ContentLists.h"
#include "authoring/body/BodyActions.h"
#include "authoring/body/BodyDocuments.h"
#include "authoring/body/BodyPictures.h"
#include "authoring/body/BodyRegions.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/BodyTexts.h"
#include "authoring/body/LooseEnds.h"
#include "authoring/body/MicroscopicModels.h"
#include "authoring/body/QuestionFiles.h"
#include "authoring/body/RegionalViews.h"
#include "authoring/body/Sides.h"
#include "authoring/body/StrayNames.h"
#include "authoring/body/Surfaces.h"
#include "engine/Text.h"
#include "engine/files/Embedded.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <iterator>
#include <set>

using namespace Engine;

namespace Content {

namespace {

constexpr XmlStyle Style{.indent = 1};
// Of the whole work.
constexpr float ShareOfReading = 0.1f, ShareOfPictures = 0.25f;

Result<> CheckSurfaces(const BodySource& source, const Surfaces& surfaces) {
    for (const SourceItem& item : source.Items()) {
        if (!item.mesh.empty() && !surfaces.contains(SurfaceOf(item)))
            return Error(item.id + " has the surface \"" + SurfaceOf(item) +
                         "\", for which there is no material");
    }
    return {};
}

void AddDocuments(const BodySource& source, const PartBounds& bounds, const std::vector<RegionalView>& views,
                  std::vector<BodyAsset>& assets) {
    const auto add = [&](const std::string& address, const std::string& label, std::string bytes) {
        assets.push_back({address, "text", label, std::move(bytes)});
    };
    add("Assets/Items.xml", "", ToXml(MakeItemTable(source), "ItemsData", Style));
    add("Assets/AnatomyDataInfo.xml", "", ToXml(MakeStructure(source, bounds), "AddressablesPrecons", Style));
    for (int layer = 1; layer <= 4; ++layer)
        add("Assets/Musclegroups/Muscle" + std::to_string(layer) + ".txt", "",
            MakeMuscleLayer(source, layer));
    for (const RegionalView& view : views)
        add("Assets/Regionals/" + view.id + ".xml", "xmlregional", ToXml(view.content, "Status", Style));
}

/// The lists are for any body: only one that tells which of their names are others' hears of the rest.
void AddStrayNames(const std::filesystem::path& folder, const BodySource& source,
                   std::vector<std::string>& lacking) {
    const Result<std::string> elsewhere = ReadFile(folder / "elsewhere.txt");
    if (!elsewhere)
        return;
    for (const char* list : {"content/data/RegionalViews.xml", "content/data/BodyActions.xml"}) {
        for (const std::string& name : FindStrayNames(ReadEmbedded(list).value_or(""), source, *elsewhere))
            lacking.push_back(std::string(list) + ", " + name);
    }
}

/// Names and descriptions of diseases stand in the notes themselves.
std::vector<BodyText> TextsOfNotes(const std::string& document) {
    const auto notes = FromXml<ClinicalHolder>(document, "DiseasesData");
    std::vector<BodyText> texts;
    for (std::size_t i = 0; notes && i < notes->DataDiseaseID.size(); ++i) {
        const std::string& id = notes->DataDiseaseID[i];
        texts.push_back({id, notes->DataDiseaseName.at(i), ""});
        texts.push_back({Replaced(id, "N", "D"), notes->DataDiseaseDescription.at(i), ""});
    }
    return texts;
}

/// A name that no part has is refused. `lacking` hears what a table leaves out.
Result<> CheckNames(const std::map<std::string, Names>& tables, const std::vector<BodyText>& texts,
                    std::vector<std::string>& lacking) {
    std::set<std::string> known, wanted;
    for (const BodyText& text : texts) {
        known.insert(OnRight(text.english)); // a pair's name may serve one side alone
        if (!text.latin.empty())
            wanted.insert(text.english);
    }
    for (const auto& [language, names] : tables) {
        for (const auto& [english, name] : names) {
            if (!known.contains(OnRight(english)))
                return Error("names/" + language + ".tsv: the body has no \"" + english + "\"");
        }
        for (const std::string& english : wanted) {
            if (!names.contains(english))
                lacking.push_back(language + " lacks \"" + english + "\"");
        }
    }
    return {};
}

void AddNames(const std::map<std::string, Names>& tables, const std::vector<BodyText>& texts,
              BodyContent& body) {
    for (const auto& [language, names] : tables)
        body.assets.push_back(
            {"Assets/Texts/" + language + ".xml", "text", NamesLabel, ToNameDocument(texts, names)});
}

/// Answers are called as in the body for which the questions were written, where that one was before.
Result<> AddQuestions(std::map<std::string, Names> names, const std::vector<BodyText>& before,
                      const std::vector<BodyText>& texts, const BodySource& source, const BodyShapes& shapes,
                      const std::vector<RegionalView>& views, const QuestionTables& tables,
                      BodyContent& body) {
    for (const std::vector<BodyText>* some : {&texts, &before}) {
        for (const BodyText& text : *some) {
            if (!text.latin.empty())
                names["Latin"].emplace(text.english, text.latin);
        }
    }
    Result<QuestionFiles> files = MakeQuestionFiles(tables, source, shapes, views, names);
    if (!files)
        return Error(files.Why());
    body.questions = std::move(files->documents);
    std::ranges::move(files->lacking, std::back_inserter(body.lacking));
    return {};
}

} // namespace

Result<BodyContent> MakeBodyContent(const std::filesystem::path& folder, const BodySurroundings& surroundings,
                                    const std::function<void(float)>& onProgress) {
    Result<BodySource> source = BodySource::Read(folder);
    if (!source)
        return Error(source.Why());
    if (const Result<> known = CheckSurfaces(*source, surroundings.surfaces); !known)
        return Error(known.Why());
    Result<std::map<std::string, Names>> names = ReadNameTables(folder / "names");
    if (!names)
        return Error("names/" + names.Why());
    const std::vector<BodyText> before = ReadTextDocuments(surroundings.english, surroundings.latin);
    source->Complete(KnownItems(before));
    Progress reading(0, ShareOfReading, source->Items().size(), onProgress);
    Result<BodyShapes> shapes = ReadShapes(*source, reading);
    const Result<BodyRegionList> regions = BodyRegionList::Read();
    const Result<ViewList> described = ViewList::Read();
    const Result<ActionList> actions = ActionList::Read();
    const Result<QuestionTables> questions = QuestionTables::Read();
    if (!shapes || !regions || !described || !actions || !questions)
        return Error(!shapes      ? shapes.Why()
                     : !regions   ? regions.Why()
                     : !described ? described.Why()
                     : !actions   ? actions.Why()
                                  : questions.Why());
    Progress lighting(ShareOfReading, 1 - ShareOfPictures, CountVertices(*shapes), onProgress);
    Light(*shapes, lighting);

    BodyContent body;
    std::vector<BodyText> further = TextsOfNotes(surroundings.notes);
    Result<std::vector<BodyAsset>> microscopic =
        MakeMicroscopicModels(folder, surroundings.surfaces, further);
    if (!microscopic)
        return Error(microscopic.Why());
    body.microscopic = std::move(*microscopic);
    if (body.microscopic.empty()) // those that were there stay
        std::ranges::copy_if(before, std::back_inserter(further),
                             [](const BodyText& text) { return text.id.starts_with("MI"); });
    body.lacking = FindLooseEnds(regions->maps, *source, *shapes);
    AddStrayNames(folder, *source, body.lacking);
    const BodyShapes whole = *shapes;
    CutSubparts(regions->subparts, *source, *shapes);
    Result<std::vector<BodyAsset>> maps = MakeFeatureMaps(regions->maps, *source, whole, *shapes, further);
    if (!maps)
        return Error(maps.Why());
    body.assets = std::move(*maps);
    for (const auto& [part, file] : MakeModelFiles(*source, *shapes))
        body.assets.push_back({ModelAddress(*part), "model", "", file});

    PartBounds bounds;
    for (const auto& [id, mesh] : *shapes)
        bounds[id] = mesh->Extent();
    const std::vector<RegionalView> views = MakeRegionalViews(*described, *source, *shapes);
    AddDocuments(*source, bounds, views, body.assets);
    Progress painting(1 - ShareOfPictures, 1, views.size(), onProgress);
    std::ranges::move(MakeBodyPictures(*source, views, *shapes, surroundings.surfaces, painting),
                      std::back_inserter(body.assets));

    std::ranges::move(MakeActions(*actions, *source, *shapes, surroundings.surfaces),
                      std::back_inserter(body.assets));
    std::ranges::move(TextsOf(*actions), std::back_inserter(further));

    std::vector<BodyText> texts = TextsOf(*source);
    for (const ViewDescription& view :
         described->views) // another body may have it, and takes these names over
        texts.push_back({"R" + view.id, view.name, view.latin});
    std::ranges::move(further, std::back_inserter(texts));
    if (const Result<> known = CheckNames(*names, texts, body.lacking); !known)
        return Error(known.Why());
    for (const auto& [language, document] : surroundings.names)
        (*names)[language].merge(ReadNameDocument(before, document)); // own ones stay
    AddNames(*names, texts, body);
    if (const Result<> asked = AddQuestions(*names, before, texts, *source, *shapes, views, *questions, body);
        !asked)
        return Error(asked.Why());
    body.english = ToTextDocument(texts, &BodyText::english);
    body.latin = ToTextDocument(texts, &BodyText::latin);
    body.assets.push_back({"Assets/Texts/English.xml", "text", "", body.english});
    body.assets.push_back({"Assets/Texts/Latin.xml", "text", "", body.latin});
    return body;
}

} // namespace Content
