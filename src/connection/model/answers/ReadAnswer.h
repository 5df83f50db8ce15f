#pragma once

#include "wire/Message.h"

namespace ruvo {

namespace detail {

template <class Answer, class Record>
std::remove_cvref_t<Record> RecordOf(Answer (*)(Record));

}  // namespace detail

/// What the client makes of a message's body: an answer that has `Parse`, or a record as it
/// travelled. A body that cannot be converted fails with MalformedData or std::out_of_range.
/// This one takes what `PlainBody` gave.
template <class Answer>
Answer ReadPlainAnswer(std::span<const uint8_t> plain) {
    if constexpr (requires { &Answer::Parse; }) {
        return Answer::Parse(DecodePlain<decltype(detail::RecordOf(&Answer::Parse))>(plain));
    } else {
        return DecodePlain<Answer>(plain);
    }
}

/// The same for a body as it came.
template <class Answer>
Answer ReadAnswer(std::span<const uint8_t> body) {
    return ReadPlainAnswer<Answer>(PlainBody(body));
}

}  // namespace ruvo
