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
    if [ "$(id -u)" = 0 ]; then LC_ALL=C "$@"; else sudo env LC_ALL=C "$@"; fi
}

# in_turn COMMAND...: waits while another program, as the system's own updates, installs packages or reads their lists.
# What the command says goes to $log.
in_turn() {
    local before words holder waits=
    while before=$(stat -c %s "$log"); ! "$@"; do
        words=$(tail -c +$((before + 1)) "$log")
        [[ $words =~ ("Could not get lock"|"locked by another process").* ]] || return 1
        [[ ${BASH_REMATCH[0]} =~ (process|pid)\ ([0-9]+) ]] && holder=$(cat "/proc/${BASH_REMATCH[2]}/comm" 2>/dev/null)
        [ -n "$waits" ] || end_saying
        waits=1
        say "Waiting until another program${holder:+ ($holder)} has installed its packages..."
        sleep 1
    done
    [ -z "$waits" ] || end_saying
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
    in_turn configure_packages # where somebody has broken it off
    in_turn update_lists
    if ! in_turn install_packages $missing; then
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
configure_packages() { as_root dpkg --configure -a >>"$log" 2>&1; }
update_lists() { as_root apt-get update >>"$log" 2>&1; }
install_packages() {
    local line share
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends --no-remove \
        -o APT::Status-Fd=1 "$@" 2>&1 | while IFS= read -r line; do
        case $line in
        dlstatus:* | pmstatus:*)
            share=${line#*:*:} share=${share%%[.:]*}
            [[ $line = dl* ]] && share=$((share / 2)) || share=$((50 + share / 2))
            say "Installing $# packages... $share %"
            ;;
        *) echo "$line" >>"$log" ;;
        esac
    done
    return "${PIPESTATUS[0]}"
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
        local log=$folder/log
        : >"$log"
        { download "$1" || { in_turn update_lists && download "$1"; }; } ||
            give_up "The package $1 can't be fetched. Is there a connection?" "$log"
    fi
    PATH=$folder/$(dirname "$2"):$PATH
}

download() { (cd "$folder" && apt-get download "$1" && dpkg -x "$1"_*.deb . && rm "$1"_*.deb) >>"$log" 2>&1; }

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
