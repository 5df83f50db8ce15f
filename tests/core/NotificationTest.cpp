#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "base/Log.h"
#include "core/Dictionary.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "core/waiting/ObserverManager.h"

namespace ruvo {
namespace {

TEST(NotificationHelper, ListenersMayChangeDuringCall) {
    NotificationHelper bus;
    Subscription a, b, c, d;
    std::string callOrder;
    bus.register_("name", a, [&](const AnyRef&) {
        callOrder += 'a';
        bus.unregister("name", b);
        bus.register_("name", d, [&](const AnyRef&) { callOrder += 'd'; });
    });
    bus.register_("name", b, [&](const AnyRef&) { callOrder += 'b'; });
    bus.register_("name", c, [&](const AnyRef&) { callOrder += 'c'; });
    bus.notice("name");
    EXPECT_EQ(callOrder, "abc");
    callOrder.clear();
    bus.notice("name");
    EXPECT_EQ(callOrder, "acd");
}

TEST(NotificationHelper, RejectsDuplicateListeners) {
    NotificationHelper bus;
    Subscription subscription, none;
    int calls = 0;
    EXPECT_TRUE(bus.register_("name", none, {}));
    const auto count = [&](const AnyRef&) { ++calls; };
    EXPECT_FALSE(bus.unregister("name", subscription));
    EXPECT_TRUE(bus.register_("name", subscription, count));
    EXPECT_FALSE(bus.register_("name", subscription, count));
    EXPECT_FALSE(bus.unregister("other", subscription));
    bus.notice("name");
    bus.notice("Name");
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(bus.unregister("name", subscription));
    EXPECT_FALSE(bus.unregister("name", subscription));
    EXPECT_TRUE(bus.register_("name", subscription, count));
    bus.notice("name");
    subscription = {};
    bus.notice("name");
    EXPECT_EQ(calls, 2);
}

TEST(NotificationHelper, PassesDataAndPropagatesExceptions) {
    Services services;
    NotificationHelper& bus = NotificationHelper::Instance();
    Subscription first, second;
    std::string received;
    bus.register_(NotificationDef::kEventSocketOnError, first, [&](const AnyRef& data) {
        EXPECT_EQ(data.As<int>(), nullptr);
        if (const auto* text = data.As<std::string>()) received += *text;
        if (received == "702702") throw std::runtime_error("enough");
    });
    bus.register_(NotificationDef::kEventSocketOnError, second,
                  [&](const AnyRef&) { received += '.'; });
    bus.notice("net/socket/error", std::string("702"));
    bus.notice("net/socket/error");
    EXPECT_EQ(received, "702..");
    received = "702";
    EXPECT_THROW(bus.notice("net/socket/error", std::string("702")), std::runtime_error);
    EXPECT_EQ(received, "702702");
}

TEST(ObserverManager, NotifiesInOrderAndRejectsNestedChanges) {
    struct Observer : IObserver {
        std::string& callOrder;
        char name;
        std::function<void()> onCalled;
        Observer(std::string& callOrder, char name) : callOrder(callOrder), name(name) {}
        void OnCallBack(std::span<const std::any> extra) override {
            callOrder += name + std::to_string(extra.size());
            if (onCalled) onCalled();
        }
    };
    std::string callOrder;
    Observer a(callOrder, 'a'), b(callOrder, 'b');
    ObserverManager manager;
    for (Observer* one : {&a, &b, &a}) manager.RegisterObserver(*one);
    const std::any extra[] = {1, 2};
    manager.notifyObservers("key", extra);
    EXPECT_EQ(callOrder, "a2b2");
    a.onCalled = [&] { manager.RemoveObserver(b); };
    EXPECT_THROW(manager.notifyObservers("key", {}), std::logic_error);
    EXPECT_EQ(callOrder, "a2b2a0");
}

TEST(Dictionary, ReturnsValuesByTypedKey) {
    constexpr DataKey<std::string> name{"name"};
    constexpr DataKey<int32_t> count{"count"};
    constexpr DataKey<bool> isNew{"isNew"};
    Dictionary data = {{name, "Mochi"}, {isNew, true}};
    EXPECT_EQ(data.Get(name), "Mochi");
    EXPECT_FALSE(data.Contains(count));
    EXPECT_EQ(data.Get(count), std::nullopt);
    data.Set(count, 5);
    EXPECT_EQ(data.Get(count), 5);

    const Log::Capture log;
    constexpr DataKey<int32_t> mismatchedKey{"name"};
    EXPECT_EQ(data.Get(mismatchedKey), std::nullopt);
    EXPECT_EQ(log.Entries().size(), 1u);

    using Entry = Dictionary::Entry;
    static_assert(!std::constructible_from<Entry, DataKey<std::string>, int>);
    static_assert(!std::constructible_from<Entry, DataKey<int32_t>, int64_t>);
    static_assert(!std::constructible_from<Entry, DataKey<bool>, const char*>);
}

}  // namespace
}  // namespace ruvo
