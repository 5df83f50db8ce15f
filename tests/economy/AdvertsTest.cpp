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
#include "tests/screens/OfflineGame.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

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
}

TEST_F(AdRemovalPurchase, RecognisedPurchaseStaysValidWhenBalanceChanges) {
    adverts.OnPurchaseRequested(adRemoval, 1);
    SignInAs("ada", initialGems - price);
    SignInAs("ada", initialGems);
    EXPECT_TRUE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, AppliesOnlyToPurchasingAccount) {
    Buy(adRemoval);
    SignInAs("bea", initialGems);
    EXPECT_FALSE(adverts.IsPurchased());
    SignInAs("ada", initialGems);
    EXPECT_TRUE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, OtherItemsDoNotRemoveAdverts) {
    Buy(honey);
    EXPECT_FALSE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, IsNotConfirmedByNextPurchaseAfterRejection) {
    // The server rejects this request, so it isn't confirmed.
    adverts.OnPurchaseRequested(adRemoval, 1);
    Buy(honey);
    EXPECT_FALSE(adverts.IsPurchased());
}

TEST_F(AdRemovalPurchase, IsNotRevokedByOtherPurchases) {
    Buy(adRemoval);
    Buy(honey);
    EXPECT_TRUE(adverts.IsPurchased());
}

/// Chooses to watch an advert, so that the egg in the hatchery hatches sooner.
void ChooseAdvertForEgg() {
    TapInScreen("Container/Locator0/EggSlotCell/UIButton");
    TapAndWait("HatchBoostHUD/Bg/Buttons/Video/BtnVideo");
}

/// A fixture in which the player has chosen to watch an advert for an egg.
struct HatcheryAdvert : OfflineGame {
    HatcheryAdvert() {
        constexpr int32_t anySpecies = 1, secondsPerDay = 86'400;
        const auto egg = CreateRuvo("egg", anySpecies, RuvoStatus::kLocateHatch);
        egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + secondsPerDay);
        Me().Ruvos().updateRuvos({egg});
        Open(Def::GameHatchLayer);
        ChooseAdvertForEgg();
    }
    static void EndAdvert(AdsResult result) {
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
    }
};

TEST_F(HatcheryAdvert, IsRewardedIfWatched) {
    EXPECT_THAT(sentRequests, IsEmpty());
    EndAdvert(AdsResult::Finish);
    EXPECT_THAT(sentRequests, ElementsAre("C2SHatchBoost"));
}

TEST_F(HatcheryAdvert, IsNotRewardedIfSkipped) {
    EndAdvert(AdsResult::Skipped);
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(HatcheryAdvert, IsRewardedIfWatchedOnSecondNetwork) {
    // The game shows another network's advert if the first one fails.
    EndAdvert(AdsResult::Failed);
    EXPECT_THAT(sentRequests, IsEmpty());
    EndAdvert(AdsResult::Finish);
    EXPECT_THAT(sentRequests, ElementsAre("C2SHatchBoost"));
}

/// A fixture in which adverts are available, and an egg needs several days to hatch.
struct GameWithAdverts : GameWithServer {
    void SetUp() override {
        StartGameWithoutTown([](practice::Account& account) {
            AddWeeksOfProgress(account);
            constexpr int32_t anySpecies = 1;
            MPRuvoStruct ruvo =
                practice::MakeRuvo(anySpecies, account.Id(), RuvoStatus::kLocateHatch);
            ruvo.hatchTime = practice::Now() + 4 * practice::secondsPerDay;
            account.profile.ruvos->push_back(ruvo);
        });
        egg = Me().Ruvos().GetAllRuvo().back();
        GlobalAdsManager::Instance().Initialize();
    }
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
        TapPopupButton("BtnYes");
        RunUntil([&] { return Me().Gems() < gems; });
        app.RunFor(1);
        TapPopupButton("BtnConfirm");
    }

    std::shared_ptr<Ruvo> egg;
    bool isAdvertShown = false;
    const Subscription subscription =
        HUDController::Instance().OnPushHUD.Subscribe([this](const HUD& popup) {
            isAdvertShown |= dynamic_cast<const AdvertHUD*>(&popup) != nullptr;
        });
};

TEST_F(GameWithAdverts, BundleGrantsRewardsWithoutAdverts) {
    BuyBundleWithoutAdverts();
    const int64_t initialHatchTime = egg->HatchTimeStamp();
    Open<UIBaseView>(Def::GameHatchLayer);
    ChooseAdvertForEgg();
    RunUntil([&] { return isAdvertShown || egg->HatchTimeStamp() < initialHatchTime; });
    EXPECT_FALSE(isAdvertShown);
    EXPECT_LT(egg->HatchTimeStamp(), initialHatchTime) << "the egg should hatch sooner";
}

}  // namespace
}  // namespace ruvo
