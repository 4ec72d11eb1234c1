# Outside libraries. Whatever needs one that is missing is left out of the build; packages.txt tells what brings it.
find_package(Threads REQUIRED)
find_package(PkgConfig REQUIRED)
pkg_check_modules(FFI REQUIRED IMPORTED_TARGET libffi)

pkg_check_modules(SQLITE QUIET IMPORTED_TARGET sqlite3)
pkg_check_modules(CRYPTO QUIET IMPORTED_TARGET libcrypto)
pkg_check_modules(ZLIB QUIET IMPORTED_TARGET zlib)
pkg_check_modules(MINIZIP QUIET IMPORTED_TARGET minizip)
pkg_check_modules(PANGO QUIET IMPORTED_TARGET pangocairo)
pkg_check_modules(XTEST QUIET IMPORTED_TARGET xcb-xtest xcb)
pkg_check_modules(LUA QUIET IMPORTED_TARGET lua5.4)
find_package(GTest QUIET)
find_package(Qt6 QUIET COMPONENTS Widgets PrintSupport Test)
