// A program with macros: what a macro of the ledger sees is registered in openLedger, the rest runs it.

#include <cstdio>
#include <filesystem>
#include <string>

#include "orx_class.h"

namespace {

// The object behind the macros' `Savings`. The balance is private, so it changes through the
// deposits and Withdraw alone.
class Account : public OrxObject {
public:
    static constexpr const char* className = "Account";

    ORX_CURRENCY Balance() { return balance; }
    void Deposit(ORX_CURRENCY amount) { balance += amount; }
    // The second form of the macros' Deposit, told apart by its two arguments: 3 coins of 0.5 add
    // 1.5.
    void DepositCoins(int16_t count, ORX_CURRENCY value) { balance += count * value; }

    // The macro passes the amount alone; `context` isn't among the names registered for Withdraw
    // and comes from the engine.
    void Withdraw(ORX_CURRENCY amount, orxContext* context) {
        // Taking exactly the whole balance is allowed and leaves 0.
        if (amount > balance) {
            ORX_ERROR notCovered = 1001;
            OrxContext(context, ORX_CONTEXT_SETERROR, &notCovered);
            OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>("The account doesn't hold that much"));
            // Setting an error doesn't leave this function. Without the return, the amount would
            // be subtracted although the macro gets the error.
            return;
        }
        balance -= amount;
    }

private:
    ORX_CURRENCY balance = 0;
};

// The order matters: the class has to be known before its members are registered, and `Savings` is
// shared once both have succeeded. The first error ends it and is returned.
ORX_ERROR registerAccounts(orxInstance* instance) {
    if (ORX_ERROR error = OrxTypeError(OrxRegisterObjects<Account>(instance, ORX_CLASS_CREATABLE)))
        return error;
    // `Savings` alone means its balance, and `Deposit` has two forms.
    ORX_ERROR error = OrxRegisterMembers<Account>(
        instance, {OrxPropertyGet<&Account::Balance>("Balance").Default(),
                   OrxMethod<&Account::Deposit>("Deposit", {"amount"}),
                   OrxMethod<&Account::DepositCoins>("Deposit", {"count", "coin"}),
                   OrxMethod<&Account::Withdraw>("Withdraw", {"amount"})});
    return error ? error : OrxShareObject(instance, "Savings", new Account);
}

ORX_ERROR registerNames(orxInstance* instance) {
    constexpr int16_t everywhere = 1;
    const double interest = 0.05;
    if (ORX_ERROR error = OrxRegisterConst(instance, "Interest", ORX_DATATYPE_DOUBLE, everywhere, &interest))
        return error;

    // The members of the type Plan in order; the 2 in the next call is their number.
    const ORX_TYPE_MEMBER plan[] = {{"Years", ORX_DATATYPE_INTEGER, 0}, {"Rate", ORX_DATATYPE_DOUBLE, 0}};
    if (ORX_ERROR error = OrxTypeError(OrxRegisterType(instance, "Plan", 2, plan))) return error;

    constexpr uint32_t cFunction = 1;
    // The C function pow takes its two doubles by value, hence BYVAL for the parameters but not
    // for the result.
    constexpr ORX_DATATYPE number = ORX_DATATYPE_DOUBLE | ORX_DATATYPE_BYVAL;
    // With the result in front, two parameters need three entries, and the 2 passed below counts
    // the parameters alone.
    const ORX_DATATYPE types[] = {ORX_DATATYPE_DOUBLE, number, number};  // the result's first
    return OrxRegisterDLLProcEx2(instance, cFunction, "Power", 2, types, "libm.so.6", -1, "pow");
}

// Macros have texts of their own, the system has UTF-8.
std::string converted(const char* text, uint32_t (*convert)(const char*, char*, uint32_t)) {
    // The first call has no buffer and just tells the length. The second may write one character
    // more, the terminating zero, for which a std::string has room behind its last character.
    std::string result(convert(text, nullptr, 0), '\0');
    convert(text, result.data(), static_cast<uint32_t>(result.size() + 1));
    return result;
}

ORX_ERROR showLine(const ORX_DESCR* text, ORX_DESCR*) {
    // The copy gives the text the terminating zero that `converted` relies on, since a descriptor
    // carries a length instead.
    std::string line(text->data.Get(), text->length);
    std::puts(converted(line.c_str(), OrxTextToUtf8).c_str());
    return 0;
}

ORX_ERROR showCompileError(int16_t, ORX_ERROR, int32_t line, const char* file, const char* text) {
    std::fprintf(stderr, "%s(%d): %s\n", converted(file, OrxTextToUtf8).c_str(), line,
                 converted(text, OrxTextToUtf8).c_str());
    return 0;
}

// Registers all names before runMacro compiles anything, and stops at the first error, which main
// reports.
ORX_ERROR openLedger(orxInstance** instance) {
    if (ORX_ERROR error = OrxInitiate(instance, 0)) return error;
    OrxSetUserIOCallBack(*instance, showLine);
    ORX_ERROR error = registerAccounts(*instance);
    return error ? error : registerNames(*instance);
}

bool runMacro(orxInstance* instance, const std::filesystem::path& source) {
    std::string macro = converted(source.c_str(), OrxTextFromUtf8);
    // The module lands beside its source: sums/year.orx becomes sums/year.orb. The path is copied
    // because replace_extension changes the object it is called on.
    std::string module =
        converted(std::filesystem::path(source).replace_extension(".orb").c_str(), OrxTextFromUtf8);
    // showCompileError has already printed what was wrong, so false is enough here.
    if (OrxCompile(instance, macro.c_str(), module.c_str(), showCompileError, nullptr, nullptr, nullptr))
        return false;
    orxThread* thread = nullptr;
    ORX_ERROR error = OrxCreateThread(instance, &thread);
    if (!error) error = OrxRun(thread, module.c_str(), "");
    // An error that the macro didn't handle has a line and a text, kept with the thread. Other
    // errors have no line, and their text is asked of the instance.
    if (error == ORX_NOT_HANDLED) {
        ORX_ERROR_INFO info{};
        OrxGetErrorInfo(thread, &info, sizeof info);
        std::fprintf(stderr, "%s(%d): %s\n", source.c_str(), info.line,
                     converted(info.text.Get(), OrxTextToUtf8).c_str());
    } else if (error) {  // the macro didn't begin, or was stopped
        char text[256];
        OrxGetInstanceError(instance, &error, text, sizeof text);
        std::fprintf(stderr, "%s: %s\n", source.c_str(), text);
    }
    // Comes after OrxGetErrorInfo, which still needs the thread.
    OrxKillThread(thread);
    return !error;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("usage: ledger MACRO\n", stderr);
        return 2;
    }
    orxInstance* instance = nullptr;
    if (ORX_ERROR error = openLedger(&instance)) {
        char text[256];
        // Takes no instance, as there may be none when the start failed.
        OrxGetPlainErrorText(error, text, sizeof text);
        std::fprintf(stderr, "ledger: the macro engine did not start: %s\n", text);
        return 1;
    }
    bool done = runMacro(instance, arguments[1]);
    // OrxTerminate stands first so that it runs even when the macro failed; the other way round,
    // || would skip it.
    return OrxTerminate(instance) || !done ? 1 : 0;
}
