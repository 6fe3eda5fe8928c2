#!/bin/sh
# compile.sh SOURCES COMPILER ARGUMENT...
# Has the compiler's cache answer, so that a clean checkout elsewhere finds what was compiled before.
export CCACHE_BASEDIR="$1" CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1
shift
case "$*" in
*" -emit-pch "*) ;;
*)
    for word; do # it takes the path of the precompiled headers' text as it stands
        shift
        set -- "$@" "${word#"$PWD/"}"
    done
    exec ccache "$@"
    ;;
esac

# Precompiled headers name their folder, so each checkout makes its own. The cache goes by what they were made of.
"$@" || exit 1
while [ "$1" != -MF ]; do shift; done
list=$2
while [ "$1" != -o ]; do shift; done
sed 's/\\ /\x01/g; s/ \\$//' "$list" | tr -s ' ' '\n' | sed '1d; /cmake_pch/d; /^$/d' | tr '\001' ' ' | xargs -d '\n' cat |
    sha256sum >"$2.sum"
