# Source files are found by folder, so that adding one needs no edit.

# sources_in(VARIABLE FOLDER [LEFT_OUT...]): the sources under FOLDER, without those under the folders or files
# left out.
function(sources_in variable folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
    foreach(left_out ${ARGN})
        list(FILTER sources EXCLUDE REGEX "^${PROJECT_SOURCE_DIR}/${left_out}(/|$)")
    endforeach()
    set(${variable} ${sources} PARENT_SCOPE)
endfunction()

# Lets a target use Qt: its meta-object compiler and .ui files beside the sources.
function(use_qt target)
    set_target_properties(${target} PROPERTIES AUTOMOC ON AUTORCC ON)
    target_compile_definitions(${target} PRIVATE QT_NO_KEYWORDS QT_NO_FOREACH)
    target_link_libraries(${target} PUBLIC Qt6::Widgets)
    make_forms(${target})
endfunction()

# folder/window.ui becomes the header "folder/ui_window.h". AUTOUIC would hide that from Ninja, and a changed
# form would only be in the program after a second build.
function(make_forms target)
    get_target_property(sources ${target} SOURCES)
    foreach(source IN LISTS sources)
        string(REGEX REPLACE "[.]cpp$" ".ui" form "${source}")
        if(form STREQUAL source OR NOT EXISTS ${form})
            continue()
        endif()
        cmake_path(RELATIVE_PATH form BASE_DIRECTORY ${PROJECT_SOURCE_DIR} OUTPUT_VARIABLE place)
        string(REGEX REPLACE "([^/]+)[.]ui$" "ui_\\1.h" place ${place})
        set(header ${PROJECT_BINARY_DIR}/${target}_autogen/include/${place})
        cmake_path(GET header PARENT_PATH folder)
        file(MAKE_DIRECTORY ${folder})
        add_custom_command(OUTPUT ${header} COMMAND Qt6::uic ${form} -o ${header} DEPENDS ${form} VERBATIM)
        set_source_files_properties(${header} PROPERTIES SKIP_AUTOMOC ON)
        target_sources(${target} PRIVATE ${header})
        target_include_directories(${target} PUBLIC ${PROJECT_BINARY_DIR}/${target}_autogen/include)
    endforeach()
endfunction()
