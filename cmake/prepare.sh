# Sourced by ./test and ./run: installs what is missing and builds. Stands in the project's folder.
# build FOLDER [CMAKE OPTIONS] -- [TARGETS]

packages="g++ cmake ninja-build ccache libopenmpi-dev openmpi-bin libxml2-dev libgtest-dev zlib1g-dev python3 python3-numpy"

say() { printf '== %s\n' "$*"; }

install_missing()
{
  local missing=() package
  for package in $packages; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  local as_root=()
  [ "$(id -u)" -eq 0 ] || as_root=(sudo)
  say "installing ${missing[*]}"
  "${as_root[@]}" apt-get update -qq
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
}

build()
{
  local folder=$1 options=()
  shift
  while [ $# -gt 0 ] && [ "$1" != -- ]; do options+=("$1"); shift; done
  shift || true
  install_missing
  say "building into $folder/"
  [ -f "$folder/build.ninja" ] && [ ${#options[@]} -eq 0 ] || cmake -S . -B "$folder" -G Ninja "${options[@]}"
  cmake --build "$folder" ${1:+--target "$@"}
}
