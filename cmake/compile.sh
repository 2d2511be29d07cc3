#!/bin/sh
# Runs the compiler through its cache. Precompiled headers are made anew in each checkout, since they remember the very
# files that they come from; the cache tells them apart by their text, so that checkouts share all that is compiled with
# them.
output='' files='' last=''
for argument; do
  [ "$last" = -o ] && output=$argument
  [ "$last" = -MF ] && files=$argument
  last=$argument
done
case $output in
*.gch)
  rm -f "$output"
  "$@" -E -P -fno-pch-preprocess && md5sum <"$output" >"$output.sum"
  exec "$@"
  ;;
*.pch)
  "$@" && sed 's/^[^ ]*://; s/\\$//' "$files" | xargs cat | md5sum >"$output.sum"
  exit
  ;;
esac
# The cache leaves the paths of clang's precompiled headers as they are, so that no checkout would find another's.
for argument; do
  shift
  case $argument in "$PWD"/*.hxx | "$PWD"/*.pch) argument=${argument#"$PWD"/} ;; esac
  set -- "$@" "$argument"
done
exec "$CCACHE" "$@"
