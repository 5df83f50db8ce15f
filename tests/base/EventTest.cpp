#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "base/Event.h"

namespace ruvo {
namespace {

TEST(Event, ListenersMayChangeDuringCall) {
    Event<> event;
    std::string callOrder;
    Subscription b, c, d;
    Subscription a = event.Subscribe([&] {
        callOrder += 'a';
        event.Unsubscribe(b);
        c = {};
        if (!d) d = event.Subscribe([&] { callOrder += 'd'; });
    });
    b = event.Subscribe([&] { callOrder += 'b'; });
    c = event.Subscribe([&] { callOrder += 'c'; });

    event();
    EXPECT_EQ(callOrder, "ab") << "only the destruction of a subscription takes effect immediately";

    callOrder.clear();
    event();
    EXPECT_EQ(callOrder, "ad");
}

TEST(Event, ExceptionSkipsRemainingListeners) {
    Event<int> event;
    std::vector<int> received;
    const Subscription first = event.Subscribe([&](int value) { received.push_back(value); });
    const Subscription failing = event.Subscribe([](int) { throw std::runtime_error("broken"); });
    const Subscription last = event.Subscribe([](int) { ADD_FAILURE() << "must be skipped"; });
    EXPECT_THROW(event(5), std::runtime_error);
    EXPECT_EQ(received, std::vector{5});
}

TEST(Event, MayBeDestroyedBeforeSubscriptions) {
    auto event = std::make_unique<Event<>>();
    const Subscription subscription = event->Subscribe([] {});
    event.reset();
    // If the destructor of the subscription used the event, only a sanitizer would notice.
}

}  // namespace
}  // namespace ruvo
