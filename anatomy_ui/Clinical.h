#pragma once

#include "engine/OrderedMap.h"
#include "engine/Routine.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

struct ClinicalHolder;

namespace Brantor::Anatomy {

/// From the table of clinical notes. What is shown are the texts of its id.
struct ClinicalInfo {
    std::string _diseaseInfo, _diseaseName, _diseaseId;
};

/// The clinical notes on the selected part's body system: a heading, and names that unfold their texts.
class Clinical : public Engine::Tracked {
public:
    /// Each name's toggle, then its text.
    const std::vector<Engine::Handle<UIInfoBase>>& _ClinicalButtonList() const { return _clinicalButtonList; }

    Engine::Routine LoadClinicalXml();
    /// Opens the view, or closes it.
    void LoadClinical(bool value);
    /// For the selected part, unless they are there.
    void LoadClinicalButtons();
    /// Makes them anew, since another part is selected.
    void DeleteClinicalButtons();

private:
    /// Unfolds a text, or folds it again. The place is that of its name in the list.
    void FlipNote(int place);
    void TakeTable(const ClinicalHolder& table);
    void AddHeading(const std::string& id);
    void AddNote(const std::string& id);

    Engine::OrderedMap<std::string, ClinicalInfo> _clinicalInfoDict;
    std::vector<Engine::Handle<UIInfoBase>> _clinicalButtonList;
    Engine::Handle<UIInfoBase> _ClinicalHeader;
};

} // namespace Brantor::Anatomy
