#include <gmock/gmock.h>

#include <stdexcept>

#include "base/Event.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Event, SubscribingDuringCallTakesEffectNextTime) {
    Event<> event;
    std::vector<std::string> calls;
    Subscription added;
    const Subscription existing = event.Subscribe([&] {
        calls.push_back("existing");
        if (!added) added = event.Subscribe([&] { calls.push_back("added"); });
    });

    event();
    EXPECT_THAT(calls, ElementsAre("existing"));

    calls.clear();
    event();
    EXPECT_THAT(calls, ElementsAre("existing", "added"));
}

TEST(Event, UnsubscribingDuringCallTakesEffectNextTime) {
    Event<> event;
    int calls = 0;
    Subscription removed;
    const Subscription remover = event.Subscribe([&] { event.Unsubscribe(removed); });
    removed = event.Subscribe([&] { ++calls; });

    event();
    EXPECT_EQ(calls, 1) << "the listener should be called one last time";

    event();
    EXPECT_EQ(calls, 1) << "the listener shouldn't be called again";
}

TEST(Event, DestroyingSubscriptionDuringCallTakesEffectImmediately) {
    Event<> event;
    int calls = 0;
    Subscription destroyed;
    const Subscription destroyer = event.Subscribe([&] { destroyed = {}; });
    destroyed = event.Subscribe([&] { ++calls; });

    event();

    EXPECT_EQ(calls, 0);
}

TEST(Event, ExceptionSkipsRemainingListeners) {
    Event<int> event;
    std::vector<int> receivedByFirst, receivedByLast;
    const Subscription first =
        event.Subscribe([&](int value) { receivedByFirst.push_back(value); });
    const Subscription failing = event.Subscribe([](int) { throw std::runtime_error("broken"); });
    const Subscription last = event.Subscribe([&](int value) { receivedByLast.push_back(value); });

    EXPECT_THROW(event(5), std::runtime_error);

    EXPECT_THAT(receivedByFirst, ElementsAre(5));
    EXPECT_THAT(receivedByLast, IsEmpty());
}

TEST(Event, MayBeDestroyedBeforeSubscriptions) {
    auto event = std::make_unique<Event<>>();
    Subscription subscription = event->Subscribe([] {});
    event.reset();
    // Only a sanitizer notices if this accesses the destroyed event.
    subscription = {};
}

}  // namespace
}  // namespace ruvo
