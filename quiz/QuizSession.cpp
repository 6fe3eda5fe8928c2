/*
 * Holds the state of an open quiz: it registers itself on construction, reads the questions in the
 * user's language, and brings views of the model onto the screen. Questions and views are
 * independent of each other; ChangeQuizLanguage replaces the former without touching the model.
 * The model holder is passed in and must exist before the session.
 */
#include "quiz/QuizSession.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/content/LoadedModels.h"
#include "engine/Runtime.h"
#include "engine/files/Embedded.h"
#include "engine/files/Files.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;
using Languages::LanguagesController;

namespace {

struct Open : Tracked {
    Handle<QuizSession> session;
};

Handle<QuizSession>& TheOpenOne() { return Runtime::Current().Single<Open>()->session; }

/// In the user's language. Where it has none they come in English: as they were fetched, or those of the
/// sample body. None for a language that shall have no quiz.
std::optional<std::string> ReadQuestions() {
    const Handle<Languages::Language> language = LanguagesController::Instance()->_SelectedLanguage;
    const int hasQuiz = language ? language->HasQuiz() : 0;
    if (hasQuiz < 0)
        return std::nullopt;
    std::vector<std::filesystem::path> files{Runtime::Current().DataFolder() / "English.xml"};
    // Only a value above zero puts the language's own file before the English one; the first file
    // that can be read wins.
    if (hasQuiz > 0)
        files.insert(files.begin(), language->QuizFile());
    for (const std::filesystem::path& file : files) {
        if (const Result<std::string> text = ReadFile(file))
            return *text;
    }
    return ReadEmbedded("content/quiz/English.xml");
}

} // namespace

Handle<QuizSession> QuizSession::Instance() { return TheOpenOne(); }

// The newest session becomes the one that Instance() returns.
QuizSession::QuizSession(SceneObject& modelHolder) : _ModelHolder(modelHolder) { TheOpenOne() = this; }

void QuizSession::ChangeQuizLanguage() {
    const std::optional<std::string> questions = ReadQuestions();
    if (!questions)
        return;
    // Emptied first, because loading appends to the questions that are there.
    _questions = {};
    _questions.LoadQuestionsXml(*questions);
}

void QuizSession::SpawnRegional(const std::string& regionalId, Action<> oncomplete) {
    const auto wait = [](bool waits) {
        LoadingUIManager::TryRunInstanceMethod(
            [=](LoadingUIManager& screen) { screen.EnableLoadingScreen(waits); });
    };
    wait(true);
    // Renewed before the answer is drawn from it below, so that uncovering the screen belongs to
    // the latest request.
    _view = Errand(*this);
    RegionalManager::Instance()->SpawnNewRegionalById(
        regionalId, [oncomplete, uncover = _view.Answer([wait] { wait(false); })] {
            // Not bound to the errand, so it runs for each request that completes, and before the
            // screen is uncovered.
            oncomplete();
            uncover();
        });
}

void QuizSession::PrepareRegional(const std::string& regionalId) {
    const std::vector<TextAsset>& views = RegionalManager::Instance()->_regionalXmlFiles;
    // Views are found by the name of their text asset; one that can't be read leads to an empty
    // list, and nothing is loaded.
    const auto found = std::ranges::find(views, regionalId, &TextAsset::name);
    const Result<RegionalView> view = RegionalView::Read(found == views.end() ? "" : found->text);
    for (const RegionalView::Part& part : view ? view->parts : std::vector<RegionalView::Part>()) {
        if (const PartInfo* info = AnatomyDataManager::Instance()->_partInfos.Find(part.id))
            LoadedModels::Instance()->Load(info->_Address);
    }
}
