#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "economy/hatching/HatchUILayer.h"
#include "tests/screens/AtHome.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

struct Breeding : AtHome {
    void Enter() {
        AtHome::Enter([](practice::Account& account) {
            HasPlayedForWeeks(account);
            for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
                account.Take(practice::MakeItem(stone, 5, account.Id()));
            }
        });
    }

    static UIHolder& Screens() { return SceneManager::Instance().getScene()->GetUIHolder(); }
    static bool IsShown(std::string_view screen) {
        return !Screens().IsAnimating() && Screens().Current()->GetNode().Name() == screen;
    }
    void TapIn(std::string_view path) {
        finger.Tap(*Screens().Current()->GetNode().Find(path));
        app.PlayFor(0.5);
    }
    void Answer(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.PlayFor(0.3);
    }

    /// Two parents of different species, of whom the left one decides, and a kept skill.
    void Choose(CoupleUILayer& screen) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        TapIn("Container/ParentL/UIButton");
        Shoot("couple-picker");
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.PlayFor(0.3);
        screen.OnRuvoSelectChanged(ruvos.at(0));
        TapIn("Container/ParentR/UIButton");
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.PlayFor(0.3);
        screen.OnRuvoSelectChanged(ruvos.at(5));
        app.PlayFor(0.5);
        Shoot("couple-parents");
        TapIn("Container/PetChooseType/UIButton");
        TapIn("Container/SkillGroup/1");
    }
    void Breed() {
        TapIn("Container/CostGroup/btnConfirm");
        Shoot("couple-confirm");
        Answer("BtnYes");
        PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
    }
    void WatchFilm() {
        PlayUntil([] { return !SceneManager::Instance().HasCutScene(); });
        app.PlayFor(0.5);
    }
};

TEST_F(Breeding, AnEggIsBredDrawnAnewAcceptedAndHatched) {
    Enter();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    Shoot("couple-empty");
    Choose(couple);
    Shoot("couple-full");
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    Breed();
    EXPECT_EQ(Me().Money(), coins - 1000);
    EXPECT_EQ(Me().Gems(), gems - 5);
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    EXPECT_TRUE(SceneManager::Instance().HasCutScene());
    WatchFilm();
    Shoot("reroll");

    const int32_t before = Me().Gems();
    TapIn("Container/FunctionGroup/Reroll/btnConfirm");
    Answer("BtnYes");
    const auto* const label =
        Screens().Current()->GetNode().Find("Container/FunctionGroup/Reroll/RerollLabel");
    PlayUntil([&] { return label->Get<UIText>()->GetText().ends_with("2/3"); });
    EXPECT_EQ(Me().Gems(), before - 5);
    app.PlayFor(0.2);
    Shoot("reroll-again");
    EXPECT_TRUE(Screens().Current()->OnBackPressed());

    TapIn("Container/btnConfirm");
    PlayUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    app.PlayFor(0.6);
    Shoot("reroll-accepted");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    PlayUntil([] { return IsShown(Def::GameHatchLayer); });
    EXPECT_EQ(game.OnServer().profile.lastCoupleRecord, std::nullopt);

    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& hatchery = dynamic_cast<HatchUILayer&>(*Screens().Current());
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    Shoot("hatch-picker");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.PlayFor(0.3);
    hatchery.OnRuvoSelectChanged(egg);
    PlayUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
    app.PlayFor(0.2);
    Shoot("hatch-waiting");
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    Shoot("hatch-boost");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    PlayUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.PlayFor(1.2);
    Shoot("hatch-ready");
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    PlayUntil([&] { return egg->Status() == RuvoStatus::kLocateUnknown; });
    PlayUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
    app.PlayFor(4);
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.PlayFor(0.5);
    EXPECT_TRUE(IsShown(Def::GameHatchLayer));
    Shoot("hatch-empty");
}

}  // namespace
}  // namespace ruvo
