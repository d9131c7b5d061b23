#!/usr/bin/env bash
# The Debian packages that building, testing and running need; nothing happens when all are there.
set -euo pipefail
packages=(
  g++ cmake ninja-build ccache
  qt6-base-dev qt6-svg-dev qt6-image-formats-plugins libgl-dev libxkbcommon-dev libjpeg-dev libcups2-dev libsane-dev
  libarchive-dev libgsf-1-dev
  libgtest-dev libgmock-dev
  fonts-ipafont qt6-translations-l10n
  cups cups-filters poppler-utils
  alsa-utils  # plays the sound that the settings name
)
command -v fcitx5 >/dev/null && packages+=(fcitx5-frontend-qt6)  # without it Qt's programs get no Japanese from it
missing=()
for package in "${packages[@]}"; do
  dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0
as_root=()
[ "$(id -u)" -eq 0 ] || as_root=(sudo)
"${as_root[@]}" apt-get update
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
