/*
 * Turns a search result into parts that stand in the model, selected or marked, and in view.
 * SearchListener resolves an id to parts, passes them to DisplayPartsOnSearch and then shares the
 * choice with the room. DisplayPartsOnSearch hands two callbacks to SearchManager: one puts an
 * object in its place, the other starts the routines for marking and for the delayed focus. Both
 * routines are held as members, so that a newer search or the closing of the module can stop them.
 */
#include "interaction/selection/FoundParts.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/ItemIds.h"
#include "anatomy/SearchManager.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/GroupSelection.h"
#include "interaction/selection/MarkPart.h"
#include "interaction/selection/SelectionController.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

/// What is shown for an item; none for one that nobody knows.
std::vector<std::string> PartsOf(const std::string& itemId, bool isPart) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::string partId = PartIdOf(itemId);
    // A part answers with itself if the body has it; a group is looked up by its id and then
    // collected by its name. Anything unknown gives an empty list, on which SearchListener stops.
    if (isPart)
        return data->_partInfos.contains(partId) ? std::vector{partId} : std::vector<std::string>();
    std::vector<std::string> names, ids;
    if (const ChildrenDataIdsList* group = data->DataIdChildrenDict.Find(itemId))
        GroupSelection::ShowTheSelectedObjectList(group->dataname, names, ids);
    return ids;
}

/// Shows the part before the user's eyes before it takes its place. What is remembered of the part doesn't
/// change meanwhile.
void SearchPartSmoothDamp(Transform& part, const Vector3& destination) {
    constexpr float Distance = 0.5f, SecondsThere = 2, SecondsHome = 0.5f;
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!camera)
        return;
    const Transform& eyes = camera->Transform();
    part.SetPosition(eyes.Position() + eyes.Rotation() * Vector3(0, 0, Distance));
    // Maps the share of the whole 2.5 seconds to a share of the way. Up to 0.8, which is two
    // seconds, the result is 0 and the part stays before the eyes; at 0.9 the way is 0.25, half of
    // the return, so Slowing gets 0.5.
    const auto afterAWhile = [](float share) {
        const float way = share * (SecondsThere + SecondsHome) - SecondsThere;
        return way < 0 ? 0 : LerpFunctions::Slowing(way / SecondsHome);
    };
    part.Scene().Routines().Start(
        LerpFunctions::LerpLocalPosition(part, destination, SecondsThere + SecondsHome, {}, afterAWhile));
}

/// Those that are there look as if the pointer were on them, as long as it lives.
class MarkedParts {
public:
    explicit MarkedParts(const std::vector<std::string>& ids) {
        for (const std::string& id : ids)
            _parts.push_back(AnatomyDataManager::Instance()->GetPartState(id));
        Mark(true);
    }
    // A copy would take the marks off at its end, while the first still lives.
    MarkedParts(const MarkedParts&) = delete;
    ~MarkedParts() { Mark(false); }

private:
    void Mark(bool isOn) {
        for (const Handle<PartState>& part : _parts) {
            // Asked anew each time, since a part may lose its object between marking and
            // unmarking.
            if (part && part->_PartObject)
                MarkPart(*part->_PartObject, part, "_EnableHover", isOn);
        }
    }

    std::vector<Handle<PartState>> _parts;
};

Routine MarkForAWhile(std::vector<std::string> ids) {
    // Lives in the routine's frame, so the marks go after the two seconds, or earlier if the frame
    // is destroyed.
    const MarkedParts marked(ids);
    co_await Seconds(2);
}

void FocusOnItem(const std::vector<std::string>& ids) {
    // Needs at least one id, as the first is read unchecked below.
    if (ids.size() > 1)
        return ModelView::Instance()->LookAtAll(ids);
    const Handle<SceneObject> single = AnatomyDataManager::Instance()->SpawnedObject(ids.front());
    if (const Handle<IFocusable> part = GetFrom<IFocusable>(single))
        part->ToggleFocus(true);
    SelectionController::Select(ids.front());
}

/// Those that are there, in their places, unless one sees them already.
void TakeIn(const std::vector<std::string>& ids, bool wereShown) {
    const Outlines parts = Outlines::Of(ids);
    const Handle<ModelView> view = ModelView::Instance();
    // The view stays only if the parts were shown before and are seen now, or if there are no
    // outlines to frame.
    if (!parts.Points().empty() && !(wereShown && view->AreSeen(parts, ShownThing::Extent::BetweenWindows)))
        view->TakeIn(ids, parts);
}

bool AreShown(const std::vector<std::string>& ids) {
    return std::ranges::all_of(ids, [](const std::string& id) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        return part && part->IsActive();
    });
}

Routine FocusLater(Action<> focus) {
    // Longer than the 2.5 seconds for which SearchPartSmoothDamp moves a single part.
    co_await Seconds(3);
    focus();
}

} // namespace

Handle<FoundParts> FoundParts::Instance() { return Runtime::Current().Single<FoundParts>(); }

Routine FoundParts::Begin() {
    FollowAction(*this, RoomActions::SearchResult,
                 [this](const std::string& id, bool isPart) { SearchListener(id, isPart); });
    co_await NextFrame();
}

Routine FoundParts::End() {
    _focusing.Stop();
    _marking.Stop();
    Runtime::Current().Drop<FoundParts>(); // with what it has bound
    co_await NextFrame();
}

void FoundParts::SearchListener(const std::string& SearchPartID, bool isPart) {
    const Ids ids = PartsOf(SearchPartID, isPart);
    if (ids.empty())
        return;
    DisplayPartsOnSearch(ids);
    ShareAction(RoomActions::SearchResult, SearchPartID, isPart);
}

void FoundParts::DisplayPartsOnSearch(const Ids& ids) {
    const bool focuses = _focusCamera && CameraController::s_Instance();
    // Read before DisplayParts changes what is shown, because TakeIn needs to know how it was
    // before the search.
    const bool isSingle = ids.size() == 1, wereShown = AreShown(ids);
    const bool isOwn = !NetworkManager::SentFromNet(); // it would stand before others who do something else
    if (focuses)
        CameraController::s_Instance()->ResetCamera(false);
    const Action<> select = [isSingle, ids] {
        if (isSingle)
            SelectionController::Select(ids.front());
    };
    const auto takeIn = [ids, wereShown] { TakeIn(ids, wereShown); };
    const auto place = [=](SceneObject& object, const PartInfo& info, int) {
        object.Transform().SetLocalPosition(info._LocalPosition);
        if (!isSingle)
            return;
        // The view is fitted while the part stands in its place. SearchPartSmoothDamp comes last,
        // because it moves the part away from there to a point before the camera.
        takeIn();
        select(); // there: the model turns around it
        if (isOwn)
            SearchPartSmoothDamp(object.Transform(), info._LocalPosition);
    };
    const Action<> focus = [ids] { FocusOnItem(ids); };
    // May run when this object is gone, hence the handle and its check.
    const auto finish = [=, self = Handle(this)] {
        if (!self)
            return;
        self->_marking.Stop(); // the last choice counts
        if (!isSingle) {
            takeIn(); // all together
            self->_marking = CoroutineInvoker::Instance()->Start(MarkForAWhile(ids));
        }
        if (!focuses)
            return;
        self->_focusing.Stop();
        self->_focusing = CoroutineInvoker::Instance()->Start(FocusLater(focus));
    };
    // Also read before DisplayParts, which may bring the part: only one that was there already is
    // taken in below.
    const bool isThere = isSingle && AnatomyDataManager::Instance()->SpawnedObject(ids.front());
    SearchManager::Instance()->DisplayParts(ids, CoverUntilDone(finish), place);
    if (isThere)
        takeIn(); // whole, also where a view has shown a piece of it
    select();     // when it is there already
}

} // namespace Brantor::Anatomy
