/*
 * Runs the window tour on seven devices and reports labels whose text outgrows its room. Prepare
 * loads the authored texts of the languages and a marked copy of the first one, in which each text
 * is wrapped in unseen characters that spell its number. Look then gathers the labels on the
 * screen, and In turns the marks in their texts into the words of each language, so that IsCut can
 * measure them there. Prepare has to run before any Look, because _ids, which it fills, links a
 * number to its text.
 */
#include "core/content/LanguageSources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"
#include "tests/modules/WindowTour.h"
#include "ui/languages/LanguagesController.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace Engine;
using Languages::LanguagesController;

namespace {

/// Looks for texts that are cut off, in all windows and languages. The windows open once, in a language whose
/// texts carry unseen marks. By these each text on the screen, also one that is put together, is then shown
/// in all others.
class TextsTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    // The order counts, as the suites below pick devices by index: 0 to 5 run all tests, 6 only
    // those for the narrow page.
    static constexpr const Device* Devices[] = {&Desktop,       &Tablet,  &UprightTablet, &Phone,
                                                &SidewaysPhone, &Headset, &NarrowPage};

protected:
    TextsTest() : WindowTour(*Devices[GetParam()]) {}

    void Prepare() override {
        const auto& languages = LanguagesController::Languages();
        for (std::size_t i = 0; i < languages.size(); ++i)
            Load(*languages[i], *Languages::AuthoredTexts(int(i)));
        Languages::LanguageTexts marked = *Languages::AuthoredTexts(0);
        // The number is the size of _ids before the id is added, so it is also the index at which
        // In finds that id. Text number 12 becomes Begin, the unseen digits 1 and 2, the text
        // itself and End.
        for (auto& [id, text] : marked.texts) {
            text = std::string(Begin) + Number(_ids.size()) + text + std::string(End);
            _ids.push_back(id);
        }
        Load(_marked, marked);
        LanguagesController::Instance()->SetPrimaryLanguage(_marked, true);
        RunFor(1);
    }
    void Look(const std::string& where) override {
        if (where == "search")
            return; // long names of parts end in "…" there
        // The marked texts are kept beside their labels, since Show overwrites them and every
        // language has to start from the marks.
        std::vector<std::pair<Handle<Label>, std::string>> shown;
        for (const Handle<Label>& label : Labels())
            shown.push_back({label, label->Text()});
        for (const auto& language : LanguagesController::Languages()) {
            LanguagesController::Instance()->SetPrimaryLanguage(*language, true);
            for (const auto& [label, text] : shown)
                Show(label, In(*language, text));
            RunFor(0.05f);
            // Gathered anew, so that the check covers what is on the screen in this language. A
            // text is reported once per test, however many windows or languages show it.
            for (const Handle<Label>& label : Labels()) {
                if (IsCut(*label) && _known.insert(label->Text()).second)
                    ADD_FAILURE() << where << ", " << language->LanguageName() << ": \"" << label->Text()
                                  << "\" is cut " << Path(label->Object());
            }
        }
        // The tour goes on from here, and the next windows need the marks again.
        LanguagesController::Instance()->SetPrimaryLanguage(_marked, true);
        for (const auto& [label, text] : shown)
            Show(label, text);
        RunFor(0.05f);
    }

private:
    // No font has them, and none is asked for them.
    static constexpr std::string_view Begin = "\U000E0001", Zero = "\U000E0030", End = "\U000E007F";

    static std::string Number(std::size_t number) {
        std::string text;
        // The unseen digits follow each other in Unicode and differ only in the last of their four
        // UTF-8 bytes. Adding the digit to that byte of Zero is therefore enough: 7 turns B0 into
        // B7.
        for (const char digit : std::to_string(number)) {
            text += Zero;
            text.back() = char(text.back() + digit - '0');
        }
        return text;
    }
    void Load(Languages::Language& language, const Languages::LanguageTexts& texts) {
        // ASSERT_TRUE returns from the function it stands in, so this one must stay void.
        ASSERT_TRUE(
            WriteFile(Folder() / ("L-E_" + language.LanguageIndex() + ".xml"), ToLanguageFile(texts)));
        ASSERT_TRUE(language.LoadStoredFile());
    }
    /// What a marked text says in this language.
    std::string In(Languages::Language& language, std::string_view text) const {
        std::string shown;
        // Each round takes one marked piece. What stands before it goes over unchanged, so "Room
        // ", a marked text and ": 3" keep their frame and only the middle is translated.
        for (std::size_t begin; (begin = text.find(Begin)) != text.npos;) {
            shown += text.substr(0, begin);
            text.remove_prefix(begin + Begin.size());
            std::size_t number = 0;
            // The first three bytes are shared by the unseen digits, while End differs in its
            // third. The loop thus stops at End even if the marked text is empty.
            for (; text.starts_with(Zero.substr(0, 3)); text.remove_prefix(Zero.size()))
                number = number * 10 + std::size_t(text[3] - Zero[3]);
            shown += LanguagesController::Instance()->ReturnTranslationofId(_ids.at(number), language);
            const std::size_t end = text.find(End); // none where only its beginning is shown
            text = end == text.npos ? std::string_view() : text.substr(end + End.size());
        }
        return shown + std::string(text);
    }
    static void Show(const Handle<Label>& label, const std::string& text) {
        // A label may be gone by now, as frames have run since it was gathered.
        if (!label)
            return;
        label->SetText(text);
        if (const auto scrolling = label->Object().Get<ScrollingText_Legacy>()) {
            scrolling->AdjustMaskRect();
            scrolling->ConfigureTextRectTransform();
        }
    }
    /// Those on the screen.
    std::vector<Handle<Label>> Labels() {
        std::vector<Handle<Label>> labels;
        for (const Transform* root : Scene().Roots()) {
            for (const Handle<Label>& label : root->Object().FindAllInChildren<Label>()) {
                if (!label->Text().empty() && SightOf(label->Object()))
                    labels.push_back(label);
            }
        }
        return labels;
    }
    // Compares the size of the laid out text with the label's own area, narrowed by each mask
    // above it. In a label 200 wide under a mask 150 wide, a text of 150.8 passes and one of 152
    // is cut. Height counts only from two lines on.
    static bool IsCut(const Label& label) {
        const Vector2 text = label.Layout().size;
        Vector2 room = label.Area().Size();
        for (Transform* at = label.Transform().Parent(); at; at = at->Parent()) {
            // Within a scroll view the rest can be scrolled to, so neither its own mask nor those
            // further up narrow the room.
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

    Languages::Language _marked{99, "Marked*1*http://host*0"};
    std::vector<std::string> _ids; // by the number that marks them
    std::set<std::string> _known;
};

std::string NameOf(const testing::TestParamInfo<int>& which) { return TextsTest::Devices[which.param]->name; }

INSTANTIATE_TEST_SUITE_P(All, TextsTest, testing::Range(0, 6), NameOf);

using NarrowTextsTest = TextsTest;
// The alias gives the same fixture a second suite name, so the narrow page runs just the two tests
// written for that name.
INSTANTIATE_TEST_SUITE_P(All, NarrowTextsTest, testing::Values(6), NameOf);

} // namespace

TEST_P(TextsTest, SignIn) { SeeSignIn(); }
TEST_P(TextsTest, Lobby) { SeeLobby(); }
TEST_P(TextsTest, Anatomy) { SeeAnatomy(); }
TEST_P(TextsTest, Rooms) { SeeRooms(); }
TEST_P(TextsTest, Dicom) { SeeDicom(); }
TEST_P(TextsTest, Ultrasound) { SeeUltrasound(); }
TEST_P(TextsTest, Quiz) { SeeQuiz(); }

TEST_P(NarrowTextsTest, SignIn) { SeeSignIn(); }
TEST_P(NarrowTextsTest, Lobby) { SeeLobby(); }
