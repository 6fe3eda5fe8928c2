#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom_ui/DICOMLibraryPanel.h"

#include <filesystem>
#include <string>

/// Fills the window "DICOM Library": a click opens a dataset, a folder can be imported, and the user's own
/// datasets can be deleted.
class DICOMLibraryUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    /// What has been chosen to be imported. Asks before a dataset of the same name is replaced.
    void ImportFolder(const std::filesystem::path& folder);
    /// A file of someone else's, which has just come: lists it and opens it. False for what is no dataset.
    bool TakeShared(const AssetFile& file);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SetUpWindow();
    void OpenBrowser();
    void Import(const std::filesystem::path& folder, DICOMLibraryManager::Existing existing);

    void LoadLocal(const std::string& name, const char* description);
    void LoadDefault(const std::string& name);

    Engine::Handle<DICOMLibraryPanel> _DICOMLibraryPanel;
    Engine::Handle<DICOMLibraryManager> _library;
};
