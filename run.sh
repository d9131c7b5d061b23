#!/usr/bin/env bash
# Installs what is missing, builds the program and starts it with a sample drawing, or with the files that are named.
set -euo pipefail
cd "$(dirname "$0")"
cmake/install-packages.sh
cmake --preset default >/dev/null
cmake --build --preset default
exec build/program/NorvoCad "$@"
