#!/bin/bash
# draw-body.sh PROGRAM FOLDER OUTPUT SOURCE...
# Draws the sample body, or takes it from the last ones that were drawn of the same sources, in whichever checkout.
set -e
program=$1 folder=$2 output=$3
shift 3
bodies=${XDG_CACHE_HOME:-$HOME/.cache}/vitrane/bodies
body=$bodies/$(cat "$@" | sha256sum | cut -c1-32)
if [ ! -d "$body" ]; then
    mkdir -p "$bodies"
    new=$(mktemp -d "$bodies/new.XXXXXX")
    trap 'rm -rf "$new"' EXIT
    "$program" "$folder" "$new/body"
    mv -T "$new/body" "$body" 2>/dev/null || [ -d "$body" ] # somebody else was faster
    ls -dt "$bodies"/* | tail -n +9 | xargs -r rm -rf
fi
touch "$body"
rm -rf "$output"
cp -r "$body" "$output"
