#pragma once

#include "engine/Result.h"
#include "engine/Scene.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

// A template is an XML document under `content/templates`, or one object in it with all that is below:
//
//     <Object name="Card" size="320 200">
//         <Image sprite="window" color="#17212BF2"/>
//         <GroupFade/>
//         <CardWindow title="Header/Title" rows="Rows"/>
//         <Object name="Header" anchors="0 1 1 1" pivot="0.5 1" size="0 52">
//             <Object name="Title" fill="16 0 16 0"><Label text="QX0412" size="20"/></Object>
//         </Object>
//         <Object name="Rows" use="ListOfRows" fill="0 0 0 52"/>
//     </Object>
//
// An object has rectangle values, or stands in a rectangle, and then is one. Its other elements are
// components, whose values are their members; "Header/Title" is a path from this object to another one.
// "ListOfRows" is another document, copied to this place. What stands below such an object changes the parts
// and components of the copy that have the same name, and adds all others. An object with `template="true"`
// isn't copied: it is one for others.
//
// Values of an object: name, active, layer, tag, position, rotation, scale, use (another template's name).
// Values of a rectangle: anchors (min x, min y, max x, max y; or x and y for a point), pivot, at (anchored
// position), size (size delta), fill (distances from the parent's left, bottom, right and top edge; sets
// anchors 0 0 1 1 unless these are given), rect (nothing but that it is one).
//
// Values of a component are written as its member's name, with or without a leading "_". Kinds: flags,
// numbers, texts, enumerators by name, vectors and colours ("1 0.5", "#RRGGBBAA"), sprites by name, templates
// (a path in this document, or another document's name), handles to objects or components (a path from the
// component's object; "." is itself, "../Name" goes up). Lists and records are child elements named like the
// member, one for each item: an element with a `value` attribute for plain kinds, else with the record's
// members as attributes or elements.

namespace Engine {

/// Something to copy into the scene as often as wanted. Cheap to copy; an empty one can be asked, not
/// instantiated.
class Template {
public:
    Template() = default;

    /// `where` names the document in messages.
    static Result<Template> Parse(std::string_view text, std::string_view where);

    explicit operator bool() const { return _document != nullptr; }
    std::string Name() const;
    friend bool operator==(const Template&, const Template&) = default;

    /// The creation hooks have run when this returns; the copy keeps the template's own local place.
    SceneObject& Instantiate(Scene& scene, Transform* parent = nullptr) const;
    /// The same, returning a component on the new object.
    template <class T> Handle<T> Instantiate(Scene& scene, Transform* parent = nullptr) const {
        return Instantiate(scene, parent).template Get<T>();
    }

    /// Makes a copy that never lives and logs all that is wrong, with file and line.
    bool Check(Scene& scene) const;

    struct Document;

private:
    friend class TemplateBuilder;
    std::shared_ptr<const Document> _document;
    const void* _element = nullptr;
};

/// Makes component types known to templates by their record's name:
/// `RegisterComponents<Image, Label, Button>()`. Done once at the start, in one list a folder.
class ComponentType;
void RegisterComponentType(std::string_view name, std::unique_ptr<ComponentType> type);
template <class... Types> void RegisterComponents();

} // namespace Engine

#include "engine/files/data/ComponentTypes.h"
