#!/usr/bin/env bash
# Installs what is missing, builds everything and runs all tests; those of the file readers once more with the address
# and undefined-behaviour sanitizers.
set -euo pipefail
cd "$(dirname "$0")"
cmake/install-packages.sh
jobs=$(nproc)

cmake --preset sanitize
cmake --build --preset sanitize --target platform-tests drawdb-tests program-data
ctest --test-dir build-sanitize --output-on-failure -j "$jobs" \
  -R '^(LoadDrawing|OlderFile|OldDrawing|SymbolFile|Riff|Files|Tiff|JpegImage|Raster)'

cmake --preset default
cmake --build --preset default
ctest --test-dir build --output-on-failure -j "$jobs"
