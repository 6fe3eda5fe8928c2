/*
 * Walks through the program as a user would, by its buttons and switches, and calls Look at each
 * stop. The See functions are the entrances for tests: they open the program for the device's
 * product, call Prepare once and then go from window to window, waiting before they look.
 * SeeFunction and Each flip switches on the way and put them back, so that one stop doesn't change
 * the next. The tours of anatomy, rooms, DICOM and ultrasound end in a room with a second user.
 */
#pragma once

#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/ModuleSwitch.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/windows/InRoomPanel.h"
#include "quiz/QuizController.h"
#include "quiz_ui/QuizReferencies.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ultrasound_ui/UltrasoundUIManager.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <vector>

/// Opens the windows of all modules, one after another, and lets a test look at each.
class WindowTour : public BodyInterfaceTest {
protected:
    // Size and density shape the canvas from the start, while the product is kept until a tour
    // opens the program.
    struct Device {
        const char* name;
        Brantor::ProductType product;
        Engine::Vector2 size;
        float dotsPerInch;
    };
    // Devices of one size can still differ: Phone and NarrowPage are both 390 by 844, but have
    // another product and density.
    static constexpr Device Phone{"Phone", Brantor::ProductType::android, {390, 844}, 160},
        SidewaysPhone{"SidewaysPhone", Brantor::ProductType::android, {844, 390}, 160},
        Tablet{"Tablet", Brantor::ProductType::android, {1024, 768}, 96},
        UprightTablet{"UprightTablet", Brantor::ProductType::android, {768, 1024}, 96},
        NarrowPage{"NarrowPage", Brantor::ProductType::webgl, {390, 844}, 96},
        Desktop{"Desktop", Brantor::ProductType::windows, {1280, 720}, 96},
        HalfScreen{"HalfScreen", Brantor::ProductType::windows, {960, 1040}, 96},
        SmallHalfScreen{"SmallHalfScreen", Brantor::ProductType::windows, {683, 728}, 96},
        Headset{"Headset", Brantor::ProductType::vr_windows, {1800, 900}, 96};

    explicit WindowTour(const Device& device)
        : BodyInterfaceTest({.size = device.size, .dotsPerInch = device.dotsPerInch, .drawing = false}),
          _product(device.product) {}

    /// All that is on the screen now; `where` says how one gets there.
    virtual void Look(const std::string& where) = 0;
    /// Before the first window that is looked at.
    virtual void Prepare() {}
    /// Before a function of the anatomy's menu.
    virtual void PrepareFor(const std::string& function) {}

    /// For whoever complains about an element.
    static std::string Path(const Engine::SceneObject& object) {
        // The topmost object is left out, as the loop ends at the one without a parent: a "Title"
        // in "Window" in "Canvas" gives "Window/Title".
        std::string path = object.Name();
        for (const Engine::Transform* at = object.Transform().Parent(); at && at->Parent(); at = at->Parent())
            path = at->Object().Name() + "/" + path;
        return path;
    }
    /// It scrolls into view.
    static bool IsCutByList(const Engine::SceneObject& object) {
        // Goes up through all lists around the object, as an outer one can cut what an inner one
        // shows in full. An element 40 high of which 30 are in view loses 10 and counts as cut; a
        // difference of up to 1 does not.
        const Engine::Rect area = Engine::AreaOnScreen(object);
        for (Handle<Engine::ScrollView> list = object.FindInParents<Engine::ScrollView>(); list;
             list = list->Transform().Parent()->Object().FindInParents<Engine::ScrollView>()) {
            const Engine::Rect seen =
                Engine::AreaOnScreen(list->Viewport() ? list->Viewport()->Object() : list->Object());
            if (glm::distance(seen.Intersection(area).Size(), area.Size()) > 1)
                return true;
        }
        return false;
    }

    void SeeSignIn() {
        // This tour stays before the lobby and so doesn't go through Enter. It sets the product
        // itself and calls Prepare on its own.
        Brantor::Platform::Current().product = _product;
        OpenAndWait({.product = _product, .service = "none"});
        Prepare();
        Look("sign-in");
        Each("sign-in", Scene().FindComponent<Engine::Canvas>()->Transform());
    }
    void SeeLobby() {
        Enter();
        Look("lobby");
        // Not every device needs to have this button, so the stop is left out where it is missing.
        if (const std::string files = Languages::Translated("QX0459"); ButtonWith(files)) {
            Answer(files);
            Look("files");
        }
        DialogueUIManager& dialogue = *DialogueUIManager::Instance();
        // The dialogues are opened directly with sample contents, so no action in the lobby has to
        // lead to them.
        dialogue.OpenMultipleAnswerDialogue("QX0034",
                                            {{{"Ok", {}}, {"Yes", {}}, {"No", {}}, {"Cancel", {}}}});
        Wait();
        Look("four answers");
        dialogue.OpenUserInputDialogue("QX0034", {});
        Wait();
        Look("a text to enter");
        dialogue.OpenMultiselectionList({"One", "Two", "Three"}, {"One"}, {}, {});
        Wait();
        Look("several to choose");
        dialogue.OpenSelectionList({"One", "Two", "Three"}, {}, {}, "QX0301");
        Wait();
        Look("one to choose");
    }
    void SeeAnatomy() {
        Enter();
        const bool isVR = Brantor::Platform::Current()._IsVR(); // where nothing is shown at first
        isVR ? EnterAnatomy() : EnterBody();
        Look("anatomy");
        // On headsets the panel has to be opened first and is closed again afterwards. The field
        // is emptied in both cases, so that the search doesn't linger in the stops that follow.
        if (const Handle<PanelBase> search = Windows()._SearchPanel) {
            if (isVR)
                search->SetPanelActive(true, true);
            const auto field = search->Object().FindInChildren<Engine::InputField>();
            field->SetText("ari");
            Wait();
            Look("search");
            field->SetText("");
            if (isVR)
                search->SetPanelActive(false, true);
        }
        for (const auto& [name, toggle] : Menu()._LeftPanelToggles) {
            PrepareFor(name);
            SeeFunction(name, toggle, WindowWithParts(name));
        }
        // Looked up at each call, because the bone may not be there yet when the wait below
        // begins.
        const auto femur = [] {
            return Brantor::Anatomy::AnatomyDataManager::Instance()->SpawnedObject("N01710190");
        };
        Switch("Systems", true); // the other functions have shown something else
        if (isVR)
            SystemsManager::Instance()->EnableSystem(true, "S01");
        ASSERT_TRUE(WaitUntil([&] { return bool(femur()); }));
        // Selecting a part brings up its tools, whose switches Each then goes through.
        femur()->Get<ISelectable>()->OnSelect();
        Wait();
        Look("part");
        Each("part", Brantor::Anatomy::PartToolsUIManager::s_Instance()
                         ->PartToolsPanel()
                         ->PartTogglesHolder->Transform());
        SeeRoom();
    }
    /// From the lobby into one of the anatomy module.
    void SeeRooms() {
        Enter();
        const bool isVR = Brantor::Platform::Current()._IsVR();
        // One room without and one with a password, both marked for the kind of device that looks
        // at them.
        RoomInfo open = FakeRoom::Described("Bones of the hand"),
                 closed = FakeRoom::Described("Exam", "secret");
        open.properties["RoomVR"] = closed.properties["RoomVR"] = isVR ? "True" : "False";
        // The connection has to be replaced before the list is opened, so that it shows these two
        // rooms.
        FakeRoom::Reach({open, closed});
        Answer(Languages::Translated("QX0430"));
        Wait();
        Look("rooms");
        const Engine::Transform& list =
            LobbyUIManager::Instance()->_lobbyCanvasRefereces->_networkUIPanel->Transform();
        // Phones have the header directly in the panel, other devices within the list.
        const std::string header = Brantor::Platform::Current()._IsPhone() ? "Header/" : "List/Header/";
        for (const std::string button : {"Create", "Profile"}) {
            FindBelow<Engine::Button>(list, header + button).Click();
            Wait();
            Look(button);
        }
        EnterAnatomy();
        Wait();
        Switch("Network", true);
        Wait();
        Look("rooms in a module");
        SeeRoom();
    }
    void SeeDicom() {
        Enter();
        // The library must hold the cube before the module opens; its entry is pressed by name
        // further down.
        KeepCube();
        LobbyManager::Instance()->OpenDICOM();
        ASSERT_TRUE(WaitUntil(
            [] { return Brantor::ModuleSwitch::Current()._AppModule == Brantor::AppModule::Dicom; }));
        Wait();
        Look("DICOM without a volume");
        DICOMUIManager& viewer = *DICOMUIManager::instance();
        viewer.Switch("Library", true);
        Wait();
        Look("DICOM with a dataset in its library");
        Answer("Cube");
        Wait();
        // Without a visible volume the functions below would have nothing to work on, so the tour
        // ends here if it is missing.
        ASSERT_TRUE(DICOMInfoHolder::instance()->IsDICOM_Visible());
        viewer.Switch("Library", false); // headsets leave it open
        Wait();
        for (const auto& [name, toggle] : viewer._LeftPanelToggles)
            SeeFunction("DICOM " + name, toggle);
        SeeRoom();
    }
    void SeeUltrasound() {
        Enter();
        LobbyManager::Instance()->OpenUltrasound();
        ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Ultrasound; }));
        Wait();
        Look("ultrasound");
        Answer(Languages::Translated("Probe Positions"));
        Wait();
        Look("probe positions");
        Each("ultrasound", Scene().FindComponent<Brantor::Ultrasound::UltrasoundUIManager>()->Transform());
        SeeRoom();
    }
    void SeeQuiz() {
        Enter();
        LobbyManager::Instance()->OpenQuiz();
        ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Quiz; }));
        Wait();
        const Engine::SceneObject& setup = Scene().FindComponent<QuizReferencies>()->_MainQuizPanel->Object();
        // The quiz gets a subject and small numbers before it starts: one system is switched on
        // and each slider is set to 5.
        for (const Handle<Engine::Toggle>& toggle : setup.FindAllInChildren<Engine::Toggle>()) {
            if (toggle->Object().Name() == "IS01") // the skeletal system
                toggle->SetIsOn(true);
        }
        for (const Handle<Engine::Slider>& slider : setup.FindAllInChildren<Engine::Slider>())
            slider->SetValue(5);
        Look("quiz");
        const bool isPhone = Brantor::Platform::Current()._IsPhone();
        FindBelow<Engine::Button>(setup.Transform(), isPhone ? "Window/Start" : "Window/Side/Footer/Start")
            .Click();
        ASSERT_TRUE(WaitUntil([] { return !IsLoading(); }));
        Wait();
        Look("question");
        // Ends the exam with no question answered, which is enough to reach the results.
        QuizController::Instance()->EndExam();
        Wait();
        Look("results");
    }

private:
    // Lets the frames of one and a half seconds pass, so that what was just opened or switched has
    // settled before it is looked at.
    void Wait() { RunFor(1.5f); }
    void Enter() {
        OpenLobby({.product = _product, .service = "none"});
        // Comes after the lobby is open and before the first Look, in all tours that start here.
        Prepare();
    }
    static const CanvasUIReferencesHolder& Windows() { return *CanvasUIReferencesHolder::s_Instance(); }
    /// As somebody who has shown it before.
    void KeepCube() {
        // The data must have as many values as the sides multiply to: 4 * 4 * 4 = 64. One of them
        // differs from the rest, so that the volume isn't uniform.
        VolumeDataset dataset;
        dataset.DatasetName = "Cube";
        dataset.dimX = dataset.dimY = dataset.dimZ = 4;
        dataset.scaleX = dataset.scaleY = dataset.scaleZ = 250;
        dataset.Data.assign(64, -1000);
        dataset.Data.back() = 1000;
        DICOMLibraryManager::Write(*VolumeDataset::Checked(std::move(dataset)), {},
                                   DICOMLibraryManager::Existing::Keep, {});
        Wait();
    }
    /// As its host, who has the most to switch there.
    void SeeRoom() {
        // A new service takes the place of any earlier one, so references to that must not be used
        // afterwards. CreateRoom only leaves a question with it; Answer lets this user in as host,
        // and only then can Tom come and speak.
        FakeRoom& service = FakeRoom::Reach();
        NetworkManager::Instance()->CreateRoom({}, "");
        service.Answer();
        service.Come({"tom", "Tom"});
        service.OnSaid({"tom", "Tom", "Which muscle is this?"});
        // The windows may hang below any root, so all are searched. Each is unfolded before it is
        // looked at.
        std::vector<Handle<InRoomPanel>> windows;
        for (const Engine::Transform* root : Scene().Roots())
            std::ranges::copy(root->Object().FindAllInChildren<InRoomPanel>(), std::back_inserter(windows));
        for (const Handle<InRoomPanel>& window : windows) {
            FindBelow<Engine::Toggle>(window->Transform(), "Header/Minimize").SetIsOn(false);
            Wait();
            Look("room");
        }
        NetworkManager::Instance()->LeaveRoom();
    }
    /// What they show depends on a switch in them.
    static Handle<PanelBase> WindowWithParts(const std::string& function) {
        // For functions not named here the result is null, and SeeFunction then looks only at the
        // function itself.
        if (function == "Regional")
            return Windows()._RegionalPanel;
        if (function == "Actions")
            return Windows()._ActionsPanel;
        return function == "Tools" ? Windows()._ToolsPanel : nullptr;
    }
    /// With each switch in `window`, if there is one.
    void SeeFunction(const std::string& name, const Handle<Engine::Toggle>& toggle,
                     const Handle<PanelBase>& window = {}) {
        if (!toggle || !toggle->IsUsable())
            return;
        // Flips the switch, looks, and sets it back to what it was, whichever state it began in.
        // Each calls this again without a window, so the descent ends after one level.
        const bool wasOn = toggle->IsOn();
        toggle->SetIsOn(!wasOn);
        Wait();
        Look(name);
        if (window)
            Each(name, window->Transform());
        // Asked again, since the switch may have vanished with the window while others were
        // flipped.
        if (toggle)
            toggle->SetIsOn(wasOn);
        Wait();
    }
    /// What comes with each of the switches there.
    void Each(const std::string& where, const Engine::Transform& place) {
        // The switches are gathered before the first is flipped, so each is checked for still
        // being there. Those already on are passed over, as what they bring is on the screen
        // already. A switch "Pen" under "Tools" is looked at as "Tools / Pen".
        for (const Handle<Engine::Toggle>& toggle : place.Object().FindAllInChildren<Engine::Toggle>()) {
            if (toggle && toggle->IsActive() && !toggle->IsOn())
                SeeFunction(where + " / " + toggle->Object().Name(), toggle);
        }
    }

    Brantor::ProductType _product;
};
