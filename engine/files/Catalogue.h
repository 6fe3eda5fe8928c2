#pragma once

#include "engine/Record.h"

#include <cstdint>
#include <string>
#include <vector>

// A catalogue lists assets that are fetched when they are needed. On a server, and as it is built, stand side
// by side:
//     catalog_main.json          the record below, as JSON
//     catalog_main.hash          its SHA-256, as 64 hexadecimal digits
//     payloads/HASH              the assets' bytes, each named after its own SHA-256
//     number                     changes with all of these; decimal, above 0
//
// What the bytes are depends on the asset's kind:
//     text         anything
//     sprite       a PNG or JPEG, or a document of sprites (engine/drawing/Sprite.h) that has one of the
//                  asset's name
//     texture      a PNG or JPEG
//     material     as in engine/drawing/Material.h
//     model        a binary glTF file, as in engine/drawing/Mesh.h
//     movement     as in engine/drawing/Movement.h
//     template     as in engine/Template.h
//     clip         an `AnimationState` as a document (`Authored::ReadDocument`)
//     controller   an `AnimationController` as a document

namespace Engine {

struct CatalogueEntry {
    std::string address; // by which everybody asks for it ("Assets/Items.xml")
    std::string kind;
    std::string name; // its own; an icon's is its id
    std::vector<std::string> labels;
    std::string hash; // of its payload, which several may share
    std::int64_t size = 0;
    std::vector<std::string> dependencies; // addresses of what is fetched along with it
    RECORD(CatalogueEntry, address, kind, name, labels, hash, size, dependencies)
};

struct Catalogue {
    std::vector<CatalogueEntry> entries;
    RECORD(Catalogue, entries)
};

} // namespace Engine
