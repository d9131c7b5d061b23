#!/usr/bin/env bash
# Installs what is missing, builds the program and starts it with the files that are named, or with a sample drawing.
# Without a display it draws the same window, with a first line, into a picture and says where that is.
set -euo pipefail
cd "$(dirname "$0")"
cmake/install-packages.sh
cmake --preset default >/dev/null
cmake --build --preset default
program=build/program
[ $# -gt 0 ] || set -- "$program/samples/floor_plan.kcf"
if [ -z "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ]; then
  exec "$program/NorvoCad" --picture build/window.png "$@"
fi
exec "$program/NorvoCad" "$@"
