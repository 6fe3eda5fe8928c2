#pragma once

#include "engine/Template.h"
#include "engine/ui/ScrollView.h"

#include <functional>
#include <vector>

/// A list of any length in the scroll view on its object. It has only as many rows as can be seen, and fills
/// them again while it scrolls.
class LongList : public Engine::Component {
public:
    RECORD(LongList, _Row)

    /// Makes a row show what stands at this place of the list.
    std::function<void(Engine::SceneObject& row, int index)> OnShowRow;

    /// What a row takes of the list, since fingers need more room than mice.
    static float StepOf(float rowHeight);
    /// Begins at the top again.
    void Show(int count, float rowHeight);
    /// After what the rows show has changed.
    void Refresh();
    /// Scrolls as far as needed to have this row in view.
    void Reveal(int index);

protected:
    void OnLateUpdate(float seconds) override;

private:
    struct Row {
        Engine::Handle<Engine::AnchoredRect> area;
        int index = -1; // of what it shows
    };

    Engine::AnchoredRect& Content() const;
    void Place(Row& row, int index);

    Engine::Template _Row;
    std::vector<Row> _rows; // each shows every so manieth one
    int _count = 0;
    float _rowHeight = 0; // with the room behind it
};
