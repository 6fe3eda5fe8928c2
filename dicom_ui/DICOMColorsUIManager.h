#pragma once

#include "core/scheduling/Manager.h"
#include "dicom_ui/DICOMColorizePanel.h"
#include "engine/OrderedMap.h"
#include "engine/ui/InputField.h"
#include "ui/windows/ItemButtonInfo.h"

#include <filesystem>
#include <functional>
#include <string>

/// Fills the window "Color Schemes": a click on a scheme colours the volume, its points can be changed, and
/// what comes of it be kept under a name.
class DICOMColorsUIManager : public Engine::Tracked, public Brantor::Manager {
private:
    using Schemes = Engine::OrderedMap<std::string, Engine::Handle<ItemButtonInfo>>; // by their files

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateButtons();
    void CreateMode(const DICOMColorizePanel::Rect& place, const char* icon, bool isAlone,
                    Engine::Action<bool> onSwitched);
    void CreateInputs();
    Engine::Handle<Engine::InputField> CreateInput(const DICOMColorizePanel::Rect& place,
                                                   std::function<void(const std::string&)> onTyped);
    void FollowSlider();
    void DisplayNodeInfo();

    void SetupNewTransferFunction(const std::filesystem::path& file, const DICOMTransferFunction& function);
    void RemoveColorSchemeButton(const std::filesystem::path& file);
    void Apply(const std::filesystem::path& file);
    void AskForName();
    void SaveAs(const std::string& name);
    /// Otherwise the user has been told why not.
    bool Save(const std::string& name);
    void ConfirmDeletion(const std::filesystem::path& file);

    Engine::Handle<DICOMColorizePanel> _DICOMColorizePanel;
    Engine::Handle<Engine::InputField> _currentNodeHU, _currentNodeAlpha;
    Engine::Handle<Engine::Label> _valueTitle;
    Schemes _ColorSchemes;
};
