# Read whenever packages are made: each commit has a version of its own, later than those before, so that apt replaces
# what is installed. What isn't committed counts as made now.
execute_process(
    COMMAND git diff --quiet HEAD
    WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR} RESULT_VARIABLE changes OUTPUT_QUIET ERROR_QUIET)
if(changes EQUAL 0)
    execute_process(
        COMMAND git log -1 --format=%ct
        WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR} OUTPUT_VARIABLE commit_time OUTPUT_STRIP_TRAILING_WHITESPACE)
    set(ENV{SOURCE_DATE_EPOCH} ${commit_time})  # what TIMESTAMP tells
endif()
string(TIMESTAMP time %Y%m%d.%H%M%S UTC)
set(CPACK_DEBIAN_PACKAGE_VERSION ${CPACK_PACKAGE_VERSION}+${time})

# Packages of hosts depend on this version or a later one: dpkg-shlibdeps reads it here.
set(library_versions ${CPACK_PACKAGE_DIRECTORY}/_CPack_Packages/shlibs)
file(WRITE ${library_versions} "liborx ${CPACK_PACKAGE_VERSION_MAJOR} orx (>= ${CPACK_DEBIAN_PACKAGE_VERSION})\n")
file(CHMOD ${library_versions} PERMISSIONS OWNER_READ OWNER_WRITE GROUP_READ WORLD_READ)
set(CPACK_DEBIAN_ORX_PACKAGE_CONTROL_EXTRA ${library_versions})
