/*
 * Checks the window of regional views on a desktop, a phone and a headset: choosing and merging
 * views, favourites, thumbnails, resets and what is exchanged with a room. Expected parts are read
 * from the XML of the views themselves and compared with the spawned parts, so few ids are written
 * down here. Choosing a view takes time to show, which is why the helper that clicks a thumbnail
 * also lets a second pass. The derived fixtures replace the way the window is opened and keep the
 * helpers.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/RegionalView.h"
#include "anatomy_ui/views/RegionalPanel.h"
#include "anatomy_ui/views/RegionalUIManager.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/SelectablePart.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Names = std::vector<std::string>;
using Ids = std::set<std::string>;

/// The window of the regional views, open.
class RegionalWindowTest : public BodyInterfaceTest {
protected:
    using BodyInterfaceTest::BodyInterfaceTest;

    void SetUp() override { OpenWindow(); }
    void OpenWindow(Brantor::AppOptions options = {.service = "none"}) {
        OpenBody(std::move(options));
        SwitchTo("Regional");
    }
    // Closes the module and goes through the lobby, which shows what outlives the module, such as
    // favourites, and what does not, such as merging.
    void LeaveAndOpenAgain() {
        Brantor::ModuleSwitch::Current().Close(Brantor::AppModule::Anatomy);
        WaitForLobby();
        EnterBody();
        SwitchTo("Regional");
    }

    static RegionalPanel& Window() {
        return *CanvasUIReferencesHolder::s_Instance()->_RegionalPanel->Object().Get<RegionalPanel>();
    }
    /// "I0020" is that of the favourites, "I0070" merges.
    Toggle& Row(const std::string& icon) {
        return *Window()._RegionalSystemToggleHolder->Transform().Find(icon)->Object().Get<Toggle>();
    }
    Names Thumbnails() {
        Names names;
        for (const Transform* item : Window()._RegionalButtonHolder->Children())
            names.push_back(item->Object().Name());
        return names;
    }
    ItemButtonInfo& Thumbnail(const std::string& view) {
        return *Window()._RegionalButtonHolder->Find(view)->Object().Get<ItemButtonInfo>();
    }
    MenuToggleInfo& Star(const std::string& view) {
        return *Thumbnail(view)._ButtonsLayout->Object().FindInChildren<MenuToggleInfo>();
    }
    // The wait is part of choosing, since the tests compare parts and camera right after it.
    void Choose(const std::string& view) {
        Thumbnail(view)._Button->Click();
        RunFor(1);
    }
    // Reads the expected ids out of the XML of the view. A name that no view has gives an empty
    // set.
    static Ids PartsOf(const std::string& view) {
        Ids ids;
        for (const TextAsset& file : RegionalManager::Instance()->_regionalXmlFiles) {
            if (file.name != view)
                continue;
            const Result<RegionalView> read = RegionalView::Read(file.text);
            for (const RegionalView::Part& part : read->parts)
                ids.insert(part.id);
        }
        return ids;
    }
    // Counts a part as soon as it is spawned, even if it is hidden or faded.
    static Ids Shown() {
        Ids ids;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            ids.insert(id);
        return ids;
    }
    // The first set is taken by value and stays unchanged for the caller. A part that belongs to
    // both views counts once.
    static Ids Both(Ids some, const Ids& others) {
        some.insert(others.begin(), others.end());
        return some;
    }
};

TEST_F(RegionalWindowTest, AViewReplacesWhatIsShownOrJoinsIt) {
    const Names views = Thumbnails();
    // The indexes 0 to 2 are used below.
    ASSERT_GE(views.size(), 3u);
    Choose(views[0]);
    EXPECT_EQ(Shown(), PartsOf(views[0]));
    EXPECT_TRUE(Thumbnail(views[0])._HoverBorder->Object().IsActive());
    // A view that joins the others must leave the camera where the first view has put it.
    const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition();

    Row("I0070").SetIsOn(true);
    Choose(views[1]);
    EXPECT_EQ(Shown(), Both(PartsOf(views[0]), PartsOf(views[1])));
    EXPECT_EQ(CameraController::s_Instance()->GetCurrentCameraPosition(), camera);
    EXPECT_FALSE(Thumbnail(views[0])._HoverBorder->Object().IsActive());

    LeaveAndOpenAgain();
    // Merging ends with the module, so the view chosen next replaces what is shown.
    EXPECT_FALSE(Row("I0070").IsOn());
    EXPECT_EQ(Thumbnails(), views);
    Choose(views[2]);
    EXPECT_EQ(Shown(), PartsOf(views[2]));

    // Merging and another system are left switched on while the reset comes from a different
    // window. Both must be back at their beginning on return.
    Row("I0070").SetIsOn(true);
    Row("IS03").SetIsOn(true);
    SwitchTo("Systems");
    ClickReset();
    RunFor(2);
    SwitchTo("Regional");
    EXPECT_FALSE(Row("I0070").IsOn());
    EXPECT_EQ(Thumbnails(), views);
}

TEST_F(RegionalWindowTest, WhateverResetsTheModelListsTheFirstSystemAgain) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Names views = Thumbnails();
    WorkSpaceSceneManager& scenes = *WorkSpaceSceneManager::Instance();
    // Saved before the loop, because the third kind of reset loads this scene.
    scenes.SaveAsScene("Lesson", WorkSpaceSceneManager::SaveAs::New);
    RunFor(2);
    // Three sources of the same reset: a click by the user, action 1100 from the room and the
    // loading of a scene.
    const std::pair<const char*, Action<>> resets[] = {
        {"the user", [] { ClickReset(); }},
        {"the host", [&] { room.OnReceived(1100, {{"Reset", true}}); }},
        {"a scene", [&] { EXPECT_TRUE(scenes.LoadScene("Lesson")); }}};
    for (const auto& [who, reset] : resets) {
        // IS01 is the row that a reset returns to, so that round covers a reset which has no other
        // row to leave. I0020 covers the favourites, which belong to no single system.
        for (const char* chosen : {"IS01", "IS03", "I0020"}) {
            SwitchTo("Regional");
            Row(chosen).SetIsOn(true);
            reset();
            RunFor(2);
            SwitchTo("Regional");
            EXPECT_EQ(Thumbnails(), views) << who << chosen;
            // Compares addresses: the active toggle of the group has to be the very one of the
            // first system.
            EXPECT_EQ(Window()._RegionalSystemToggleHolder->Active(), &Row("IS01")) << who << chosen;
        }
    }
}

TEST_F(RegionalWindowTest, FavoritesOfAllSystemsStayInTheirOrder) {
    Row("I0020").SetIsOn(true);
    Frame();
    // The message stands in for the thumbnails while nothing is marked, and has to go once there
    // are favourites.
    EXPECT_TRUE(Window()._Message->Object().IsActive());
    Names marked;
    // IS03 comes first on purpose. The favourites must be listed in the order of marking and not
    // in that of the systems.
    for (const char* system : {"IS03", "IS01"}) {
        Row(system).SetIsOn(true);
        marked.push_back(Thumbnails().back());
        Star(marked.back())._Toggle->SetIsOn(true);
    }
    // The marks are looked at after the module was closed, so they must have been stored.
    LeaveAndOpenAgain();
    Row("I0020").SetIsOn(true);
    EXPECT_EQ(Thumbnails(), marked);
    for (const std::string& view : marked)
        EXPECT_TRUE(Star(view)._Toggle->IsOn()) << view;
    EXPECT_FALSE(Window()._Message->Object().IsActive());
    Star(marked[0])._Toggle->SetIsOn(false);
    EXPECT_EQ(RegionalManager::Instance()->_ReadFavorites(), Names{marked[1]});
}

TEST_F(RegionalWindowTest, PicturesComeWhenTheyAreSeenAndGoWithTheirButtons) {
    // Weak pointers notice when a picture is released without keeping it alive themselves.
    std::vector<std::weak_ptr<const Sprite>> pictures;
    const auto countHeld = [&] {
        return std::ranges::count_if(pictures, [](const auto& picture) { return !picture.expired(); });
    };
    // Even turns list IS03, odd ones IS01. Turns 0, 3, 6 and 9 don't wait, so the list changes
    // again before its pictures have had time to come. The last turn leaves IS01 listed.
    for (int turn = 0; turn < 10; ++turn) {
        Row(turn % 2 ? "IS01" : "IS03").SetIsOn(true);
        if (turn % 3)
            RunFor(0.1f);
        for (const std::string& view : Thumbnails()) {
            // The strong reference ends with the if statement. Held longer, it would falsify the
            // count.
            if (const SpriteRef picture = Thumbnail(view)._Foreground->Sprite())
                pictures.push_back(picture);
        }
    }
    RunFor(0.5f);
    std::set<const Sprite*> shown;
    for (const std::string& view : Thumbnails()) {
        const ItemButtonInfo& button = Thumbnail(view);
        // A foreground without a picture must be switched off, and one with a picture switched on.
        EXPECT_EQ(button._Foreground->Object().IsActive(), bool(button._Foreground->Sprite()));
        if (const SpriteRef picture = button._Foreground->Sprite())
            shown.insert(picture.get());
    }
    EXPECT_GE(shown.size(), 4u);
    // std::unique joins neighbours only. Expired entries all lock to null, so a run of them
    // becomes one.
    pictures.erase(std::unique(pictures.begin(), pictures.end(),
                               [](const auto& a, const auto& b) { return a.lock() == b.lock(); }),
                   pictures.end());
    // No more pictures may be alive than the thumbnails now show; those of the earlier turns must
    // be gone.
    EXPECT_LE(countHeld(), std::ptrdiff_t(shown.size()));
    // Nothing is marked as a favourite here, so no thumbnail is left to hold a picture. The set of
    // shown ones has raw pointers and keeps nothing alive.
    Row("I0020").SetIsOn(true);
    RunFor(0.1f);
    EXPECT_EQ(countHeld(), 0);
}

TEST_F(RegionalWindowTest, OthersInTheRoomSeeTheSame) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Names views = Thumbnails();
    // Empties the record of what was sent and returns the keys from 100 to 199, so each call tells
    // what has come since the one before.
    const auto keys = [&] {
        std::vector<int> sent;
        for (const auto& [key, values] : std::exchange(room.sent, {})) {
            if (key >= 100 && key < 200)
                sent.push_back(key);
        }
        return sent;
    };
    Choose(views[0]);
    // Has to be read before keys() is called, which takes the record away.
    EXPECT_EQ(*room.sent.front().second.at("XmlName").As<std::string>(), views[0]);
    EXPECT_EQ(*room.sent.front().second.at("CategoryID").As<std::string>(), "S01");
    EXPECT_EQ(keys(), std::vector{100});
    Row("I0070").SetIsOn(true);
    // The first merged view has key 101 and the key grows by one with each click: indexes 0 to 98
    // are 101 to 199. Then it starts over, so index 99 is 100 and index 100 is 101.
    for (int click = 0; click < 101; ++click)
        Thumbnail(views[0])._Button->Click();
    const std::vector<int> merged = keys();
    EXPECT_EQ(merged.front(), 101);
    EXPECT_EQ((std::vector{merged[98], merged[99], merged[100]}), (std::vector{199, 100, 101}));
    RunFor(1);
    Row("I0070").SetIsOn(false);

    const auto receive = [&](int key, const std::string& view, bool isMerged) {
        room.OnReceived(key, {{"XmlName", view}, {"CategoryID", "S01"}, {"Merged", isMerged}});
        RunFor(1);
    };
    // The Merged flag of the sender decides for this view. It must not switch merging on for the
    // receiver.
    receive(101, views[1], true); // by somebody who merges, which is off here
    EXPECT_EQ(Shown(), Both(PartsOf(views[0]), PartsOf(views[1])));
    EXPECT_FALSE(RegionalManager::Instance()->IsMergeOn());
    // An unknown view must leave the parts as they are instead of clearing them.
    receive(100, "unknown", false);
    EXPECT_EQ(Shown(), Both(PartsOf(views[0]), PartsOf(views[1])));
    receive(100, views[2], false);
    EXPECT_EQ(Shown(), PartsOf(views[2]));
    // Action 800, unlike a merged view, does change the setting here, and the toggle has to
    // follow.
    room.OnReceived(800, {{"RegionalMerge", true}});
    EXPECT_TRUE(RegionalManager::Instance()->IsMergeOn());
    EXPECT_TRUE(Row("I0070").IsOn());
}

TEST_F(RegionalWindowTest, TheWindowOfAPartStandsAsideAndItsToolsEndWithANewView) {
    const Names views = Thumbnails();
    Choose(views[0]);
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    SelectionController::Select(*Shown().begin());
    RunFor(1);
    const SceneObject& part = CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel->Object();
    // Compares the left edge of the part's window with the right edge of the regional panel: they
    // must not overlap.
    EXPECT_GT(AreaOnScreen(part).x, AreaOnScreen(Window()._RegionalPanel->Object()).Right());

    PartToolsManager::s_Instance()->Isolate(true);
    RunFor(2);
    Choose(views[1]);
    // The camera belongs to the view: coming back to views[1] after another view has to give the
    // same place.
    const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition();
    Choose(views[0]);
    Choose(views[1]);
    EXPECT_EQ(CameraController::s_Instance()->GetCurrentCameraPosition(), camera);
    // The parts that isolating had hidden must be active again, because a new view ends the tools.
    for (const auto& [id, state] : AnatomyDataManager::Instance()->_SpawnedParts)
        EXPECT_TRUE(state->_PartObject->IsActive()) << id;
    SwitchTo("Systems");
    EXPECT_LT(AreaOnScreen(part).x, runtime->Screen().Size().x / 2);
}

TEST_F(RegionalWindowTest, AMultiSelectionGoesOnAsLongAsAViewLeavesSomeOfIt) {
    const Names views = Thumbnails();
    const Ids first = PartsOf(views[0]);
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    PartToolsManager::s_Instance()->SwitchMultiSelection(true);
    // One part from outside the first view and one from inside it, so that choosing the view takes
    // away exactly half of the selection.
    for (const char* id : {"N01710190", first.begin()->c_str()})
        SelectionController::Select(id);
    ASSERT_EQ(selection->_SelectedPartsIds().size(), 2u);
    Choose(views[0]);
    EXPECT_EQ(selection->_SelectedPartsIds(), Names{*first.begin()});
    EXPECT_TRUE(SelectionController::s_MultiSelectionEnabled());
    // With nothing left selected, the next view ends the multi-selection, whereas before one
    // remaining part was enough to keep it.
    selection->DeselectAllParts();
    Choose(views[1]);
    EXPECT_FALSE(SelectionController::s_MultiSelectionEnabled());
}

class RegionalWindowOnPhone : public RegionalWindowTest {
protected:
    RegionalWindowOnPhone()
        : RegionalWindowTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
    void SetUp() override { OpenWindow({.product = Brantor::ProductType::android, .service = "none"}); }
};

TEST_F(RegionalWindowOnPhone, AViewFillsTheScreenAndIsNotCoveredByTheWindow) {
    // No sight at all and a strip with a width of 1 or less both count as covered.
    const auto isSeen = [] {
        const std::optional<Sight> sight = SightOf(Window()._RegionalPanel->Object());
        return sight && sight->area.width > 1;
    };
    EXPECT_TRUE(isSeen());
    Row("IS03").SetIsOn(true);
    const Names views = Thumbnails();
    Choose(views[1]);
    RunFor(2);
    EXPECT_FALSE(isSeen());
    // Encloses all spawned parts, so that the view is judged by its extent and not by one bone.
    Box parts;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
        parts.Add(BoundsOf(*part->_PartObject));
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    // The right side of the model must lie right of the left border, and its left side left of
    // 390, the width of this screen. Together they say that the model overlaps the screen
    // horizontally, not that it fits into it.
    EXPECT_GT(camera.WorldToScreen({parts.high.x, 0, parts.Center().z}).x, 0);
    EXPECT_LT(camera.WorldToScreen({parts.low.x, 0, parts.Center().z}).x, 390);

    SwitchTo("Systems");
    SwitchTo("Regional");
    EXPECT_TRUE(isSeen());
}

TEST_F(RegionalWindowOnPhone, EndsWhereTheMenusArrowReacts) {
    const Engine::Transform& canvas = CanvasUIReferencesHolder::s_Instance()->Transform();
    const Toggle& arrow = FindBelow<Toggle>(canvas, "MainMenu/Menu/Arrow/I0004");
    RunFor(1);
    // The lower edge of the panel may touch the top of the arrow but not go below it.
    EXPECT_GE(AreaOnScreen(Window()._RegionalPanel->Object()).y, AreaOnScreen(arrow.Object()).Top());
}

class RegionalWindowInVr : public RegionalWindowTest {
protected:
    // Opens the panel directly instead of switching modes in the menu, as OpenWindow does.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        EnterAnatomy();
        Window().SetPanelActive(true, false);
        RunFor(1);
    }
    // The holder of the buttons is one page among its siblings, so the pages are counted from its
    // parent. Each number is the count of thumbnails on that page.
    std::vector<std::size_t> Pages() {
        std::vector<std::size_t> sizes;
        for (const Transform* page : Window()._RegionalButtonHolder->Parent()->Children())
            sizes.push_back(page->Children().size());
        return sizes;
    }
};

TEST_F(RegionalWindowInVr, ThumbnailsStandOnPages) {
    const std::vector<std::size_t> ofBones = Pages();
    // The same first view is marked 32 times and each mark counts as an entry. With 15 to a page
    // that gives 15, 15 and 2.
    for (int i = 0; i < 32; ++i)
        RegionalManager::Instance()->SetRegionalFavoriteStatus(Thumbnails().front(), true);
    Row("I0020").SetIsOn(true);
    EXPECT_EQ(Pages(), (std::vector<std::size_t>{15, 15, 2}));
    Row("IS01").SetIsOn(true);
    // The additional pages of the favourites must not remain when the shorter or longer list of a
    // system returns.
    EXPECT_EQ(Pages(), ofBones);
}

TEST_F(RegionalWindowInVr, AResetInTheRoomListsTheFirstSystemAgain) {
    FakeRoom& room = FakeRoom::Enter();
    SwitchTo("Regional");
    const std::vector<std::size_t> ofBones = Pages();
    for (const char* chosen : {"IS01", "IS03"}) {
        Row(chosen).SetIsOn(true);
        room.OnReceived(1100, {{"Reset", true}});
        RunFor(2);
        SwitchTo("Regional");
        EXPECT_EQ(Pages(), ofBones) << chosen;
        EXPECT_TRUE(Row("IS01").IsOn()) << chosen;
    }
}
