#pragma once

#include "engine/files/DicomFile.h"

#include <memory>
#include <vector>

/// A picture in one of a series' files.
struct ImageSequenceSlice {
    std::shared_ptr<const Engine::DicomFile> file;
    int picture = 0;

    const Engine::DicomPlace& Place() const { return *file->Header().pictures[std::size_t(picture)]; }
};

/// Pictures of one size that lie on top of one another, from the lowest to the highest: a right-handed volume
/// with their rows and columns.
struct ImageSequenceSeries {
    /// What lies at one height. A folder may hold a picture twice, and a series several times of one scan.
    struct Layer {
        double height = 0;                      // in millimetres
        std::vector<ImageSequenceSlice> copies; // the earliest first
    };
    std::vector<Layer> layers; // damaged pictures, too, where their places can still be told
    int unplaced = 0;          // damaged ones that lie nobody knows where

    const Engine::DicomHeader& Header() const { return layers.front().copies.front().file->Header(); }
    const Engine::DicomPlace& Place() const { return layers.front().copies.front().Place(); }
};

/// One for each series, in the order of their names. Pictures of another size or direction than most of their
/// series are left out, as are those without a place.
std::vector<ImageSequenceSeries> SeriesIn(const std::vector<std::shared_ptr<const Engine::DicomFile>>& files);
