# Sourced by ./test and ./run: installs what is missing where it can, and builds. Stands in the project's folder.
# build FOLDER [CMAKE OPTIONS] -- [TARGETS]

packages="g++ cmake ninja-build ccache libxml2-dev"
packages_of_tests="libgtest-dev zlib1g-dev python3 python3-numpy"

say() { printf '== %s\n' "$*"; }

# Without Debian's tools or the right to use them, what the machine has must do: CMake looks for it.
install_missing() # PACKAGES
{
  command -v dpkg-query >/dev/null && command -v apt-get >/dev/null || return 0
  local missing=() package
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  local as_root=()
  if [ "$(id -u)" -ne 0 ]; then
    as_root=(sudo)
    if ! { command -v sudo >/dev/null && { sudo -n true 2>/dev/null || { id -nG | grep -qw sudo && sudo -v; }; }; }; then
      say "cannot install ${missing[*]}: trying with what is here"
      return
    fi
  fi
  say "installing ${missing[*]}"
  "${as_root[@]}" apt-get update -qq || true
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" ||
    say "could not install them: trying with what is here"
}

mpi_works() { command -v mpirun && mpicxx -fsyntax-only -x c - <<<'#include <mpi.h>'; } &>/dev/null

lacking()
{
  say "$1. Kestrel needs CMake, a C++20 compiler, an MPI and libxml2;" \
    "its tests GoogleTest, zlib and Python with numpy. See docs/installing.md." >&2
  exit 1
}

# What a failed configure was told, and what it did not find, would hold for the next one too.
configure()
{
  local cache=$1/CMakeCache.txt
  [ ! -f "$cache" ] || cp -p "$cache" "$cache.before"
  cmake -S . -B "$@" && rm -f "$cache.before" && return
  if [ -f "$cache.before" ]; then mv "$cache.before" "$cache"; else rm -rf "$cache" "$1/CMakeFiles"; fi
  return 1
}

# Whether CMake made the folder for a project at another path, which is then in $project: it was copied or moved, and
# would build the sources that lie there.
made_elsewhere() # FOLDER
{
  [ -f "$1/CMakeCache.txt" ] || return
  project=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt")
  ! [ "$project" -ef . ]
}

# One run at a time builds in a folder. The lock ends with this shell, however it ends; without locks all go on.
wait_for_turn() # FOLDER
{
  command -v flock >/dev/null || return 0
  { exec 9>>"$1/lock" || exec 9<"$1/lock"; } 2>/dev/null || return 0
  flock -n 9 2>/dev/null || { [ $? -eq 1 ] && say "waiting for another build in $1/" && flock 9; } || return 0
}

build_now()
{
  local folder=$1 options=() tool
  shift
  while [ $# -gt 0 ] && [ "$1" != -- ]; do options+=("$1"); shift; done
  shift || true
  install_missing $packages
  # ccache would fail every compilation where it cannot write to its own folder.
  ccache ${CXX:-c++} -fsyntax-only -x c++ /dev/null 2>/dev/null || export CCACHE_DISABLE=1
  # A second MPI would become the machine's mpirun. Whether there is one, only a compiler can tell.
  ! command -v c++ >/dev/null || mpi_works || install_missing libopenmpi-dev openmpi-bin
  for tool in cmake mpirun; do command -v $tool >/dev/null || lacking "$tool is missing"; done
  say "building into $folder/"
  if made_elsewhere "$folder"; then
    say "$folder/ was made for $project: configuring it anew, without the options that CMake was given by hand"
    rm -rf "$folder"/{CMakeFiles,CMakeCache.txt,cmake_install.cmake,.ninja_deps,.ninja_log}
  fi
  if [ ! -f "$folder/CMakeCache.txt" ] && command -v ninja >/dev/null; then options+=(-G Ninja); fi
  if [ ${#options[@]} -gt 0 ] || [ ! -f "$folder/cmake_install.cmake" ]; then
    configure "$folder" ${options[@]+"${options[@]}"} || lacking "CMake says above what is missing"
  fi
  cmake --build "$folder" -j "$(nproc)" ${1:+--target "$@"}
}

build()
(
  folder=$1
  shift
  if [ -g . ]; then # a group's folder: the next who builds may be another of its members
    [ -n "$(ccache -k umask 2>/dev/null)" ] || export CCACHE_UMASK=$(umask) # ccache's folder stays the user's own
    umask g=rwx
  fi
  # A copied link leads to another project's build, which may be closed to this user. That of a moved project stays.
  if [ -L "$folder" ] && made_elsewhere "$folder" &&
    { [ "$project/$folder" -ef "$folder" ] || { [ -w . ] && ! [ -w "$folder" ]; }; }; then
    say "$folder/ belongs to $project: making a new one"
    rm -f "$folder" || [ ! -L "$folder" ] # another run may have made it
  fi
  mkdir -p "$folder" 2>/dev/null || mkdir -p "$(realpath -m "$folder")" 2>/dev/null || true # or where a link leads
  wait_for_turn "$folder"
  if [ -w "$folder" ]; then
    build_now "$folder" "$@" 9>&- # not for a compiler cache's server to keep
  elif [ "$*" = "-- kestrel" ] && [ -x "$folder/kestrel" ]; then # tests of an old program would tell nothing
    say "no right to write to $folder/: taking the program as it is"
    command -v mpirun >/dev/null || install_missing libxml2-dev libopenmpi-dev openmpi-bin
  else
    say "cannot build: no right to write to $folder/" >&2
    exit 1
  fi
)
