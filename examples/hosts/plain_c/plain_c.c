/* Runs the macro that is named on the command line, in plain C. The macro finds an object Savings, with
   Deposit and Balance. */
#include <orx_c.h>
#include <stdio.h>

static ORX_ERROR showLine(const ORX_DESCR* text, ORX_DESCR* reply) {
    (void)reply; /* for Input */
    /* Printed by its length, as a descriptor's text needn't end with a zero. */
    printf("%.*s\n", text->length, (const char*)OrxAddress(text->data));
    return 0;
}

/* Serves the compiler as its callback and main for errors at run time; kind 20 is labelled a
   warning, other kinds an error. */
static ORX_ERROR showError(int16_t kind, ORX_ERROR code, int32_t line, const char* file, const char* text) {
    fprintf(stderr, "%s(%d) %s %d: %s\n", file, (int)line, kind == 20 ? "warning" : "error", code, text);
    return 0;
}

/* `object` stands first, so the address of an Account is also that of its OrxObject. */
typedef struct {
    OrxObject object;
    double balance;
} Account;

/* Goes into object.end and frees what shareAccount got from OrxAllocMem, so the two must stay a
   pair. */
static void endAccount(void* account) {
    OrxFreeMem(account);
}
/* The object is taken from the call first and the macro's argument after it; the order of these
   calls matters. */
static void deposit(ORX_CALL* call) {
    Account* account = (Account*)OrxTakeAddress(call);
    account->balance += OrxTakeDouble(call);
}
static void balance(ORX_CALL* call) {
    call->result.asDouble = ((Account*)OrxTakeAddress(call))->balance;
}

/* Registers the class, then its two members for the type that this gave, and shares one Account as
   Savings. */
static ORX_ERROR shareAccount(orxInstance* instance) {
    const ORX_PARAM amount = {"amount", ORX_DATATYPE_DOUBLE | ORX_DATATYPE_BYVAL};
    const ORX_METHOD members[] = {
        OrxMember("Deposit", ORXINVOKE_FUNC, deposit, ORX_DATATYPE_VOID, 1, &amount),
        OrxMember("Balance", ORXINVOKE_PROPERTYGET, balance, ORX_DATATYPE_DOUBLE, 0, NULL),
    };
    int16_t failingRow;
    ORX_DATATYPE type = OrxRegisterObjects(instance, "Account");
    ORX_ERROR error = OrxRegisterMethod(instance, type, 2, members, &failingRow);
    Account* account = (Account*)OrxAllocMem(OrxGetInstanceHeap(instance), sizeof *account);
    /* An error of the registration goes first; 7 is returned when there was no memory for the
       account. */
    if (error || !account) return error ? error : 7;
    /* The count and the end function are filled in before the engine gets to see the object. */
    account->object.references = 1;
    account->object.end = endAccount;
    return OrxShareObject(instance, "Savings", type, account);
}

int main(int count, char** arguments) {
    orxInstance* instance;
    orxThread* thread;
    ORX_ERROR error;
    if (count != 2 || OrxInitiate(&instance, 0)) return 2;
    OrxSetUserIOCallBack(instance, showLine);
    error = shareAccount(instance);
    /* Savings is shared by now, so the macro is compiled with that name known. Each step is
       skipped once `error` is set. */
    if (!error) error = OrxCompile(instance, arguments[1], "macro.orb", showError, NULL, NULL, NULL);
    if (!error) error = OrxCreateThread(instance, &thread);
    if (!error) {
        error = OrxRun(thread, "macro.orb", "");
        if (error == ORX_NOT_HANDLED) {
            ORX_ERROR_INFO info;
            OrxGetErrorInfo(thread, &info, sizeof info);
            /* Any kind but 20 makes showError print "error", as 30 does here. */
            showError(30, info.error, info.line, arguments[1], (const char*)OrxAddress(info.text));
        } else if (error) {
            fprintf(stderr, "%s: error %d\n", arguments[1], error);
        }
    }
    OrxTerminate(instance);
    return error != 0;
}
