# Programs that embed the engine.
set(example_hosts ${PROJECT_SOURCE_DIR}/examples/hosts)
add_executable(ledger ${example_hosts}/ledger/ledger.cpp)
target_link_libraries(ledger PRIVATE orx)

add_executable(kept_macros ${example_hosts}/kept_macros/kept_macros.cpp)
target_link_libraries(kept_macros PRIVATE orx)
if(Qt6_FOUND)
    add_executable(text_editor ${example_hosts}/text_editor/text_editor.cpp)
    target_link_libraries(text_editor PRIVATE orx Qt6::Widgets)
endif()

# A server of automation objects. Macros load it; its tests also use what it describes.
add_library(phonebook_library SHARED ${example_hosts}/phonebook/directory.cpp)
set_target_properties(phonebook_library PROPERTIES OUTPUT_NAME phonebook)
target_include_directories(phonebook_library PUBLIC ${PROJECT_SOURCE_DIR})
target_link_libraries(phonebook_library PUBLIC orx PRIVATE platform_functions)

# The same phone book as a program that macros talk to over DDE.
add_executable(phonebook ${example_hosts}/phonebook/dde_server.cpp)
target_link_libraries(phonebook PRIVATE platform_functions)

# The database that the examples query. Made aside and renamed, since programs and other builds may be using it.
find_program(SQLITE3_PROGRAM sqlite3)
if(NOT SQLITE3_PROGRAM)
    return()
endif()

set(shop ${PROJECT_SOURCE_DIR}/examples/shop)
set(new_database ${PROJECT_BINARY_DIR}/shop.db)
add_custom_command(
    OUTPUT ${shop}/shop.db
    DEPENDS ${shop}/shop.sql
    COMMAND ${CMAKE_COMMAND} -E rm -f ${new_database}
    COMMAND ${SQLITE3_PROGRAM} -bail ${new_database} ".read shop.sql"
    COMMAND ${CMAKE_COMMAND} -E rename ${new_database} ${shop}/shop.db
    WORKING_DIRECTORY ${shop}
    VERBATIM)
add_custom_target(shop_database ALL DEPENDS ${shop}/shop.db)

# The universe over it, and the document over both. The programs leave a file alone that a user has changed.
if(TARGET mavik)
    foreach(program make_universe make_document)
        add_executable(${program} ${shop}/${program}.cpp)
        target_link_libraries(${program} PRIVATE mavik)
    endforeach()
    add_custom_command(
        OUTPUT ${shop}/Shop.universe
        DEPENDS ${shop}/make_universe.cpp
        COMMAND make_universe ${shop}/Shop.universe
        VERBATIM)
    add_custom_target(shop_universe ALL DEPENDS ${shop}/Shop.universe)
    add_custom_command(
        OUTPUT ${shop}/sales.document
        DEPENDS ${shop}/make_document.cpp ${shop}/Shop.universe
        COMMAND make_document ${shop}/Shop.universe ${shop}/sales.document
        VERBATIM)
    add_custom_target(shop_document ALL DEPENDS ${shop}/sales.document shop_universe)
endif()
