#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "core/waiting/ArrayPool.h"
#include "core/waiting/ObjectPools.h"
#include "core/waiting/WeakObjectPools.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

template <class Pool>
std::vector<char> RentAll(Pool& pool) {
    std::vector<char> objects;
    while (pool.Count() > 0) objects.push_back(pool.Rent());
    return objects;
}

TEST(ObjectPools, LifoPoolRentsNewestObjectFirst) {
    LIFOObjectPool<char> pool;
    for (const char object : {'a', 'b', 'c'}) pool.Return(object);
    EXPECT_THAT(RentAll(pool), ElementsAre('c', 'b', 'a'));
}

TEST(ObjectPools, FifoPoolRentsOldestObjectFirst) {
    FIFOObjectPool<char> pool;
    for (const char object : {'a', 'b', 'c'}) pool.Return(object);
    EXPECT_EQ(pool.Rent(), 'a');
    pool.Return('d');
    EXPECT_THAT(RentAll(pool), ElementsAre('b', 'c', 'd'));
}

TEST(ObjectPools, EmptyPoolCannotRent) {
    LIFOObjectPool<char> pool;
    EXPECT_EQ(pool.TryRent(), std::nullopt);
    EXPECT_THAT([&] { pool.Rent(); }, ThrowsMessage<std::logic_error>(
                                          "There is no pooled object available for renting."));
}

TEST(ObjectPools, ClearRemovesAllObjects) {
    LIFOObjectPool<char> pool;
    pool.Return('a');
    pool.Clear();
    EXPECT_EQ(pool.Count(), 0);
}

TEST(ObjectPools, PrefillingSkipsNullObjects) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    const std::vector<std::shared_ptr<int>> objects = {std::make_shared<int>(), nullptr,
                                                       std::make_shared<int>()};
    pool.PreInitialize(3, [next = objects.begin()]() mutable { return *next++; });
    EXPECT_EQ(pool.Count(), 2);
}

TEST(ObjectPools, InitialiserMayReturnObjectsToPool) {
    LIFOObjectPool<char> pool;
    pool.PreInitialize(1, [&] {
        pool.Return('a');
        return 'b';
    });
    EXPECT_THAT(RentAll(pool), ElementsAre('b', 'a'));
}

TEST(ObjectPools, PrefillingRequiresInitialiser) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    EXPECT_THAT([&] { pool.PreInitialize(3, nullptr); },
                ThrowsMessage<std::invalid_argument>(HasSubstr("initializer")));
    EXPECT_NO_THROW(pool.PreInitialize(0, nullptr)) << "there is nothing to create";
}

TEST(ObjectPools, AcceptNullObjects) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    pool.Return(nullptr);
    EXPECT_EQ(pool.Rent(), nullptr);
}

TEST(ObjectPools, EmptyPoolClonesTemplate) {
    const auto templateObject = std::make_shared<int>(5);
    CloneableTemplateFIFOObjectPool<std::shared_ptr<int>> pool(templateObject);
    const auto clone = pool.Rent();
    ASSERT_NE(clone, nullptr);
    EXPECT_NE(clone, templateObject);
    EXPECT_EQ(*clone, 5);
}

TEST(ObjectPools, CanBePrefilledWithClones) {
    CloneableTemplateFIFOObjectPool<std::shared_ptr<int>> pool(std::make_shared<int>());
    pool.PreInitialize(2);
    EXPECT_EQ(pool.Count(), 2);
}

TEST(ObjectPools, RejectNullTemplate) {
    EXPECT_THROW(CloneableTemplateLIFOObjectPool<std::shared_ptr<int>>(nullptr),
                 std::invalid_argument);
}

TEST(ObjectPools, OnlyEmptyPoolConstructsObject) {
    AutoConstructableLIFOPool<std::shared_ptr<int>> pool;
    const auto object = pool.Rent();
    ASSERT_NE(object, nullptr);
    pool.Return(object);
    EXPECT_EQ(pool.Rent(), object);
}

TEST(WeakObjectPool, KeepsOnlyNewestObjectsAlive) {
    Services services;
    constexpr int keepAliveLimit = 16;
    WeakObjectPool<int> pool;
    for (int number = 1; number <= 20; ++number) pool.Return(std::make_shared<int>(number));
    EXPECT_EQ(pool.Count(), keepAliveLimit);
    EXPECT_EQ(*pool.Rent(), 20);
}

TEST(WeakObjectPool, SkipsDestroyedObjects) {
    Services services;
    WeakObjectPool<int> pool;
    const auto objectInUse = std::make_shared<int>();
    pool.Return(std::make_shared<int>());
    pool.Return(objectInUse);
    pool.Return(std::make_shared<int>());
    // Destroys all objects that aren't in use.
    Service<KeepAliveBuffer>().Clear();

    EXPECT_EQ(pool.Count(), 1);
    EXPECT_EQ(pool.Rent(), objectInUse);
    EXPECT_EQ(pool.TryRent(), std::nullopt);
    EXPECT_EQ(pool.StackCount(), 0);
}

TEST(WeakObjectPool, CleanupForgetsDestroyedObjects) {
    Services services;
    WeakObjectPool<int> pool;
    const auto objectInUse = std::make_shared<int>();
    pool.Return(objectInUse);
    pool.Return(std::make_shared<int>());
    Service<KeepAliveBuffer>().Clear();
    EXPECT_EQ(pool.StackCount(), 2);

    pool.Cleanup();

    EXPECT_EQ(pool.StackCount(), 1);
    EXPECT_EQ(pool.Rent(), objectInUse);
}

TEST(WeakObjectPool, CleanupReversesOrder) {
    Services services;
    WeakObjectPool<char> pool;
    for (const char object : {'a', 'b', 'c'}) pool.Return(std::make_shared<char>(object));
    pool.Cleanup();
    EXPECT_EQ(*pool.Rent(), 'a') << "without a cleanup, the newest object would come first";
    EXPECT_EQ(*pool.Rent(), 'b');
    EXPECT_EQ(*pool.Rent(), 'c');
}

TEST(WeakObjectPool, RejectsNullObjects) {
    EXPECT_FALSE(WeakObjectPool<int>().Return(nullptr));
    EXPECT_FALSE(ListPool<int>().Return(nullptr));
}

TEST(CollectionPools, ReturnedListIsReusedWithoutItsElements) {
    Services services;
    auto& pool = ListPool<int>::Default();
    const auto list = pool.Rent();
    list->push_back(1);
    EXPECT_TRUE(pool.Return(list));
    EXPECT_EQ(pool.Rent(), list);
    EXPECT_TRUE(list->empty());
}

TEST(CollectionPools, ReturnedMapIsReusedWithoutItsElements) {
    Services services;
    auto& pool = DictionaryPool<std::string, int>::Default();
    const auto map = pool.Rent();
    map->emplace("key", 1);
    EXPECT_TRUE(pool.Return(map));
    EXPECT_EQ(pool.Rent(), map);
    EXPECT_TRUE(map->empty());
}

struct ArrayPools : testing::Test {
    using Pool = ArrayPool<int>;
    // Arguments for the functions of `Pool`
    static constexpr bool resetElements = true;
    static constexpr bool keepElements = false;
    static constexpr bool onlyIfRented = true;
    static constexpr bool evenIfNotRented = false;

    static Pool::Array Rent(int length) { return Pool::Rent(length, keepElements); }
    static bool Return(const Pool::Array& array) {
        return Pool::Return(array, keepElements, onlyIfRented);
    }

    Services services;
};

TEST_F(ArrayPools, ArrayIsReusedOnceReturned) {
    const auto array = Rent(12);
    EXPECT_EQ(array->size(), 12u);
    EXPECT_NE(Rent(12), array) << "the array is still in use";
    EXPECT_TRUE(Return(array));
    EXPECT_EQ(Rent(12), array);
}

TEST_F(ArrayPools, ArrayCannotBeReturnedTwice) {
    const auto array = Rent(12);
    EXPECT_TRUE(Return(array));
    EXPECT_FALSE(Return(array));
}

TEST_F(ArrayPools, ReusedArrayKeepsElementsUnlessReset) {
    const auto array = Pool::CreateParams(7, 8);
    Return(array);
    EXPECT_THAT(*Rent(2), ElementsAre(7, 8));
    Return(array);
    EXPECT_THAT(*Pool::Rent(2, resetElements), ElementsAre(0, 0));
}

TEST_F(ArrayPools, OtherArraysAreAcceptedOnlyOnRequest) {
    const auto array = std::make_shared<PooledArray<int>>(5);
    EXPECT_FALSE(Pool::Return(array, keepElements, onlyIfRented));
    EXPECT_TRUE(Pool::Return(array, keepElements, evenIfNotRented));
    EXPECT_EQ(Rent(5), array);
}

TEST_F(ArrayPools, PoolRejectsArraysOfOtherLengths) {
    Pool pool(4);
    EXPECT_FALSE(pool.Return(std::make_shared<PooledArray<int>>(5)));
    EXPECT_TRUE(pool.Return(std::make_shared<PooledArray<int>>(4)));
}

TEST_F(ArrayPools, EmptyArrayIsSharedInsteadOfPooled) {
    const auto emptyArray = Rent(0);
    EXPECT_EQ(Rent(0), emptyArray);
    EXPECT_FALSE(Pool::Return(emptyArray, keepElements, evenIfNotRented));
}

TEST_F(ArrayPools, PoolWithoutLengthCreatesNoArrays) {
    EXPECT_EQ(Pool().TryRent(), std::nullopt);
}

TEST_F(ArrayPools, RejectNegativeLength) {
    EXPECT_THAT([] { Rent(-1); },
                ThrowsMessage<std::out_of_range>(HasSubstr("Length must not be negative")));
    Pool::Array array;
    EXPECT_THROW(Pool::TradeResize(array, -1, keepElements), std::out_of_range);
}

TEST_F(ArrayPools, ArrayCanBeFilledWithArguments) {
    EXPECT_THAT(*Pool::CreateParams(1, 2, 3), ElementsAre(1, 2, 3));
}

TEST_F(ArrayPools, ArrayCanBeFilledWithList) {
    EXPECT_THAT(*Pool::RentHolder(std::vector{4, 5}), ElementsAre(4, 5));
}

TEST_F(ArrayPools, ArrayCanBeFilledWithSequenceOfUnknownLength) {
    const auto getOddNumbersBelow = [](int limit) {
        return std::views::iota(0, limit) | std::views::filter([](int n) { return n % 2; });
    };
    EXPECT_THAT(*Pool::RentHolder(getOddNumbersBelow(10)), ElementsAre(1, 3, 5, 7, 9));
    EXPECT_THAT(*Pool::RentHolder(getOddNumbersBelow(0)), ElementsAre());
}

TEST_F(ArrayPools, ResizingNullRentsNewArray) {
    Pool::Array array;
    Pool::TradeResize(array, 2, keepElements);
    ASSERT_NE(array, nullptr);
    EXPECT_EQ(array->size(), 2u);
}

TEST_F(ArrayPools, ResizedArrayKeepsElements) {
    Pool::Array array = Pool::CreateParams(7, 8);
    Pool::TradeResize(array, 3, keepElements);
    EXPECT_THAT(*array, ElementsAre(7, 8, testing::_));
    Pool::TradeResize(array, 1, keepElements);
    EXPECT_THAT(*array, ElementsAre(7));
}

TEST_F(ArrayPools, ResizingReturnsPreviousArray) {
    Pool::Array array = Pool::CreateParams(7, 8);
    const Pool::Array previousArray = array;
    Pool::TradeResize(array, 3, resetElements);
    EXPECT_THAT(*previousArray, ElementsAre(0, 0));
    EXPECT_EQ(Rent(2), previousArray);
}

TEST_F(ArrayPools, ResizingToSameLengthKeepsArray) {
    Pool::Array array = Rent(2);
    const Pool::Array previousArray = array;
    Pool::TradeResize(array, 2, keepElements);
    EXPECT_EQ(array, previousArray);
}

/// A fixture for threads that use the same pool.
struct ThreadsPools : testing::Test {
    static constexpr int threadCount = 4;

    /// Repeatedly calls `work` on several threads. Now and then, destroys the unused objects of
    /// weak pools.
    template <class Work>
    static void RunOnThreads(Work work) {
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < threadCount; ++thread) {
            threads.emplace_back([&work] {
                for (int round = 0; round < 15; ++round) {
                    for (int i = 0; i < 100; ++i) work();
                    Service<KeepAliveBuffer>().Clear();
                }
            });
        }
    }
    /// Marks a rented object as used while other threads run. Fails if one of them uses it, too.
    static void Use(int& object) {
        const std::atomic_ref isInUse(object);
        EXPECT_EQ(isInUse.exchange(1), 0) << "two threads have rented the same object";
        std::this_thread::yield();
        isInUse = 0;
    }

    Services services;
};

TEST_F(ThreadsPools, ObjectIsRentedByOneThreadAtATime) {
    AutoConstructableFIFOPool<std::shared_ptr<int>> pool;
    RunOnThreads([&] {
        const auto object = pool.Rent();
        Use(*object);
        pool.Return(object);
    });
    EXPECT_LE(pool.Count(), threadCount) << "each thread needs only one object";
}

TEST_F(ThreadsPools, WeakObjectIsRentedByOneThreadAtATime) {
    AutoConstructableWeakPool<int> pool;
    RunOnThreads([&] {
        const auto object = pool.Rent();
        Use(*object);
        pool.Return(object);
        // Reorders the pool while other threads are using it.
        pool.Cleanup();
    });
}

TEST_F(ThreadsPools, ArrayIsRentedByOneThreadAtATime) {
    RunOnThreads([] {
        const auto array = ArrayPools::Rent(1);
        Use((*array)[0]);
        EXPECT_TRUE(ArrayPools::Return(array));
    });
}

TEST_F(ThreadsPools, ListIsRentedByOneThreadAtATime) {
    RunOnThreads([] {
        const auto list = ListPool<int>::Default().Rent();
        list->push_back(7);
        EXPECT_THAT(*list, ElementsAre(7));
        ListPool<int>::Default().Return(list);
    });
}

}  // namespace
}  // namespace ruvo
