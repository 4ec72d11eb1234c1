/* The statement grammar of the macro language. make_tables.py turns it into the parser's tables (see
   statement_tables.h) and into the token names (tokens.h).

   The number behind a rule names its action: the files of compiler/rules/ give the functions. A rule without
   a number has nothing to do; its value is that of its first symbol. Symbols named ..._mark and many others
   are empty: their actions do their work at that place of a construct.

   Where only one rule can follow, its action runs before the next token is read. Actions that switch the
   scanner's mode depend on that.

   Of two rules that fit equally well the first in this file is taken, so mind the order when moving rules. */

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
module_start: %empty { 634 } ;
module_end: module_end_mark T_EOF_MARK { 633 } ;
module_end_mark: %empty ;
module_items
    : %empty
    | module_items module_item_line
    | error { 632 }
    ;
module_item_line: module_item module_item_end ;
module_item_end
    : T_EOF_MARK { 631 }
    | eos
    ;
module_item
    : %empty
    | error { 627 }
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
eos: end_of_statement { 159 } ;
end_of_statement
    : error T_EOL { 157 }
    | T_EOL { 158 }
    | ':'
    ;
option_statement: T_OPTION option_mark option_clause { 433 } ;
option_mark: %empty { 434 } ;
option_clause
    : error { 426 }
    | T_STRING_LITERAL { 427 }
    | T_EXPLICIT { 428 }
    | T_COMPARE T_TEXT { 429 }
    | T_COMPARE T_BINARY { 430 }
    | T_BASE error { 431 }
    | T_BASE T_NUMBER { 432 }
    ;
using_statement: T_USING T_STRING_LITERAL { 626 } ;
rem_statement: T_REM ;

/* Procedures */

procedure
    : proc_scope proc_head proc_start_mark proc_params_mark opt_proc_params proc_header_end opt_func_type
        proc_body_start eos statements T_END proc_kind { 301 }
    | proc_scope proc_head error proc_error_mark T_END proc_kind
    ;
proc_error_mark: %empty { 305 } ;
proc_scope
    : %empty { 75 }
    | T_STATIC { 73 }
    | T_PRIVATE { 74 }
    | T_PRIVATE T_STATIC { 295 }
    | T_STATIC T_PRIVATE { 296 }
    ;
proc_head: proc_kind proc_name { 299 } ;
proc_kind
    : T_SUB { 587 }
    | T_FUNCTION { 588 }
    ;
proc_name
    : T_NEW { 297 }
    | T_IDENT
    ;
proc_start_mark: %empty { 71 } ;
proc_params_mark: %empty { 304 } ;
proc_header_end: %empty { 303 } ;
opt_func_type
    : %empty { 72 }
    | as_type opt_call_args { 300 }
    ;
proc_body_start: %empty { 302 } ;
opt_proc_params
    : %empty
    | '(' ')' { 576 }
    | '(' proc_param_list ')' { 577 }
    ;
proc_param_list
    : proc_param { 12 }
    | proc_param ',' proc_param_list { 574 }
    ;
proc_param: param_modifier pass_mode param_name opt_array_suffix opt_as_type { 572 } ;
declare_statement
    : T_DECLARE error { 591 }
    | T_DECLARE declare_start declare_head opt_declare_lib opt_declare_params opt_as_type { 592 }
    ;
declare_start: %empty { 5 } ;
declare_head: proc_kind T_IDENT { 586 } ;
opt_declare_lib
    : %empty { 6 }
    | basiclib_clause { 589 }
    | lib_clause
    ;
lib_clause
    : lib_keyword_clause { 7 }
    | lib_keyword_clause alias_clause { 585 }
    ;
lib_keyword_clause
    : T_LIB error { 584 }
    | T_LIB lib_name
    ;
basiclib_clause
    : T_BASICLIB lib_name alias_clause { 580 }
    | T_BASICLIB lib_name
    ;
lib_name: T_STRING_LITERAL { 581 } ;
alias_clause
    : T_ALIAS T_STRING_LITERAL { 582 }
    | T_ALIAS alias_ordinal_mark int_constant { 583 }
    ;
alias_ordinal_mark: %empty { 8 } ;
opt_declare_params
    : %empty
    | '(' ')' { 578 }
    | '(' declare_param_list ')' { 579 }
    ;
declare_param_list
    : declare_param { 11 }
    | declare_param ',' declare_param_list { 575 }
    ;
declare_param: param_modifier pass_mode param_name opt_array_suffix opt_param_as_type { 573 } ;
param_modifier
    : %empty
    | T_PARAMARRAY { 568 }
    | T_OPTIONAL { 569 }
    ;
pass_mode
    : %empty
    | T_BYREF { 570 }
    | T_BYVAL { 571 }
    ;
param_name: T_IDENT { 567 } ;
opt_array_suffix
    : %empty
    | '(' ')' { 566 }
    ;
opt_as_type
    : %empty
    | as_type
    ;
opt_param_as_type
    : %empty
    | T_AS param_type { 565 }
    ;
param_type
    : T_ANY { 563 }
    | type_name
    ;

/* Types. In a Type block the scanner takes every word but End as a name, so its mode is switched in the very
   rules that stand around a member's name. */

type_definition
    : T_TYPE error eos type_error_mark error type_end { 623 }
    | T_TYPE type_def_name eos type_members type_end { 625 }
    ;
type_def_name: T_IDENT { 617 } ;
type_error_mark: %empty { 624 } ;
type_members
    : %empty { 620 }
    | type_members type_member eos { 621 }
    ;
type_member
    : type_member_name error { 618 }
    | type_member_name dim_as_type { 619 }
    | error { 2 }
    ;
type_member_name
    : end_keyword { 3 }
    | T_IDENT type_member_mark empty_type_suffix
    ;
type_member_mark: %empty { 616 } ;
type_end
    : end_keyword error { 622 }
    | end_keyword T_TYPE
    ;
end_keyword: T_END { 593 } ;
as_type: T_AS type_name { 615 } ;
type_name
    : error { 611 }
    | named_type
    | builtin_type
    ;
dim_as_type: T_AS dim_type { 614 } ;
dim_type
    : error { 607 }
    | new_type
    | named_type { 609 }
    | builtin_type
    ;
builtin_type
    : T_STRING { 4 }
    | T_STRING '*' fixed_string_mark int_constant { 599 }
    | T_LONG { 601 }
    | T_SINGLE { 602 }
    | T_VARIANT { 603 }
    | T_CURRENCY { 604 }
    | T_DOUBLE { 605 }
    | T_INTEGER { 606 }
    ;
fixed_string_mark: %empty { 600 } ;
named_type: class_name named_type_lookup empty_type_suffix { 597 } ;
named_type_lookup: %empty { 598 } ;
empty_type_suffix: %empty ;
new_type: T_NEW class_name { 596 } ;
class_name
    : T_TYPE_NAME
    | T_IDENT
    ;

/* Variables and constants */

dim_statement: dim_keyword dim_list { 65 } ;
dim_keyword
    : T_DIM { 66 }
    | T_DIM T_SHARED error { 317 }
    | T_STATIC { 318 }
    ;
dim_list
    : dim_list ',' dim_item
    | dim_item
    ;
dim_item
    : error { 313 }
    | dim_name opt_array_dims T_DIALOG as_type { 314 }
    | dim_name opt_array_dims opt_dim_as_type { 315 }
    ;
dim_name: T_IDENT { 312 } ;
opt_dim_as_type
    : %empty
    | dim_as_type
    ;
opt_array_dims
    : %empty
    | '(' ')' { 310 }
    | '(' dim_bounds_mark dim_bounds_list ')' { 311 }
    ;
dim_bounds_mark: %empty { 68 } ;
dim_bounds_list
    : dim_bounds_list ',' dim_bound { 309 }
    | dim_bound { 308 }
    ;
dim_bound
    : bound_value { 70 }
    | bound_value T_TO bound_value { 307 }
    ;
bound_value: signed_int_constant { 306 } ;
global_dim: global_dim_keyword opt_shared dim_list ;
global_dim_keyword
    : T_GLOBAL { 67 }
    | T_DIM { 316 }
    ;
opt_shared
    : %empty
    | T_SHARED
    ;
redim_statement
    : redim_keyword redim_list
    | redim_keyword error { 422 }
    ;
redim_keyword
    : T_REDIM { 45 }
    | T_REDIM T_PRESERVE { 421 }
    ;
redim_list
    : redim_list ',' redim_item
    | redim_item
    ;
redim_item: redim_name redim_bounds opt_dim_as_type { 420 } ;
redim_name: T_IDENT { 418 } ;
redim_bounds: '(' redim_bound_list ')' { 419 } ;
redim_bound_list
    : redim_bound_list ',' redim_bound { 417 }
    | redim_bound { 416 }
    ;
redim_bound
    : redim_bound_value { 46 }
    | redim_bound_value T_TO redim_bound_value
    ;
redim_bound_value: int_expr ;
erase_statement
    : T_ERASE error { 425 }
    | T_ERASE erase_list
    ;
erase_list
    : erase_list ',' array_ref { 424 }
    | array_ref { 423 }
    ;
deftype_statement: deftype_keyword deftype_mark def_range_list ;
deftype_keyword
    : T_DEFVAR { 321 }
    | T_DEFSTR { 322 }
    | T_DEFSNG { 323 }
    | T_DEFLNG { 324 }
    | T_DEFCUR { 325 }
    | T_DEFINT { 326 }
    | T_DEFDBL { 327 }
    ;
deftype_mark: %empty { 328 } ;
def_range_list
    : def_range_list ',' def_range
    | def_range
    ;
def_range
    : def_letter { 64 }
    | def_letter '-' def_letter { 320 }
    ;
def_letter: T_IDENT { 319 } ;
const_statement
    : T_CONST error { 334 }
    | T_CONST const_list
    ;
module_const
    : const_keyword error { 335 }
    | const_keyword const_list
    ;
const_keyword
    : T_CONST { 330 }
    | T_GLOBAL T_CONST { 331 }
    ;
const_list
    : const_list ',' const_item
    | const_item
    ;
const_item
    : const_name T_AS builtin_type '=' scalar_expr { 332 }
    | const_name '=' scalar_expr { 333 }
    ;
const_name: T_IDENT { 329 } ;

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
statement_start: %empty { 19 } ;
declaration_statement
    : %empty
    | const_statement { 554 }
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
label_statement: T_LABEL { 347 } ;
stop_statement: T_STOP { 534 } ;
error_statement: T_ERROR int_expr { 483 } ;
assert_statement: T_ASSERT condition { 503 } ;

/* Assignments and calls */

assign_or_call
    : error { 521 }
    | reference opt_stmt_args { 522 }
    | reference '=' expr assign_value opt_assign_args { 523 }
    | err_assignment
    | date_assignment
    | time_assignment
    | mid_assignment
    ;
call_statement
    : T_CALL error { 518 }
    | T_CALL reference { 519 }
    ;
let_statement
    : T_RSET reference '=' scalar_expr { 511 }
    | T_LSET reference '=' scalar_expr { 512 }
    | T_SET reference '=' set_value { 513 }
    | T_LET error { 514 }
    | T_LET mid_assignment
    | T_LET err_assignment
    | T_LET reference '=' expr let_value opt_assign_args { 517 }
    ;
assign_value: %empty { 20 } ;
let_value: %empty { 22 } ;
opt_assign_args
    : %empty
    | ',' arg_list { 520 }
    ;
set_value
    : value_expr
    | set_operand
    ;
set_operand
    : reference { 95 }
    | literal
    ;
err_assignment: T_ERR '=' int_arg { 510 } ;
date_assignment: T_DATE '=' pushed_expr { 508 } ;
time_assignment: T_TIME '=' pushed_expr { 509 } ;
mid_assignment: mid_keyword '(' reference ',' mid_start opt_mid_length ')' '=' expr { 23 } ;
mid_keyword
    : T_MIDB { 506 }
    | T_MID { 507 }
    ;
mid_start: int_expr { 505 } ;
opt_mid_length
    : %empty
    | ',' int_expr { 504 }
    ;

/* If. A ":" right after Then begins a single-line If; only a line end makes it a block. The statements of a
   single-line If go on after a ":", and an Else belongs to the innermost one. */

if_statement
    : line_if
    | block_if
    | bad_if
    ;
line_if
    : T_IF if_condition T_THEN line_if_test line_if_then_mark line_if_statements line_if_end_mark
        line_if_else { 501 }
    ;
line_if_test: %empty %prec T_MARK { 25 } ;
line_if_then_mark: %empty { 502 } ;
line_if_statements
    : line_if_statements line_stmt_sep_mark ':' line_if_statement
    | line_if_statement
    ;
line_stmt_sep_mark: %empty ;
line_if_end_mark: %empty { 26 } ;
line_if_else
    : %empty { 28 }
    | T_ELSE line_else_jump line_else_mark line_if_statements { 27 }
    ;
line_else_jump: %empty { 500 } ;
line_else_mark: %empty { 499 } ;
line_if_statement
    : %empty
    | executable_statement
    ;
block_if
    : T_IF if_condition T_THEN eos block_if_test block_if_mark1 block_if_mark2 statements
        block_if_then_end elseif_parts block_if_end { 495 }
    ;
block_if_test: %empty { 498 } ;
block_if_mark1: %empty { 497 } ;
block_if_mark2: %empty { 496 } ;
block_if_then_end: %empty { 29 } ;
elseif_parts
    : %empty
    | elseif_parts T_ELSEIF elseif_start if_condition T_THEN eos elseif_test elseif_mark1 elseif_mark2
        statements { 30 }
    ;
elseif_start: %empty { 494 } ;
elseif_test: %empty { 493 } ;
elseif_mark1: %empty { 492 } ;
elseif_mark2: %empty { 491 } ;
block_if_end
    : T_END T_IF
    | T_ELSE eos else_start else_mark statements else_end T_END T_IF
    ;
else_start: %empty { 489 } ;
else_mark: %empty { 488 } ;
else_end: %empty { 31 } ;
bad_if: T_IF error if_error_mark eos statements bad_elseif_parts bad_if_end ;
if_error_mark: %empty { 487 } ;
bad_elseif_parts
    : %empty
    | T_ELSEIF error elseif_error_mark eos statements bad_elseif_parts
    ;
elseif_error_mark: %empty { 486 } ;
bad_if_end
    : T_ELSE eos statements T_END error { 484 }
    | T_END error { 485 }
    ;
if_condition
    : T_TYPEOF reference T_IS class_name { 149 }
    | condition
    ;
condition
    : %empty { 141 }
    | scalar_expr { 148 }
    ;

/* Select Case */

select_statement
    : T_SELECT error { 463 }
    | select_head_lines select_mark1 select_mark2 select_selector_mark case_clauses case_else select_end {
        464 }
    ;
select_head_lines
    : select_head_lines eos
    | select_head
    ;
select_head: T_SELECT T_CASE expr eos { 462 } ;
select_mark1: %empty { 34 } ;
select_mark2: %empty { 466 } ;
select_selector_mark: %empty { 465 } ;
case_clauses
    : %empty
    | case_clauses T_CASE case_start case_test_list eos case_body_mark case_mark1 case_mark2 statements {
        36 }
    ;
case_start: %empty { 35 } ;
case_body_mark: %empty { 460 } ;
case_mark1: %empty { 459 } ;
case_mark2: %empty { 458 } ;
case_test_list
    : case_test { 38 }
    | case_test ',' case_test_jump case_test_list { 453 }
    ;
case_test_jump: %empty { 454 } ;
case_test
    : case_selector paren_expr { 39 }
    | error { 444 }
    | case_selector paren_expr case_range_low T_TO case_selector paren_expr case_range_high { 445 }
    | T_IS case_selector T_GE paren_expr { 447 }
    | T_IS case_selector T_LE paren_expr { 448 }
    | T_IS case_selector '>' paren_expr { 449 }
    | T_IS case_selector '<' paren_expr { 450 }
    | T_IS case_selector T_NE paren_expr { 451 }
    | T_IS case_selector '=' paren_expr { 452 }
    ;
case_selector: %empty { 443 } ;
case_range_low: %empty { 40 } ;
case_range_high: %empty { 446 } ;
case_else
    : %empty
    | T_CASE T_ELSE eos case_else_start case_else_mark1 case_else_body_mark statements { 37 }
    ;
case_else_start: %empty { 457 } ;
case_else_mark1: %empty { 456 } ;
case_else_body_mark: %empty { 455 } ;
select_end
    : T_END error { 461 }
    | T_END T_SELECT
    ;

/* Loops */

for_statement
    : T_FOR error { 440 }
    | T_FOR for_mark for_start for_limit for_limit_mark opt_for_step { 441 }
    ;
for_mark: %empty { 41 } ;
for_start: for_var '=' scalar_expr { 439 } ;
for_var: T_IDENT { 438 } ;
for_limit: T_TO scalar_expr { 437 } ;
for_limit_mark: %empty { 442 } ;
opt_for_step
    : %empty { 42 }
    | T_STEP scalar_expr { 436 }
    ;
next_statement: T_NEXT next_var_list ;
next_var_list
    : next_var_list ',' next_var
    | next_var
    ;
next_var
    : %empty { 43 }
    | T_IDENT { 435 }
    ;
do_statement
    : T_DO eos do_tail_mark1 do_tail_mark2 do_tail_body_mark statements T_LOOP loop_mark loop_tail_cond {
        471 }
    | T_DO do_mark do_head_mark do_head_cond eos do_body_mark statements T_LOOP { 476 }
    ;
do_mark: %empty { 32 } ;
do_head_mark: %empty { 478 } ;
do_head_cond
    : T_UNTIL condition { 469 }
    | T_WHILE condition { 470 }
    ;
do_body_mark: %empty { 477 } ;
do_tail_mark1: %empty { 475 } ;
do_tail_mark2: %empty { 474 } ;
do_tail_body_mark: %empty { 473 } ;
loop_mark: %empty { 472 } ;
loop_tail_cond
    : %empty { 33 }
    | T_UNTIL condition { 467 }
    | T_WHILE condition { 468 }
    ;
while_statement: T_WHILE while_mark condition eos while_test while_body_mark statements T_WEND { 479 } ;
while_mark: %empty { 482 } ;
while_test: %empty { 481 } ;
while_body_mark: %empty { 480 } ;

/* Block keywords where no open block takes them */

misplaced_statement
    : T_EOF_MARK { 555 }
    | misplaced_mark T_LOOP { 556 }
    | misplaced_mark T_ELSEIF { 557 }
    | misplaced_mark T_ELSE { 558 }
    | misplaced_mark T_WEND { 559 }
    | error { 560 }
    ;
misplaced_mark: %empty ;

/* Jumps and errors */

exit_statement
    : T_EXIT error { 338 }
    | T_EXIT T_FOR { 339 }
    | T_EXIT T_DO { 340 }
    | T_EXIT exit_proc_kind { 341 }
    ;
exit_proc_kind
    : T_FUNCTION { 336 }
    | T_SUB { 337 }
    ;
goto_statement
    : T_GOTO error { 348 }
    | T_GOTO T_IDENT { 349 }
    ;
on_error_statement
    : T_ON error { 527 }
    | T_ON opt_local T_ERROR on_error_mark on_error_action
    ;
opt_local
    : %empty
    | T_LOCAL
    ;
on_error_mark: %empty { 528 } ;
on_error_action
    : T_GOTO T_NUMBER { 524 }
    | T_GOTO T_IDENT { 525 }
    | T_RESUME T_NEXT { 526 }
    ;
on_goto_statement
    : T_ON on_goto_mark scalar_expr on_goto_index T_GOTO on_goto_table_mark goto_label_list { 63 }
    ;
on_goto_mark: %empty ;
on_goto_index: %empty { 346 } ;
on_goto_table_mark: %empty { 345 } ;
goto_label_list
    : goto_label_list ',' goto_label { 344 }
    | goto_label { 343 }
    ;
goto_label: T_IDENT { 342 } ;
resume_statement
    : T_RESUME error { 530 }
    | T_RESUME resume_target { 531 }
    | T_RESUME T_IDENT { 532 }
    | T_RESUME T_NEXT { 533 }
    ;
resume_target
    : %empty
    | T_NUMBER { 529 }
    ;

/* With */

with_statement
    : T_WITH error { 191 }
    | T_WITH reference eos with_mark statements T_END T_WITH { 192 }
    ;
with_mark: %empty { 193 } ;

/* Files and console */

open_statement
    : T_OPEN error { 410 }
    | T_OPEN open_file_name open_mode_spec open_file_number opt_open_len { 411 }
    ;
open_file_name: string_arg ;
open_mode_spec: opt_open_mode opt_open_access opt_open_lock { 408 } ;
opt_open_mode
    : %empty { 47 }
    | T_FOR T_RANDOM { 403 }
    | T_FOR T_BINARY { 404 }
    | T_FOR T_APPEND { 405 }
    | T_FOR T_OUTPUT { 406 }
    | T_FOR T_INPUT { 407 }
    ;
opt_open_access
    : %empty
    | T_ACCESS T_READ { 48 }
    | T_ACCESS T_READ T_WRITE { 401 }
    | T_ACCESS T_WRITE { 402 }
    ;
opt_open_lock
    : %empty
    | T_LOCK T_READ { 50 }
    | T_SHARED { 398 }
    | T_LOCK T_READ T_WRITE { 399 }
    | T_LOCK T_WRITE { 400 }
    ;
open_file_number: T_AS file_number { 397 } ;
opt_open_len
    : %empty { 52 }
    | T_LEN '=' int_arg { 396 }
    ;
close_statement
    : T_CLOSE { 54 }
    | T_CLOSE close_list
    ;
close_list
    : close_list ',' file_number { 391 }
    | file_number { 392 }
    ;
print_statement: T_PRINT opt_print_file print_list { 381 } ;
emit_statement: emit_keyword print_list { 369 } ;
emit_keyword
    : T_CRTEMIT { 367 }
    | T_EMIT { 368 }
    ;
opt_print_file
    : %empty { 56 }
    | hash_file_number ',' { 380 }
    ;
print_list
    : print_items { 57 }
    | print_items print_last_item { 379 }
    ;
print_items
    : %empty
    | print_items print_item { 378 }
    ;
print_item
    : print_control { 374 }
    | pushed_expr print_item_mark print_tab { 375 }
    | pushed_expr print_separator { 376 }
    ;
print_item_mark: %empty { 58 } ;
print_last_item: pushed_expr { 59 } ;
print_control
    : print_separator
    | print_tab
    ;
print_separator
    : ',' { 372 }
    | ';' { 373 }
    ;
print_tab
    : T_TAB '(' int_arg ')' { 370 }
    | T_SPC '(' int_arg ')' { 371 }
    ;
write_statement
    : T_WRITE error { 365 }
    | T_WRITE write_file opt_write_list { 366 }
    ;
write_file: hash_file_number ',' { 364 } ;
opt_write_list
    : %empty
    | write_list
    ;
write_list
    : write_list ',' pushed_expr { 363 }
    | pushed_expr { 362 }
    ;
input_statement
    : opt_line input_keyword hash_file_number input_file_mark1 input_file_mark2 input_var_list { 60 }
    | opt_line input_keyword input_prompt input_prompt_mark1 input_prompt_mark2 input_var_list { 61 }
    | opt_line input_keyword error { 354 }
    ;
opt_line
    : %empty
    | T_LINE { 350 }
    ;
input_keyword: T_INPUT { 351 } ;
input_file_mark1: %empty { 358 } ;
input_file_mark2: %empty { 357 } ;
input_prompt
    : value_expr
    | literal
    | reference
    ;
input_prompt_mark1: %empty { 356 } ;
input_prompt_mark2: %empty { 355 } ;
input_var_list
    : %empty
    | input_var_list ',' reference { 352 }
    ;
get_statement: T_GET file_number record_number reference { 393 } ;
put_statement: T_PUT file_number record_number expr { 53 } ;
record_number
    : ',' ',' { 394 }
    | ',' long_expr ',' { 395 }
    ;
seek_statement
    : T_SEEK error { 359 }
    | T_SEEK file_number ',' seek_mark scalar_expr { 360 }
    ;
seek_mark: %empty { 361 } ;
lock_statement: lock_keyword lock_file_number lock_range_start opt_lock_range_end { 382 } ;
lock_keyword
    : T_UNLOCK { 387 }
    | T_LOCK { 388 }
    ;
lock_file_number: file_number { 386 } ;
lock_range_start
    : ',' long_arg { 384 }
    | opt_comma { 385 }
    ;
opt_comma
    : %empty
    | ','
    ;
opt_lock_range_end
    : %empty
    | T_TO long_arg { 383 }
    ;
width_statement: T_WIDTH hash_file_number ',' int_arg { 389 } ;
name_statement: T_NAME string_arg T_AS string_arg { 390 } ;
file_number
    : int_expr
    | hash_file_number
    ;
hash_file_number: '#' int_expr { 414 } ;

/* Dialogs. After the last coordinate a "." names the control's field, not a member of With. */

dialog_statement
    : T_DIALOG error { 293 }
    | T_DIALOG T_IDENT { 294 }
    ;
dialog_definition
    : T_BEGIN error { 291 }
    | T_BEGIN dialog_start dialog_header eos dialog_items dialog_end_mark dialog_end { 292 }
    ;
dialog_start: %empty { 76 } ;
dialog_header
    : error { 286 }
    | dialog_geometry
    ;
dialog_geometry
    : dialog_head pushed_expr ',' pushed_expr ',' pushed_expr ',' pushed_expr ',' pushed_expr
        opt_dialog_func { 282 }
    | dialog_head pushed_expr ',' pushed_expr ',' pushed_expr opt_dialog_func { 283 }
    | dialog_head pushed_expr ',' pushed_expr opt_dialog_func { 284 }
    | dialog_head pushed_expr ',' pushed_expr ',' pushed_expr ',' pushed_expr opt_dialog_func { 285 }
    ;
dialog_head: T_DIALOG T_IDENT { 290 } ;
opt_dialog_func
    : %empty
    | ',' '.' dialog_func_mark T_IDENT { 287 }
    ;
dialog_func_mark: %empty %prec T_MARK ;
dialog_end_mark: %empty { 77 } ;
dialog_end
    : T_END error { 280 }
    | T_END T_DIALOG { 281 }
    ;
dialog_items
    : %empty
    | dialog_items dialog_item_line
    ;
dialog_item_line
    : dialog_item_start dialog_control eos
    | dialog_other_line eos
    ;
dialog_item_start: %empty { 80 } ;
dialog_other_line
    : %empty
    | T_IDENT { 273 }
    | rem_statement
    ;
dialog_control
    : dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord { 81 }
    | dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord ','
        dialog_item_text { 82 }
    | dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord ','
        dialog_item_text ',' dialog_long_arg { 83 }
    | dialog_control_kind error { 274 }
    | dialog_control_kind dialog_item_text { 275 }
    | dialog_group_kind dialog_group_field { 276 }
    | dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_field
        { 277 }
    | dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord ','
        dialog_item_text ',' dialog_long_arg ',' dialog_field { 278 }
    | dialog_control_kind dialog_coord ',' dialog_coord ',' dialog_coord ',' dialog_coord ','
        dialog_item_text ',' dialog_field { 279 }
    ;
dialog_field: dialog_field_mark '.' T_IDENT ;
dialog_field_mark: %empty %prec T_MARK ;
dialog_group_field
    : T_MEMBER_DOT T_IDENT
    | dialog_field
    ;
dialog_control_kind
    : dialog_group_kind
    | T_TEXTBOX { 85 }
    | T_CAPTION { 258 }
    | T_TEXTBOX T_NOECHO { 259 }
    | T_TEXT { 260 }
    | T_BUTTON { 261 }
    | T_PICTURE { 262 }
    | T_OPTIONBUTTON { 263 }
    | T_GROUPBOX { 264 }
    | T_STATICCOMBOBOX { 265 }
    | T_DROPCOMBOBOX { 266 }
    | T_COMBOBOX { 267 }
    | T_DROPLISTBOX { 268 }
    | T_LISTBOX { 269 }
    | T_CHECKBOX { 270 }
    | T_CANCELBUTTON { 271 }
    | T_OKBUTTON { 272 }
    ;
dialog_group_kind
    : T_BUTTONGROUP { 256 }
    | T_OPTIONGROUP { 257 }
    ;
dialog_item_text: expr { 78 } ;
dialog_coord: scalar_expr { 288 } ;
dialog_long_arg: scalar_expr { 289 } ;

/* References: a name with its arguments and members. A "(" after a name always opens its arguments. */

reference
    : with_reference { 188 }
    | ref_name opt_call_args member_chain { 189 }
    ;
with_reference: with_member member_chain { 185 } ;
with_member: '.' ref_name opt_call_args { 184 } ;
call_args
    : call_args_mark '(' ')' { 172 }
    | call_args_mark '(' arg_list ')' { 173 }
    ;
call_args_mark: %empty ;
opt_call_args
    : %empty
    | call_args
    ;
more_call_args
    : %empty
    | call_args more_call_args { 180 }
    ;
member_chain
    : %empty
    | member_access member_chain { 186 }
    ;
member_access
    : member_op ref_name { 125 }
    | member_op ref_name call_args more_call_args { 183 }
    ;
member_op
    : member_mark T_MEMBER_DOT { 181 }
    | '!' { 182 }
    ;
member_mark: %empty ;

/* Arguments */

opt_stmt_args
    : %empty { 133 }
    | arg_list
    ;
arg_list
    : first_arg
    | first_arg more_args { 135 }
    ;
first_arg
    : ',' { 136 }
    | ',' pass_mode arg { 168 }
    | pass_mode arg { 169 }
    ;
more_args
    : more_args next_arg { 166 }
    | next_arg { 167 }
    ;
next_arg
    : ',' { 137 }
    | ',' pass_mode arg { 165 }
    ;
arg
    : arg_name T_NAMED_ARG arg_expr { 161 }
    | '.' T_IDENT named_field_mark '=' named_field_value_mark arg_expr { 162 }
    | arg_expr { 164 }
    ;
arg_name
    : T_IDENT { 127 }
    | T_STRING { 128 }
    | T_DATE { 129 }
    | T_TIME { 130 }
    ;
named_field_mark: %empty ;
named_field_value_mark: %empty { 163 } ;
arg_expr: arg_value { 160 } ;
arg_value
    : value_expr
    | arg_operand
    ;
arg_operand
    : reference { 97 }
    | literal
    ;
ref_name: T_IDENT { 187 } ;

/* Expressions. The typed ones have an empty rule, which reports the missing expression. */

expr
    : value_expr
    | operand_expr
    ;
operand_expr
    : reference { 93 }
    | literal
    ;
value_expr
    : builtin_expr
    | logical_expr
    | arith_expr
    | '(' paren_expr ')' { 251 }
    ;
scalar_expr: expr { 91 } ;
paren_expr: expr { 92 } ;
pushed_expr: scalar_expr { 247 } ;
arith_expr
    : expr '+' expr { 99 }
    | expr '&' expr { 100 }
    | expr '-' expr { 101 }
    | expr '*' expr { 102 }
    | expr '/' expr { 103 }
    | expr '\\' expr { 104 }
    | expr T_MOD expr { 105 }
    | '-' expr { 106 }
    | '+' expr { 107 }
    | expr '^' expr { 238 }
    ;
logical_expr
    : expr T_AND expr { 108 }
    | expr T_OR expr { 109 }
    | expr T_XOR expr { 110 }
    | expr T_IMP expr { 111 }
    | expr T_EQV expr { 112 }
    | expr '=' expr { 113 }
    | expr T_NE expr { 114 }
    | expr '<' expr { 115 }
    | expr '>' expr { 116 }
    | expr T_GE expr { 117 }
    | expr T_LE expr { 118 }
    | T_NOT expr { 119 }
    | expr T_LIKE expr { 120 }
    | is_operand T_IS is_operand { 237 }
    ;
is_operand
    : literal
    | reference { 246 }
    ;
literal
    : T_NEW class_name new_class_mark opt_call_args { 239 }
    | T_NOTHING { 241 }
    | T_NULL { 242 }
    | T_NUMBER
    | T_STRING_LITERAL { 244 }
    ;
new_class_mark: %empty { 240 } ;
int_expr
    : %empty { 138 }
    | scalar_expr { 155 }
    ;
int_arg: int_expr { 156 } ;
long_expr
    : %empty { 139 }
    | scalar_expr { 153 }
    ;
long_arg: long_expr { 154 } ;
string_expr
    : %empty { 140 }
    | scalar_expr { 151 }
    ;
string_arg: string_expr { 152 } ;

/* Functions with a syntax of their own */

builtin_expr
    : T_DIALOG '(' T_IDENT ')' { 224 }
    | T_INPUTB input_fn_args { 225 }
    | T_INSTRB instr_args { 226 }
    | T_INSTR instr_args { 227 }
    | T_STRCOMP strcomp_args { 228 }
    | bound_function '(' array_ref opt_dimension_arg ')' { 229 }
    | T_LENB '(' expr ')' { 230 }
    | T_LEN '(' expr ')' { 231 }
    | keyword_function opt_builtin_args { 232 }
    | T_CVAR '(' scalar_expr ')' { 233 }
    | conversion_function '(' scalar_expr ')' { 234 }
    | T_ABS opt_builtin_args { 235 }
    | T_INPUT input_fn_args { 236 }
    ;
keyword_function
    : T_SEEK { 207 }
    | T_MIDB { 208 }
    | T_MID { 209 }
    | T_TIME { 210 }
    | T_DATE { 211 }
    | T_ERR { 212 }
    | T_ERROR { 213 }
    | T_STRING { 214 }
    ;
opt_builtin_args
    : %empty
    | call_args_mark '(' ')' { 178 }
    | call_args_mark '(' builtin_arg_list ')' { 179 }
    ;
builtin_arg_list
    : builtin_arg_list ',' builtin_arg { 176 }
    | builtin_arg { 177 }
    ;
builtin_arg
    : arg_name T_NAMED_ARG scalar_expr { 174 }
    | scalar_expr { 175 }
    ;
conversion_function
    : T_CSTR { 215 }
    | T_CVDATE { 216 }
    | T_CCUR { 217 }
    | T_CDBL { 218 }
    | T_CSNG { 219 }
    | T_CLNG { 220 }
    | T_CINT { 221 }
    ;
bound_function
    : T_UBOUND { 222 }
    | T_LBOUND { 223 }
    ;
array_ref: array_operand { 206 } ;
array_operand: reference { 190 } ;
opt_dimension_arg
    : %empty
    | ',' int_expr { 205 }
    ;
instr_args
    : '(' scalar_expr ',' instr_mark1 scalar_expr instr_mark2 opt_instr_arg instr_mark3 opt_compare_arg
        ')' { 196 }
    ;
instr_mark1: %empty { 199 } ;
instr_mark2: %empty { 198 } ;
instr_mark3: %empty { 197 } ;
opt_instr_arg
    : %empty { 122 }
    | ',' scalar_expr { 195 }
    ;
opt_compare_arg
    : %empty { 123 }
    | ',' scalar_expr { 194 }
    ;
strcomp_args: '(' scalar_expr ',' strcomp_mark1 scalar_expr strcomp_mark2 opt_compare_arg ')' { 200 } ;
strcomp_mark1: %empty { 202 } ;
strcomp_mark2: %empty { 201 } ;
input_fn_args: '(' scalar_expr ',' input_fn_mark opt_hash scalar_expr ')' { 203 } ;
input_fn_mark: %empty { 204 } ;
opt_hash
    : %empty
    | '#'
    ;

/* Constants of declarations */

int_constant: constant_atom { 147 } ;
signed_int_constant: signed_constant { 146 } ;
signed_constant
    : '-' signed_constant { 144 }
    | constant_atom
    ;
constant_atom
    : T_IDENT { 142 }
    | T_NUMBER
    ;
