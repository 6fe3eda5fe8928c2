/*
 * Brings up, in its constructor, the services that interface elements need, and gives tests
 * helpers to run routines and to place rects. The order is fixed: components are registered and
 * the interface data set before themes and languages start, the content catalogues are loaded
 * before the factory, and the canvas comes last. A derived constructor therefore finds everything
 * ready for making elements.
 */
#pragma once

#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/files/Assets.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "tests/KeptContent.h"
#include "tests/SceneTest.h"
#include "ui/Components.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

/// What windows stand on: interface data, themes, languages and the element factory, without the rest of the
/// application. Elements are made under `canvas`, a screen of 1280 x 720.
class InterfaceTest : public SceneTest {
protected:
    explicit InterfaceTest(const std::string& data = "data/interface/Desktop.xml",
                           Engine::StartOptions options = {.drawing = false})
        : SceneTest(options) {
        tasksTakeNoTime = true;
        Engine::RegisterInterfaceComponents();
        RegisterUiComponents();
        // Data for a phone or a tablet goes with the android product, which is set before the data
        // is read and the features start.
        if (data.ends_with("Phone.xml") || data.ends_with("Tablet.xml"))
            Brantor::Platform::Current().product = Brantor::ProductType::android;
        // A constructor can't use ASSERT, so a failed read is reported with its reason and the
        // rest goes on without new data being set.
        auto read = runtime->Assets().Read<UIInitializationSettings>(data);
        EXPECT_TRUE(read) << (read ? "" : read.Why());
        if (read)
            SetUIData(*read);

        using Brantor::Scheduling::Coroutines::CoroutineInvoker;
        Scene().Create("CoroutineInvoker").Add<CoroutineInvoker>();
        Run(ThemeManager::Instance()->InitializeFeature());
        Run(Languages::LanguagesController::Instance()->InitializeFeature());
        KeepBuiltContent();
        // The order in which a folder's entries come is unspecified, so no catalogue may count on
        // another being loaded before it.
        for (const auto& catalogue :
             std::filesystem::directory_iterator(runtime->RemoteAssets().CatalogueFolder()))
            Run(RemoteContentLoader::LoadCatalog(catalogue.path().string()));
        Run(Brantor::AppUIManager::Instance()->InitializeFeature());
        canvas = Scene().CreateRect("Canvas");
        canvas->Add<Engine::Canvas>();
    }

    /// To its end.
    void Run(Engine::Routine routine) {
        const Engine::Running running = Scene().Routines().Start(std::move(routine));
        for (int frame = 0; frame < 1000 && !running.HasEnded(); ++frame)
            Frame();
        EXPECT_TRUE(running.HasEnded());
    }
    // Anchors and pivot lie at the upper left corner and y is turned round, so `at` counts
    // downwards from the top of the canvas: {24, 76} becomes the position {24, -76}.
    Engine::AnchoredRect& Placeholder(const Engine::Vector2& at, const Engine::Vector2& size) {
        auto& place = static_cast<Engine::AnchoredRect&>(
            Scene().CreateRect("Placeholder", &canvas->Transform()).Transform());
        place.SetAnchors({0, 1}, {0, 1});
        place.SetPivot({0, 1});
        place.SetAnchoredPosition({at.x, -at.y});
        place.SetSizeDelta(size);
        return place;
    }
    Brantor::AppUIManager& Factory() { return *Brantor::AppUIManager::Instance(); }
    const UIInitializationSettings& Data() { return UIData(); }

    Handle<Engine::SceneObject> canvas;
};
