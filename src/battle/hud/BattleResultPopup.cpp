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

/// Seconds until the player can go on.
constexpr float shortCooldown = 0.5f, BUTTON_COOLDOWN_TIME = 2;
/// How far the camera slides aside between two creatures.
constexpr float ENV_CAM_MOVE_DIS = 4;

Def::GameBattleMode Mode() {
    return MainGameMgr::Instance().GetBattle().gameMode;
}

/// The screen on which the player has chosen the battle, and may choose the next.
std::string_view ListOfBattles(Def::GameBattleMode mode) {
    switch (mode) {
        case Def::GameBattleMode::PVE:
            return Def::DungeonSelectLayer;
        case Def::GameBattleMode::PVPAggression:
            return Def::GameAggressionLayer;
        default:
            return Def::GameInvitationLayer;
    }
}

/// Only one rival was left, and that one was weak.
bool WasClose() {
    const auto& rivals = MainGameMgr::Instance().GetBattle().enemyTeam;
    const Fielded living = rivals.GetNotDeadCharacters();
    return rivals.BackUpCharacters().empty() && living.size() == 1 &&
           living[0]->HP() < living[0]->MaxHP() / 2;
}

/// Why nobody has won, or what helps next time.
const char* ReasonOrAdvice(bool isDraw) {
    const Battle& battle = MainGameMgr::Instance().GetBattle();
    if (isDraw) {
        const bool isUndecided = !battle.selfTeam.IsAllDead() && !battle.enemyTeam.IsAllDead();
        const bool wasLastRound = battle.currentRound >= battle.maxRound;
        return isUndecided && wasLastRound ? "battle/result/lastRound" : "battle/result/drawn";
    }
    // Nobody can pause there.
    if (battle.IsRealTime()) return "battle/result/duelAdvice";
    const BattleClearManager& goal = battle.battleClearMgr;
    if (goal.BallsLeft() == 0) return "battle/result/noBalls";
    const bool wasTooSlow = goal.Defeat(battle) && !battle.selfTeam.IsAllDead();
    return wasTooSlow ? "battle/result/lastRound" : "battle/result/advice";
}

/// Moves an object along one axis of its place.
void SetX(host::Node& node, float x) {
    Vector3 place = node.transform.Position();
    place.x = x;
    node.transform.SetPosition(place);
}

}  // namespace

void BattleResultPopup::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    Listen(stars->Reported, [this](const host::Animator::Report& report) {
        const bool isEntry = report.kind == host::Animator::Report::Kind::Entry;
        if (isEntry && report.state.name == "Landed") OnRewardsSeen();
    });
    levelUpCover->SetActive(false);
    // The guide stands there, and asks for a tap himself.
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
        // The largest ones jump for joy, too.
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
        const int32_t before = ruvo->RuvoData().GetLevel(Difference(ruvo->Exp(), gain.exp));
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
            // What will hatch from it stays a secret.
            id = Service<StaticDataContainer>()
                     .GetItemData(Def::ItemCategory::Egg, item.extra->FindEggRate())
                     .id;
        }
        cells.push_back({id, item.quantity});
    }
    return cells;
}

void BattleResultPopup::Init() {
    // Like a screen it lies below all other popups, and the guide speaks in front of it.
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
    if (s != Rewards || !data.isWin || Mode() != Def::GameBattleMode::PVE) OnRewardsSeen();
    switch (s) {
        case Rewards:
            return ShowRewards();
        case SlideToExperience:
            // The window may have another size by now.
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
    lost->SetActive(!data.isWin);
    const auto letGoOn = [this] { Start(SetConfirmCooldown(shortCooldown)); };
    if (!data.isWin) {
        ShowLost();
        return letGoOn();
    }
    if (Mode() == Def::GameBattleMode::PVPRescue) txtTitle->SetLangKey("battle/result/freed");
    ShowHeroes();
    itemGroup->SetData(gridViewData, Mode(), data.rewardMask, letGoOn);
    itemGroup->GetNode().SetActive(true);
    ruvoGroup->SetData(data.ruvoExp);
    ruvoGroup->GetNode().SetActive(false);
    pageHandle->SetAnchoredPosition({0, pageHandle->AnchoredPosition().y});
}

void BattleResultPopup::ShowLost() {
    if (data.isDraw) {
        txtLost->SetLangKey("battle/draw");
    } else if (WasClose()) {
        txtLost->SetLangKey("battle/result/lost");
    }
    txtAdvice->SetLangKey(ReasonOrAdvice(data.isDraw));
    if (data.deltaTrophies < 0) {
        const std::string trophies = LanguageMgr::getText("battle/result/trophiesLost");
        txtAdvice->SetText(Format(trophies, -data.deltaTrophies) + "\n" + txtAdvice->GetText());
    }
}

void BattleResultPopup::ShowHeroes() {
    const auto& owned = Me().Ruvos();
    float places = 0, seen = 0;
    for (std::size_t i = 0; i < heroes.size(); ++i) {
        const auto ruvo = i < data.ruvoExp.size() ? owned.getRuvo(data.ruvoExp[i].ruvoid) : nullptr;
        host::Node& hero = heroes[i]->GetNode();
        hero.SetActive(ruvo != nullptr);
        if (!ruvo) continue;
        heroes[i]->SetRuvo(ruvo->PID());
        places += host::RectTransform::Of(hero.Parent())->AnchoredPosition().x;
        ++seen;
    }
    // Two stand on both sides of the middle.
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
        return host::MoveInWorldTo(camera, place, 0.2f);
    };
    host::Play(slideTo(ENV_CAM_MOVE_DIS).Then([this, &camera, ruvo = members[idx].ruvo] {
        env->SetDisplayRuvo(*ruvo, true, false);
        stagePicture->SetTexture(env->ViewCamera().picture);
        stagePicture->GetNode().SetActive(true);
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
    SceneManager::Instance().backScene({{WufScene::kPushUI, ListOfBattles(Mode())}});
}

}  // namespace ruvo
