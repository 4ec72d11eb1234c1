# The universe designer: the agent Tessary, whose logic needs no window, and the program plinth.
set(tested_by_designeragent)
sources_in(designeragent_sources designeragent designeragent/windows)
if(NOT TARGET mavik OR NOT designeragent_sources)
    return()
endif()

add_library(designer_model STATIC ${designeragent_sources})
target_link_libraries(designer_model PUBLIC mavik)
set(tested_by_designeragent designer_model)
