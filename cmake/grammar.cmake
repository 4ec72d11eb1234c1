# The parser's tables and the token names are made from the grammar.
find_package(Python3 REQUIRED COMPONENTS Interpreter)
find_program(BISON bison REQUIRED)

set(grammar ${PROJECT_SOURCE_DIR}/engine/compiler/grammar)
set(generated ${PROJECT_BINARY_DIR}/generated)
set(parser_tables ${generated}/compiler/grammar/statement_tables.cpp ${generated}/compiler/grammar/tokens.h)

file(MAKE_DIRECTORY ${generated}/compiler/grammar)
add_custom_command(
    OUTPUT ${parser_tables}
    COMMAND Python3::Interpreter ${grammar}/make_tables.py ${grammar}/statement.y ${parser_tables}
    DEPENDS ${grammar}/make_tables.py ${grammar}/statement.y
    VERBATIM)

target_sources(engine PRIVATE ${parser_tables})
target_include_directories(engine PRIVATE ${generated})
target_include_directories(engine_objects INTERFACE ${generated})
