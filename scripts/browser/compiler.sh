#!/bin/bash
# Makes a compiler for the browser in a folder of its own: Debian's emscripten with clang 19, a C++ library to
# match, and the libraries that the program needs, all with threads and WebAssembly's own exceptions.
#     compiler.sh FOLDER
# leaves FOLDER/env.sh, which sets what cmake and emcc need. What is made already is kept until its step changes.
# The packages that it needs are installed by build.sh.
set -euo pipefail
script=$(realpath "$0")
mkdir -p "$1" && cd "$1"
out=$PWD
mkdir -p sources build log done
flags="-O2 -pthread -fwasm-exceptions -sSUPPORT_LONGJMP=wasm"
sysroot=$out/cache/sysroot
export PATH=/usr/bin:$PATH:/usr/sbin # emscripten wants the system's own Python; icupkg lies where only root looks

# What a step's result follows from.
sum_of() { (echo "$flags"; declare -f unpack compile with_cmake make_cpp "make_$1") | sha256sum | cut -c1-16; }
is_made() { [ "$(cat "$out/done/$1" 2>/dev/null)" = "$(sum_of "$1")" ]; }

# One step in a shell of its own; its end is remembered.
step() {
    is_made "$1" && return
    (set -e; rm -rf "build/$1"; mkdir "build/$1"; cd "build/$1"; "make_$1") >"log/$1" 2>&1 || {
        tail -30 "log/$1"
        echo "$1 failed: $out/log/$1"
        return 1
    }
    rm -rf "build/$1"
    sum_of "$1" >"done/$1"
} >&2

# Each library's step, and the package that holds its sources.
declare -A libraries=([cpp]=llvm-toolchain-19 [zlib]=zlib [crypto]=openssl [sdl]=libsdl2 [icu]=icu [freetype]=freetype
    [harfbuzz]=harfbuzz [jpeg]=libjpeg-turbo [png]=libpng1.6 [pugixml]=pugixml [fmt]=fmtlib [gltf]=tinygltf [dicom]=dcmtk
    [jpeg2000]=openjpeg2 [voice]=opus)

# The sources of Debian's packages, with lists of their own, so that the machine's settings stay as they are.
# A mirror may lag behind with security updates; the release itself has every package.
make_sources() {
    local missing= each
    for each in "${!libraries[@]}"; do
        is_made "$each" || missing+=" ${libraries[$each]}"
    done
    [ -n "$missing" ] || return 0
    cd "$out/sources"
    mkdir -p apt/lists/partial apt/parts
    # The machine's own mirror, in whichever of its lists it stands, asked for sources.
    apt-get indextargets --format '$(REPO_URI) $(RELEASE) $(COMPONENT)' 'Created-By: Packages' |
        sed -n '/^http.* [a-z]* main$/{s/^/deb-src /p;q}' >apt/parts/debian.list
    local apt="apt-get -o Dir::Etc::SourceList=/dev/null -o Dir::Etc::SourceParts=$PWD/apt/parts
        -o Dir::State::Lists=$PWD/apt/lists -o Dir::Cache::pkgcache= -o Dir::Cache::srcpkgcache= -o APT::Sandbox::User=root"
    $apt update
    $apt source --download-only $missing
}

# Unpacks a package with Debian's own corrections; its folder is $source then.
unpack() {
    source=$PWD/$1
    dpkg-source --no-check -x "$out"/sources/"$1"_*.dsc "$source"
}

# compile LIBRARY FLAGS SOURCES...: each into an object, all into a library
compile() {
    local library=$1 options=$2
    shift 2
    mkdir objects
    export web_compile="emcc -c $flags -w $options" objects=$PWD/objects
    printf '%s\n' "$@" | xargs -P"$(nproc)" -I{} sh -c '$web_compile {} -o $objects/$(echo {} | tr / _).o' || return 1
    llvm-ar-19 rcs "$sysroot/lib/$library.a" objects/*.o
}

# Without -O2, or each of the hundreds of checks would link for seconds; the build type brings it.
with_cmake() {
    emcmake cmake -G Ninja -S "$source" -B made -DCMAKE_BUILD_TYPE=Release -DBUILD_SHARED_LIBS=OFF \
        -DCMAKE_C_FLAGS="${flags#-O2 }" -DCMAKE_CXX_FLAGS="${flags#-O2 }" -DCMAKE_INSTALL_PREFIX="$sysroot" \
        -DCMAKE_INSTALL_LIBDIR="$sysroot/lib" "$@"
    ninja -C made "${target:-install}"
}

# Emscripten's own folder with the newer C++ library in place of its own.
make_cpp() {
    local emscripten library include
    emscripten=$(dirname "$(readlink -f "$(command -v emcc)")")
    rm -rf "$out/cache"
    cp -r "$emscripten/cache" "$out/cache"
    (sed "s/_ADD_VERSION = '14'/_ADD_VERSION = '19'/" "$emscripten/.emscripten"; echo; echo "CACHE='$out/cache'") >"$out/em.cfg"
    tar xf "$out"/sources/llvm-toolchain-19_*.orig.tar.xz --wildcards '*/libcxx/*' '*/libcxxabi/include/*' --exclude='*/test/*'
    library=$(echo "$PWD"/llvm-toolchain-19*/libcxx)
    include=$sysroot/include/c++/v1
    rm -r "$include"
    cp -r "$library/include" "$include"
    cp "$library"/../libcxxabi/include/*.h "$include"
    cp "$library/vendor/llvm/default_assertion_handler.in" "$include/__assertion_handler"
    printf '#define _LIBCPP_%s\n' 'ABI_VERSION 2' 'ABI_NAMESPACE __2' HAS_MUSL_LIBC HAS_THREAD_API_PTHREAD \
        HAS_NO_TIME_ZONE_DATABASE HAS_NO_STD_MODULES HAS_NO_VENDOR_AVAILABILITY_ANNOTATIONS \
        DISABLE_VISIBILITY_ANNOTATIONS 'HARDENING_MODE_DEFAULT 2' PSTL_BACKEND_SERIAL >"$include/__config_site"
    sed -i 's/\(HAS_INIT_PRIMARY_EXCEPTION\) _LIBCPP_INTRO.*/\1 0/' "$include/__configuration/availability.h"

    cd "$library/src"
    compile libc++ "-std=c++23 -D_LIBCPP_BUILDING_LIBRARY -DLIBCXX_BUILDING_LIBCXXABI -I. -Iinclude" \
        $(ls *.cpp ryu/*.cpp filesystem/*.cpp | grep -vE 'int128|^new.cpp|experimental')
    mv "$sysroot/lib/libc++.a" "$sysroot/lib/wasm32-emscripten/libc++-mt-except.a"

    # clang 19 calls these for setjmp; the older emscripten knows others.
    cat >setjmp.c <<'C'
struct Place { void* call; unsigned label; };
void __wasm_setjmp(struct Place* place, unsigned label, void* call) { place->call = call; place->label = label; }
unsigned __wasm_setjmp_test(struct Place* place, void* call) { return place->call == call ? place->label : 0; }
C
    emcc -c $flags setjmp.c -o setjmp.o
    llvm-ar-19 r "$sysroot/lib/wasm32-emscripten/libcompiler_rt-wasm-sjlj-mt.a" setjmp.o
    cp -rL /usr/include/glm /usr/include/nlohmann "$sysroot/include/"
}

make_zlib() {
    unpack zlib
    sed -i 's/^#ifdef HAVE_UNISTD_H/#if 1/' "$source/zconf.h" # or programs would know other types than it has
    cp "$source"/{zlib,zconf}.h "$sysroot/include/"
    compile libz "-DHAVE_UNISTD_H" "$source"/{adler32,crc32,deflate,infback,inffast,inflate,inftrees,trees,zutil,compress,uncompr,gzclose,gzlib,gzread,gzwrite}.c
}

make_png() {
    unpack libpng1.6
    cp "$source/scripts/pnglibconf.h.prebuilt" "$source/pnglibconf.h"
    cp "$source"/{png,pngconf,pnglibconf}.h "$sysroot/include/"
    compile libpng "-I$source" $(ls "$source"/png*.c | grep -v pngtest)
}

make_jpeg() {
    unpack libjpeg-turbo
    # CMake can't measure types with this compiler.
    target=jpeg-static with_cmake -DENABLE_SHARED=OFF -DWITH_TURBOJPEG=OFF -DWITH_SIMD=OFF -DHAVE_SIZE_T=ON -DSIZE_T=4 \
        -DHAVE_UNSIGNED_LONG=ON -DUNSIGNED_LONG=4
    cp made/libjpeg.a "$sysroot/lib/"
    cp made/jconfig.h "$source"/{jerror,jmorecfg,jpeglib}.h "$sysroot/include/"
}

make_freetype() {
    unpack freetype
    with_cmake -DFT_DISABLE_{BZIP2,PNG,HARFBUZZ,BROTLI}=ON -DFT_REQUIRE_ZLIB=ON \
        -DZLIB_LIBRARY="$sysroot/lib/libz.a" -DZLIB_INCLUDE_DIR="$sysroot/include"
}

make_harfbuzz() {
    unpack harfbuzz
    mkdir -p "$sysroot/include/harfbuzz"
    cp "$source"/src/hb*.h "$sysroot/include/harfbuzz/"
    compile libharfbuzz "-std=c++17 -fno-exceptions -DHAVE_PTHREAD" "$source/src/harfbuzz.cc"
}

# Of its 30 MB of data only what finds the bounds of letters, words and lines, and of the lists of words only the
# Thai one: lines of other scripts break without them, and they would be a third of what a page fetches.
make_icu() {
    unpack icu
    cp -r "$source/source/common/unicode" "$sysroot/include/"
    compile libicuuc "-std=c++17 -DU_COMMON_IMPLEMENTATION -DU_STATIC_IMPLEMENTATION -I$source/source/common" \
        "$source"/source/common/*.cpp
    mkdir icu-data
    icupkg -l "$source/source/data/in/icudt72l.dat" | grep -E '^brkitr/(root\.res|(char|word|line.*|sent|title)\.brk|thaidict\.dict)$' >icu-data.txt
    icupkg -d icu-data -x icu-data.txt "$source/source/data/in/icudt72l.dat"
    derb -c icu-data/brkitr/root.res | grep -vE '"(cj|khmer|lao|burmese)dict\.dict"' >root.txt # what it asks for
    genrb -d icu-data/brkitr root.txt
    icupkg -s icu-data -a icu-data.txt new icudt72l.dat
    cat >icudata.s <<S
    .section .rodata.icudt72_dat,"",@
    .globl icudt72_dat
    .p2align 4
icudt72_dat:
    .incbin "icudt72l.dat"
    .size icudt72_dat, $(stat -c %s icudt72l.dat)
S
    clang-19 --target=wasm32-unknown-emscripten -matomics -mbulk-memory -c icudata.s -o icudata.o
    llvm-ar-19 rcs "$sysroot/lib/libicudata.a" icudata.o
}

make_pugixml() {
    unpack pugixml
    cp "$source"/src/*.hpp "$sysroot/include/"
    compile libpugixml "" "$source/src/pugixml.cpp"
}

make_fmt() {
    unpack fmtlib
    cp -r "$source/include/fmt" "$sysroot/include/"
    compile libfmt "-std=c++20" "$source/src/format.cc"
}

make_gltf() {
    unpack tinygltf
    cp "$source/tiny_gltf.h" "$sysroot/include/"
    compile libtinygltf "-std=c++20 -DTINYGLTF_IMPLEMENTATION -DTINYGLTF_NO_STB_IMAGE -DTINYGLTF_NO_STB_IMAGE_WRITE -x c++" "$source/tiny_gltf.h"
}

# The few ciphers and digests that the program uses.
make_crypto() {
    unpack openssl
    cd "$source"
    CC=emcc AR=llvm-ar-19 RANLIB=llvm-ranlib-19 ./Configure linux-generic32 --with-rand-seed=devrandom $flags -w \
        no-asm no-shared no-dso no-module no-engine no-afalgeng no-sock no-ui-console no-tests no-legacy no-secure-memory \
        no-{cms,ct,ocsp,ts,srp,psk,dh,dsa,ec,bf,cast,des,rc2,rc4,idea,seed,camellia,aria,md4,mdc2,rmd160,whirlpool,sm2,sm3,sm4,blake2,siphash,siv,poly1305,chacha,ocb,cmp,comp,gost,autoerrinit}
    make build_generated
    make -j"$(nproc)" libcrypto.a
    cp libcrypto.a "$sysroot/lib/"
    cp -r include/openssl "$sysroot/include/"
}

# Without the dictionary of all elements, which is as large as the rest: the program knows those that it asks for.
# Only decoders, since the others bring a library for pictures along.
make_dicom() {
    unpack dcmtk
    local each include="$sysroot/include" options="-DDCMTK_INSIDE_LOG4CPLUS -I$source/dcmjpls/libcharls"
    rm -rf "$include/dcmtk"
    for each in ofstd oflog dcmdata dcmimgle dcmjpeg dcmjpls; do
        cp -r "$source/$each/include/dcmtk" "$include/"
    done
    # The settings of Debian's build, for a smaller processor and without what only other systems have.
    mkdir -p "$include/dcmtk/config"
    cp /usr/include/dcmtk/config/arith.h "$include/dcmtk/config/"
    sed -E '/define (WITH_(LIB|OPENSSL|SNDFILE|TCPWRAPPER|STDLIBC_ICONV)|DCMTK_(SHARED|ENABLE_CHARSET|STDLIBC_ICONV)|HAVE_(GETHOSTBY[A-Z]*_R|GETPWNAM_R|GETGRNAM_R|FPOS64_T|OFF64_T|SYS_TIMEB_H|FTIME|CHARP_STRERROR_R|SYSINFO|SYS_GETTID|CUSERID|PROTOTYPE_FEENABLEEXCEPT))/d
        s/(define SIZEOF_(LONG|VOID_P)) 8/\1 4/; s/(define DCM_DICT_DEFAULT) 2/\1 0/' \
        /usr/include/dcmtk/config/osconfig.h >"$include/dcmtk/config/osconfig.h"
    for each in 8 12 16; do
        options+=" -I$source/dcmjpeg/libijg$each"
    done
    compile libdcmtk "$options" $(ls "$source"/{ofstd,oflog,dcmdata,dcmjpeg,dcmjpls}/libsrc/*.cc "$source"/dcmdata/libsrc/vrscanl.c \
        "$source"/dcmjpeg/libijg*/*.c "$source"/dcmjpls/libcharls/*.cc | grep -vE '/(djcodece|djenc.*|djeijg.*|dipijpeg|ddpiimpl|mkdeftag|mkdictbi|xml2dcm|winconap|windebap|winsock|ntelogap|cygwin32|clfsap)\.')
}

make_jpeg2000() {
    unpack openjpeg2
    with_cmake -DBUILD_CODEC=OFF
}

make_voice() {
    unpack opus
    cp -r "$source/include" "$sysroot/include/opus"
    cd "$source"
    echo '#define PACKAGE_VERSION ""' >version.h
    compile libopus "-DOPUS_BUILD -DVAR_ARRAYS -DHAVE_LRINTF -include version.h -Iinclude -Icelt -Isilk -Isilk/float" \
        $(grep -ohE '[a-z]+/[A-Za-z0-9_/]+\.c' {opus,celt,silk}_sources.mk | grep -vE '/(x86|arm|mips|fixed|tests)/|_demo')
}

make_sdl() {
    unpack libsdl2
    with_cmake -DSDL_SHARED=OFF -DSDL_TEST=OFF
}

cat >env.sh <<E
export PATH=/usr/bin:\$PATH EM_CONFIG=$out/em.cfg NODE_PATH=$(dpkg -L node-acorn | sed -n 's|/acorn/package.json$||p')
E
. ./env.sh
rm -f done/sources # what an earlier run has fetched is gone
step sources
step cpp
step zlib # freetype looks for it
running=()
for each in "${!libraries[@]}"; do
    step "$each" &
    running+=($!)
done
for each in "${running[@]}"; do
    wait "$each"
done
rm -rf sources build
sha256sum <"$script" >complete
