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
    EXPECT_EQ(callOrder, "ab");
    event();
    EXPECT_EQ(callOrder, "abad");
}

TEST(Event, ExceptionStopsDispatchAndSubscriptionsOutliveEvent) {
    auto event = std::make_unique<Event<int>>();
    int sum = 0;
    Subscription first = event->Subscribe([&](int n) { sum += n; });
    Subscription second = event->Subscribe([](int) { throw std::runtime_error("no"); });
    Subscription third = event->Subscribe([&](int n) { sum += n; });
    EXPECT_THROW((*event)(5), std::runtime_error);
    EXPECT_EQ(sum, 5);
    event.reset();
}

}  // namespace
}  // namespace ruvo
