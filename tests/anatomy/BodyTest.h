/*
 * Gives tests a small anatomy that runs through the real managers, with content written to the
 * test's own folder. A test first fills the structure and adds models, texts, poses or views, then
 * calls Open, which publishes all of it, loads the catalog and initializes the managers one after
 * another. After that, Show spawns parts, Select picks one, and Part and Spawned read the state
 * back. Routines are driven frame by frame with an upper limit, so a routine that hangs fails the
 * test.
 */
#pragma once

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "anatomy/RegionalManager.h"
#include "core/Session.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/files/Xml.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/SelectablePart.h"
#include "tests/SceneTest.h"
#include "tests/ServedContent.h"
#include "ui/themes/UIInitializationSettings.h"

#include <string>
#include <vector>

/// A part that shows nothing when it is selected.
class PlainPart : public Engine::Component, public Brantor::Anatomy::SelectablePart {
public:
    // Called by the ActionOnNewPart handler of Open right after the component is added, so a new
    // object knows its id before a test selects it.
    void SetId(const std::string& id, bool isSubPart) {
        _id = id;
        _IsSubPart = isSubPart;
    }
    void NotifyPivot(bool) override {}

protected:
    void LightUp(bool) override {}
    void OnDestroyed() override { LeaveSelection(); }
};

/// A small body below a model holder, without a module around it. `Open` makes it from what the test has put
/// into `structure` and `views`.
class BodyTest : public SceneTest {
protected:
    using Ids = std::vector<std::string>;
    using Gender = Brantor::Anatomy::Gender;

    BodyTest() {
        // Set first, together with the user path and one default theme, so that what Open
        // initializes later finds them. The model holder has to exist by then too, because Open
        // hands it to the data manager.
        tasksTakeNoTime = true;
        Brantor::Session::Current()._UserPath = Folder();
        UIInitializationSettings settings;
        settings._UIThemes.emplace_back();
        SetUIData(std::move(settings));
        Add<Brantor::Scheduling::Coroutines::CoroutineInvoker>("CoroutineInvoker");
        model = Add<ModelControl>("ModelHolder");
        holder = model->Transform();
    }

    void AddSystem(const std::string& id) { structure._SystemInfos.push_back({._Id = id}); }
    // The parent is the first three characters of the id and the gender follows from the id as
    // well: S13M5 belongs to S13 and is male. An opposite may be named before its own subsystem is
    // added, as AddBody does with S13F5.
    void AddSubSystem(const std::string& id, const std::string& opposite = {}) {
        structure._SubSystemInfos.push_back({._Id = id,
                                             ._ParentSystemId = id.substr(0, 3),
                                             ._Gender = Brantor::Anatomy::GenderOfSubsystem(id),
                                             ._OppositeGenderId = opposite});
    }
    /// Into the subsystem that was added last. `children` are the names of the objects below its model.
    void AddPart(const std::string& id, const Ids& children = {}) {
        // Needs a system and a subsystem added before, since back() of an empty vector is
        // undefined.
        Brantor::Anatomy::SubSystemInfo& subsystem = structure._SubSystemInfos.back();
        subsystem._PartListIds.push_back(id);
        // The part is listed in the last system too, so a system's subsystems and parts have to be
        // added before the next system.
        structure._SystemInfos.back()._PartListIds.push_back(id);
        structure._PartInfos.push_back({._Id = id,
                                        ._Address = id + ".glb",
                                        ._LocalPosition = {0, 1.5f, 0},
                                        ._LocalRotation = {0, 90, 0},
                                        ._SubSystemId = subsystem._Id,
                                        ._SystemId = subsystem._ParentSystemId,
                                        ._Gender = subsystem._Gender});
        // The root of the template is called N01130010_Name for the id N01130010, and the children
        // lie directly below it. The local string hides the member handle of the same name.
        std::string model = "<Object name=\"" + id + "_Name\">";
        for (const std::string& child : children)
            model += "<Object name=\"" + child + "\"/>";
        _content.Add({.address = id + ".glb", .kind = "template"}, model + "</Object>");
    }
    // Other tests reach these parts by position: 0 to 2 belong to S01, 3 and 4 are the male and
    // female parts of S13. Opposites are set after AddPart, which leaves them empty. Of the three
    // children of N01130010, N01130011 alone gets a subpart record.
    void AddBody() {
        AddSystem("S01");
        AddSubSystem("S0101");
        AddPart("N01130010", {"N01130011_Chin", "Rest", "N01130012_Unlisted"});
        AddPart("N01130020");
        AddSubSystem("S0102");
        AddPart("N01210010");
        AddSystem("S13");
        AddSubSystem("S13M5", "S13F5");
        AddPart("N13530010");
        structure._PartInfos.back()._OppositeGenderId = "N13530020";
        AddSubSystem("S13F5", "S13M5");
        AddPart("N13530020");
        structure._PartInfos.back()._OppositeGenderId = "N13530010";
        structure._SubPartInfos.push_back({._Id = "N01130011", ._ParentPartId = "N01130010"});
    }
    /// A model as a template's document.
    void AddModel(const std::string& address, const std::string& document) {
        _content.Add({.address = address, .kind = "template"}, document);
    }
    void AddText(const std::string& address, const std::string& text) {
        _content.Add({.address = address, .kind = "text"}, text);
    }
    // Poses and views carry a name and a label besides the address, unlike the texts of AddText;
    // the label is what tells the two kinds apart.
    void AddPose(const std::string& name, const std::string& document) {
        _content.Add({.address = name + ".xml", .kind = "text", .name = name, .labels = {"microscopicxml"}},
                     document);
    }
    void AddView(const std::string& name, const std::string& document) {
        _content.Add({.address = name + ".xml", .kind = "text", .name = name, .labels = {"xmlregional"}},
                     document);
    }

    // Table and structure are turned into XML here, so changes a test makes to them afterwards
    // don't reach the managers. Content has to be added before Publish, and the catalog loaded
    // before the managers that read from it.
    void Open() {
        AddText("Assets/Items.xml", Engine::ToXml(table, "ItemsData"));
        AddText("Assets/AnatomyDataInfo.xml", Engine::ToXml(structure, "AddressablesPrecons"));
        _content.Publish(1);
        Run(RemoteContentLoader::LoadCatalog((Folder() / "content/catalog_main.json").string()));
        Data().SetModelHolder(*holder);
        Run(Data().InitializeFeature());
        Run(Regional().InitializeFeature());
        Run(Brantor::Input::InputManager::s_Instance()->InitializeFeature());
        Run(Brantor::Anatomy::PartToolsManager::s_Instance()->InitializeFeature());
        // Has to be in place before Show spawns parts, because Select looks for the SelectablePart
        // that is added here.
        Data().ActionOnNewPart = [](Engine::SceneObject& object, const std::string& id, auto&,
                                    bool isSubPart) { object.Add<PlainPart>().SetId(id, isSubPart); };
        Run(Brantor::Anatomy::ModelView::Instance()->InitializeFeature());
    }
    // Gives a routine up to 1000 frames. One that doesn't end is reported as a failure and the
    // test goes on.
    void Run(Engine::Routine routine) {
        const Engine::Running running = Scene().Routines().Start(std::move(routine));
        for (int frame = 0; frame < 1000 && !running.HasEnded(); ++frame)
            Frame();
        EXPECT_TRUE(running.HasEnded());
    }

    Brantor::Anatomy::AnatomyDataManager& Data() { return *Brantor::Anatomy::AnatomyDataManager::Instance(); }
    RegionalManager& Regional() { return *RegionalManager::Instance(); }
    /// A spawned part, or a subpart.
    void Select(const std::string& id) {
        // The part has to be spawned already, as the result is used without a check.
        Data().SpawnedObject(id)->Get<Brantor::Anatomy::SelectablePart>()->OnSelect();
    }
    /// Until all of it is there.
    void Show(const Ids& ids,
              RegionalManager::RegionalMode mode = RegionalManager::RegionalMode::MergeOnSystems) {
        // Set by the completion callback; after 100 frames without it the expectation below fails.
        bool isComplete = false;
        Regional().SpawnRegional(mode, ids, [&] { isComplete = true; });
        for (int frame = 0; frame < 100 && !isComplete; ++frame)
            Frame();
        EXPECT_TRUE(isComplete);
    }
    Ids Spawned() {
        Ids ids;
        for (const auto& [id, part] : Data()._SpawnedParts)
            ids.push_back(id);
        return ids;
    }
    Brantor::Anatomy::PartState& Part(const std::string& id) { return *Data().GetPartState(id); }

    struct ModelControl : ModelTransformInteractionControllerNonVrBase {};
    Handle<ModelControl> model;
    Handle<Engine::Transform> holder;
    DataHolder table;
    LoadAnatomyData structure;

private:
    // Its folder is the one from which Open loads catalog_main.json.
    ServedContent _content{Folder() / "content"};
};
