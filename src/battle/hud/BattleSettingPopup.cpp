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
    const host::Node* const strip =
        Def::CreateGameCell("Prefab/Cell/BestCommandCommon", *bestCommandLocator);
    bestCommand = strip ? strip->Get<CommonBestCommandUI>() : nullptr;
    for (std::size_t i = 0; i < btnRuvoIcons.size(); ++i) {
        Listen(btnRuvoIcons[i]->Clicked, [this, i] { ChangeSelect(i); });
    }
}

void BattleSettingPopup::ShowLeaveConfirmation() {
    const auto text = [](std::string_view key) { return LanguageMgr::getText(key); };
    std::string price = text("battle/confirm/exit");
    // Rescues don't cost life points.
    if (game && game->GetBattle().gameMode != Def::GameBattleMode::PVPRescue) {
        price += "\n" + text("battle/confirm/lifePoints");
    }
    ShowConfirmation(*this, "battle/confirm/title", price,
                     [this] {
                         if (game) game->QuitGame();
                         Dismiss();
                     },
                     {{PopupRequest::kIsDanger, true},
                      {CommonHUD::kYesText, text("battle/setting/leave")},
                      {CommonHUD::kNoText, text("battle/setting/goOn")}});
}

void BattleSettingPopup::ContinueBattle() {
    if (game) game->PauseGame(false);
    Dismiss();
}

void BattleSettingPopup::Init(MainGameMgr& value) {
    game = &value;
    const Battle& battle = game->GetBattle();
    btnExit->GetNode().SetActive(!battle.IsRealTime() && game->GetServices().IsTutorialFinished());
    // Shows that the battle continues, because duels can't be paused.
    unpausedNotice->SetActive(battle.IsRealTime());
    if (battle.dungeonLevel) {
        RefreshStar(battle);
    } else {
        rectRuvoGroup->SetAnchoredPosition({rectRuvoGroup->AnchoredPosition().x, 0});
    }

    using enum Def::MainGameTeamLocator;
    constexpr std::array places = {Left, Mid, Right};
    std::ranges::transform(places, ruvoList.begin(),
                           [&](auto place) { return battle.selfTeam.GetCharacterByPos(place); });
    UpdateBestCommand();
    iconGroup->Init(ruvoList);
    for (std::size_t i = 0; i < ruvoList.size(); ++i) {
        btnRuvoIcons[i]->SetInteractable(ruvoList[i] != nullptr);
    }
    const auto first = std::ranges::find_if(ruvoList, [](auto* one) { return one != nullptr; });
    ChangeSelect(first == ruvoList.end() ? 0 : static_cast<std::size_t>(first - ruvoList.begin()));
    SetSubtitle(battle);
}

void BattleSettingPopup::RefreshStar(const Battle& battle) {
    const auto& missions = battle.dungeonLevel->dungeonMissions;
    const Def::RewardMask earned = battle.MissionRewardMask();
    using enum Def::RewardMask;
    constexpr std::array stars = {kFirstMissionClear, kSecondRewardClear, kThirdRewardClear};
    for (std::size_t i = 0; i < stars.size(); ++i) {
        const bool isThere = i < missions.size();
        txtStar[i]->GetNode().Parent()->SetActive(isThere);
        if (isThere) txtStar[i]->SetText(Def::GetDungeonWinConditionText(missions[i]));
        imgStars[i]->SetActive(Has(earned, stars[i]));
    }
    // The first star is for the victory, so it also shows how many balls are left.
    if (const auto left = battle.battleClearMgr.BallsLeft()) {
        txtStar[0]->SetText(
            Format(LanguageMgr::getText("battle/ballsLeft"), txtStar[0]->GetText(), *left));
    }
    rectStarGroup->SetActive(true);
}

void BattleSettingPopup::UpdateBestCommand() const {
    if (!bestCommand) return;
    RuvoList team;
    // Defeated creatures can't use commands.
    for (const ZeqCharacter* const one : ruvoList) {
        team.push_back(one && !one->IsDead() ? Def::ZeqCharacterToRuvo(*one) : nullptr);
    }
    bestCommand->updateBestCommand(team);
}

void BattleSettingPopup::ChangeSelect(std::size_t idx) {
    if (selectingIdx == idx) return;
    selectingIdx = idx;
    iconGroup->ChangeSelecting(idx);
    if (!ruvoList[idx]) return;
    std::vector<int32_t> skills;
    for (const RuvoSkillData* const skill : ruvoList[idx]->GetSkills()) skills.push_back(skill->id);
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
            const auto place = std::ranges::find(levels, level.id, &DungeonLevelData::id);
            // Allows a line break between the two names, but not within them.
            const auto whole = [](std::string_view key, int32_t id) {
                return ReplaceAll(LanguageMgr::getText(Format(key, id)), " ", "\u00a0");
            };
            txtSubtitle->SetText(Format("{0} {1}", whole("dungeon/chapter/{0}", level.chapter),
                                        Format(whole("dungeon/level/type/{0}", level.nameType),
                                               place - levels.begin() + 1)));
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
