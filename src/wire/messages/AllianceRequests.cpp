#include "wire/messages/AllianceRequests.h"

#include <stdexcept>

#include "wire/Codec.h"

namespace ruvo {

C2SAllianceInfoUpdateRequest C2SAllianceInfoUpdateRequest::Build(
    const std::map<Def::AllianceInfoUpdateFlags, Value>& values) {
    C2SAllianceInfoUpdateRequest request{{TYPE}, {}};
    for (const auto& [flag, value] : values) {
        if (flag == Def::AllianceInfoUpdateFlags::intro) {
            if (const auto* intro = std::get_if<std::string>(&value)) request.values.intro = *intro;
        } else if (flag == Def::AllianceInfoUpdateFlags::icon) {
            if (const auto* badge = std::get_if<std::vector<int32_t>>(&value)) {
                request.values.badge = *badge;
            }
        } else if (flag == Def::AllianceInfoUpdateFlags::inviteMode) {
            const auto* mode = std::get_if<AllianceInviteMode>(&value);
            if (!mode) throw std::invalid_argument("the alliance's join mode has the wrong type");
            request.values.inviteMode = *mode;
        }
    }
    return request;
}

template void RegisterFormatters(AllianceRequests, FormatterTable&);

}  // namespace ruvo
