#pragma once

struct VolumeDataset;

/// Tells the user what a series lacked of which this volume was made, if anything.
void TellWhatLacked(const VolumeDataset& imported);
