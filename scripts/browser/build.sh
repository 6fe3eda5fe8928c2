# Builds the page for browsers, with a compiler that is made once a machine. Sourced behind scripts/build.sh.

build_page() {
    local script=scripts/browser/compiler.sh compiler=${XDG_CACHE_HOME:-$HOME/.cache}/vitrane/browser-compiler
    if [ "$(cat "$compiler/complete" 2>/dev/null)" != "$(sha256sum <$script)" ]; then
        echo "Making a compiler for the browser (some 10 minutes the first time, later only what is new)..." >&2
        $script "$compiler" || exit 1
    fi
    (. "$compiler/env.sh"; build browser page) || exit 1
}
