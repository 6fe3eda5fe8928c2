/*
 * Keeps one chosen option, shows its text in a caption and opens a list to choose another. Open
 * saves the list's authored place, lays an unseen cover behind it, copies an entry for each option
 * and fits the list below or above the field; Close undoes all this. A choice by pointer or key
 * goes through Choose, which closes first and then sets the value. Entries stand in the order of
 * the options, so one index serves both, and a change of the options closes the list.
 */
#include "engine/ui/Dropdown.h"

#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr float Gap = 4; // between field and list, and at the canvas's edge

// Covers the canvas behind the open list, so that a press beside the list closes it.
struct Elsewhere : Component, PointerDownHandler, ClickHandler, WheelHandler {
    Handle<Dropdown> dropdown;
    void OnPointerDown(const PointerEvent&) override {
        if (dropdown)
            dropdown->Close();
    }
    // Takes the click and does nothing; the dropdown, its parent, would toggle the list with one.
    void OnClick(const PointerEvent&) override {}
    void OnWheel(const PointerEvent&) override {}
};

/// Both come from the same template.
void CopyLook(const Transform& from, Transform& to) {
    const Handle<Graphic> source = from.Object().Get<Graphic>(), target = to.Object().Get<Graphic>();
    // The base colour, not the shown one: a tint from the model's present state must not become
    // part of the copy's own colour.
    if (source && target)
        target->SetColor(source->BaseColor());
    const Handle<Label> text = from.Object().Get<Label>(), copy = to.Object().Get<Label>();
    if (text && copy) {
        copy->SetFontSize(text->FontSize());
        copy->SetStyle(text->Style());
        copy->SetAlignment(text->Alignment());
    }
    const Handle<Selectable> model = from.Object().Get<Selectable>(), same = to.Object().Get<Selectable>();
    if (model && same)
        same->SetColors(model->Colors());
    // Children are paired by place; the smaller count keeps the walk within both trees if one has
    // extra children.
    const std::size_t count = std::min(from.Children().size(), to.Children().size());
    for (std::size_t i = 0; i < count; ++i)
        CopyLook(*from.Children()[i], *to.Children()[i]);
}

/// The label at the same place in the copy as the model's own.
Handle<Label> FindSame(const Transform& model, const Label& label, const Transform& copy) {
    // Sibling indices from the label up to the model, then followed backwards from the copy. A
    // label that is child 1 of the model's child 0 gives 1, 0 and is found by going to child 0,
    // then 1. The copy must have children at these places.
    std::vector<int> path;
    for (const Transform* at = &label.Transform(); at && at != &model; at = at->Parent())
        path.push_back(at->SiblingIndex());
    const Transform* at = &copy;
    for (auto step = path.rbegin(); step != path.rend(); ++step)
        at = at->Children()[std::size_t(*step)];
    return at->Object().Get<Label>();
}

} // namespace

void Dropdown::SetOptions(std::vector<DropdownOption> options) {
    // The entries on show belong to the old options and carry their indices, so they have to go
    // first.
    Close();
    _options = std::move(options);
    // With three options a value of 5 becomes 2; without options it is 0, as the inner max keeps
    // the upper bound from falling below the lower. Nobody is notified.
    _value = std::clamp(_value, 0, std::max(0, int(_options.size()) - 1));
    ShowCaption();
}

void Dropdown::AddOptions(const std::vector<DropdownOption>& options) {
    std::vector<DropdownOption> all = _options;
    all.insert(all.end(), options.begin(), options.end());
    SetOptions(std::move(all));
}

void Dropdown::Set(int value, bool notify) {
    // Clamped before comparing, so that 9 with the last of three chosen counts as no change and
    // raises no event.
    value = std::clamp(value, 0, std::max(0, int(_options.size()) - 1));
    if (value == _value)
        return;
    _value = value;
    ShowCaption();
    if (notify)
        OnValueChanged(value);
}

void Dropdown::ShowCaption() {
    if (_caption)
        _caption->SetText(_options.empty() ? "" : _options[std::size_t(_value)].text);
}

void Dropdown::Open() {
    const Handle<Canvas> canvas = Canvas::Of(Transform());
    if (_isOpen || !_list || !_entry || _options.empty() || !canvas || !IsActive() || !IsUsable())
        return;
    _isOpen = true;
    // Has to be read before PlaceList moves the list; Close puts it back.
    _authoredPlace = {_list->AnchorMin(), _list->AnchorMax(), _list->AnchoredPosition(), _list->SizeDelta(),
                      _list->Pivot()};

    // Cover and list get canvases of the same order, where the one that became active later lies
    // in front. So the cover has to be there before the list is switched on.
    _elsewhere = Scene().CreateRect("Elsewhere", &Transform());
    _elsewhere->Add<LayoutElement>().SetIgnored(true);
    // Image paints nothing without alpha, yet still takes rays, which the cover needs to be hit.
    _elsewhere->Add<Image>().SetColor(Color::Clear());
    _elsewhere->Add<Elsewhere>().dropdown = this;
    AnchoredRect& behind = *AsRect(&_elsewhere->Transform());
    behind.SetSize(AsRect(&canvas->Transform())->Size() * 2.0f); // enough, wherever its middle is
    PutBeforeAll(*_elsewhere);

    _list->Object().SetActive(true);
    PutBeforeAll(_list->Object());
    AddEntries();
    PlaceList();
}

/// As a canvas of its own it lies before the rest, and no mask around the field cuts it off.
void Dropdown::PutBeforeAll(SceneObject& object) const {
    const Handle<Canvas> canvas = object.Get<Canvas>(), outer = Canvas::Of(Transform());
    (canvas ? *canvas : object.Add<Canvas>()).SetOrder(outer->Order());
}

void Dropdown::AddEntries() {
    const Handle<Toggle> model = _entryLabel ? _entryLabel->Object().FindInParents<Toggle>() : nullptr;
    const Handle<ScrollView> view = _list->Object().FindInChildren<ScrollView>();
    // New entries go beside the model if there is one, else into the scroll view's content, else
    // straight into the list.
    Engine::Transform* parent = model                     ? model->Transform().Parent()
                                : view && view->Content() ? view->Content().Get()
                                                          : _list.Get();
    for (int option = 0; option < int(_options.size()); ++option) {
        const Handle<Toggle> entry = _entry.Instantiate<Toggle>(Scene(), parent);
        Require(bool(entry), "The entry of a dropdown has a toggle");
        if (model) {
            CopyLook(model->Transform(), entry->Transform());
            AsRect(&entry->Transform())->SetHeight(AsRect(&model->Transform())->Height());
        }
        // The copy may still be switched off here, hence the search among inactive ones too.
        const Handle<Label> label = model ? FindSame(model->Transform(), *_entryLabel, entry->Transform())
                                          : entry->Object().FindInChildren<Label>(Inactive::Include);
        if (label)
            label->SetText(_options[std::size_t(option)].text);
        entry->SetIsOnWithoutNotify(option == _value);
        // Added after the first state is set. The toggle's new state is ignored: a press on the
        // present choice switches it off, but still closes the list and leaves the value as it is.
        entry->OnValueChanged.Add(*this, [this, option](bool) { Choose(option); });
        entry->Object().SetActive(true);
        _entries.push_back(entry);
    }
}

void Dropdown::PlaceList() {
    const AnchoredRect& field = static_cast<AnchoredRect&>(Transform());
    const Handle<Canvas> outer = Canvas::Of(field);
    const Rect screen = AsRect(&outer->Transform())->LocalRect(), own = field.LocalRect();
    const auto heightOf = [&](float y) {
        return outer->Transform().PointToLocal(field.PointToWorld({own.x, y, 0})).y;
    };
    // Room in units of the canvas, less a gap at the field and one at the edge. On a canvas from
    // -300 to 300, a field from -200 to -170 has 92 below and 462 above; a list 150 high then
    // opens above.
    const float below = heightOf(own.y) - screen.y - 2 * Gap,
                above = screen.Top() - heightOf(own.Top()) - 2 * Gap;

    // The entries are new, so heights read before this layout would be out of date.
    LayOutNow(*_list);
    const Handle<ScrollView> view = _list->Object().FindInChildren<ScrollView>();
    float height = _list->Height();
    // Content plus what the list has around its viewport: 200 high with a viewport of 190 and
    // content of 90 shrinks to 100.
    if (view && view->Content() && view->Viewport()) // no higher than its entries need
        height = std::min(height, view->Content()->Height() + height - view->Viewport()->Height());
    const bool isBelow = height <= below || below >= above;
    height = std::min(height, std::max(below, above));

    // Below, the list's top hangs from its parent's bottom edge; above, its bottom stands on the
    // top edge. Horizontal anchors and pivot stay as authored.
    const float edge = isBelow ? 0 : 1;
    _list->SetAnchors({_list->AnchorMin().x, edge}, {_list->AnchorMax().x, edge});
    _list->SetPivot({_list->Pivot().x, 1 - edge});
    _list->SetHeight(height);
    _list->SetAnchoredPosition({_list->AnchoredPosition().x, isBelow ? -Gap : Gap});
    if (view && _value < int(_entries.size()))
        view->Show(static_cast<AnchoredRect&>(_entries[std::size_t(_value)]->Transform()));
}

void Dropdown::Close() {
    // Marked as closed before anything is torn down, so that a further call, as from OnDisabled,
    // ends here.
    if (!std::exchange(_isOpen, false))
        return;
    _highlighted = -1;
    for (const Handle<Toggle>& entry : std::exchange(_entries, {})) {
        if (entry)
            entry->Object().Destroy();
    }
    if (_elsewhere)
        _elsewhere->Destroy();
    if (!_list)
        return;
    _list->Object().SetActive(false);
    // Without this a list cut to 92 for lack of room would start from 92 at the next opening. The
    // size is relative to the anchors, so these come first.
    _list->SetAnchors(_authoredPlace.anchorMin, _authoredPlace.anchorMax);
    _list->SetPivot(_authoredPlace.pivot);
    _list->SetSizeDelta(_authoredPlace.size);
    _list->SetAnchoredPosition(_authoredPlace.position);
}

void Dropdown::Choose(int option) {
    // Closed first, so that handlers of the new value find the list shut and may change the
    // options. The option is passed by value and outlives the entry whose handler called.
    Close();
    SetValue(option);
}

void Dropdown::Highlight(int option) {
    const auto entry = [this](int index) {
        return index >= 0 && index < int(_entries.size()) ? _entries[std::size_t(index)] : nullptr;
    };
    if (const Handle<Toggle> before = entry(_highlighted))
        before->OnFocusLost();
    // Stops at both ends instead of going round. Needs at least one entry, which an open list has,
    // as Open refuses without options.
    _highlighted = std::clamp(option, 0, int(_entries.size()) - 1);
    if (const Handle<Toggle> now = entry(_highlighted)) {
        now->OnFocused(true);
        if (const Handle<ScrollView> view = now->Object().FindInParents<ScrollView>())
            view->Show(static_cast<AnchoredRect&>(now->Transform()));
    }
}

void Dropdown::OnClick(const PointerEvent& event) {
    if (event.button != MouseButton::Left)
        return;
    if (_isOpen)
        Close();
    else
        Open();
}

bool Dropdown::OnSubmit() {
    Open();
    return true;
}

bool Dropdown::OnKey(const InputEvent& event) {
    if (!_isOpen || event.kind != InputEvent::Kind::KeyDown)
        return false;
    // Until a key has moved the highlight, the present value is the start: with 2 chosen, Down
    // goes to 3, while Enter just closes.
    const int from = _highlighted < 0 ? _value : _highlighted;
    switch (event.key) {
    case Key::Down:
        Highlight(from + 1);
        return true;
    case Key::Up:
        Highlight(from - 1);
        return true;
    case Key::Home:
        Highlight(0);
        return true;
    case Key::End:
        Highlight(int(_entries.size()) - 1);
        return true;
    case Key::Enter:
    case Key::Space:
        Choose(from);
        return true;
    case Key::Escape:
        Close();
        return true;
    case Key::Tab:
        // Closes, but reports the key as not handled, so that it can still serve others.
        Close();
        return false;
    default:
        return false;
    }
}

void Dropdown::OnCreated() {
    Selectable::OnCreated();
    _value = std::clamp(_value, 0, std::max(0, int(_options.size()) - 1));
    ShowCaption();
    if (_list)
        _list->Object().SetActive(false);
}

void Dropdown::OnDisabled() {
    Close();
    Selectable::OnDisabled();
}

} // namespace Engine
