# Compiles, runs and debugs macros, for programs with and without windows.
set(tested_by_runner "")
sources_in(runner_sources runner)
add_library(macro_runs STATIC ${runner_sources})
target_link_libraries(macro_runs PUBLIC orx platform_functions)
set(tested_by_runner macro_runs)
