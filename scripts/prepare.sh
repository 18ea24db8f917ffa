# What ./play and ./test do first. They source this file from the repository's folder.

# How many compilers or tests run at once. Each may need a gigabyte.
JOBS=${JOBS:-$(nproc)}

# The newest compiler's tools by their plain names: Debian 12's usual ones are too old.
find_tools() {
  local tools
  for tools in /usr/lib/llvm-*/bin; do PATH=$tools:$PATH; done
}

# Installs what scripts/packages.txt names and this machine lacks. Asks at most once; without a
# terminal it doesn't ask.
install_packages() {
  local wanted missing as_root=()
  wanted=$(sed 's/#.*//' scripts/packages.txt |
    if grep -qs '=bookworm$' /etc/os-release; then awk 'NF {print $NF}'; else awk 'NF {print $1}'; fi | sort)
  if ! command -v dpkg-query >/dev/null; then
    echo "This isn't Debian: install what scripts/packages.txt names by hand." >&2
    return
  fi
  # shellcheck disable=SC2086  # one word for each package
  missing=$(comm -23 <(echo "$wanted") <(
    dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
      sed -n 's/^installed //p' | sort -u) | xargs)
  [ -n "$missing" ] || return 0

  echo "Debian packages to install: $missing"
  if [ -t 0 ] && [ -z "${CI:-}" ]; then
    local answer
    read -r -p "Install them now? [Y/n] " answer
    case "$answer" in [Nn]*) exit 1 ;; esac
  fi
  if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null; then
      echo "Installing them needs root or sudo." >&2
      exit 1
    fi
    as_root=(sudo)
  fi
  # One call, so that sudo asks for a password once.
  "${as_root[@]}" sh -ec '
    export DEBIAN_FRONTEND=noninteractive
    apt-get -q update
    apt-get -q -o DPkg::Lock::Timeout=300 install -y --no-install-recommends "$@"' install $missing
}

# What another user has left in a folder, such as root after a sudo.
foreign_in() { find "$1" ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null || true; }
check_owner() {
  local foreign
  foreign=$(foreign_in "$1")
  [ -n "$foreign" ] || return 0
  echo "$foreign belongs to $(stat -c %U "$foreign"): sudo chown -R $(id -un) $1" >&2
  exit 1
}

# Packages, and the build of a preset. What follows its name is passed on to cmake.
prepare() {
  # CMake and Ninja give these a meaning of their own.
  if [[ $PWD =~ [][#$:] ]]; then
    echo "With a ${BASH_REMATCH[0]} in $PWD nothing can be built: rename the folder." >&2
    exit 1
  fi
  local owner
  owner=$(stat -c %U .)
  if [ -n "${SUDO_USER:-}" ] && [ "$owner" != root ]; then
    echo "Start this as $owner, without sudo: it asks for that when it needs it." >&2
    exit 1
  fi
  if [ ! -O . ] && { [ ! -w . ] || [ -n "$(foreign_in build)" ]; }; then
    echo "This folder belongs to $owner: copy it into a folder of your own." >&2
    exit 1
  fi
  check_owner build
  install_packages
  find_tools
  # Ninja can't read these in its notes of what a source includes.
  if [[ $PWD =~ [\'\"\&\;\?\*\^\`] ]]; then
    echo "With a ${BASH_REMATCH[0]} in $PWD each start compiles everything anew: rename the folder." >&2
  fi
  mkdir -p build
  # Two at once would spoil each other's files.
  (
    flock --nonblock 9 || { echo "Another build is running in this folder: waiting for it to end." && flock 9; }
    # A folder that has been moved or copied would go on building its former place.
    if [ ! -f "build/$1/build.ninja" ] ||
      ! grep -qxF -e "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" \
        -e "CMAKE_HOME_DIRECTORY:INTERNAL=$(pwd -P)" "build/$1/CMakeCache.txt"; then
      cmake --fresh --preset "$1"
    fi
    cmake --build "build/$1" --parallel "$JOBS" "${@:2}"
  ) 9<build
}
