/*
 * Places pins below the tool's object and takes them to and from saved scenes. New and loaded pins
 * both go through Add, which puts them into `_pins` in order, and finding, naming, saving and
 * resetting work on that list. Pins lie in the tool's space, but scenes hold their places as
 * shares of the volume's sides, so saving and loading convert them.
 */
#include "dicom/tools/Pin.h"

#include "dicom/tools/Limits.h"
#include "engine/Scene.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

struct PinInfo {
    Vector3 _PinPosition{0};
    Quaternion _PinRotation{1, 0, 0, 0};
    Color _PinColor;
    std::string _PinText;
    RECORD(PinInfo, _PinPosition, _PinRotation, _PinColor, _PinText)
};
struct PinData : ToolInstanceData {
    // Optional, so that a scene without the list, which LoadTool refuses, differs from one with no
    // pins.
    std::optional<std::vector<PinInfo>> _Pins;
    Vector3 _PinsScale{1};
    RECORD_ON(ToolInstanceData, PinData, _Pins, _PinsScale)
};

} // namespace

/// Upright before the user now; from here on it turns with the volume.
VolumeMark Pin::NewMark() const {
    VolumeMark mark = VolumeTool::NewMark();
    // The mark's rotation is used below this same object, so the inverse cancels the tool's own
    // turn: at 90 degrees about an axis the mark gets -90.
    mark.rotation = glm::normalize(glm::inverse(Transform().Rotation()));
    return mark;
}

Handle<PinBehaviour> Pin::Find(const std::string& name) const {
    const auto found =
        std::ranges::find(_pins, name, [](const Handle<PinBehaviour>& pin) { return pin->Name; });
    return found == _pins.end() ? nullptr : *found;
}

void Pin::PlaceTool(const Vector3& place, const VolumeMark& mark) {
    // A name that is here already is refused, so placing the same mark twice leaves one pin.
    if (_pins.size() >= VolumeLimits::Pins || !IsNear(ToShare(place)) || Find(mark.name))
        return;
    PinBehaviour& pin = Add(mark.name, mark.color);
    pin.Transform().SetLocalPosition(place);
    pin.Transform().SetLocalRotation(mark.rotation);
}

PinBehaviour& Pin::Add(const std::string& name, const Color& color) {
    PinBehaviour& pin = *_ToolTemplate.Instantiate<PinBehaviour>(Scene(), &Transform());
    pin.Initialize(color);
    pin.Name = name;
    // Passes on what is typed in a pin together with that pin, so one listener on the tool hears
    // all of them.
    pin.OnTyped.Add(*this, [this, pin = Handle(&pin)](const std::string& text) { OnTyped(*pin, text); });
    _pins.push_back(pin);
    return pin;
}

std::vector<std::string*> Pin::Names() {
    // These point into the pins themselves, so they hold only until Reset or LoadTool destroys
    // those.
    std::vector<std::string*> names;
    for (const Handle<PinBehaviour>& pin : _pins)
        names.push_back(&pin->Name);
    return names;
}

void Pin::Reset() {
    // The list is emptied before the first pin is destroyed, so nothing finds a dying pin in it.
    for (const Handle<PinBehaviour>& pin : std::exchange(_pins, {}))
        pin->Object().Destroy();
}

std::string Pin::SerializeToolData() const {
    PinData data{{"Pin", IsVisible()}, std::vector<PinInfo>()};
    for (const Handle<PinBehaviour>& pin : _pins) {
        const Engine::Transform& place = pin->Transform();
        data._Pins->push_back(
            {ToShare(place.LocalPosition()), place.LocalRotation(), pin->PinColor(), pin->PinText()});
        data._PinsScale = ToShare(place.LocalScale());
    }
    return ToJson(data, {.base = BaseMembers::Last});
}

Result<> Pin::LoadTool(const JsonValue& saved) {
    PinData data;
    Json::Read(saved, data);
    const auto isSound = [](const PinInfo& info) {
        // LoadTool normalizes this later, which a length near 0 would spoil. A NaN fails both
        // comparisons.
        const float turn = glm::length(info._PinRotation);
        return IsNear(info._PinPosition) && turn > 0.5f && turn < 2 &&
               info._PinText.size() <= VolumeLimits::TextOfPin;
    };
    // All pins are checked before Reset, as the old ones can't be brought back after it.
    if (!data._Pins || data._Pins->size() > VolumeLimits::Pins || !std::ranges::all_of(*data._Pins, isSound))
        return Error("The pins are damaged.");
    Reset();
    for (const PinInfo& info : *data._Pins) {
        // Scenes hold no names, so loaded pins are called "0", "1" and so on, by their places in
        // the list that Reset has emptied.
        PinBehaviour& pin = Add(std::to_string(_pins.size()), info._PinColor);
        pin.Transform().SetLocalPosition(FromShare(info._PinPosition));
        pin.Transform().SetLocalRotation(glm::normalize(info._PinRotation));
        pin.SetPinText(info._PinText);
    }
    SetVisible(data._ToolIsVisible);
    return {};
}

} // namespace Brantor::Tools
