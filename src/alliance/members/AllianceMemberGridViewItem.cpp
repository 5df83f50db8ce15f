#include "alliance/members/AllianceMemberGridViewItem.h"

#include "alliance/AlliancePage.h"
#include "alliance/AlliancePopups.h"
#include "base/Services.h"
#include "definitions/Names.h"
#include "definitions/TimeTexts.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void AllianceMemberGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
    Listen(btnAccept->Clicked, [this] {
        ShowAllianceConfirmation(
            AlliancePopupText("confirmAccept", current->Alias()),
            [uid = current->UniqueIdentitifer()] { MyAlliance().AcceptEnroll(uid); });
    });
    Listen(btnReject->Clicked, [this] {
        // After a rejection, the next applicant moves up into this cell. Ignores the second click
        // of a double click, which would reject that applicant as well.
        constexpr double doubleClickTime = 0.4;
        const bool isIntentional =
            Service<host::Clock>().RealTime() - displayStartTime > doubleClickTime;
        if (isIntentional) MyAlliance().RejectEnroll(current->UniqueIdentitifer());
    });
}

void AllianceMemberGridViewItem::Init(std::shared_ptr<AllianceProfile> profile, bool isApplicant) {
    current = std::move(profile);
    displayStartTime = Service<host::Clock>().RealTime();
    const Player& player = Me();
    const bool isMe = current->UniqueIdentitifer() == player.UniqueIdentitifer();
    playerIcon->setRuvoStaticData(current->DefaultPetID());
    txtPlayerTitle->SetText(current->GetPlayerTitleString());
    txtPlayerName->SetText(isMe ? player.Alias() : current->Alias());
    rectButtons->SetActive(isApplicant);
    rectLastLogin->SetActive(isApplicant);
    rectDonation->SetActive(!isApplicant);
    rectJob->SetActive(false);
    if (isApplicant) {
        txtLastLogin->SetText(isMe ? LanguageMgr::getText("common/lastlogin/now")
                                   : Def::GetLastLoginString(current->LastLoginTimestamp()));
    } else {
        txtDonation->SetText(LanguageMgr::GetNumberString(current->TotalDonate()));
        SetJobPosition(current->Role());
    }
}

void AllianceMemberGridViewItem::SetJobPosition(AllianceRole role) {
    constexpr host::Color leaderColor{0.918f, 1, 0}, coleaderColor{0.667f, 0.957f, 1};
    txtJobPos->SetText(Def::GetAllianceRole(role));
    imgJobBg->SetColor(role == AllianceRole::kALeader ? leaderColor : coleaderColor);
    rectJob->SetActive(role >= AllianceRole::kACoLeader);
}

}  // namespace ruvo
