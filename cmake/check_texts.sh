#!/bin/bash
# Fails if code, a layout or the list of numbers names a text that is not there, if a text stands twice or in one
# language only, if nobody names it, or if it is called by its number.
# check_texts.sh FOLDER
set -eu
cd "$1"

texts() { find "res/text/$1" -name '*.txt' -exec sed -n 's/^\([A-Za-z0-9]\+\) = .*/\1/p' {} + | sort; }
numbered() { sed -n 's/^tid[0-9]* = //p' res/text/numbers.txt; }
named() {
  grep -rhoE '"[A-Za-z0-9]+"_text' src | cut -d'"' -f2
  grep -rhoE '["|]@[A-Za-z0-9]+' res/layouts res/art | cut -d@ -f2
  grep -rhoE '<repeat each="[^"]+"' res/layouts | cut -d'"' -f2 | tr ' ' '\n'
  numbered
}
# Lines of grep -n, with what is wrong in place of what stands there.
where() { sed -E "s|^([^:]+:[0-9]+):.*|\1: $1|"; }

english=$(texts en)
chinese=$(texts cn)
problems=$(
  for text in $(uniq -d <<<"$english") $(uniq -d <<<"$chinese"); do
    grep -rn "^$text = " res/text | where "$text stands twice"
  done
  for text in $(comm -3 <(uniq <<<"$english") <(uniq <<<"$chinese")); do
    grep -rn "^$text = " res/text | where "$text is missing in the other language"
  done
  named=$(named | sort -u)
  for text in $(comm -13 <(uniq <<<"$english") - <<<"$named"); do
    grep -rnwE "\"$text\"_text|@$text|each=.*$text|= $text" src res/layouts res/art res/text/numbers.txt |
      where "there is no text $text"
  done
  for text in $(comm -23 <(uniq <<<"$english") - <<<"$named"); do
    grep -rn "^$text = " res/text/en | where "nobody uses $text"
  done
  for number in $(comm -23 <(grep -rhoE 'tid[0-9]{5}' practice res/config | sort -u) <(cut -d' ' -f1 res/text/numbers.txt | sort)); do
    grep -rn "$number" practice res/config | where "$number is no text, see res/text/numbers.txt"
  done
  { grep -rnE '^[^/]*"tid[0-9]' src; grep -rnE '^tid[0-9]' res/text/en res/text/cn; } |
    where 'a text is called by its name, see res/text/numbers.txt'
  true
)
[ -z "$problems" ] || { echo "$problems"; exit 1; }
