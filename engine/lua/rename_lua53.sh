#!/bin/sh
# rename_lua53.sh LIBRARY FOLDER: both script machines export the same names, so those of Lua 5.3 get a prefix. LIBRARY is the one
# built as C++, whose errors run destructors. Makes liblua53_prefixed.a and lua53_names.h in the folder.
set -e
nm -g --defined-only "$1" | awk 'NF == 3 { print $3 }' | grep '^lua' | sort -u >"$2/names"
awk '{ print $1 " rt53_" $1 }' "$2/names" >"$2/redefine"
awk '{ print "#define " $1 " rt53_" $1 }' "$2/names" >"$2/lua53_names.h"
objcopy --redefine-syms="$2/redefine" "$1" "$2/liblua53_prefixed.a"
