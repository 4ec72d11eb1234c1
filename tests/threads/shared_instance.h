/*
 * Sets up one instance that several threads work with, and a small class whose objects macros can
 * create. SetUp initiates the instance, registers Counter and shares one as Common. A test then
 * compiles macros in the temporary folder and runs them, often through RunWorkers, and TearDown
 * terminates the instance.
 */
#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "core/orx_class.h"
#include "temporary_folder.h"

// Several threads of the operating system that use one instance. The thread sanitizer watches this program
// too.

class Counter : public OrxObject {
public:
    static constexpr const char* className = "Counter";
    // Counts the objects of the whole process. Once the macros' own objects are gone, 1 is left
    // for Common.
    static inline std::atomic<int> living{0};
    Counter() { living++; }
    ~Counter() override {
        isAlive = false;
        living--;
    }
    // The increment is atomic, so two threads that call at the same time get different numbers.
    int32_t Next() { return ++count; }
    int32_t Alive() { return isAlive; }
    Counter* Itself() {
        // Whoever gets the pointer gets a reference of his own with it.
        AddReference();
        return this;
    }

private:
    std::atomic<int32_t> count{0};
    std::atomic<bool> isAlive{true};
};

class SharedInstance : public testing::Test {
protected:
    static constexpr int workerCount = 4;
    static constexpr std::chrono::seconds duration{3};

    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        OrxSetUserIOCallBackEx(
            instance, [](const ORX_DESCR*, ORX_DESCR*, orxContext*) { return ORX_ERROR{0}; }, 1);
        OrxRegisterObjects<Counter>(instance, ORX_CLASS_CREATABLE);
        ASSERT_EQ(OrxRegisterMembers<Counter>(
                      instance, {OrxMethod<&Counter::Next>("Next"), OrxPropertyGet<&Counter::Alive>("Alive"),
                                 OrxPropertyGet<&Counter::Itself>("Itself")}),
                  0);
        ASSERT_EQ(OrxShareObject(instance, "Common", new Counter), 0);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // For macros that print what is wrong.
    void FailWhenItPrints() {
        OrxSetUserIOCallBackEx(
            instance,
            [](const ORX_DESCR* text, ORX_DESCR*, orxContext*) {
                ADD_FAILURE() << text->data.Get();
                return ORX_ERROR{0};
            },
            1);
    }

    int16_t Compile(const std::string& name, const char* text) {
        // The relative names work because the folder is the current one. 0 means that name.orb has
        // been written.
        folder.Write(name + ".orx", text);
        return Compile(name);
    }
    int16_t Compile(const std::string& name) {
        return OrxCompile(instance, (name + ".orx").c_str(), (name + ".orb").c_str(), nullptr, nullptr,
                          nullptr, nullptr);
    }

    // Each worker has a thread of its own and does its work again and again until the time is over.
    template <typename Work>
    void RunWorkers(Work&& work) {
        // Declared before the workers, which use it by reference: the jthreads are joined first
        // when this returns.
        auto end = std::chrono::steady_clock::now() + duration;
        std::vector<std::jthread> workers;
        for (int number = 0; number < workerCount; number++) {
            // The number is copied because the loop changes it, but work is shared, so it must
            // bear being called by all workers at once. They stop early after a failure.
            workers.emplace_back([&, number] {
                orxThread* thread = nullptr;
                EXPECT_EQ(OrxCreateThread(instance, &thread), 0);
                while (std::chrono::steady_clock::now() < end && !HasFailure()) work(thread, number);
                EXPECT_EQ(OrxKillThread(thread), 0);
            });
        }
    }

    // Made before SetUp runs and removed after TearDown, so it outlasts the instance.
    TemporaryFolder folder;
    orxInstance* instance = nullptr;
};
