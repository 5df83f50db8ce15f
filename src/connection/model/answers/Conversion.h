#pragma once

#include <stdexcept>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "wire/WireTypes.h"

/// What nil means, and how lists of records are walked.
namespace ruvo {

/// What a message must have; nil refuses the message.
template <class T>
const T& Needed(const std::optional<T>& value) {
    if (!value) throw MalformedData("A message lacks its " + std::string(wireName<T>));
    return *value;
}
template <class T>
const T& Needed(const T& value) {
    return value;
}

/// For what a message may leave out.
template <class T>
T OrEmpty(std::optional<T> value) {
    return std::move(value).value_or(T());
}

/// Nil is as good as empty, for the list and for each text.
inline std::vector<std::string> Texts(const NullableList<NullableText>& list) {
    std::vector<std::string> texts;
    for (const NullableText& text : OrEmpty(list)) texts.push_back(OrEmpty(text));
    return texts;
}

/// What becomes of an entry whose id the static data does not know, or that can't be read. At the
/// login one entry less is better than no player.
enum class UnknownIds { Refuse, LeaveOut };

/// The conversion of every record in a list. An unknown id is reported by std::out_of_range.
template <class Record, class Parse>
auto ParseAll(const std::vector<Record>& records, const Parse& parse,
              UnknownIds unknown = UnknownIds::Refuse) {
    std::vector<decltype(parse(Needed(records.front())))> parsed;
    parsed.reserve(records.size());
    for (const Record& record : records) {
        try {
            parsed.push_back(parse(Needed(record)));
        } catch (const std::exception& error) {
            if (unknown == UnknownIds::Refuse) throw;
            Log::Exception("An entry of the server's is left out", error);
        }
    }
    return parsed;
}

/// Some servers leave out a list that is empty.
template <class Record, class Parse>
auto ParseAll(const NullableList<Record>& records, const Parse& parse,
              UnknownIds unknown = UnknownIds::Refuse) {
    return ParseAll(OrEmpty(records), parse, unknown);
}

}  // namespace ruvo
