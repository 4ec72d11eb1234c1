# shellcheck shell=bash
# Shared by the scripts: installs what packages.txt lists, configures and builds.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)
package_groups=(engine)

# needs GROUP...: what follows builds with these groups of packages.txt too.
needs() {
    package_groups+=("$@")
}

wanted_packages() {
    local group
    for group in "${package_groups[@]}"; do sed -n "s/^$group: //p" "$root/packages.txt"; done | tr ' ' '\n' | sort -u
}

missing_packages() {
    local packages
    mapfile -t packages < <(wanted_packages)
    # dpkg-query is silent on packages it has never heard of, so look for the installed ones.
    dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null |
        sed -n 's/^installed //p' | grep -vxFf - <(printf '%s\n' "${packages[@]}")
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

# A build folder works only where it was made, and knows only the packages that were there then.
is_configured() {
    local folder=$1 group
    [ -f "$folder/build.ninja" ] || return 1
    grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" "$folder/CMakeCache.txt" || return 1
    for group in "${package_groups[@]}"; do
        grep -qxF "$group" "$folder/package-groups" 2>/dev/null || return 1
    done
}

# build PRESET FOLDER [NINJA ARGUMENT...]
build() {
    local preset=$1 folder=$root/$2
    shift 2
    install_packages || return 1
    if ! is_configured "$folder"; then
        (cd "$root" && cmake --fresh --preset "$preset") >&2 || return 1
        printf '%s\n' "${package_groups[@]}" >>"$folder/package-groups"
    fi
    ninja -C "$folder" "$@" >&2
}
