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

    // The market only has help for selling.
    const host::Node& market = OpenWithoutPopups("TradeLayer");
    finger.Tap(*market.Find("Container/CommonTagGroup/ToggleSell"));
    app.RunFor(0.3);
    CheckHelp(market, "BtnHelpLayer", "TipMarket", "trade/title");
}

TEST_F(Help, CanBeReadInEveryLanguage) {
    StartGame();
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(language);
        for (int32_t topic = 0; topic <= static_cast<int32_t>(GameTipContent::Hatch); ++topic) {
            SCOPED_TRACE(Format("topic {0} in {1}", topic, LanguageMgr::getSuffixByLang(language)));
            Def::PushTipPopup(static_cast<GameTipContent>(topic));
            app.RunFor(0.5);
            CheckTexts();
            CheckScrolling();
            Close();
        }
    }
}

TEST_F(Help, ExplainsStatusIcons) {
    const auto createRow = [&](Def::SkillTypeGroup status) -> const host::Node& {
        return Load(R"({"is": "statusRow", "/Mid": {"UIText": {"text": "as before"}},
                        "isUpgrade": false, "status": )" +
                    std::to_string(static_cast<int32_t>(status)) + "}");
    };
    const auto getText = [](const host::Node& row) {
        return row.Find("Mid")->Get<UIText>()->GetText();
    };
    const auto getIcon = [](const host::Node& row) {
        return row.Find("img")->Get<host::Image>()->GetSprite();
    };
    const host::Node& loweredDefence = createRow(Def::SkillTypeGroup::AR);
    EXPECT_EQ(getText(loweredDefence), "Lowered – Defence: softens hits.");
    EXPECT_EQ(getIcon(loweredDefence), host::FindSprite("UI_Battle_Icon_Buff_Def"));

    const host::Node& attack = createRow(Def::SkillTypeGroup::ATK);
    EXPECT_EQ(getText(attack), "as before") << "attacks have no status icon";
    EXPECT_EQ(getIcon(attack), nullptr);
}

}  // namespace
}  // namespace ruvo
