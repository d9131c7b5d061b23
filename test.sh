#!/usr/bin/env bash
# Installs what is missing, builds everything and runs all tests; those of the file readers, or with --all-sanitized
# everything, once more with the address and undefined-behaviour sanitizers.
set -euo pipefail
cd "$(dirname "$0")"
cmake/install-packages.sh
jobs=$(nproc)

sanitized=(platform-tests drawdb-tests exchange-tests program-data)
tests='^(LoadDrawing|OlderFile|OldDrawing|SymbolFile|Riff|Files|Tiff|JpegImage|Raster|Jw|Sxf)'
if [ "${1:-}" = --all-sanitized ]; then
  sanitized=(all)
  tests=.
fi
export LSAN_OPTIONS=suppressions=$PWD/tests/leaks_of_others.txt
cmake --preset sanitize
cmake --build --preset sanitize --target "${sanitized[@]}"
ctest --test-dir build-sanitize --output-on-failure -j "$jobs" -R "$tests"

cmake --preset default
cmake --build --preset default
ctest --test-dir build --output-on-failure -j "$jobs"
