#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Routine.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/pointer/IGrabbable.h"
#include "tools/DissolveController.h"
#include "tools/PointerTool.h"

#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Brantor::Anatomy {

/// A pane that hands carry through the body, which is cut open where it stands. The side to which its up axis
/// leads stays. One belongs to the tools; systems that stand apart may have another.
class SliceDissolveVR : public Engine::Component, public Tools::PointerTool, public IGrabbable {
public:
    RECORD(SliceDissolveVR, _Cuts)

    /// One more, which cuts these systems alone. It stands below `group`, moves with it and goes with it.
    static Engine::Handle<SliceDissolveVR> AddTo(Engine::Transform& group, std::set<std::string> systems);
    /// What it cuts.
    const Engine::Handle<DissolveController>& Cuts() const { return _Cuts; }

    bool _IsGrabed() const override { return bool(_grabbingController); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

    // For the hand that has the tools, wherever it points.
    bool Serves(ToolsIds tool) const override { return tool == ToolsIds::Dissolve; }
    bool IsAimed() const override { return false; }
    void PlaceTool(const ModelPointer&) override {}
    void MoveTool(const ModelPointer&) override {}
    void ContinueTool(bool isHeld) override;
    bool HasContent(ToolsIds) const override { return _Cuts->_IsActive(); }
    bool IsContentShown(ToolsIds) const override { return _Cuts->_IsVisible(); }
    void ShowContent(ToolsIds tool, bool isShown) override;
    void ClearContent(ToolsIds) override;
    std::vector<std::pair<int, NetValues>> BesideScene() const override;

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnLateUpdate(float seconds) override;

private:
    void EnableGraphic(bool isShown);
    /// It is seen as long as somebody in the room works with it.
    void ShowWhileOpen(bool isOpen);
    bool IsForBody() const;
    Engine::MeshRenderer& AddRenderer(Engine::MeshRef mesh, std::shared_ptr<const Engine::Material> material);
    void Cut();
    /// Somebody else has moved the cut, or taken it away.
    void FollowCut();
    /// What it stands out around, in the model's space.
    struct View {
        Engine::Vector3 middle{0, 0.1f, 0};
        float size = 1;
        float above = 0.9f; // the middle, where nothing of it is cut
        friend bool operator==(const View&, const View&) = default;
    };
    View PresentView() const;
    void GoHome(const View& view);
    NetValues Placed() const; // for the others
    void Share() const;
    void GlideTo(const Engine::Vector3& place, const Engine::Quaternion& turn);
    void FollowRoom();

    Engine::Handle<DissolveController> _Cuts;
    std::vector<Engine::Handle<Engine::MeshRenderer>> _DissolveRenderers;
    Engine::Handle<Engine::Transform> _parentTransform, _grabbingController;
    Engine::CutRef _followed; // that which it stands at
    View _view;               // and where that was seen
    float _sinceShared = 0;
    bool _wasOpen = false;
    std::set<std::string> _openElsewhere; // who in the room works with it, by their ids
    Engine::Running _othersMove;
};

} // namespace Brantor::Anatomy
