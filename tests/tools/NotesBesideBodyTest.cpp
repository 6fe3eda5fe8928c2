#include "anatomy/RegionalManager.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/ScreenNoteManager.h"
#include "tools/notes/ScreenNote.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Devices;
using namespace Engine;

namespace {

constexpr Device HalfScreen{"HalfScreen", Brantor::ProductType::windows, {960, 1040}, 96};
using Areas = std::vector<Rect>;

class NotesBesideBodyTest : public BodyInterfaceTest {
protected:
    void OpenOn(const Device& device, const char* view, int count) {
        OpenLobbyOn(device);
        shown = *view ? std::vector<std::string>{view} : std::vector<std::string>();
        EnterBody();
        notes = ScreenNoteManager::Instance();
        if (*view) {
            Switch("Regional", true);
            RegionalManager::Instance()->RegionalsListener(view, false);
            RunFor(2);
        }
        for (int i = 0; i < count; ++i) {
            notes->CreateNewNote();
            RunFor(0.3f);
        }
        runtime->Pointing().Focus(nullptr);
        RunFor(2);
    }
    Areas Places() const {
        Areas areas;
        for (const Handle<ScreenNote>& note : notes->_ScreenNotes())
            areas.push_back(AreaOnScreen(note->Object()));
        return areas;
    }
    /// The share of the model that only notes cover.
    float Covered() {
        const float free = ModelInSight::Measure(shown)->free;
        notes->SetActiveNodes(false);
        const float without = ModelInSight::Measure(shown)->free;
        notes->SetActiveNodes(true);
        return without - free;
    }

    Handle<ScreenNoteManager> notes;
    std::vector<std::string> shown;
};

} // namespace

TEST_F(NotesBesideBodyTest, NotesLeaveFreeWhatOneSelectsAndStayWhereTheyDo) {
    constexpr float Little = 0.02f;
    const struct {
        const char* view; // none: the whole body
        std::vector<const char*> parts;
    } views[] = {{"", {"N01330010", "N01620020", "N01720290", "N01110030"}},
                 {"01SkullFront", {"N01110030", "N01110010", "N01110130"}},
                 {"02Knee", {"N01720210"}}};
    for (const Device& device : {Desktop, HalfScreen, Tablet}) {
        for (const auto& [view, parts] : views) {
            for (const int count : {1, 2, 3}) {
                OpenOn(device, view, count);
                for (const bool hasTools : {false, true}) {
                    const std::string where = std::to_string(count) + " beside " + view + " on a " +
                                              device.name + (hasTools ? " with tools" : "");
                    Switch("Tools", hasTools);
                    SelectionController::Select(parts.front());
                    RunFor(2);
                    const Areas places = Places();
                    for (const char* part : parts) {
                        SelectionController::Select(part);
                        RunFor(1);
                        EXPECT_LT(Covered(), Little) << part << ", " << where;
                        EXPECT_EQ(Places(), places) << part << ", " << where;
                    }
                }
            }
        }
    }
}

TEST_F(NotesBesideBodyTest, WhereTheUserHasPutANoteItStays) {
    OpenOn(Desktop, "", 1);
    notes->_ScreenNotes()[0]->Transform().SetPosition(Vector3(Desktop.size / 2.0f, 0));
    RunFor(1);
    const Areas places = Places();
    ASSERT_GT(Covered(), 0.01f);
    for (const char* part : {"N01330010", "N01720290"}) {
        SelectionController::Select(part);
        RunFor(1);
        EXPECT_EQ(Places(), places) << part;
    }
}

TEST_F(NotesBesideBodyTest, ASceneShowsNotesWhereTheyWereSeen) {
    OpenOn(Desktop, "", 1);
    Switch("Regional", true);
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    RunFor(2);
    SelectionController::Select("N01110030");
    RunFor(2);
    const Areas places = Places();
    notes->CreateNotesFromScene(notes->GetAllNotesData(), {});
    RunFor(2);
    EXPECT_EQ(Places(), places);
}
