#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "core/waiting/ArrayPool.h"
#include "core/waiting/ObjectPools.h"
#include "core/waiting/WeakObjectPools.h"

namespace ruvo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

template <class Pool>
std::string RentAll(Pool& pool) {
    std::string all;
    while (pool.Count() > 0) all += pool.Rent();
    return all;
}

TEST(ObjectPools, SupportFifoAndLifoOrder) {
    FIFOObjectPool<char> fifoPool;
    LIFOObjectPool<char> lifoPool;
    for (const char object : {'a', 'b', 'c'}) {
        fifoPool.Return(object);
        lifoPool.Return(object);
    }
    EXPECT_EQ(RentAll(lifoPool), "cba");
    EXPECT_EQ(fifoPool.Rent(), 'a');
    fifoPool.Return('d');
    EXPECT_EQ(RentAll(fifoPool), "bcd");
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
    EXPECT_EQ(RentAll(pool), "ba");
}

TEST(ObjectPools, PrefillingRequiresInitialiser) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    EXPECT_NO_THROW(pool.PreInitialize(0, nullptr));
    EXPECT_THAT([&] { pool.PreInitialize(3, nullptr); },
                ThrowsMessage<std::invalid_argument>(HasSubstr("initializer")));
}

TEST(ObjectPools, AcceptNullObjects) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    pool.Return(nullptr);
    EXPECT_EQ(pool.Rent(), nullptr);
}

TEST(ObjectPools, CanCloneTemplate) {
    const auto templateObject = std::make_shared<int>(5);
    CloneableTemplateFIFOObjectPool<std::shared_ptr<int>> pool(templateObject);
    const auto clone = pool.Rent();
    EXPECT_NE(clone, templateObject);
    EXPECT_EQ(*clone, 5);

    pool.PreInitialize(2);
    EXPECT_EQ(pool.Count(), 2);
}

TEST(ObjectPools, RejectNullTemplate) {
    EXPECT_THROW(CloneableTemplateLIFOObjectPool<std::shared_ptr<int>>(nullptr),
                 std::invalid_argument);
}

TEST(ObjectPools, CanConstructObjects) {
    AutoConstructableLIFOPool<std::shared_ptr<int>> pool;
    const auto object = pool.Rent();
    ASSERT_NE(object, nullptr);
    pool.Return(object);
    EXPECT_EQ(pool.Rent(), object) << "returned objects are used first";
}

TEST(WeakObjectPool, KeepsOnlyRecentlyReturnedObjectsAlive) {
    Services services;
    WeakObjectPool<int> pool;
    for (int i = 1; i <= 20; ++i) pool.Return(std::make_shared<int>(i));
    EXPECT_EQ(pool.StackCount(), 20);
    EXPECT_EQ(pool.Count(), 16) << "`KeepAliveBuffer` holds 16 objects";
    EXPECT_EQ(*pool.Rent(), 20);
}

TEST(WeakObjectPool, SkipsDestroyedObjects) {
    Services services;
    WeakObjectPool<int> pool;
    const auto objectInUse = std::make_shared<int>();
    pool.Return(std::make_shared<int>());
    pool.Return(objectInUse);
    Service<KeepAliveBuffer>().Clear();

    EXPECT_EQ(pool.Count(), 1);
    EXPECT_EQ(pool.Rent(), objectInUse);
    EXPECT_EQ(pool.TryRent(), std::nullopt);
    EXPECT_EQ(pool.StackCount(), 0);
}

TEST(WeakObjectPool, CleanupReversesOrderOfLiveObjects) {
    Services services;
    WeakObjectPool<char> pool;
    const std::vector objectsInUse = {std::make_shared<char>('a'), std::make_shared<char>('b'),
                                      std::make_shared<char>('c')};
    for (const auto& object : objectsInUse) {
        pool.Return(object);
        pool.Return(std::make_shared<char>('-'));
    }
    Service<KeepAliveBuffer>().Clear();

    pool.Cleanup();

    EXPECT_EQ(pool.StackCount(), 3) << "the other objects were destroyed";
    EXPECT_EQ(*pool.Rent(), 'a');
    EXPECT_EQ(*pool.Rent(), 'b');
    EXPECT_EQ(*pool.Rent(), 'c');
}

TEST(WeakObjectPool, RejectsNullObjects) {
    EXPECT_FALSE(WeakObjectPool<int>().Return(nullptr));
    EXPECT_FALSE(ListPool<int>().Return(nullptr));
}

TEST(CollectionPools, RentedCollectionsAreEmpty) {
    Services services;
    auto& pool = ListPool<int>::Default();
    const auto list = pool.Rent();
    list->assign(100, 1);
    EXPECT_TRUE(pool.Return(list));
    EXPECT_EQ(pool.Rent(), list);
    EXPECT_TRUE(list->empty());
    const auto map = DictionaryPool<std::string, int>::Default().Rent();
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
    EXPECT_NE(Rent(12), array) << "it is still in use";
    EXPECT_TRUE(Return(array));
    EXPECT_FALSE(Return(array)) << "it has already been returned";
    EXPECT_EQ(Rent(12), array);
}

TEST_F(ArrayPools, ReusedArrayKeepsElementsUnlessReset) {
    const auto array = Rent(12);
    std::ranges::fill(*array, 3);
    Return(array);
    EXPECT_THAT(*Rent(12), Each(3));
    Return(array);
    EXPECT_THAT(*Pool::Rent(12, resetElements), Each(0));
}

TEST_F(ArrayPools, AcceptOtherArraysOnlyOnRequest) {
    const auto array = std::make_shared<PooledArray<int>>(5);
    EXPECT_FALSE(Return(array)) << "it wasn't rented";
    EXPECT_FALSE(Pool(4).Return(array)) << "it is too long";
    EXPECT_TRUE(Pool::Return(array, keepElements, evenIfNotRented));
    EXPECT_EQ(Rent(5), array);
}

TEST_F(ArrayPools, EmptyArrayIsSharedInsteadOfPooled) {
    const auto emptyArray = Rent(0);
    EXPECT_EQ(Pool::Rent(0, resetElements), emptyArray);
    EXPECT_FALSE(Pool::Return(emptyArray, keepElements, evenIfNotRented));
}

TEST_F(ArrayPools, NewArraysNeedValidLength) {
    EXPECT_EQ(Pool().TryRent(), std::nullopt) << "this pool has no length";
    EXPECT_THAT([] { Rent(-1); },
                ThrowsMessage<std::out_of_range>(HasSubstr("Length must not be negative")));
    Pool::Array array;
    EXPECT_THROW(Pool::TradeResize(array, -1, keepElements), std::out_of_range);
}

TEST_F(ArrayPools, ArraysCanBeFilledWithArgumentsOrList) {
    EXPECT_THAT(*Pool::CreateParams(1, 2, 3), ElementsAre(1, 2, 3));
    EXPECT_THAT(*Pool::RentHolder(std::vector{4, 5}), ElementsAre(4, 5));
}

TEST_F(ArrayPools, ArraysCanBeFilledWithSequenceOfUnknownLength) {
    const auto getOddNumbersBelow = [](int limit) {
        return std::views::iota(0, limit) | std::views::filter([](int n) { return n % 2; });
    };
    EXPECT_THAT(*Pool::RentHolder(getOddNumbersBelow(10)), ElementsAre(1, 3, 5, 7, 9));
    EXPECT_EQ(Pool::RentHolder(getOddNumbersBelow(0)), Rent(0)) << "this is the empty array";
}

TEST_F(ArrayPools, ResizingMovesElementsToAnotherArray) {
    // Without a previous array, this only rents a new one.
    Pool::Array array;
    Pool::TradeResize(array, 2, keepElements);
    std::ranges::fill(*array, 8);
    const auto previousArray = array;

    Pool::TradeResize(array, 3, resetElements);

    EXPECT_EQ((*array)[1], 8);
    EXPECT_THAT(*previousArray, Each(0));
    EXPECT_FALSE(Pool::IsManaged(previousArray)) << "it has been returned";
}

TEST_F(ArrayPools, ResizingToSameLengthKeepsArray) {
    Pool::Array array = Rent(2);
    const auto previousArray = array;
    Pool::TradeResize(array, 2, keepElements);
    EXPECT_EQ(array, previousArray);
}

/// Runs `work` concurrently on several threads.
template <class Work>
void RunOnThreads(Work work) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back(work, i);
}

TEST(ThreadsPools, NoObjectIsRentedTwice) {
    Services services;
    AutoConstructableFIFOPool<std::shared_ptr<int>> strongPool;
    AutoConstructableWeakPool<int> weakPool;
    RunOnThreads([&](int thread) {
        for (int i = 0; i < 2000; ++i) {
            const auto strongObject = strongPool.Rent();
            const auto weakObject = weakPool.Rent();
            const auto array = ArrayPools::Rent(1 + i % 3);
            const auto list = ListPool<int>::Default().Rent();

            // If another thread had rented the same object, it could change these numbers.
            *strongObject = *weakObject = (*array)[0] = thread;
            list->push_back(thread);
            EXPECT_EQ(*strongObject, thread);
            EXPECT_EQ(*weakObject, thread);
            EXPECT_EQ((*array)[0], thread);
            EXPECT_THAT(*list, ElementsAre(thread));

            strongPool.Return(strongObject);
            weakPool.Return(weakObject);
            EXPECT_TRUE(ArrayPools::Return(array));
            ListPool<int>::Default().Return(list);
            if (i % 100 == 0) {
                weakPool.Cleanup();
                Service<KeepAliveBuffer>().Clear();
            }
        }
    });
    EXPECT_LE(strongPool.Count(), 4) << "each thread needs only one object";
}

}  // namespace
}  // namespace ruvo
