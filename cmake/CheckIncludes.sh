#!/bin/sh
# Refuses includes that lead into a room which is not open to the including one, and circles between the folders of a
# room. A file beside the folders counts as a folder of its own. Tests may use every room, and they alone what is made
# for them (`*_test.h`).
# Each argument names a room and those that it uses: "HART: DeviceModel foundation platform"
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
