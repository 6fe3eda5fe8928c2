#pragma once

#include "anatomy_ui/scenes/AnatomyQuestionPanel.h"
#include "anatomy_ui/scenes/AnatomyScenesPanel.h"
#include "core/scheduling/Manager.h"
#include "scenes/AnatomyQuestionManager.h"
#include "ui/windows/ItemTextInfo.h"

#include <memory>
#include <string>
#include <vector>

/// Lets an author write questions about the body: those that exist stand in the window of scenes, and a
/// window of its own collects the right answers.
class AnatomyQuestionUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<AnatomyQuestionUIManager> Instance();

    /// While it is open, the body stays on the screen.
    void OpenOrClosePanel(const std::string& title, bool isOpen);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void InitializeQuestionPanel();
    void FollowStore();
    void AskForName();
    void Write(const std::string& name);
    void Modify(const std::string& name);
    void Cancel();

    void CreateSelectedObjectButton(const std::string& id);
    void DeleteSelectionButton(const std::string& id);
    void ClearSelectionButtonList();

    using Item = std::shared_ptr<ThumbnailGrid::Item>;
    struct Question {
        CommonFile file; // here, with its copy in the cloud, or only there
        Item item;
    };
    /// What is new, and what has changed on any device.
    void ListQuestions();
    Item CreateQuestionXmlButton(const CommonFile& file);
    /// The same for one here whose content has changed.
    void TakeSaved(const std::string& name);
    void ShowQuestions();
    void FillItem(ItemButtonInfo& item, const CommonFile& file);
    void AskToDelete(const std::string& name);

    Engine::Handle<AnatomyQuestionPanel> _anatomyQuestionPanel;
    Engine::Handle<AnatomyScenesPanel> _anatomyScenesPanel;
    Engine::Handle<ItemTextInfo> _TitleText;
    std::vector<Engine::Handle<Engine::SceneObject>> _SelectedButtonsList; // named after their parts
    std::vector<Question> _questions;
};
