#pragma once

#include <functional>
#include <span>

#include "connection/model/answers/ReadAnswer.h"

/// From the number of a server message to what it does:
///
///     {kAccountReceived, answer<MainGameControl::onSocketRecivedProfile>},
namespace ruvo {

struct AnswerRow {
    InnerGamePacketType type;
    /// Reads and converts the whole message, or fails. Only what it returns changes anything.
    std::function<void()> (*convert)(std::span<const uint8_t> plainBody);
};

/// In the order of the numbers.
std::span<const AnswerRow> AllAnswers();
/// None for a number of which the client takes no notice.
const AnswerRow* FindAnswer(InnerGamePacketType type);

namespace detail {

template <class Answer>
std::function<void()> Prepare(void (*handler)(const Answer&), std::span<const uint8_t> plain) {
    return [handler, read = ReadPlainAnswer<Answer>(plain)] { handler(read); };
}
inline std::function<void()> Prepare(void (*handler)(), std::span<const uint8_t>) {
    return handler;
}

}  // namespace detail

/// For a function without an argument nothing but the number is read.
template <auto handler>
std::function<void()> answer(std::span<const uint8_t> plainBody) {
    return detail::Prepare(handler, plainBody);
}

}  // namespace ruvo
