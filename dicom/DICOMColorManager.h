#pragma once

#include "dicom/DICOMManager.h"
#include "engine/Event.h"
#include "engine/Result.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The colours of the volume: the schemes that the user has, and the points of the one that is shown. What
/// can't be done gives the id of a text that says why.
class DICOMColorManager : public DICOMManager {
public:
    static Engine::Handle<DICOMColorManager> Instance();

    /// The volume has other colours, or their points have moved.
    Engine::Event<> OnColorsChanged;
    /// Another point is selected, or none.
    Engine::Event<> SelectNewNode;

    struct SavedScheme {
        std::filesystem::path file;
        TransferFunctionRef function;
    };
    std::vector<SavedScheme> _SavedTransferFunctions; // as they were at the start, the oldest first

    /// Null while no volume is shown.
    TransferFunctionRef _CurrentTransferFunction() const;
    /// In the order of their values.
    std::vector<TFControlPoint> _ColorSchemeNodes() const;
    int _CurrentNodeIndex = -1; // -1: none

    Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                 DICOMInformationRef information) override;
    /// The colours of a new volume, as they came along.
    void ResetSettings();

    Engine::Result<> ApplyColorScheme(const std::filesystem::path& file);
    /// A ramp from black and clear to white.
    Engine::Result<> ResetColorScheme();
    /// The file; one of the same name is replaced.
    Engine::Result<std::filesystem::path> SaveNewColorScheme(const std::string& name);
    Engine::Result<> DeleteColorScheme(const std::filesystem::path& file);
    std::filesystem::path FileOf(const std::string& name) const;
    /// One of those that come along, which stay as they are.
    static bool IsDefaultColorScheme(std::string_view name);

    /// In a room only its host moves points.
    bool MayMoveNodes() const;
    void SetCurrentColorSchemeNode(int index);
    /// A black one, which is the selected one then.
    void AddColorSchemeNode(float value, float opacity);
    Engine::Result<> RemoveColorSchemeNode(int index);
    /// As far as its neighbours let it.
    void MoveColorSchemeNode(int index, float value, float opacity);
    /// Others in the room see it then.
    void EndMoving(int index);
    void SetCurrentNodeAlpha(float opacity);
    void SetCurrentNodeValue(float value);
    void UpdateCurrentNodeColor(const Engine::Color& color);

private:
    Engine::Routine Begin() override;

    void LoadSchemes();
    void Show(TransferFunctionRef function);
    void Select(int index);
    void FollowSelection(int index);
    void ShowBeneathSelection(const TransferFunctionRef& function);
    void SetColor(int index, const Engine::Color& color);
    void Deselect() { Select(-1); }
    bool HasNode(int index) const;
    /// At once, as one who types does.
    void PlaceCurrentNode(float value, float opacity);
    using Scheme = TransferFunctionDatabase::TF1DSerialisationData;
    void ShareScheme() const;
    void ShareNode(int index, const std::optional<Scheme>& movedScheme) const;
    void FollowRoom();
    void Replay(const std::optional<Scheme>& scheme, int node);

    bool _isOwnChoice = false; // the selected point is this user's, not that of somebody else in the room
};
