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
using testing::IsEmpty;

/// A fixture for listeners that log their names.
struct EventBus : testing::Test {
    NotificationHelper::Listener LogCall(const char* name) {
        return [this, name](const AnyRef&) { callLog.emplace_back(name); };
    }
    /// Posts the event, and returns the names of the listeners that were called.
    std::vector<std::string> PostEvent() {
        callLog.clear();
        bus.notice("event");
        return callLog;
    }

    std::vector<std::string> callLog;
    NotificationHelper bus;
    Subscription first, second, third;
};

TEST_F(EventBus, ListenerRemovedDuringEventIsStillCalled) {
    bus.register_("event", first, [this](const AnyRef&) { bus.unregister("event", second); });
    bus.register_("event", second, LogCall("second"));
    bus.register_("event", third, LogCall("third"));
    EXPECT_THAT(PostEvent(), ElementsAre("second", "third"));
    EXPECT_THAT(PostEvent(), ElementsAre("third"));
}

TEST_F(EventBus, ListenerAddedDuringEventIsCalledNextTime) {
    bus.register_("event", first,
                  [this](const AnyRef&) { bus.register_("event", third, LogCall("third")); });
    bus.register_("event", second, LogCall("second"));
    EXPECT_THAT(PostEvent(), ElementsAre("second"));
    EXPECT_THAT(PostEvent(), ElementsAre("second", "third"));
}

TEST_F(EventBus, ExceptionSkipsRemainingListeners) {
    bus.register_("event", first, LogCall("first"));
    bus.register_("event", second, [](const AnyRef&) { throw std::runtime_error("broken"); });
    bus.register_("event", third, LogCall("third"));
    EXPECT_THROW(bus.notice("event"), std::runtime_error);
    EXPECT_THAT(callLog, ElementsAre("first"));
}

TEST_F(EventBus, ListenerCannotBeRegisteredTwice) {
    EXPECT_TRUE(bus.register_("event", first, LogCall("first")));
    EXPECT_FALSE(bus.register_("event", first, LogCall("first")));
    EXPECT_THAT(PostEvent(), ElementsAre("first"));
}

TEST_F(EventBus, RemovedListenerCanBeRegisteredAgain) {
    bus.register_("event", first, LogCall("first"));
    bus.unregister("event", first);
    EXPECT_THAT(PostEvent(), IsEmpty());

    EXPECT_TRUE(bus.register_("event", first, LogCall("first")));
    EXPECT_THAT(PostEvent(), ElementsAre("first"));
}

TEST_F(EventBus, OnlyRegisteredListenersCanBeRemoved) {
    EXPECT_FALSE(bus.unregister("event", first));
    bus.register_("event", first, LogCall("first"));
    EXPECT_FALSE(bus.unregister("other event", first));
    EXPECT_THAT(PostEvent(), ElementsAre("first"));

    EXPECT_TRUE(bus.unregister("event", first));
    EXPECT_FALSE(bus.unregister("event", first));
}

TEST_F(EventBus, EventNamesAreCaseSensitive) {
    bus.register_("Event", first, LogCall("listener for Event"));
    bus.register_("event", second, LogCall("listener for event"));
    EXPECT_THAT(PostEvent(), ElementsAre("listener for event"));
}

TEST_F(EventBus, ListenerIsRemovedWithItsSubscription) {
    bus.register_("event", first, LogCall("first"));
    first = {};
    EXPECT_THAT(PostEvent(), IsEmpty());
}

TEST_F(EventBus, EmptyListenersAreIgnored) {
    EXPECT_TRUE(bus.register_("event", first, {}));
    EXPECT_NO_THROW(PostEvent());
}

TEST_F(EventBus, ListenersReceiveDataIfAny) {
    bus.register_("event", first, [this](const AnyRef& data) {
        const auto* const text = data.As<std::string>();
        callLog.push_back(text ? *text : "no data");
    });
    bus.notice("event", std::string("hello"));
    bus.notice("event");
    EXPECT_THAT(callLog, ElementsAre("hello", "no data"));
}

TEST_F(EventBus, EventConstantCanBeReplacedByItsName) {
    bus.register_(NotificationDef::kEventSocketOnError, first, LogCall("first"));
    bus.notice("net/socket/error");
    EXPECT_THAT(callLog, ElementsAre("first"));
}

TEST(AnyRef, CanOnlyBeReadAsItsOwnType) {
    const std::string text = "702";
    const AnyRef data = text;
    EXPECT_EQ(data.As<std::string>(), &text);
    EXPECT_EQ(data.As<int>(), nullptr);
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
    Observer first{"first", callLog}, second{"second", callLog};
    ObserverManager manager;
};

TEST_F(ObserverCalls, FollowRegistrationOrder) {
    manager.RegisterObserver(first);
    manager.RegisterObserver(second);
    const std::any values[] = {1, 2};
    manager.notifyObservers("key", values);
    EXPECT_THAT(callLog, ElementsAre("first received 2 values", "second received 2 values"));
}

TEST_F(ObserverCalls, AreNotRepeatedIfRegisteredTwice) {
    manager.RegisterObserver(first);
    manager.RegisterObserver(first);
    manager.notifyObservers("key", {});
    EXPECT_THAT(callLog, ElementsAre("first received 0 values"));
}

TEST_F(ObserverCalls, MustNotChangeObservers) {
    manager.RegisterObserver(first);
    manager.RegisterObserver(second);
    first.onCalled = [this] { manager.RemoveObserver(second); };
    EXPECT_THROW(manager.notifyObservers("key", {}), std::logic_error);
    EXPECT_THAT(callLog, ElementsAre("first received 0 values"));
}

TEST(Dictionary, ReturnsValuesByTypedKey) {
    constexpr DataKey<std::string> name{"name"};
    constexpr DataKey<bool> isNew{"isNew"};
    const Dictionary data = {{name, "Mochi"}, {isNew, true}};
    EXPECT_EQ(data.Get(name), "Mochi");
    EXPECT_EQ(data.Get(isNew), true);
}

TEST(Dictionary, ValueIsMissingUntilSet) {
    constexpr DataKey<int32_t> count{"count"};
    Dictionary data;
    EXPECT_FALSE(data.Contains(count));
    EXPECT_EQ(data.Get(count), std::nullopt);

    data.Set(count, 5);

    EXPECT_TRUE(data.Contains(count));
    EXPECT_EQ(data.Get(count), 5);
}

TEST(Dictionary, ReportsValuesOfWrongType) {
    const Dictionary data = {{DataKey<std::string>("name"), "Mochi"}};
    const Log::Capture log;
    EXPECT_EQ(data.Get(DataKey<int32_t>("name")), std::nullopt);
    EXPECT_EQ(log.Count("\"name\" was requested as int"), 1);
}

TEST(Dictionary, EntriesOfWrongTypeDoNotCompile) {
    using Entry = Dictionary::Entry;
    static_assert(!std::constructible_from<Entry, DataKey<std::string>, int>);
    static_assert(!std::constructible_from<Entry, DataKey<int32_t>, int64_t>);
    static_assert(!std::constructible_from<Entry, DataKey<bool>, const char*>);
}

}  // namespace
}  // namespace ruvo
