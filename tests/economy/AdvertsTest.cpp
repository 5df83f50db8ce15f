#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Items.h"
#include "economy/model/AdsRemoval.h"
#include "economy/shop/ShopLayer.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Things.h"
#include "tests/connection/SignedIn.h"
#include "tests/screens/AtHome.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct RemovedAdverts : SignedIn {
    RemovedAdverts() : SignedIn("{}") {
        offer.costType = Def::CurrencyType::Gem;
        offer.cost = 240;
        offer.removeAds = true;
    }
    bool AreRemovedFor(const std::string& account, int32_t gems) {
        profile.uuid = account;
        profile.gems = gems;
        SignIn();
        return Service<AdsRemoval>().IsBought();
    }

    ShopData offer;
};

TEST_F(RemovedAdverts, BelongToTheAccountThatHasPaidForThem) {
    AdsRemoval& adverts = Service<AdsRemoval>();
    EXPECT_FALSE(AreRemovedFor("ada", 300));
    adverts.OnSold();
    EXPECT_FALSE(adverts.IsBought()) << "something else was sold";

    // The answer is missed: once the purchase did not arrive, and once it did.
    adverts.Await(offer, 1);
    EXPECT_FALSE(AreRemovedFor("ada", 300));
    adverts.Await(offer, 1);
    EXPECT_TRUE(AreRemovedFor("ada", 60));

    EXPECT_FALSE(AreRemovedFor("bea", 300));
    adverts.Await(offer, 1);
    // It was refused, and honey is bought in its place.
    adverts.Await(ShopData(), 1);
    adverts.OnSold();
    EXPECT_FALSE(adverts.IsBought());
    EXPECT_TRUE(AreRemovedFor("ada", 300));
    adverts.Await(ShopData(), 1);
    EXPECT_TRUE(adverts.IsBought()) << "whoever buys something else has still paid";
}

void LetAnEggHatch(practice::Account& account) {
    HasPlayedForWeeks(account);
    auto& egg = account.profile.ruvos->emplace_back(
        practice::MakeRuvo(1, account.Id(), RuvoStatus::kLocateHatch));
    egg->hatchTimeStamp = practice::Now() + 100 * 3600;
}

TEST_F(AtHome, AVideoCountsWhenItIsOverThoughAnotherNetworkHasFailed) {
    Enter(LetAnEggHatch);
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    const int64_t end = egg->HatchTimeStamp();
    Open<UIBaseView>(Def::GameHatchLayer);
    const auto watch = [&] {
        app.PlayFor(0.5);
        finger.Tap("UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton");
        app.PlayFor(0.5);
        finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    };
    watch();
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().underWay.IsAwaited()) << "it was broken off";
    HUDController::DismissLoadingHUD();
    watch();
    for (const auto result : {AdsResult::Failed, AdsResult::Finish}) {
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
    }
    PlayUntil([&] { return egg->HatchTimeStamp() < end; });
}

TEST_F(AtHome, WhoBuysTheAdvertsOffGetsRewardsAtOnce) {
    Enter(LetAnEggHatch);
    GlobalAdsManager::Instance().Initialize();
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    const int64_t end = egg->HatchTimeStamp();
    const int32_t gems = Me().Gems();

    auto& shop =
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Package}});
    GridView& offers = *shop.GetNode().Find("Container/PackageLayer")->GetBelow<GridView>();
    offers.ScrollToBottom();
    app.PlayFor(0.5);
    Shoot("shop-no-adverts");
    finger.Tap(*offers.GetCell(2)->GetNode().Find("Cost/btnBuy"));
    app.PlayFor(1);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    PlayUntil([&] { return Me().Gems() < gems; });
    app.PlayFor(1);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");

    Open<UIBaseView>(Def::GameHatchLayer);
    app.PlayFor(0.5);
    finger.Tap("UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton");
    app.PlayFor(0.5);
    Shoot("hatch-no-adverts");
    bool isAdvertShown = false;
    const Subscription hearing =
        HUDController::Instance().OnPushHUD.Subscribe([&](const HUD& shown) {
            isAdvertShown |= dynamic_cast<const AdvertHUD*>(&shown) != nullptr;
        });
    finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    PlayUntil([&] { return isAdvertShown || egg->HatchTimeStamp() < end; });
    app.PlayFor(0.5);
    EXPECT_FALSE(isAdvertShown);
}

}  // namespace
}  // namespace ruvo
