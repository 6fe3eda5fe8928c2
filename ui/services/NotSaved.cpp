/*
 * Puts the reason of a failed write into words for the user. Text builds the sentence, and Tell
 * logs the reason and shows that sentence as a toast. The other two ask RemoteAssets, where an
 * empty reason means that storing isn't the trouble.
 */
#include "ui/services/NotSaved.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/RemoteAssets.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;
using Languages::Translated;

std::string NotSaved::Text(const std::string& why) {
    // This reason stands alone; any other follows the general sentence on a new line.
    if (why == NoRoom)
        return Translated(NoRoom);
    return Translated("It couldn’t be saved on this device") + ".\n" + Translated(why);
}

void NotSaved::Tell(const std::string& why) {
    // The log gets the untranslated reason, even when there is no toast.
    Log::Warning(why);
    constexpr float Shown = 5;
    if (const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance())
        toast->ShowToastMessage(Text(why), Shown);
}

std::string NotSaved::WhyContentWaits() {
    return Translated(
        Runtime::Current().RemoteAssets().WhyNotKept().empty()
            ? "The connection is broken. As soon as it is back, the rest comes by itself."
            : "There is no room left on this device. As soon as there is, the rest comes by itself.");
}

std::string NotSaved::WhyContentLacks() {
    const std::string& why = Runtime::Current().RemoteAssets().WhyNotKept();
    return why.empty() ? Translated("QX0520") : Text(why);
}
