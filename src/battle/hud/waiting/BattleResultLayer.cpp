#include "battle/hud/waiting/BattleResultLayer.h"

#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void BattleResultMemeberInfo::SetRuvo(const Ruvo& ruvo, int32_t delta,
                                      ExpBar::ExpBarReachEnd onEnd) {
    onEndCallback = std::move(onEnd);
    const RuvoData& species = ruvo.RuvoData();
    const int32_t previousExp = ruvo.Exp() - delta;
    imgNature->SetSprite(Def::GetNatureIcon(species.nature));
    txtExp->SetText(Format("+{0}", delta));
    currentLv = species.GetLevel(previousExp);
    finalLv = species.GetLevel(ruvo.Exp());
    ShowLevel();
    expBar->SetData(previousExp, ruvo.Exp(), species.expType, {},
                    [this](bool isEnd) { OnExpBarEnd(isEnd); });
}

void BattleResultMemeberInfo::OnExpBarEnd(bool isAnimationEnd) {
    currentLv = isAnimationEnd ? finalLv : currentLv + 1;
    ShowLevel();
    if (onEndCallback) onEndCallback(isAnimationEnd);
}

void BattleResultMemeberInfo::ShowLevel() {
    txtLv->SetText(Format("{0}{1}", LanguageMgr::getText("common/level"), currentLv));
}

void BattleResultMemberGroup::Init(const std::vector<RuvoExp>& gains, const Team::Members& members,
                                   std::function<void()> onEnd) {
    onAllAnimationsEnd = std::move(onEnd);
    endCount = 0;
    totalEndCount = gains.size();
    const auto& ownedRuvos = Me().Ruvos();
    for (std::size_t i = 0; i < infos.size(); ++i) {
        const auto ruvo = members[i].empty() ? nullptr : ownedRuvos.getRuvo(members[i]);
        infos[i]->SetActive(ruvo != nullptr);
        if (!ruvo) continue;
        const auto gain = std::ranges::find(gains, members[i], &RuvoExp::ruvoid);
        infos[i]->SetRuvo(*ruvo, gain == gains.end() ? 0 : gain->exp,
                          [this](bool isEnd) { OnExpAnimationEnd(isEnd); });
    }
}

void BattleResultMemberGroup::OnExpAnimationEnd(bool isAnimationEnd) {
    if (isAnimationEnd && ++endCount == totalEndCount) onAllAnimationsEnd();
}

void BattleResultMemberGroup::PlayAnimation() {
    for (const auto& info : infos) {
        if (info->IsActive()) info->StartExpAnimation();
    }
}

void BattleResultMemberGroup::SkipAnimation() {
    for (const auto& info : infos) {
        if (info->IsActive()) info->SkipExpAnimation();
    }
}

void BattleResultLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnSkip->Clicked, [this] { SkipExpAnimation(); });
    for (UIButton* const button : {&*btnCustomClose, &*btnConfirm}) {
        Listen(button->Clicked, [this] {
            if (Holder()) Holder()->Push(nextLayer, {}, UIManagerTransition::kAnimSequence);
        });
    }
    nextLayer = Def::HomeDefaultLayer;
    uiGridview->SetDelegates(*this);
}

void BattleResultLayer::SetData(const Dictionary& datas) {
    dataGroup.items.clear();
    auto result = datas.Get(kRewardData);
    if (!result) return;
    dataGroup = std::move(*result);
    const bool isDungeon = datas.Get(kGameBattleMode) == Def::GameBattleMode::PVE;
    nextLayer = isDungeon ? Def::DungeonSelectLayer : Def::HomeDefaultLayer;
    Init();
}

void BattleResultLayer::Init() {
    playerExpEnd = ruvoExpEnd = false;
    btnSkip->Show();
    ShowRewards();
    const int32_t exp = Me().Exp(), previousExp = exp - dataGroup.deltaExp;
    currentPlayerLevel = Service<StaticDataContainer>().GetLevel(previousExp, Def::ExpType::Player);
    ShowLevel();
    expBar->SetData(previousExp, exp, Def::ExpType::Player, {},
                    [this](bool isEnd) { OnPlayerLevelUp(isEnd); });
    ShowTeam();
}

void BattleResultLayer::ShowRewards() {
    const auto show = [](UIText& text, host::Image& image, int32_t amount, std::string_view icon) {
        text.SetText(std::to_string(amount));
        image.SetSprite(Service<CCSpriteController>().getSpriteByName(icon));
    };
    const bool hasTrophies = dataGroup.deltaTrophies > 0;
    txtItem2->GetNode().Parent()->SetActive(!hasTrophies);
    if (hasTrophies) {
        show(*txtItem1, *imgItem1, dataGroup.deltaTrophies, "UI_PVP_Icon_Cups");
    } else {
        show(*txtItem1, *imgItem1, dataGroup.deltaCoin, "UI_Icon_Coins_Big");
        show(*txtItem2, *imgItem2, dataGroup.deltaExp, "UI_Dungeon_Result_Exp");
    }
    uiGridview->reloadData(true);
}

void BattleResultLayer::ShowTeam() {
    const Team* const team = Me().Teams().GetSelectedTeam();
    const Team::Members members = team ? team->GetMembers() : Team::Members();
    memberGroup->Init(dataGroup.ruvoExp, members, [this] {
        ruvoExpEnd = true;
        OnExpAnimationEnd();
    });
    auto& environments = EnvReplaceMgr::Instance();
    environments.PushEnv("TeamEditLayer");
    if (auto* const environment = dynamic_cast<TeamEditReplaceEnv*>(environments.GetCurrent())) {
        environment->Init(members, {0, 0.47f, 0});
        environmentImage->SetTexture(environment->ViewCamera().renderTarget);
    }
}

void BattleResultLayer::ShowLevel() {
    txtLv->SetText(
        Format("{0} {1}", LanguageMgr::getText("common/level/title"), currentPlayerLevel));
}

void BattleResultLayer::Show() {
    UIBaseView::Show();
    tgDoubleExp->SetIsOn(LocalDataMgr::Instance().ActiveDoubleExp);
    tgDoubleCoin->SetIsOn(LocalDataMgr::Instance().ActiveDoubleCoin);
    Start(PlayAnimations());
}

host::Coroutine BattleResultLayer::PlayAnimations() {
    co_await host::Seconds(0.1);
    expBar->PlayAnimation();
    memberGroup->PlayAnimation();
}

void BattleResultLayer::SkipExpAnimation() {
    expBar->SkipToEnd();
    memberGroup->SkipAnimation();
}

void BattleResultLayer::OnPlayerLevelUp(bool isAnimationEnd) {
    if (isAnimationEnd) {
        currentPlayerLevel =
            Service<StaticDataContainer>().GetLevel(Me().Exp(), Def::ExpType::Player);
        playerExpEnd = true;
        OnExpAnimationEnd();
    } else {
        ++currentPlayerLevel;
    }
    ShowLevel();
}

void BattleResultLayer::OnExpAnimationEnd() {
    if (playerExpEnd && ruvoExpEnd) btnSkip->Hide();
}

GridViewItem& BattleResultLayer::gridViewDidCreateItem(GridView& grid, int) {
    return grid.AcquireCell<BattleResultGridViewItem>("Prefab/Cell/BattleResultGridViewItem");
}

}  // namespace ruvo
