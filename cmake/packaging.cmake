# What `cmake --install` copies and `./package` packs. A line for each package: `orx` needs no Qt, `orx-windows` has
# the programs with windows, and `orx-dev` is for those who embed the engine.
set(programs_in_orx orxrun reporter phonebook)
set(libraries_in_orx orx orxi mavik Runnel phonebook_library)
set(programs_in_orx-windows quillon orxidlg plinth)
set(libraries_in_orx-windows orxwindows quenby)

set(manual_pages)
foreach(package orx orx-windows)
    foreach(target ${programs_in_${package}} ${libraries_in_${package}})
        if(NOT TARGET ${target})
            continue()  # needs a package of the system that is missing
        endif()
        set(exported)
        if(target STREQUAL orx)
            set(exported EXPORT orx)
        endif()
        install(TARGETS ${target} ${exported}
            RUNTIME COMPONENT ${package}
            LIBRARY COMPONENT ${package} NAMELINK_COMPONENT orx-dev)
        if(target IN_LIST programs_in_${package})
            set(manual_page ${PROJECT_BINARY_DIR}/man1/${target}.1.gz)
            add_custom_command(
                OUTPUT ${manual_page}
                COMMAND Python3::Interpreter ${PROJECT_SOURCE_DIR}/tools/manual_page.py $<TARGET_FILE:${target}>
                        ${manual_page}
                DEPENDS ${target} ${PROJECT_SOURCE_DIR}/tools/manual_page.py
                VERBATIM)
            install(FILES ${manual_page} DESTINATION ${CMAKE_INSTALL_MANDIR}/man1 COMPONENT ${package})
            list(APPEND manual_pages ${manual_page})
        endif()
    endforeach()
endforeach()

set(manual_page ${PROJECT_BINARY_DIR}/man7/orx.7.gz)
add_custom_command(
    OUTPUT ${manual_page}
    COMMAND Python3::Interpreter ${PROJECT_SOURCE_DIR}/tools/manual_page.py
            ${PROJECT_SOURCE_DIR}/editor/help/settings.md ${manual_page} ${PROJECT_VERSION}
    DEPENDS ${PROJECT_SOURCE_DIR}/editor/help/settings.md ${PROJECT_SOURCE_DIR}/tools/manual_page.py
    VERBATIM)
install(FILES ${manual_page} DESTINATION ${CMAKE_INSTALL_MANDIR}/man7 COMPONENT orx)
list(APPEND manual_pages ${manual_page})
add_custom_target(manual_pages ALL DEPENDS ${manual_pages})
add_custom_target(suite DEPENDS manual_pages)  # all that is installed
foreach(target orxwindows phonebook_library shop_database shop_universe shop_document)
    if(TARGET ${target})
        add_dependencies(suite ${target})
    endif()
endforeach()

install(DIRECTORY ${PROJECT_SOURCE_DIR}/examples DESTINATION ${CMAKE_INSTALL_DATADIR}/orx COMPONENT orx
    PATTERN hosts EXCLUDE PATTERN *.cpp EXCLUDE PATTERN *.orb EXCLUDE PATTERN *.orm EXCLUDE)

# How the desktop starts the programs with windows, and which files are theirs.
if(TARGET quillon)
    set(data ${CMAKE_INSTALL_DATADIR})
    foreach(program quillon plinth)
        set(desktop ${PROJECT_SOURCE_DIR}/desktop/${program})
        install(FILES ${desktop}.desktop DESTINATION ${data}/applications COMPONENT orx-windows)
        install(FILES ${desktop}.xml DESTINATION ${data}/mime/packages COMPONENT orx-windows)
        install(FILES ${desktop}.svg DESTINATION ${data}/icons/hicolor/scalable/apps COMPONENT orx-windows)
    endforeach()
endif()

# ---- For host programs

foreach(header ${public_headers})
    get_filename_component(folder ${header} DIRECTORY)
    install(FILES ${PROJECT_SOURCE_DIR}/engine/core/${header}
        DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/orx/${folder} COMPONENT orx-dev)
endforeach()

set(documentation ${CMAKE_INSTALL_DATADIR}/doc/orx-dev)
install(FILES engine/README.md DESTINATION ${documentation} COMPONENT orx-dev)
foreach(example ledger text_editor kept_macros plain_c)
    install(DIRECTORY examples/hosts/${example} DESTINATION ${documentation}/examples COMPONENT orx-dev
        PATTERN *.orb EXCLUDE)
endforeach()

include(CMakePackageConfigHelpers)
set(cmake_package ${CMAKE_INSTALL_LIBDIR}/cmake/orx)
install(EXPORT orx FILE orxConfig.cmake NAMESPACE orx:: DESTINATION ${cmake_package} COMPONENT orx-dev)
write_basic_package_version_file(${PROJECT_BINARY_DIR}/orxConfigVersion.cmake COMPATIBILITY SameMajorVersion)
configure_file(${PROJECT_SOURCE_DIR}/cmake/orx.pc.in ${PROJECT_BINARY_DIR}/orx.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/orxConfigVersion.cmake DESTINATION ${cmake_package} COMPONENT orx-dev)
install(FILES ${PROJECT_BINARY_DIR}/orx.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig COMPONENT orx-dev)

# ---- Debian packages

set(CPACK_GENERATOR DEB)
set(CPACK_COMPONENTS_ALL orx orx-windows orx-dev)
if(NOT TARGET quillon)
    list(REMOVE_ITEM CPACK_COMPONENTS_ALL orx-windows)
endif()

# Its first line has the version of orx.h.
set(changelog ${PROJECT_BINARY_DIR}/changelog)
configure_file(cmake/debian/changelog ${changelog} COPYONLY)
execute_process(COMMAND gzip -9 --no-name --force ${changelog} COMMAND_ERROR_IS_FATAL ANY)
foreach(package ${CPACK_COMPONENTS_ALL})
    install(FILES cmake/debian/copyright ${changelog}.gz
        DESTINATION ${CMAKE_INSTALL_DATADIR}/doc/${package} COMPONENT ${package})
endforeach()
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_PACKAGE_CONTACT "The makers of orx <orx@localhost>")
set(CPACK_STRIP_FILES ON)
set(CPACK_DEB_COMPONENT_INSTALL ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_PROJECT_CONFIG_FILE ${PROJECT_SOURCE_DIR}/cmake/package_version.cmake)
set(CPACK_DEBIAN_ENABLE_COMPONENT_DEPENDS ON)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS_PRIVATE_DIRS ${PROJECT_BINARY_DIR}/lib)

set(CPACK_DEBIAN_ORX_PACKAGE_NAME orx)
set(CPACK_DEBIAN_ORX_DESCRIPTION "Macro engine and scripts over reports
Runs BASIC macros on the console, and scripts over the documents of a
reporting application.")
set(CPACK_DEBIAN_ORX_PACKAGE_DEPENDS libodbc2)  # loaded when a macro first asks a database
# The fonts have the letters of every script, for PDF files.
set(CPACK_DEBIAN_ORX_PACKAGE_RECOMMENDS "libsqliteodbc, fonts-noto-core, fonts-noto-cjk")

set(CPACK_DEBIAN_ORX-WINDOWS_PACKAGE_NAME orx-windows)
set(CPACK_DEBIAN_ORX-WINDOWS_PACKAGE_DEPENDS qt6-qpa-plugins)
set(CPACK_DEBIAN_ORX-WINDOWS_PACKAGE_RECOMMENDS qt6-wayland)
set(CPACK_DEBIAN_ORX-WINDOWS_PACKAGE_SECTION devel)
set(CPACK_DEBIAN_ORX-WINDOWS_DESCRIPTION "Macro editor and universe designer
quillon writes, runs and debugs macros. plinth designs universes: the tables
of a database under names that users know. Macros get message boxes and dialogs.")
set(CPACK_COMPONENT_ORX-WINDOWS_DEPENDS orx)

set(CPACK_DEBIAN_ORX-DEV_PACKAGE_NAME orx-dev)
set(CPACK_DEBIAN_ORX-DEV_PACKAGE_SECTION libdevel)
set(CPACK_DEBIAN_ORX-DEV_DESCRIPTION "Headers of the macro engine
For programs that run macros.")
set(CPACK_COMPONENT_ORX-DEV_DEPENDS orx)
include(CPack)
