/*
 * Calls C++ methods and C functions from P-code through INVOKE and checks arguments, results,
 * errors and reference counts. The fixture registers Tool and writes a call reference and a
 * 32-byte call item for each of six members; INVOKE names an item by its offset, so the order of
 * adding fixes the numbers in the code. Arguments are pushed last to first, above the room for a
 * result, and a method's object goes on top. A Tool writes "gone " to the shared `journal` when it
 * is destroyed, which shows when the interpreter lets go of it.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include "core/orx_class.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "interp/machine.h"

// Calls of host objects, built-in routines and library functions.

namespace {

std::string journal;

class Tool : public OrxObject {
public:
    static constexpr const char* className = "Tool";

    ~Tool() override { journal += "gone "; }

    int32_t Sum(int32_t left, int16_t right) { return left + right; }
    Tool* Make() { return new Tool; }
    void Fail(orxContext* context) {
        int16_t code = 1000;
        OrxContext(context, ORX_CONTEXT_SETERROR, &code);
        OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>("out of order"));
    }
    // The first call suspends the thread, and its 1 is thrown away. The interpreter repeats the
    // call on resuming, and the state, no longer 0, then leads to 42.
    int32_t Wait(orxContext* context) {
        uint16_t state;
        OrxGetSuspend(context, &state);
        journal += state ? "again " : "first ";
        orxThread* thread;
        OrxContext(context, ORX_CONTEXT_THREAD, &thread);
        if (!state) OrxThreadSuspend(thread);
        return state ? 42 : 1;
    }
    // The result goes through the pointer, and the return value is a status: the low word of
    // 0x800a0006 is 6, the error that the run then reports.
    int32_t Half(int32_t number, double* half) {
        *half = number / 2.0;
        return number < 0 ? int32_t(0x800a0006) : 0;
    }
    // Reads the arguments as binary digits with `a` the highest, so the sum tells which argument
    // arrived where.
    int32_t Count(ORX_VARIANT a, ORX_VARIANT b, ORX_VARIANT c, ORX_VARIANT d, ORX_VARIANT e, ORX_VARIANT f,
                  ORX_VARIANT g, ORX_VARIANT h, ORX_VARIANT i, ORX_VARIANT j, ORX_VARIANT k, ORX_VARIANT l,
                  ORX_VARIANT m, ORX_VARIANT n, ORX_VARIANT o, ORX_VARIANT p) {
        int32_t sum = 0;
        for (const ORX_VARIANT& value : {a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p})
            sum = 2 * sum + value.asInteger;
        return sum;
    }
};

class Calls : public testing::Test {
protected:
    Calls() {
        journal.clear();
        EXPECT_EQ(OrxRegisterObjects<Tool>(machine.instance, ORX_CLASS_CREATABLE) & 0xffff,
                  ORX_DATATYPE_CLASS);
        // The flag turns the last parameter, the pointer, into the method's result as P-code sees
        // it.
        OrxRow half = OrxMethod<&Tool::Half>("Half");
        half.parameters.back().type |= ORX_DATATYPE_RETVAL;
        EXPECT_EQ(OrxRegisterMembers<Tool>(machine.instance,
                                           {OrxMethod<&Tool::Sum>("Sum"), OrxMethod<&Tool::Make>("Make"),
                                            OrxMethod<&Tool::Fail>("Fail"), OrxMethod<&Tool::Wait>("Wait"),
                                            OrxMethod<&Tool::Count>("Count"), half}),
                  0);
        // The handle is the high word of the class type. Entry 1 of the map leads to it, which is
        // why the code says NEW 1 and the references name class 1.
        uint16_t handle = uint16_t(OrxGetClass(machine.instance, "Tool") >> 16);
        machine.module.typeHandleMap = {0, handle};
        // Room for eight items: the members take offsets 0, 32, 64, 96, 128 and 160 in the order
        // below, and two library functions can follow at 192 and 224.
        machine.module.sizeVectors.Create(machine.instance->Heap(), 256);
        for (const char* name : {"Sum", "Make", "Fail", "Wait", "Count", "Half"}) AddMember(name);
    }

    // A reference with its call item, 32 bytes apart in the pool, as a compile writes them.
    void AddMember(const char* name) {
        HostClass* type = classFromType(*machine.instance, OrxGetClass(machine.instance, "Tool"));
        const ProcDescriptor& form = *type->FindRegisteredMember(name)->overloads;
        NativeRef reference;
        reference.index = uint16_t(form.memberId);
        reference.flags = uint32_t(ReferenceKind::VirtualMember) | NativeRef::hasInterface;
        reference.interface = makeType(TypeCode::Class, 1);
        reference.type = uint16_t(form.resultType);
        // An object result is named by the module's own class number, not by the type in the
        // descriptor.
        if (typeCodeOf(form.resultType) == TypeCode::Class) {
            reference.flags |= NativeRef::objectResult;
            reference.type = 1;
        }
        uint16_t number = uint16_t(machine.module.callReferences.size());
        machine.module.callReferences.push_back(reference);
        // The item holds the reference number in bytes 0 and 1, the summed widths in byte 2 and
        // the slot codes from byte 3 on. The sum is cut to a byte, so 256 would become 0. Sixteen
        // codes end at byte 18, well within the 32.
        uint8_t* item = machine.module.sizeVectors.At(number * 32, 32);
        writeAt<uint16_t>(item, number);
        for (size_t i = 0; i < form.parameters.size(); i++) {
            TypeCode code = typeCodeOf(form.parameters[i]);
            bool isResult = form.parameters[i] & ORX_DATATYPE_RETVAL;
            SlotCode slot = isResult                    ? SlotCode::ResultPlaceholder
                            : code == TypeCode::Variant ? SlotCode::VariantByValue
                            : code == TypeCode::Integer ? SlotCode::Word
                                                        : SlotCode::Cell;
            item[3 + i] = uint8_t(slot);
            item[2] = uint8_t(item[2] + slotWidth(slot));
        }
    }

    Machine machine;
};

}  // namespace

TEST_F(Calls, PassArgumentsAndCountReferences) {
    machine.locals = {Machine::Local(makeType(TypeCode::Class, 1), 0)};
    uint16_t function = machine.Add(R"(
        ENTER 0 16 0 4
        STATEMENT 1
        NEW 1
        PUSHA_LOC 0
        STORE_OBJ 1
        STATEMENT 2
        PUSHZ4
        PUSHI2 -5
        PUSHI4 100000
        PUSH4_NONULL_LOC 0
        INVOKE 0 0          ; Sum
        STORE_LOC4 -52
        STATEMENT 3
        PUSHA_TEMP_O 8
        CLEARA
        PUSH4_NONULL_LOC 0
        INVOKE 32 0         ; Make, whose result nobody keeps
        POP4
        STATEMENT 4
        PUSHZ4
        PUSHA_LOC 0
        STORE_OBJ 1
        STATEMENT 5
        PUSHZ4
        PUSHI_1
        PUSHZ4
        PUSH4_NEW_LOC 0
        INVOKE 0 0
        STATEMENT 6
        LEAVE 0
    )",
                                    {}, ORX_DATATYPE_LONG);
    int32_t result = 0;
    EXPECT_EQ(machine.Run(function, &result), -1003);
    EXPECT_EQ(machine.Error().error, 91);
    EXPECT_EQ(machine.Error().line, 105);
    EXPECT_EQ(journal, "gone gone ");
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
}

// The object is already in the result at -52 when error 6 strikes. It has to go exactly once,
// whether the caller goes on after the error, as ON_ERROR 32766 makes it, or the run ends with
// -1003.
TEST_F(Calls, DropTheObjectOfAFunctionThatFails) {
    uint16_t make = machine.Add(R"(
        ENTER 0 8 0 4
        STATEMENT 1
        NEW 1
        PUSH_ADDR -52
        STORE_OBJ 1
        STATEMENT 2
        PUSHI_6
        ERROR
        LEAVE 0
    )",
                                {}, makeType(TypeCode::Class, 1));
    std::string call = "PUSHA_TEMP_O 0\n CLEARA\n CALL " + std::to_string(make) + "\n DECME 1\n POP4\n";
    uint16_t trapped =
        machine.Add("ENTER 0 16 0 4\n ON_ERROR 32766\n STATEMENT 1\n" + call + "STATEMENT 2\n LEAVE 0");
    EXPECT_EQ(machine.Run(trapped), 0);
    EXPECT_EQ(std::exchange(journal, ""), "gone ");

    uint16_t untrapped = machine.Add("ENTER 0 16 0 4\n STATEMENT 1\n" + call + "LEAVE 0");
    EXPECT_EQ(machine.Run(untrapped), -1003);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    EXPECT_EQ(journal, "gone ");
}

// PUSH_CONTEXT is the method's argument, through which Fail leaves the number and the text. The
// Tool made by NEW has to go although the call failed.
TEST_F(Calls, CarryErrorsAndTheirText) {
    uint16_t sub = machine.Add(R"(
        ENTER 0 8 0 4
        STATEMENT 1
        PUSH_CONTEXT
        NEW 1
        INVOKE 64 0  ; Fail
        STATEMENT 2
        LEAVE 0
    )");
    EXPECT_EQ(machine.Run(sub), -1003);
    EXPECT_EQ(machine.Error().error, 1000);
    EXPECT_STREQ(machine.Error().text, "out of order");
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    EXPECT_EQ(journal, "gone ");
}

// In the journal "gone" follows "again", so the Tool made by NEW outlives the suspension and
// serves the repeated call. The second INVOKE suspends afresh, which is why two resumes are
// needed.
TEST_F(Calls, RepeatACallThatSuspendedTheThread) {
    uint16_t function = machine.Add(R"(
        ENTER 0 8 0 4
        STATEMENT 1
        PUSHZ4
        PUSH_CONTEXT
        NEW 1
        INVOKE 96 0  ; Wait
        STORE_LOC4 -52
        STATEMENT 2
        PUSHZ4
        PUSH_CONTEXT
        NEW 1
        INVOKE 96 0
        POP4
        STATEMENT 3
        LEAVE 0
    )",
                                    {}, ORX_DATATYPE_LONG);
    int32_t result = 0;
    EXPECT_EQ(machine.Run(function, &result), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(result, 42);
    EXPECT_EQ(journal, "first again gone first again gone ");
}

TEST_F(Calls, PassMoreArgumentsThanTheItemCanCount) {
    std::string code = "ENTER 0 8 0 4\n STATEMENT 1\n PUSHZ4\n";
    // Fifteen ones go first and the 0 last, so `a` is 0 and the other fifteen digits are 1:
    // 0x7fff.
    for (int i = 0; i < 15; i++) code += "PUSHI_1\n CVT_I_V\n DEREF_BYVAL_V\n";
    code +=
        "PUSHI_0\n CVT_I_V\n DEREF_BYVAL_V\n NEW 1\n INVOKE 128 0\n STORE_LOC4 -52\n STATEMENT 2\n LEAVE 0";
    int32_t result = 0;
    EXPECT_EQ(machine.Run(machine.Add(code, {}, ORX_DATATYPE_LONG), &result), 0);
    EXPECT_EQ(result, 0x7fff);  // the first argument is the last one pushed
}

TEST_F(Calls, TakeResultsThatAnArgumentReceives) {
    // PUSHZ8 is the room for the Double and PUSHZ4 the place of the pointer argument. The
    // eight-byte result lies at -56, where the four-byte ones above are at -52.
    auto half = [&](int number, double& result) {
        std::string code = "ENTER 0 8 0 4\n STATEMENT 1\n PUSHZ8\n PUSHZ4\n PUSHI4 " +
                           std::to_string(number) +
                           "\n NEW 1\n INVOKE 160 0\n PUSHA_LOC -56\n STORE8\n STATEMENT 2\n LEAVE 0";
        return machine.Run(machine.Add(code, {}, ORX_DATATYPE_DOUBLE), &result);
    };
    double result = 0;
    EXPECT_EQ(half(7, result), 0);
    EXPECT_EQ(result, 3.5);
    EXPECT_EQ(half(-7, result), -1003);
    EXPECT_EQ(machine.Error().error, 6);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
}

TEST_F(Calls, ReachFunctionsOfTheCLibrary) {
    // Writes a reference and an item as AddMember does, but the index counts library functions and
    // no object is pushed. Returns the item's offset as text for INVOKE.
    auto add = [&](const char* name, ORX_DATATYPE result, std::initializer_list<SlotCode> slots) {
        LibraryFunction function;
        function.entry = reinterpret_cast<ORX_ENTRY>(dlsym(RTLD_DEFAULT, name));
        NativeRef reference;
        reference.index = uint16_t(machine.module.libraryFunctions.size());
        reference.type = uint16_t(result);
        machine.module.libraryFunctions.push_back(function);
        uint16_t number = uint16_t(machine.module.callReferences.size());
        machine.module.callReferences.push_back(reference);
        uint8_t* item = machine.module.sizeVectors.At(number * 32u, 32);
        writeAt<uint16_t>(item, number);
        for (size_t i = 0; i < slots.size(); i++) {
            item[3 + i] = uint8_t(slots.begin()[i]);
            item[2] = uint8_t(item[2] + slotWidth(slots.begin()[i]));
        }
        return std::to_string(number * 32);
    };
    std::string abs = add("abs", ORX_DATATYPE_LONG, {SlotCode::Word});
    std::string ldexp = add("ldexp", ORX_DATATYPE_DOUBLE, {SlotCode::Double, SlotCode::Word});
    int32_t whole = 0;
    EXPECT_EQ(machine.Run(machine.Add("ENTER 0 8 0 4\n STATEMENT 1\n PUSHZ4\n PUSHI2 -7\n INVOKE " + abs +
                                          " 0\n STORE_LOC4 -52\n STATEMENT 2\n LEAVE 0",
                                      {}, ORX_DATATYPE_LONG),
                          &whole),
              0);
    // The slot is two bytes wide while abs takes an int, so the 7 also shows that the sign of -7
    // was kept.
    EXPECT_EQ(whole, 7);
    double real = 0;
    EXPECT_EQ(
        machine.Run(machine.Add("ENTER 0 8 0 4\n STATEMENT 1\n PUSHZ8\n PUSHI2 10\n PUSHI8 1.5\n INVOKE " +
                                    ldexp + " 0\n PUSHA_LOC -56\n STORE8\n STATEMENT 2\n LEAVE 0",
                                {}, ORX_DATATYPE_DOUBLE),
                    &real),
        0);
    // The 10 was pushed before the 1.5, as the last argument goes first: 1.5 * 1024 = 1536.
    EXPECT_EQ(real, 1536);
}
