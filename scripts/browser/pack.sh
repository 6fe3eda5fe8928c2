#!/bin/bash
# Packs what the browser fetches, each file under its name and compressed: pack.sh BUILD FOLDER
# The page knows each one's content by a sum, so that the browser can keep it for good. The program lies there a
# second time, smaller, for browsers that understand it.
set -euo pipefail
build=$1 out=$2
source=$(dirname "$0")/../../core/app/browser
content=$source/../../../content
rm -rf "$out"
mkdir -p "$out/fonts"
versions=
pack() { # NAME FILE
    versions+="\"$1\": {\"hash\": \"$(sha256sum "$2" | cut -c1-12)\", \"size\": $(stat -Lc %s "$2")}, "
    gzip -9nc "$2" >"$out/$1"
}
for name in vitrane.js vitrane.worker.js vitrane.wasm; do
    pack $name "$build/$name"
done
brotli -f -q 11 -w 24 -o "$out/vitrane.wasm.br" "$build/vitrane.wasm"
for name in page surroundings headset handheld voices; do
    pack $name.js "$source/$name.js"
done
pack icon.png "$content/icon.png"
for font in $(grep -oE '"[a-z]*type/[^"]*\.(ttf|otf|ttc)"' "$source/../../../engine/text/FontChoice.cpp" | tr -d '"' | sort -u); do
    pack "fonts/$(basename "$font")" "/usr/share/fonts/$font"
done
pack fonts/NotoEmoji-Regular.ttf "$content/fonts/NotoEmoji-Regular.ttf"
# The licences of all that comes along, as page/licences.txt.
for part in fonts-{inter,noto-core,noto-cjk,materialdesignicons-webfont} emscripten llvm-19 nlohmann-json3-dev libglm-dev \
    lib{pugixml,tinygltf,fmt,sdl2,freetype,harfbuzz,icu,png,opus,dcmtk,openjp2-7,ssl}-dev libjpeg62-turbo-dev zlib1g-dev; do
    echo "===== $part"
    cat "/usr/share/doc/$part/copyright"
done | cat - /usr/share/common-licenses/Apache-2.0 "$content/fonts/OFL.txt" | gzip -9n >"$out/licences.txt"
version=$(echo "$versions" | sha256sum | cut -c1-12)
sed "s|= VERSIONS|= {$versions}|; s|?VERSION|?$version|g" "$source/page.html" | gzip -9n >"$out/index.html"
