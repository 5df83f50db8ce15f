#pragma once

#include <stdexcept>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "wire/WireTypes.h"

/// Helpers for converting nullable values and lists of records.
namespace ruvo {

/// Returns a required value. Throws `MalformedDataError` if it is nil.
template <class T>
const T& Require(const std::optional<T>& value) {
    if (!value)
        throw MalformedDataError("A required value is missing from a message: " +
                                 std::string(wireName<T>));
    return *value;
}
template <class T>
const T& Require(const T& value) {
    return value;
}

/// Returns the value, or a default-constructed one if it is nil.
template <class T>
T OrEmpty(std::optional<T> value) {
    return std::move(value).value_or(T());
}

/// Converts a list of strings. Lists and strings that are nil become empty.
inline std::vector<std::string> ToStrings(const NullableList<NullableText>& list) {
    std::vector<std::string> texts;
    for (const NullableText& text : OrEmpty(list)) texts.push_back(OrEmpty(text));
    return texts;
}

/// How to handle records that are malformed or contain unknown IDs. During login, they are skipped
/// so that the player can still sign in.
enum class InvalidRecords { Throw, Skip };

/// Converts a list of records. If `parse` throws, the record is skipped or the exception is
/// rethrown, depending on `invalid`.
template <class Record, class Parse>
auto ParseAll(const std::vector<Record>& records, const Parse& parse,
              InvalidRecords invalid = InvalidRecords::Throw) {
    std::vector<decltype(parse(Require(records.front())))> parsed;
    parsed.reserve(records.size());
    for (const Record& record : records) {
        try {
            parsed.push_back(parse(Require(record)));
        } catch (const std::exception& error) {
            if (invalid == InvalidRecords::Throw) throw;
            Log::Exception("Skipping an invalid record from the server", error);
        }
    }
    return parsed;
}

/// Same, for a list that may be nil. Nil counts as empty, because some servers omit empty lists.
template <class Record, class Parse>
auto ParseAll(const NullableList<Record>& records, const Parse& parse,
              InvalidRecords invalid = InvalidRecords::Throw) {
    return ParseAll(OrEmpty(records), parse, invalid);
}

}  // namespace ruvo
