#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/widgets/ThumbnailGrid.h"
#include "ui/windows/ItemBadges.h"
#include "ui/windows/PanelBase.h"

/// The window of the scenes that the user has kept, with their categories as filters. Authors find their
/// questions there too.
class AnatomyScenesPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, AnatomyScenesPanel, _ScenesPanelHeader, _SceneExitButtonRect, _Sections,
              _SceneToggleRect, _QuestionsToggleRect, _CategoryButtonHolder, _CategoryButtonRect,
              _NewCategoryButton, _ScenesButtonHolder, _sceneButtonSize, _SaveButtonRect, _SaveAsButtonRect,
              _BadgeTemplate, _ScenePanel, _QuestionAnatomyPanel, _QuestionAnatomyContent,
              _CreateQuestionRect, _QuestionsMessage)

    Rect _ScenesPanelHeader, _SceneExitButtonRect; // places of title and close button
    Engine::Handle<Engine::ToggleGroup> _Sections; // not on phones
    Rect _SceneToggleRect, _QuestionsToggleRect;
    Rect _CategoryButtonHolder; // a row
    Rect _CategoryButtonRect;   // a place like all its toggles have
    Rect _NewCategoryButton;
    Engine::Handle<ThumbnailGrid> _ScenesButtonHolder;
    Rect _sceneButtonSize; // of its thumbnails
    Engine::Handle<Engine::Button> _SaveButtonRect, _SaveAsButtonRect;
    Engine::Template _BadgeTemplate; // a small button on a thumbnail

    Engine::Handle<Engine::SceneObject> _ScenePanel, _QuestionAnatomyPanel; // one of them is seen
    Engine::Handle<ThumbnailGrid> _QuestionAnatomyContent;
    Engine::Handle<Engine::Button> _CreateQuestionRect;
    Engine::Handle<Engine::Label> _QuestionsMessage;

    // What thumbnails of scenes and questions have in common.
    void AddBadge(const ItemButtonInfo& item, Engine::Transform& column, const std::string& icon,
                  Engine::Action<> onClicked) const {
        ::AddBadge(_BadgeTemplate, item, column, icon, std::move(onClicked));
    }
    /// On one that is only in the cloud.
    void AddDownloadSign(ItemButtonInfo& item) const;
};
