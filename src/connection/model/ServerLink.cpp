#include "connection/model/ServerLink.h"

#include "base/Services.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {

bool ServerLink::SendEncoded(RequestsUnderWay::Request request, MessageBody body) {
    // What cannot be sent has been logged.
    if (body.empty()) return false;
    using enum SentMessage::Kind;
    const SentMessage::Kind kind = FindMessage(request.type)->sent;
    if (kind != Silent && request.isSeen) showWaiting();
    if (kind == Paid && underWay.Contains(request.type)) return false;
    if (request.subject.empty()) request.subject = Service<ProfileManager>().UniqueIdentifier();
    const bool isSent = isConnected();
    deliver(request.type, std::move(body));
    if (isSent) underWay.Add(std::move(request));
    return isSent;
}

}  // namespace ruvo
