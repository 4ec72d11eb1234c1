/* The statement grammar of the macro language. make_tables.py turns it into the parser's tables (see
   statement_tables.h), into the token names (tokens.h) and into the functions that run the rules' actions.

   An action is C++ with the names of bison: $$ is the value of the rule, $name or $label that of a symbol.
   Functions that it calls stand in compiler/rules/. A rule without an action has nothing to do; its value is
   that of its first symbol.

   Many symbols are empty: their actions do their work at that place of a construct, and often keep something
   until its end. They can also name the symbols before them in the rule that they stand in.

   Where only one rule can follow, its action runs before the next token is read. Actions that switch the
   scanner's mode depend on that.

   Of two rules that fit equally well the first in this file is taken, so mind the order when moving rules. */

%{
#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"

using namespace operators;
using Kind = DialogDefinitions::Kind;
%}

/* Reserved words, each named by its word. T_GOSUB stands for Return too, T_BUTTON for PushButton. No rule has
   T_GOSUB and T_GETCURVALUES: they are syntax errors wherever they stand. */
%token
    T_READ 257            T_ACCESS 258          T_GET 259             T_PUT 260             T_WIDTH 261
    T_UNLOCK 262          T_GOSUB 264           T_TYPEOF 265          T_NEW 266             T_USING 267
    T_ERROR 269           T_ERR 270             T_LEN 271             T_DATE 272            T_TIME 273
    T_LET 274             T_DIM 275             T_TYPE 276            T_GLOBAL 277          T_SET 278
    T_LSET 279            T_RSET 280            T_WITH 281            T_AS 282              T_INTEGER 283
    T_STRING 284          T_DOUBLE 285          T_SINGLE 286          T_LONG 287            T_FOR 288
    T_TO 289              T_NEXT 290            T_STEP 291            T_CALL 292            T_GOTO 293
    T_EXIT 295            T_IF 296              T_THEN 297            T_ELSEIF 298          T_ELSE 299
    T_END 300             T_DO 301              T_WHILE 302           T_WEND 303            T_UNTIL 304
    T_LOOP 305            T_DECLARE 308         T_FUNCTION 309        T_SUB 310             T_LIB 311
    T_ALIAS 312           T_STATIC 313          T_PRIVATE 314         T_BYVAL 315           T_BYREF 316
    T_OPTIONAL 317        T_PARAMARRAY 318      T_STOP 320            T_LOCAL 322           T_ON 323
    T_RESUME 324          T_CASE 325            T_IS 326              T_SELECT 327          T_SHARED 328
    T_INPUT 329           T_PRINT 330           T_OPEN 331            T_CLOSE 332           T_LINE 333
    T_NAME 334            T_WRITE 335           T_EMIT 336            T_CRTEMIT 337         T_STRCOMP 338
    T_INSTR 339           T_SEEK 340            T_INSTRB 341          T_INPUTB 342          T_MIDB 343
    T_LENB 344            T_COMPARE 345         T_BINARY 346          T_EXPLICIT 347        T_APPEND 348
    T_OUTPUT 349          T_RANDOM 350          T_LOCK 351            T_BASE 352            T_ERASE 353
    T_LBOUND 354          T_OPTION 355          T_REDIM 356           T_UBOUND 357          T_PRESERVE 358
    T_CSNG 359            T_CLNG 360            T_CDBL 361            T_CINT 362            T_CSTR 363
    T_CCUR 364            T_CVDATE 365          T_CVAR 366            T_MID 367             T_TAB 369
    T_SPC 370             T_ABS 371             T_ANY 373             T_CURRENCY 374        T_VARIANT 375
    T_DEFCUR 376          T_DEFVAR 377          T_NULL 378            T_NOTHING 379         T_LIKE 380
    T_ASSERT 381          T_BEGIN 382           T_DIALOG 383          T_OKBUTTON 384        T_CANCELBUTTON 385
    T_CHECKBOX 386        T_LISTBOX 387         T_DROPLISTBOX 388     T_COMBOBOX 389        T_GROUPBOX 390
    T_OPTIONBUTTON 391    T_TEXT 393            T_OPTIONGROUP 394     T_BUTTONGROUP 395     T_TEXTBOX 396
    T_GETCURVALUES 397    T_NOECHO 398          T_BUTTON 399          T_PICTURE 400         T_CAPTION 401
    T_DROPCOMBOBOX 404    T_STATICCOMBOBOX 405  T_BASICLIB 406        T_CONST 407           T_DEFINT 408
    T_DEFLNG 409          T_DEFSNG 410          T_DEFDBL 411          T_DEFSTR 412          T_IMP 413
    T_EQV 414             T_XOR 415             T_OR 416              T_AND 417             T_NOT 418
    T_MOD 422

/* What else the scanner finds. Tokens of a single character are that character. */
%token
    T_END_OF_INPUT 0
    T_MEMBER_DOT 263      /* "." between an operand and a name; another "." is a character */
    T_EOL 268
    T_LABEL 294           /* a name at the start of a line with a ":" after it, which follows as a token */
    T_STRING_LITERAL 306
    T_NUMBER 307          /* or a date between "#" signs */
    T_REM 319             /* with the rest of its line */
    T_EOF_MARK 321        /* the character 26, which ends every source text */
    T_NAMED_ARG 372       /* ":=" */
    T_IDENT 402
    T_LE 419  T_GE 420  T_NE 421

/* The scanner never returns this. */
%token T_TYPE_NAME 403

/* From the loosest binding to the tightest. The first two levels only settle where an empty rule goes before
   a shift. */
%nonassoc ':' error T_IDENT '.'
%nonassoc T_MARK
%left T_IMP
%left T_EQV
%left T_XOR
%left T_OR
%left T_AND
%left T_NOT
%left '=' T_NE '<' '>' T_LE T_GE T_LIKE
%left '&'
%left '+' '-'
%left T_MOD
%left '\\'
%left '*' '/'
%left '^'

%start module

%%

/* The module: its items, one a line, up to the end-of-file mark. The mark that ends the last item is read
   again as the module's end. */

module: module_start module_items module_end ;
module_start: %empty { beginModule(parser); } ;
module_end: module_end_mark T_EOF_MARK { endModule(parser); } ;
module_end_mark: %empty ;
module_items
    : %empty
    | module_items module_item_line
    | error { parser.errors.RaiseError(Message::ErrorInStatement); }
    ;
module_item_line: module_item module_item_end ;
module_item_end
    : T_EOF_MARK { readEndAgain(parser); }
    | eos
    ;
module_item
    : %empty
    | error { misplacedItem(parser); }
    | type_definition
    | declare_statement
    | module_const
    | global_dim
    | deftype_statement
    | using_statement
    | rem_statement
    | procedure
    | option_statement
    ;
eos: end_of_statement { endStatement(parser); } ;
end_of_statement
    : error T_EOL { parser.errors.RaiseError(Message::SyntaxError); }
    | T_EOL { endLine(parser); }
    | ':'
    ;
option_statement
    : T_OPTION option_mark option_clause { parser.words.DisableKeywordGroups(keywordsOption); }
    ;
option_mark: %empty { parser.words.EnableKeywordGroups(keywordsOption); } ;
option_clause
    : error { parser.errors.RaiseError(Message::OptionSyntaxError); }
    | T_STRING_LITERAL { setOptionText(parser, $T_STRING_LITERAL); }
    | T_EXPLICIT { setOptionExplicit(parser, $T_EXPLICIT); }
    | T_COMPARE T_TEXT
      { chooseOptionCompare(parser, $T_COMPARE, $T_TEXT, OptionCompare::Text); }
    | T_COMPARE T_BINARY
      { chooseOptionCompare(parser, $T_COMPARE, $T_BINARY, OptionCompare::Binary); }
    | T_BASE error { parser.errors.RaiseError(Message::OptionBaseOutOfRange); }
    | T_BASE T_NUMBER { setOptionBase(parser, $T_BASE, $T_NUMBER); }
    ;
using_statement: T_USING T_STRING_LITERAL { parser.errors.RaiseError(Message::UsingNotImplemented); } ;
rem_statement: T_REM ;

/* Procedures */

procedure
    : proc_scope proc_head proc_frame proc_result opt_proc_params constructor_params opt_func_type
        proc_body_start eos statements T_END proc_kind
      { endProcedure(parser, $proc_head, $proc_frame, $proc_result, $proc_body_start, $proc_kind); }
    | proc_scope proc_head error proc_error_mark T_END proc_kind
    ;
proc_error_mark: %empty { abandonProcedure(parser); } ;
proc_scope
    : %empty { procedureScope(parser, 0); }
    | T_STATIC { parser.CheckEnabled($T_STATIC.keywordId); procedureScope(parser, staticProcedure); }
    | T_PRIVATE { procedureScope(parser, privateProcedure); }
    | T_PRIVATE T_STATIC
      { parser.CheckEnabled($T_STATIC.keywordId);
        procedureScope(parser, privateProcedure | staticProcedure); }
    | T_STATIC T_PRIVATE
      { parser.CheckEnabled($T_STATIC.keywordId);
        procedureScope(parser, privateProcedure | staticProcedure); }
    ;
proc_head: proc_kind proc_name { procedureHead(parser, $proc_kind, $proc_name); } ;
proc_kind
    : T_SUB { $$.number = T_SUB; }
    | T_FUNCTION { $$.number = T_FUNCTION; }
    ;
proc_name
    : T_NEW { constructorName(parser); }
    | T_IDENT
    ;
proc_frame: %empty { beginProcedureCode(parser); } ;
proc_result: %empty { $$.item = parser.procedures.ReturnVariable(parser.state.currentProcedure); } ;
constructor_params: %empty { constructorParameters(parser, $opt_proc_params, $proc_result); } ;
opt_func_type
    : %empty
    | as_type opt_call_args { $$.item = $opt_call_args.item; }
    ;
proc_body_start
    : %empty
      { beginProcedureBody(parser, $opt_proc_params, $proc_result, $constructor_params, $opt_func_type); }
    ;
opt_proc_params
    : %empty
    | '(' ')' { $$.item = nullptr; }
    | '(' proc_param_list ')' { $$ = $proc_param_list; }
    ;
proc_param_list
    : proc_param { beginParameters(parser, $proc_param); }
    | proc_param ',' proc_param_list { addParameter(parser, $proc_param, $proc_param_list); }
    ;
proc_param
    : param_modifier pass_mode param_name opt_array_suffix opt_as_type
      { declareParameter(parser, $param_modifier, $pass_mode, $param_name, $opt_array_suffix, $opt_as_type); }
    ;
declare_statement
    : T_DECLARE error { abandonDeclare(parser); }
    | T_DECLARE declare_start declare_head opt_declare_lib opt_declare_params opt_as_type
      { endDeclare(parser, $opt_declare_lib, $opt_declare_params, $opt_as_type); }
    ;
declare_start: %empty { beginDeclare(parser, $T_DECLARE); } ;
declare_head: proc_kind T_IDENT { declareHead(parser, $proc_kind, $T_IDENT); } ;
opt_declare_lib
    : %empty { $$.number = ownModule; }
    | basiclib_clause { $$.number = otherModule; }
    | lib_clause
    ;
lib_clause
    : lib_keyword_clause { $$.number = libraryByName; }
    | lib_keyword_clause alias_clause { $$ = $alias_clause; }
    ;
lib_keyword_clause
    : T_LIB error { refuseLibrary(parser); }
    | T_LIB lib_name
    ;
basiclib_clause
    : T_BASICLIB lib_name alias_clause { moduleAlias(parser, $alias_clause); }
    | T_BASICLIB lib_name
    ;
lib_name: T_STRING_LITERAL { libraryName(parser, $T_STRING_LITERAL); } ;
alias_clause
    : T_ALIAS T_STRING_LITERAL { aliasText(parser, $T_STRING_LITERAL); }
    | T_ALIAS alias_ordinal_mark int_constant { $$.number = $int_constant.number; }
    ;
alias_ordinal_mark: %empty { parser.state.constantError = Message::InvalidAlias; } ;
opt_declare_params
    : %empty
    | '(' ')' { $$.item = nullptr; }
    | '(' declare_param_list ')' { $$ = $declare_param_list; }
    ;
declare_param_list
    : declare_param { beginParameters(parser, $declare_param); }
    | declare_param ',' declare_param_list { addParameter(parser, $declare_param, $declare_param_list); }
    ;
declare_param
    : param_modifier pass_mode param_name opt_array_suffix opt_param_as_type
      { declareParameter(parser, $param_modifier, $pass_mode, $param_name, $opt_array_suffix,
                         $opt_param_as_type); }
    ;
param_modifier
    : %empty
    | T_PARAMARRAY { $$.number = 0; }
    | T_OPTIONAL { $$.number = int32_t(ORX_DATATYPE_OPTIONAL); }
    ;
pass_mode
    : %empty
    | T_BYREF { $$.number = 0; }
    | T_BYVAL { $$.number = int32_t(ORX_DATATYPE_BYVAL); }
    ;
param_name: T_IDENT ;
opt_array_suffix
    : %empty
    | '(' ')' { $$.type = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC; }
    ;
opt_as_type
    : %empty
    | as_type
    ;
opt_param_as_type
    : %empty
    | T_AS param_type { $$ = $param_type; }
    ;
param_type
    : T_ANY { $$.type = ORX_DATATYPE_ANY; }
    | type_name
    ;

/* Types. In a Type block the scanner takes every word but End as a name, so its mode is switched in the very
   rules that stand around a member's name. */

type_definition
    : T_TYPE error eos type_error_mark error type_end { parser.words.SetSingleWordMode(false); }
    | T_TYPE type_def_name eos type_members type_end { endRecordType(parser); }
    ;
type_def_name: T_IDENT { beginRecordType(parser, $T_TYPE, $T_IDENT); } ;
type_error_mark: %empty { parser.errors.RaiseError(Message::BadTypeStatement); } ;
type_members
    : %empty { parser.words.SetSingleWordMode(true); }
    | type_members type_member eos { parser.words.SetSingleWordMode(true); }
    ;
type_member
    : type_member_name error { untypedMember(parser, $type_member_name); }
    | type_member_name dim_as_type { addMember(parser, $type_member_name, $dim_as_type.type); }
    | error { lineWithoutMember(parser); }
    ;
type_member_name
    : end_keyword { memberCalledEnd(parser); }
    | T_IDENT type_member_mark empty_type_suffix
    ;
type_member_mark: %empty { endMemberName(parser, $T_IDENT); } ;
type_end
    : end_keyword error { parser.errors.RaiseError(Message::MissingEndType); }
    | end_keyword T_TYPE
    ;
end_keyword: T_END { parser.words.SetSingleWordMode(false); } ;
as_type: T_AS type_name { $$ = $type_name; } ;
type_name
    : error { invalidType(parser); }
    | named_type
    | builtin_type
    ;
dim_as_type: T_AS dim_type { $$ = $dim_type; } ;
dim_type
    : error { invalidType(parser); }
    | new_type
    | named_type { namedTypeOfVariable(parser); }
    | builtin_type
    ;
builtin_type
    : T_STRING { parser.RefuseDollar($T_STRING, "String$"); $$.type = ORX_DATATYPE_STRING; }
    | T_STRING '*' fixed_string_mark int_constant { fixedStringType(parser, $int_constant); }
    | T_LONG { $$.type = ORX_DATATYPE_LONG; }
    | T_SINGLE { $$.type = ORX_DATATYPE_SINGLE; }
    | T_VARIANT { $$.type = ORX_DATATYPE_VARIANT; }
    | T_CURRENCY { $$.type = ORX_DATATYPE_CURRENCY; }
    | T_DOUBLE { $$.type = ORX_DATATYPE_DOUBLE; }
    | T_INTEGER { $$.type = ORX_DATATYPE_INTEGER; }
    ;
fixed_string_mark
    : %empty
      { parser.state.constantError = Message::FixedStringTooLong;
        parser.RefuseDollar($T_STRING, "String$"); }
    ;
named_type: class_name named_type_lookup empty_type_suffix { $$ = $named_type_lookup; } ;
named_type_lookup: %empty { $$.type = parser.recordTypes.RecordTypeForNew($class_name.name); } ;
empty_type_suffix: %empty ;
new_type: T_NEW class_name { newType(parser, $class_name); } ;
class_name
    : T_TYPE_NAME
    | T_IDENT
    ;

/* Variables and constants */

dim_statement
    : dim_keyword dim_list { endDim(parser); }
    | T_DIM T_SHARED error { parser.errors.RaiseError(Message::SharedInProcedure); }
    ;
dim_keyword
    : T_DIM { parser.CheckEnabled($T_DIM.keywordId); }
    | T_STATIC { staticVariables(parser, $T_STATIC); }
    ;
dim_list
    : dim_list ',' dim_item
    | dim_item
    ;
dim_item
    : error { parser.errors.RaiseErrorOnce(Message::IllegalRedefinition, parser.scanner.TokenText()); }
    | dim_name opt_array_dims T_DIALOG as_type { dimDialog(parser, $dim_name, $opt_array_dims, $as_type); }
    | dim_name opt_array_dims opt_dim_as_type
      { dimVariable(parser, $dim_name, $opt_array_dims, $opt_dim_as_type); }
    ;
dim_name: T_IDENT ;
opt_dim_as_type
    : %empty
    | dim_as_type
    ;
opt_array_dims
    : %empty
    | '(' ')' { newBounds(parser, nullptr, nullptr); }
    | '(' dim_bounds_mark dim_bounds_list ')' { endBounds(parser, $dim_bounds_list); }
    ;
dim_bounds_mark: %empty { parser.state.constantError = Message::SubscriptTooLarge; } ;
dim_bounds_list
    : dim_bounds_list ',' dim_bound
      { newBounds(parser, $dim_bound.Item<ORX_BOUNDS>(), $dim_bounds_list.Item<BoundsList>()); }
    | dim_bound { newBounds(parser, $dim_bound.Item<ORX_BOUNDS>(), nullptr); }
    ;
dim_bound
    : bound_value { boundPair(parser, parser.options.base, $bound_value.number); }
    | bound_value[lower] T_TO bound_value[upper] { boundPair(parser, $lower.number, $upper.number); }
    ;
bound_value: signed_int_constant ;
global_dim: global_dim_keyword opt_shared dim_list ;
global_dim_keyword
    : T_GLOBAL { declareIn(parser, $T_GLOBAL, StorageKind::Global); }
    | T_DIM { declareIn(parser, $T_DIM, StorageKind::Module); }
    ;
opt_shared
    : %empty
    | T_SHARED
    ;
redim_statement
    : redim_keyword redim_list
    | redim_keyword error { parser.errors.RaiseError(Message::BadRedim); }
    ;
redim_keyword
    : T_REDIM { parser.state.redimPreserve = false; }
    | T_REDIM T_PRESERVE { parser.state.redimPreserve = true; }
    ;
redim_list
    : redim_list ',' redim_item
    | redim_item
    ;
redim_item
    : redim_name redim_bounds opt_dim_as_type { redim(parser, $redim_name, $redim_bounds, $opt_dim_as_type); }
    ;
redim_name: T_IDENT ;
redim_bounds: '(' redim_bound_list ')' { $$ = $redim_bound_list; } ;
redim_bound_list
    : redim_bound_list ',' redim_bound { $$.number = $redim_bound_list.number + 1; }
    | redim_bound { $$.number = 1; }
    ;
redim_bound
    : redim_bound_value { redimUpperBound(parser); }
    | redim_bound_value T_TO redim_bound_value
    ;
redim_bound_value: int_expr ;
erase_statement
    : T_ERASE error { parser.errors.RaiseError(Message::BadErase); }
    | T_ERASE erase_list
    ;
erase_list
    : erase_list ',' array_ref { parser.recordIo.EmitErase($array_ref); }
    | array_ref { parser.recordIo.EmitErase($array_ref); }
    ;
deftype_statement: deftype_keyword deftype_mark def_range_list ;
deftype_keyword
    : T_DEFVAR { defaultType(parser, $T_DEFVAR, ORX_DATATYPE_VARIANT); }
    | T_DEFSTR { defaultType(parser, $T_DEFSTR, ORX_DATATYPE_STRING); }
    | T_DEFSNG { defaultType(parser, $T_DEFSNG, ORX_DATATYPE_SINGLE); }
    | T_DEFLNG { defaultType(parser, $T_DEFLNG, ORX_DATATYPE_LONG); }
    | T_DEFCUR { defaultType(parser, $T_DEFCUR, ORX_DATATYPE_CURRENCY); }
    | T_DEFINT { defaultType(parser, $T_DEFINT, ORX_DATATYPE_INTEGER); }
    | T_DEFDBL { defaultType(parser, $T_DEFDBL, ORX_DATATYPE_DOUBLE); }
    ;
deftype_mark: %empty { parser.state.defaultType = $deftype_keyword.type; } ;
def_range_list
    : def_range_list ',' def_range
    | def_range
    ;
def_range
    : def_letter { parser.declarations.DefTypeRange(parser.state.defaultType, $def_letter.number); }
    | def_letter[first] '-' def_letter[last]
      { parser.declarations.DefTypeRange(parser.state.defaultType, $first.number, $last.number); }
    ;
def_letter: T_IDENT { defaultTypeLetter(parser, $T_IDENT); } ;
const_statement
    : T_CONST error { parser.errors.RaiseError(Message::ConstSyntaxError); }
    | T_CONST const_list
    ;
module_const
    : const_keyword error { parser.errors.RaiseError(Message::ConstSyntaxError); }
    | const_keyword const_list
    ;
const_keyword
    : T_CONST { declareIn(parser, $T_CONST, StorageKind::Module); }
    | T_GLOBAL T_CONST
      { declareIn(parser, $T_GLOBAL, StorageKind::Global); parser.CheckEnabled($T_CONST.keywordId); }
    ;
const_list
    : const_list ',' const_item
    | const_item
    ;
const_item
    : const_name T_AS builtin_type '=' scalar_expr
      { declareTypedConstant(parser, $const_name, $builtin_type, $scalar_expr); }
    | const_name '=' scalar_expr { declareConstant(parser, $const_name, $const_name.type, $scalar_expr); }
    ;
const_name: T_IDENT ;

/* Statements. statement_start stands before each one that makes code. */

statements
    : %empty
    | statements statement_line eos
    ;
statement_line
    : executable_statement
    | declaration_statement
    | misplaced_statement
    ;
executable_statement: statement_start simple_statement ;
statement_start: %empty { beginStatement(parser); } ;
declaration_statement
    : %empty
    | const_statement { parser.CheckEnabled($const_statement.keywordId); }
    | dim_statement
    | label_statement
    ;
simple_statement
    : assert_statement
    | lock_statement
    | erase_statement
    | get_statement
    | put_statement
    | resume_statement
    | on_error_statement
    | stop_statement
    | dialog_definition
    | dialog_statement
    | exit_statement
    | for_statement
    | if_statement
    | select_statement
    | do_statement
    | while_statement
    | on_goto_statement
    | call_statement
    | assign_or_call
    | let_statement
    | rem_statement
    | next_statement
    | goto_statement
    | error_statement
    | print_statement
    | emit_statement
    | with_statement
    | write_statement
    | input_statement
    | open_statement
    | close_statement
    | name_statement
    | redim_statement
    | width_statement
    | seek_statement
    ;
label_statement: T_LABEL { defineLabel(parser, $T_LABEL); } ;
stop_statement: T_STOP { parser.code.Emit(Opcode::STOP); } ;
error_statement
    : T_ERROR int_expr { parser.RefuseDollar($T_ERROR, "Error$"); parser.code.Emit(Opcode::ERROR); }
    ;
assert_statement: T_ASSERT condition { assertCondition(parser, $condition); } ;

/* Assignments and calls */

assign_or_call
    : error { parser.errors.RaiseError(Message::SyntaxError); }
    | reference opt_stmt_args { callWithoutKeyword(parser, $reference, $opt_stmt_args); }
    | reference '=' expr assign_value opt_assign_args
      { assign(parser, $reference, $assign_value, $opt_assign_args, AssignmentMode::Plain); }
    | err_assignment
    | date_assignment
    | time_assignment
    | mid_assignment
    ;
call_statement
    : T_CALL error { parser.errors.RaiseError(Message::CallSyntaxError); }
    | T_CALL reference { parser.assignments.CompileCallStatement($reference); }
    ;
let_statement
    : T_RSET reference '=' scalar_expr { assignRight(parser, $T_RSET, $reference, $scalar_expr); }
    | T_LSET reference '=' scalar_expr { assignLeft(parser, $T_LSET, $reference, $scalar_expr); }
    | T_SET reference '=' set_value { assignObject(parser, $T_SET, $reference, $set_value); }
    | T_LET error { parser.errors.RaiseError(Message::LetSyntaxError); }
    | T_LET mid_assignment
    | T_LET err_assignment
    | T_LET reference '=' expr let_value opt_assign_args
      { assign(parser, $reference, $let_value, $opt_assign_args, AssignmentMode::Keyword); }
    ;
assign_value: %empty { $$.item = parser.operands.MakeArgument($expr); } ;
let_value: %empty { parser.CheckEnabled($T_LET.keywordId); $$.item = parser.operands.MakeArgument($expr); } ;
opt_assign_args
    : %empty
    | ',' arg_list { $$.item = $arg_list.item; }
    ;
set_value
    : value_expr
    | set_operand
    ;
set_operand
    : reference { objectOperand(parser); }
    | literal
    ;
err_assignment
    : T_ERR '=' int_arg { parser.builtins.CallBuiltinById(BuiltinId::SetErr, {$int_arg.Argument()}); }
    ;
date_assignment
    : T_DATE '=' pushed_expr
      { setClock(parser, $T_DATE, $pushed_expr, BuiltinId::SetDate, BuiltinId::SetDateVariant); }
    ;
time_assignment
    : T_TIME '=' pushed_expr
      { setClock(parser, $T_TIME, $pushed_expr, BuiltinId::SetTime, BuiltinId::SetTimeVariant); }
    ;
mid_assignment
    : mid_keyword '(' reference ',' mid_start opt_mid_length ')' '=' expr
      { assignMid(parser, $mid_keyword, $reference, $mid_start, $opt_mid_length, $expr); }
    ;
mid_keyword
    : T_MIDB { $$.number = true; }
    | T_MID { $$.number = false; }
    ;
mid_start: int_expr { $$.item = parser.operands.MakeArgument($int_expr); } ;
opt_mid_length
    : %empty
    | ',' int_expr { $$.item = parser.operands.MakeArgument($int_expr); }
    ;

/* If. A ":" right after Then begins a single-line If; only a line end makes it a block. The statements of a
   single-line If go on after a ":", and an Else belongs to the innermost one. */

if_statement
    : line_if
    | block_if
    | bad_if
    ;
line_if
    : T_IF if_condition T_THEN line_if_jump line_if_block line_if_statements line_if_block_end line_if_else
      { endLineIf(parser, $line_if_jump, $line_if_else); }
    ;
line_if_jump
    : %empty %prec T_MARK { $$.number = parser.jumps.EmitJump(&$if_condition, Opcode::JUMPIF_FALSE); }
    ;
line_if_block: %empty { beginLineStatements(parser); } ;
line_if_statements
    : line_if_statements line_stmt_sep_mark ':' line_if_statement
    | line_if_statement
    ;
line_stmt_sep_mark: %empty ;
line_if_block_end: %empty { parser.loops.CheckSameBlock($line_if_block.number); } ;
line_if_else
    : %empty { $$.number = nextStatement(parser); }
    | T_ELSE line_else_jump line_else_block line_if_statements
      { lineElse(parser, $line_else_jump, $line_else_block); }
    ;
line_else_jump: %empty { $$.number = jumpAfterStatement(parser); } ;
line_else_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
line_if_statement
    : %empty
    | executable_statement
    ;
block_if
    : T_IF if_condition T_THEN eos if_block if_false_jump if_end_label statements if_block_end elseif_parts
        block_if_end
      { endIf(parser, $if_end_label); }
    ;
if_block: %empty { beginIf(parser, $if_condition); } ;
if_false_jump: %empty { $$.number = parser.state.ifFalseJump; } ;
if_end_label: %empty { $$.number = parser.state.ifEndLabel; } ;
if_block_end: %empty { endIfBlock(parser, $if_block, $if_false_jump, $if_end_label); } ;
elseif_parts
    : %empty
    | elseif_parts T_ELSEIF elseif_start if_condition T_THEN eos elseif_block elseif_false_jump
        elseif_end_label statements
      { endIfBlock(parser, $elseif_block, $elseif_false_jump, $elseif_end_label); }
    ;
elseif_start: %empty { beginElseIf(parser); } ;
elseif_block: %empty { beginIfBlock(parser, $if_condition); } ;
elseif_false_jump: %empty { $$.number = parser.state.ifFalseJump; } ;
elseif_end_label: %empty { $$.number = parser.state.ifEndLabel; } ;
block_if_end
    : T_END T_IF
    | T_ELSE eos else_jump else_block statements else_end T_END T_IF
    ;
else_jump: %empty { beginElse(parser); } ;
else_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
else_end: %empty { endElse(parser, $else_jump, $else_block); } ;
bad_if: T_IF error if_error_mark eos statements bad_elseif_parts bad_if_end ;
if_error_mark: %empty { parser.errors.RaiseError(Message::IfSyntaxError); } ;
bad_elseif_parts
    : %empty
    | T_ELSEIF error elseif_error_mark eos statements bad_elseif_parts
    ;
elseif_error_mark: %empty { parser.errors.RaiseError(Message::ElseIfSyntaxError); } ;
bad_if_end
    : T_ELSE eos statements T_END error { endBadIf(parser); }
    | T_END error { endBadIf(parser); }
    ;
if_condition
    : T_TYPEOF reference T_IS class_name { typeOfTest(parser, $T_TYPEOF, $reference, $class_name); }
    | condition
    ;
condition
    : %empty { missingExpression(parser, Message::InvalidCondition); }
    | scalar_expr { parser.operands.Coerce($$, ORX_DATATYPE(TypeCode::Condition), true); }
    ;

/* Select Case */

select_statement
    : T_SELECT error { parser.errors.RaiseError(Message::SelectSyntaxError); }
    | select_head_lines outer_selector outer_temporary select_selector case_clauses case_else select_end
      { endSelect(parser, $outer_selector, $outer_temporary); }
    ;
select_head_lines
    : select_head_lines eos
    | select_head
    ;
select_head: T_SELECT T_CASE expr eos { selectHead(parser, $expr); } ;
outer_selector: %empty { $$.item = parser.state.selectSaved; } ;
outer_temporary: %empty { $$.item = parser.state.selectTemporary; } ;
select_selector: %empty { keepSelector(parser, $select_head_lines); } ;
case_clauses
    : %empty
    | case_clauses T_CASE case_start case_test_list eos case_block case_next_jump case_end_label statements
      { endCase(parser, $case_block, $case_next_jump, $case_end_label); }
    ;
case_start: %empty { beginCase(parser); } ;
case_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
case_next_jump: %empty { $$.number = parser.state.caseNextJump; } ;
case_end_label: %empty { $$.number = parser.state.selectEndLabel; } ;
case_test_list
    : case_test { lastCaseTest(parser, $case_test); }
    | case_test ',' case_test_jump case_test_list
      { earlierCaseTest(parser, $case_test_jump, $case_test_list); }
    ;
case_test_jump: %empty { $$.number = parser.jumps.EmitJump(&$case_test, Opcode::JUMPIF_TRUE); } ;
case_test
    : case_selector paren_expr { parser.operators.CompareOperator(equal, $$, $case_selector, $paren_expr); }
    | error { parser.errors.RaiseError(Message::BadCaseExpression); }
    | case_selector[low_selector] paren_expr[low] case_range_low T_TO case_selector[high_selector]
        paren_expr[high] case_range_high
      { parser.operators.BinaryOperator(logicalAnd, $$, $case_range_low, $case_range_high); }
    | T_IS case_selector T_GE paren_expr
      { parser.operators.CompareOperator(greaterOrEqual, $$, $case_selector, $paren_expr); }
    | T_IS case_selector T_LE paren_expr
      { parser.operators.CompareOperator(lessOrEqual, $$, $case_selector, $paren_expr); }
    | T_IS case_selector '>' paren_expr
      { parser.operators.CompareOperator(greater, $$, $case_selector, $paren_expr); }
    | T_IS case_selector '<' paren_expr
      { parser.operators.CompareOperator(less, $$, $case_selector, $paren_expr); }
    | T_IS case_selector T_NE paren_expr
      { parser.operators.CompareOperator(notEqual, $$, $case_selector, $paren_expr); }
    | T_IS case_selector '=' paren_expr
      { parser.operators.CompareOperator(equal, $$, $case_selector, $paren_expr); }
    ;
case_selector: %empty { caseSelector(parser); } ;
case_range_low: %empty { parser.operators.CompareOperator(greaterOrEqual, $$, $low_selector, $low); } ;
case_range_high: %empty { parser.operators.CompareOperator(lessOrEqual, $$, $high_selector, $high); } ;
case_else
    : %empty
    | T_CASE T_ELSE eos case_else_next_jump case_else_end_label case_else_block statements
      { endCase(parser, $case_else_block, $case_else_next_jump, $case_else_end_label); }
    ;
case_else_next_jump: %empty { beginCaseElse(parser); } ;
case_else_end_label: %empty { $$.number = parser.state.selectEndLabel; } ;
case_else_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
select_end
    : T_END error { parser.errors.RaiseError(Message::MissingEndSelect); }
    | T_END T_SELECT
    ;

/* Loops */

for_statement
    : T_FOR error { refuseFor(parser); }
    | T_FOR for_begin for_start for_limit for_limit_value opt_for_step { forStep(parser, $opt_for_step); }
    ;
for_begin: %empty { parser.loops.Push(); } ;
for_start: for_var scalar_expr { forValue(parser, $scalar_expr); } ;
for_var: T_IDENT '=' { forVariable(parser, $T_IDENT); } ;
for_limit: T_TO scalar_expr { $$ = $scalar_expr; } ;
for_limit_value: %empty { forValue(parser, $for_limit); } ;
opt_for_step
    : %empty { parser.operands.MakeIntegerOperand($$, 1); }
    | T_STEP scalar_expr { $$ = $scalar_expr; }
    ;
next_statement: T_NEXT next_var_list ;
next_var_list
    : next_var_list ',' next_var
    | next_var
    ;
next_var
    : %empty { parser.loops.EmitNext(nullptr); }
    | T_IDENT { parser.loops.EmitNext($T_IDENT.name); }
    ;
do_statement
    : T_DO eos do_tail_start do_tail_outer_exit do_tail_block statements T_LOOP loop_line loop_tail_cond
      { endDoTestedAtEnd(parser, $do_tail_start, $do_tail_outer_exit, $loop_tail_cond); }
    | T_DO do_head_start do_head_outer_exit do_head_cond eos do_head_block statements T_LOOP
      { endDoTestedAtStart(parser, $do_head_start, $do_head_outer_exit, $do_head_block); }
    ;
do_head_start: %empty { $$.number = parser.state.statementOffset; } ;
do_head_outer_exit: %empty { newDoExit(parser); } ;
do_head_cond
    : T_UNTIL condition { exitDoWhen(parser, $condition, Opcode::JUMPIF_TRUE); }
    | T_WHILE condition { exitDoWhen(parser, $condition, Opcode::JUMPIF_FALSE); }
    ;
do_head_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
do_tail_start: %empty { $$.number = parser.state.statementOffset; } ;
do_tail_outer_exit: %empty { newDoExit(parser); } ;
do_tail_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;
loop_line: %empty { endLoopBody(parser, $do_tail_block); } ;
loop_tail_cond
    : %empty { $$.number = parser.jumps.EmitJump(nullptr, Opcode::JUMP); }
    | T_UNTIL condition { $$.number = parser.jumps.EmitJump(&$condition, Opcode::JUMPIF_FALSE); }
    | T_WHILE condition { $$.number = parser.jumps.EmitJump(&$condition, Opcode::JUMPIF_TRUE); }
    ;
while_statement
    : T_WHILE while_start condition eos while_jump while_block statements T_WEND
      { endWhile(parser, $while_start, $while_jump, $while_block); }
    ;
while_start: %empty { $$.number = parser.state.statementOffset; } ;
while_jump: %empty { $$.number = parser.jumps.EmitJump(&$condition, Opcode::JUMPIF_FALSE); } ;
while_block: %empty { $$.number = parser.loops.CurrentBlockId(); } ;

/* Block keywords where no open block takes them */

misplaced_statement
    : T_EOF_MARK { unexpectedEnd(parser); }
    | misplaced_mark T_LOOP { parser.errors.RaiseError(Message::LoopWithoutDo); }
    | misplaced_mark T_ELSEIF { parser.errors.RaiseError(Message::ElseIfWithoutIf); }
    | misplaced_mark T_ELSE { parser.errors.RaiseError(Message::ElseWithoutIf); }
    | misplaced_mark T_WEND { parser.errors.RaiseError(Message::WendWithoutWhile); }
    | error { parser.errors.RaiseError(Message::IllegalStatement); }
    ;
misplaced_mark: %empty ;

/* Jumps and errors */

exit_statement
    : T_EXIT error { parser.errors.RaiseError(Message::ExitSyntaxError); }
    | T_EXIT T_FOR { exitFor(parser); }
    | T_EXIT T_DO { exitDo(parser); }
    | T_EXIT exit_proc_kind { exitProcedure(parser, $exit_proc_kind); }
    ;
exit_proc_kind
    : T_FUNCTION { $$.number = T_FUNCTION; }
    | T_SUB { $$.number = T_SUB; }
    ;
goto_statement
    : T_GOTO error { parser.errors.RaiseError(Message::GotoSyntaxError); }
    | T_GOTO T_IDENT { parser.jumps.EmitJumpToLabel(nullptr, Opcode::JUMP, $T_IDENT.name); }
    ;
on_error_statement
    : T_ON error { parser.errors.RaiseError(Message::OnErrorSyntaxError); }
    | T_ON opt_local T_ERROR on_error_mark on_error_action
    ;
opt_local
    : %empty
    | T_LOCAL
    ;
on_error_mark: %empty { parser.RefuseDollar($T_ERROR, "Error$"); } ;
on_error_action
    : T_GOTO T_NUMBER { noErrorHandler(parser, $T_NUMBER); }
    | T_GOTO T_IDENT { jumpOnError(parser, Opcode::ON_ERROR, $T_IDENT); }
    | T_RESUME T_NEXT { resumeNextOnError(parser); }
    ;
on_goto_statement
    : T_ON on_goto_mark scalar_expr on_goto_index T_GOTO on_goto_table goto_label_list
      { endJumpTable(parser, $on_goto_table, $goto_label_list); }
    ;
on_goto_mark: %empty ;
on_goto_index: %empty { jumpIndex(parser, $scalar_expr); } ;
on_goto_table: %empty { beginJumpTable(parser); } ;
goto_label_list
    : goto_label_list ',' goto_label { $$.number = $goto_label_list.number + 1; }
    | goto_label { $$.number = 1; }
    ;
goto_label: T_IDENT { jumpTableEntry(parser, $T_IDENT); } ;
resume_statement
    : T_RESUME error { parser.errors.RaiseError(Message::ResumeSyntaxError); }
    | T_RESUME resume_target { resumeFailingStatement(parser); }
    | T_RESUME T_IDENT { jumpOnError(parser, Opcode::RESUME, $T_IDENT); }
    | T_RESUME T_NEXT { parser.code.Emit(Opcode::RESUME_NEXT); }
    ;
resume_target
    : %empty
    | T_NUMBER { resumeNumber(parser, $T_NUMBER); }
    ;

/* With */

with_statement
    : T_WITH error { parser.errors.RaiseError(Message::WithSyntaxError); }
    | T_WITH reference eos outer_with statements T_END T_WITH
      { parser.state.currentWith = $outer_with.Item<Operand>(); }
    ;
outer_with: %empty { beginWith(parser, $reference); } ;

/* Files and console */

open_statement
    : T_OPEN error { parser.errors.RaiseError(Message::OpenSyntaxError); }
    | T_OPEN open_file_name open_mode_spec open_file_number opt_open_len
      { openFile(parser, $open_file_name, $open_mode_spec, $open_file_number, $opt_open_len); }
    ;
open_file_name: string_arg ;
open_mode_spec
    : opt_open_mode opt_open_access opt_open_lock
      { joinOpenMode(parser, $opt_open_mode, $opt_open_access, $opt_open_lock); }
    ;
opt_open_mode
    : %empty { $$.number = openRandom; }
    | T_FOR T_RANDOM { $$.number = openRandom; }
    | T_FOR T_BINARY { $$.number = openBinary; }
    | T_FOR T_APPEND { $$.number = openAppend; }
    | T_FOR T_OUTPUT { $$.number = openOutput; }
    | T_FOR T_INPUT { parser.RefuseDollar($T_INPUT, "Input$"); $$.number = openInput; }
    ;
opt_open_access
    : %empty
    | T_ACCESS T_READ { $$.number = openReads; }
    | T_ACCESS T_READ T_WRITE { $$.number = openReads | openWrites; }
    | T_ACCESS T_WRITE { $$.number = openWrites; }
    ;
opt_open_lock
    : %empty
    | T_LOCK T_READ { $$.number = openLocksReading; }
    | T_SHARED { $$.number = openShared; }
    | T_LOCK T_READ T_WRITE { $$.number = openLocksAll; }
    | T_LOCK T_WRITE { $$.number = openLocksWriting; }
    ;
open_file_number: T_AS file_number { $$.item = parser.operands.MakeArgument($file_number); } ;
opt_open_len
    : %empty { $$.item = parser.operands.MakeIntegerArgument(0); }
    | T_LEN '=' int_arg { $$ = $int_arg; }
    ;
close_statement
    : T_CLOSE { parser.builtins.CallBuiltinById(BuiltinId::Reset); }
    | T_CLOSE close_list
    ;
close_list
    : close_list ',' file_number { closeNumber(parser, $file_number); }
    | file_number { closeNumber(parser, $file_number); }
    ;
print_statement
    : T_PRINT opt_print_file print_list { parser.print.EmitPrintItem(nullptr, PrintCode::End); }
    ;
emit_statement: emit_keyword print_list { endEmit(parser, $emit_keyword, $print_list); } ;
emit_keyword
    : T_CRTEMIT { beginEmit(parser, true); }
    | T_EMIT { beginEmit(parser, false); }
    ;
opt_print_file
    : %empty { parser.print.EmitPrintItem(nullptr, PrintCode::Start); }
    | hash_file_number ','
      { parser.print.EmitPrintItem(parser.operands.MakeArgument($hash_file_number), PrintCode::Start); }
    ;
print_list
    : print_items { endPrintList(parser, $print_items); }
    | print_items print_last_item { $$ = $print_last_item; }
    ;
print_items
    : %empty
    | print_items print_item { $$ = $print_item; }
    ;
print_item
    : print_control { printControl(parser, $print_control); }
    | pushed_expr print_item_mark print_tab { $$ = $print_tab; }
    | pushed_expr print_separator
      { printItem(parser, $pushed_expr.Argument(), PrintCode($print_separator.number)); }
    ;
print_item_mark: %empty { printItem(parser, $pushed_expr.Argument(), PrintCode::NoSeparator); } ;
print_last_item: pushed_expr { printItem(parser, $pushed_expr.Argument(), PrintCode::EndOfLine); } ;
print_control
    : print_separator
    | print_tab
    ;
print_separator
    : ',' { $$.number = int32_t(PrintCode::Comma); }
    | ';' { $$.number = int32_t(PrintCode::Semicolon); }
    ;
print_tab
    : T_TAB '(' int_arg ')' { printPosition(parser, BuiltinId::Tab, $int_arg); }
    | T_SPC '(' int_arg ')' { printPosition(parser, BuiltinId::Spc, $int_arg); }
    ;
write_statement
    : T_WRITE error { parser.errors.RaiseError(Message::WriteSyntaxError); }
    | T_WRITE write_file opt_write_list { parser.print.EmitWriteItem(nullptr, PrintCode::End); }
    ;
write_file
    : hash_file_number ','
      { parser.print.EmitWriteItem(parser.operands.MakeArgument($hash_file_number), PrintCode::Start); }
    ;
opt_write_list
    : %empty
    | write_list
    ;
write_list
    : write_list ',' pushed_expr { parser.print.EmitWriteItem($pushed_expr.Argument()); }
    | pushed_expr { parser.print.EmitWriteItem($pushed_expr.Argument()); }
    ;
input_statement
    : opt_line input_keyword hash_file_number input_file_begin input_file_line[whole_line] input_var_list
      { endInput(parser, $opt_line, $input_var_list.number); }
    | opt_line input_keyword input_prompt input_prompt_begin input_prompt_line[whole_line] input_var_list
      { endInput(parser, $opt_line, $input_prompt_begin.number + $input_var_list.number); }
    | opt_line input_keyword error { parser.errors.RaiseError(Message::InputSyntaxError); }
    ;
opt_line
    : %empty
    | T_LINE { $$.number = true; }
    ;
input_keyword: T_INPUT { parser.RefuseDollar($T_INPUT, "Input$"); } ;
input_file_begin: %empty { beginInputFromFile(parser, $hash_file_number); } ;
input_file_line: %empty { $$.number = $opt_line.number; } ;
input_prompt
    : value_expr
    | literal
    | reference
    ;
input_prompt_begin: %empty { beginInputFromUser(parser, $opt_line, $input_prompt); } ;
input_prompt_line: %empty { $$.number = $opt_line.number; } ;
input_var_list
    : %empty
    | input_var_list ',' reference { inputVariable(parser, $whole_line, $input_var_list, $reference); }
    ;
get_statement
    : T_GET file_number record_number reference
      { parser.recordIo.EmitGet($file_number, $record_number.Argument(), $reference); }
    ;
put_statement
    : T_PUT file_number record_number expr
      { parser.recordIo.EmitPut($file_number, $record_number.Argument(), $expr); }
    ;
record_number
    : ',' ',' { $$.item = nullptr; }
    | ',' long_expr ',' { saveRecordNumber(parser, $long_expr); }
    ;
seek_statement
    : T_SEEK error { parser.errors.RaiseError(Message::SeekSyntaxError); }
    | T_SEEK file_number ',' seek_file scalar_expr { seekFile(parser, $seek_file, $scalar_expr); }
    ;
seek_file: %empty { $$.item = parser.operands.MakeArgument($file_number); } ;
lock_statement
    : lock_keyword lock_file_number lock_range_start opt_lock_range_end
      { lockFile(parser, $lock_keyword, $lock_file_number, $lock_range_start, $opt_lock_range_end); }
    ;
lock_keyword
    : T_UNLOCK { $$.number = false; }
    | T_LOCK { $$.number = true; }
    ;
lock_file_number: file_number { $$.item = parser.operands.MakeArgument($file_number); } ;
lock_range_start
    : ',' long_arg { $$ = $long_arg; }
    | opt_comma { $$.item = nullptr; }
    ;
opt_comma
    : %empty
    | ','
    ;
opt_lock_range_end
    : %empty
    | T_TO long_arg { $$ = $long_arg; }
    ;
width_statement: T_WIDTH hash_file_number ',' int_arg { setWidth(parser, $hash_file_number, $int_arg); } ;
name_statement
    : T_NAME string_arg[old_name] T_AS string_arg[new_name]
      { parser.builtins.CallBuiltinById(BuiltinId::Name, {$old_name.Argument(), $new_name.Argument()}); }
    ;
file_number
    : int_expr
    | hash_file_number
    ;
hash_file_number: '#' int_expr { $$ = $int_expr; } ;

/* Dialogs. After the last coordinate a "." names the control's field, not a member of With. */

dialog_statement
    : T_DIALOG error { parser.errors.RaiseError(Message::DialogSyntaxError); }
    | T_DIALOG T_IDENT { parser.dialogs.ShowDialog($T_IDENT.name, nullptr); }
    ;
dialog_definition
    : T_BEGIN error { parser.errors.RaiseError(Message::BeginDialogSyntaxError); }
    | T_BEGIN dialog_start dialog_header eos dialog_items dialog_end_mark dialog_end
      { parser.words.DisableKeywordGroups(keywordsDialog); }
    ;
dialog_start: %empty { beginDialogDefinition(parser); } ;
dialog_header
    : error { parser.errors.RaiseError(Message::InvalidDialogDefinition); }
    | dialog_geometry
    ;
dialog_geometry
    : dialog_head pushed_expr[x] ',' pushed_expr[y] ',' pushed_expr[width] ',' pushed_expr[height] ','
        pushed_expr[title] opt_dialog_func
      { dialogFrame(parser, $dialog_head, makeDialogLine(0, $x, $y, $width, $height, $title),
                    $opt_dialog_func); }
    | dialog_head pushed_expr[width] ',' pushed_expr[height] ',' pushed_expr[title] opt_dialog_func
      { dialogFrame(parser, $dialog_head, makeDialogLine(0, {}, {}, $width, $height, $title),
                    $opt_dialog_func); }
    | dialog_head pushed_expr[width] ',' pushed_expr[height] opt_dialog_func
      { dialogFrame(parser, $dialog_head, makeDialogLine(0, {}, {}, $width, $height), $opt_dialog_func); }
    | dialog_head pushed_expr[x] ',' pushed_expr[y] ',' pushed_expr[width] ',' pushed_expr[height]
        opt_dialog_func
      { dialogFrame(parser, $dialog_head, makeDialogLine(0, $x, $y, $width, $height), $opt_dialog_func); }
    ;
dialog_head: T_DIALOG T_IDENT { $$.item = parser.dialogs.BeginDialogType($T_IDENT.name); } ;
opt_dialog_func
    : %empty
    | ',' '.' dialog_func_mark T_IDENT { $$ = $T_IDENT; }
    ;
dialog_func_mark: %empty %prec T_MARK ;
dialog_end_mark: %empty { parser.code.EmitStatement(); } ;
dialog_end
    : T_END error { parser.errors.RaiseError(Message::EndDialogSyntaxError); }
    | T_END T_DIALOG { parser.dialogs.EndDialog(); }
    ;
dialog_items
    : %empty
    | dialog_items dialog_item_line
    ;
dialog_item_line
    : dialog_item_start dialog_control eos
    | dialog_other_line eos
    ;
dialog_item_start: %empty { parser.code.EmitStatement(); } ;
dialog_other_line
    : %empty
    | T_IDENT { unknownControl(parser); }
    | rem_statement
    ;
dialog_control
    : dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height]
      { placedControl(parser, makeDialogLine($kind.number, $x, $y, $width, $height)); }
    | dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height] ',' dialog_item_text[text]
      { controlWithText(parser, makeDialogLine($kind.number, $x, $y, $width, $height, $text)); }
    | dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height] ',' dialog_item_text[text] ',' dialog_long_arg[value]
      { controlWithValue(parser, makeDialogLine($kind.number, $x, $y, $width, $height, $text, $value)); }
    | dialog_control_kind[kind] error { parser.dialogs.DialogControlError(uint32_t($kind.number)); }
    | dialog_control_kind[kind] dialog_item_text[text] { controlWithoutPlace(parser, $kind, $text); }
    | dialog_group_kind[kind] dialog_group_field { controlGroup(parser, $kind); }
    | dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height] ',' dialog_field
      { controlWithField(parser, makeDialogLine($kind.number, $x, $y, $width, $height)); }
    | dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height] ',' dialog_item_text[text] ',' dialog_long_arg[value] ',' dialog_field
      { controlWithValueAndField(parser, makeDialogLine($kind.number, $x, $y, $width, $height, $text,
                                 $value)); }
    | dialog_control_kind[kind] dialog_coord[x] ',' dialog_coord[y] ',' dialog_coord[width] ','
        dialog_coord[height] ',' dialog_item_text[text] ',' dialog_field
      { controlWithTextAndField(parser, makeDialogLine($kind.number, $x, $y, $width, $height, $text)); }
    ;
dialog_field: dialog_field_mark '.' T_IDENT ;
dialog_field_mark: %empty %prec T_MARK ;
dialog_group_field
    : T_MEMBER_DOT T_IDENT
    | dialog_field
    ;
dialog_control_kind
    : dialog_group_kind
    | T_TEXTBOX { controlKind(parser, $T_TEXTBOX, Kind::textBox); }
    | T_CAPTION { controlKind(parser, $T_CAPTION, Kind::caption); }
    | T_TEXTBOX T_NOECHO { controlKind(parser, $T_TEXTBOX, Kind::textBox | Kind::noEcho); }
    | T_TEXT { controlKind(parser, $T_TEXT, Kind::text); }
    | T_BUTTON { controlKind(parser, $T_BUTTON, Kind::button); }
    | T_PICTURE { controlKind(parser, $T_PICTURE, Kind::picture); }
    | T_OPTIONBUTTON { controlKind(parser, $T_OPTIONBUTTON, Kind::optionButton); }
    | T_GROUPBOX { controlKind(parser, $T_GROUPBOX, Kind::groupBox); }
    | T_STATICCOMBOBOX { controlKind(parser, $T_STATICCOMBOBOX, Kind::comboBox | Kind::staticCombo); }
    | T_DROPCOMBOBOX { controlKind(parser, $T_DROPCOMBOBOX, Kind::comboBox); }
    | T_COMBOBOX { controlKind(parser, $T_COMBOBOX, comboBoxKind(parser)); }
    | T_DROPLISTBOX { controlKind(parser, $T_DROPLISTBOX, Kind::comboBox | Kind::dropList); }
    | T_LISTBOX { controlKind(parser, $T_LISTBOX, Kind::listBox); }
    | T_CHECKBOX { controlKind(parser, $T_CHECKBOX, Kind::checkBox); }
    | T_CANCELBUTTON { controlKind(parser, $T_CANCELBUTTON, Kind::cancelButton); }
    | T_OKBUTTON { controlKind(parser, $T_OKBUTTON, Kind::okButton); }
    ;
dialog_group_kind
    : T_BUTTONGROUP { controlKind(parser, $T_BUTTONGROUP, Kind::buttonGroup); }
    | T_OPTIONGROUP { controlKind(parser, $T_OPTIONGROUP, Kind::optionGroup); }
    ;
dialog_item_text: expr { saveControlText(parser); } ;
dialog_coord: scalar_expr { saveControlNumber(parser, ORX_DATATYPE_INTEGER); } ;
dialog_long_arg: scalar_expr { saveControlNumber(parser, ORX_DATATYPE_LONG); } ;

/* References: a name with its arguments and members. A "(" after a name always opens its arguments. */

reference
    : with_reference { referenceInWith(parser, $with_reference); }
    | ref_name opt_call_args member_chain { makeReference(parser, $ref_name, $opt_call_args, $member_chain); }
    ;
with_reference: with_member member_chain { appendMembers($with_member, $member_chain); } ;
with_member: '.' ref_name opt_call_args { memberOfWith(parser, $ref_name, $opt_call_args); } ;
call_args
    : call_args_mark '(' ')' { beginArguments(parser, nullptr); }
    | call_args_mark '(' arg_list ')' { $$.item = $arg_list.item; }
    ;
call_args_mark: %empty ;
opt_call_args
    : %empty
    | call_args
    ;
more_call_args
    : %empty
    | call_args more_call_args { furtherArguments(parser, $call_args, $more_call_args); }
    ;
member_chain
    : %empty
    | member_access member_chain { appendMembers($member_access, $member_chain); }
    ;
member_access
    : member_op ref_name { memberAccess(parser, $member_op, $ref_name); }
    | member_op ref_name call_args more_call_args
      { memberWithArguments(parser, $member_op, $ref_name, $call_args, $more_call_args); }
    ;
member_op
    : member_mark T_MEMBER_DOT { $$.number = 0; }
    | '!' { $$.number = partMemberMark; }
    ;
member_mark: %empty ;

/* Arguments */

opt_stmt_args
    : %empty
    | arg_list
    ;
arg_list
    : first_arg
    | first_arg more_args { joinArguments(parser, $first_arg, $more_args); }
    ;
first_arg
    : ',' { twoArgumentsLeftOut(parser); }
    | ',' pass_mode arg { firstArgumentLeftOut(parser, $pass_mode, $arg); }
    | pass_mode arg { beginArguments(parser, passedArgument($pass_mode, $arg)); }
    ;
more_args
    : more_args next_arg { addArgument(parser, $more_args, $next_arg); }
    | next_arg { beginArguments(parser, $next_arg.Argument()); }
    ;
next_arg
    : ',' { $$.item = parser.operands.MissingArgument(); }
    | ',' pass_mode arg { $$.item = passedArgument($pass_mode, $arg); }
    ;
arg
    : arg_name T_NAMED_ARG arg_expr { $$.item = namedArgument($arg_name, $arg_expr); }
    | '.' T_IDENT named_field_mark '=' named_field_value_mark arg_expr
      { $$.item = namedArgument($T_IDENT, $arg_expr, argumentDotName); }
    | arg_expr
    ;
arg_name
    : T_IDENT
    | T_STRING { $$.name = "string"; }
    | T_DATE { $$.name = "date"; }
    | T_TIME { $$.name = "time"; }
    ;
named_field_mark: %empty ;
named_field_value_mark: %empty ;
arg_expr: arg_value { $$.item = parser.operands.MakeArgument($$); } ;
arg_value
    : value_expr
    | arg_operand
    ;
arg_operand
    : reference { argumentOperand(parser); }
    | literal
    ;
ref_name: T_IDENT { referenceName(parser); } ;

/* Expressions. The typed ones have an empty rule, which reports the missing expression. */

expr
    : value_expr
    | operand_expr
    ;
operand_expr
    : reference { referenceOperand(parser); }
    | literal
    ;
value_expr
    : builtin_expr
    | logical_expr
    | arith_expr
    | '(' paren_expr ')' { parenthesised(parser, $paren_expr); }
    ;
scalar_expr: expr { scalarExpression(parser); } ;
paren_expr: expr { inParentheses(parser); } ;
pushed_expr: scalar_expr { $$.item = parser.operands.MakeArgument($$); } ;
arith_expr
    : expr[left] '+' expr[right] { parser.operators.AddOperator($$, $left, $right); }
    | expr[left] '&' expr[right] { parser.operators.Concatenate($$, $left, $right); }
    | expr[left] '-' expr[right] { parser.operators.BinaryOperator(subtraction, $$, $left, $right); }
    | expr[left] '*' expr[right] { parser.operators.BinaryOperator(multiplication, $$, $left, $right); }
    | expr[left] '/' expr[right] { parser.operators.BinaryOperator(division, $$, $left, $right); }
    | expr[left] '\\' expr[right] { parser.operators.BinaryOperator(integerDivision, $$, $left, $right); }
    | expr[left] T_MOD expr[right] { parser.operators.BinaryOperator(modulo, $$, $left, $right); }
    | '-' expr { parser.operators.UnaryOperator(negation, $$, $expr); }
    | '+' expr { unaryPlus(parser, $expr); }
    | expr[left] '^' expr[right] { parser.operators.BinaryOperator(exponentiation, $$, $left, $right); }
    ;
logical_expr
    : expr[left] T_AND expr[right] { parser.operators.BinaryOperator(logicalAnd, $$, $left, $right); }
    | expr[left] T_OR expr[right] { parser.operators.BinaryOperator(logicalOr, $$, $left, $right); }
    | expr[left] T_XOR expr[right] { parser.operators.BinaryOperator(logicalXor, $$, $left, $right); }
    | expr[left] T_IMP expr[right] { parser.operators.BinaryOperator(implication, $$, $left, $right); }
    | expr[left] T_EQV expr[right] { parser.operators.BinaryOperator(equivalence, $$, $left, $right); }
    | expr[left] '=' expr[right] { parser.operators.BinaryOperator(equal, $$, $left, $right); }
    | expr[left] T_NE expr[right] { parser.operators.BinaryOperator(notEqual, $$, $left, $right); }
    | expr[left] '<' expr[right] { parser.operators.BinaryOperator(less, $$, $left, $right); }
    | expr[left] '>' expr[right] { parser.operators.BinaryOperator(greater, $$, $left, $right); }
    | expr[left] T_GE expr[right] { parser.operators.BinaryOperator(greaterOrEqual, $$, $left, $right); }
    | expr[left] T_LE expr[right] { parser.operators.BinaryOperator(lessOrEqual, $$, $left, $right); }
    | T_NOT expr { parser.operators.UnaryOperator(logicalNot, $$, $expr); }
    | expr[left] T_LIKE expr[right] { parser.operators.LikeOperator($$, $left, $right); }
    | is_operand[left] T_IS is_operand[right] { parser.objects.ObjectIsTest($$, $left, $right); }
    ;
is_operand
    : literal
    | reference { objectOperand(parser); }
    ;
literal
    : T_NEW class_name new_object opt_call_args
      { parser.objects.ApplyNewArguments($$, $new_object, $opt_call_args.Arguments()); }
    | T_NOTHING { parser.CheckEnabled($T_NOTHING.keywordId); parser.operands.MakeNothingOperand($$); }
    | T_NULL { parser.operands.MakeNullOperand($$); }
    | T_NUMBER
    | T_STRING_LITERAL { stringLiteral(parser); }
    ;
new_object: %empty { parser.objects.NewObjectOperand($$, $class_name.name); } ;
int_expr
    : %empty { missingExpression(parser, Message::InvalidIntegerExpression); }
    | scalar_expr { typedExpression(parser, ORX_DATATYPE_INTEGER); }
    ;
int_arg: int_expr { $$.item = parser.operands.MakeArgument($$); } ;
long_expr
    : %empty { missingExpression(parser, Message::InvalidLongExpression); }
    | scalar_expr { typedExpression(parser, ORX_DATATYPE_LONG); }
    ;
long_arg: long_expr { $$.item = parser.operands.MakeArgument($$); } ;
string_expr
    : %empty { missingExpression(parser, Message::InvalidStringExpression); }
    | scalar_expr { typedExpression(parser, ORX_DATATYPE_STRING); }
    ;
string_arg: string_expr { $$.item = parser.operands.MakeArgument($$); } ;

/* Functions with a syntax of their own */

builtin_expr
    : T_DIALOG '(' T_IDENT ')' { parser.dialogs.ShowDialog($T_IDENT.name, &$$); }
    | T_INPUTB input_fn_args { callFunction(parser, "inputb", $T_INPUTB, $input_fn_args); }
    | T_INSTRB instr_args { callFunction(parser, "instrb", $T_INSTRB, $instr_args); }
    | T_INSTR instr_args { callFunction(parser, "instr", $T_INSTR, $instr_args); }
    | T_STRCOMP strcomp_args { callFunction(parser, "strcomp", $T_STRCOMP, $strcomp_args); }
    | bound_function '(' array_ref opt_dimension_arg ')'
      { arrayBound(parser, $bound_function, $array_ref, $opt_dimension_arg); }
    | T_LENB '(' expr ')' { parser.builtins.LenBOperand($$, $expr); }
    | T_LEN '(' expr ')' { parser.CheckEnabled($T_LEN.keywordId); parser.builtins.LenOperand($$, $expr); }
    | keyword_function opt_builtin_args
      { callFunction(parser, $keyword_function.name, $keyword_function, $opt_builtin_args); }
    | T_CVAR '(' scalar_expr ')'
      { parser.CheckEnabled($T_CVAR.keywordId); parser.operators.ToVariant($$, $scalar_expr); }
    | conversion_function '(' scalar_expr ')'
      { parser.operators.UnaryOperator(*$conversion_function.Item<Operator>(), $$, $scalar_expr); }
    | T_ABS opt_builtin_args { parser.builtins.AbsOperand($$, $opt_builtin_args.Arguments()); }
    | T_INPUT input_fn_args { callFunction(parser, "input", $T_INPUT, $input_fn_args); }
    ;
keyword_function
    : T_SEEK { $$.name = "seek"; }
    | T_MIDB { $$.name = "midb"; }
    | T_MID { $$.name = "mid"; }
    | T_TIME { $$.name = "time"; }
    | T_DATE { $$.name = "date"; }
    | T_ERR { $$.name = "err"; }
    | T_ERROR { $$.name = "error"; }
    | T_STRING { $$.name = "string"; }
    ;
opt_builtin_args
    : %empty
    | call_args_mark '(' ')' { beginArguments(parser, nullptr); }
    | call_args_mark '(' builtin_arg_list ')' { $$.item = $builtin_arg_list.item; }
    ;
builtin_arg_list
    : builtin_arg_list ',' builtin_arg { addArgument(parser, $builtin_arg_list, $builtin_arg); }
    | builtin_arg { beginArguments(parser, $builtin_arg.Argument()); }
    ;
builtin_arg
    : arg_name T_NAMED_ARG scalar_expr { namedBuiltinArgument(parser, $arg_name, $scalar_expr); }
    | scalar_expr { $$.item = parser.operands.MakeArgument($$); }
    ;
conversion_function
    : T_CSTR { conversionFunction(parser, toString); }
    | T_CVDATE { conversionFunction(parser, toDate); }
    | T_CCUR { conversionFunction(parser, toCurrency); }
    | T_CDBL { conversionFunction(parser, toDouble); }
    | T_CSNG { conversionFunction(parser, toSingle); }
    | T_CLNG { conversionFunction(parser, toLong); }
    | T_CINT { conversionFunction(parser, toInteger); }
    ;
bound_function
    : T_UBOUND { $$.number = int32_t(BuiltinId::UBound); }
    | T_LBOUND { $$.number = int32_t(BuiltinId::LBound); }
    ;
array_ref: array_operand ;
array_operand: reference { arrayOperand(parser); } ;
opt_dimension_arg
    : %empty
    | ',' int_expr { $$.item = parser.operands.MakeArgument($int_expr); }
    ;
instr_args
    : '(' scalar_expr[first] ',' instr_first_arg scalar_expr[second] instr_second_arg opt_instr_arg
        instr_third_arg opt_compare_arg ')'
      { addValue(parser, $instr_third_arg.Arguments(), $opt_compare_arg); }
    ;
instr_first_arg: %empty { addValue(parser, nullptr, $first); } ;
instr_second_arg: %empty { addValue(parser, $instr_first_arg.Arguments(), $second); } ;
instr_third_arg: %empty { addOptionalValue(parser, $instr_second_arg.Arguments(), $opt_instr_arg); } ;
opt_instr_arg
    : %empty { $$.number = argumentNotGiven; }
    | ',' scalar_expr { $$ = $scalar_expr; $$.number = 0; }
    ;
opt_compare_arg
    : %empty { defaultComparison(parser); }
    | ',' scalar_expr { $$ = $scalar_expr; }
    ;
strcomp_args
    : '(' scalar_expr[first] ',' strcomp_first_arg scalar_expr[second] strcomp_second_arg opt_compare_arg ')'
      { addValue(parser, $strcomp_second_arg.Arguments(), $opt_compare_arg); }
    ;
strcomp_first_arg: %empty { addValue(parser, nullptr, $first); } ;
strcomp_second_arg: %empty { addValue(parser, $strcomp_first_arg.Arguments(), $second); } ;
input_fn_args
    : '(' scalar_expr[count] ',' input_fn_first_arg opt_hash scalar_expr[file] ')'
      { addValue(parser, $input_fn_first_arg.Arguments(), $file); }
    ;
input_fn_first_arg: %empty { addValue(parser, nullptr, $count); } ;
opt_hash
    : %empty
    | '#'
    ;

/* Constants of declarations */

int_constant: constant_atom { integerConstant(parser); } ;
signed_int_constant: signed_constant { integerConstant(parser); } ;
signed_constant
    : '-' signed_constant { parser.operators.UnaryOperator(negation, $$, $signed_constant); }
    | constant_atom
    ;
constant_atom
    : T_IDENT { parser.names.BindConstantName($$, $T_IDENT.name); }
    | T_NUMBER
    ;
