/*
 * Checks what a search text finds, when the search repeats itself and how the finds are brought
 * into view. The fixture fills a table of named parts and groups, gives their names to the
 * language controller and starts the search on them. Results come as items keyed by id and are
 * sorted with CompareTo before they are compared. Mode, sex and language all influence a result,
 * so the tests change them between searches.
 */
#include "anatomy/SearchManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "tests/anatomy/BodyTest.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <optional>

using namespace Brantor::Anatomy;
using namespace Engine;

class SearchManagerTest : public BodyTest {
protected:
    // The rows form a tree through their lists of children: 01000000 holds 01100000, which holds
    // 01130000, which holds the jaw parts. Some lists are untidy on purpose, with a space, an
    // empty entry or the unknown id 99999999. The names must be in place before the search is
    // initialized.
    SearchManagerTest() {
        AddBody();
        AddRow("13530020", "Ovary", "", "Female");
        AddRow("13530010", "Testis", "", "Male");
        AddRow("13000000", "Genital system", "13530010,13530020");
        AddRow("01000000", "Skeletal system", "01100000, 01200000,01000000"); // leads back, too
        AddRow("01100000", "Head", "01130000");
        AddRow("01130000", "Jaws", "01130010,01130020");
        AddRow("01130010", "Mandible");
        AddRow("01130011", "Chin of the mandible");
        AddRow("01130020", "Δεξιά κνήμης");
        AddRow("01200000", "Trunk", ",01210010,99999999");
        AddRow("01210010", "Sternum");
        Open();
        Ids ids;
        // The table has bare numbers, while the language texts use part ids such as N13530020.
        for (const std::string& id : table.DataID)
            ids.push_back(PartIdOf(id));
        language.emplace(0, "English*1*address*0");
        languages->_SelectedLanguage = languages->_DefaultLanguage = *language;
        AddNames(ids, table.DataName);
        Run(Search().InitializeFeature());
        module.emplace(holder->Object(), ModelModes::Model);
    }
    void AddRow(const std::string& id, const std::string& name, const std::string& children = {},
                const std::string& sex = "Both") {
        table.DataID.push_back(id);
        table.DataName.push_back(name);
        table.DataChild.push_back(children);
        table.DataPartOfMaleOrFemale.push_back(sex);
        // A row is one index across all columns, so the columns that don't matter here must grow
        // as well.
        for (auto* column : {&table.DataInfo, &table.DataLatin, &table.DataMaxFileName, &table.DataDisease,
                             &table.DataChildOrder})
            column->emplace_back();
    }
    void AddNames(const Ids& ids, const Ids& names) {
        const auto list = [](const Ids& texts) {
            std::string all;
            for (const std::string& text : texts)
                all += "<string>" + text + "</string>";
            return all;
        };
        // Ids and names are matched by their position in the two lists, so both must have the same
        // length and order.
        EXPECT_TRUE(languages->AddTexts(0, "<L><DatasId>" + list(ids) +
                                               "</DatasId><DatasTranslation><ArrayOfString>" + list(names) +
                                               "</ArrayOfString></DatasTranslation></L>"));
    }
    SearchManager& Search() { return *SearchManager::Instance(); }
    Ids Found(const std::string& text) { return InOrder(Search().Search(text)); }
    static Ids InOrder(const SearchManager::Items& found) {
        std::vector<SearchItem> items;
        for (const auto& [id, item] : found)
            items.push_back(item);
        std::ranges::sort(items, [](const SearchItem& a, const SearchItem& b) { return a.CompareTo(b) < 0; });
        Ids ids;
        for (const SearchItem& item : items)
            ids.push_back(item.Id);
        return ids;
    }

    Handle<Languages::LanguagesController> languages = Languages::LanguagesController::Instance();
    std::optional<Languages::Language> language;
    std::optional<AnatomyModule> module;
};

TEST_F(SearchManagerTest, OffersWhatTheOptionsAskFor) {
    // The three groups above the mandible, from the outermost inwards. They are found along with
    // it unless only parts are wanted.
    const Ids jaws{"01000000", "01100000", "01130000"};
    const auto with = [](Ids ids, const Ids& more) {
        ids.insert(ids.end(), more.begin(), more.end());
        return ids;
    };
    // "aws" hits the group Jaws and no part, so onlyParts alone gives nothing; with isDeep, the
    // two parts below the group are found instead. "skeletal" reaches all three parts below it,
    // although 01000000 names itself as a child. The Greek rows must match regardless of case,
    // accents and the form of the last sigma. "ovary" finds nothing while the model isn't female.
    const struct {
        const char* text;
        bool onlyParts, isDeep;
        Ids ids;
    } cases[] = {
        {"MANDIB", false, false, with(jaws, {"01130010"})}, // without the chin, which is a piece of it
        {"mandib", true, false, {"01130010"}},
        {"aws", false, false, jaws},
        {"aws", true, false, {}},
        {"aws", false, true, with(jaws, {"01130010", "01130020"})},
        {"aws", true, true, {"01130010", "01130020"}},
        {"skeletal", true, true, {"01130010", "01130020", "01210010"}},
        {"ΚΝΉΜΗΣ", true, false, {"01130020"}},
        {"ΚΝΗΜΗ", true, false, {"01130020"}},
        {"κνημησ", true, false, {"01130020"}},
        {"ovary", false, false, {}},
        {"testis", false, false, {"13000000", "13530010"}},
        {"nothing", false, true, {}},
    };
    for (const auto& [text, onlyParts, isDeep, ids] : cases) {
        Search()._OnlyParts = onlyParts;
        Search()._DeepSearch = isDeep;
        EXPECT_EQ(Found(text), ids) << text << onlyParts << isDeep;
    }
    // The same text that found the mandible must find nothing in Diagram mode.
    module->ChangeModelMode(ModelModes::Diagram);
    EXPECT_EQ(Found("mandib"), Ids());
}

// Other scripts need three letters, and it is letters that count, not bytes: "ух" takes four bytes
// in UTF-8 and is still too short.
TEST(SearchManager, ASingleChineseSignIsAWord) {
    for (const char* text : {"心", "rib", "ухо"})
        EXPECT_TRUE(SearchManager::IsLongEnough(text)) << text;
    for (const char* text : {"", "ri", "ух", "หู"})
        EXPECT_FALSE(SearchManager::IsLongEnough(text)) << text;
}

TEST_F(SearchManagerTest, SearchesAgainInAnotherLanguageAndForTheOtherSex) {
    std::vector<Ids> lists;
    // Clearing empties the record, so a comparison with exactly one list also shows that the old
    // buttons were cleared before the new ones were made.
    Search()._ClearSearchButtonList = [&] { lists.clear(); };
    Search()._CreateSearchButtonList = [&](const SearchManager::Items& found) {
        lists.push_back(InOrder(found));
    };
    Search()._OnlyParts = true;
    EXPECT_EQ(Found("ovary"), Ids());
    // Nobody calls the search here: the change of gender itself must repeat the last text,
    // "ovary".
    SystemsManager::Instance()->ChangeModelGender(Gender::FEMALE);
    EXPECT_EQ(lists, std::vector<Ids>{{"13530020"}});

    EXPECT_EQ(Found("eierstock"), Ids());
    AddNames({"N13530020"}, {"Eierstock"});
    languages->ShowAddedTexts();
    // Repeats "eierstock", which had no match until its name was added and shown.
    Search().RefreshSearch();
    EXPECT_EQ(lists, std::vector<Ids>{{"13530020"}});

    Search().ClearSearchString();
    // The lists of the earlier searches have to go, so that one made by the refresh without a
    // search text would be noticed.
    lists.clear();
    Search().RefreshSearch();
    EXPECT_TRUE(lists.empty());
}

TEST_F(SearchManagerTest, WhatWasFoundIsSeen) {
    // Three things stand in the way of seeing the finds: one part is there but hidden, the other
    // was hidden before it was spawned, and their system is switched off.
    Show({"N01130010"});
    Part("N01130010").HidePart();
    Part("N01210010").HidePart(); // before it comes
    Data().SetSystemActive("S01", false);
    Ids come;
    bool isComplete = false;
    Search().DisplayParts(
        {"N01130010", "N01210010"}, [&] { isComplete = true; },
        [&](SceneObject&, const PartInfo& info, int) { come.push_back(info._Id); });
    RunFor(0.5f);
    EXPECT_TRUE(isComplete);
    // Just the part that had to be spawned is reported; N01130010 was there already and is merely
    // shown again.
    EXPECT_EQ(come, Ids{"N01210010"});
    for (const char* id : {"N01130010", "N01210010"})
        EXPECT_TRUE(Part(id)._PartObject->IsActive()) << id;

    module->ChangeModelMode(ModelModes::None);
    isComplete = false;
    Search().DisplayParts({"N01130020"}, [&] { isComplete = true; });
    // Without a model mode nothing is spawned, and the completion comes before DisplayParts
    // returns, as no frame has run.
    EXPECT_TRUE(isComplete);
    EXPECT_EQ(Spawned(), Ids());
}
