#include "wire/messages/SocialRequests.h"

#include "wire/Codec.h"

namespace ruvo {

SimpleChatSend SimpleChatSend::Build(const std::vector<std::string>& users,
                                     const std::string& message, int32_t channelid) {
    constexpr int32_t privateChannel = 1;
    SimpleChatSend request{{TYPE}, {}, message, channelid};
    if (channelid == privateChannel && !users.empty()) request.target = users.front();
    return request;
}

template void RegisterFormatters(SocialRequests, FormatterTable&);

}  // namespace ruvo
