#include "battle/hud/BattleSettingPopup.h"

#include <algorithm>

#include "battle/rules/CharacterToRuvo.h"
#include "definitions/Names.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Skills.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"

namespace ruvo {

void BattleSettingPopup::OnCreated() {
    HUD::OnCreated();
    Listen(btnExit->Clicked, [this] { ShowLeaveConfirmation(); });
    Listen(btnBack->Clicked, [this] { ContinueBattle(); });
    for (const auto& star : imgStars) star->SetActive(false);
    rectStarGroup->SetActive(false);
    const host::Node* const bestCommandCell =
        Def::CreateGameCell("Prefab/Cell/BestCommandCommon", *bestCommandLocator);
    bestCommand = bestCommandCell ? bestCommandCell->Get<CommonBestCommandUI>() : nullptr;
    for (std::size_t i = 0; i < btnRuvoIcons.size(); ++i) {
        Listen(btnRuvoIcons[i]->Clicked, [this, i] { ChangeSelect(i); });
    }
}

void BattleSettingPopup::ShowLeaveConfirmation() {
    const auto text = [](std::string_view key) { return LanguageMgr::getText(key); };
    std::string price = text("battle/confirm/exit");
    // Rescues don't cost life points.
    if (gameMgr && gameMgr->GetBattle().gameMode != Def::GameBattleMode::PVPRescue) {
        price += "\n" + text("battle/confirm/lifePoints");
    }
    ShowConfirmation(*this, "battle/confirm/title", price,
                     [this] {
                         if (gameMgr) gameMgr->QuitGame();
                         Dismiss();
                     },
                     {{PopupRequest::kIsDestructive, true},
                      {CommonHUD::kYesText, text("battle/setting/leave")},
                      {CommonHUD::kNoText, text("battle/setting/goOn")}});
}

void BattleSettingPopup::ContinueBattle() {
    if (gameMgr) gameMgr->PauseGame(false);
    Dismiss();
}

void BattleSettingPopup::Init(MainGameMgr& value) {
    gameMgr = &value;
    const Battle& battle = gameMgr->GetBattle();
    btnExit->GetNode().SetActive(!battle.IsRealTime() &&
                                 gameMgr->GetServices().IsTutorialFinished());
    // Shows a notice that the battle continues, because duels can't be paused.
    notPausedNotice->SetActive(battle.IsRealTime());
    if (battle.dungeonLevel) {
        RefreshStar(battle);
    } else {
        rectRuvoGroup->SetAnchoredPosition({rectRuvoGroup->AnchoredPosition().x, 0});
    }

    using enum Def::MainGameTeamLocator;
    constexpr std::array slots = {Left, Mid, Right};
    std::ranges::transform(slots, ruvoList.begin(),
                           [&](auto slot) { return battle.selfTeam.GetCharacterByPos(slot); });
    UpdateBestCommand();
    iconGroup->Init(ruvoList);
    for (std::size_t i = 0; i < ruvoList.size(); ++i) {
        btnRuvoIcons[i]->SetInteractable(ruvoList[i] != nullptr);
    }
    const auto firstCharacter =
        std::ranges::find_if(ruvoList, [](auto* character) { return character != nullptr; });
    ChangeSelect(firstCharacter == ruvoList.end()
                     ? 0
                     : static_cast<std::size_t>(firstCharacter - ruvoList.begin()));
    SetSubtitle(battle);
}

void BattleSettingPopup::RefreshStar(const Battle& battle) {
    const auto& missions = battle.dungeonLevel->dungeonMissions;
    const Def::RewardMask earnedRewards = battle.MissionRewardMask();
    using enum Def::RewardMask;
    constexpr std::array starRewards = {kFirstMissionClear, kSecondRewardClear, kThirdRewardClear};
    for (std::size_t i = 0; i < starRewards.size(); ++i) {
        const bool hasMission = i < missions.size();
        txtStar[i]->GetNode().Parent()->SetActive(hasMission);
        if (hasMission) txtStar[i]->SetText(Def::GetDungeonWinConditionText(missions[i]));
        imgStars[i]->SetActive(HasFlag(earnedRewards, starRewards[i]));
    }
    // Adds the number of remaining balls, if limited, to the text of the first star, which is
    // awarded for the victory.
    if (const auto left = battle.battleClearMgr.RemainingBallCount()) {
        txtStar[0]->SetText(
            Format(LanguageMgr::getText("battle/ballsLeft"), txtStar[0]->GetText(), *left));
    }
    rectStarGroup->SetActive(true);
}

void BattleSettingPopup::UpdateBestCommand() const {
    if (!bestCommand) return;
    RuvoList team;
    // Defeated creatures can't use commands.
    for (const ZeqCharacter* const character : ruvoList) {
        team.push_back(character && !character->IsDead() ? Def::ZeqCharacterToRuvo(*character)
                                                         : nullptr);
    }
    bestCommand->updateBestCommand(team);
}

void BattleSettingPopup::ChangeSelect(std::size_t index) {
    if (selectingIdx == index) return;
    selectingIdx = index;
    iconGroup->ChangeSelecting(index);
    if (!ruvoList[index]) return;
    std::vector<int32_t> skills;
    for (const RuvoSkillData* const skill : ruvoList[index]->GetSkills())
        skills.push_back(skill->id);
    vSkill->UpdateView(skills);
}

void BattleSettingPopup::SetSubtitle(const Battle& battle) {
    using enum Def::GameBattleMode;
    switch (battle.gameMode) {
        case PVE: {
            if (!battle.dungeonLevel) return;
            const DungeonLevelData& level = *battle.dungeonLevel;
            const auto* const chapter = battle.data.GetDungeonChapterData().Find(level.chapter);
            if (!chapter) return;
            const auto& levels = (*chapter)->levels;
            const auto foundLevel = std::ranges::find(levels, level.id, &DungeonLevelData::id);
            // Allows a line break between the two names, but not within them.
            const auto getNonBreakingText = [](std::string_view key, int32_t id) {
                return ReplaceAll(LanguageMgr::getText(Format(key, id)), " ", "\u00a0");
            };
            txtSubtitle->SetText(
                Format("{0} {1}", getNonBreakingText("dungeon/chapter/{0}", level.chapter),
                       Format(getNonBreakingText("dungeon/level/type/{0}", level.nameType),
                              foundLevel - levels.begin() + 1)));
            return;
        }
        case PVPAggression:
            return txtSubtitle->SetText(LanguageMgr::getText("pvp/aggression/title"));
        case PVPRealTime:
            return txtSubtitle->SetText(LanguageMgr::getText("pvp/realtime/title"));
        case PVPRescue:
            return txtSubtitle->SetText(LanguageMgr::getText("pvp/help"));
        case Unknown:
            return;
    }
}

}  // namespace ruvo
