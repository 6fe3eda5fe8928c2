#include "modules/MissingParts.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy_ui/views/SystemNames.h"
#include "engine/Runtime.h"
#include "engine/files/RemoteAssets.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>

namespace Brantor {

using namespace Engine;

namespace {

/// "Skeletal 94/206, Joints 3/40"; empty when nothing is on its way.
std::string WhatIsMissing() {
    const Handle<Anatomy::AnatomyDataManager> data = Anatomy::AnatomyDataManager::Instance();
    std::string list;
    for (const auto& [id, system] : data->_systemInfos) {
        const auto missing = std::ranges::count_if(
            system._PartListIds, [&](const std::string& part) { return data->IsExpected(part); });
        if (missing > 0)
            list += (list.empty() ? "" : ", ") + Languages::Translated(Anatomy::NameOfSystem(id)) + " " +
                    std::to_string(missing) + "/" + std::to_string(system._PartListIds.size());
    }
    return list;
}

} // namespace

Handle<MissingParts> MissingParts::Instance() { return Runtime::Current().Single<MissingParts>(); }

void MissingParts::TellUntil(Running arrival) {
    _arrivals.push_back(std::move(arrival));
    if (_telling.HasEnded())
        _telling = Runtime::Current().Scene().Routines().Start(Tell());
}

bool MissingParts::HaveAllCome() {
    std::erase_if(_arrivals, [](const Running& arrival) { return arrival.HasEnded(); });
    return _arrivals.empty();
}

Routine MissingParts::Tell() {
    // A toast takes a second to come and one to go, and its end would take the next one along.
    constexpr float Shown = 8, Between = 12;
    while (!HaveAllCome()) {
        const std::string missing = WhatIsMissing();
        const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
        const RemoteAssets& assets = Runtime::Current().RemoteAssets();
        // Where the disk is full, the program says so, once.
        if (toast && !missing.empty() && assets.IsInterrupted() && assets.WhyNotKept().empty())
            toast->ShowToastMessage(NotSaved::WhyContentWaits() + "\n" + missing, Shown);
        co_await Seconds(Between);
    }
}

} // namespace Brantor
