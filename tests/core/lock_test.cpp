#include "core/threads/lock.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "core/threads/thread_block.h"

namespace {

bool isFree(ReentrantLock& lock) {
    bool free = false;
    std::thread([&] {
        std::thread([&] {
            LockGuard guard(lock);
            free = true;
        }).join();
    }).join();
    return free;
}

}  // namespace

TEST(Lock, OwnerMayEnterAgainAndOthersWaitForTheLastLeave) {
    ReentrantLock lock;
    for (int i = 0; i < 3; i++) lock.Enter();
    std::atomic<bool> entered = false;
    std::thread other([&] {
        LockGuard guard(lock);
        entered = true;
    });
    for (int i = 0; i < 3; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        EXPECT_FALSE(entered);
        EXPECT_TRUE(lock.IsMine());
        lock.Leave();
    }
    other.join();
    EXPECT_TRUE(entered);
    EXPECT_FALSE(lock.IsMine());
}

TEST(LockSet, SavesAndRestoresWhatIsHeld) {
    ReentrantLock locks[3];
    LockSet set;
    for (int i : {2, 0, 2}) set.Add(&locks[i]);
    set.AcquireAll();
    EXPECT_TRUE(locks[0].IsMine() && locks[2].IsMine());

    set.Save();
    EXPECT_FALSE(locks[0].IsMine() || locks[2].IsMine());
    set.Add(&locks[1]);
    set.AcquireAll();
    EXPECT_TRUE(locks[0].IsMine() && locks[1].IsMine());
    set.Restore();
    EXPECT_TRUE(locks[0].IsMine() && locks[2].IsMine());
    EXPECT_FALSE(locks[1].IsMine());

    set.ReleaseAll();
    set.Save();
    set.Restore();
    for (ReentrantLock& lock : locks) EXPECT_TRUE(isFree(lock));
}

// Each thread holds some locks as its set and takes two more for a statement, in every order. Entering them
// otherwise than by address would stop the test within a few rounds.
TEST(LockSet, ThreadsThatNeedTheSameLocksNeverWaitForEachOther) {
    ReentrantLock locks[4];
    int counters[4] = {};
    std::vector<std::thread> threads;
    for (int number = 0; number < 4; number++) {
        threads.emplace_back([&, number] {
            ThreadBlock& block = ThreadBlock::Current();
            for (int round = 0; round < 2000; round++) {
                int a = (number + round) % 4, b = (number * 3 + round / 4) % 4, c = (round / 16) % 4;
                block.lockSet.Save();
                block.lockSet.Add(&locks[c]);
                if (round % 3) block.lockSet.AcquireAll();
                block.TakeStatementLocks(&locks[a], round % 5 ? &locks[b] : nullptr);
                counters[a]++;
                block.ReleaseStatementLocks();
                block.lockSet.ReleaseAll();
                block.lockSet.Restore();
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(counters[0] + counters[1] + counters[2] + counters[3], 8000);
}
