#pragma once

#include <stdexcept>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "wire/WireTypes.h"

/// Helpers for converting nullable values and record lists received from the server.
namespace ruvo {

/// Returns the value of a required field. Throws `MalformedDataError` if the field is nil.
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

/// Returns the value, or a default-constructed `T` if the value is nil.
template <class T>
T OrEmpty(std::optional<T> value) {
    return std::move(value).value_or(T());
}

/// Converts a nullable list of nullable strings. Replaces nil with an empty list or string.
inline std::vector<std::string> ToStrings(const NullableList<NullableText>& list) {
    std::vector<std::string> strings;
    for (const NullableText& text : OrEmpty(list)) strings.push_back(OrEmpty(text));
    return strings;
}

/// Specifies how to handle records that are malformed or contain unknown IDs. `Skip` is used during
/// login so that the player can still sign in.
enum class InvalidRecordPolicy { Throw, Skip };

/// Converts a list of records with `parse`. If `parse` throws, `policy` determines whether the
/// record is skipped or the exception is rethrown.
template <class Record, class Parse>
auto ParseAll(const std::vector<Record>& records, const Parse& parse,
              InvalidRecordPolicy policy = InvalidRecordPolicy::Throw) {
    std::vector<decltype(parse(Require(records.front())))> parsedRecords;
    parsedRecords.reserve(records.size());
    for (const Record& record : records) {
        try {
            parsedRecords.push_back(parse(Require(record)));
        } catch (const std::exception& error) {
            if (policy == InvalidRecordPolicy::Throw) throw;
            Log::Exception("Skipping an invalid record from the server", error);
        }
    }
    return parsedRecords;
}

/// Converts a nullable list of records. Treats nil as an empty list, because some servers omit
/// empty lists.
template <class Record, class Parse>
auto ParseAll(const NullableList<Record>& records, const Parse& parse,
              InvalidRecordPolicy policy = InvalidRecordPolicy::Throw) {
    return ParseAll(OrEmpty(records), parse, policy);
}

}  // namespace ruvo
