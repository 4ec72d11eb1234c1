# shellcheck shell=bash
# Shared by the scripts: installs what packages.txt lists, configures and builds.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)

missing_packages() {
    local packages
    mapfile -t packages <"$root/packages.txt"
    # dpkg-query is silent on packages it has never heard of, so look for the installed ones.
    dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null |
        sed -n 's/^installed //p' | grep -vxFf - "$root/packages.txt"
}

install_packages() {
    local missing as_root=()
    mapfile -t missing < <(missing_packages)
    [ "${#missing[@]}" -gt 0 ] || return 0

    if [ "$(id -u)" -ne 0 ]; then
        as_root=(sudo)
        if ! command -v sudo >/dev/null; then
            echo "These packages are missing, and installing them needs root or sudo: ${missing[*]}" >&2
            return 1
        fi
    fi
    echo "Installing ${missing[*]}" >&2
    if ! "${as_root[@]}" apt-get -q update >&2 ||
        ! "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
            apt-get -q -y --no-install-recommends install "${missing[@]}" </dev/null >&2; then
        echo "Could not install these packages: ${missing[*]}" >&2
        return 1
    fi
}

# build PRESET FOLDER [NINJA ARGUMENT...]
build() {
    local preset=$1 folder=$root/$2
    shift 2
    install_packages || return 1
    # A build folder works only where it was made.
    if [ ! -f "$folder/build.ninja" ] ||
        ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" "$folder/CMakeCache.txt"; then
        (cd "$root" && cmake --fresh --preset "$preset") >&2 || return 1
    fi
    ninja -C "$folder" "$@" >&2
}
