#include "dungeons/chapters/TeamSelectLayer.h"

#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/UseLpPotionHUD.h"
#include "creatures/ZeroLpHUD.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "dungeons/chapters/HUDDungeonRewardInfo.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/DungeonManager.h"
#include "economy/Purchases.h"
#include "economy/items/UseItemHUD.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

namespace {

/// The boosts, in the order in which they are displayed and sent to the server.
constexpr std::array boostItems = {Def::DoubleExpMoney, Def::DoubleFever, Def::FriendlyCommand};
/// The settings that store which boosts the player last selected.
constexpr std::array boostSettings = {&LocalDataMgr::ActiveDoubleExpMoney,
                                      &LocalDataMgr::ActiveDoubleFever,
                                      &LocalDataMgr::ActiveFriendlyCommand};

std::string GetLevelName(const DungeonLevelData& level) {
    const auto* const chapter =
        Service<StaticDataContainer>().GetDungeonChapterData().Find(level.chapter);
    std::ptrdiff_t number = 1;
    if (chapter) {
        const auto& levels = (*chapter)->levels;
        number += std::ranges::find(levels, level.id, &DungeonLevelData::id) - levels.begin();
    }
    return Format(LanguageMgr::getText(Format("dungeon/level/type/{0}", level.nameType)), number);
}

std::string GetWinConditionText(const DungeonLevelData& level) {
    const std::vector<int32_t>& condition = level.winCondition;
    if (condition.empty()) return "";
    const std::string text =
        LanguageMgr::getText(Format("dungeon/wincondition/{0}", condition.front()));
    return condition.size() > 1 ? Format(text, condition[1]) : text;
}

}  // namespace

void TeamSelectLayer::OnCreated() {
    TeamViewBaseLayer::OnCreated();
    Listen(btnFight->Clicked, [this] { TryStartBattle(); });
    Listen(btnViewReward->Clicked, [this] { DoShowDungeonReward(); });
}

void TeamSelectLayer::OnEnabled() {
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged, [this](const RuvoList&) { OnRuvoChanged(); });
}

void TeamSelectLayer::SetData(const Dictionary& data) {
    _dungeonLvData = data.Get(kSelectedLevel).value_or(_dungeonLvData);
}

void TeamSelectLayer::Show() {
    currentTeamIdx = LocalDataMgr::Instance().BattleSelectTeamIdx;
    TeamViewBaseLayer::Show();
    InitItemGroup();
    RefreshItemGroupView();
    InitCurrentRuvo();
    teamIdx->Init(*this, currentTeamIdx);
    memberGroup->Init(*this, currentRuvos);
    UpdateContent();
}

void TeamSelectLayer::OnViewDidHide() {
    TeamViewBaseLayer::OnViewDidHide();
    SaveDoubleItem();
}

void TeamSelectLayer::OnRuvoChanged() {
    InitCurrentRuvo();
    teamIdx->Init(*this, currentTeamIdx);
    memberGroup->UpdateMember(currentRuvos);
    ShowTeamPower();
}

void TeamSelectLayer::OnTeamIdxChanged(int32_t idx) {
    TeamViewBaseLayer::OnTeamIdxChanged(idx);
    memberGroup->UpdateMember(currentRuvos);
    ShowTeamPower();
    LocalDataMgr::Instance().BattleSelectTeamIdx = currentTeamIdx;
}

void TeamSelectLayer::select(int32_t idx) {
    const auto& ruvo = currentRuvos.at(static_cast<std::size_t>(idx));
    if (ruvo && ruvo->LP() < 1) Def::PushUseLpPotionHUD(*ruvo);
}

// Level details

void TeamSelectLayer::ShowTeamPower() {
    if (!_dungeonLvData) return;
    txtDungeonLv->SetText(Format(LanguageMgr::getText("dungeon/recommendlevel"),
                                 _dungeonLvData->recommendPower,
                                 Def::GetBattleValue(currentRuvos)));
}

void TeamSelectLayer::UpdateContent() {
    if (!_dungeonLvData) return;
    const DungeonLevelData& level = *_dungeonLvData;
    txtDungeonname->SetText(GetLevelName(level));
    txtDungeonID->SetText(Format("{0}.", level.id));
    ShowTeamPower();
    txtWinCondition->SetText(GetWinConditionText(level));
    ShowBonusCreatures(level.chapter);
    const auto texts = missionList->GetAllInChildren<UIText>();
    for (std::size_t i = 0; i < texts.size(); ++i) {
        const bool hasMission = i < level.dungeonMissions.size();
        texts[i]->GetNode().SetActive(hasMission);
        if (hasMission)
            texts[i]->SetText(Def::GetDungeonWinConditionText(level.dungeonMissions[i]));
    }
    const auto environmentSprite = Service<CCSpriteController>().getSpriteByName(
        Format("UI_DungeonSelect_D_{0}_{1}", level.backgroundId, level.bgImgIdx));
    if (environmentSprite) environmentImage->SetSprite(environmentSprite);
    ShowEarnedStars();
}

void TeamSelectLayer::ShowBonusCreatures(int32_t chapter) {
    const auto* const event = Service<StaticDataContainer>().GetDungeonEventData(chapter);
    const bool isChallenge = event && event->type == Def::DungeonEventType::Challenge;
    const auto* const group =
        isChallenge ? Me().CompleteDungeon().GetUnlockEventData(event->eventgroup) : nullptr;
    bonusGroup->SetActive(group != nullptr);
    if (!group) return;
    bonusText->SetText(Format(LanguageMgr::getText("dungeon/favoured"), group->droprate * 100));
    for (std::size_t i = 0; i < bonusCreatureIcons.size(); ++i) {
        const bool hasCreature = i < event->rewards.size();
        bonusCreatureIcons[i]->GetNode().SetActive(hasCreature);
        if (hasCreature)
            bonusCreatureIcons[i]->SetSprite(Def::GetBattleRuvoIcon(event->rewards[i].dungeonId));
    }
}

void TeamSelectLayer::ShowEarnedStars() {
    const int32_t earnedStars =
        Me().CompleteDungeon().GetResult(Def::DungeonType::kDungeonStory, _dungeonLvData->id);
    for (std::size_t i = 0; i < imgStar.size(); ++i) {
        // Bit 0 is the victory itself. The stars start at bit 1.
        imgStar[i]->SetActive((earnedStars >> (i + 1) & 1) != 0);
    }
}

void TeamSelectLayer::DoShowDungeonReward() const {
    OpenPopup<HUDDungeonRewardInfo>({{HUDDungeonRewardInfo::kDungeon, _dungeonLvData}});
}

// Boosts

void TeamSelectLayer::InitItemGroup() {
    _itemGroup->InitView(boostItems, this);
    const Player& me = Me();
    for (std::size_t i = 0; i < boostItems.size(); ++i) {
        _inUseItem[i] =
            me.GetQuantity(boostItems[i]) > 0 && LocalDataMgr::Instance().*boostSettings[i];
    }
}

void TeamSelectLayer::RefreshItemGroupView() {
    for (std::size_t i = 0; i < _inUseItem.size(); ++i) _itemGroup->SetActive(i, _inUseItem[i]);
}

void TeamSelectLayer::SaveDoubleItem() const {
    for (std::size_t i = 0; i < _inUseItem.size(); ++i) {
        LocalDataMgr::Instance().*boostSettings[i] = _inUseItem[i];
    }
}

void TeamSelectLayer::OnClickItemBtn(int32_t itemId) {
    const auto boostIndex =
        static_cast<std::size_t>(std::ranges::find(boostItems, itemId) - boostItems.begin());
    if (_inUseItem.at(boostIndex)) {
        _inUseItem[boostIndex] = false;
        return RefreshItemGroupView();
    }
    auto* const hud = OpenPopup<UseItemHUD>({{UseItemHUD::kItemId, itemId}});
    if (!hud) return;
    hud->Listen(hud->OnAlertButtonDidClickEvent, [this, boostIndex](HUD&, int32_t button) {
        if (button == UseItemHUD::Shop) return Def::OpenShop(Def::ShopContentType::Item);
        if (button != UseItemHUD::Use) return;
        _inUseItem[boostIndex] = true;
        RefreshItemGroupView();
    });
}

// Starting the battle

void TeamSelectLayer::TryStartBattle() {
    if (!_dungeonLvData) return;
    Player& me = Me();
    me.Teams().SetLastSelectedTeam(currentTeamIdx);
    const RuvoList team = Def::GetSelectedTeamMembers(me);
    if (!EnsureTeamReady(team)) {
        // The tutorial also handles this tap and advances to the next step. Since no battle starts,
        // the previous step is repeated in the next frame.
        Start([]() -> host::Coroutine {
            co_await host::NextFrame();
            Service<TutorialMgr>().RetryStep();
        }());
        return;
    }
    if (!Def::IsAnyZeroLpRuvo(team)) return DoFight();
    Def::PushHaveZeroLpRuvo([this] { DoFight(); }, [this] { DoViewZeroLpDetail(); });
    // Repeats the tutorial step if the player cancels the battle.
    Start([]() -> host::Coroutine {
        co_await host::Until([] { return !HUDController::Instance().AnyAlert(); });
        const auto& pendingRequests = Service<ServerLink>().pendingRequests;
        const bool isFighting =
            pendingRequests.Contains(InnerGamePacketType::kGameEnterDungeonRequest) ||
            SceneManager::Instance().IsLoading();
        if (!isFighting) Service<TutorialMgr>().RetryStep();
    }());
}

bool TeamSelectLayer::EnsureTeamReady(const RuvoList& team) const {
    if (!DungeonManager::EnsureCanEnterDungeon(*_dungeonLvData, team)) return false;
    const Team* const selected = Me().Teams().GetSelectedTeam();
    if (!selected || selected->GetMembersCount() == 0) {
        ShowMessage("common/warning", LanguageMgr::getText("battleReady/noMember"));
        return false;
    }
    if (Def::IsAnyKidnappedRuvo(team)) {
        Def::PushHaveKidnappedRuvo("common/haveKidnapped", -1, true);
        return false;
    }
    return !Def::IsInventoryFull(Def::InventoryType::Ruvo, true);
}

void TeamSelectLayer::DoFight() const {
    SaveDoubleItem();
    std::vector<int32_t> useitems;
    for (std::size_t i = 0; i < boostItems.size(); ++i) {
        if (_inUseItem[i]) useitems.push_back(boostItems[i]);
    }
    // The player may have selected another team for a duel while a popup was open.
    Me().Teams().SetLastSelectedTeam(currentTeamIdx);
    const RuvoList team = Def::GetSelectedTeamMembers(Me());
    if (!DungeonManager::EnsureCanEnterDungeon(*_dungeonLvData, team)) return;
    Service<ServerLink>().send(C2SEnterDungeonRequest::Build(_dungeonLvData->id, useitems,
                                                             Me().Teams().LastSelectedTeam()),
                               *this, [] { Service<TutorialMgr>().RetryStep(); });
}

void TeamSelectLayer::DoViewZeroLpDetail() const {
    const RuvoList zeroLpRuvos = Def::GetZeroLpRuvos(currentRuvos);
    if (!zeroLpRuvos.empty())
        Def::PushCharacterInfoLayer(*Holder(), zeroLpRuvos.front(), zeroLpRuvos, false);
}

}  // namespace ruvo
