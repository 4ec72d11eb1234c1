file(GLOB orxrun_sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/hosts/orxrun/*.cpp)
list(REMOVE_ITEM orxrun_sources ${PROJECT_SOURCE_DIR}/hosts/orxrun/main.cpp)

# Apart from main(), so that the tests run macros as the program does.
add_library(macro_host STATIC ${orxrun_sources})
target_include_directories(macro_host PUBLIC ${PROJECT_SOURCE_DIR}/hosts/orxrun)
target_link_libraries(macro_host PUBLIC orx platform_functions)

add_executable(orxrun ${PROJECT_SOURCE_DIR}/hosts/orxrun/main.cpp)
target_link_libraries(orxrun PRIVATE macro_host)

if(TARGET orxwindows)
    add_executable(dialog_pictures ${PROJECT_SOURCE_DIR}/tools/dialog_pictures/dialog_pictures.cpp)
    target_compile_definitions(dialog_pictures PRIVATE QT_NO_KEYWORDS QT_NO_FOREACH)
    target_link_libraries(dialog_pictures PRIVATE macro_host orxwindows)
endif()

add_executable(ledger ${PROJECT_SOURCE_DIR}/hosts/ledger/ledger.cpp)
target_link_libraries(ledger PRIVATE orx)

# A server of automation objects. Macros load it; its tests also use what it describes.
add_library(phonebook_library SHARED ${PROJECT_SOURCE_DIR}/hosts/phonebook/directory.cpp)
set_target_properties(phonebook_library PROPERTIES OUTPUT_NAME phonebook)
target_include_directories(phonebook_library PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(phonebook_library PUBLIC orx PRIVATE platform_functions)

# The same phone book as a program that macros talk to over DDE.
add_executable(phonebook ${PROJECT_SOURCE_DIR}/hosts/phonebook/dde_server.cpp)
target_link_libraries(phonebook PRIVATE platform_functions)
