#pragma once

#include "compiler/parser.h"

// What the actions of the grammar call, by the files that have it. A function that gets no value of the
// rule's symbols works on parser.result, which begins as a copy of the first one; all leave the rule's own
// value there.

inline constexpr int32_t orxArgumentNotGiven = -1;  // the number of an argument that InStr may go without

// module.cpp
void BeginModule(orxParser& parser);
void EndModule(orxParser& parser);
void ReadEndAgain(orxParser& parser);
void BeginStatement(orxParser& parser);
void EndStatement(orxParser& parser);
void EndLine(orxParser& parser);
void InvalidStatement(orxParser& parser);
void MisplacedStatement(orxParser& parser);
void MisplacedItem(orxParser& parser);
void UnexpectedEnd(orxParser& parser);

// options.cpp
void SetOptionText(orxParser& parser, const orxOperand& literal);
void SetOptionExplicit(orxParser& parser, const orxOperand& keyword);
void SetOptionCompare(orxParser& parser, const orxOperand& keyword, const orxOperand& way,
                      orxOptionCompare option, orxStringComparison comparison);
void SetOptionBase(orxParser& parser, const orxOperand& keyword, const orxOperand& base);

// procedures.cpp
void ProcedureScope(orxParser& parser, uint16_t attributes);
void ConstructorName(orxParser& parser);
void ProcedureHead(orxParser& parser, const orxOperand& kind, const orxOperand& name);
void BeginProcedureCode(orxParser& parser);
void ConstructorParameters(orxParser& parser, const orxOperand& parameters, const orxOperand& result);
void BeginProcedureBody(orxParser& parser, const orxOperand& parameters, const orxOperand& result,
                        const orxOperand& constructorParameters, const orxOperand& asClause);
void EndProcedure(orxParser& parser, const orxOperand& head, const orxOperand& frame,
                  const orxOperand& resultVariable, const orxOperand& parameters, const orxOperand& kind);
void AbandonProcedure(orxParser& parser);

// parameters.cpp
void DeclareParameter(orxParser& parser, const orxOperand& modifier, const orxOperand& passMode,
                      const orxOperand& name, const orxOperand& arraySuffix, const orxOperand& declaredType);
void BeginParameters(orxParser& parser, const orxOperand& last);
void AddParameter(orxParser& parser, const orxOperand& parameter, const orxOperand& later);

// declare.cpp
void BeginDeclare(orxParser& parser, const orxOperand& keyword);
void DeclareHead(orxParser& parser, const orxOperand& kind, const orxOperand& name);
void RefuseLibrary(orxParser& parser);
void LibraryName(orxParser& parser, const orxOperand& library);
void AliasText(orxParser& parser, const orxOperand& alias);
void ModuleAlias(orxParser& parser, const orxOperand& alias);
void EndDeclare(orxParser& parser, const orxOperand& library, const orxOperand& parameters,
                const orxOperand& type);
void AbandonDeclare(orxParser& parser);

// record_types.cpp
void BeginRecordType(orxParser& parser, const orxOperand& keyword, const orxOperand& name);
void AddMember(orxParser& parser, const orxOperand& name, ORX_DATATYPE type);
void EndMemberName(orxParser& parser, const orxOperand& name);
void MemberCalledEnd(orxParser& parser);
void UntypedMember(orxParser& parser, const orxOperand& name);
void LineWithoutMember(orxParser& parser);
void EndRecordType(orxParser& parser);

// types.cpp
void FixedStringType(orxParser& parser, const orxOperand& givenLength);
void NewType(orxParser& parser, const orxOperand& name);
void NamedTypeOfVariable(orxParser& parser);
void InvalidType(orxParser& parser);

// declarations.cpp
void NewBounds(orxParser& parser, ORX_BOUNDS* pair, orxBoundsList* earlier);
void BoundPair(orxParser& parser, int32_t lower, int32_t upper);
void EndBounds(orxParser& parser, const orxOperand& bounds);
void EndDim(orxParser& parser);
void StaticVariables(orxParser& parser, const orxOperand& keyword);
void DeclareIn(orxParser& parser, const orxOperand& keyword, orxStorageKind scope);
void DimVariable(orxParser& parser, const orxOperand& name, const orxOperand& bounds,
                 const orxOperand& declaredType);
void DimDialog(orxParser& parser, const orxOperand& name, const orxOperand& bounds, const orxOperand& type);
void DefaultType(orxParser& parser, const orxOperand& keyword, ORX_DATATYPE type);
void DefaultTypeLetter(orxParser& parser, const orxOperand& letter);
void DeclareConstant(orxParser& parser, const orxOperand& name, ORX_DATATYPE type, orxOperand& value);
void DeclareTypedConstant(orxParser& parser, const orxOperand& name, const orxOperand& declaredType,
                          orxOperand& value);

// arrays.cpp
void RedimUpperBound(orxParser& parser);
void Redim(orxParser& parser, const orxOperand& name, const orxOperand& bounds, const orxOperand& type);

// assignments.cpp
void Assign(orxParser& parser, orxOperand& target, const orxOperand& value, const orxOperand& arguments,
            orxAssignmentMode mode);
void AssignObject(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value);
void AssignLeft(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value);
void AssignRight(orxParser& parser, const orxOperand& keyword, orxOperand& target, orxOperand& value);
void AssignMid(orxParser& parser, const orxOperand& countsBytes, orxOperand& target, const orxOperand& start,
               const orxOperand& length, orxOperand& value);
void SetClock(orxParser& parser, const orxOperand& keyword, const orxOperand& value, orxBuiltinId ofString,
              orxBuiltinId ofVariant);
void CallWithoutKeyword(orxParser& parser, orxOperand& procedure, const orxOperand& arguments);

// if.cpp
int32_t NextStatement(orxParser& parser);
int32_t JumpAfterStatement(orxParser& parser);
void BeginLineStatements(orxParser& parser);
void LineElse(orxParser& parser, const orxOperand& overElse, const orxOperand& block);
void EndLineIf(orxParser& parser, const orxOperand& falseJump, const orxOperand& elseStart);
void BeginIfBlock(orxParser& parser, orxOperand& condition);
void BeginIf(orxParser& parser, orxOperand& condition);
void EndIfBlock(orxParser& parser, const orxOperand& block, const orxOperand& falseJump,
                const orxOperand& endLabel);
void BeginElseIf(orxParser& parser);
void EndBadIf(orxParser& parser);
void BeginElse(orxParser& parser);
void EndElse(orxParser& parser, const orxOperand& overElse, const orxOperand& block);
void EndIf(orxParser& parser, const orxOperand& endLabel);

// select.cpp
void SelectHead(orxParser& parser, const orxOperand& selector);
void KeepSelector(orxParser& parser, orxOperand selector);
void CaseSelector(orxParser& parser);
void BeginCase(orxParser& parser);
void BeginCaseElse(orxParser& parser);
void EndCase(orxParser& parser, const orxOperand& block, const orxOperand& nextJump,
             const orxOperand& endLabel);
void LastCaseTest(orxParser& parser, orxOperand& test);
void EarlierCaseTest(orxParser& parser, const orxOperand& trueJump, const orxOperand& laterTests);
void EndSelect(orxParser& parser, const orxOperand& outerSaved, const orxOperand& outerTemporary);

// loops.cpp
void ForVariable(orxParser& parser, const orxOperand& name);
void ForValue(orxParser& parser, orxOperand& value);
void ForStep(orxParser& parser, orxOperand& step);
void NewDoExit(orxParser& parser);
void ExitDoWhen(orxParser& parser, orxOperand& condition, orxOpcode jump);
void EndLoopBody(orxParser& parser, const orxOperand& block);
void EndDoTestedAtEnd(orxParser& parser, const orxOperand& start, const orxOperand& outerExit,
                      const orxOperand& jumpBack);
void EndDoTestedAtStart(orxParser& parser, const orxOperand& start, const orxOperand& outerExit,
                        const orxOperand& block);
void EndWhile(orxParser& parser, const orxOperand& start, const orxOperand& falseJump,
              const orxOperand& block);

// jumps.cpp
void ExitFor(orxParser& parser);
void ExitDo(orxParser& parser);
void ExitProcedure(orxParser& parser, const orxOperand& kind);
void JumpTableEntry(orxParser& parser, const orxOperand& label);
void BeginJumpTable(orxParser& parser);
void EndJumpTable(orxParser& parser, const orxOperand& table, const orxOperand& labels);
void JumpIndex(orxParser& parser, orxOperand& index);
void DefineLabel(orxParser& parser, const orxOperand& label);

// error_handling.cpp
void AssertCondition(orxParser& parser, orxOperand& condition);
void NoErrorHandler(orxParser& parser, const orxOperand& line);
void ResumeNextOnError(orxParser& parser);
void JumpOnError(orxParser& parser, orxOpcode opcode, const orxOperand& label);
void ResumeFailingStatement(orxParser& parser);
void ResumeNumber(orxParser& parser, const orxOperand& line);

// files.cpp
void JoinOpenMode(orxParser& parser, const orxOperand& mode, const orxOperand& access,
                  const orxOperand& locks);
void OpenFile(orxParser& parser, const orxOperand& name, const orxOperand& mode, const orxOperand& file,
              const orxOperand& recordLength);
void CloseNumber(orxParser& parser, const orxOperand& file);
void SeekFile(orxParser& parser, const orxOperand& file, orxOperand& position);
void LockFile(orxParser& parser, const orxOperand& locks, const orxOperand& file, const orxOperand& first,
              const orxOperand& last);
void SetWidth(orxParser& parser, const orxOperand& file, const orxOperand& width);
void SaveRecordNumber(orxParser& parser, const orxOperand& value);

// print.cpp
void PrintItem(orxParser& parser, orxSavedOperand* item, orxPrintCode code);
void PrintControl(orxParser& parser, const orxOperand& control);
void PrintPosition(orxParser& parser, orxBuiltinId function, const orxOperand& position);
void EndPrintList(orxParser& parser, const orxOperand& items);
void BeginEmit(orxParser& parser, bool toConsole);
void EndEmit(orxParser& parser, const orxOperand& toConsole, const orxOperand& items);

// input.cpp
void BeginInputFromFile(orxParser& parser, const orxOperand& file);
void BeginInputFromUser(orxParser& parser, const orxOperand& wholeLine, orxOperand& first);
void InputVariable(orxParser& parser, const orxOperand& wholeLine, const orxOperand& earlier,
                   orxOperand& target);
void EndInput(orxParser& parser, const orxOperand& wholeLine, int32_t variables);

// dialogs.cpp
void BeginDialogDefinition(orxParser& parser);
orxDialogLine MakeDialogLine(int32_t kind, const orxOperand& x, const orxOperand& y, const orxOperand& width,
                             const orxOperand& height, const orxOperand& text = {},
                             const orxOperand& value = {});
void DialogFrame(orxParser& parser, const orxOperand& type, const orxDialogLine& frame,
                 const orxOperand& function);
void SaveControlNumber(orxParser& parser, ORX_DATATYPE type);
void SaveControlText(orxParser& parser);
void PlacedControl(orxParser& parser, const orxDialogLine& control);
void ControlWithText(orxParser& parser, const orxDialogLine& control);
void ControlWithValue(orxParser& parser, const orxDialogLine& control);
void ControlWithField(orxParser& parser, const orxDialogLine& control);
void ControlWithTextAndField(orxParser& parser, const orxDialogLine& control);
void ControlWithValueAndField(orxParser& parser, const orxDialogLine& control);
void ControlWithoutPlace(orxParser& parser, const orxOperand& kind, const orxOperand& text);
void ControlGroup(orxParser& parser, const orxOperand& kind);
void UnknownControl(orxParser& parser);
uint32_t ComboBoxKind(const orxParser& parser);
void ControlKind(orxParser& parser, const orxOperand& keyword, uint32_t kind);

// references.cpp
void AppendMembers(const orxOperand& first, const orxOperand& members);
void ReferenceName(orxParser& parser);
void MemberAccess(orxParser& parser, const orxOperand& mark, const orxOperand& member);
void MemberWithArguments(orxParser& parser, const orxOperand& mark, const orxOperand& member,
                         const orxOperand& arguments, const orxOperand& furtherArguments);
void FurtherArguments(orxParser& parser, const orxOperand& arguments, const orxOperand& later);
void MemberOfWith(orxParser& parser, const orxOperand& member, const orxOperand& arguments);
void MakeReference(orxParser& parser, const orxOperand& name, const orxOperand& arguments,
                   const orxOperand& members);
void ReferenceInWith(orxParser& parser, const orxOperand& member);
void BeginWith(orxParser& parser, const orxOperand& object);
void ArrayOperand(orxParser& parser);

// arguments.cpp
orxSavedOperand* NamedArgument(const orxOperand& name, const orxOperand& argument, uint8_t flags = 0);
void NamedBuiltinArgument(orxParser& parser, const orxOperand& name, const orxOperand& value);
orxSavedOperand* PassedArgument(const orxOperand& mode, const orxOperand& argument);
void BeginArguments(orxParser& parser, orxSavedOperand* first);
void AddArgument(orxParser& parser, const orxOperand& earlier, const orxOperand& argument);
void FirstArgumentLeftOut(orxParser& parser, const orxOperand& mode, const orxOperand& second);
void TwoArgumentsLeftOut(orxParser& parser);
void JoinArguments(orxParser& parser, const orxOperand& earlier, const orxOperand& later);

// expressions.cpp
void ScalarExpression(orxParser& parser);
void InParentheses(orxParser& parser);
void Parenthesised(orxParser& parser, const orxOperand& value);
void ReferenceOperand(orxParser& parser);
void ObjectOperand(orxParser& parser);
void ArgumentOperand(orxParser& parser);
void UnaryPlus(orxParser& parser, const orxOperand& operand);
void TypeOfTest(orxParser& parser, const orxOperand& keyword, orxOperand& object, const orxOperand& type);
void TypedExpression(orxParser& parser, ORX_DATATYPE type);
void MissingExpression(orxParser& parser, int16_t error);
void IntegerConstant(orxParser& parser);
void StringLiteral(orxParser& parser);

// functions.cpp
void AddValue(orxParser& parser, orxArgumentList* earlier, orxOperand& value);
void AddOptionalValue(orxParser& parser, orxArgumentList* earlier, orxOperand& value);
void DefaultComparison(orxParser& parser);
void CallFunction(orxParser& parser, const char* name, const orxOperand& keyword,
                  const orxOperand& arguments);
void ConversionFunction(orxParser& parser, const orxOperator& conversion);
void ArrayBound(orxParser& parser, const orxOperand& function, orxOperand& array,
                const orxOperand& dimension);
