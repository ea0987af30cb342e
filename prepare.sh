# The functions with which ./run, ./test and ./package install missing packages, and build.

fail() {
  echo "$0: $*" >&2
  exit 1
}

# Stops if another user has built here before, since that user's files can't be replaced.
for folder in build build/*; do
  [ ! -e "$folder" ] || [ -w "$folder" ] ||
    fail "$folder belongs to $(stat -c %U "$folder"), and you are $(id -un). As that user, remove the folder build, then try again"
done

missing_packages() {
  local package question command installed wanted=()
  while read -r package question command; do
    if [ "$question" = "?" ]; then
      command -v "$command" >/dev/null || echo "$package"
    elif [ -n "$package" ]; then
      wanted+=("$package")
    fi
  done < <(sed 's/#.*//' packages.txt)
  installed=$(dpkg-query -W -f '${Package} ${db:Status-Status};' "${wanted[@]}" 2>/dev/null)
  for package in "${wanted[@]}"; do
    [[ ";$installed" == *";$package installed;"* ]] || echo "$package"
  done
}

install_missing() {
  local missing log=build/install.log as_root=()
  missing=$(missing_packages | xargs)
  [ -n "$missing" ] || return 0
  command -v apt-get >/dev/null || fail "there is no apt-get to install these Debian packages: $missing"
  if [ "$(id -u)" != 0 ]; then
    # Not "sudo -v": it may ask for a password even if the user can run all commands without one.
    command -v sudo >/dev/null && sudo true || fail "only root, or a user with sudo, can install the missing packages: $missing"
    as_root=(sudo)
  fi

  echo "Installing $missing"
  mkdir -p build
  apt() {
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive LC_ALL=C apt-get -qy -o DPkg::Lock::Timeout=600 "$@" >>$log 2>&1 </dev/null
  }
  install() { apt install --no-install-recommends $missing; }
  # The lists of packages are updated only if the installation doesn't work with the present ones.
  : >$log
  install || { : >$log; apt update; install; } || {
    grep -q "Temporary failure\|Could not connect\|Unable to connect" $log && fail "can't fetch packages without a network"
    fail "can't install packages: $(grep '^E:' $log | head -1) (see $log)"
  }
}

build() {  # arguments: the preset, and the targets if not all
  mkdir -p build
  cmake --preset "$1" >build/configure.log 2>&1 || {
    rm -f "build/$1/CMakeCache.txt"  # it remembers what wasn't found, for example because of a full disk
    cat build/configure.log
    fail "CMake could not set up the build"
  }
  ninja -C "build/$1" "${@:2}" || fail "the build failed; the lines above say where"
}
