# What ./bench needs besides orxrun. The programs are always built, so that changes don't leave them behind.
foreach(program macro_runner long_runs)
    add_executable(${program} ${PROJECT_SOURCE_DIR}/benchmarks/${program}.cpp)
    target_link_libraries(${program} PRIVATE macro_host)
endforeach()

set(benchmark_programs orxrun macro_runner long_runs)
if(TARGET designer_windows)
    set(benchmark_folder ${PROJECT_SOURCE_DIR}/benchmarks)
    add_executable(drawing_speed ${benchmark_folder}/drawing_speed.cpp ${benchmark_folder}/large_universe.cpp)
    add_executable(drawing_layout ${benchmark_folder}/drawing_layout.cpp
                                  ${benchmark_folder}/large_universe.cpp ${benchmark_folder}/line_faults.cpp)
    foreach(program drawing_speed drawing_layout)
        use_qt(${program})
        target_link_libraries(${program} PRIVATE designer_windows)
        list(APPEND benchmark_programs ${program})
    endforeach()
    if(TARGET shop_universe)
        list(APPEND benchmark_programs shop_universe)
    endif()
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
