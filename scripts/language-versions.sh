#!/bin/bash
# Raises the version of each language whose texts or questions have changed, so that programs which have it fetch it
# anew, and says which. content/languages/versions.tsv tells each version with a digest of what it stands for. After a
# merge it has the lines of both sides, of which the highest counts. Versions that were taken back are gone from it, but
# programs may have them: git remembers.
#     language-versions.sh [STAMP]
# leaves the file STAMP, too, as new as the last change.
set -eu
stamp=${1:+$(realpath "$1")}
cd "$(dirname "$0")/.."
list=content/languages/list.xml versions=content/languages/versions.tsv highest=32767
known=$(cat $versions; git log -m -p --format= -- $versions 2>/dev/null | sed -n 's/^[-+]\([^-+]\)/\1/p')
lines= raised= index=0
while read -r entry; do
    name=${entry#*name=\"} name=${name%%\"*}
    files=("content/languages/$(printf %02d $index)"-*.xml)
    if [[ $entry != *'quiz="0"'* ]]; then # its questions' texts, parts and names of parts, and what puts them together
        files+=("content/quiz/$name.tsv" content/quiz/English.xml content/body/items.tsv "content/body/names/$name.tsv"
            authoring/body/QuestionFiles.cpp)
    fi
    digest=$({ echo "$entry"; cat "${files[@]}" 2>/dev/null || true; } | sha256sum | cut -c1-16)
    version=$(awk -F '\t' -v name="$name" -v digest="$digest" '
        $1 == name && $2 + 0 > most { most = $2 + 0; isOther = 0 }
        $1 == name && $2 + 0 == most && $3 != digest { isOther = 1 }
        END { print most + (isOther || !most) }' <<<"$known")
    if ((version > highest)); then
        echo "$name can't have another version: programs know none above $highest." >&2
        exit 1
    fi
    line=$name$'\t'$version$'\t'$digest
    grep -qxF "$line" $versions || raised+="${raised:+, }$name"
    lines+=$line$'\n'
    index=$((index + 1))
done < <(grep '<Language ' $list)
[ -z "$stamp" ] || [ -z "$raised" -a -e "$stamp" ] || touch "$stamp"
[ -n "$raised" ] || exit 0
new=$(mktemp versions.XXXXXX) # not where a build looks for files
printf %s "$lines" >"$new"
chmod 644 "$new"
mv "$new" $versions
echo "New texts or questions: $raised. Commit their new versions with them ($versions)."
