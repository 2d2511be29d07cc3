#!/bin/bash
# Fails if code or a layout names a text that is not there, or if a text stands twice or in one language only.
# check_texts.sh FOLDER
set -eu
cd "$1"

texts() { find "res/text/$1" -name '*.txt' -exec sed -n 's/^\([A-Za-z0-9]\+\) = .*/\1/p' {} + | sort; }
named() {
  grep -rhoE '"[A-Za-z0-9]+"_text' src | cut -d'"' -f2
  grep -rhoE '="@[A-Za-z0-9]+"' res/layouts res/art | cut -d'"' -f2 | cut -c2-
  grep -rhoE '<repeat each="[^"]+"' res/layouts | cut -d'"' -f2 | tr ' ' '\n'
}
# Lines of grep -n, with what is wrong in place of what stands there.
where() { sed -E "s/^([^:]+:[0-9]+):.*/\1: $1/"; }

english=$(texts en)
chinese=$(texts cn)
problems=$(
  for text in $(uniq -d <<<"$english") $(uniq -d <<<"$chinese"); do
    grep -rn "^$text = " res/text | where "$text stands twice"
  done
  for text in $(comm -3 <(uniq <<<"$english") <(uniq <<<"$chinese")); do
    grep -rn "^$text = " res/text | where "$text is missing in the other language"
  done
  for text in $(comm -13 <(uniq <<<"$english") <(named | sort -u)); do
    grep -rnE "\"$text\"_text|=\"@$text\"" src res/layouts res/art | where "there is no text $text"
  done
  grep -rnE '^[^/]*"tid[0-9]+"([^_]|$)' src | where 'an id is written "tid..."_text'
  grep -rnE '="tid[0-9]' res/layouts res/art | where 'an id is written "@tid..."'
  true
)
[ -z "$problems" ] || { echo "$problems"; exit 1; }
