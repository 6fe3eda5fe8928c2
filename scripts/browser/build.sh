# Builds the page for browsers, with a compiler that is made once a machine. Sourced behind scripts/build.sh.

build_page() {
    local script=scripts/browser/compiler.sh compiler=${XDG_CACHE_HOME:-$HOME/.cache}/vitrane/browser-compiler
    install emscripten clang-19 lld-19 llvm-19 cmake ninja-build make perl xz-utils dpkg-dev icu-devtools brotli libglm-dev \
        nlohmann-json3-dev libdcmtk-dev
    if [ "$(cat "$compiler/complete" 2>/dev/null)" != "$(sha256sum <$script)" ]; then
        echo "Making a compiler for the browser (some 10 minutes the first time, later only what is new)..." >&2
        $script "$compiler" || exit 1
    fi
    (. "$compiler/env.sh"; build browser page) || exit 1
}
