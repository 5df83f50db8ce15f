#include "connection/model/ServerLink.h"

#include "base/Services.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {

bool ServerLink::SendEncoded(PendingRequests::Request request, MessageBody body) {
    // `EncodeRequest` has already logged the error.
    if (body.empty()) return false;
    using enum OutgoingMessage::Kind;
    const OutgoingMessage::Kind kind = FindCatalogueEntry(request.type)->outgoingKind;
    if (kind != NoResponse && request.isPlayerWaiting) showLoadingIndicator();
    if (kind == Paid && pendingRequests.Contains(request.type)) return false;
    if (request.subject.empty()) request.subject = Service<ProfileManager>().UniqueIdentifier();
    const bool isSent = isConnected();
    sendMessage(request.type, std::move(body));
    if (isSent) pendingRequests.Add(std::move(request));
    return isSent;
}

}  // namespace ruvo
