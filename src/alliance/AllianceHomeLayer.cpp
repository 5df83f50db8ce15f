#include "alliance/AllianceHomeLayer.h"

#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/joining/AllianceInfoLayer.h"
#include "base/Text.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Social.h"
#include "ui/popups/HUDController.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

void AllianceHomeLayer::OnCreated() {
    AlliancePage::OnCreated();
    imgLogo = &AllianceCoatObject::Create(*rectLogoLocator);
    const std::pair<UIButton*, std::string_view> pages[] = {
        {&*btnMember, Def::AllianceMemberLayer},
        {&*rankingButton, Def::AllianceRankingLayer},
        {&*skillsButton, Def::AllianceSkillLayer},
        {&*btnHatch, Def::AllianceHatchLayer},
        {&*noticeBoardButton, Def::AllianceNoticeLayer},
    };
    for (const auto& [button, page] : pages) {
        Listen(button->Clicked, [this, page = page] { Holder()->Push(page); });
    }
    Listen(btnEdit->Clicked, [this] { OpenDetailsPopup(); });
}

void AllianceHomeLayer::OnEnabled() {
    AlliancePage::OnEnabled();
    ListenWhileEnabled(
        MyAlliance().OnAllianceMemberChanged,
        [this](const AllianceProfile&, AllianceManager::MemberUpdate) { UpdateContent(); });
}

void AllianceHomeLayer::UpdateContent() {
    const AllianceManager& alliance = MyAlliance();
    if (!alliance.CurrentAlliance()) return;
    const SimpleAllianceInfo& info = *alliance.CurrentAlliance();
    const auto fullInfo = alliance.GetFullInfo();
    imgLogo->SetView(info.icon, info.alias);
    txtLv->SetText(std::to_string(info.Level()));
    const int32_t missingExp = info.GetExpToNextLevel();
    txtExp->SetText(missingExp > 0 ? Format("{0} {1}", LanguageMgr::getText("charInfo/nextLv"),
                                            LanguageMgr::GetNumberString(missingExp))
                                   : LanguageMgr::getText("alliance/skill/top"));
    txtHostName->SetText(info.owner);
    txtTrophy->SetText(LanguageMgr::GetNumberString(info.trophies));
    txtMemberCount->SetText(Format("{0}/{1}", info.MemberCount(), info.GetLevelData().member));
    txtEggCount->SetText(
        Format("{0}/{1}", fullInfo ? fullInfo->eggs.size() : 0, info.GetLevelData().hatch));
    ShowRank(info.rank);
    imgExp->SetData(info.exp, info.exp, Def::ExpType::Alliance);
    imgExp->PlayAnimation();
    SetBadgeVisible(applicationBadge, alliance.HasNewInvitation());
    SetBadgeVisible(commentBadge, alliance.HasNewComment());
}

void AllianceHomeLayer::ShowRank(int32_t rank) {
    txtRanking->GetNode().SetActive(rank != 0);
    txtRanking->SetText(Format("{0} {1}", rank, LanguageMgr::getText("common/rankPlace")));
    // Without a rank, the label fills the whole button.
    txtRankingLabel->SetAnchoredPosition(
        {txtRankingLabel->AnchoredPosition().x, rank != 0 ? 24.2f : 0});
    txtRankingLabel->SetSize({txtRankingLabel->Width(), rank != 0 ? 60.8f : 106});
}

void AllianceHomeLayer::OpenDetailsPopup() {
    auto* const popup = OpenPopup<AllianceInfoEditHUD>(
        {{AllianceInfoEditHUD::kAllianceData, MyAlliance().CurrentAlliance()}});
    if (!popup) return;
    Listen(popup->OnEditCoatClicked, [this] {
        Holder()->Push(Def::AllianceInfoLayer,
                       {{AllianceInfoLayer::kSubUI, Def::AllianceDetailInputSubLayer}});
    });
}

}  // namespace ruvo
