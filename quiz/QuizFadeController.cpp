/*
 * Goes through the spawned parts, fading in those that are or contain a right answer and fading
 * out the rest.
 */
#include "quiz/QuizFadeController.h"

#include "anatomy/AnatomyDataManager.h"

#include <algorithm>

using Brantor::Anatomy::AnatomyDataManager;

// With no right ids, any_of is false for each part, and everything fades out.
void QuizFadeController::FadeOther(const std::vector<std::string>& rightIds) {
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const auto& [id, part] : data->_SpawnedParts) {
        const auto isWithin = [&](const std::string& right) { return data->WholePartOf(right) == id; };
        std::ranges::any_of(rightIds, isWithin) ? FadeInPart(id) : FadeOutPart(id);
    }
}
