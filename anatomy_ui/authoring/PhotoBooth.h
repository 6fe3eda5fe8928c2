#pragma once

#include "anatomy/SavedViews.h"
#include "core/persistence/SimpleXmlList.h"
#include "engine/AnchoredRect.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

/// The moment of an action, as a share of its length, that its thumbnail shows.
struct ActionThumbnailTime {
    std::string _ActionID;
    float _Time = 0;
    RECORD(ActionThumbnailTime, _ActionID, _Time)
};

namespace Brantor::DevelopmentTools {

/// For the authors of views: writes what the model shows, and from where, as the document of a view with its
/// picture, ready to become content.
class PhotoBooth : public Engine::Component {
public:
    RECORD(PhotoBooth, _ExportCurrentPrecon, _ExportNewPrecon, _ModuleText, _IDText,
           _PreviewImageRectTransform, _CanvasRectTransform, _Panel, _ThumbnailSize, _ZoomSlider, _PanSlider,
           _ZoomValue, _PanValue, TestActionID)

    void CreateFilesForCurrentPrecon();
    /// A regional view under a name that the author types.
    void CreateFilesForNewPrecon();

    /// Clear where no part is.
    Engine::Result<> TakeTransparentScreenshot(Engine::Camera& camera, int width, int height,
                                               const std::filesystem::path& file);
    Engine::Result<> SaveRegionalPreconXML(const std::filesystem::path& file);
    /// Also remembers the action's moment.
    Engine::Result<> SaveActionPreconXML(const std::filesystem::path& file);
    Engine::Result<> SaveMicroThumbnail(const std::filesystem::path& file, bool dissect);

    /// Shows an action at the moment of its thumbnail.
    void TestSpawnActionAndJumpToTime();

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    struct Mode;
    static const Mode Modes[];
    /// Null where there is nothing to export.
    static const Mode* PresentMode();

    void Export(const Mode& mode, const std::string& id);
    static void FillPose(SavedPose& view);

    Engine::Handle<Engine::Button> _ExportCurrentPrecon, _ExportNewPrecon;
    Engine::Handle<Engine::Label> _ModuleText, _IDText;
    Engine::Handle<Engine::AnchoredRect> _PreviewImageRectTransform, _CanvasRectTransform;
    Engine::Handle<Engine::SceneObject> _Panel;
    std::int32_t _ThumbnailSize = 512;
    Engine::Handle<Engine::Slider> _ZoomSlider, _PanSlider;
    Engine::Handle<Engine::Label> _ZoomValue, _PanValue;
    std::string TestActionID = "A_0001";

    std::filesystem::path _folder; // of all that it writes
    std::optional<Utilities::Files::SimpleXmlList<ActionThumbnailTime>> _actionsFramesXML;
};

} // namespace Brantor::DevelopmentTools
