/*
 * Gives the DICOM library a small built-in table of elements and their kinds when it has loaded no
 * dictionary of its own, so that data without stated kinds can still be interpreted.
 */
#include "engine/files/dicom/Dictionary.h"

#include <dcmtk/config/osconfig.h>

#include <dcmtk/dcmdata/dctk.h>

namespace Engine {

namespace {

const struct {
    DcmTagKey tag;
    // PixelData is listed as EVR_ox, because it can hold either bytes or words.
    DcmEVR kind;
} Elements[] = {
    {DCM_ImageType, EVR_CS},
    {DCM_Modality, EVR_CS},
    {DCM_SeriesInstanceUID, EVR_UI},
    {DCM_AcquisitionNumber, EVR_IS},
    {DCM_InstanceNumber, EVR_IS},
    {DCM_ImagePositionPatient, EVR_DS},
    {DCM_ImageOrientationPatient, EVR_DS},
    {DCM_PixelSpacing, EVR_DS},
    {DCM_SamplesPerPixel, EVR_US},
    {DCM_PhotometricInterpretation, EVR_CS},
    {DCM_PlanarConfiguration, EVR_US},
    {DCM_NumberOfFrames, EVR_IS},
    {DCM_Rows, EVR_US},
    {DCM_Columns, EVR_US},
    {DCM_BitsAllocated, EVR_US},
    {DCM_BitsStored, EVR_US},
    {DCM_HighBit, EVR_US},
    {DCM_PixelRepresentation, EVR_US},
    {DCM_RescaleIntercept, EVR_DS},
    {DCM_RescaleSlope, EVR_DS},
    {DCM_SharedFunctionalGroupsSequence, EVR_SQ},
    {DCM_PerFrameFunctionalGroupsSequence, EVR_SQ},
    {DCM_PlanePositionSequence, EVR_SQ},
    {DCM_PlaneOrientationSequence, EVR_SQ},
    {DCM_PixelMeasuresSequence, EVR_SQ},
    {DCM_PixelValueTransformationSequence, EVR_SQ},
    {DCM_PixelData, EVR_ox},
    {DCM_FloatPixelData, EVR_OF},
    {DCM_DoubleFloatPixelData, EVR_OD},
};

} // namespace

void CompleteDicomDictionary() {
    if (dcmDataDict.isDictionaryLoaded())
        return;
    // The dictionary is shared by the whole process, so entries are added under its write lock,
    // which must be released on every way out.
    DcmDataDictionary& dictionary = dcmDataDict.wrlock();
    for (const auto& [tag, kind] : Elements) {
        // The dictionary takes ownership of each entry. The name isn't copied, which a literal
        // allows, and any count of values from one up is accepted.
        dictionary.addEntry(new DcmDictEntry(tag.getGroup(), tag.getElement(), DcmVR(kind), "Known", 1,
                                             DcmVariableVM, nullptr, false, nullptr));
    }
    dcmDataDict.wrunlock();
}

} // namespace Engine
