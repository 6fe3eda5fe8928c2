#pragma once

#include "dicom/TransferFunctionDatabase.h"
#include "dicom/VolumeDataset.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/drawing/Picture.h"
#include "multiuser/wire/WireForm.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

enum class VolumeRenderMode { DirectVolumeRendering, IsosurfaceRendering };
ENUMERATION(VolumeRenderMode, DirectVolumeRendering, IsosurfaceRendering)
/// Which of the slicing planes: each stands across one axis of the volume.
enum class SlicingPlaneAngle { Transverse, Sagittal, Frontal };
ENUMERATION(SlicingPlaneAngle, Transverse, Sagittal, Frontal)
/// Whether the cut-off box removes what is inside it or all else.
enum class CutoutType { Exclusive, Inclusive };
ENUMERATION(CutoutType, Exclusive, Inclusive)

/// How a volume looks and where it stands. A new one has only zeros, rotations too.
struct DICOMVolumePreset {
    VolumeRenderMode _RenderMode = VolumeRenderMode::DirectVolumeRendering;
    Engine::Vector3 _Position{0}, _Scale{0}, _ParentPosition{0};
    Engine::Quaternion _Rotation{0, 0, 0, 0};
    float _Density = 0;
    float _VisibleRangeMin = 0, _VisibleRangeMax = 0; // shares of the scale of its values
    float _ScaleModifier = 0;
    Engine::Vector3 _CameraPositionPC{0};
    Engine::Quaternion _CameraRotationPC{0, 0, 0, 0};
    TransferFunctionDatabase::TF1DSerialisationData serializedTransferFunction;
    RECORD(DICOMVolumePreset, _RenderMode, _Position, _Scale, _ParentPosition, _Rotation, _Density,
           _VisibleRangeMin, _VisibleRangeMax, _ScaleModifier, _CameraPositionPC, _CameraRotationPC,
           serializedTransferFunction)
    WIRE_FORM_OF(DICOMVolumePreset, 242, 0, _RenderMode, _Position, _Scale, _ParentPosition, _Rotation,
                 _Density, _VisibleRangeMin, _VisibleRangeMax, _CameraPositionPC, _CameraRotationPC,
                 _ScaleModifier)

    /// All places and sizes are numbers, which others' files can't promise.
    bool IsSound() const;
};
using DICOMVolumePresetRef = std::shared_ptr<DICOMVolumePreset>;

/// A whole view: the volume, its look, and what cuts it.
struct DICOMVolumeScene {
    VolumeDatasetRef _VolumeDataset;
    DICOMVolumePresetRef _VolumePreset;
    bool _SlicingEnabled = false;
    Engine::Vector3 _SlicingPanelPosition{0};
    Engine::Quaternion _SlicingPanelRotation{0, 0, 0, 0};
    SlicingPlaneAngle _SliceAngle = SlicingPlaneAngle::Transverse;
    bool _CutoffEnabled = false;
    Engine::Vector3 _CutOutBoxPosition{0};
    Engine::Quaternion _CutOutBoxRotation{0, 0, 0, 0};
    Engine::Vector3 _CutOutBoxScale{0};
    CutoutType _CutOutMode = CutoutType::Exclusive;
    std::string _SceneTools;
    // Rooms tell these beside the others: where the sliders of all planes stand, and how the tools' marks are
    // called.
    std::optional<Engine::Vector3> _SlicePlaces;
    std::string _MarkNames;
    /// The first two stand in documents of their own form.
    RECORD(DICOMVolumeScene, _SlicingEnabled, _SlicingPanelPosition, _SlicingPanelRotation, _SliceAngle,
           _CutoffEnabled, _CutOutBoxPosition, _CutOutBoxRotation, _CutOutBoxScale, _CutOutMode, _SceneTools)
    WIRE_FORM_OF(DICOMVolumeScene, 239, 0, _SlicingEnabled, _SlicingPanelPosition, _SlicingPanelRotation,
                 _SliceAngle, _CutoffEnabled, _CutOutBoxPosition, _CutOutBoxRotation, _CutOutBoxScale,
                 _CutOutMode)

    bool IsSound() const;
    /// A look alone tells of no cuts, not even where they would be, and of no marks.
    bool IsEmpty() const {
        return !_SlicingEnabled && !_CutoffEnabled && _CutOutBoxScale.x <= 0 && _SceneTools.empty();
    }
};

/// A preset and a scene that share it.
struct DICOMInformation {
    DICOMInformation() { _VolumeScene._VolumePreset = _VolumePreset; }

    DICOMVolumePresetRef _VolumePreset = std::make_shared<DICOMVolumePreset>();
    DICOMVolumeScene _VolumeScene;
};
using DICOMInformationRef = std::shared_ptr<DICOMInformation>;

/// What stands beside each dataset, scene and preset.
struct VolumeDatasetMetaData {
    bool _IsVR = false;
    std::string m_ThumbnailCompressed; // a PNG as Base64
    RECORD(VolumeDatasetMetaData, _IsVR, m_ThumbnailCompressed)

    Engine::Result<Engine::Picture> Thumbnail() const;
    void SetThumbnail(const Engine::Picture& picture);
};
