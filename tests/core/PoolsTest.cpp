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
    FIFOObjectPool<char> first;
    LIFOObjectPool<char> last;
    for (char object : {'a', 'b', 'c'}) {
        first.Return(object);
        last.Return(object);
    }
    EXPECT_EQ(first.Rent(), 'a');
    first.Return('d');
    EXPECT_EQ(RentAll(first), "bcd");
    EXPECT_EQ(RentAll(last), "cba");
    EXPECT_EQ(last.TryRent(), std::nullopt);
    EXPECT_THAT([&] { last.Rent(); }, ThrowsMessage<std::logic_error>(
                                          "There is no pooled object available for renting."));
}

TEST(ObjectPools, CanBePrefilled) {
    LIFOObjectPool<std::shared_ptr<int>> pool;
    pool.PreInitialize(0, nullptr);
    EXPECT_THAT([&] { pool.PreInitialize(3, nullptr); },
                ThrowsMessage<std::invalid_argument>(HasSubstr("initializer")));
    int calls = 0;
    pool.PreInitialize(4, [&]() -> std::shared_ptr<int> {
        // The initialiser may itself return objects to the pool.
        if (++calls == 1) pool.Return(std::make_shared<int>(7));
        return calls % 2 ? nullptr : std::make_shared<int>(calls);
    });
    EXPECT_EQ(pool.Count(), 3);
    pool.Return(nullptr);
    EXPECT_EQ(pool.Rent(), nullptr);
    pool.Clear();
    EXPECT_EQ(pool.Count(), 0);
}

TEST(ObjectPools, CreateObjectsByCloningOrConstruction) {
    const auto templateObject = std::make_shared<int>(5);
    CloneableTemplateFIFOObjectPool<std::shared_ptr<int>> clonePool(templateObject);
    const auto copy = clonePool.Rent();
    EXPECT_NE(copy, templateObject);
    EXPECT_EQ(*copy, 5);
    clonePool.PreInitialize(2);
    EXPECT_EQ(clonePool.Count(), 2);
    EXPECT_THROW(CloneableTemplateLIFOObjectPool<std::shared_ptr<int>>(nullptr),
                 std::invalid_argument);

    AutoConstructableLIFOPool<std::shared_ptr<int>> constructingPool;
    const auto constructedObject = constructingPool.Rent();
    ASSERT_NE(constructedObject, nullptr);
    constructingPool.Return(constructedObject);
    EXPECT_EQ(constructingPool.Rent(), constructedObject);
}

TEST(WeakObjectPool, KeepsOnlyRecentlyReturnedObjectsAlive) {
    Services services;
    WeakObjectPool<int> pool;
    EXPECT_FALSE(pool.Return(nullptr));
    for (int i = 0; i < 20; ++i) pool.Return(std::make_shared<int>(i));
    EXPECT_EQ(pool.Count(), 16);
    EXPECT_EQ(pool.StackCount(), 20);
    EXPECT_EQ(*pool.Rent(), 19);

    const auto sharedObject = std::make_shared<int>(42);
    pool.Return(sharedObject);
    Service<KeepAliveBuffer>().Clear();
    EXPECT_EQ(pool.Count(), 1);
    EXPECT_EQ(pool.Rent(), sharedObject);
    EXPECT_EQ(pool.TryRent(), std::nullopt);
    EXPECT_EQ(pool.StackCount(), 0);
}

TEST(WeakObjectPool, CleanupReversesOrderOfLiveObjects) {
    Services services;
    WeakObjectPool<char> pool;
    std::vector<std::shared_ptr<char>> liveObjects;
    for (char object : {'a', 'b', 'c'}) {
        liveObjects.push_back(std::make_shared<char>(object));
        pool.Return(liveObjects.back());
        pool.Return(std::make_shared<char>('-'));
    }
    Service<KeepAliveBuffer>().Clear();
    pool.Cleanup();
    EXPECT_EQ(pool.StackCount(), 3);
    for (char object : {'a', 'b', 'c'}) EXPECT_EQ(*pool.Rent(), object);
}

TEST(CollectionPools, RentedCollectionsAreEmpty) {
    Services services;
    auto& pool = ListPool<int>::Default();
    const auto list = pool.Rent();
    list->assign(100, 1);
    EXPECT_TRUE(pool.Return(list));
    EXPECT_FALSE(pool.Return(nullptr));
    EXPECT_EQ(pool.Rent(), list);
    EXPECT_TRUE(list->empty());
    const auto map = DictionaryPool<std::string, int>::Default().Rent();
    EXPECT_TRUE(map->empty());
}

TEST(ArrayPool, RentsArraysOfExactLength) {
    Services services;
    using Pool = ArrayPool<int>;
    const auto array = Pool::Rent(12, false);
    EXPECT_EQ(array->size(), 12u);
    EXPECT_NE(Pool::Rent(12, false), array);
    std::ranges::fill(*array, 3);
    EXPECT_TRUE(Pool::Return(array, false, true));
    EXPECT_FALSE(Pool::Return(array, false, true));
    EXPECT_EQ(Pool::Rent(12, false), array);
    EXPECT_THAT(*array, Each(3));
    Pool::Return(array, false, true);
    EXPECT_THAT(*Pool::Rent(12, true), Each(0));

    const auto unmanagedArray = std::make_shared<PooledArray<int>>(5);
    EXPECT_FALSE(Pool::Return(unmanagedArray, false, true));
    EXPECT_FALSE(Pool(4).Return(unmanagedArray));
    EXPECT_TRUE(Pool::Return(unmanagedArray, false, false));
    EXPECT_EQ(Pool::Rent(5, false), unmanagedArray);

    EXPECT_EQ(Pool::Rent(0, false), Pool::Rent(0, true));
    EXPECT_FALSE(Pool::Return(Pool::Rent(0, false), false, false));
    EXPECT_EQ(Pool().TryRent(), std::nullopt);
    EXPECT_THAT([] { Pool::Rent(-1, false); },
                ThrowsMessage<std::out_of_range>(HasSubstr("Length must not be negative")));
}

TEST(ArrayPool, CreatesArraysFromArgumentsAndSequences) {
    Services services;
    using Pool = ArrayPool<int>;
    EXPECT_THAT(*Pool::CreateParams(1, 2, 3), ElementsAre(1, 2, 3));
    EXPECT_THAT(*Pool::RentHolder(std::vector{4, 5}), ElementsAre(4, 5));
    const auto getOddNumbers = [](int most) {
        return std::views::iota(0, most) | std::views::filter([](int n) { return n % 2; });
    };
    EXPECT_THAT(*Pool::RentHolder(getOddNumbers(10)), ElementsAre(1, 3, 5, 7, 9));
    EXPECT_EQ(Pool::RentHolder(getOddNumbers(0)), Pool::Rent(0, false));

    Pool::Array array;
    Pool::TradeResize(array, 2, false);
    std::ranges::fill(*array, 8);
    const auto previousArray = array;
    Pool::TradeResize(array, 2, false);
    EXPECT_EQ(array, previousArray);
    Pool::TradeResize(array, 3, true);
    EXPECT_EQ((*array)[1], 8);
    EXPECT_THAT(*previousArray, Each(0));
    EXPECT_FALSE(Pool::IsManaged(previousArray));
    EXPECT_THROW(Pool::TradeResize(array, -1, false), std::out_of_range);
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
            const auto a = strongPool.Rent();
            const auto b = weakPool.Rent();
            const auto c = ArrayPool<int>::Rent(1 + i % 3, false);
            const auto d = ListPool<int>::Default().Rent();
            *a = *b = (*c)[0] = thread;
            d->push_back(thread);
            EXPECT_TRUE(*a == thread && *b == thread && (*c)[0] == thread && d->size() == 1);
            strongPool.Return(a);
            weakPool.Return(b);
            EXPECT_TRUE(ArrayPool<int>::Return(c, false, true));
            ListPool<int>::Default().Return(d);
            if (i % 100 == 0) {
                weakPool.Cleanup();
                Service<KeepAliveBuffer>().Clear();
            }
        }
    });
    EXPECT_LE(strongPool.Count(), 4);
}

}  // namespace
}  // namespace ruvo
