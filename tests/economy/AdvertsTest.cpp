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
    static constexpr int32_t initialGems = 300, price = 240;

    AdRemovalPurchase() : SignedInFixture("{}") {
        adRemoval.costType = Def::CurrencyType::Gem;
        adRemoval.cost = price;
        adRemoval.removeAds = true;
        SignInAs("ada", initialGems);
    }
    void SignInAs(const std::string& accountId, int32_t gems) {
        profile.uuid = accountId;
        profile.gems = gems;
        SignIn();
    }
    void Buy(const ShopData& offer) {
        adverts.OnPurchaseRequested(offer, 1);
        adverts.OnPurchaseConfirmed();
    }

    AdsRemoval& adverts = Service<AdsRemoval>();
    ShopData adRemoval, honey;
};

TEST_F(AdRemovalPurchase, IsForgottenIfRequestIsLost) {
    adverts.OnPurchaseRequested(adRemoval, 1);
    SignInAs("ada", initialGems);
    EXPECT_FALSE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, IsRecognisedByPaymentIfResponseIsLost) {
    adverts.OnPurchaseRequested(adRemoval, 1);
    SignInAs("ada", initialGems - price);
    EXPECT_TRUE(adverts.IsPurchased());
    SignInAs("ada", initialGems);
    EXPECT_TRUE(adverts.IsPurchased()) << "gems earned later make no difference";
}

TEST_F(AdRemovalPurchase, AppliesOnlyToPurchasingAccount) {
    Buy(adRemoval);
    SignInAs("bea", initialGems);
    EXPECT_FALSE(adverts.IsPurchased());
    SignInAs("ada", initialGems);
    EXPECT_TRUE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, IsNotConfirmedByOtherPurchases) {
    Buy(honey);
    EXPECT_FALSE(adverts.IsPurchased());

    // The server rejects the purchase, and the player buys honey instead.
    adverts.OnPurchaseRequested(adRemoval, 1);
    Buy(honey);
    EXPECT_FALSE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, IsNotRevokedByOtherPurchases) {
    Buy(adRemoval);
    Buy(honey);
    EXPECT_TRUE(adverts.IsPurchased());
}

/// A fixture with an egg that takes days to hatch. Each advert shortens that time.
struct HatcheryAdverts : GameWithServer {
    HatcheryAdverts() {
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            constexpr int32_t anySpecies = 1;
            MPRuvoStruct incubatingEgg =
                practice::MakeRuvo(anySpecies, account.Id(), RuvoStatus::kLocateHatch);
            incubatingEgg.hatchTime = practice::Now() + 4 * practice::secondsPerDay;
            account.profile.ruvos->push_back(incubatingEgg);
        });
        egg = Me().Ruvos().GetAllRuvo().back();
        initialHatchTime = egg->HatchTimeStamp();
    }
    /// Taps the egg in the open hatchery, and chooses to watch an advert.
    void RequestAdvert() {
        app.RunFor(0.5);
        finger.Tap("UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton");
        app.RunFor(0.5);
        finger.Tap("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
    }
    static void EndAdvert(AdsResult result) {
        // Closes the loading popup, which would otherwise wait for an advert network.
        HUDController::DismissLoadingHUD();
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
    }
    bool IsRewarded() const { return egg->HatchTimeStamp() < initialHatchTime; }

    void BuyBundleWithoutAdverts() {
        auto& shop = Open<ShopLayer>("ShopLayer",
                                     {{ShopLayer::kContentType, Def::ShopContentType::Package}});
        GridView& bundles =
            *shop.GetNode().Find("Container/PackageLayer")->GetInChildren<GridView>();
        bundles.ScrollToBottom();
        app.RunFor(0.5);
        constexpr int bundleWithoutAdverts = 2;
        finger.Tap(*bundles.GetCell(bundleWithoutAdverts)->GetNode().Find("Cost/btnBuy"));
        app.RunFor(1);
        const int32_t gems = Me().Gems();
        finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
        RunUntil([&] { return Me().Gems() < gems; });
        app.RunFor(1);
        finger.Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    }

    std::shared_ptr<Ruvo> egg;
    int64_t initialHatchTime = 0;
};

TEST_F(HatcheryAdverts, OnlyWatchedAdvertsAreRewarded) {
    Open<UIBaseView>(Def::GameHatchLayer);
    RequestAdvert();
    EndAdvert(AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "a reward was requested";

    // If one advert network fails, the player can watch the other one's advert.
    RequestAdvert();
    EndAdvert(AdsResult::Failed);
    EndAdvert(AdsResult::Finish);
    RunUntil([&] { return IsRewarded(); });
}

TEST_F(HatcheryAdverts, AdFreePlayersAreRewardedWithoutAdverts) {
    // From now on, an advert would be available.
    GlobalAdsManager::Instance().Initialize();
    BuyBundleWithoutAdverts();
    bool isAdvertShown = false;
    const Subscription subscription =
        HUDController::Instance().OnPushHUD.Subscribe([&](const HUD& popup) {
            isAdvertShown |= dynamic_cast<const AdvertHUD*>(&popup) != nullptr;
        });

    Open<UIBaseView>(Def::GameHatchLayer);
    RequestAdvert();
    RunUntil([&] { return isAdvertShown || IsRewarded(); });
    app.RunFor(0.5);
    EXPECT_FALSE(isAdvertShown);
}

}  // namespace
}  // namespace ruvo
