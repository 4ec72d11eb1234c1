file(GLOB orxrun_sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/hosts/orxrun/*.cpp)

if(orxrun_sources)
    add_executable(orxrun ${orxrun_sources})
    target_link_libraries(orxrun PRIVATE orx)
endif()
