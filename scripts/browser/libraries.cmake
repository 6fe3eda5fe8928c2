# The libraries that compiler.sh has made, under the names that find_package gives them elsewhere.
add_compile_options(-pthread -fwasm-exceptions -sSUPPORT_LONGJMP=wasm -mtail-call)
add_link_options(-pthread -fwasm-exceptions -sSUPPORT_LONGJMP=wasm -mtail-call)
add_library(browser_libraries INTERFACE)
target_include_directories(browser_libraries SYSTEM INTERFACE ${EMSCRIPTEN_SYSROOT}/include/freetype2
    ${EMSCRIPTEN_SYSROOT}/include/harfbuzz ${EMSCRIPTEN_SYSROOT}/include/SDL2 ${EMSCRIPTEN_SYSROOT}/include/openjpeg-2.5)
target_compile_definitions(browser_libraries INTERFACE U_STATIC_IMPLEMENTATION OPJ_STATIC TINYGLTF_NO_STB_IMAGE TINYGLTF_NO_STB_IMAGE_WRITE)
target_link_directories(browser_libraries INTERFACE ${EMSCRIPTEN_SYSROOT}/lib)
target_link_libraries(browser_libraries INTERFACE SDL2 dcmtk openjp2 freetype harfbuzz icuuc icudata png jpeg z fmt pugixml tinygltf crypto opus)
foreach(library CURL::libcurl OpenSSL::SSL PNG::PNG JPEG::JPEG ZLIB::ZLIB fmt::fmt pugixml::pugixml Threads::Threads
        nlohmann_json::nlohmann_json glm::glm TinyGLTF::TinyGLTF PkgConfig::TEXT PkgConfig::WINDOW)
    add_library(${library} INTERFACE IMPORTED)
    target_link_libraries(${library} INTERFACE browser_libraries)
endforeach()
