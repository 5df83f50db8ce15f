#include "connection/answers/Answers.h"

#include <algorithm>

#include "connection/MainGameControl.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"

namespace ruvo {

namespace {

/// Hands a message to whoever listens on the event bus.
template <const std::string_view& event>
void Post() {
    NotificationHelper::Instance().notice(event);
}
template <const std::string_view& event, class Response>
void PostWith(const Response& response) {
    NotificationHelper::Instance().notice(event, response);
}

using enum InnerGamePacketType;
using namespace NotificationDef;

constexpr AnswerRow answers[] = {
    {kAccountReceived, answer<MainGameControl::onSocketRecivedProfile>},
    {kAccountTransferPetReceived, answer<MainGameControl::onSocketAccountAddPet>},
    {kAccountGenerateOTPReceived, answer<MainGameControl::onSocketAccountGenerateOPT>},
    {kAccountTeamEdit, answer<MainGameControl::onSocketAccountTeamEdit>},
    {kAccountChangeNameReceived, answer<MainGameControl::onSocketChangeNameResponse>},
    {kPetCoupleViewAttributeResponse, answer<Post<kEventOnCoupleViewAttribute>>},
    {kPetAttributeConfirmResponse, answer<Post<kEventOnCoupleAttributeConfirm>>},
    {kChatReceived, answer<PostWith<kEventChatReceive, SimpleChatReceive>>},
    {kChatHistoryResponse, answer<PostWith<kEventChatHistoryReceive, SimpleChatHistoryResponse>>},
    {kReceivedError, answer<MainGameControl::onSocketError>},
};

}  // namespace

const AnswerRow* FindAnswer(InnerGamePacketType type) {
    const auto found = std::ranges::lower_bound(answers, type, {}, &AnswerRow::type);
    return found != std::end(answers) && found->type == type ? found : nullptr;
}

std::span<const AnswerRow> AllAnswers() {
    return answers;
}

}  // namespace ruvo
