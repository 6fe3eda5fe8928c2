#pragma once

#include "engine/ui/ScrollView.h"

/// A scroll view inside others. A drag that goes across its own direction belongs to those around it.
class NestedChildScrollRect : public Engine::ScrollView {
public:
    RECORD_ON(Engine::ScrollView, NestedChildScrollRect)

    /// For every component of type `T` on the objects above, the nearest first.
    template <class T, class Function> void DoForParents(const Function& action);

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent& event) override;

private:
    bool routeToParent = false; // during this drag
};

template <class T, class Function> void NestedChildScrollRect::DoForParents(const Function& action) {
    for (Engine::Transform* at = Transform().Parent(); at; at = at->Parent()) {
        const std::vector<Engine::Component*> components = at->Object().Components();
        for (Engine::Component* component : components) {
            if (T* handler = dynamic_cast<T*>(component))
                action(*handler);
        }
    }
}
