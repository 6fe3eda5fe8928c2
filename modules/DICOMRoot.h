/*
 * Declares a manager component that keeps one canvas template each for flat screens, phones and
 * headsets, and instantiates one as it begins.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Template.h"

/// Opens the interface of the DICOM module.
class DICOMRoot : public Engine::Component, public Brantor::Manager {
public:
    RECORD(DICOMRoot, _canvas, _phoneCanvas, _vrCanvas)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Template _canvas, _phoneCanvas, _vrCanvas;
};
