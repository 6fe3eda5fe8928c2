#pragma once

/// For templates: the volume and what cuts it.
void RegisterDicomComponents();
