#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Items.h"
#include "economy/model/AdsRemoval.h"
#include "economy/shop/ShopLayer.h"
#include "player/model/ProfileManager.h"
#include "practice-server/GameObjects.h"
#include "tests/connection/SignedInFixture.h"
#include "tests/screens/GameWithServer.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct AdRemovalPurchase : SignedInFixture {
    AdRemovalPurchase() : SignedInFixture("{}") {
        offer.costType = Def::CurrencyType::Gem;
        offer.cost = 240;
        offer.removeAds = true;
    }
    bool IsAdFree(const std::string& accountId, int32_t gems) {
        profile.uuid = accountId;
        profile.gems = gems;
        SignIn();
        return Service<AdsRemoval>().IsPurchased();
    }

    ShopData offer;
};

TEST_F(AdRemovalPurchase, AppliesOnlyToPurchasingAccount) {
    AdsRemoval& adverts = Service<AdsRemoval>();
    EXPECT_FALSE(IsAdFree("ada", 300));
    adverts.OnPurchaseConfirmed();
    EXPECT_FALSE(adverts.IsPurchased()) << "another offer was bought";

    // The response is lost twice: the first purchase never reaches the server, but the second one
    // does.
    adverts.OnPurchaseRequested(offer, 1);
    EXPECT_FALSE(IsAdFree("ada", 300));
    adverts.OnPurchaseRequested(offer, 1);
    EXPECT_TRUE(IsAdFree("ada", 60));

    EXPECT_FALSE(IsAdFree("bea", 300));
    adverts.OnPurchaseRequested(offer, 1);
    // The purchase was rejected, and the player buys honey instead.
    adverts.OnPurchaseRequested(ShopData(), 1);
    adverts.OnPurchaseConfirmed();
    EXPECT_FALSE(adverts.IsPurchased());
    EXPECT_TRUE(IsAdFree("ada", 300));
    adverts.OnPurchaseRequested(ShopData(), 1);
    EXPECT_TRUE(adverts.IsPurchased()) << "buying another offer doesn't undo the purchase";
}

void AddHatchingEgg(practice::Account& account) {
    AddWeeksOfProgress(account);
    auto& egg = account.profile.ruvos->emplace_back(
        practice::MakeRuvo(1, account.Id(), RuvoStatus::kLocateHatch));
    egg->hatchTime = practice::Now() + 100 * 3600;
}

TEST_F(GameWithServer, WatchedAdvertIsRewardedAfterNetworkFailure) {
    StartGame(AddHatchingEgg);
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    const int64_t hatchTime = egg->HatchTimeStamp();
    Open<UIBaseView>(Def::GameHatchLayer);
    const auto watchAdvert = [&] {
        app.RunFor(0.5);
        finger.Tap("UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton");
        app.RunFor(0.5);
        finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    };
    watchAdvert();
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "the advert was skipped";
    HUDController::DismissLoadingHUD();
    watchAdvert();
    for (const auto result : {AdsResult::Failed, AdsResult::Finish}) {
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
    }
    RunUntil([&] { return egg->HatchTimeStamp() < hatchTime; });
}

TEST_F(GameWithServer, AdFreePlayersGetRewardsWithoutAdverts) {
    StartGame(AddHatchingEgg);
    GlobalAdsManager::Instance().Initialize();
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    const int64_t hatchTime = egg->HatchTimeStamp();
    const int32_t gems = Me().Gems();

    auto& shop =
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, Def::ShopContentType::Package}});
    GridView& offers = *shop.GetNode().Find("Container/PackageLayer")->GetInChildren<GridView>();
    offers.ScrollToBottom();
    app.RunFor(0.5);
    SaveScreenshot("shop-no-adverts");
    finger.Tap(*offers.GetCell(2)->GetNode().Find("Cost/btnBuy"));
    app.RunFor(1);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([&] { return Me().Gems() < gems; });
    app.RunFor(1);
    finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");

    Open<UIBaseView>(Def::GameHatchLayer);
    app.RunFor(0.5);
    finger.Tap("UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton");
    app.RunFor(0.5);
    SaveScreenshot("hatch-no-adverts");
    bool isAdvertShown = false;
    const Subscription subscription =
        HUDController::Instance().OnPushHUD.Subscribe([&](const HUD& popup) {
            isAdvertShown |= dynamic_cast<const AdvertHUD*>(&popup) != nullptr;
        });
    finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    RunUntil([&] { return isAdvertShown || egg->HatchTimeStamp() < hatchTime; });
    app.RunFor(0.5);
    EXPECT_FALSE(isAdvertShown);
}

}  // namespace
}  // namespace ruvo
