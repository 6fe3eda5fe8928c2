# The browser's page: program, script, fonts and the page around them.
add_executable(vitrane core/app/browser/Main.cpp)
target_link_libraries(vitrane PRIVATE application)
# The whole anatomy takes some 180 MB. Of memory that grows, browsers count the former sizes, too.
# The page says how many threads there are.
target_link_options(vitrane PRIVATE -Wno-pthreads-mem-growth -sMIN_WEBGL_VERSION=2 -sMAX_WEBGL_VERSION=2 -sALLOW_MEMORY_GROWTH=1
    -sINITIAL_MEMORY=192MB -sMAXIMUM_MEMORY=2GB -sPTHREAD_POOL_SIZE=Module.threads -sENVIRONMENT=web,worker -sFORCE_FILESYSTEM=1
    -sFS_DEBUG=1 -sEXPORTED_RUNTIME_METHODS=FS,ccall -sEXPORTED_FUNCTIONS=_main,_malloc,_free)
set(page ${CMAKE_BINARY_DIR}/page)
find(page_files core/app/browser/page.* core/app/browser/*.js)
add_custom_command(OUTPUT ${page}/index.html DEPENDS vitrane ${page_files} content/icon.png engine/text/FontChoice.cpp
        scripts/browser/pack.sh COMMENT "Packing the page"
    COMMAND ${CMAKE_SOURCE_DIR}/scripts/browser/pack.sh ${CMAKE_BINARY_DIR} ${page} VERBATIM)
add_custom_target(page ALL DEPENDS ${page}/index.html)
