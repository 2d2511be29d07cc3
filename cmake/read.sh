#!/bin/sh
# Runs a compiler that only reads its file, in a third of the time. What is left is a mark for the build and the cache.
output='' last=''
for argument; do
  [ "$last" = -o ] && output=$argument
  last=$argument
done
"$@" -fsyntax-only && echo read >"$output"
