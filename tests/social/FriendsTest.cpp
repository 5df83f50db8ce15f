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

using enum Friend::FriendRelationShip;
using enum InnerGamePacketType;
using testing::HasSubstr;

/// A fixture in which Ada plays the game and Bea uses a separate client.
struct TwoPlayers : GameWithServer {
    void StartGame() {
        GameWithServer::StartGame(AddWeeksOfProgress);
        bea.emplace(game.Port());
        bea->Send(C2SCreateAccount::Build("bea", "<b>Bea", 1, Def::PlatformType::Android, ""));
        beaId = *bea->Await<MPProfile>(kAccountReceived).uuid;
    }
    static int CountFriends() { return Me().Friends().GetCount(); }
    /// Returns what Ada knows about Bea.
    std::shared_ptr<Friend> GetBea() const { return Me().Friends().getFriendProfile(beaId); }
    /// Lets Bea ask for Ada's friendship or, if Ada has already asked, accept.
    void SendFriendRequestFromBea() { bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer())); }
    void AcceptRequestFromBea() {
        Service<ServerLink>().send(C2SAcceptFriend::Build(beaId));
        RunUntil([] { return CountFriends() == 1; });
    }
    /// Waits until Ada sees this relationship with Bea.
    void AwaitRelationship(Friend::FriendRelationShip relationship,
                           std::source_location location = std::source_location::current()) {
        RunUntil([&] { return GetBea() && GetBea()->RelationShip() == relationship; }, location);
    }
    /// Changes Bea's name, and waits until Ada sees the new one.
    void RenameBea(const std::string& name) {
        bea->Send(C2SChangeName::Build(name));
        RunUntil([&] { return GetBea()->Alias() == name; });
    }
    /// Disconnects Bea, and waits until Ada sees that she is offline.
    void DisconnectBea() {
        bea.reset();
        RunUntil([&] { return !GetBea()->IsOnline(); });
    }

    std::optional<Peer> bea;
    std::string beaId;
};

TEST_F(TwoPlayers, SeeWhenFriendWasLastOnline) {
    constexpr int64_t minute = 60, hour = 60 * minute;
    StartGame();
    SendFriendRequestFromBea();
    AwaitRelationship(kRelationWaiting);
    // Ada receives updates about Bea even before she accepts the request.
    RenameBea("Bee");
    DisconnectBea();
    AcceptRequestFromBea();
    SkipSeconds(hour);

    bea.emplace(game.Port());
    bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    RunUntil([&] { return GetBea()->IsOnline(); });
    EXPECT_GT(GetBea()->LastLoginTimestamp(), practice::Now() - minute);
    RenameBea("Beatrice");
    DisconnectBea();
    EXPECT_GT(GetBea()->LastLoginTimestamp(), practice::Now() - minute);
}

/// A fixture with the page on which Ada can search for players.
struct PlayerSearch : TwoPlayers {
    void OpenSearch() {
        StartGame();
        Open<UIBaseView>("GameFriendLayer");
        OpenTab("TgInvite");
    }
    void OpenTab(const std::string& tab) {
        finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/" + tab);
        app.RunFor(1);
    }
    host::InputField& Field() const {
        return *Service<host::Scenes>()
                    .FindNodeByPath(searchPath + "Search/InputField")
                    ->Get<host::InputField>();
    }
    void Search(const std::string& id) {
        Field().SetText(id);
        finger.Tap(searchPath + "Search/BtnSearch");
    }
    /// Types the ID in capital letters and with spaces around it, which makes no difference.
    void SearchCarelessly(std::string id) {
        std::ranges::transform(id, id.begin(), [](unsigned char c) { return std::toupper(c); });
        Search(" " + id + " ");
    }
    void FindBea() {
        SearchCarelessly(beaId);
        RunUntil([&] { return ObjectExists(resultPath); });
    }
    std::string GetResultName() const {
        return Service<host::Scenes>()
            .FindNodeByPath(resultPath + "/Player/Text")
            ->Get<UIText>()
            ->GetText();
    }
    /// Simulates a message from the server about other players.
    static void ReceiveUpdate(const std::vector<std::string>& names,
                              Friend::FriendRelationShip relationship) {
        FriendList players;
        for (const std::string& name : names) {
            ProfileValues card;
            card.uniqueId = "id of " + name;
            card.alias = name;
            players.push_back(std::make_shared<Friend>(card, relationship, true));
        }
        Me().Friends().updateFriends(players);
    }
    /// Waits for a message, closes it, and returns its text.
    std::string ReadMessage(std::source_location location = std::source_location::current()) {
        const auto findMessage = [] { return HUDController::Instance().findHUD<CommonHUD>(); };
        RunUntil([&] { return findMessage() != nullptr; }, location);
        const auto& textNode = *findMessage()->GetNode().Find("Bg/ContentContainer/Container/Text");
        const std::string text = textNode.Get<UIText>()->GetText();
        findMessage()->Dismiss();
        app.RunFor(0.3);
        return text;
    }

    const std::string searchPath =
        "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/SearchContainer/";
    const std::string resultPath = searchPath + "SearchContent/FriendGridViewItem";
};

TEST_F(PlayerSearch, InvalidInputIsExplained) {
    OpenSearch();
    Search(" ");
    EXPECT_THAT(ReadMessage(), HasSubstr("still empty"));
    SearchCarelessly(Me().UniqueIdentitifer());
    EXPECT_THAT(ReadMessage(), HasSubstr("your own ID"));
}

TEST_F(PlayerSearch, FoundPlayerCanBecomeFriend) {
    OpenSearch();
    EXPECT_TRUE(Field().IsFocused()) << "the player can type immediately";
    EXPECT_TRUE(Field().GetNode().Find("Area/Hint")->IsActive());

    // While Ada is typing Bea's ID, Bea sends a request and withdraws it.
    Field().SetText(beaId);
    SendFriendRequestFromBea();
    AwaitRelationship(kRelationWaiting);
    EXPECT_EQ(Field().GetText(), beaId);
    bea->Send(C2SRemoveFriend::Build(Me().UniqueIdentitifer()));
    AwaitRelationship(kRelationUnknown);

    FindBea();
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    ReceiveUpdate({"Zoe"}, kRelationUnknown);
    EXPECT_THAT(GetResultName(), HasSubstr("Bea"))
        << "updates about other players don't change the search result";

    // Ada has already typed the next ID when she sends the request.
    const std::string nextId = "4T9";
    Field().SetText(nextId);
    finger.Tap(resultPath + "/Buttons/BtnRequest");
    EXPECT_THAT(ReadMessage(), HasSubstr("Request sent to <b>Bea"));
    EXPECT_FALSE(ObjectExists(resultPath)) << "the search has ended";
    EXPECT_EQ(Field().GetText(), nextId);
    Me().Friends().updateFriends({GetBea()});
    EXPECT_FALSE(HUDController::Instance().AnyAlert())
        << "the message isn't repeated if the server sends the update twice";

    // Bea accepts.
    SendFriendRequestFromBea();
    RunUntil([] { return CountFriends() == 1; });
    EXPECT_TRUE(GetBea()->IsOnline());
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "Ada is looking for somebody else now";
}

TEST_F(PlayerSearch, RemovedFriendCanBeFoundAgain) {
    OpenSearch();
    SendFriendRequestFromBea();
    AwaitRelationship(kRelationWaiting);
    AcceptRequestFromBea();
    SearchCarelessly(beaId);
    EXPECT_THAT(ReadMessage(), HasSubstr("<b>Bea is already on your friends list"));

    OpenTab("TgAllFriends");
    const host::Node& friendsList = *Service<host::Scenes>().FindNodeByPath(
        "UIHolder/GameFriendLayer/Container/Container/FriendListLayer/UI_GridView/Content");
    finger.Tap(*friendsList.Child(0).Find("Buttons/BtnRemove"));
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    RunUntil([] { return CountFriends() == 0; });

    // Bea asks again before Ada finds her, so Ada only has to accept.
    SendFriendRequestFromBea();
    AwaitRelationship(kRelationWaiting);
    OpenTab("TgInvite");
    FindBea();
    finger.Tap(resultPath + "/Buttons/BtnAcept");
    RunUntil([] { return CountFriends() == 1; });
    EXPECT_THAT(ReadMessage(), HasSubstr("You and <b>Bea are friends now"));
}

TEST_F(PlayerSearch, SupportsServersThatSearchByName) {
    OpenSearch();
    std::string sentRequest;
    Service<ServerLink>().sendMessage = [&](auto, const auto& body) {
        sentRequest = FormatBodyText(body);
    };
    Search(" zo ");
    EXPECT_THAT(sentRequest, HasSubstr("\"zo\"")) << "spaces would matter";

    ReceiveUpdate({"Zoe", "Zora"}, kRelationUnknown);
    ReceiveUpdate({"Zora"}, kRelationUnknown);
    EXPECT_THAT(GetResultName(), HasSubstr("Zoe")) << "the first match stays visible";

    Field().SetText("zora");
    ReceiveUpdate({"Zoe", "Zora"}, kRelationAcept);
    EXPECT_THAT(ReadMessage(), HasSubstr("You and Zora are friends now"));
}

/// A fixture with the chat of the home screen.
struct ChatScreen : TwoPlayers {
    static ChatPanel& Panel() { return *Service<host::Scenes>().FindComponent<ChatPanel>(true); }
    static const host::Node& Find(std::string_view path) { return *Panel().GetNode().Find(path); }
    static GridView& List() { return *Panel().GetNode().GetInChildren<GridView>(); }
    static const ChatChannelContainer& PublicChannel() {
        return Service<ChatController>().GetChannel(ChatController::kChatRoomBoardcast);
    }

    void SendMessageFromBea(const std::string& text) {
        bea->Send(SimpleChatSend::Build({}, text, ChatController::kChatRoomBoardcast));
    }
    /// Waits until the public channel has `count` messages.
    void WaitForMessages(std::size_t count,
                         std::source_location location = std::source_location::current()) {
        RunUntil([&] { return PublicChannel().list.size() == count; }, location);
    }
    void OpenChat() {
        Panel().Show();
        // The loading popup blocks touches.
        RunUntil([] { return !Service<ServerLink>().pendingRequests.IsPlayerWaiting(); });
    }
    void OpenStickers() {
        finger.Tap(Find("Bg/Input/BtnSticker"));
        app.RunFor(0.5);
    }
    /// Starts the game and opens the chat, which contains a message from Bea.
    void StartChat() {
        StartGame();
        SendMessageFromBea(
            "Hello! <b>Is anybody here who would like to play a long, long duel against me? "
            "🦊🔥❤️👍🏽");
        WaitForMessages(1);
        OpenChat();
    }
};

TEST_F(ChatScreen, UnreadMessagesAreCountedUntilChatOpens) {
    StartGame();
    const auto& badge = *Service<host::Scenes>()
                             .FindNodeByPath("UIHolder/HomeDefaultLayer/BtnChating/UIText")
                             ->Get<UIText>();
    EXPECT_FALSE(Panel().GetNode().IsActive());
    SendMessageFromBea("Hello!");
    WaitForMessages(1);
    EXPECT_EQ(PublicChannel().unreadedCount, 1);
    EXPECT_EQ(badge.GetText(), "1");

    OpenChat();
    EXPECT_EQ(badge.GetText(), "");
}

TEST_F(ChatScreen, PlayersCanChat) {
    StartChat();
    const std::string sticker = "[21]";
    SendMessageFromBea(sticker);
    WaitForMessages(2);
    Service<host::Input>().Type("Me! 😎 You 12 and I 1️⃣ 🇻🇳");
    Service<host::Input>().Type(host::Key::Enter);
    WaitForMessages(3);
    EXPECT_EQ(Panel().numberOfItems(List()), 3);
    EXPECT_EQ(PublicChannel().unreadedCount, 0);
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive())
        << "the field keeps the focus for the next message";

    // Older messages appear above the newest one, which stays visible.
    constexpr int olderMessageCount = 60, newestMessage = olderMessageCount + 2;
    SimpleChatHistoryResponse olderPage;
    for (int64_t time = olderMessageCount; time > 0; --time) {
        olderPage.response.push_back(
            {"", std::to_string(time), ChatController::kChatRoomBoardcast, "", time});
    }
    NotificationHelper::Instance().notice(NotificationDef::kEventChatHistoryReceive, olderPage);
    app.RunFor(0.5);
    EXPECT_NE(List().GetCell(newestMessage), nullptr);

    // The field also keeps the focus when the player touches the messages.
    finger.Tap(Find("Bg/Content"));
    Service<host::Input>().Type("Bye!");
    finger.DoubleTap(Find("Bg/Input/Button"));
    WaitForMessages(olderMessageCount + 4);
    EXPECT_FALSE(HUDController::Instance().AnyAlert())
        << "the second tap must not complain about an empty message";
}

TEST_F(ChatScreen, StickersCanBePicked) {
    StartChat();
    OpenStickers();
    finger.Tap(Find("StickerLayer").GetInChildren<StickerGridViewItem>()->GetNode());
    WaitForMessages(2);
    EXPECT_EQ(PublicChannel().list.back().message, Def::EmojiCode[0]);
    EXPECT_TRUE(Service<host::Input>().IsTextInputActive());

    // The picker closes together with the chat.
    app.RunFor(0.5);
    OpenStickers();
    Panel().Hide();
    Panel().Show();
    EXPECT_FALSE(Find("StickerLayer").IsActive());
    finger.Tap(Find("Bg/BtnHide"));
    EXPECT_FALSE(Panel().GetNode().IsActive());
    EXPECT_FALSE(Service<ChatController>().isOpeningChat);
}

TEST_F(ChatScreen, OlderAllianceMessagesAppearAboveNewerOnes) {
    StartGame();
    Me().Alliance().SetSelfAllianceRole(AllianceRole::kAMember);
    Service<ChatController>().SetSelectedChannel(ChatController::kChatRoomGuild);
    Panel().Show();
    app.RunFor(0.5);
    const auto makeMessage = [](const char* text, int64_t time) {
        return ChatMessage{"", text, ChatController::kChatRoomGuild, "", time};
    };
    auto& bus = NotificationHelper::Instance();
    bus.notice(NotificationDef::kEventChatReceive, SimpleChatReceive{makeMessage("new", 2)});
    bus.notice(NotificationDef::kEventChatHistoryReceive,
               SimpleChatHistoryResponse{{makeMessage("old", 1)}});
    app.RunFor(0.5);
    EXPECT_EQ(List().GetCell(0)->GetComp<UIText>("Content/Text")->GetText(), "old");
}

TEST_F(ChatScreen, OnlyAllianceMembersSeeAllianceTab) {
    StartGame();
    AllianceManager& alliance = Me().Alliance();
    const host::Node& allianceTab = Find("Bg/CommonTagGroup/TgGuild");
    OpenChat();
    EXPECT_FALSE(allianceTab.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    EXPECT_TRUE(allianceTab.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_FALSE(allianceTab.IsActive());

    // The player may already be a member when the chat opens.
    Panel().Hide();
    alliance.SetSelfAllianceRole(AllianceRole::kAMember);
    Panel().Show();
    EXPECT_TRUE(allianceTab.IsActive());
}

TEST_F(ChatScreen, LeavingAllianceClearsItsDraftMessage) {
    StartGame();
    OpenChat();
    AllianceManager& alliance = Me().Alliance();
    const host::Node& stickers = Find("StickerLayer");
    const auto& field = *Find("Bg/Input/InputField").Get<host::InputField>();

    alliance.UpdateSelfRole(AllianceRole::kAMember);
    Service<host::Input>().Type("Hello");
    app.AdvanceFrame();
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "Hello") << "the text was meant for the public chat";

    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(Find("Bg/CommonTagGroup/TgGuild"));
    Service<host::Input>().Type(" friends");
    OpenStickers();
    EXPECT_EQ(field.GetText(), "Hello friends");
    EXPECT_TRUE(stickers.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "");
    EXPECT_FALSE(stickers.IsActive());
    EXPECT_EQ(Service<ChatController>().SelectedChannelID(), ChatController::kChatRoomBoardcast);
}

}  // namespace
}  // namespace ruvo
