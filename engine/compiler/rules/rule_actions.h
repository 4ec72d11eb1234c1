/*
 * Lets the files with the grammar's actions call each other's functions. The values of a rule's
 * symbols come in as operands, and chains such as the parts of a name hang on their item field.
 * What must last from one rule to a later one, such as the record type being read, the With object
 * or the jumps of a Select, is kept in parser.state instead. So the function that begins such a
 * construct has to run before those that add to it or end it, and nested blocks have to save and
 * put back the fields they share.
 */
#pragma once

#include "compiler/parser.h"

// What the actions of the grammar call, by the files that have it. A function that gets no value of the
// rule's symbols works on parser.result, which begins as a copy of the first one; all leave the rule's own
// value there.

inline constexpr int32_t argumentNotGiven = -1;  // the number of an argument that InStr may go without

// module.cpp
void beginModule(Parser& parser);
void endModule(Parser& parser);
void readEndAgain(Parser& parser);
void beginStatement(Parser& parser);
void endStatement(Parser& parser);
void endLine(Parser& parser);
void misplacedItem(Parser& parser);
void unexpectedEnd(Parser& parser);

// options.cpp
void setOptionText(Parser& parser, const Operand& literal);
void setOptionExplicit(Parser& parser, const Operand& keyword);
void chooseOptionCompare(Parser& parser, const Operand& keyword, const Operand& way, OptionCompare option);
void setOptionBase(Parser& parser, const Operand& keyword, const Operand& base);

// procedures.cpp
void procedureScope(Parser& parser, uint16_t attributes);
void constructorName(Parser& parser);
void procedureHead(Parser& parser, const Operand& kind, const Operand& name);
void beginProcedureCode(Parser& parser);
void constructorParameters(Parser& parser, const Operand& parameters, const Operand& result);
void beginProcedureBody(Parser& parser, const Operand& parameters, const Operand& result,
                        const Operand& constructorParameters, const Operand& asClause);
void endProcedure(Parser& parser, const Operand& head, const Operand& frame, const Operand& resultVariable,
                  const Operand& parameters, const Operand& kind);
void abandonProcedure(Parser& parser);

// parameters.cpp
void declareParameter(Parser& parser, const Operand& modifier, const Operand& passMode, const Operand& name,
                      const Operand& arraySuffix, const Operand& declaredType);
void beginParameters(Parser& parser, const Operand& last);
void addParameter(Parser& parser, const Operand& parameter, const Operand& later);

// declare.cpp
void beginDeclare(Parser& parser, const Operand& keyword);
void declareHead(Parser& parser, const Operand& kind, const Operand& name);
void refuseLibrary(Parser& parser);
void libraryName(Parser& parser, const Operand& library);
void aliasText(Parser& parser, const Operand& alias);
void moduleAlias(Parser& parser, const Operand& alias);
void endDeclare(Parser& parser, const Operand& library, const Operand& parameters, const Operand& type);
void abandonDeclare(Parser& parser);

// record_types.cpp
void beginRecordType(Parser& parser, const Operand& keyword, const Operand& name);
// Adds to the type that beginRecordType left in parser.state.recordType, so it needs an open one.
// It takes a bare type and not an operand, because untypedMember has none to give and passes 0.
// The ORX_DATATYPE_VOID that invalidType leaves behind ends up as a Variant in the same way.
void addMember(Parser& parser, const Operand& name, ORX_DATATYPE type);
// Single word mode has to end right behind the name, or the As that follows would be read as a
// name too. A name that already brings a type is an error here: it goes through untypedMember,
// which still adds it, and recovery then skips the usual As clause.
void endMemberName(Parser& parser, const Operand& name);
// End is the one word that is not read as a name in single word mode, so the text of the name has
// to be supplied here. It takes the place of endMemberName for such a member and therefore turns
// the mode off as well.
void memberCalledEnd(Parser& parser);
// Reports the missing As and then adds the member with type 0, so that the record type still knows
// its name.
void untypedMember(Parser& parser, const Operand& name);
// Decides by the lookahead token alone: an end of line, a comment or the end of the file is fine,
// and anything else is reported as a member without As. If an error has been noted already, it
// stays silent, so that one bad line doesn't give two messages.
void lineWithoutMember(Parser& parser);
// Turns single word mode off too, because no member name came last that would have done so.
void endRecordType(Parser& parser);

// types.cpp
void fixedStringType(Parser& parser, const Operand& givenLength);
// Leaves a Handle in parser.result.type only for a class that can be created without arguments. In
// the other cases it reports an error and leaves the type as it was found, so callers always get
// some type to go on with.
void newType(Parser& parser, const Operand& name);
// Works on the type already in parser.result and changes it only for classes flagged
// classTemporaryObjects, which become Handles. Other types pass through untouched.
void namedTypeOfVariable(Parser& parser);
// The ORX_DATATYPE_VOID it leaves marks a type that has been reported, and a function that goes on
// with it has to choose a replacement, as addMember does.
void invalidType(Parser& parser);

// declarations.cpp
void newBounds(Parser& parser, ORX_BOUNDS* pair, BoundsList* earlier);
void boundPair(Parser& parser, int32_t lower, int32_t upper);
void endBounds(Parser& parser, const Operand& bounds);
void endDim(Parser& parser);
void staticVariables(Parser& parser, const Operand& keyword);
void declareIn(Parser& parser, const Operand& keyword, StorageKind scope);
void dimVariable(Parser& parser, const Operand& name, const Operand& bounds, const Operand& declaredType);
void dimDialog(Parser& parser, const Operand& name, const Operand& bounds, const Operand& type);
void defaultType(Parser& parser, const Operand& keyword, ORX_DATATYPE type);
void defaultTypeLetter(Parser& parser, const Operand& letter);
void declareConstant(Parser& parser, const Operand& name, ORX_DATATYPE type, Operand& value);
void declareTypedConstant(Parser& parser, const Operand& name, const Operand& declaredType, Operand& value);

// arrays.cpp
void redimUpperBound(Parser& parser);
void redim(Parser& parser, const Operand& name, const Operand& bounds, const Operand& type);

// assignments.cpp
void assign(Parser& parser, Operand& target, const Operand& value, const Operand& arguments,
            AssignmentMode mode);
// Also called outside its own statement: beginWith stores an object through it, with an empty
// keyword operand. Neither target nor value is const, so a caller that needs an operand again
// should pass a copy, with its own copy of the name chain, as is done there.
void assignObject(Parser& parser, const Operand& keyword, Operand& target, Operand& value);
void assignLeft(Parser& parser, const Operand& keyword, Operand& target, Operand& value);
void assignRight(Parser& parser, const Operand& keyword, Operand& target, Operand& value);
void assignMid(Parser& parser, const Operand& countsBytes, Operand& target, const Operand& start,
               const Operand& length, Operand& value);
void setClock(Parser& parser, const Operand& keyword, const Operand& value, BuiltinId ofString,
              BuiltinId ofVariant);
void callWithoutKeyword(Parser& parser, Operand& procedure, const Operand& arguments);

// if.cpp
int32_t nextStatement(Parser& parser);
int32_t jumpAfterStatement(Parser& parser);
void beginLineStatements(Parser& parser);
void lineElse(Parser& parser, const Operand& overElse, const Operand& block);
void endLineIf(Parser& parser, const Operand& falseJump, const Operand& elseStart);
void beginIfBlock(Parser& parser, Operand& condition);
void beginIf(Parser& parser, Operand& condition);
void endIfBlock(Parser& parser, const Operand& block, const Operand& falseJump, const Operand& endLabel);
void beginElseIf(Parser& parser);
void endBadIf(Parser& parser);
void beginElse(Parser& parser);
void endElse(Parser& parser, const Operand& overElse, const Operand& block);
void endIf(Parser& parser, const Operand& endLabel);

// select.cpp
void selectHead(Parser& parser, const Operand& selector);
// The selector comes by value, so that loading it leaves the caller's operand alone. All four
// Select fields of parser.state are overwritten, so the values of a Select around this one must
// have been saved before the call.
void keepSelector(Parser& parser, Operand selector);
// Puts a new operand for the selector into parser.result for each test. It reads what keepSelector
// stored and can't run before it.
void caseSelector(Parser& parser);
// Every clause starts here, the first one included. It uses up parser.state.caseNextJump, which
// the tests of this clause then set again.
void beginCase(Parser& parser);
// Leaves Jumps::noJump in the state and in its own value, so that endCase later puts back the
// same.
void beginCaseElse(Parser& parser);
// nextJump and endLabel are the values that were in parser.state before the clause's statements,
// and block.number is what CheckSameBlock compares.
void endCase(Parser& parser, const Operand& block, const Operand& nextJump, const Operand& endLabel);
// Leaves the offset behind its own jump in parser.result.number. Since that is where the clause's
// statements start, it has to run after the code of all tests in the list and before the first
// statement.
void lastCaseTest(Parser& parser, Operand& test);
// For Case 1, 2, 3 the tests of 1 and 2 jump when they are true, and only the test of 3 jumps when
// it is false. Each call sends one of the true jumps to the offset from lastCaseTest and hands
// that offset on, so both reach the same place.
void earlierCaseTest(Parser& parser, const Operand& trueJump, const Operand& laterTests);
// Both operands carry pointers in their item field, which go back into the state for the Select
// around, or null if there is none.
void endSelect(Parser& parser, const Operand& outerSaved, const Operand& outerTemporary);

// loops.cpp
void refuseFor(Parser& parser);
void forVariable(Parser& parser, const Operand& name);
void forValue(Parser& parser, Operand& value);
void forStep(Parser& parser, Operand& step);
void newDoExit(Parser& parser);
void exitDoWhen(Parser& parser, Operand& condition, Opcode jump);
void endLoopBody(Parser& parser, const Operand& block);
void endDoTestedAtEnd(Parser& parser, const Operand& start, const Operand& outerExit,
                      const Operand& jumpBack);
void endDoTestedAtStart(Parser& parser, const Operand& start, const Operand& outerExit, const Operand& block);
void endWhile(Parser& parser, const Operand& start, const Operand& falseJump, const Operand& block);

// jumps.cpp
void exitFor(Parser& parser);
void exitDo(Parser& parser);
void exitProcedure(Parser& parser, const Operand& kind);
void jumpTableEntry(Parser& parser, const Operand& label);
void beginJumpTable(Parser& parser);
void endJumpTable(Parser& parser, const Operand& table, const Operand& labels);
void jumpIndex(Parser& parser, Operand& index);
void defineLabel(Parser& parser, const Operand& label);

// error_handling.cpp
void assertCondition(Parser& parser, Operand& condition);
void noErrorHandler(Parser& parser, const Operand& line);
void resumeNextOnError(Parser& parser);
void jumpOnError(Parser& parser, Opcode opcode, const Operand& label);
void resumeFailingStatement(Parser& parser);
void resumeNumber(Parser& parser, const Operand& line);

// files.cpp
void joinOpenMode(Parser& parser, const Operand& mode, const Operand& access, const Operand& locks);
void openFile(Parser& parser, const Operand& name, const Operand& mode, const Operand& file,
              const Operand& recordLength);
void closeNumber(Parser& parser, const Operand& file);
void seekFile(Parser& parser, const Operand& file, Operand& position);
void lockFile(Parser& parser, const Operand& locks, const Operand& file, const Operand& first,
              const Operand& last);
void setWidth(Parser& parser, const Operand& file, const Operand& width);
void saveRecordNumber(Parser& parser, const Operand& value);

// print.cpp
void printItem(Parser& parser, SavedOperand* item, PrintCode code);
void printControl(Parser& parser, const Operand& control);
void printPosition(Parser& parser, BuiltinId function, const Operand& position);
void endPrintList(Parser& parser, const Operand& items);
void beginEmit(Parser& parser, bool toConsole);
void endEmit(Parser& parser, const Operand& toConsole, const Operand& items);

// input.cpp
void beginInputFromFile(Parser& parser, const Operand& file);
void beginInputFromUser(Parser& parser, const Operand& wholeLine, Operand& first);
void inputVariable(Parser& parser, const Operand& wholeLine, const Operand& earlier, Operand& target);
void endInput(Parser& parser, const Operand& wholeLine, int32_t variables);

// dialogs.cpp
void beginDialogDefinition(Parser& parser);
// Takes no parser and returns the finished line instead of leaving it in parser.result. Text and
// value may be left out and are empty operands then.
ControlLine makeDialogLine(int32_t kind, const Operand& x, const Operand& y, const Operand& width,
                           const Operand& height, const Operand& text = {}, const Operand& value = {});
void dialogFrame(Parser& parser, const Operand& type, const ControlLine& frame, const Operand& function);
void saveControlNumber(Parser& parser, ORX_DATATYPE type);
void saveControlText(Parser& parser);
void placedControl(Parser& parser, const ControlLine& control);
void controlWithText(Parser& parser, const ControlLine& control);
void controlWithValue(Parser& parser, const ControlLine& control);
void controlWithField(Parser& parser, const ControlLine& control);
void controlWithTextAndField(Parser& parser, const ControlLine& control);
void controlWithValueAndField(Parser& parser, const ControlLine& control);
void controlWithoutPlace(Parser& parser, const Operand& kind, const Operand& text);
void controlGroup(Parser& parser, const Operand& kind);
void unknownControl(Parser& parser);
// The parser is const here: the kind is the return value, and parser.result stays as it is.
uint32_t comboBoxKind(const Parser& parser);
void controlKind(Parser& parser, const Operand& keyword, uint32_t kind);

// references.cpp
void appendMembers(const Operand& first, const Operand& members);
// Turns the name and type in parser.result into a NamePart, the link from which all longer
// references are built. The type goes along as declaredType.
void referenceName(Parser& parser);
// mark.number holds flag bits for the member. They are added to those it has, and only the low
// eight bits count.
void memberAccess(Parser& parser, const Operand& mark, const Operand& member);
void memberWithArguments(Parser& parser, const Operand& mark, const Operand& member, const Operand& arguments,
                         const Operand& furtherArguments);
// In f(1)(2)(3), f keeps the list (1), and (2) and (3) each get a nameless part, linked through
// next in the order they are written. The value is the first of these parts, which
// memberWithArguments can hang behind a member.
void furtherArguments(Parser& parser, const Operand& arguments, const Operand& later);
// The part it leaves has no owner yet. referenceInWith puts the path of the With object before it.
void memberOfWith(Parser& parser, const Operand& member, const Operand& arguments);
// Links the parts first and clears parser.result last, because the operands passed in may refer to
// parser.result itself. The value is an operand flagged operandName whose path is the whole chain.
void makeReference(Parser& parser, const Operand& name, const Operand& arguments, const Operand& members);
// In With a.b, the member .c becomes a.b.c. The path of the With is copied first, since linking
// the member to the original would leave .c in it for the next use. Without an open With it
// reports a syntax error and starts recovery, and no name is made.
void referenceInWith(Parser& parser, const Operand& member);
// The value is a pointer to the outer With's operand, or null, and whoever ends the block needs it
// to set parser.state.currentWith again. The object itself is copied into the arena, so it
// outlives the operand passed in.
void beginWith(Parser& parser, const Operand& object);
// The flag operandArgument has to be set before the name is resolved. If resolving fails,
// parser.result becomes an error operand, so the rules that follow still have a value.
void arrayOperand(Parser& parser);

// arguments.cpp
SavedOperand* namedArgument(const Operand& name, const Operand& argument, uint8_t flags = 0);
void namedBuiltinArgument(Parser& parser, const Operand& name, const Operand& value);
SavedOperand* passedArgument(const Operand& mode, const Operand& argument);
void beginArguments(Parser& parser, SavedOperand* first);
void addArgument(Parser& parser, const Operand& earlier, const Operand& argument);
void firstArgumentLeftOut(Parser& parser, const Operand& mode, const Operand& second);
void twoArgumentsLeftOut(Parser& parser);
void joinArguments(Parser& parser, const Operand& earlier, const Operand& later);

// expressions.cpp
void scalarExpression(Parser& parser);
void inParentheses(Parser& parser);
void parenthesised(Parser& parser, const Operand& value);
void referenceOperand(Parser& parser);
void objectOperand(Parser& parser);
void argumentOperand(Parser& parser);
void unaryPlus(Parser& parser, const Operand& operand);
void typeOfTest(Parser& parser, const Operand& keyword, Operand& object, const Operand& type);
void typedExpression(Parser& parser, ORX_DATATYPE type);
void missingExpression(Parser& parser, int16_t error);
void integerConstant(Parser& parser);
void stringLiteral(Parser& parser);

// functions.cpp
void addValue(Parser& parser, ArgumentList* earlier, Operand& value);
void addOptionalValue(Parser& parser, ArgumentList* earlier, Operand& value);
void defaultComparison(Parser& parser);
void callFunction(Parser& parser, const char* name, const Operand& keyword, const Operand& arguments);
void conversionFunction(Parser& parser, const Operator& conversion);
void arrayBound(Parser& parser, const Operand& function, Operand& array, const Operand& dimension);
