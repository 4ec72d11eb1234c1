#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>
#include <type_traits>

#include "core/codes/builtins.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/heap.h"
#include "core/memory/layout.h"
#include "core/memory/script_memory.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "runtime/numbers/str_text.h"
#include "value.h"

// Calls built-in routines as compiled code does, from a thread of an instance of their own.
class BuiltinCaller : public testing::Test {
protected:
    BuiltinCaller() {
        EXPECT_EQ(OrxInitiateEx(&instance, 0, 0), 0);
        EXPECT_EQ(OrxCreateThread(instance, &thread), 0);
    }
    ~BuiltinCaller() override {
        EXPECT_EQ(OrxKillThread(thread), 0);
        EXPECT_EQ(OrxTerminate(instance), 0);
        ScriptMemory::Get().Release(memory, ScriptMemory::pageSize);
    }

    // Arguments are numbers of exactly the parameters' types, texts for Strings and Values for Variants.
    template <typename Result, typename... Arguments>
    Result Call(BuiltinId id, const Arguments&... arguments) {
        top = memory;
        data = memory + ScriptMemory::pageSize / 2;
        constexpr bool returnsNumber = std::is_arithmetic_v<Result>;
        const void* result = top;
        if constexpr (returnsNumber) {
            Push(Result{});
        } else if constexpr (!std::is_void_v<Result>) {
            result = Keep(Result{});
            Push(orxCellOf(result));
        }
        PushLastFirst(arguments...);
        Push(uint32_t{});  // the context's cell
        builtinEntries[uint16_t(id)].call(*thread, top);
        if constexpr (!std::is_void_v<Result>) return readAt<Result>(result);
    }

    // Of a routine that returns a String.
    template <typename... Arguments>
    std::string TextOf(BuiltinId id, const Arguments&... arguments) {
        auto text = Call<ORX_DESCR>(id, arguments...);
        std::string copy(textOf(text));
        orxHeap::Free(text.data);
        return copy;
    }

    // Type and value of what a routine returns as a Variant, or the number of the error that it raises:
    // "Long 7", "error 13".
    template <typename... Arguments>
    std::string Outcome(BuiltinId id, const Arguments&... arguments) {
        try {
            return describe(Call<ORX_VARIANT>(id, arguments...), ValueTextRules::Of(*instance));
        } catch (const orxError& error) {
            return "error " + std::to_string(error.code);
        }
    }

    // What a routine stores in a variable of the macro.
    template <typename T>
    T Stored(BuiltinId id) {
        void* variable = thread->Heap().Alloc(sizeof(T));
        Call<void>(id, orxCellOf(variable));
        T value = readAt<T>(variable);
        orxHeap::Free(variable);
        return value;
    }
    std::string StoredText(BuiltinId id) {
        auto string = Stored<ORX_DESCR>(id);
        std::string text(textOf(string));
        OrxFreeDescr(&string);
        return text;
    }

    // 0 when the call raises none.
    static int ErrorOf(const std::function<void()>& call) {
        try {
            call();
        } catch (const orxError& error) {
            return error.code;
        }
        return 0;
    }

    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;

private:
    void PushLastFirst() {}
    template <typename First, typename... Others>
    void PushLastFirst(const First& first, const Others&... others) {
        PushLastFirst(others...);
        PushArgument(first);
    }

    template <typename Number>
    requires std::is_arithmetic_v<Number>
    void PushArgument(Number number) { Push(number); }
    void PushArgument(const ORX_VARIANT& variant) { Push(orxCellOf(Keep(variant))); }
    void PushArgument(const ORX_DESCR& array) { Push(orxCellOf(Keep(array))); }
    void PushArgument(const char* text) {
        auto length = static_cast<uint16_t>(std::strlen(text));
        char* characters = reinterpret_cast<char*>(data);
        std::strcpy(characters, text);
        data += length + 1;
        Push(orxCellOf(Keep(ORX_DESCR{0, length, length ? characters : nullptr})));
    }

    template <typename T>
    void Push(T value) {
        writeAt<T>(top, value);
        top += roundToCells(sizeof value);
    }

    // Puts it where the stack can point to.
    template <typename T>
    void* Keep(const T& value) {
        uint8_t* place = data;
        writeAt<T>(place, value);
        data += sizeof value;
        return place;
    }

    uint8_t* memory = static_cast<uint8_t*>(ScriptMemory::Get().Take(ScriptMemory::pageSize));
    uint8_t* top = nullptr;
    uint8_t* data = nullptr;
};
