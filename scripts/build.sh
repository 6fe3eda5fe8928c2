# Installs what is missing and builds. Says how far it is; silent when there is nothing to do.
# Sourced by run, test and bench, which stand at the project's root.

trap 'end_saying; exit 130' INT # Ctrl+C, whatever the programs make of it

# say TEXT: in one line that the next one replaces. A file gets the first of them.
say() {
    if [ -t 2 ]; then
        [ "$said" = "$1" ] || printf '\r\e[K%s' "$1" >&2
    elif [ -z "$said" ]; then
        echo "$1" >&2
    fi
    said=$1
}
end_saying() {
    [ ! -t 2 ] || [ -z "$said" ] || printf '\r\e[K' >&2
    said=
}

# is_disk_full TEXT: whoever failed may have said so, and made room again.
is_disk_full() {
    [[ $1 = *"No space left on device"* ]] || [ "$(df -k --output=avail /tmp . | sort -n | sed -n 2p)" -lt 50000 ]
}

# give_up SENTENCE [LOG]
give_up() {
    end_saying
    if is_disk_full "$text$([ -z "$2" ] || cat "$2")"; then
        echo "The disk is full. The first build needs 4 GB." >&2
    else
        echo "$1${2:+ What was said about it: $2}" >&2
    fi
    exit 1
}

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# install PACKAGE...: "one|another" is there when either is.
install() {
    local has missing= each log reason
    has=" $(dpkg-query -W -f '${Package}=${db:Status-Status} ' $(printf '%s\n' "$@" | tr '|' '\n') 2>/dev/null)"
    for each; do
        [[ $has =~ \ (${each//+/\\+})=installed\  ]] || missing+=" ${each%%|*}"
    done
    [ -n "$missing" ] || return 0
    as_root true || give_up "Only an administrator can install what packages.txt lists, which is missing here."
    log=$(mktemp /tmp/vitrane-install.XXXXXX)
    say "Installing $(wc -w <<<"$missing") packages..."
    as_root dpkg --configure -a >>"$log" 2>&1 # where somebody has broken it off
    as_root apt-get update >>"$log" 2>&1
    as_root env DEBIAN_FRONTEND=noninteractive LC_ALL=C apt-get install -y --no-install-recommends --no-remove \
        -o APT::Status-Fd=1 $missing 2>&1 | while IFS= read -r line; do
        case $line in
        dlstatus:* | pmstatus:*)
            each=${line#*:*:} each=${each%%[.:]*}
            [[ $line = dl* ]] && each=$((each / 2)) || each=$((50 + each / 2))
            say "Installing $(wc -w <<<"$missing") packages... $each %"
            ;;
        *) echo "$line" >>"$log" ;;
        esac
    done
    if [ "${PIPESTATUS[0]}" != 0 ]; then
        if grep -q 'remove is disabled' "$log"; then
            reason="Packages of yours would have to go for ours, so nothing was installed."
        elif grep -qE 'resolving|Could not connect|Failed to fetch|Unable to locate' "$log"; then
            reason="The packages can't be fetched. Is there a connection?"
        else
            reason="The packages can't be installed."
        fi
        give_up "$reason" "$log"
    fi
    end_saying
    rm -f "$log"
}
install $(cat packages.txt)

# provide PACKAGE PROGRAM: lets it be called by its name. It is taken out of its package, since the machine would
# start it as a service.
provide() {
    local folder=${XDG_CACHE_HOME:-$HOME/.cache}/vitrane/$1
    if [ -x "/$2" ]; then
        folder=
    elif [ ! -x "$folder/$2" ]; then
        mkdir -p "$folder"
        (cd "$folder" && { apt-get download "$1" || { as_root apt-get update && apt-get download "$1"; }; } &&
            dpkg -x "$1"_*.deb . && rm "$1"_*.deb) >"$folder/log" 2>&1 ||
            give_up "The package $1 can't be fetched. Is there a connection?" "$folder/log"
    fi
    PATH=$folder/$(dirname "$2"):$PATH
}

# build PRESET TARGET...
build() {
    local preset=$1 dir=build/$1 log text begin failed
    shift
    log=/tmp/vitrane-configure.$$
    # A folder that was moved or copied would build what lies at the old place.
    if [ ! -f "$dir/build.ninja" ] ||
        ! [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$dir/CMakeCache.txt")" -ef . ]; then
        say "Preparing the build..."
        rm -rf "$dir"
        cmake --preset "$preset" >"$log" 2>&1 || give_up "The build can't be prepared." "$log"
        rm -f "$log"
        end_saying
    fi
    text= begin=$SECONDS
    shopt -s lastpipe # else the text would be gone behind the pipe
    NINJA_STATUS='@%f %t ' ninja -C "$dir" "$@" 2>&1 | {
        while IFS= read -r line; do
            case $line in
            "@"*" Re-checking "* | "ninja: Entering "* | "ninja: no work "* | "-- "*) ;;
            "@"*)
                read -r done all _ <<<"${line#@}"
                left=
                ((SECONDS < begin + 20 || done == 0)) ||
                    left=", about $(((SECONDS - begin) * (all - done) / done / 60 + 1)) min left"
                say "Building... $done of $all$left"
                ;;
            *) text+=$line$'\n' ;; # what compilers say
            esac
        done
    }
    [ "${PIPESTATUS[0]}" = 0 ] || failed=1
    shopt -u lastpipe
    end_saying
    is_disk_full "$text" || printf %s "$text" >&2
    [ -z "$failed" ] || give_up "The build has failed."
}
