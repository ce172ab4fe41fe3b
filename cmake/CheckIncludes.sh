#!/bin/sh
# Refuses an include of a header from a room that the including room may not use, and circles between the folders of a
# room. A file beside the folders counts as a folder of its own. Tests may use every room. Only tests may use `*_test.h`.
# Each argument names a room and the rooms that it uses: "HART: DeviceModel foundation platform"
rooms=$(printf '%s\n' "$@")
edges=$(grep -rHo '^#include "[^"]*"' --include='*.h' --include='*.cpp' $(printf '%s\n' "$@" | cut -d: -f1) |
  grep -v '_\(test\|library\|main\)\.\(cpp\|h\):' | tr -d '"' |
  awk -v rooms="$rooms" '
    BEGIN {
      count = split(rooms, lines, "\n")
      for (i = 1; i <= count; ++i) {
        parts = split(lines[i], names, /[: ]+/)
        for (j = 1; j <= parts; ++j) open[names[1], names[j]] = 1
      }
    }
    function Folder(path) {
      sub(/\.(h|cpp)$/, "", path)
      return split(path, names, "/") > 1 ? names[1] "/" names[2] : path
    }
    {
      split($1, file, ":")
      split(file[1], from, "/")
      split($2, to, "/")
      if (!((from[1], to[1]) in open) || $2 ~ /_test\.h$/) {
        print file[1] " may not include " $2 > "/dev/stderr"
        refused = 1
      } else if (from[1] == to[1]) {
        print Folder(file[1]) " " Folder($2)
      }
    }
    END { exit refused }') || exit 1
printf '%s\n' "$edges" | tsort >/dev/null
