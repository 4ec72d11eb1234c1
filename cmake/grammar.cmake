# The parser's tables, the token names and the rules' actions are made from the grammar.
find_package(Python3 REQUIRED COMPONENTS Interpreter)
find_program(BISON bison REQUIRED)

set(grammar ${PROJECT_SOURCE_DIR}/engine/compiler/grammar)
set(generated ${PROJECT_BINARY_DIR}/generated)
set(parser_files statement_tables.cpp tokens.h statement_actions.cpp rule_texts.h)
list(TRANSFORM parser_files PREPEND ${generated}/compiler/grammar/)

file(MAKE_DIRECTORY ${generated}/compiler/grammar)
add_custom_command(
    OUTPUT ${parser_files}
    COMMAND Python3::Interpreter ${grammar}/make_tables.py ${grammar}/statement.y ${parser_files}
    DEPENDS ${grammar}/make_tables.py ${grammar}/statement.y
    VERBATIM)

target_sources(engine PRIVATE ${parser_files})
target_include_directories(engine PRIVATE ${generated})
target_include_directories(engine_objects INTERFACE ${generated})
