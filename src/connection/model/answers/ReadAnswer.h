#pragma once

#include "wire/Message.h"

namespace ruvo {

namespace detail {

template <class Answer, class Record>
std::remove_cvref_t<Record> RecordOf(Answer (*)(Record));

}  // namespace detail

/// What the client makes of a message's body: an answer that has `Parse`, or a record as it
/// travelled. A body that cannot be converted fails with MalformedData or std::out_of_range.
template <class Answer>
Answer ReadAnswer(std::span<const uint8_t> body) {
    if constexpr (requires { &Answer::Parse; }) {
        return Answer::Parse(Decode<decltype(detail::RecordOf(&Answer::Parse))>(body));
    } else {
        return Decode<Answer>(body);
    }
}

}  // namespace ruvo
