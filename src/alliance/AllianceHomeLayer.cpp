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
        {&*btnMember, Def::AllianceMemberLayer},   {&*btnRanking, Def::AllianceRankingLayer},
        {&*btnSkill, Def::AllianceSkillLayer},     {&*btnHatch, Def::AllianceHatchLayer},
        {&*btnAnnounce, Def::AllianceNoticeLayer},
    };
    for (const auto& [button, page] : pages) {
        Listen(button->Clicked, [this, page = page] { Holder()->Push(page); });
    }
    Listen(btnEdit->Clicked, [this] { ShowDetails(); });
}

void AllianceHomeLayer::OnEnabled() {
    AlliancePage::OnEnabled();
    ListenWhileEnabled(MyAlliance().OnAllianceMemberChanged,
                       [this](const AllianceProfile&, AllianceManager::MemberUpdate) { Redraw(); });
}

void AllianceHomeLayer::Redraw() {
    const AllianceManager& alliance = MyAlliance();
    if (!alliance.CurrentAlliance()) return;
    const SimpleAllianceInfo& info = *alliance.CurrentAlliance();
    const auto full = alliance.FullInfo();
    imgLogo->SetView(info.icon, info.alias);
    txtLv->SetText(std::to_string(info.Level()));
    const int32_t missing = info.ExpToNextLevel();
    txtExp->SetText(missing > 0 ? Format("{0} {1}", LanguageMgr::getText("charInfo/nextLv"),
                                         LanguageMgr::GetNumberString(missing))
                                : LanguageMgr::getText("alliance/skill/top"));
    txtHostName->SetText(info.owner);
    txtTrophy->SetText(LanguageMgr::GetNumberString(info.trophies));
    txtMemberCount->SetText(Format("{0}/{1}", info.MemberCount(), info.LevelData().member));
    txtEggCount->SetText(Format("{0}/{1}", full ? full->eggs.size() : 0, info.LevelData().hatch));
    ShowRank(info.rank);
    imgExp->SetData(info.axp, info.axp, Def::ExpType::Alliance);
    imgExp->PlayAnimation();
    SetBadgeVisible(memberBadge, alliance.HasNewInvitation());
    SetBadgeVisible(announceBadge, alliance.HasNewComment());
}

void AllianceHomeLayer::ShowRank(int32_t rank) {
    txtRanking->GetNode().SetActive(rank != 0);
    txtRanking->SetText(Format("{0} {1}", rank, LanguageMgr::getText("common/rankPlace")));
    // Without a rank, the label fills the whole button.
    txtRankingLabel->SetAnchoredPosition(
        {txtRankingLabel->AnchoredPosition().x, rank != 0 ? 24.2f : 0});
    txtRankingLabel->SetSize({txtRankingLabel->Width(), rank != 0 ? 60.8f : 106});
}

void AllianceHomeLayer::ShowDetails() {
    auto* const hud = OpenPopup<AllianceInfoEditHUD>(
        {{AllianceInfoEditHUD::kAllianceData, MyAlliance().CurrentAlliance()}});
    if (!hud) return;
    Listen(hud->OnCoatTouched, [this] {
        Holder()->Push(Def::AllianceInfoLayer,
                       {{AllianceInfoLayer::kSubUI, Def::AllianceDetailInputSubLayer}});
    });
}

}  // namespace ruvo
