#include "compiler/parser.h"
#include "core/errors/error.h"
#include "core/instance/current_guard.h"
#include "core/symbols/builtin_symbols.h"
#include "core/symbols/lookup.h"
#include "core/symbols/names_pause.h"
#include "core/symbols/registration.h"
#include "core/threads/rounding_guard.h"

// One compile at a time runs in the process, from the first line to the written module.

namespace {

struct Request {
    orxInstance& instance;
    const char* source;
    const char* module;  // null: nothing is written
    CompileCallbacks callbacks;
    const char* options;
    ORX_DATATYPE type = ORX_DATATYPE_VOID;  // of a class module
};

// What the host registers now goes with the compile.
void askBeforeCompile(Parser& parser) {
    const auto& callback = parser.callbacks.beforeCompile;
    if (!callback) return;
    NamesPause pause(parser.instance);
    parser.instance.names->moment = RegistrationMoment::BeforeCompile;
    if (callback.TakesContext())
        callback.WithContext()(&parser.context);
    else
        callback.Plain()();
    parser.instance.names->moment = RegistrationMoment::Ordinary;
    parser.context.RaiseStoredError();
}

int16_t compileModule(Parser& parser, const Request& request) {
    finishUnregistrations(request.instance);
    ORX_DATATYPE classType = request.type == ORX_DATATYPE_VOID ? 0 : request.type;
    if (classType) {
        parser.moduleClass = classFromType(request.instance, classType);
        if (!parser.moduleClass) return Message::CompiledTypeIsNoClass;
    }
    parser.callbacks = request.callbacks;
    request.instance.included = {};
    if (int16_t error = parser.source.OpenMainSource(request.source)) return error;

    parser.module.Init(request.module, typeHandleOf(classType));
    parser.errors.ClearFailed();
    parser.options.Parse(request.options ? request.options : "");
    request.instance.compiling = true;
    askBeforeCompile(parser);
    parser.image.RegisterHostItems(classType);
    if (classType) declareMe(classType, request.instance);
    bool isComplete = parser.Parse();
    if (!isComplete && parser.errors.count == 0) parser.errors.RaiseError(Message::UnexpectedEndOfFile);
    return int16_t(parser.errors.count);
}

// An error that was thrown, and not raised, has yet to reach the host.
int16_t resultOfError(Parser& parser, const orxError& error) {
    if (!parser.errors.HasStopped()) {
        try {
            if (error.text.empty())
                parser.errors.RaiseError(error.code);
            else
                parser.errors.RaiseArgs(error.code, error.text.c_str());
        } catch (...) {
            return caughtError().code;
        }
    }
    return error.code;
}

int16_t runCompile(Parser& parser, const Request& request) {
    try {
        return compileModule(parser, request);
    } catch (...) {
        return resultOfError(parser, caughtError());
    }
}

int16_t compile(const Request& request) {
    return resultOf([&]() -> int16_t {
        Parser parser(request.instance);
        parser.isRealCompile = true;
        LockGuard lock(compileLock);
        if (request.instance.compiling) {
            request.instance.SetLastError(Message::InternalError,
                                          "A compile of this instance is running already");
            return Message::InternalError;
        }
        LockGuard names(request.instance.namesLock);
        RoundingGuard rounding;
        CurrentGuard current(request.instance, nullptr);
        int16_t result = runCompile(parser, request);
        request.instance.names->moment = RegistrationMoment::Ordinary;
        request.instance.compiling = false;
        request.instance.names->EndCompile();
        return result;
    });
}

}  // namespace

ORX_ERROR OrxGetIncludedStatement(orxInstance* instance, uint32_t number, ORX_INCLUDED_STATEMENT* statement) {
    const std::vector<ORX_INCLUDED_STATEMENT>& known = instance->included.statements;
    if (number >= known.size()) return Message::EnumerationCompleted;
    *statement = known[number];
    return 0;
}

int16_t OrxCompileClass(orxInstance* instance, const char* source, const char* module,
                        ORX_COMPILE_CALLBACK errors, ORX_UNKNOWNFUNCTION_CALLBACK unknown,
                        const char* options, ORX_PRECOMPILE_CALLBACK before, ORX_DATATYPE type) {
    Request request{*instance, source, module, {}, options, type};
    request.callbacks.error.Set(errors);
    request.callbacks.unknownFunction.Set(unknown);
    request.callbacks.beforeCompile.Set(before);
    return compile(request);
}

int16_t OrxCompile(orxInstance* instance, const char* source, const char* module, ORX_COMPILE_CALLBACK errors,
                   ORX_UNKNOWNFUNCTION_CALLBACK unknown, const char* options,
                   ORX_PRECOMPILE_CALLBACK before) {
    return OrxCompileClass(instance, source, module, errors, unknown, options, before, ORX_DATATYPE_VOID);
}

int16_t OrxCompileClassEx(orxInstance* instance, const char* source, const char* module,
                          ORX_COMPILE_CALLBACK_EX errors, ORX_UNKNOWNFUNCTION_CALLBACK_EX unknown,
                          const char* options, ORX_PRECOMPILE_CALLBACK_EX before, ORX_DATATYPE type,
                          uint16_t flags) {
    auto form = static_cast<int16_t>(flags);
    Request request{*instance, source, module, {}, options, type};
    request.callbacks.error.Set(errors, form);
    request.callbacks.unknownFunction.Set(unknown, form);
    request.callbacks.beforeCompile.Set(before, form);
    return compile(request);
}

int16_t OrxCompileEx(orxInstance* instance, const char* source, const char* module,
                     ORX_COMPILE_CALLBACK_EX errors, ORX_UNKNOWNFUNCTION_CALLBACK_EX unknown,
                     const char* options, ORX_PRECOMPILE_CALLBACK_EX before, uint16_t flags) {
    return OrxCompileClassEx(instance, source, module, errors, unknown, options, before, ORX_DATATYPE_VOID,
                             flags);
}
