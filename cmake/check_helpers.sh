#!/bin/sh
# Fails if two files of a library have the same helper. Most builds compile several files of a library at once and would
# take the two for one.
# check_helpers.sh FOLDER
cd "$1" && find practice src -name '*.cpp' | sort | xargs awk '
  FNR == 1 { isLocal = 0; library = FILENAME; sub(/^src\/(features\/)?/, "", library); sub(/\/.*/, "", library) }
  /^namespace \{/ { isLocal = 1; next }
  /^}  \/\/ namespace$/ { isLocal = 0 }
  !(isLocal && /^[A-Za-z]/ || /^static /) || /^(using|template|extern|static_assert)/ { next }
  /^(class|struct|enum|union) .*;$/ && !/\{/ { next }  # only declared
  {
    name = $0
    sub(/( final)?( : .*| *[({=;[].*)/, "", name)                             # "int64_t price"
    if (name ~ /::~?[A-Za-z]+$/ || !sub(/.*[ *&]/, "", name)) next            # of a class, or without a name
    types = index($0, name "(") ? substr($0, index($0, name "(")) : ""        # functions may differ in these
    sub(/\).*/, ")", types); gsub(/ = [^,)]*/, "", types); gsub(/ [A-Za-z]+[,)]/, ",", types)
    helper = library " " name " " types
    if (!(helper in known)) known[helper] = FILENAME ":" FNR
    else if (index(known[helper], FILENAME ":") != 1) {
      print FILENAME ":" FNR ": " known[helper] " has the same \"" name "\"; helpers of a library need names of their own"
      failed = 1
    }
  }
  END { exit failed }'
