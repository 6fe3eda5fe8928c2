#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Template.h"
#include "engine/drawing/Picture.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "ui/windows/ItemButtonInfo.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// Fills a scrolling grid with thumbnails. Their buttons and pictures exist only near what is seen, so there
/// may be any number of them.
class ThumbnailGrid : public Engine::Component {
public:
    RECORD(ThumbnailGrid, _ItemRect, _ItemTemplate, _Message)

    struct Item {
        std::string name; // a word of the user's own
        Engine::Action<> onClicked;
        Engine::Action<ItemButtonInfo&> onMade;                       // adds what else it has
        std::function<Engine::Result<Engine::Picture>()> readPicture; // on a background task
        bool isStretched = false;                                     // the picture, to the whole frame
        Engine::Handle<ItemButtonInfo> button;                        // while it exists

        /// So that it is made anew.
        void Drop() const {
            if (button)
                button->Object().Destroy();
        }
    };
    using Items = std::vector<std::shared_ptr<Item>>;

    /// In place of those before. Who is in both keeps its button.
    void Show(Items items);
    /// After some have been dropped.
    void Refresh() { Show(_items); }

protected:
    void OnUpdate(float seconds) override;

private:
    Engine::GridLayout::Part InView() const;
    void Create(Item& item);
    void ShowPicture(const std::shared_ptr<Item>& item);

    Engine::Handle<Engine::AnchoredRect> _ItemRect; // the size of an item
    Engine::Template _ItemTemplate;
    Engine::Handle<Engine::Label> _Message; // as long as there are no items

    Items _items, _awaited;           // the latter without their pictures
    Engine::GridLayout::Part _inView; // places of those with a button
    int _picturesOnTheWay = 0;
};
