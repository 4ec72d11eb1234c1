# What ./bench needs besides orxrun. The programs are always built, so that changes don't leave them behind.
foreach(program macro_runner long_runs)
    add_executable(${program} ${PROJECT_SOURCE_DIR}/benchmarks/${program}.cpp)
    target_link_libraries(${program} PRIVATE macro_host)
endforeach()

set(benchmark_programs orxrun macro_runner long_runs)
if(TARGET designer_windows)
    add_executable(drawing_speed ${PROJECT_SOURCE_DIR}/benchmarks/drawing_speed.cpp)
    use_qt(drawing_speed)
    target_link_libraries(drawing_speed PRIVATE designer_windows)
    list(APPEND benchmark_programs drawing_speed)
endif()

if(NOT LUA_FOUND)
    return()
endif()

# Lua finds it as "meter" and has its functions already.
add_library(lua_meter MODULE EXCLUDE_FROM_ALL ${PROJECT_SOURCE_DIR}/benchmarks/lua_meter.cpp)
set_target_properties(lua_meter PROPERTIES PREFIX "" OUTPUT_NAME meter)
target_include_directories(lua_meter PRIVATE ${LUA_INCLUDE_DIRS})
target_link_options(lua_meter PRIVATE -Wl,-z,undefs)

add_custom_target(benchmarks DEPENDS ${benchmark_programs} lua_meter)
