#include <algorithm>

#include "core/DateTimeHelper.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

MPMail MakeMail(const std::string& title, const std::vector<MPItemInstance>& items,
                const std::vector<std::string>& parameters) {
    constexpr int64_t daysUntilExpiry = 7;
    MPMail mail;
    mail.uid = GenerateObjectId();
    mail.title = "mail/" + title + "title";
    mail.desc = "mail/" + title + "desc";
    mail.efrom = "";
    mail.items = {{items.begin(), items.end()}};
    mail.parameters = {{parameters.begin(), parameters.end()}};
    mail.createdate = Now();
    // Mails with items never expire, because players assume that they already own the items.
    mail.expiredate =
        items.empty() ? Now() + daysUntilExpiry * secondsPerDay : DateTimeHelper::maxUnixTime;
    return mail;
}

void SendMail(const PracticeServer& server, Account& recipient, const MPMail& mail) {
    // Nobody reads the mails of residents.
    if (recipient.IsNpc()) return;
    recipient.profile.mails->push_back(mail);
    server.SendToPlayer(recipient.Id(), kMailListResponse, mail);
}

namespace {

/// Sends the player's mails. Leaves out reports of invasions, because the client would apply their
/// trophy changes again.
void SendMails(Client& client, const C2SMailListRequest& request) {
    const auto& mails = *client.GetAccount().profile.mails;
    for (std::size_t i = static_cast<std::size_t>(std::max(0, request.offset)); i < mails.size();
         ++i) {
        if (!mails[i].title->starts_with("mail/invaded/")) client.Send(kMailListResponse, mails[i]);
    }
}

void Open(Client& client, const C2SReceivedMailRequest& request) {
    const auto& mails = *client.GetAccount().profile.mails;
    if (std::ranges::find(mails, request.mailid, &MPMail::uid) == mails.end()) {
        throw RequestError::UnknownObject;
    }
    client.Send(kMailOpenResponse);
}

void ClaimMails(Client& client, const C2SMailClaimRequest& request) {
    Account& me = client.GetMutableAccount();
    MPMailClaimStruct claimed{{{}}, {{}}};
    auto& mails = *me.profile.mails;
    if (!request.mailids) throw RequestError::UnsupportedRequest;
    for (const NullableText& id : *request.mailids) {
        const auto mail = std::ranges::find(mails, id, &MPMail::uid);
        if (mail == mails.end()) continue;
        claimed.mails->push_back(id);
        if (mail->expiredate > Now()) {
            for (const auto& item : *mail->items) {
                me.AddItem(*item);
                claimed.claimeditems->push_back(item);
            }
        }
        mails.erase(mail);
    }
    client.Send(kMailClaimResponse, claimed);
}

}  // namespace

std::span<const RequestHandler> MailHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<SendMails>, handlerFor<Open>,
                                                  handlerFor<ClaimMails>};
    return handlers;
}

}  // namespace ruvo::practice
