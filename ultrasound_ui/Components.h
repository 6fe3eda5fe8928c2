#pragma once

/// Those that templates may name.
void RegisterUltrasoundUiComponents();
