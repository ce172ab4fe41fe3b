#!/usr/bin/env bash
# Installs what is missing, and builds: cmake/Build.sh preset [options of cmake --build].
set -euo pipefail
cd -P "$(dirname "$0")/.."
preset=$1
shift
./install
# A folder that was moved still has the cache of the old one.
cmake -N "build/$preset" >/dev/null 2>&1 || rm -f "build/$preset/CMakeCache.txt"
cmake --preset "$preset" --log-level=WARNING >/dev/null
cmake --build --preset "$preset" "$@"
