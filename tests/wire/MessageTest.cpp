#include <gtest/gtest.h>

#include "tests/wire/Hex.h"
#include "wire/Message.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

TEST(MessageTest, WritesARequest) {
    const auto request = C2SCouple::Build("a", 0, "b", 1, -50, {7}, {3});
    const MessageBody body = EncodeRequest(request);
    EXPECT_EQ(body.at(0), 0xC9);
    EXPECT_EQ(Hex(detail::Unwrap(body)),
              "88a46c656674a161a57269676874a162ab636f75706c655479706552"
              "01ab636f75706c65547970654c00a57472656e64d0ce"
              "a96b656570536b696c6c9107a66b65657055569103a474797065cd012e");
}

}  // namespace
}  // namespace ruvo
