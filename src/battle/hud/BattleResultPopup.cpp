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

/// The cooldown before the player can continue, in seconds.
constexpr float shortCooldown = 0.5f, BUTTON_COOLDOWN_TIME = 2;
/// The distance that the camera slides when it switches to another creature.
constexpr float ENV_CAM_MOVE_DIS = 4;

Def::GameBattleMode Mode() {
    return MainGameMgr::Instance().GetBattle().gameMode;
}

/// Returns the screen from which battles of this mode are started.
std::string_view GetScreenAfterBattle(Def::GameBattleMode mode) {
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
    const auto& enemies = MainGameMgr::Instance().GetBattle().enemyTeam;
    const FieldCharacters survivors = enemies.GetNotDeadCharacters();
    return enemies.BackUpCharacters().empty() && survivors.size() == 1 &&
           survivors[0]->HP() < survivors[0]->MaxHP() / 2;
}

/// Returns the localisation key for the reason for a draw or defeat, or for advice after a defeat.
const char* GetResultHintKey(bool isDraw) {
    const Battle& battle = MainGameMgr::Instance().GetBattle();
    if (isDraw) {
        const bool isUndecided = !battle.selfTeam.IsAllDead() && !battle.enemyTeam.IsAllDead();
        const bool wasLastRound = battle.currentRound >= battle.maxRound;
        return isUndecided && wasLastRound ? "battle/result/lastRound" : "battle/result/drawn";
    }
    // The usual advice is to pause, which isn't possible in duels.
    if (battle.IsRealTime()) return "battle/result/duelAdvice";
    const BattleClearManager& clearMgr = battle.battleClearMgr;
    if (clearMgr.RemainingBallCount() == 0) return "battle/result/noBalls";
    const bool wasTooSlow = clearMgr.Defeat(battle) && !battle.selfTeam.IsAllDead();
    return wasTooSlow ? "battle/result/lastRound" : "battle/result/advice";
}

void SetX(host::Node& node, float x) {
    Vector3 position = node.transform.Position();
    position.x = x;
    node.transform.SetPosition(position);
}

}  // namespace

void BattleResultPopup::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    Listen(starAnimator->StateUpdated, [this](const host::Animator::StateEvent& event) {
        const bool isEntry = event.kind == host::Animator::StateEvent::Kind::Entry;
        if (isEntry && event.state.name == "Landed") OnStepShown();
    });
    levelUpCover->SetActive(false);
    // Hides the tip while the tutorial's guide is visible, because both appear in the same place.
    auto& tutorial = Service<TutorialMgr>();
    Listen(tutorial.OnShowStep, [this] { nextTip->SetAlpha(0); });
    Listen(tutorial.OnUnlockControls, [this] { nextTip->SetAlpha(1); });
}

void BattleResultPopup::PreloadAssets(const RuvoList& team) {
    if (!environment) {
        auto& environments = EnvReplaceMgr::Instance();
        environments.PushEnv("GameCharacterInfoLayer");
        environment = dynamic_cast<CharStutasReplaceEnv*>(environments.GetCurrent());
        if (!environment) return;
        host::Camera& camera = environment->ViewCamera();
        camera.sortingOrder = 10;
        camera.drawsSky = false;
        camera.background.reset();
        // Leaves room for the largest creatures, even when they jump in their victory animation.
        camera.fieldOfView = 47;
    }
    environment->PreloadRuvo(team);
    environment->Hide();
    const auto* const effect = GetAssetsUtils::GetAsset<BattleResultLevelUpEffect>(
        "Prefab/effect/StaticEffect/eff_level_up");
    if (!effect || levelupEffect) return;
    levelupEffect = &Clone(*effect, &environment->CharLocator());
    levelupEffect->GetNode().SetActive(false);
}

void BattleResultPopup::setData(const Dictionary& datas) {
    auto result = datas.Get(kResultData);
    if (!result) return;
    data = std::move(*result);
    gridViewData = GenerateItemData(data);
    members.clear();
    const auto& ownedRuvos = Me().Ruvos();
    for (const RuvoExp& gain : data.ruvoExp) {
        const auto ruvo = ownedRuvos.getRuvo(gain.ruvoid);
        if (!ruvo) continue;
        const int32_t previousLevel =
            ruvo->RuvoData().GetLevel(SaturatingSubtract(ruvo->Exp(), gain.exp));
        if (previousLevel != ruvo->Level()) members.push_back({ruvo, gain.exp});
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
    // Draws the result below all other popups and the tutorial's guide.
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
    host::RectTransform& secondPage = ruvoGroup->rectTran();
    secondPage.SetAnchoredPosition({size.x, secondPage.AnchoredPosition().y});
}

void BattleResultPopup::ChangeStep(int32_t newStep) {
    confirmBtnCooldown = true;
    step = newStep;
    nextTip->GetNode().SetActive(false);
    if (newStep != Rewards || !data.isWin || Mode() != Def::GameBattleMode::PVE) OnStepShown();
    switch (newStep) {
        case Rewards:
            return ShowRewards();
        case ExperienceTransition:
            // The window may have been resized.
            RefreshPosition();
            ruvoGroup->GetNode().SetActive(true);
            return MovePageHandle(1);
        case Experience:
            Start(DelayCallRuvoExp());
            return itemGroup->GetNode().SetActive(false);
        case LevelUps:
            return ShowLevelUp();
        default:
            return EndDisplay();
    }
}

void BattleResultPopup::ShowRewards() {
    pageHandle->GetNode().SetActive(data.isWin);
    rectTitle->SetActive(data.isWin);
    defeatPanel->SetActive(!data.isWin);
    const auto startCooldown = [this] { Start(SetConfirmCooldown(shortCooldown)); };
    if (!data.isWin) {
        ShowDefeat();
        return startCooldown();
    }
    if (Mode() == Def::GameBattleMode::PVPRescue) txtTitle->SetTextKey("battle/result/freed");
    ShowTeamPortraits();
    itemGroup->SetData(gridViewData, Mode(), data.rewardMask, startCooldown);
    itemGroup->GetNode().SetActive(true);
    ruvoGroup->SetData(data.ruvoExp);
    ruvoGroup->GetNode().SetActive(false);
    pageHandle->SetAnchoredPosition({0, pageHandle->AnchoredPosition().y});
}

void BattleResultPopup::ShowDefeat() {
    if (data.isDraw) {
        defeatText->SetTextKey("battle/draw");
    } else if (WasNarrowDefeat()) {
        defeatText->SetTextKey("battle/result/lost");
    }
    adviceText->SetTextKey(GetResultHintKey(data.isDraw));
    if (data.deltaTrophies < 0) {
        const std::string trophies = LanguageMgr::getText("battle/result/trophiesLost");
        adviceText->SetText(Format(trophies, -data.deltaTrophies) + "\n" + adviceText->GetText());
    }
}

void BattleResultPopup::ShowTeamPortraits() {
    const auto& ownedRuvos = Me().Ruvos();
    float totalX = 0, visibleCount = 0;
    for (std::size_t i = 0; i < teamPortraits.size(); ++i) {
        const auto ruvo =
            i < data.ruvoExp.size() ? ownedRuvos.getRuvo(data.ruvoExp[i].ruvoid) : nullptr;
        host::Node& portrait = teamPortraits[i]->GetNode();
        portrait.SetActive(ruvo != nullptr);
        if (!ruvo) continue;
        teamPortraits[i]->SetRuvo(ruvo->SpeciesId());
        totalX += host::RectTransform::Of(portrait.Parent())->AnchoredPosition().x;
        ++visibleCount;
    }
    // Centres the team if it isn't complete.
    team->SetAnchoredPosition({visibleCount > 0 ? -totalX / visibleCount : 0, 0});
}

void BattleResultPopup::ShowLevelUp() {
    if (displayRuvoIdx >= members.size()) return ChangeStep(step + 1);
    if (!ruvoExpHud) {
        ruvoExpHud = OpenPopup<BattleResultPopupCharHUD>();
        if (environment) environment->Show();
        levelUpCover->SetActive(true);
    }
    ChangeRuvoDisplay(displayRuvoIdx++);
    Start(SetConfirmCooldown(BUTTON_COOLDOWN_TIME));
}

host::Coroutine BattleResultPopup::SetConfirmCooldown(float seconds) {
    confirmBtnCooldown = true;
    co_await host::Seconds(seconds);
    confirmBtnCooldown = false;
    nextTip->GetNode().SetActive(true);
}

void BattleResultPopup::MovePageHandle(int32_t page) {
    const float targetX = static_cast<float>(-page) * pageHandle->Width();
    host::Play(host::MoveX(*pageHandle, targetX, 0.3f).Ease(host::Ease::OutSine).Then([this] {
        ChangeStep(step + 1);
    }));
}

host::Coroutine BattleResultPopup::DelayCallRuvoExp() {
    co_await host::Seconds(0.3);
    ruvoGroup->StartExpAnimation([this] { Start(SetConfirmCooldown(shortCooldown)); });
}

void BattleResultPopup::OnClickConfirm() {
    if (confirmBtnCooldown) return ruvoGroup->SkipExpAnimation();
    if (!data.isWin) return ChangeStep(-1);
    const bool isLevelUpNext = displayRuvoIdx < members.size() && step >= Experience;
    ChangeStep(isLevelUpNext ? LevelUps : step + 1);
}

void BattleResultPopup::ChangeRuvoDisplay(std::size_t index) {
    if (ruvoExpHud) ruvoExpHud->Clear();
    const auto showDetails = [this, next = members[index]] {
        if (!ruvoExpHud) return;
        ruvoExpHud->SetDisplay(next.ruvo, next.gainedExp,
                               [this](bool isEnd) { OnRuvoExpAnimationEnd(isEnd); });
    };
    if (!environment) return showDetails();
    host::Node& camera = environment->ViewCamera().GetNode();
    SetX(camera, 0);
    const auto slideTo = [&camera](float x) {
        Vector3 position = camera.transform.WorldPosition();
        position.x = x;
        return host::MoveToWorldPosition(camera, position, 0.2f);
    };
    host::Play(slideTo(ENV_CAM_MOVE_DIS).Then([this, &camera, ruvo = members[index].ruvo] {
        environment->SetDisplayRuvo(*ruvo, true, false);
        environmentImage->SetTexture(environment->ViewCamera().renderTarget);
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
    if (environment && environment->CurrentRuvo()) {
        environment->CurrentRuvo()->PlayAnimation(Def::AnimatType::Win, true);
    }
}

void BattleResultPopup::EndDisplay() {
    SceneManager::Instance().backScene({{WufScene::kPushUI, GetScreenAfterBattle(Mode())}});
}

}  // namespace ruvo
