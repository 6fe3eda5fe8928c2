#include "tools/Components.h"

#include "engine/Template.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"

using namespace Brantor::Tools;

void RegisterToolComponents() { Engine::RegisterComponents<GenericToolsManager, PaintTool>(); }
