/*
 * Brings the application from the lobby into the DICOM module, loads made-up volumes and finds the
 * controls of its windows for the tests built on it. Entering the viewer is a step of its own, so
 * that a test can prepare something between lobby and viewer. Loading and entering each run the
 * application for a second before the test goes on.
 */
#pragma once

#include "core/ModuleSwitch.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLoader.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/ui/Slider.h"
#include "tests/ApplicationTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/lobby/LobbyManager.h"

/// The DICOM module with a volume of 245 x 245 x 162 mm, worked by the functions of its menu and its windows.
class DICOMWindowsTest : public ApplicationTest {
protected:
    static constexpr int Side = 32;
    using Tissue = std::function<float(int x, int y, int z)>; // in Hounsfield units

    using ApplicationTest::ApplicationTest;

    void OpenViewer() {
        OpenLobby();
        EnterViewer();
    }
    /// From the lobby.
    void EnterViewer() {
        LobbyManager::Instance()->OpenDICOM();
        ASSERT_TRUE(WaitUntil(
            [] { return Brantor::ModuleSwitch::Current()._AppModule == Brantor::AppModule::Dicom; }));
        RunFor(1);
    }
    // Data is filled with x fastest, then y, then z, so voxel (1, 2, 0) is entry 1 + 2 * 32 = 65.
    // The result of Checked is dereferenced, so the sizes and the data have to agree.
    static VolumeDatasetRef MadeVolume(const Tissue& tissue) {
        VolumeDataset dataset;
        dataset.dimX = dataset.dimY = dataset.dimZ = Side;
        dataset.scaleX = dataset.scaleY = 245;
        dataset.scaleZ = 162;
        for (int z = 0; z < Side; ++z) {
            for (int y = 0; y < Side; ++y) {
                for (int x = 0; x < Side; ++x)
                    dataset.Data.push_back(tissue(x, y, z));
            }
        }
        return *VolumeDataset::Checked(std::move(dataset));
    }
    // By default the first four layers in x are air and the rest is dense.
    void Show(const Tissue& tissue = [](int x, int, int) { return x < 4 ? -1000.0f : 1000.0f; }) {
        DICOMLoader::Instance()->LoadSavedDICOM(MadeVolume(tissue));
        RunFor(1);
    }
    static void Switch(const char* function, bool isOn) {
        EXPECT_TRUE(DICOMUIManager::instance()->Switch(function, isOn)) << function;
    }
    /// In one of the windows.
    template <class T> static T& Find(const std::string& path) {
        // The part before the first slash names the window: for "Slicing/X/Slider" each place is
        // asked for "Slicing", and the first that has it is searched with the full path. If none
        // has it, the whole canvas is searched.
        const Engine::Transform& canvas = DICOMUIManager::instance()->Transform();
        for (const char* place : {"Windows", "LowWindows", "Cards/Within"}) { // the last on phones
            const auto windows = canvas.Find(place);
            if (windows && windows->Find(path.substr(0, path.find('/'))))
                return FindBelow<T>(*windows, path);
        }
        return FindBelow<T>(canvas, path);
    }
    static DICOMInfoHolder& Holder() { return *DICOMInfoHolder::instance(); }
    // Refers to the live state, so it changes with the tools; copy it to keep a view.
    static const DICOMVolumeScene& View() { return Holder()._GlobalInfo->_VolumeScene; }
};
