# What ./bench needs besides orxrun; nothing else builds it.
pkg_check_modules(LUA REQUIRED IMPORTED_TARGET lua5.4)

add_executable(macro_runner EXCLUDE_FROM_ALL ${PROJECT_SOURCE_DIR}/benchmarks/macro_runner.cpp)
target_link_libraries(macro_runner PRIVATE macro_host)

# Lua finds it as "meter" and has its functions already.
add_library(lua_meter MODULE EXCLUDE_FROM_ALL ${PROJECT_SOURCE_DIR}/benchmarks/lua_meter.cpp)
set_target_properties(lua_meter PROPERTIES PREFIX "" OUTPUT_NAME meter)
target_include_directories(lua_meter PRIVATE ${LUA_INCLUDE_DIRS})
target_link_options(lua_meter PRIVATE -Wl,-z,undefs)

add_custom_target(benchmarks DEPENDS orxrun macro_runner lua_meter)
