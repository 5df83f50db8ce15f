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
    static host::RectTransform& Page() {
        return *GetHelpPopup()->GetNode().GetInChildren<host::ScrollArea>()->Content();
    }
    static std::string Title() {
        return GetHelpPopup()->GetNode().Find("Bg/TitleBG/Title")->Get<UIText>()->GetText();
    }
    void Close() {
        finger.Tap("GameTipHUD/Bg/BtnCloseHUD");
        app.RunFor(0.1);
    }
    void CloseMessages() {
        while (HUD* const hud = Service<host::Scenes>().FindComponent<HUD>()) {
            hud->Dismiss();
            app.RunFor(0.3);
        }
    }
};

TEST_F(Help, OpensMatchingPageOnEachScreen) {
    StartGame(AddWeeksOfProgress);
    const struct {
        std::string_view screen, button, page, title;
    } cases[] = {
        {Def::TeamEditLayer, "BtnHelpLayer", "TipRuvoInfo", "charInfo/title"},
        {Def::GameCoupleLayer, "AnimatedTitle/BtnHelpLayer", "TipBreeding", "couple/title"},
        {"TradeLayer", "BtnHelpLayer", "TipMarket", "trade/title"},
        {Def::AllianceMainLayer, "BtnHelpLayer", "TipClan", "home/alliance/title"},
        {Def::GameAggressionLayer, "Content/AnimatedTitle/BtnHelpLayer", "TipInvasion",
         "pvp/aggression/title"},
        {Def::GameInvitationLayer, "AnimatedTitle/BtnHelpLayer", "TipRealtime",
         "pvp/realtime/title"},
        {Def::GameHatchLayer, "AnimatedTitle/BtnHelpLayer", "TipBreeding", "hatch/title"},
    };
    for (const auto& [screen, button, page, title] : cases) {
        SCOPED_TRACE(screen);
        const host::Node& layer = game.Open(screen).GetNode();
        CloseMessages();
        if (screen == "TradeLayer") {
            finger.Tap(*layer.Find("Container/CommonTagGroup/ToggleSell"));
            app.RunFor(0.3);
        }
        SaveScreenshot("help-" + std::string(screen));
        finger.Tap(*layer.Find(button));
        ASSERT_TRUE(GetHelpPopup());
        EXPECT_EQ(Title(), LanguageMgr::getText(title));
        EXPECT_EQ(Page().GetNode().Name(), page);
        Close();
        EXPECT_FALSE(GetHelpPopup());
    }
}

TEST_F(Help, CanBeReadInEveryLanguage) {
    StartGame();
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        Service<LanguageMgr>().setLanguage(language);
        const std::string suffix(LanguageMgr::getSuffixByLang(language));
        for (int32_t type = 0; type <= static_cast<int32_t>(GameTipContent::Hatch); ++type) {
            SCOPED_TRACE(suffix + " " + std::to_string(type));
            Def::PushTipPopup(static_cast<GameTipContent>(type));
            app.RunFor(0.5);
            SaveScreenshot("tip-" + std::to_string(type) + "-" + suffix);
            for (const UIText* const text : GetHelpPopup()->GetNode().GetAllInChildren<UIText>()) {
                if (!text->GetNode().IsActiveInHierarchy()) continue;
                const auto& rectTransform = *host::RectTransform::Of(&text->GetNode());
                EXPECT_NE(text->GetText(), "");
                EXPECT_LE(text->PreferredHeight(), rectTransform.Height() + 1) << text->GetText();
            }
            float height = 0;
            for (const auto* const block :
                 Page().GetNode().GetAllInChildren<GameTipHUDContentBlock>()) {
                height += block->rectTransform().Height();
            }
            for (int i = 0; i < 4; ++i) {
                finger.Press("GameTipHUD/Bg/Content");
                finger.MoveBy({0, 300});
                finger.Release();
            }
            app.RunFor(1);
            const float viewHeight = host::RectTransform::Of(Page().GetNode().Parent())->Height();
            EXPECT_NEAR(Page().AnchoredPosition().y, std::max(height - viewHeight, 0.0f), 1);
            if (type == 0) SaveScreenshot("tip-end-" + suffix);
            Close();
        }
    }
}

TEST_F(Help, ExplainsStatusIcons) {
    const auto row = [&](const std::string& settings) -> host::Node& {
        return Load(R"({"is": "statusRow", "/Mid": {"UIText": {"text": "as before"}}, )" +
                    settings + "}");
    };
    const auto text = [](const host::Node& node) {
        return node.Find("Mid")->Get<UIText>()->GetText();
    };
    const auto icon = [](const host::Node& node) {
        return node.Find("img")->Get<host::Image>()->GetSprite();
    };
    const host::Node& loweredRow = row(R"("status": 34, "isUpgrade": false)");
    EXPECT_EQ(text(loweredRow), "Lowered – Defence: softens hits.");
    EXPECT_EQ(icon(loweredRow), host::FindSprite("UI_Battle_Icon_Buff_Def"));
    const host::Node& other = row(R"("status": 1)");
    EXPECT_EQ(text(other), "as before");
    EXPECT_EQ(icon(other), nullptr);
}

}  // namespace
}  // namespace ruvo
