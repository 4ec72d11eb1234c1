# Scripts of a reporting application: orxi runs them, and the agent Runnel gives them the application's objects.
sources_in(environment_sources scriptagent/environment)
add_library(orxi SHARED ${environment_sources})
target_include_directories(orxi PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(orxi PUBLIC orx PRIVATE macro_runs)

set(tested_by_scriptagent "")
if(NOT TARGET mavik)
    return()
endif()

# Values as macros have them, also for programs that show values as reports do.
sources_in(script_values_sources scriptagent/values)
add_library(script_values STATIC ${script_values_sources})
target_link_libraries(script_values PUBLIC mavik orx)

# mavik and quillon load the agent by its name. Two sources have the functions that its library exports; tests see
# everything.
set(exported_sources scriptagent/agent/component.cpp scriptagent/agent/edited_document.cpp)
sources_in(script_agent_sources scriptagent ${exported_sources} scriptagent/environment scriptagent/values)
add_library(script_agent STATIC ${script_agent_sources})
target_link_libraries(script_agent PUBLIC script_values orxi)
add_library(Runnel SHARED ${exported_sources})
target_link_libraries(Runnel PRIVATE script_agent)
set(tested_by_scriptagent script_agent)
