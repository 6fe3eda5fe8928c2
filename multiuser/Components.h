#pragma once

/// Makes the component types of this folder known to templates.
void RegisterRoomComponents();
