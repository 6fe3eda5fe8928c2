# Installs what is missing and builds. Says in one line what it does; silent when there is nothing to do.
# Sourced by run, test and bench, which stand at the project's root.

# install PACKAGE...
install() {
    missing=$(printf '%s\n' "$@" | sort -u | while read -r name; do
        [ -f "/var/lib/dpkg/info/$name.list" ] || ls /var/lib/dpkg/info/"$name":*.list >/dev/null 2>&1 || echo "$name"
    done)
    [ -n "$missing" ] || return 0
    echo "Installing $(echo "$missing" | wc -l) packages..." >&2
    as_root=; [ "$(id -u)" = 0 ] || as_root=sudo
    log=$(mktemp)
    { $as_root apt-get update && $as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y --no-install-recommends $missing; } >"$log" 2>&1 || { cat "$log" >&2; exit 1; }
    rm -f "$log"
}
install $(cat packages.txt)

# build PRESET TARGET...
build() {
    preset=$1; shift
    dir=build/$preset
    if [ ! -f "$dir/build.ninja" ]; then
        echo "Preparing the build..." >&2
        cmake --preset "$preset" >"/tmp/vitrane-configure.$$" 2>&1 || { cat "/tmp/vitrane-configure.$$" >&2; exit 1; }
        rm -f "/tmp/vitrane-configure.$$"
    fi
    said=
    NINJA_STATUS=@ ninja -C "$dir" "$@" 2>&1 | while IFS= read -r line; do
        case $line in
        "@Re-checking "* | "ninja: Entering "* | "ninja: no work "* | "-- "*) ;;
        @*) [ -n "$said" ] || echo "Building..."; said=yes ;;
        *) echo "$line" ;; # what compilers say
        esac
    done >&2
    [ "${PIPESTATUS[0]}" = 0 ] || exit 1
}
