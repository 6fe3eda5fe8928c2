#pragma once

void RegisterToolComponents();
