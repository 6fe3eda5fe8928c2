#pragma once

#include "core/util/FollowTarget.h"
#include "dicom/DICOMInformation.h"
#include "dicom/VolumeRenderedObject.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Template.h"

/// Holds the volume and knows how it is seen now: the module's managers keep `_GlobalInfo` up to date, and
/// whoever saves a view takes it from there. Buttons for the sides turn the holder, the mouse turns the
/// volume in it. In headsets, hands turn, move and scale the holder.
class DICOMInfoHolder : public Engine::Component {
public:
    RECORD(DICOMInfoHolder, _TemplateDICOM, _SliceHolder, _CutoffBoxHolder, _ToolsTemplate)

    /// Null while the module isn't open.
    static Engine::Handle<DICOMInfoHolder> instance();

    Engine::Handle<VolumeRenderedObject> _Volume;
    Engine::Handle<FollowTarget> _SliceHolder, _CutoffBoxHolder; // keep what cuts the volume on it
    Engine::Template _ToolsTemplate;                             // for hands, in the volume
    /// Never null. Another one for each volume that is new.
    DICOMInformationRef _GlobalInfo;

    Engine::Vector3 _startingScale{0};  // the volume's own size in metres
    float _StartScaleModifier = 0;      // its largest side
    float _CurrentScaleModifier = 0;    // the last factor by which it was scaled
    float _CurrentDistanceModifier = 0; // its largest side, as it is seen
    Engine::Event<float> UpdateScale;   // after hands, or a way back, have scaled it by this factor
    float _ScaledDatasetRatio = 1;      // of a saved view to the volume's own size

    const Engine::Vector3& _ContainerDefaultPosition() const { return _defaultPosition; }
    const Engine::Quaternion& DefaultRotation() const { return _defaultRotation; }
    /// Of the holder. Before a user with a headset, whole bodies begin smaller than they are, within reach.
    float DefaultScale() const;
    bool IsDICOM_Visible() const;
    /// Of the volume's values. Without a volume it's that of a CT.
    ValueScale Scale() const {
        return _Volume->_GlobalDataset ? _Volume->_GlobalDataset->Scale() : ValueScale();
    }

    /// Hands move the holder and all that belongs to the volume with it. It takes over where the volume is in
    /// it, and how much larger than what was scanned.
    void TakePoseFromVolume();
    void InitializeDICOMInformation();
    void UpdateValues(const DICOMInformationRef& information);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Template _TemplateDICOM;
    Engine::Vector3 _defaultPosition{0};
    Engine::Quaternion _defaultRotation{1, 0, 0, 0};
    float _followedScale = 1;
};
