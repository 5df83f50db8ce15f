#include <gmock/gmock.h>

#include <cctype>

#include "alliance/model/AllianceManager.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/Icons.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/chat/ChatPanel.h"
#include "social/friends/FriendPages.h"
#include "social/model/FriendsManager.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum Friend::FriendRelationShip;
using enum InnerGamePacketType;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A fixture in which Ada plays the game and Bea uses a separate client.
struct TwoPlayers : GameWithServer {
    void StartGame() {
        StartGameWithoutTown(AddWeeksOfProgress);
        CreateBea();
    }
    void CreateBea() {
        bea.emplace(game.Port());
        bea->Send(C2SCreateAccount::Build("bea", "<b>Bea", 1, Def::PlatformType::Android, ""));
        beaId = *bea->Await<MPProfile>(kAccountReceived).uuid;
    }
    static int CountFriends() { return Me().Friends().GetCount(); }
    /// Returns what Ada knows about Bea.
    std::shared_ptr<Friend> GetBea() const { return Me().Friends().getFriendProfile(beaId); }

    // Bea's steps. Each one waits until Ada has received the update.

    void LogBeaIn(std::source_location location = std::source_location::current()) {
        bea.emplace(game.Port());
        bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
        RunUntil([&] { return GetBea()->IsOnline(); }, location);
    }
    void LogBeaOut(std::source_location location = std::source_location::current()) {
        bea.reset();
        RunUntil([&] { return !GetBea()->IsOnline(); }, location);
    }
    void RenameBea(const std::string& name,
                   std::source_location location = std::source_location::current()) {
        bea->Send(C2SChangeName::Build(name));
        RunUntil([&] { return GetBea()->Alias() == name; }, location);
    }
    void ReceiveFriendRequest(std::source_location location = std::source_location::current()) {
        bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
        RunUntil([&] { return GetBea() && GetBea()->RelationShip() == kRelationWaiting; },
                 location);
    }

    // Ada's steps

    void BecomeFriends() {
        ReceiveFriendRequest();
        Service<ServerLink>().send(C2SAcceptFriend::Build(beaId));
        RunUntil([] { return CountFriends() == 1; });
    }
    void OpenFriendsScreen() { Open<UIBaseView>("GameFriendLayer"); }
    void OpenTab(const std::string& tab) {
        finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/" + tab);
        app.RunFor(1);
    }
    void RemoveOnlyFriend() {
        OpenFriendsScreen();
        const host::Node& friendsList = *Service<host::Scenes>().FindNodeByPath(
            "UIHolder/GameFriendLayer/Container/Container/FriendListLayer/UI_GridView/Content");
        finger.Tap(*friendsList.Child(0).Find("Buttons/BtnRemove"));
        finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
        RunUntil([] { return CountFriends() == 0; });
    }
    void OpenSearchTab() { OpenTab("TgInvite"); }
    /// Searches for a player, and waits for the result.
    void Search(const std::string& id,
                std::source_location location = std::source_location::current()) {
        const std::string path = searchPath + "Search/InputField";
        Service<host::Scenes>().FindNodeByPath(path)->Get<host::InputField>()->SetText(id);
        finger.Tap(searchPath + "Search/BtnSearch");
        RunUntil([&] { return ObjectExists(resultPath); }, location);
    }
    void TapResultButton(const std::string& button) {
        finger.Tap(resultPath + "/Buttons/" + button);
    }
    /// Waits until the given message is shown, and closes it.
    void AwaitMessage(std::string_view text,
                      std::source_location location = std::source_location::current()) {
        const std::string textPath = "TroviHUD/Bg/ContentContainer/Container/Text";
        RunUntil([&] { return ObjectExists(textPath); }, location);
        EXPECT_THAT(Service<host::Scenes>().FindNodeByPath(textPath)->Get<UIText>()->GetText(),
                    HasSubstr(text));
        HUDController::Instance().DismissHUD<CommonHUD>();
        app.RunFor(0.3);
    }

    const std::string searchPath =
        "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/SearchContainer/";
    const std::string resultPath = searchPath + "SearchContent/FriendGridViewItem";
    std::optional<Peer> bea;
    std::string beaId;
};

TEST_F(TwoPlayers, PendingFriendRequestShowsSendersCurrentState) {
    StartGame();
    ReceiveFriendRequest();
    EXPECT_TRUE(GetBea()->IsOnline());
    RenameBea("Beatrice");
    LogBeaOut();
}

TEST_F(TwoPlayers, FriendsLastLoginIsUpdated) {
    constexpr double hour = 3600;
    StartGame();
    BecomeFriends();
    LogBeaOut();
    SkipSeconds(hour);
    const int64_t loginTime = practice::Now();
    EXPECT_LT(GetBea()->LastLoginTimestamp(), loginTime);
    LogBeaIn();
    EXPECT_GE(GetBea()->LastLoginTimestamp(), loginTime);
}

TEST_F(TwoPlayers, OtherUpdatesKeepFriendsLastLogin) {
    StartGame();
    BecomeFriends();
    const int64_t lastLogin = GetBea()->LastLoginTimestamp();
    ASSERT_GT(lastLogin, 0);
    RenameBea("Beatrice");
    EXPECT_EQ(GetBea()->LastLoginTimestamp(), lastLogin);
    LogBeaOut();
    EXPECT_EQ(GetBea()->LastLoginTimestamp(), lastLogin);
}

TEST_F(TwoPlayers, FoundPlayerCanBecomeFriend) {
    StartGame();
    OpenFriendsScreen();
    OpenSearchTab();
    Search(beaId);
    TapResultButton("BtnRequest");
    AwaitMessage("Request sent to <b>Bea");
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    RunUntil([] { return CountFriends() == 1; });
    EXPECT_TRUE(GetBea()->IsOnline());
}

TEST_F(TwoPlayers, SearchIgnoresCaseOfId) {
    StartGame();
    OpenFriendsScreen();
    OpenSearchTab();
    std::string upperCaseId = beaId;
    for (char& character : upperCaseId) character = static_cast<char>(std::toupper(character));
    ASSERT_NE(upperCaseId, beaId);
    Search(upperCaseId);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "the result should complete the request, although it contains the ID in lower case";
}

TEST_F(TwoPlayers, RemovedFriendCanAskAgain) {
    StartGame();
    BecomeFriends();
    RemoveOnlyFriend();
    ReceiveFriendRequest();
}

TEST_F(TwoPlayers, FriendRequestCanBeAcceptedInSearch) {
    StartGame();
    ReceiveFriendRequest();
    OpenFriendsScreen();
    OpenSearchTab();
    Search(beaId);
    TapResultButton("BtnAcept");
    AwaitMessage("You and <b>Bea are friends now");
    EXPECT_EQ(CountFriends(), 1);
}

/// A fixture that signs in a player without a server. Requests and messages are only recorded.
struct OfflinePlayer : GameWithData {
    OfflinePlayer() {
        SignIn();
        Service<ServerLink>().showLoadingIndicator = [] {};
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        Service<PopupPresenter>().show = [this](const PopupRequest& popup) -> HUD* {
            messages.push_back(popup.text);
            return nullptr;
        };
    }

    host::Finger finger;
    std::vector<std::string> sentRequests, messages;
};

/// A fixture with the page on which players search for friends.
struct PlayerSearch : OfflinePlayer {
    PlayerSearch() {
        page.Show();
        page.OnViewDidShow();
        app.RunFor(0.1);
    }
    void Search(const std::string& text) {
        field.SetText(text);
        finger.Tap(*page.GetNode().Find("SearchContainer/Search/BtnSearch"));
    }
    /// Simulates a message from the server about other players, whose IDs are their names.
    static void ReceivePlayers(const std::vector<std::string>& names,
                               Friend::FriendRelationShip relationship) {
        FriendList players;
        for (const std::string& name : names) {
            ProfileValues card;
            card.uniqueId = card.alias = name;
            players.push_back(std::make_shared<Friend>(card, relationship, true));
        }
        Me().Friends().updateFriends(players);
    }
    /// Returns the name of the player that was found, or an empty string if none is shown.
    std::string GetResult() const {
        const host::Node& result =
            *page.GetNode().Find("SearchContainer/SearchContent/FriendGridViewItem");
        return result.IsActive() ? result.Find("Player/Text")->Get<UIText>()->GetText() : "";
    }

    FriendInvitLayer& page =
        host::CreateFromTemplate<FriendInvitLayer>("UILayer/FriendInvitLayer", &canvas);
    host::InputField& field =
        *page.GetNode().Find("SearchContainer/Search/InputField")->Get<host::InputField>();
};

TEST_F(PlayerSearch, FieldHasFocusAndHintWhenPageOpens) {
    EXPECT_TRUE(field.IsFocused());
    EXPECT_TRUE(field.GetNode().Find("Area/Hint")->IsActive());
}

TEST_F(PlayerSearch, EmptyTextIsRejected) {
    Search(" ");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("still empty")));
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(PlayerSearch, OwnIdIsRejected) {
    ASSERT_EQ(Me().UniqueIdentitifer(), "4T9K2M");
    Search(" 4t9k2m ");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("your own ID")));
    EXPECT_THAT(sentRequests, IsEmpty());
}

TEST_F(PlayerSearch, RequestOmitsSpacesAroundText) {
    Search(" zo ");
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(R"("friendid":"zo")")));
}

TEST_F(PlayerSearch, FirstOfSeveralResultsStaysVisible) {
    Search("zo");
    ReceivePlayers({"Zoe", "Zora"}, kRelationUnknown);
    EXPECT_THAT(GetResult(), HasSubstr("Zoe"));
    ReceivePlayers({"Zora"}, kRelationUnknown);
    EXPECT_THAT(GetResult(), HasSubstr("Zoe"));
}

TEST_F(PlayerSearch, FriendRequestEndsSearch) {
    Search("Zoe");
    ReceivePlayers({"Zoe"}, kRelationUnknown);
    EXPECT_THAT(GetResult(), HasSubstr("Zoe"));

    ReceivePlayers({"Zoe"}, kRelationRequest);
    EXPECT_EQ(GetResult(), "");
    EXPECT_EQ(field.GetText(), "");
}

TEST_F(PlayerSearch, FriendRequestIsReportedOnceIfUpdateIsRepeated) {
    Search("Zoe");
    ReceivePlayers({"Zoe"}, kRelationUnknown);
    ReceivePlayers({"Zoe"}, kRelationRequest);
    ReceivePlayers({"Zoe"}, kRelationRequest);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("Request sent to Zoe")));
}

TEST_F(PlayerSearch, NextSearchTextSurvivesEndOfSearch) {
    Search("Zoe");
    ReceivePlayers({"Zoe"}, kRelationUnknown);
    field.SetText("Ben");
    ReceivePlayers({"Zoe"}, kRelationRequest);
    EXPECT_EQ(field.GetText(), "Ben");
}

TEST_F(PlayerSearch, IncomingFriendRequestKeepsTypedId) {
    field.SetText("Zoe");
    ReceivePlayers({"Zoe"}, kRelationWaiting);
    EXPECT_EQ(field.GetText(), "Zoe");
}

TEST_F(PlayerSearch, OnlyNewFriendWithTypedNameIsReported) {
    field.SetText("zora");
    ReceivePlayers({"Zoe", "Zora"}, kRelationAcept);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("You and Zora are friends now")));
}

TEST_F(PlayerSearch, ExistingFriendIsReportedInsteadOfFound) {
    ReceivePlayers({"Zoe"}, kRelationAcept);
    Search(" zoe ");
    ReceivePlayers({"Zoe"}, kRelationAcept);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("Zoe is already on your friends list")));
    EXPECT_EQ(GetResult(), "");
}

/// A fixture with the public chat on the home screen. Bea can write, too.
struct HomeChat : TwoPlayers {
    void StartGame() {
        GameWithServer::StartGame(AddWeeksOfProgress);
        CreateBea();
    }
    /// Returns the number on the button that opens the chat.
    static const UIText& FindBadge() {
        return *Service<host::Scenes>()
                    .FindNodeByPath("UIHolder/HomeDefaultLayer/BtnChating/UIText")
                    ->Get<UIText>();
    }
    static ChatPanel& Panel() { return *Service<host::Scenes>().FindComponent<ChatPanel>(true); }
    static std::vector<std::string> GetMessages() {
        std::vector<std::string> texts;
        for (const ChatMessage& message :
             Service<ChatController>().GetChannel(ChatController::kChatRoomBoardcast).list) {
            texts.push_back(message.message.value_or(""));
        }
        return texts;
    }
    /// Lets Bea send a message, and waits until Ada receives it.
    void ReceiveMessage(const std::string& text,
                        std::source_location location = std::source_location::current()) {
        bea->Send(SimpleChatSend::Build({}, text, ChatController::kChatRoomBoardcast));
        RunUntil([&] { return !GetMessages().empty() && GetMessages().back() == text; }, location);
    }
    static int CountRows() {
        return Panel().numberOfItems(*Panel().GetNode().GetInChildren<GridView>());
    }
    void OpenChat() {
        Panel().Show();
        // The loading popup blocks touches.
        RunUntil([] { return !Service<ServerLink>().pendingRequests.IsPlayerWaiting(); });
    }
};

TEST_F(HomeChat, UnreadMessagesAreCountedUntilChatOpens) {
    StartGame();
    const UIText& badge = FindBadge();
    EXPECT_FALSE(Panel().GetNode().IsActive());
    ReceiveMessage("Hello!");
    ReceiveMessage("Is anybody here?");
    EXPECT_EQ(badge.GetText(), "2");

    OpenChat();
    EXPECT_EQ(badge.GetText(), "");
}

TEST_F(HomeChat, MessagesKeepEmojiAndMarkup) {
    const std::string question = "<b>Who would like to play? 👍🏽", reply = "Me! 1️⃣ 🇻🇳";
    StartGame();
    ReceiveMessage(question);
    OpenChat();
    Service<host::Input>().Type(reply);
    Service<host::Input>().Type(host::Key::Enter);
    RunUntil([] { return CountRows() == 2; });
    EXPECT_THAT(GetMessages(), ElementsAre(question, reply));
}

/// A fixture with the open chat. Tests simulate the server's messages.
struct ChatScreen : OfflinePlayer {
    static constexpr int32_t publicChannel = ChatController::kChatRoomBoardcast,
                             allianceChannel = ChatController::kChatRoomGuild;

    ChatScreen() {
        panel.Show();
        app.RunFor(0.5);
        // Ignores the request for the history.
        sentRequests.clear();
    }
    const host::Node& Find(std::string_view path) const { return *panel.GetNode().Find(path); }
    void Type(const std::string& text) {
        Service<host::Input>().Type(text);
        app.AdvanceFrame();
    }
    void OpenStickers() {
        finger.Tap(Find("Bg/Input/BtnSticker"));
        app.RunFor(0.5);
    }
    static ChatMessage MakeMessage(const std::string& text, int64_t time, int32_t channel) {
        return {"", text, channel, "", time};
    }
    void ReceiveHistory(const std::vector<ChatMessage>& messages) {
        NotificationHelper::Instance().notice(NotificationDef::kEventChatHistoryReceive,
                                              SimpleChatHistoryResponse{messages});
        app.RunFor(0.5);
    }

    ChatPanel& panel = host::CreateFromTemplate<ChatPanel>("Prefab/Chat/ChatingCanvas");
    const host::Node &stickerPicker = Find("StickerLayer"),
                     &allianceTab = Find("Bg/CommonTagGroup/TgGuild");
    const host::InputField& field = *Find("Bg/Input/InputField").Get<host::InputField>();
    const GridView& list = *Find("Bg/Content").Get<GridView>();
    AllianceManager& alliance = Me().Alliance();
};

TEST_F(ChatScreen, FieldKeepsFocusAfterSending) {
    Type("Hello!");
    Service<host::Input>().Type(host::Key::Enter);
    app.AdvanceFrame();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("Hello!")));
    EXPECT_EQ(field.GetText(), "");
    EXPECT_TRUE(field.IsFocused());
}

TEST_F(ChatScreen, FieldKeepsFocusWhenPlayerTouchesMessages) {
    finger.Tap(list.GetNode());
    Type("Hello!");
    EXPECT_EQ(field.GetText(), "Hello!");
}

TEST_F(ChatScreen, DoubleTapSendsMessageOnce) {
    Type("Hello!");
    finger.DoubleTap(Find("Bg/Input/Button"));
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr("Hello!")));
    EXPECT_THAT(messages, IsEmpty()) << "the second tap must not complain about an empty message";
}

TEST_F(ChatScreen, NewestMessageStaysVisibleWhenOlderOnesArrive) {
    constexpr int olderMessageCount = 60;
    ReceiveHistory({MakeMessage("newest", 2, publicChannel)});
    ReceiveHistory(std::vector(olderMessageCount, MakeMessage("older", 1, publicChannel)));
    constexpr int oldestRow = 0, newestRow = olderMessageCount;
    EXPECT_EQ(list.GetCell(oldestRow), nullptr);
    ASSERT_NE(list.GetCell(newestRow), nullptr);
    EXPECT_EQ(list.GetCell(newestRow)->GetComp<UIText>("Content/Text")->GetText(), "newest");
}

TEST_F(ChatScreen, OlderAllianceMessagesAppearAboveNewerOnes) {
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(allianceTab);
    NotificationHelper::Instance().notice(
        NotificationDef::kEventChatReceive,
        SimpleChatReceive{MakeMessage("new", 2, allianceChannel)});
    ReceiveHistory({MakeMessage("old", 1, allianceChannel)});
    ASSERT_NE(list.GetCell(0), nullptr);
    EXPECT_EQ(list.GetCell(0)->GetComp<UIText>("Content/Text")->GetText(), "old");
}

TEST_F(ChatScreen, TappedStickerIsSent) {
    OpenStickers();
    finger.Tap(stickerPicker.GetInChildren<StickerGridViewItem>()->GetNode());
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(Def::EmojiCode[0])));
    EXPECT_TRUE(field.IsFocused());
}

TEST_F(ChatScreen, ReceivedStickerIsShownWithoutItsCode) {
    const std::string sticker = "[21]";
    ReceiveHistory({MakeMessage(sticker, 1, publicChannel)});
    ASSERT_NE(list.GetCell(0), nullptr);
    const host::Node& message = *list.GetCell(0)->GetNode().Find("Content");
    EXPECT_TRUE(message.Find("Sticker")->IsActive());
    EXPECT_FALSE(message.Find("Text")->IsActive());
}

TEST_F(ChatScreen, StickerPickerClosesWithChat) {
    OpenStickers();
    EXPECT_TRUE(stickerPicker.IsActive());
    panel.Hide();
    panel.Show();
    EXPECT_FALSE(stickerPicker.IsActive());
}

TEST_F(ChatScreen, CloseButtonHidesChat) {
    EXPECT_TRUE(Service<ChatController>().isOpeningChat);
    finger.Tap(Find("Bg/BtnHide"));
    EXPECT_FALSE(panel.GetNode().IsActive());
    EXPECT_FALSE(Service<ChatController>().isOpeningChat);
}

TEST_F(ChatScreen, AllianceTabIsVisibleDuringMembership) {
    EXPECT_FALSE(allianceTab.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    EXPECT_TRUE(allianceTab.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_FALSE(allianceTab.IsActive());
}

TEST_F(ChatScreen, AllianceTabIsVisibleIfMemberOpensChat) {
    panel.Hide();
    // Doesn't notify the chat.
    alliance.SetSelfAllianceRole(AllianceRole::kAMember);
    EXPECT_FALSE(allianceTab.IsActive());
    panel.Show();
    EXPECT_TRUE(allianceTab.IsActive());
}

TEST_F(ChatScreen, LeavingAllianceKeepsPublicDraft) {
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    Type("Hello!");
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "Hello!");
}

TEST_F(ChatScreen, LeavingAllianceDiscardsAllianceDraft) {
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(allianceTab);
    Type("Hello, friends!");
    EXPECT_EQ(field.GetText(), "Hello, friends!");
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "");
}

TEST_F(ChatScreen, LeavingAllianceReturnsToPublicMessages) {
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(allianceTab);
    OpenStickers();
    EXPECT_TRUE(stickerPicker.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_FALSE(stickerPicker.IsActive());
    EXPECT_EQ(Service<ChatController>().SelectedChannelID(), publicChannel);
}

}  // namespace
}  // namespace ruvo
