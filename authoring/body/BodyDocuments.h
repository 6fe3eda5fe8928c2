#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/ItemTable.h"
#include "authoring/body/BodySource.h"
#include "engine/Box.h"

#include <map>
#include <string>

namespace Content {

/// What each part takes up in the body, by item id.
using PartBounds = std::map<std::string, Engine::Box>;

DataHolder MakeItemTable(const BodySource& source);
LoadAnatomyData MakeStructure(const BodySource& source, const PartBounds& bounds);
/// The muscles of a layer, one a line.
std::string MakeMuscleLayer(const BodySource& source, int layer);

std::string PartIdOf(const SourceItem& item);
/// "Assets/Models/S01/S0107/N01710190.glb"
std::string ModelAddress(const SourceItem& part);
/// As scene objects are called that show it.
std::string ObjectName(const SourceItem& item);

} // namespace Content
