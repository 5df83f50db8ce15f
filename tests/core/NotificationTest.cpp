#include <gmock/gmock.h>

#include <stdexcept>
#include <string>

#include "base/Log.h"
#include "base/Text.h"
#include "core/Dictionary.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "core/waiting/ObserverManager.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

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
    EXPECT_EQ(callOrder, "abc") << "the changes take effect the next time";

    callOrder.clear();
    bus.notice("name");
    EXPECT_EQ(callOrder, "acd");
}

struct CountingListener : testing::Test {
    NotificationHelper bus;
    Subscription subscription;
    int callCount = 0;
    const NotificationHelper::Listener count = [this](const AnyRef&) { ++callCount; };
};

TEST_F(CountingListener, CannotBeRegisteredTwice) {
    EXPECT_TRUE(bus.register_("name", subscription, count));
    EXPECT_FALSE(bus.register_("name", subscription, count));
    bus.notice("name");
    EXPECT_EQ(callCount, 1);
}

TEST_F(CountingListener, CanBeRegisteredAgainAfterRemoval) {
    EXPECT_FALSE(bus.unregister("name", subscription)) << "it isn't registered yet";
    bus.register_("name", subscription, count);
    EXPECT_TRUE(bus.unregister("name", subscription));
    EXPECT_FALSE(bus.unregister("name", subscription));
    EXPECT_TRUE(bus.register_("name", subscription, count));
    bus.notice("name");
    EXPECT_EQ(callCount, 1);
}

TEST_F(CountingListener, IgnoresOtherEvents) {
    bus.register_("name", subscription, count);
    bus.notice("Name");
    EXPECT_EQ(callCount, 0) << "names are case-sensitive";

    EXPECT_FALSE(bus.unregister("other", subscription));
    bus.notice("name");
    EXPECT_EQ(callCount, 1) << "it is still registered";
}

TEST_F(CountingListener, IsRemovedWithItsSubscription) {
    bus.register_("name", subscription, count);
    subscription = {};
    bus.notice("name");
    EXPECT_EQ(callCount, 0);
}

TEST(NotificationHelper, EmptyListenersAreIgnored) {
    NotificationHelper bus;
    Subscription subscription;
    EXPECT_TRUE(bus.register_("name", subscription, {}));
    EXPECT_NO_THROW(bus.notice("name"));
}

TEST(NotificationHelper, PassesDataToListeners) {
    NotificationHelper bus;
    Subscription subscription;
    std::vector<std::string> received;
    bus.register_(NotificationDef::kEventSocketOnError, subscription, [&](const AnyRef& data) {
        const auto* const text = data.As<std::string>();
        received.push_back(text ? *text : "no text");
    });
    // An event can also be posted by its name.
    bus.notice("net/socket/error", std::string("702"));
    bus.notice("net/socket/error");
    EXPECT_THAT(received, ElementsAre("702", "no text"));
}

TEST(AnyRef, CanOnlyBeReadAsItsOwnType) {
    const std::string text = "702";
    const AnyRef data = text;
    EXPECT_EQ(data.As<std::string>(), &text);
    EXPECT_EQ(data.As<int>(), nullptr);
}

TEST(NotificationHelper, ExceptionSkipsRemainingListeners) {
    NotificationHelper bus;
    Subscription a, failing, b;
    std::string callOrder;
    bus.register_("name", a, [&](const AnyRef&) { callOrder += 'a'; });
    bus.register_("name", failing, [](const AnyRef&) { throw std::runtime_error("broken"); });
    bus.register_("name", b, [&](const AnyRef&) { callOrder += 'b'; });
    EXPECT_THROW(bus.notice("name"), std::runtime_error);
    EXPECT_EQ(callOrder, "a");
}

struct ObserverCalls : testing::Test {
    struct Observer : IObserver {
        Observer(const char* name, std::vector<std::string>& callLog)
            : name(name), callLog(callLog) {}
        void OnCallBack(std::span<const std::any> extra) override {
            callLog.push_back(Format("{0} received {1} values", name, extra.size()));
            if (onCalled) onCalled();
        }
        const char* name;
        std::vector<std::string>& callLog;
        std::function<void()> onCalled;
    };
    std::vector<std::string> callLog;
    Observer a{"a", callLog}, b{"b", callLog};
    ObserverManager manager;
};

TEST_F(ObserverCalls, FollowRegistrationOrder) {
    manager.RegisterObserver(a);
    manager.RegisterObserver(b);
    // Registering an observer again has no effect.
    manager.RegisterObserver(a);
    const std::any extra[] = {1, 2};
    manager.notifyObservers("key", extra);
    EXPECT_THAT(callLog, ElementsAre("a received 2 values", "b received 2 values"));
}

TEST_F(ObserverCalls, MustNotChangeObservers) {
    manager.RegisterObserver(a);
    manager.RegisterObserver(b);
    a.onCalled = [&] { manager.RemoveObserver(b); };
    EXPECT_THROW(manager.notifyObservers("key", {}), std::logic_error);
    EXPECT_THAT(callLog, ElementsAre("a received 0 values"));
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
}

TEST(Dictionary, ReportsValuesOfWrongType) {
    const Dictionary data = {{DataKey<std::string>("name"), "Mochi"}};
    const Log::Capture log;
    EXPECT_EQ(data.Get(DataKey<int32_t>("name")), std::nullopt);
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST(Dictionary, EntriesOfWrongTypeDoNotCompile) {
    using Entry = Dictionary::Entry;
    static_assert(!std::constructible_from<Entry, DataKey<std::string>, int>);
    static_assert(!std::constructible_from<Entry, DataKey<int32_t>, int64_t>);
    static_assert(!std::constructible_from<Entry, DataKey<bool>, const char*>);
}

}  // namespace
}  // namespace ruvo
