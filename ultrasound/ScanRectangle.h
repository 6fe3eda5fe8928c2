#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "ultrasound/ScanField.h"
#include "ultrasound/USProbesSettings.h"

namespace Brantor::Ultrasound {

/// What a type of probe scans.
constexpr ScanField FieldOf(USProbesIDs type) {
    return type == USProbesIDs::Curved    ? ScanField::Curved()
           : type == USProbesIDs::Cardiac ? ScanField::Cardiac()
                                          : ScanField::Linear();
}

/// Shows on the body where a probe looks: what it scans, from its face at the origin downwards, seen through
/// everything.
class ScanRectangle : public Engine::Component {
public:
    RECORD(ScanRectangle, _type, _height)

protected:
    void OnCreated() override;

private:
    USProbesIDs _type = USProbesIDs::Curved;
    float _height = 1; // of the whole picture
};

} // namespace Brantor::Ultrasound
