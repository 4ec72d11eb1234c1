# The reporting application: its class library mavik, the host interface orxi, the script agent, and reporter.
sources_in(orxi_sources outside/orxi)
add_library(orxi SHARED ${orxi_sources})
target_include_directories(orxi PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(orxi PUBLIC orx PRIVATE enginehost)
set(tested_by_orxi orxi)

set(tested_by_mavik "")
set(tested_by_scriptagent "")
sources_in(mavik_sources outside/mavik)
if(NOT SQLITE_FOUND OR NOT CRYPTO_FOUND OR NOT mavik_sources)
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
target_link_libraries(platform_secrets PUBLIC platform_functions PRIVATE PkgConfig::CRYPTO)

add_library(mavik SHARED ${mavik_sources})
set_target_properties(mavik PROPERTIES CXX_VISIBILITY_PRESET default VISIBILITY_INLINES_HIDDEN OFF)
target_link_libraries(mavik PUBLIC
    platform_functions $<TARGET_NAME_IF_EXISTS:platform_sqlite> PRIVATE platform_secrets)
set(tested_by_mavik mavik)

add_executable(universe-text ${PROJECT_SOURCE_DIR}/hosts/universe_text/universe_text.cpp)
target_link_libraries(universe-text PRIVATE mavik)

# Values as macros have them, also for programs that show values as reports do.
sources_in(script_values_sources scriptagent/values)
add_library(script_values STATIC ${script_values_sources})
target_link_libraries(script_values PUBLIC mavik orx)

# The script agent, which mavik loads by its name. Its library exports two functions; tests see everything.
sources_in(script_agent_sources scriptagent scriptagent/agent/component.cpp scriptagent/values)
add_library(script_agent STATIC ${script_agent_sources})
target_link_libraries(script_agent PUBLIC script_values orxi)
add_library(Runnel SHARED ${PROJECT_SOURCE_DIR}/scriptagent/agent/component.cpp)
target_link_libraries(Runnel PRIVATE script_agent)
set(tested_by_scriptagent script_agent dac)

# The connections that a user keeps, with their passwords.
sources_in(dac_sources outside/dac outside/dac/windows)
add_library(dac STATIC ${dac_sources})
target_link_libraries(dac PUBLIC mavik PRIVATE platform_secrets)

sources_in(reporter_sources hosts/reporter)
add_executable(reporter ${reporter_sources})
target_link_libraries(reporter PRIVATE mavik dac orxi)
add_dependencies(reporter Runnel)
