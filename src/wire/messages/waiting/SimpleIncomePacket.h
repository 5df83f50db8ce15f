#pragma once

#include "wire/records/AccountRecords.h"

namespace ruvo {

/// Base class for error responses and for responses that are sent as BSON documents.
struct SimpleIncomePacket : MPSimpleIncomePacket {
    /// The error code. Set only in error responses.
    NullableText errorMsg;

    const NullableText& ErrorMessage() const { return errorMsg; }
    bool HasError() const { return errorMsg && !errorMsg->empty(); }
};

/// The error response for a rejected request.
struct S2CErrorResponse : SimpleIncomePacket {
    explicit S2CErrorResponse(const MPError& error) { errorMsg = error.errorMsg; }
};

}  // namespace ruvo
