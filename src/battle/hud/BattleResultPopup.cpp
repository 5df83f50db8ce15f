#include "battle/hud/BattleResultPopup.h"

#include "base/Numbers.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/WorldTweens.h"
#include "host/ui/Tweens.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/GetAssetsUtils.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

/// Seconds until the player can continue.
constexpr float shortCooldown = 0.5f, BUTTON_COOLDOWN_TIME = 2;
/// The distance that the camera slides to switch between creatures.
constexpr float ENV_CAM_MOVE_DIS = 4;

Def::GameBattleMode Mode() {
    return MainGameMgr::Instance().GetBattle().gameMode;
}

/// Returns the screen from which battles of this mode are started.
std::string_view ScreenAfterBattle(Def::GameBattleMode mode) {
    switch (mode) {
        case Def::GameBattleMode::PVE:
            return Def::DungeonSelectLayer;
        case Def::GameBattleMode::PVPAggression:
            return Def::GameAggressionLayer;
        default:
            return Def::GameInvitationLayer;
    }
}

/// True if only one enemy was left, with less than half of its HP.
bool WasNarrowDefeat() {
    const auto& rivals = MainGameMgr::Instance().GetBattle().enemyTeam;
    const FieldCharacters living = rivals.GetNotDeadCharacters();
    return rivals.BackUpCharacters().empty() && living.size() == 1 &&
           living[0]->HP() < living[0]->MaxHP() / 2;
}

/// Returns the localisation key for the reason for a draw, or for advice after a defeat.
const char* GetResultHintKey(bool isDraw) {
    const Battle& battle = MainGameMgr::Instance().GetBattle();
    if (isDraw) {
        const bool isUndecided = !battle.selfTeam.IsAllDead() && !battle.enemyTeam.IsAllDead();
        const bool wasLastRound = battle.currentRound >= battle.maxRound;
        return isUndecided && wasLastRound ? "battle/result/lastRound" : "battle/result/drawn";
    }
    // The usual advice is to pause, which isn't possible in duels.
    if (battle.IsRealTime()) return "battle/result/duelAdvice";
    const BattleClearManager& goal = battle.battleClearMgr;
    if (goal.BallsLeft() == 0) return "battle/result/noBalls";
    const bool wasTooSlow = goal.Defeat(battle) && !battle.selfTeam.IsAllDead();
    return wasTooSlow ? "battle/result/lastRound" : "battle/result/advice";
}

void SetX(host::Node& node, float x) {
    Vector3 place = node.transform.Position();
    place.x = x;
    node.transform.SetPosition(place);
}

}  // namespace

void BattleResultPopup::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    Listen(starAnimator->StateUpdated, [this](const host::Animator::StateEvent& report) {
        const bool isEntry = report.kind == host::Animator::StateEvent::Kind::Entry;
        if (isEntry && report.state.name == "Landed") OnRewardsShown();
    });
    levelUpCover->SetActive(false);
    // Hides the tip while the tutorial's guide is visible, because both appear in the same place.
    auto& guide = Service<TutorialMgr>();
    Listen(guide.OnShowStep, [this] { nextTip->SetAlpha(0); });
    Listen(guide.OnRelease, [this] { nextTip->SetAlpha(1); });
}

void BattleResultPopup::PreloadAssets(const RuvoList& team) {
    if (!env) {
        auto& sets = EnvReplaceMgr::Instance();
        sets.PushEnv("GameCharacterInfoLayer");
        env = dynamic_cast<CharStutasReplaceEnv*>(sets.GetCurrent());
        if (!env) return;
        host::Camera& camera = env->ViewCamera();
        camera.depth = 10;
        camera.hasSky = false;
        camera.background.reset();
        // Fits the largest creatures, even when they jump for joy.
        camera.fieldOfView = 47;
    }
    env->PreloadRuvo(team);
    env->Hide();
    const auto* const effect = GetAssetsUtils::GetAsset<BattleResultLevelUpEffect>(
        "Prefab/effect/StaticEffect/eff_level_up");
    if (!effect || levelupEffect) return;
    levelupEffect = &Clone(*effect, &env->CharLocator());
    levelupEffect->GetNode().SetActive(false);
}

void BattleResultPopup::setData(const Dictionary& datas) {
    auto result = datas.Get(kResultData);
    if (!result) return;
    data = std::move(*result);
    gridViewData = GenerateItemData(data);
    members.clear();
    const auto& owned = Me().Ruvos();
    for (const RuvoExp& gain : data.ruvoExp) {
        const auto ruvo = owned.getRuvo(gain.ruvoid);
        if (!ruvo) continue;
        const int32_t before = ruvo->RuvoData().GetLevel(SaturatingSubtract(ruvo->Exp(), gain.exp));
        if (before != ruvo->Level()) members.push_back({ruvo, gain.exp});
    }
}

std::vector<BattleResultPopup::ItemData> BattleResultPopup::GenerateItemData(
    const BattleResultData& result) {
    std::vector<ItemData> cells;
    if (result.deltaTrophies > 0) cells.push_back({Def::TrophyItemId, result.deltaTrophies});
    for (const ItemInstance& item : result.items) {
        int32_t id = item.id;
        if (item.extra && item.extra->Status() == RuvoStatus::kLocateEgg) {
            // Shows a generic egg, so as not to reveal what will hatch.
            id = Service<StaticDataContainer>()
                     .GetItemData(Def::ItemCategory::Egg, item.extra->FindEggRate())
                     .id;
        }
        cells.push_back({id, item.quantity});
    }
    return cells;
}

void BattleResultPopup::Init() {
    // Places the result behind all other popups and the tutorial's guide.
    ChangeSortingOrder(0);
    RefreshPosition();
    displayRuvoIdx = 0;
    ChangeStep(Rewards);
}

void BattleResultPopup::RefreshPosition() {
    const Vector2 size(Trans2D().Width(), pageHandle->Height());
    for (host::RectTransform* const rect :
         {&*pageHandle, &itemGroup->rectTran(), &ruvoGroup->rectTran()}) {
        rect->SetSize(size);
    }
    host::RectTransform& second = ruvoGroup->rectTran();
    second.SetAnchoredPosition({size.x, second.AnchoredPosition().y});
}

void BattleResultPopup::ChangeStep(int32_t s) {
    confirmBtnCooldown = true;
    step = s;
    nextTip->GetNode().SetActive(false);
    if (s != Rewards || !data.isWin || Mode() != Def::GameBattleMode::PVE) OnRewardsShown();
    switch (s) {
        case Rewards:
            return ShowRewards();
        case SlideToExperience:
            // The window may have been resized.
            RefreshPosition();
            ruvoGroup->GetNode().SetActive(true);
            return MovePageHandle(1);
        case Experience:
            Start(DelayCallRuvoExp());
            return itemGroup->GetNode().SetActive(false);
        case NewLevels:
            return ShowLevelUp();
        default:
            return EndDisplay();
    }
}

void BattleResultPopup::ShowRewards() {
    pageHandle->GetNode().SetActive(data.isWin);
    rectTitle->SetActive(data.isWin);
    defeatPanel->SetActive(!data.isWin);
    const auto letGoOn = [this] { Start(SetConfirmCooldown(shortCooldown)); };
    if (!data.isWin) {
        ShowDefeat();
        return letGoOn();
    }
    if (Mode() == Def::GameBattleMode::PVPRescue) txtTitle->SetLangKey("battle/result/freed");
    ShowTeamPortraits();
    itemGroup->SetData(gridViewData, Mode(), data.rewardMask, letGoOn);
    itemGroup->GetNode().SetActive(true);
    ruvoGroup->SetData(data.ruvoExp);
    ruvoGroup->GetNode().SetActive(false);
    pageHandle->SetAnchoredPosition({0, pageHandle->AnchoredPosition().y});
}

void BattleResultPopup::ShowDefeat() {
    if (data.isDraw) {
        txtDefeat->SetLangKey("battle/draw");
    } else if (WasNarrowDefeat()) {
        txtDefeat->SetLangKey("battle/result/lost");
    }
    txtAdvice->SetLangKey(GetResultHintKey(data.isDraw));
    if (data.deltaTrophies < 0) {
        const std::string trophies = LanguageMgr::getText("battle/result/trophiesLost");
        txtAdvice->SetText(Format(trophies, -data.deltaTrophies) + "\n" + txtAdvice->GetText());
    }
}

void BattleResultPopup::ShowTeamPortraits() {
    const auto& owned = Me().Ruvos();
    float places = 0, seen = 0;
    for (std::size_t i = 0; i < teamPortraits.size(); ++i) {
        const auto ruvo = i < data.ruvoExp.size() ? owned.getRuvo(data.ruvoExp[i].ruvoid) : nullptr;
        host::Node& hero = teamPortraits[i]->GetNode();
        hero.SetActive(ruvo != nullptr);
        if (!ruvo) continue;
        teamPortraits[i]->SetRuvo(ruvo->PID());
        places += host::RectTransform::Of(hero.Parent())->AnchoredPosition().x;
        ++seen;
    }
    // Centres the team if it isn't complete.
    team->SetAnchoredPosition({seen > 0 ? -places / seen : 0, 0});
}

void BattleResultPopup::ShowLevelUp() {
    if (displayRuvoIdx >= members.size()) return ChangeStep(step + 1);
    if (!ruvoExpHud) {
        ruvoExpHud = OpenPopup<BattleResultPopupCharHUD>();
        if (env) env->Show();
        levelUpCover->SetActive(true);
    }
    ChangeRuvoDisplay(displayRuvoIdx++);
    Start(SetConfirmCooldown(BUTTON_COOLDOWN_TIME));
}

host::Routine BattleResultPopup::SetConfirmCooldown(float seconds) {
    confirmBtnCooldown = true;
    co_await host::Seconds(seconds);
    confirmBtnCooldown = false;
    nextTip->GetNode().SetActive(true);
}

void BattleResultPopup::MovePageHandle(int32_t page) {
    const float x = static_cast<float>(-page) * pageHandle->Width();
    host::Play(host::MoveX(*pageHandle, x, 0.3f).Ease(host::Ease::OutSine).Then([this] {
        ChangeStep(step + 1);
    }));
}

host::Routine BattleResultPopup::DelayCallRuvoExp() {
    co_await host::Seconds(0.3);
    ruvoGroup->StartExpAnimation([this] { Start(SetConfirmCooldown(shortCooldown)); });
}

void BattleResultPopup::OnClickConfirm() {
    if (confirmBtnCooldown) return ruvoGroup->SkipExpAnimation();
    if (!data.isWin) return ChangeStep(-1);
    const bool isLevelUpNext = displayRuvoIdx < members.size() && step >= Experience;
    ChangeStep(isLevelUpNext ? NewLevels : step + 1);
}

void BattleResultPopup::ChangeRuvoDisplay(std::size_t idx) {
    if (ruvoExpHud) ruvoExpHud->Clear();
    const auto showDetails = [this, next = members[idx]] {
        if (!ruvoExpHud) return;
        ruvoExpHud->SetDisplay(next.ruvo, next.gainedExp,
                               [this](bool isEnd) { OnRuvoExpAnimationEnd(isEnd); });
    };
    if (!env) return showDetails();
    host::Node& camera = env->ViewCamera().GetNode();
    SetX(camera, 0);
    const auto slideTo = [&camera](float x) {
        Vector3 place = camera.transform.WorldPosition();
        place.x = x;
        return host::MoveToWorldPosition(camera, place, 0.2f);
    };
    host::Play(slideTo(ENV_CAM_MOVE_DIS).Then([this, &camera, ruvo = members[idx].ruvo] {
        env->SetDisplayRuvo(*ruvo, true, false);
        environmentImage->SetTexture(env->ViewCamera().renderTarget);
        environmentImage->GetNode().SetActive(true);
        SetX(camera, -ENV_CAM_MOVE_DIS);
    }));
    host::Play(host::Pause(camera, 0.3f), slideTo(0).Then(showDetails));
}

void BattleResultPopup::OnRuvoExpAnimationEnd(bool isEndAnimation) {
    if (!isEndAnimation) return;
    if (levelupEffect) {
        levelupEffect->GetNode().SetActive(true);
        levelupEffect->PlayEffect();
    }
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::EXP_fx);
    if (env && env->CurrentRuvo()) {
        env->CurrentRuvo()->PlayAnimation(Def::AnimatType::Win, true);
    }
}

void BattleResultPopup::EndDisplay() {
    SceneManager::Instance().backScene({{WufScene::kPushUI, ScreenAfterBattle(Mode())}});
}

}  // namespace ruvo
