#pragma once

#include <openxr/openxr.h>

#include <cstddef>
#include <cstdint>

// What OpenXR's loader says to runtimes and layers, which Debian's headers lack. Each begins with its kind,
// version and size.

struct LoaderStruct {
    int kind;
    std::uint32_t version;
    std::size_t size;
};
struct RuntimeRequest : LoaderStruct {
    std::uint32_t interfaceVersion;
    XrVersion apiVersion;
    PFN_xrGetInstanceProcAddr getInstanceProcAddr;
};
struct LayerInfo;
using CreateLayerInstance = XrResult (*)(const XrInstanceCreateInfo*, const LayerInfo*, XrInstance*);
struct LayerRequest : RuntimeRequest {
    CreateLayerInstance createInstance;
};
struct NextLayer : LoaderStruct {
    char name[XR_MAX_API_LAYER_NAME_SIZE];
    PFN_xrGetInstanceProcAddr getInstanceProcAddr;
    CreateLayerInstance createInstance;
    NextLayer* next;
};
struct LayerInfo : LoaderStruct {
    void* loader;
    char settings[512];
    NextLayer* next;
};

#define EXPORTED extern "C" __attribute__((visibility("default")))
