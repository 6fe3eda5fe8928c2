# Builds the page for browsers, with a compiler that is made once a machine. Sourced behind scripts/build.sh.

build_page() {
    local script=scripts/browser/compiler.sh compiler
    compiler=${XDG_CACHE_HOME:-$HOME/.cache}/vitrane/browser-$(sha256sum $script | cut -c1-8)
    if [ ! -e "$compiler/complete" ]; then
        echo "Making a compiler for the browser (some 10 minutes, once a machine)..." >&2
        $script "$compiler" || exit 1
    fi
    (. "$compiler/env.sh"; build browser page) || exit 1
}
