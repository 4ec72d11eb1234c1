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
    set_target_properties(${target} PROPERTIES AUTOMOC ON AUTOUIC ON AUTORCC ON)
    target_compile_definitions(${target} PRIVATE QT_NO_KEYWORDS QT_NO_FOREACH)
    target_link_libraries(${target} PUBLIC Qt6::Widgets)
endfunction()
