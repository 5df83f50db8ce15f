#include <glm/geometric.hpp>
#include <set>

#include "creatures/SkillSigns.h"
#include "creatures/info/GameCharacterInfoLayer.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "host/render/ModelRenderer.h"
#include "tests/creatures/Fixture.h"
#include "tests/screens/Seen.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::SizeIs;
using testing::StartsWith;

/// A fixture for the screen that shows a creature's model, attributes, skills and level.
struct CreatureDetails : CreatureScreens {
    void ShowDetails(const std::shared_ptr<Ruvo>& shown, bool isPreview = false) {
        Show("GameCharacterInfoLayer",
             {{GameCharacterInfoLayer::SetDataSelectRuvo, shown},
              {GameCharacterInfoLayer::SetDataSortedList, RuvoList{shown}},
              {GameCharacterInfoLayer::SetPreviewZoomable, isPreview}});
    }
    Rect GetBounds(std::string_view path) const { return ScreenBounds(FindNode(path)); }
    const CharStutasReplaceEnv& GetStage() const {
        return *FindNode(stagePath).Get<RuvoWindow>()->GetStage();
    }
    /// Returns where the creature's eyes appear on the screen.
    Vector2 GetEyePosition() const {
        const auto& body = *GetStage().CurrentRuvo()->GetNode().Get<host::ModelRenderer>();
        const Vector3 eyes = body.TransformPoint(host::Joint::Eyes,
                                                 body.GetModel().JointPivots()[host::Joint::Eyes]);
        const auto worldPosition = body.GetNode().transform.WorldMatrix() * glm::vec4(eyes, 1);
        return GetBounds(stagePath).PointAt(
            Vector2(GetStage().ViewCamera().WorldToViewport(Vector3(worldPosition))));
    }
    /// Opens the help from a creature's details, and returns the names of the explained icons.
    std::set<std::string> OpenHelp() {
        ShowDetails(ruvo);
        Tap("Middle/RuvoDetail/Basic/BtnInfo");
        return GetIcons(FindInPopup("Bg/GameObject"));
    }
    /// Returns the names of all visible icons in the hierarchy.
    static std::set<std::string> GetIcons(const host::Node& node) {
        std::set<std::string> names;
        for (const auto* const image : node.GetAllInChildren<host::Image>()) {
            if (image->GetNode().IsActiveInHierarchy()) names.insert(image->GetSprite()->Name());
        }
        return names;
    }

    /// Returns the names of the icons of all skills in the hierarchy.
    static std::set<std::string> GetSkillIcons(const host::Node& node) {
        std::set<std::string> names;
        for (const auto* const skill : node.GetAllInChildren<SkillSigns>()) {
            names.merge(GetIcons(skill->GetNode()));
        }
        return names;
    }

    static constexpr const char* stagePath = "Middle/CharPreview/World/Stage";
    static constexpr const char* levelUpPath = "Middle/CharPreview/LevelUp/CommonButtonM";
    static constexpr const char* expBarPath = "Middle/CharPreview/Expbar";
    const std::shared_ptr<Ruvo> ruvo = Me().Ruvos().GetAllRuvo().front();
    const std::shared_ptr<Ruvo> breedingPartner = std::make_shared<Ruvo>("partner", ruvo->Values());
};

TEST_F(CreatureDetails, BreedingPartnerCannotLevelUp) {
    ShowDetails(ruvo);
    EXPECT_TRUE(FindNode(levelUpPath).IsActiveInHierarchy());
    ShowDetails(breedingPartner);
    EXPECT_FALSE(FindNode(levelUpPath).IsActiveInHierarchy());
}

TEST_F(CreatureDetails, ExpBarTakesPlaceOfHiddenLevelUpButton) {
    ShowDetails(ruvo);
    const Rect button = GetBounds(levelUpPath);
    const Rect narrowBar = GetBounds(expBarPath);
    EXPECT_FALSE(Overlaps(narrowBar, button));

    ShowDetails(breedingPartner);
    EXPECT_TRUE(Overlaps(GetBounds(expBarPath), button));
    EXPECT_EQ(GetBounds(expBarPath).min.x, narrowBar.min.x);

    ShowDetails(ruvo);
    EXPECT_EQ(GetBounds(expBarPath).max.x, narrowBar.max.x);
}

TEST_F(CreatureDetails, NameDoesNotCoverEyes) {
    const struct {
        const char* device;
        Vector2 size;
        EdgeInsets notch;
    } screens[] = {{"a phone", {540, 960}, {}},
                   {"a tall phone with a notch", {393, 852}, {.top = 59, .bottom = 34}}};
    for (const auto& [device, size, notch] : screens) {
        Service<host::Screen>().SetSafeAreaInsets(notch);
        Service<host::Screen>().Resize(size);
        for (const auto& creature : Me().Ruvos().GetAllRuvo()) {
            ShowDetails(creature);
            const float nameBottom = GetBounds("Top/Name/txtName").min.y;
            EXPECT_LT(GetEyePosition().y, nameBottom)
                << creature->RuvoData().modelName << " on " << device;
        }
    }
}

TEST_F(CreatureDetails, HelpExplainsIconsOfSkills) {
    ShowDetails(ruvo);
    const auto skillIcons = GetSkillIcons(screen->GetNode());
    ASSERT_THAT(skillIcons, SizeIs(testing::Gt(1)));
    EXPECT_THAT(OpenHelp(), IsSupersetOf(skillIcons));
}

TEST_F(CreatureDetails, HelpAlsoExplainsIconsOnTeamScreen) {
    Show("TeamEditLayer");
    Tap("Container/MemberGroup/CharacterSlot (2)/CharAttribute/Bg/RuvoDetail/SkillGroup/0");
    const auto skillIcons = GetSkillIcons(FindInPopup("Bg"));
    ASSERT_THAT(skillIcons, SizeIs(2)) << "a skill should have icons for its target and its type";
    TapInPopup("Bg");
    EXPECT_THAT(OpenHelp(), IsSupersetOf(skillIcons));
}

/// A fixture in which the player can level up a creature.
struct LevelUpButton : CreatureDetails {
    LevelUpButton() { ShowDetails(ruvo); }

    /// Taps the button, and confirms the price.
    void LevelUp() {
        Tap(levelUpPath);
        TapInPopup(yesPath);
    }
    bool IsEnabled() const { return FindNode(levelUpPath).Get<UIButton>()->IsInteractable(); }
    int32_t GetDisplayedLevel() const {
        return std::stoi(GetTextAt("Middle/CharPreview/Level/txtLv"));
    }

    const int32_t previousLevel = ruvo->Level(), nextLevel = previousLevel + 1;
};

TEST_F(LevelUpButton, SpendsCoins) {
    const int32_t cost = *Def::FindLevelUpCost(ruvo->RuvoData(), ruvo->Exp());
    const int32_t previousCoins = Me().Money();
    LevelUp();
    RunUntil([&] { return ruvo->Level() == nextLevel; });
    EXPECT_EQ(Me().Money(), previousCoins - cost);
}

TEST_F(LevelUpButton, ShowsNewLevelOnceBarIsFull) {
    LevelUp();
    RunUntil([&] { return ruvo->Level() == nextLevel; });
    EXPECT_EQ(GetDisplayedLevel(), previousLevel);

    RunUntil([&] { return !FindNode(expBarPath).Get<ExpBar>()->IsAnimating(); });
    EXPECT_EQ(GetDisplayedLevel(), nextLevel);
    EXPECT_THAT(GetTextAt("Middle/CharPreview/Exp/txtExp"), StartsWith("EXP 0/"));
}

TEST_F(LevelUpButton, IsDisabledUntilNewLevelIsShown) {
    LevelUp();
    EXPECT_FALSE(IsEnabled());
    RunUntil([&] { return GetDisplayedLevel() == nextLevel; });
    EXPECT_TRUE(IsEnabled());
}

TEST_F(LevelUpButton, StaysDisabledWhenOtherCoinsArrive) {
    CaptureRequests();
    LevelUp();
    Me().updateMoney(5);
    app.RunFor(0.1);
    EXPECT_FALSE(IsEnabled());
}

TEST_F(LevelUpButton, CanBeUsedAgainAfterRejection) {
    CaptureRequests();
    LevelUp();
    EXPECT_FALSE(IsEnabled());
    Service<ServerLink>().pendingRequests.FailOldest({.code = "1"});
    EXPECT_TRUE(IsEnabled());
    LevelUp();
    EXPECT_THAT(sentRequests, SizeIs(2));
}

TEST_F(LevelUpButton, IsEnabledAfterDisconnect) {
    CaptureRequests();
    LevelUp();
    EXPECT_FALSE(IsEnabled());
    game.RestartServer();
    RunUntil([&] { return IsEnabled(); });
}

TEST_F(LevelUpButton, LeadsToShopWithoutCoins) {
    CaptureRequests();
    Me().SetMoney(0);
    Tap(levelUpPath);
    TapInPopup(yesPath);
    RunUntil([] { return Current() == "ShopLayer"; });
    EXPECT_THAT(sentRequests, IsEmpty());
}

/// A fixture for the details as shown in the handbook, where players can zoom in on the creature.
struct ZoomableDetails : CreatureDetails {
    ZoomableDetails() {
        constexpr bool isPreview = true;
        ShowDetails(ruvo, isPreview);
    }
    /// Touches the creature without moving the finger.
    void Touch(double seconds) {
        finger.Press(host::Finger::GetCenter(FindNode(stagePath)));
        app.RunFor(seconds);
        finger.Release();
        app.RunFor(0.05);
    }
    void TapZoomButton() {
        finger.Tap(FindNode("BtnZoom"));
        app.RunFor(0.6);
    }

    static constexpr Vector3 farPosition{-0.7f, 0.2f, 5.5f}, nearPosition{0, 0, 2.9f};
};

TEST_F(ZoomableDetails, ShowNeitherLevelNorLifePoints) {
    EXPECT_FALSE(FindNode("Middle/CharPreview/Level").IsActive());
    EXPECT_FALSE(FindNode("Middle/LP").IsActive());
}

TEST_F(ZoomableDetails, DraggingRotatesCreature) {
    constexpr float distance = 40;
    finger.Press(host::Finger::GetCenter(FindNode(stagePath)));
    finger.MoveBy({distance, 0}, 0.4);
    finger.Release();
    EXPECT_NEAR(GetStage().CurrentRuvo()->GetNode().transform.EulerAngles().y, 360 - distance, 0.1f)
        << "one degree per pixel";
}

TEST_F(ZoomableDetails, CreatureGetsReadyOnlyAfterShortTouch) {
    const AnimatControl& creature = *GetStage().CurrentRuvo();
    constexpr double longTouch = 0.3, shortTouch = 0.1;
    Touch(longTouch);
    EXPECT_NE(creature.PlayingAnimation(), Def::AnimatType::Ready);
    Touch(shortTouch);
    EXPECT_EQ(creature.PlayingAnimation(), Def::AnimatType::Ready);
}

TEST_F(ZoomableDetails, SceneryMovesWithCreature) {
    FindNode(stagePath).Get<RuvoWindow>()->SetZoom(0.5f);
    const Vector3 halfway = (farPosition + nearPosition) / 2.0f;
    host::ExpectNear(GetStage().CharLocator().transform.Position(), halfway);
    host::ExpectNear(GetStage().EnvLocator().transform.Position(), halfway);
}

TEST_F(ZoomableDetails, ZoomButtonTogglesView) {
    const auto& icon = *FindNode("BtnZoom/Image").Get<host::Image>();
    const auto zoomInSprite = icon.GetSprite();
    const host::Transform& creature = GetStage().CharLocator().transform;

    TapZoomButton();
    EXPECT_EQ(creature.Position(), nearPosition);
    EXPECT_NE(icon.GetSprite(), zoomInSprite);

    TapZoomButton();
    EXPECT_EQ(creature.Position(), farPosition);
    EXPECT_EQ(icon.GetSprite(), zoomInSprite);
}

/// A fixture for a player with one potion, which restores some of a creature's life points.
struct PotionPopup : CreatureDetails {
    PotionPopup() {
        SetPotionCount(1);
        CaptureRequests();
        ShowDetails(ruvo);
    }
    static void SetPotionCount(int32_t count) {
        Me().UpdateItems({{Def::LpPotion, Def::ItemCategory::LpPotion, count}});
    }
    void OpenWithMissingLifePoints(int32_t missingLifePoints) {
        ruvo->ChangeLP(ruvo->MaxLP() - missingLifePoints);
        Tap("Middle/LP");
    }
    void UsePotion() { TapInPopup("Bg/Content/ItemList/Item/Btn"); }

    const int32_t potionEffect = Service<StaticDataContainer>().GetItemData()[Def::LpPotion].amount;
};

TEST_F(PotionPopup, UsesFullyEffectivePotionWithoutQuestion) {
    OpenWithMissingLifePoints(potionEffect);
    UsePotion();
    EXPECT_THAT(sentRequests, SizeIs(1));
    EXPECT_FALSE(HUDController::Instance().findHUD<CommonHUD>());
}

TEST_F(PotionPopup, AsksBeforeWastingLifePoints) {
    OpenWithMissingLifePoints(potionEffect - 1);
    UsePotion();
    EXPECT_THAT(sentRequests, IsEmpty());
    TapInPopup(yesPath);
    EXPECT_THAT(sentRequests, SizeIs(1));
}

TEST_F(PotionPopup, RefusesPotionAtFullLifePoints) {
    OpenWithMissingLifePoints(0);
    UsePotion();
    EXPECT_EQ(FindInPopup("Bg/ContentContainer/Container/Text").Get<UIText>()->GetText(),
              "This Ruvo has all its life points.");
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(PotionPopup, OffersPurchaseAfterLastPotion) {
    OpenWithMissingLifePoints(potionEffect);
    const auto& label = *FindInPopup("Bg/Content/ItemList/Item/Btn/Label").Get<UIText>();
    EXPECT_EQ(label.GetText(), "Use");
    SetPotionCount(0);
    EXPECT_EQ(label.GetText(), "Buy");
}

}  // namespace
}  // namespace ruvo
