# shellcheck shell=bash
# Shared by the scripts: installs what packages.txt lists, configures and builds.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)
package_groups=(engine)
exec 3>&2 # for what people should see even while a script keeps the build's output to itself
trap 'exit 130' INT # apt-get and ninja catch Ctrl+C themselves, after which bash would go on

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
    local apt=("${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600)
    # apt-get waits for others that install packages, but not for those that fetch the lists, as each new machine does.
    local lists
    until lists=$("${apt[@]}" update 2>&1) || [[ $lists != */lists/lock* ]]; do
        echo "Waiting for another apt-get to end" >&3
        sleep 5
    done
    echo "$lists" >&2
    # First what an interrupted installation left. Services that dpkg starts must not keep the lock of the build.
    "${as_root[@]}" dpkg --configure -a >&2 9<&-
    "${apt[@]}" -y --no-remove --fix-broken install </dev/null >&2
    "${apt[@]}" -y --no-install-recommends install "${missing[@]}" </dev/null >&2
    # apt-get can be interrupted and still end with 0.
    mapfile -t missing < <(missing_packages)
    [ "${#missing[@]}" -eq 0 ] && return 0
    echo "These packages could not be installed: ${missing[*]}" >&2
    return 1
}

# A build folder works only where it was made, and knows only the compiler and the packages that were there then.
is_configured() {
    local folder=$1 group compiler
    [ -f "$folder/build.ninja" ] || return 1
    grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" "$folder/CMakeCache.txt" 2>/dev/null || return 1
    if [ -n "${CXX:-}" ]; then
        compiler=$(command -v "$CXX") && grep -q "^CMAKE_CXX_COMPILER:[A-Z]*=$compiler\$" "$folder/CMakeCache.txt" ||
            return 1
    fi
    for group in "${package_groups[@]}"; do
        grep -qxF "$group" "$folder/package-groups" 2>/dev/null || return 1
    done
}

# Says why this user can't build here.
can_write() {
    local barred
    barred=$(find "$root" "$1" -maxdepth 0 ! -writable -print -quit 2>/dev/null)
    [ -n "$barred" ] || barred=$(find "$1" -maxdepth 1 ! -writable -print -quit 2>/dev/null)
    [ -n "$barred" ] || return 0
    echo "You can't write to $barred, which belongs to $(stat -c %U "$barred"). Build in a copy of $root that is yours." >&2
    return 1
}

# How many files are compiled at once: each takes up to a gigabyte of memory.
job_count() {
    local cores gigabytes
    cores=$(nproc)
    gigabytes=$(awk '/^MemAvailable/ { print int($2 / 1048576) }' /proc/meminfo)
    if [ "$gigabytes" -gt "$cores" ]; then echo "$cores"; else echo $((gigabytes > 1 ? gigabytes : 1)); fi
}

install_and_build() {
    local preset=$1 folder=$2
    shift 2
    install_packages || return 1
    if ! is_configured "$folder"; then
        rm -f "$folder/CMakeCache.txt" # what was compiled stays
        (cd "$root" && cmake --preset "$preset") >&2 || return 1
        printf '%s\n' "${package_groups[@]}" >>"$folder/package-groups"
    fi
    ninja -C "$folder" -j "$(job_count)" "$@" >&2
}

# build PRESET FOLDER [NINJA ARGUMENT...]
build() {
    local preset=$1 folder=$root/$2
    shift 2
    can_write "$folder" || return 1
    local free_gigabytes
    free_gigabytes=$(df -BG --output=avail "$root" | tail -n 1 | tr -dc 0-9)
    if [ ! -d "$folder" ] && [ "$free_gigabytes" -lt 5 ]; then
        echo "Only $free_gigabytes GB are free for $folder, which may take 5." >&3
    fi
    (
        trap 'exit 130' INT # subshells have none of the traps above
        if ! flock --nonblock 9; then
            echo "Waiting for another build in $root to end" >&3
            flock 9
        fi
        install_and_build "$preset" "$folder" "$@"
    ) 9<"$root"
}
