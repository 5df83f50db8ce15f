#include "definitions/def/Screens.h"
#include "tests/screens/GameWithServer.h"
#include "tutorial/GameTipHUD.h"
#include "tutorial/GameTipParts.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

struct Help : GameWithServer {
    static GameTipHUD* GetHelpPopup() { return HUDController::Instance().findHUD<GameTipHUD>(); }
    static host::RectTransform& GetPage() {
        return *GetHelpPopup()->GetNode().GetInChildren<host::ScrollArea>()->Content();
    }
    void Close() {
        finger.Tap("GameTipHUD/Bg/BtnCloseHUD");
        app.RunFor(0.1);
    }
    /// Opens a screen, and closes the popups that appear with it.
    const host::Node& OpenWithoutPopups(std::string_view screen) {
        const host::Node& node = game.Open(screen).GetNode();
        while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            app.RunFor(0.3);
        }
        return node;
    }

    /// Taps a screen's help button, and checks the page that opens.
    void CheckHelp(const host::Node& screen, std::string_view button, std::string_view page,
                   std::string_view titleKey) {
        SCOPED_TRACE(screen.Name());
        finger.Tap(*screen.Find(button));
        ASSERT_TRUE(GetHelpPopup());
        const host::Node& title = *GetHelpPopup()->GetNode().Find("Bg/TitleBG/Title");
        EXPECT_EQ(title.Get<UIText>()->GetText(), LanguageMgr::getText(titleKey));
        EXPECT_EQ(GetPage().GetNode().Name(), page);
        Close();
        EXPECT_FALSE(GetHelpPopup());
    }
    /// Checks that no text on the page is empty or too long for its rectangle.
    static void CheckTexts() {
        for (const UIText* const text : GetHelpPopup()->GetNode().GetAllInChildren<UIText>()) {
            if (!text->GetNode().IsActiveInHierarchy()) continue;
            const auto& rectTransform = *host::RectTransform::Of(&text->GetNode());
            EXPECT_NE(text->GetText(), "");
            EXPECT_LE(text->PreferredHeight(), rectTransform.Height() + 1) << text->GetText();
        }
    }
    /// Checks that players can scroll to the end of the page, but not further.
    void CheckScrolling() {
        float contentHeight = 0;
        for (const auto* const block :
             GetPage().GetNode().GetAllInChildren<GameTipHUDContentBlock>()) {
            contentHeight += block->rectTransform().Height();
        }
        const float visibleHeight = host::RectTransform::Of(GetPage().GetNode().Parent())->Height();
        for (int i = 0; i < 4; ++i) {
            finger.Press("GameTipHUD/Bg/Content");
            finger.MoveBy({0, 300});
            finger.Release();
        }
        app.RunFor(1);
        EXPECT_NEAR(GetPage().AnchoredPosition().y, std::max(contentHeight - visibleHeight, 0.0f),
                    1);
    }
};

TEST_F(Help, MatchesTheScreen) {
    StartGame(AddWeeksOfProgress);
    const struct {
        std::string_view screen, button, page, titleKey;
    } cases[] = {
        {Def::TeamEditLayer, "BtnHelpLayer", "TipRuvoInfo", "charInfo/title"},
        {Def::GameCoupleLayer, "AnimatedTitle/BtnHelpLayer", "TipBreeding", "couple/title"},
        {Def::AllianceMainLayer, "BtnHelpLayer", "TipClan", "home/alliance/title"},
        {Def::GameAggressionLayer, "Content/AnimatedTitle/BtnHelpLayer", "TipInvasion",
         "pvp/aggression/title"},
        {Def::GameInvitationLayer, "AnimatedTitle/BtnHelpLayer", "TipRealtime",
         "pvp/realtime/title"},
        {Def::GameHatchLayer, "AnimatedTitle/BtnHelpLayer", "TipBreeding", "hatch/title"},
    };
    for (const auto& [screen, button, page, titleKey] : cases) {
        CheckHelp(OpenWithoutPopups(screen), button, page, titleKey);
    }
}

TEST_F(Help, IsAvailableForSellingOnMarket) {
    StartGameWithoutTown(AddWeeksOfProgress);
    const host::Node& market = OpenWithoutPopups("TradeLayer");
    finger.Tap(*market.Find("Container/CommonTagGroup/ToggleSell"));
    app.RunFor(0.3);
    CheckHelp(market, "BtnHelpLayer", "TipMarket", "trade/title");
}

TEST_F(Help, CanBeReadInEveryLanguage) {
    StartGame();
    using enum GameTipContent;
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(language);
        for (const auto topic : {RuvoInfo, Breeding, Market, Clan, Invasion, RealTimePVP, Hatch}) {
            Def::PushTipPopup(topic);
            app.RunFor(0.5);
            SCOPED_TRACE(Format("{0} in {1}", GetPage().GetNode().Name(),
                                LanguageMgr::getSuffixByLang(language)));
            CheckTexts();
            CheckScrolling();
            Close();
        }
    }
}

/// A fixture for a row of the help that explains the icon of a lowered attribute.
struct StatusHelp : GameWithData {
    void Show(Def::SkillTypeGroup status) {
        const Json row{{"is", "statusRow"},
                       {"isUpgrade", false},
                       {"status", static_cast<int32_t>(status)},
                       {"/Mid", {{"UIText", {{"text", initialText}}}}}};
        node = &Load(row.dump());
    }
    std::string GetText() const { return node->Find("Mid")->Get<UIText>()->GetText(); }
    host::SpritePtr GetIcon() const { return node->Find("img")->Get<host::Image>()->GetSprite(); }

    static constexpr const char* initialText = "the template's text";
    const host::Node* node = nullptr;
};

TEST_F(StatusHelp, ExplainsIcon) {
    Show(Def::SkillTypeGroup::AR);
    EXPECT_EQ(GetText(), "Lowered – Defence: softens hits.");
    EXPECT_EQ(GetIcon(), host::FindSprite("UI_Battle_Icon_Buff_Def"));
}

TEST_F(StatusHelp, KeepsTextOfStatusWithoutIcon) {
    Show(Def::SkillTypeGroup::ATK);
    EXPECT_EQ(GetText(), initialText);
    EXPECT_EQ(GetIcon(), nullptr);
}

}  // namespace
}  // namespace ruvo
