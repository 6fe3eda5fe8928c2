#include "authoring/body/BodyActions.h"

#include "anatomy/ActionLists.h"
#include "anatomy/ContentLists.h"
#include "authoring/body/BodyDocuments.h"
#include "authoring/body/BodyPictures.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/Sides.h"
#include "authoring/body/Surfaces.h"
#include "authoring/body/ViewPainter.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/files/Embedded.h"
#include "engine/files/Json.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <set>

using namespace Engine;

namespace Content {

namespace {

constexpr XmlStyle Style{.indent = 1};

std::string SystemOf(const ActionDescription& action) { return "S" + action.id.substr(1, 2); }

/// Names in the order in which they first appear. Their places are their numbers.
std::vector<std::string> NamesIn(const ActionList& list, std::string ActionDescription::* name) {
    std::vector<std::string> names;
    for (const ActionDescription& action : list.actions) {
        if (std::ranges::find(names, action.*name) == names.end())
            names.push_back(action.*name);
    }
    return names;
}

std::int32_t PlaceIn(const std::vector<std::string>& names, const std::string& name) {
    return std::int32_t(std::ranges::find(names, name) - names.begin());
}

std::string GroupId(std::size_t place) { return "AG" + std::to_string(place); }
std::string SubCategoryId(std::size_t place) { return "AC" + std::to_string(place); }

/// The window that plays the action lies below it.
Brantor::DevelopmentTools::Precon AboveControls(Brantor::DevelopmentTools::Precon view) {
    constexpr float Share = 0.2f; // of the screen's height
    view.CameraPosition.z = std::min(view.CameraPosition.z / (1 - Share), Furthest);
    view.ModelPosition.y += Share * HalfView * view.CameraPosition.z;
    return view;
}

struct MadeAction {
    const ActionDescription* description;
    RegionalView view;
    RegionalView picture; // nearer, as it needn't have room for all of the movement
};

class ActionMaker {
public:
    ActionMaker(const ActionList& list, const BodySource& source, const BodyShapes& shapes,
                const Surfaces& surfaces)
        : _list(list), _source(source), _shapes(shapes), _surfaces(surfaces),
          _rig(list.limbs, source, shapes) {}

    std::vector<BodyAsset> Make() {
        ChooseActions();
        Add("Assets/Animations2021/3D_Vitrane_Animations_urp.prefab", "template", "", _rig.Template());
        Add("Assets/Animations2021/AnimationsController2021.controller", "controller", "",
            "<Controller begins=\"ModelAnim\"><states name=\"ModelAnim\" repeats=\"true\"/></Controller>");
        AddParts();
        for (const MadeAction& action : _actions)
            AddMovements(*action.description);
        AddDocuments();
        AddPictures();
        return std::move(_assets);
    }

    std::vector<Picture> Paint(const std::vector<float>& moments) {
        ChooseActions();
        std::vector<Picture> pictures(_actions.size() * moments.size());
        ::Drawing::Parallel(int(pictures.size()), [&](int i) {
            const std::size_t place = std::size_t(i);
            const MadeAction& action = _actions[place / moments.size()];
            pictures[place] = PaintAt(action, action.view, moments[place % moments.size()]);
        });
        return pictures;
    }

private:
    void Add(std::string address, std::string kind, std::string label, std::string bytes) {
        _assets.push_back({std::move(address), std::move(kind), std::move(label), std::move(bytes)});
    }

    void ChooseActions() {
        for (const ActionDescription& action : _list.actions) {
            const auto isMoved = [&](const MoveDescription& move) {
                return !_rig.Move(move.limb, {move}, 1).tracks.empty();
            };
            if (std::ranges::none_of(action.moves, isMoved))
                continue;
            const std::vector<RegionalView> views = MakeRegionalViews({{action}}, _source, SweptBy(action));
            if (views.empty())
                continue;
            MadeAction made{&action, views.front(),
                            MakeRegionalViews({{action}}, _source, ShapesAt(action, action.shown)).front()};
            for (std::string& entry : made.view.content.Parts)
                entry = entry.substr(0, entry.find(',')); // nothing is faded
            std::erase_if(made.view.content.Parts,
                          [&](const std::string& id) { return IsMisplaced(id.substr(1)); });
            _actions.push_back(std::move(made));
        }
    }

    /// Bodies come with a muscle of the left hand at the right one.
    bool IsMisplaced(const std::string& id) const {
        const float x = _shapes.at(id)->Extent().Center().x; // the left is below 0
        return id[SidePlace] == RightSide ? x < -0.05f : id[SidePlace] == LeftSide && x > 0.05f;
    }

    BodyShapes ShapesAt(const ActionDescription& action, float moment) const {
        BodyShapes shapes = _shapes;
        for (auto& [id, mesh] : shapes) {
            const SourceItem& item = *_source.Find(id);
            const SourceItem& part = item.IsSubpart() ? *_source.Above(item).front() : item;
            if (_rig.IsMovedBy(part, action.moves))
                mesh = _rig.Posed(part, mesh, action.moves, moment);
        }
        return shapes;
    }

    /// Where parts come while they move, so that the view has room for all of it. For nothing but vertices.
    BodyShapes SweptBy(const ActionDescription& action) const {
        std::map<std::string, std::vector<MeshVertex>> vertices;
        for (const float moment : {0.0f, 0.25f, 0.5f, 0.75f}) {
            for (const auto& [id, mesh] : ShapesAt(action, moment))
                vertices[id].insert(vertices[id].end(), mesh->Vertices().begin(), mesh->Vertices().end());
        }
        BodyShapes swept;
        for (auto& [id, all] : vertices)
            swept[id] = std::make_shared<const Mesh>(std::move(all), std::vector<Mesh::Level>());
        return swept;
    }

    void AddParts() {
        std::set<std::string> ids;
        for (const MadeAction& action : _actions)
            ids.insert(action.view.content.Parts.begin(), action.view.content.Parts.end());
        std::vector<const SourceItem*> moved;
        LoadDataFromXml addresses;
        for (const std::string& id : ids) {
            const SourceItem& part = *_source.Find(id.substr(1));
            const bool isMoved = _rig.Moves(part);
            if (isMoved)
                moved.push_back(&part);
            else
                _bones.AnimHolderPositions.push_back(
                    {id, _shapes.at(part.id)->Extent().Center(), Vector3(0)});
            addresses.HolderPaths.push_back(id + ";" + (isMoved ? AddressOf(part) : ModelAddress(part)));
        }
        std::vector<std::string> files(moved.size());
        std::vector<std::vector<std::string>> lines(moved.size());
        ::Drawing::Parallel(int(moved.size()), [&](int i) {
            files[std::size_t(i)] = ToModelFile(MakeModel(*moved[std::size_t(i)], lines[std::size_t(i)]));
        });
        for (std::size_t i = 0; i < moved.size(); ++i) {
            Add(AddressOf(*moved[i]), "model", "", std::move(files[i]));
            std::ranges::move(lines[i], std::back_inserter(_bones.HolderPaths));
        }
        Add("Assets/AddressablesAnimationsPath.xml", "text", "",
            ToXml(addresses, "AddressablesPaths", Style));
        Add("Assets/AddressablesAnimations.xml", "text", "", ToXml(_bones, "AddressablesPaths", Style));
    }

    static std::string AddressOf(const SourceItem& part) {
        return Replaced(ModelAddress(part), "Assets/Models/", "Assets/Animations2021/Parts/");
    }

    /// With its subparts, and a line for the bones of each.
    PartModel MakeModel(const SourceItem& part, std::vector<std::string>& lines) const {
        const auto make = [&](const SourceItem& item) {
            const Mesh& mesh = *_shapes.at(item.id);
            const MeshRef finished = Finished(mesh);
            std::vector<MeshVertex> vertices = finished->Vertices();
            for (MeshVertex& vertex : vertices)
                vertex.position += mesh.Extent().Center(); // bones move it from where it lies in the body
            const BodyRig::Skinned skinned =
                _rig.WithSkin(part, Mesh(std::move(vertices), finished->Levels()));
            std::string line = PartIdOf(item) + ";0";
            for (const std::string& bone : skinned.bones)
                line += ";" + bone;
            lines.push_back(line);
            return PartModel{ObjectName(item), SurfaceOf(item), Vector3(0), skinned.mesh};
        };
        PartModel model = make(part);
        for (const SourceItem& item : _source.Items()) {
            if (item.IsSubpart() && _source.Above(item).front() == &part)
                model.subparts.push_back(make(item));
        }
        return model;
    }

    void AddMovements(const ActionDescription& action) {
        std::set<std::string> limbs;
        for (const MoveDescription& move : action.moves)
            limbs.insert(move.limb);
        for (const std::string& limb : limbs)
            Add("Assets/Animations2021/" + action.id + "/" + limb + "@" + action.id + ".anim", "movement",
                "animationclip", ToJson(_rig.Move(limb, action.moves, action.seconds)));
    }

    void AddDocuments() {
        const std::vector<std::string> groups = NamesIn(_list, &ActionDescription::group),
                                       subCategories = NamesIn(_list, &ActionDescription::subCategory);
        ActionDataIndexing index;
        AnimationCategoriesIds names;
        for (const auto& [action, view, picture] : _actions) {
            Add("Assets/Animations2021/Documents/" + action->id + ".xml", "text", "xmlanimations",
                ToXml(AboveControls(view.content), "Status", Style));
            const std::string system = SystemOf(*action);
            if (std::ranges::find(names.DataCategories, system) == names.DataCategories.end())
                names.DataCategories.push_back(system);
            index.DataNameID.push_back(action->id);
            index.DataCategory.push_back(PlaceIn(names.DataCategories, system));
            index.DataSubCategorie.push_back(PlaceIn(groups, action->group));
            index.DataChildSubCategorie.push_back(PlaceIn(subCategories, action->subCategory));
        }
        for (std::size_t i = 0; i < groups.size(); ++i)
            names.AnimationHeadersIds.push_back(GroupId(i));
        for (std::size_t i = 0; i < subCategories.size(); ++i)
            names.AnimationSubCategoryIds.push_back(SubCategoryId(i));
        Add("Assets/Animations2021/AnimationsList.xml", "text", "", ToXml(index, "ItemsData", Style));
        Add("Assets/AnimationCategoriesIds.xml", "text", "", ToXml(names, "AnimationCategoriesIds", Style));
    }

    Picture PaintAt(const MadeAction& action, const RegionalView& view, float moment) const {
        return PaintRegionalView(view, _source, ShapesAt(*action.description, moment), _surfaces);
    }

    void AddPictures() {
        std::vector<BodyAsset> pictures(_actions.size());
        ::Drawing::Parallel(int(_actions.size()), [&](int i) {
            const MadeAction& action = _actions[std::size_t(i)];
            pictures[std::size_t(i)] = {"Assets/Icons/Actions/" + action.description->id + ".png", "sprite",
                                        "",
                                        ToPng(PaintAt(action, action.picture, action.description->shown))};
        });
        LoadDataFromXml thumbnails;
        for (std::size_t i = 0; i < _actions.size(); ++i)
            thumbnails.HolderPaths.push_back(_actions[i].description->id + ";" + pictures[i].address);
        std::ranges::move(pictures, std::back_inserter(_assets));
        Add("Assets/Icons/AnimationThumbnails.xml", "text", "",
            ToXml(thumbnails, "AddressablesPaths", Style));
    }

    const ActionList& _list;
    const BodySource& _source;
    const BodyShapes& _shapes;
    const Surfaces& _surfaces;
    BodyRig _rig;
    std::vector<MadeAction> _actions;
    LoadAnimDataFromXml _bones;
    std::vector<BodyAsset> _assets;
};

} // namespace

Result<ActionList> ActionList::Read() {
    return Authored::ReadDocument<ActionList>(ReadEmbedded("content/data/BodyActions.xml").value_or(""));
}

std::vector<BodyAsset> MakeActions(const ActionList& list, const BodySource& source, const BodyShapes& shapes,
                                   const Surfaces& surfaces) {
    return ActionMaker(list, source, shapes, surfaces).Make();
}

std::vector<Picture> PaintActions(const ActionList& list, const BodySource& source, const BodyShapes& shapes,
                                  const Surfaces& surfaces, const std::vector<float>& moments) {
    return ActionMaker(list, source, shapes, surfaces).Paint(moments);
}

std::vector<BodyText> TextsOf(const ActionList& list) {
    std::vector<BodyText> texts;
    for (const ActionDescription& action : list.actions)
        texts.push_back({action.id, action.name, action.latin});
    const std::vector<std::string> groups = NamesIn(list, &ActionDescription::group),
                                   subCategories = NamesIn(list, &ActionDescription::subCategory);
    for (std::size_t i = 0; i < groups.size(); ++i)
        texts.push_back({GroupId(i), groups[i], ""});
    for (std::size_t i = 0; i < subCategories.size(); ++i)
        texts.push_back({SubCategoryId(i), subCategories[i], ""});
    return texts;
}

} // namespace Content
