#pragma once

/// Makes this folder's components known to templates.
void RegisterUiComponents();
