#include <algorithm>

#include "core/DateTimeHelper.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

MPMail MakeMail(const std::string& title, const std::vector<MPItemInstance>& gifts,
                const std::vector<std::string>& parameters) {
    constexpr int64_t daysToRead = 7;
    MPMail mail;
    mail.uid = NewThingId();
    mail.title = "mail/" + title + "title";
    mail.desc = "mail/" + title + "desc";
    mail.efrom = "";
    mail.items = {{gifts.begin(), gifts.end()}};
    mail.parameters = {{parameters.begin(), parameters.end()}};
    mail.createdate = Now();
    // Players believe that they have what they were greeted with.
    mail.expiredate =
        gifts.empty() ? Now() + daysToRead * secondsPerDay : DateTimeHelper::maxUnixTime;
    return mail;
}

void SendMail(const PracticeServer& server, Account& to, const MPMail& mail) {
    // Nobody would ever read it.
    if (to.IsResident()) return;
    to.profile.mails->push_back(mail);
    server.Tell(to.Id(), kMailListResponse, mail);
}

namespace {

/// Reports of invasions are left out: whoever hears of one again counts its trophies again.
void ShowMails(Client& client, const C2SMailListRequest& request) {
    const auto& mails = *client.Me().profile.mails;
    for (std::size_t i = static_cast<std::size_t>(std::max(0, request.offset)); i < mails.size();
         ++i) {
        if (!mails[i].title->starts_with("mail/invaded/")) client.Send(kMailListResponse, mails[i]);
    }
}

void Open(Client& client, const C2SReceivedMailRequest& request) {
    const auto& mails = *client.Me().profile.mails;
    if (std::ranges::find(mails, request.mailid, &MPMail::uid) == mails.end()) {
        throw Refusal::NotYours;
    }
    client.Send(kMailOpenResponse);
}

void ClaimMails(Client& client, const C2SMailClaimRequest& request) {
    Account& me = client.ChangeMe();
    MPMailClaimStruct claimed{{{}}, {{}}};
    auto& mails = *me.profile.mails;
    if (!request.mailids) throw Refusal::NotPossibleHere;
    for (const NullableText& id : *request.mailids) {
        const auto mail = std::ranges::find(mails, id, &MPMail::uid);
        if (mail == mails.end()) continue;
        claimed.mails->push_back(id);
        if (mail->expiredate > Now()) {
            for (const auto& item : *mail->items) {
                me.Take(*item);
                claimed.claimeditems->push_back(item);
            }
        }
        mails.erase(mail);
    }
    client.Send(kMailClaimResponse, claimed);
}

}  // namespace

std::span<const RequestRow> MailRows() {
    static constexpr RequestRow rows[] = {rowOf<ShowMails>, rowOf<Open>, rowOf<ClaimMails>};
    return rows;
}

}  // namespace ruvo::practice
