/*
 * Hands the label on its own object to LanguagesController on creation, together with the text's
 * id.
 */
#include "ui/languages/TranslatedLabel.h"

#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "ui/languages/LanguagesController.h"

void TranslatedLabel::OnCreated() {
    Languages::LanguagesController::Instance()->Translate(*Object().Get<Engine::Label>(), _id);
}
