#pragma once

#include "dicom/DICOMManager.h"
#include "dicom/tools/VolumeTool.h"
#include "engine/SceneObject.h"
#include "interaction/pointer/ModelLock.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// The tools with which hands draw, mark and measure in the volume: which of them is active, and what they
/// have left there. Only headsets have them.
class DICOMToolsManager : public DICOMManager {
public:
    using ToolType = Brantor::Tools::ToolType;
    static Engine::Handle<DICOMToolsManager> Instance();

    ToolType ActiveTool() const { return _ActiveTool; }
    /// Null for one that isn't there.
    Engine::Handle<Brantor::Tools::VolumeTool> GetToolByType(ToolType type) const;
    template <class T> Engine::Handle<T> GetTool() const {
        return _tools ? _tools->FindInChildren<T>(Engine::Inactive::Include) : nullptr;
    }
    /// A volume is there, and this user may change something.
    bool CanPlaceTool() const;

    // What a user does. Everybody has a tool of his own, with its colour and brush; what it leaves is shared.
    /// A picture is taken at once, and then no tool is active.
    void SetActiveTool(ToolType type);
    void SetToolColor(ToolType type, const Engine::Color& color);
    void AdjustBrushSize(int steps);
    void ToggleToolInstancesVisibility(ToolType type, bool isVisible);
    void DeleteToolInstances(ToolType type);
    // In the world.
    void ActivateTool(const Engine::Vector3& position);
    void UseContinousTool(const Engine::Vector3& position);
    void ReleaseContinousTool(const Engine::Vector3& position);

    Engine::Event<ToolType> OnToolChanged; // its colour, size or visibility
    Engine::Event<> ScreenshotCompleted;   // the picture is taken

    void ResetTools();
    /// What they have left, as scenes hold it: a list with an object for each tool. Empty without tools.
    std::string SaveToolData() const;
    /// By which the others in the room know what the tools have left here, in the order of that list.
    std::string MarkNames() const;
    void NameMarks(std::string_view names);
    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowModule();
    void FollowTools();
    void FollowRoom();
    void Use(const Engine::Vector3& position);
    void LoadToolData(const std::string& text);

    ToolType _ActiveTool = ToolType::None;
    ModelLock _volumeLock;                                             // hands that draw don't carry it away
    Engine::Handle<Engine::SceneObject> _tools;                        // in the volume
    std::optional<Brantor::Tools::VolumeMark> _mark;                   // that the user is making
    std::map<std::pair<std::string, ToolType>, std::string> _ofOthers; // the names of theirs, by their makers
    std::weak_ptr<const VolumeDataset> _volume;                        // that they have been used on
};
