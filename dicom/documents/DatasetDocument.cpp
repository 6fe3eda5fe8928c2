/*
 * Writes and reads a dataset that stands alone, with nothing around its JSON, by handing the work
 * to DatasetJson.
 */
#include "dicom/documents/DatasetDocument.h"

#include "dicom/documents/DatasetJson.h"

using namespace Engine;

Result<> DatasetDocument::Write(const VolumeDataset& dataset,
                                const std::function<Result<>(std::string_view)>& take) {
    return DatasetJson::Pack("", dataset, "", take);
}

Result<VolumeDataset> DatasetDocument::Read(std::string_view packed) {
    VolumeDataset dataset;
    PackedJson json(packed);
    DatasetJson::Read(json, packed.size(), dataset);
    // DatasetJson::Read returns nothing, so whether it went well is asked here.
    if (Result<> read = json.Finish(); !read)
        return Error(read.Why());
    return dataset;
}
