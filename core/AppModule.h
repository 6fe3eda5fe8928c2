/*
 * Names the modules and the products that the program is built for.
 */
#pragma once

#include "engine/Record.h"

namespace Brantor {

// AppManager uses these values as indexes into its templates, so the authored list must keep this
// order.
enum class AppModule { Login, Lobby, Anatomy, Dicom, Ultrasound, Quiz, AssetManagement };
ENUMERATION(AppModule, Login, Lobby, Anatomy, Dicom, Ultrasound, Quiz, AssetManagement)

enum class ProductType { windows, mac, vr_android, vr_windows, android, ios, webgl, vr_webgl };
ENUMERATION(ProductType, windows, mac, vr_android, vr_windows, android, ios, webgl, vr_webgl)

} // namespace Brantor
