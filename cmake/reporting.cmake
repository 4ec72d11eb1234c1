# Universes, databases and documents: the library mavik, which knows neither macros nor windows.
set(tested_by_reporting "")
set(tested_by_faulty_driver "")
sources_in(reporting_sources reporting)
if(NOT SQLITE_FOUND OR NOT CRYPTO_FOUND OR NOT ZLIB_FOUND OR NOT MINIZIP_FOUND OR NOT PANGO_FOUND
        OR NOT reporting_sources)
    return()
endif()

sources_in(sqlite_sources platform/sqlite)
if(sqlite_sources)
    add_library(platform_sqlite STATIC ${sqlite_sources})
    target_include_directories(platform_sqlite PUBLIC ${PROJECT_SOURCE_DIR})
    target_link_libraries(platform_sqlite PRIVATE PkgConfig::SQLITE)
endif()

sources_in(secrets_sources platform/secrets)
add_library(platform_secrets STATIC ${secrets_sources})
target_link_libraries(platform_secrets PUBLIC platform_functions PRIVATE PkgConfig::CRYPTO crypt)

add_library(platform_compression STATIC ${PROJECT_SOURCE_DIR}/platform/compression/zip_archive.cpp)
target_include_directories(platform_compression PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(platform_compression PRIVATE PkgConfig::MINIZIP)

add_library(platform_pdf STATIC ${PROJECT_SOURCE_DIR}/platform/pdf/pdf_file.cpp)
target_include_directories(platform_pdf PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(platform_pdf PRIVATE PkgConfig::PANGO)

add_library(mavik SHARED ${reporting_sources})
set_target_properties(mavik PROPERTIES CXX_VISIBILITY_PRESET default VISIBILITY_INLINES_HIDDEN OFF)
target_link_libraries(mavik PUBLIC
    platform_functions $<TARGET_NAME_IF_EXISTS:platform_sqlite>
    PRIVATE platform_secrets platform_pdf platform_compression)
set(tested_by_reporting mavik)
set(tested_by_faulty_driver mavik)

add_executable(universe-text ${PROJECT_SOURCE_DIR}/tools/universe_text.cpp)
target_link_libraries(universe-text PRIVATE mavik)
