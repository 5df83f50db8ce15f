#include "wire/BodyText.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "wire/Message.h"
#include "wire/messages/InnerGamePacketType.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

constexpr int maxShownDepth = 32;
constexpr std::size_t maxShownLength = 64 << 10;

class BodyPrinter {
public:
    BodyPrinter(std::span<const uint8_t> plainBody, bool isLogin)
        : in(plainBody), isLogin(isLogin) {}

    std::string Print() {
        try {
            PrintValue(0);
        } catch (const MalformedDataError& error) {
            text += std::string(" (") + error.what() + ")";
        }
        if (text.size() > maxShownLength) {
            text.resize(maxShownLength);
            text += "...";
        }
        return std::move(text);
    }

private:
    void PrintValue(int depth) {
        switch (in.PeekKind()) {
            case PackKind::Nil:
                in.Nil(), text += "null";
                break;
            case PackKind::Bool:
                text += in.Bool() ? "true" : "false";
                break;
            case PackKind::Int:
                text += std::to_string(in.Int64());
                break;
            case PackKind::Single:
                text += Json(in.Single()).dump();
                break;
            case PackKind::Text:
                PrintText(in.Text());
                break;
            case PackKind::Array:
            case PackKind::Map:
                if (depth < maxShownDepth) {
                    PrintMembers(depth);
                    break;
                }
                [[fallthrough]];
            case PackKind::Other:
                in.Skip(), text += "\"...\"";
                break;
        }
    }

    void PrintMembers(int depth) {
        const bool isMap = in.PeekKind() == PackKind::Map;
        const std::size_t count = isMap ? in.MapHeader() : in.ArrayHeader();
        text += isMap ? '{' : '[';
        for (std::size_t i = 0; i < count && text.size() <= maxShownLength; ++i) {
            if (i > 0) text += ',';
            if (isMap) {
                const std::string_view key = in.Text();
                PrintText(key);
                text += ':';
                if (IsSecret(key, depth)) {
                    in.Skip();
                    text += "\"***\"";
                    continue;
                }
            }
            PrintValue(depth + 1);
        }
        text += isMap ? '}' : ']';
    }

    void PrintText(std::string_view value) {
        text += Json(value.substr(0, maxShownLength))
                    .dump(-1, ' ', false, Json::error_handler_t::replace);
    }

    bool IsSecret(std::string_view key, int depth) const {
        return key == "deviceid" || key == "otp" || (isLogin && depth == 0 && key == "uuid");
    }

    PackReader in;
    bool isLogin;
    std::string text;
};

}  // namespace

std::string FormatBodyText(std::span<const uint8_t> body) {
    try {
        const auto header = Decode<std::optional<MPSimpleIncomePacket>>(body);
        const auto type = header ? header->type : InnerGamePacketType();
        const bool isLogin = type == InnerGamePacketType::kAccountLogin ||
                             type == InnerGamePacketType::kAccountReceived;
        return BodyPrinter(Decompress(body), isLogin).Print();
    } catch (const MalformedDataError& error) {
        return error.what();
    }
}

}  // namespace ruvo
