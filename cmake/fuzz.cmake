# The sorted table of messages takes clang more steps than it grants.
set_source_files_properties(${PROJECT_SOURCE_DIR}/engine/core/errors/messages.cpp PROPERTIES
                            COMPILE_OPTIONS -fconstexpr-steps=10000000)

# With its checks, clang would work on the interpreter's loop for an hour. g++ has them in the sanitize preset.
set_source_files_properties(${PROJECT_SOURCE_DIR}/engine/interp/loop.cpp PROPERTIES
                            COMPILE_OPTIONS "-O1;-fno-sanitize=undefined")

# One program for each target of tests/fuzz/. They need clang: cmake --preset fuzz
foreach(target compiler module)
    add_executable(fuzz_${target} tests/fuzz/fuzzer_entry.cpp tests/fuzz/targets.cpp
                   tests/fuzz/host_objects.cpp tests/fuzz/harmless.cpp)
    target_link_options(fuzz_${target} PRIVATE -fsanitize=fuzzer)
    target_include_directories(fuzz_${target} PRIVATE
        ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
    target_link_libraries(fuzz_${target} PRIVATE engine_objects)
endforeach()
target_compile_definitions(fuzz_compiler PRIVATE ORX_FUZZ_TARGET=fuzzCompiler)
target_sources(fuzz_module PRIVATE tests/fuzz/code_mutator.cpp tests/fuzz/code_changes.cpp)
target_compile_definitions(fuzz_module PRIVATE ORX_FUZZ_TARGET=fuzzModule)
add_executable(write_seeds tests/fuzz/write_seeds.cpp tests/fuzz/targets.cpp tests/fuzz/host_objects.cpp)
target_include_directories(write_seeds PRIVATE
    ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/tests)
target_link_libraries(write_seeds PRIVATE engine_objects)
add_custom_target(fuzzers DEPENDS fuzz_compiler fuzz_module write_seeds)
