#pragma once

#include "core/AppModule.h"
#include "multiuser/wire/RoomMessages.h"

#include <string>

/// A module that several people can use together.
struct RoomModule {
    Brantor::AppModule module;
    const char* textId; // its name
};
inline constexpr RoomModule RoomModules[] = {{Brantor::AppModule::Anatomy, "QX0419"},
                                             {Brantor::AppModule::Ultrasound, "QX0418"},
                                             {Brantor::AppModule::Dicom, "QX0420"}};

/// Null for one that this program has no rooms of. A room tells its module's number.
const RoomModule* ModuleNumbered(const std::string& number);
const RoomModule* ModuleOf(const Wire::RoomInfo& room);
/// Whether this program can enter it: headsets have rooms of their own.
bool SuitsThisProgram(const Wire::RoomInfo& room);
