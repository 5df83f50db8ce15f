#pragma once

#include "wire/records/AccountRecords.h"

namespace ruvo {

/// What every answer has that the client makes from a server record.
struct SimpleIncomePacket : MPSimpleIncomePacket {
    /// Only the server's refusal has one.
    NullableText errorMsg;

    const NullableText& ErrorMessage() const { return errorMsg; }
    bool HasError() const { return errorMsg && !errorMsg->empty(); }
};

/// The server refused a request.
struct S2CErrorResponse : SimpleIncomePacket {
    explicit S2CErrorResponse(const MPError& error) { errorMsg = error.errorMsg; }
};

}  // namespace ruvo
