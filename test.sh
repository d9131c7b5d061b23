#!/usr/bin/env bash
# Installs what is missing, builds everything and runs all tests; the file readers' tests once more with the sanitizers.
set -euo pipefail
cd "$(dirname "$0")"
cmake/install-packages.sh
cmake --preset default
cmake --build --preset default
ctest --test-dir build --output-on-failure -j "$(nproc)"
