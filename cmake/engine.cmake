# Every source file under engine/ belongs to the engine, and so does platform/ without its parts that need other
# packages.
sources_in(platform_sources platform platform/sqlite platform/compression platform/secrets platform/pdf platform/x11)
sources_in(engine_sources engine)

# Compiled once; the shared library and the test programs link the same objects. The library exports only what
# orx.h marks ORX_API, and tests see everything.
add_library(engine_objects INTERFACE)
target_link_libraries(engine_objects INTERFACE Threads::Threads PkgConfig::FFI ${CMAKE_DL_LIBS})

if(platform_sources)
    add_library(platform OBJECT ${platform_sources})
    target_include_directories(platform PRIVATE ${PROJECT_SOURCE_DIR})
    set_source_files_properties(${PROJECT_SOURCE_DIR}/platform/program_answers.cpp PROPERTIES
        COMPILE_DEFINITIONS SUITE_VERSION="${PROJECT_VERSION}")
    target_link_libraries(platform PRIVATE PkgConfig::FFI)
    target_sources(engine_objects INTERFACE $<TARGET_OBJECTS:platform>)

    # For programs and libraries above the engine, which can't see its insides.
    add_library(platform_functions STATIC $<TARGET_OBJECTS:platform>)
    target_include_directories(platform_functions PUBLIC ${PROJECT_SOURCE_DIR})
    target_link_libraries(platform_functions PUBLIC Threads::Threads PkgConfig::FFI ${CMAKE_DL_LIBS})
endif()

if(engine_sources)
    add_library(engine OBJECT ${engine_sources})
    target_include_directories(engine PRIVATE ${PROJECT_SOURCE_DIR}/engine ${PROJECT_SOURCE_DIR})
    target_sources(engine_objects INTERFACE $<TARGET_OBJECTS:engine>)
    include(cmake/grammar.cmake)

    add_library(orx SHARED)
    set_target_properties(orx PROPERTIES
        LINKER_LANGUAGE CXX VERSION ${PROJECT_VERSION} SOVERSION ${PROJECT_VERSION_MAJOR})
    target_link_libraries(orx PRIVATE engine_objects)

    target_compile_features(orx INTERFACE cxx_std_20)

    # Hosts see the public headers alone: nothing else can be reached through these links.
    file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/include/memory)
    set(public_headers orx.h orx_c.h orx_class.h orx_automation.h orx_windows.h memory/ref.h)
    foreach(header ${public_headers})
        file(CREATE_LINK ${PROJECT_SOURCE_DIR}/engine/core/${header} ${PROJECT_BINARY_DIR}/include/${header} SYMBOLIC)
    endforeach()
    target_include_directories(orx INTERFACE
        $<BUILD_INTERFACE:${PROJECT_BINARY_DIR}/include> $<INSTALL_INTERFACE:${CMAKE_INSTALL_INCLUDEDIR}/orx>)
endif()
