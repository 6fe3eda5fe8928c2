#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"
#include "tests/Paths.h"
#include "tests/modules/WindowTour.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <regex>
#include <set>
#include <tuple>

using namespace Engine;

namespace {

/// Looks for texts that are cut off, in all windows, in languages with long words.
class TextsTest : public WindowTour, public testing::WithParamInterface<std::tuple<int, int>> {
public:
    static constexpr const Device* Devices[] = {&Desktop, &Tablet, &Phone, &UprightTablet, &NarrowPage};
    static constexpr std::pair<const char*, int> Languages[] = {
        {"English", 0}, {"French", 2}, {"German", 6}, {"Russian", 11}, {"Greek", 14}};

protected:
    TextsTest() : WindowTour(*Devices[std::get<0>(GetParam())]) {}

    void Prepare() override {
        const auto controller = Languages::LanguagesController::Instance();
        ASSERT_TRUE(controller->AddTexts(Languages[std::get<1>(GetParam())].second, Document()));
        controller->SetPrimaryLanguage(*Languages::LanguagesController::Languages()[std::size_t(
                                           Languages[std::get<1>(GetParam())].second)],
                                       true);
        RunFor(1);
    }
    void Look(const std::string& where) override {
        if (where == "search")
            return; // long names of parts end in "…" there
        for (const Transform* root : Scene().Roots()) {
            for (const Handle<Label>& label : root->Object().FindAllInChildren<Label>()) {
                if (!label->Text().empty() && SightOf(label->Object()) && IsCut(*label) &&
                    _known.insert(label->Text()).second)
                    ADD_FAILURE() << where << ": \"" << label->Text() << "\" is cut";
            }
        }
    }

private:
    /// All texts of the language's file, as the service gives them out.
    static std::string Document() {
        const auto [name, number] = Languages[std::get<1>(GetParam())];
        const std::string file = (number < 10 ? "0" : "") + std::to_string(number) + "-" + name + ".xml";
        const auto written = ReadFile(TestData() / "../../content/languages" / file);
        const std::regex entry("<Text id=\"([^\"]*)\">([^<]*)</Text>");
        std::string ids, texts;
        for (std::sregex_iterator at(written->begin(), written->end(), entry), end; at != end; ++at) {
            ids += "<string>" + at->str(1) + "</string>";
            texts += "<string>" + at->str(2) + "</string>";
        }
        return "<L><DatasId>" + ids + "</DatasId><DatasTranslation><ArrayOfString>" + texts +
               "</ArrayOfString></DatasTranslation></L>";
    }
    static bool IsCut(const Label& label) {
        const Vector2 text = label.Layout().size;
        Vector2 room = label.Area().Size();
        for (Transform* at = label.Transform().Parent(); at; at = at->Parent()) {
            if (at->Object().Get<ScrollView>())
                break;
            if (at->Object().Get<RectMask>())
                room = glm::min(room, AsRect(at)->Size());
        }
        const bool isSentence = label.Text().ends_with('.') || label.Text().ends_with('?');
        if (isSentence && label.Layout().lines == 1)
            return false; // may end in "…" in a list
        return text.x > room.x + 1 || (label.Layout().lines > 1 && text.y > room.y + 4);
    }

    std::set<std::string> _known;
};

std::string NameOf(const testing::TestParamInfo<std::tuple<int, int>>& which) {
    return std::string(TextsTest::Devices[std::get<0>(which.param)]->name) +
           TextsTest::Languages[std::get<1>(which.param)].first;
}

INSTANTIATE_TEST_SUITE_P(All, TextsTest, testing::Combine(testing::Range(0, 3), testing::Range(0, 5)),
                         NameOf);

using UprightTextsTest = TextsTest;
INSTANTIATE_TEST_SUITE_P(All, UprightTextsTest, testing::Combine(testing::Range(3, 5), testing::Values(0, 2)),
                         NameOf);

} // namespace

TEST_P(TextsTest, Lobby) { SeeLobby(); }
TEST_P(TextsTest, Anatomy) { SeeAnatomy(); }
TEST_P(TextsTest, Dicom) { SeeDicom(); }
TEST_P(TextsTest, Ultrasound) { SeeUltrasound(); }
TEST_P(TextsTest, Quiz) { SeeQuiz(); }

TEST_P(UprightTextsTest, Lobby) { SeeLobby(); }
