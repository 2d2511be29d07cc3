#!/bin/sh
# Runs the compiler through its cache, which tells precompiled headers apart by the text that they were made from: the
# files themselves are large and differ from checkout to checkout.
output='' last=''
for argument; do
  [ "$last" = -o ] && output=$argument
  last=$argument
done
case $output in
*.gch) rm -f "$output" && "$@" -E -P -fno-pch-preprocess && md5sum <"$output" >"$output.sum" ;;
esac
exec "$CCACHE" "$@"
