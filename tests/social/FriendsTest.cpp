#include <gmock/gmock.h>

#include <algorithm>
#include <cctype>

#include "alliance/model/AllianceManager.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/chat/ChatPanel.h"
#include "social/model/FriendsManager.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// A fixture in which Ada plays the game and Bea uses a separate client.
struct TwoPlayers : GameWithServer {
    void StartGame() {
        GameWithServer::StartGame(AddWeeksOfProgress);
        bea.emplace(game.Port());
        bea->Send(C2SCreateAccount::Build("bea", "<b>Bea", 1, Def::PlatformType::Android, ""));
        beaId = *bea->Await<MPProfile>(kAccountReceived).uuid;
    }
    static int CountFriends() { return Me().Friends().GetCount(); }
    void ExpectAndCloseMessage(std::string_view text) {
        auto* const message = HUDController::Instance().findHUD<CommonHUD>();
        ASSERT_NE(message, nullptr);
        const auto& textNode = *message->GetNode().Find("Bg/ContentContainer/Container/Text");
        EXPECT_NE(textNode.Get<UIText>()->GetText().find(text), std::string::npos);
        message->Dismiss();
        app.RunFor(0.3);
    }

    std::optional<Peer> bea;
    std::string beaId;
};

TEST_F(TwoPlayers, CanBefriendAndUnfriendEachOther) {
    StartGame();
    Open<UIBaseView>("GameFriendLayer");
    SaveScreenshot("friends-none");
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgInvite");
    app.RunFor(1);
    const std::string invite = "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/";
    auto& field = *Service<host::Scenes>()
                       .FindNodeByPath(invite + "SearchContainer/Search/InputField")
                       ->Get<host::InputField>();
    EXPECT_TRUE(field.IsFocused()) << "the player can type immediately";
    EXPECT_TRUE(field.GetNode().Find("Area/Hint")->IsActive()) << "the hint is visible until then";
    const auto search = [&](const std::string& id) {
        field.SetText(id);
        finger.Tap(invite + "SearchContainer/Search/BtnSearch");
    };
    const auto toUpperCase = [](std::string id) {
        std::ranges::transform(id, id.begin(), [](unsigned char c) { return std::toupper(c); });
        return " " + id + " ";
    };
    search(" ");
    ExpectAndCloseMessage("haven't written anything");
    search(toUpperCase(Me().UniqueIdentitifer()));
    ExpectAndCloseMessage("your own ID");
    // Bea may send a request while Ada is typing her ID.
    field.SetText(beaId);
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([&] { return Me().Friends().hasFriendId(beaId); });
    EXPECT_EQ(field.GetText(), beaId);
    bea->Send(C2SRemoveFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([&] {
        return Me().Friends().getFriendProfile(beaId)->RelationShip() ==
               Friend::FriendRelationShip::kRelationUnknown;
    });
    search(toUpperCase(beaId));
    const std::string result = invite + "SearchContainer/SearchContent/FriendGridViewItem";
    RunUntil([&] { return Service<host::Scenes>().FindNodeByPath(result) != nullptr; });
    app.RunFor(0.5);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    SaveScreenshot("friends-found");
    using enum Friend::FriendRelationShip;
    const auto receiveUpdate = [](std::vector<std::string> names,
                                  Friend::FriendRelationShip relation) {
        FriendList pushed;
        for (const std::string& name : names) {
            ProfileValues card;
            card.uniqueId = "id of " + name;
            card.alias = name;
            pushed.push_back(std::make_shared<Friend>(card, relation, true));
        }
        Me().Friends().updateFriends(pushed);
    };
    const auto getResultName = [&] {
        return Service<host::Scenes>()
            .FindNodeByPath(result + "/Player/Text")
            ->Get<UIText>()
            ->GetText();
    };
    receiveUpdate({"Zoe"}, kRelationUnknown);
    EXPECT_THAT(getResultName(), testing::HasSubstr("Bea"))
        << "updates about other players don't change the search result";
    field.SetText("4T9");
    finger.Tap(result + "/Buttons/BtnRequest");
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    ExpectAndCloseMessage("Request sent to <b>Bea");
    Me().Friends().updateFriends({Me().Friends().getFriendProfile(beaId)});
    EXPECT_FALSE(HUDController::Instance().AnyAlert())
        << "the message isn't repeated if the server sends the update twice";
    EXPECT_EQ(field.GetText(), "4T9");
    EXPECT_EQ(Service<host::Scenes>().FindNodeByPath(result), nullptr);

    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([] { return CountFriends() == 1; });
    EXPECT_TRUE(Me().Friends().getFriendProfile(beaId)->IsOnline());
    search(toUpperCase(beaId));
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("friends-known");
    ExpectAndCloseMessage("<b>Bea is already on your friends list");
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgAllFriends");
    app.RunFor(1);
    SaveScreenshot("friends");
    finger.Tap(*Service<host::Scenes>()
                    .FindNodeByPath(
                        "UIHolder/GameFriendLayer/Container/Container/FriendListLayer/UI_GridView/"
                        "Content")
                    ->Child(0)
                    .Find("Buttons/BtnRemove"));
    app.RunFor(0.5);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([] { return CountFriends() == 0; });

    // A player found by a search may already have sent a request.
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    app.RunFor(1);
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgInvite");
    app.RunFor(1);
    search(beaId);
    const std::string accept = result + "/Buttons/BtnAcept";
    RunUntil([&] { return Service<host::Scenes>().FindNodeByPath(accept) != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("friends-found-asking");
    finger.Tap(accept);
    RunUntil([] { return CountFriends() == 1; });
    app.RunFor(0.5);
    SaveScreenshot("friends-new");
    ExpectAndCloseMessage("You and <b>Bea are friends now");

    // Some servers also search by name, where spaces would matter.
    std::string sent;
    Service<ServerLink>().sendMessage = [&](auto, const auto& body) {
        sent = FormatBodyText(body);
    };
    search(" zo ");
    EXPECT_THAT(sent, testing::HasSubstr("\"zo\""));
    receiveUpdate({"Zoe", "Zora"}, kRelationUnknown);
    receiveUpdate({"Zora"}, kRelationUnknown);
    EXPECT_THAT(getResultName(), testing::HasSubstr("Zoe"));
    field.SetText("zora");
    receiveUpdate({"Zoe", "Zora"}, kRelationAcept);
    ExpectAndCloseMessage("You and Zora are friends now");
}

TEST_F(TwoPlayers, SeeWhenFriendWasLastOnline) {
    StartGame();
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([&] { return Me().Friends().hasFriendId(beaId); });
    const auto friendProfile = Me().Friends().getFriendProfile(beaId);
    // So far, Bea has only sent a request.
    bea->Send(C2SChangeName::Build("Bee"));
    RunUntil([&] { return friendProfile->Alias() == "Bee"; });
    bea.reset();
    RunUntil([&] { return !friendProfile->IsOnline(); });
    Service<ServerLink>().send(C2SAcceptFriend::Build(beaId));
    RunUntil([] { return CountFriends() == 1; });
    SkipSeconds(3600);
    bea.emplace(game.Port());
    bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    RunUntil([&] { return friendProfile->IsOnline(); });
    EXPECT_GT(friendProfile->LastLoginTimestamp(), practice::Now() - 60);
    bea->Send(C2SChangeName::Build("Beatrice"));
    RunUntil([&] { return friendProfile->Alias() == "Beatrice"; });
    bea.reset();
    RunUntil([&] { return !friendProfile->IsOnline(); });
    EXPECT_GT(friendProfile->LastLoginTimestamp(), practice::Now() - 60);
}

TEST_F(TwoPlayers, CanChatWithEachOther) {
    StartGame();
    const auto sendMessage = [&](const std::string& text) {
        bea->Send(SimpleChatSend::Build({}, text, ChatController::kChatRoomBoardcast));
    };
    auto& chat = Service<ChatController>();
    const auto& lines = chat.GetChannel(ChatController::kChatRoomBoardcast).list;
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    const auto getNode = [&](std::string_view path) -> const host::Node& {
        return *panel.GetNode().Find(path);
    };
    EXPECT_FALSE(panel.GetNode().IsActive());
    sendMessage(
        "Hello! <b>Is anybody here who would like to play a long, long duel against me? 🦊🔥❤️👍🏽");
    RunUntil([&] { return lines.size() == 1; });
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount, 1);
    const auto& badge = *Service<host::Scenes>()
                             .FindNodeByPath("UIHolder/HomeDefaultLayer/BtnChating/UIText")
                             ->Get<UIText>();
    EXPECT_EQ(badge.GetText(), "1");

    const host::Node& allianceTab = getNode("Bg/CommonTagGroup/TgGuild");
    Me().Alliance().SetSelfAllianceRole(AllianceRole::kAMember);
    panel.Show();
    EXPECT_TRUE(allianceTab.IsActive()) << "all members can use the alliance's chat";
    Me().Alliance().UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(badge.GetText(), "");
    RunUntil([&] { return chat.HasHistory(); });
    sendMessage("[21]");
    RunUntil([&] { return lines.size() == 2; });
    Service<host::Input>().Type("Me! 😎 You 12 and I 1️⃣ 🇻🇳");
    Service<host::Input>().Type(host::Key::Enter);
    RunUntil([&] { return lines.size() == 3; });
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive())
        << "the field keeps the focus for the next message";
    EXPECT_EQ(panel.numberOfItems(*panel.GetNode().GetInChildren<GridView>()), 3);
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount, 0);
    app.RunFor(0.5);
    SaveScreenshot("chat");
    finger.Tap(getNode("Bg/Input/BtnSticker"));
    app.RunFor(0.5);
    SaveScreenshot("chat-stickers");
    finger.Tap(getNode("StickerLayer").GetInChildren<StickerGridViewItem>()->GetNode());
    RunUntil([&] { return lines.size() == 4; });
    EXPECT_EQ(lines.back().message, Def::EmojiCode[0]);
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());
    // Older messages appear above the newest one, which stays visible.
    SimpleChatHistoryResponse olderPage;
    for (int64_t time = 60; time > 0; --time) {
        olderPage.response.push_back(
            {"", std::to_string(time), ChatController::kChatRoomBoardcast, "", time});
    }
    NotificationHelper::Instance().notice(NotificationDef::kEventChatHistoryReceive, olderPage);
    app.RunFor(0.5);
    EXPECT_NE(panel.GetNode().GetInChildren<GridView>()->GetCell(63), nullptr);
    finger.Tap(getNode("Bg/Content"));
    Service<host::Input>().Type("Bye!");
    finger.DoubleTap(getNode("Bg/Input/Button"));
    RunUntil([&] { return lines.size() == 65; });
    EXPECT_FALSE(HUDController::Instance().AnyAlert())
        << "the second click must not complain about an empty message";
    // The sticker picker closes together with the chat.
    finger.Tap(getNode("Bg/Input/BtnSticker"));
    app.RunFor(0.5);
    panel.Hide();
    panel.Show();
    EXPECT_FALSE(getNode("StickerLayer").IsActive());
    finger.Tap(getNode("Bg/BtnHide"));
    EXPECT_FALSE(panel.GetNode().IsActive() || chat.isOpeningChat);
}

TEST_F(TwoPlayers, OlderAllianceMessagesAppearAboveNewerOnes) {
    StartGame();
    Me().Alliance().SetSelfAllianceRole(AllianceRole::kAMember);
    Service<ChatController>().SetSelectedChannel(ChatController::kChatRoomGuild);
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    panel.Show();
    app.RunFor(0.5);
    const auto makeMessage = [](const char* text, int64_t time) {
        return ChatMessage{"", text, ChatController::kChatRoomGuild, "", time};
    };
    auto& bus = NotificationHelper::Instance();
    bus.notice(NotificationDef::kEventChatReceive, SimpleChatReceive{makeMessage("new", 2)});
    bus.notice(NotificationDef::kEventChatHistoryReceive,
               SimpleChatHistoryResponse{{makeMessage("old", 1)}});
    app.RunFor(0.5);
    SaveScreenshot("chat-order");
    const GridViewItem& topCell = *panel.GetNode().GetInChildren<GridView>()->GetCell(0);
    EXPECT_EQ(topCell.GetComp<UIText>("Content/Text")->GetText(), "old");
}

TEST_F(TwoPlayers, LeavingAllianceClearsItsDraftMessage) {
    StartGame();
    AllianceManager& alliance = Me().Alliance();
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    const host::Node &allianceTab = *panel.GetNode().Find("Bg/CommonTagGroup/TgGuild"),
                     &stickers = *panel.GetNode().Find("StickerLayer");
    const auto& field = *panel.GetNode().Find("Bg/Input/InputField")->Get<host::InputField>();
    panel.Show();
    EXPECT_FALSE(allianceTab.IsActive());
    // The loading popup blocks touches.
    RunUntil([] { return !Service<ServerLink>().pendingRequests.IsPlayerWaiting(); });
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    EXPECT_TRUE(allianceTab.IsActive());
    Service<host::Input>().Type("Hello");
    app.AdvanceFrame();
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_FALSE(allianceTab.IsActive());
    EXPECT_EQ(field.GetText(), "Hello") << "the text was meant for the public chat";

    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(allianceTab);
    Service<host::Input>().Type(" friends");
    finger.Tap(*panel.GetNode().Find("Bg/Input/BtnSticker"));
    app.RunFor(0.5);
    SaveScreenshot("chat-alliance");
    EXPECT_EQ(field.GetText(), "Hello friends");
    EXPECT_TRUE(stickers.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "");
    EXPECT_FALSE(stickers.IsActive());
    EXPECT_EQ(Service<ChatController>().SelectedChannelID(), ChatController::kChatRoomBoardcast);
    SaveScreenshot("chat-sent-away");
}

}  // namespace
}  // namespace ruvo
