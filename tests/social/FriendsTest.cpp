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
#include "tests/screens/AtHome.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// Ada at home, and Bea with a program of her own.
struct TwoPlayers : AtHome {
    void Enter() {
        AtHome::Enter(HasPlayedForWeeks);
        bea.emplace(game.Port());
        bea->Send(C2SCreateAccount::Build("bea", "<b>Bea", 1, Def::PlatformType::Android, ""));
        beaId = *bea->Await<MPProfile>(kAccountReceived).uuid;
    }
    static int CountFriends() { return Me().Friends().GetCount(); }
    void CloseMessage(std::string_view text) {
        auto* const message = HUDController::Instance().findHUD<CommonHUD>();
        ASSERT_NE(message, nullptr);
        const auto& shown = *message->GetNode().Find("Bg/ContentContainer/Container/Text");
        EXPECT_NE(shown.Get<UIText>()->GetText().find(text), std::string::npos);
        message->Dismiss();
        app.PlayFor(0.3);
    }

    std::optional<Peer> bea;
    std::string beaId;
};

TEST_F(TwoPlayers, BecomeFriendsAndPart) {
    Enter();
    Open<UIBaseView>("GameFriendLayer");
    Shoot("friends-none");
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgInvite");
    app.PlayFor(1);
    const std::string invite = "UIHolder/GameFriendLayer/Container/Container/FriendInvitLayer/";
    auto& field = *Service<host::Scenes>()
                       .FindPath(invite + "SearchContainer/Search/InputField")
                       ->Get<host::InputField>();
    EXPECT_TRUE(field.IsFocused()) << "one can type at once";
    EXPECT_TRUE(field.GetNode().Find("Area/Hint")->IsActive()) << "and reads what";
    const auto search = [&](const std::string& id) {
        field.SetText(id);
        finger.Tap(invite + "SearchContainer/Search/BtnSearch");
    };
    const auto shout = [](std::string id) {
        std::ranges::transform(id, id.begin(), [](unsigned char c) { return std::toupper(c); });
        return " " + id + " ";
    };
    search(" ");
    CloseMessage("haven't written anything");
    search(shout(Me().UniqueIdentitifer()));
    CloseMessage("your own ID");
    // Bea may ask while her id is being typed.
    field.SetText(beaId);
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    PlayUntil([&] { return Me().Friends().hasFriendId(beaId); });
    EXPECT_EQ(field.GetText(), beaId);
    bea->Send(C2SRemoveFriend::Build(Me().UniqueIdentitifer()));
    PlayUntil([&] {
        return Me().Friends().getFriendProfile(beaId)->RelationShip() ==
               Friend::FriendRelationShip::kRelationUnknown;
    });
    search(shout(beaId));
    const std::string result = invite + "SearchContainer/SearchContent/FriendGridViewItem";
    PlayUntil([&] { return Service<host::Scenes>().FindPath(result) != nullptr; });
    app.PlayFor(0.5);
    EXPECT_FALSE(Service<ServerLink>().underWay.IsAwaited());
    Shoot("friends-found");
    using enum Friend::FriendRelationShip;
    const auto tell = [](std::vector<std::string> names, Friend::FriendRelationShip relation) {
        FriendList pushed;
        for (const std::string& name : names) {
            ProfileValues card;
            card.uniqueID = "id of " + name;
            card.alias = name;
            pushed.push_back(std::make_shared<Friend>(card, relation, true));
        }
        Me().Friends().updateFriends(pushed);
    };
    const auto shown = [&] {
        return Service<host::Scenes>().FindPath(result + "/Player/Text")->Get<UIText>()->GetText();
    };
    tell({"Zoe"}, kRelationUnknown);
    EXPECT_THAT(shown(), testing::HasSubstr("Bea")) << "nobody has searched for Zoe";
    field.SetText("4T9");
    finger.Tap(result + "/Buttons/BtnRequest");
    PlayUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    CloseMessage("Request sent to <b>Bea");
    Me().Friends().updateFriends({Me().Friends().getFriendProfile(beaId)});
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "some servers tell it twice";
    EXPECT_EQ(field.GetText(), "4T9");
    EXPECT_EQ(Service<host::Scenes>().FindPath(result), nullptr);

    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    PlayUntil([] { return CountFriends() == 1; });
    EXPECT_TRUE(Me().Friends().getFriendProfile(beaId)->IsOnline());
    search(shout(beaId));
    PlayUntil([] { return HUDController::Instance().findHUD<CommonHUD>() != nullptr; });
    app.PlayFor(0.5);
    Shoot("friends-known");
    CloseMessage("<b>Bea is already on your friends list");
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgAllFriends");
    app.PlayFor(1);
    Shoot("friends");
    finger.Tap(
        *Service<host::Scenes>()
             .FindPath("UIHolder/GameFriendLayer/Container/Container/FriendListLayer/UI_GridView/"
                       "Content")
             ->Child(0)
             .Find("Buttons/BtnRemove"));
    app.PlayFor(0.5);
    finger.Tap("TroviHUD/Bg/Buttons/BtnYes");
    PlayUntil([] { return CountFriends() == 0; });

    // Whoever is found may have asked before.
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    app.PlayFor(1);
    finger.Tap("UIHolder/GameFriendLayer/CommonToggleGroup/TgInvite");
    app.PlayFor(1);
    search(beaId);
    const std::string accept = result + "/Buttons/BtnAcept";
    PlayUntil([&] { return Service<host::Scenes>().FindPath(accept) != nullptr; });
    app.PlayFor(0.5);
    Shoot("friends-found-asking");
    finger.Tap(accept);
    PlayUntil([] { return CountFriends() == 1; });
    app.PlayFor(0.5);
    Shoot("friends-new");
    CloseMessage("You and <b>Bea are friends now");

    // Some servers find names, too, and take each sign for a part of them.
    std::string sent;
    Service<ServerLink>().deliver = [&](auto, const auto& body) { sent = BodyText(body); };
    search(" zo ");
    EXPECT_THAT(sent, testing::HasSubstr("\"zo\""));
    tell({"Zoe", "Zora"}, kRelationUnknown);
    tell({"Zora"}, kRelationUnknown);
    EXPECT_THAT(shown(), testing::HasSubstr("Zoe"));
    field.SetText("zora");
    tell({"Zoe", "Zora"}, kRelationAcept);
    CloseMessage("You and Zora are friends now");
}

TEST_F(TwoPlayers, KnowWhenAFriendWasHere) {
    Enter();
    bea->Send(C2SAcceptFriend::Build(Me().UniqueIdentitifer()));
    PlayUntil([&] { return Me().Friends().hasFriendId(beaId); });
    const auto known = Me().Friends().getFriendProfile(beaId);
    // She has only asked so far.
    bea->Send(C2SChangeName::Build("Bee"));
    PlayUntil([&] { return known->Alias() == "Bee"; });
    bea.reset();
    PlayUntil([&] { return !known->IsOnline(); });
    Service<ServerLink>().send(C2SAcceptFriend::Build(beaId));
    PlayUntil([] { return CountFriends() == 1; });
    LetTimePass(3600);
    bea.emplace(game.Port());
    bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    PlayUntil([&] { return known->IsOnline(); });
    EXPECT_GT(known->LastLoginTimestamp(), practice::Now() - 60);
    bea->Send(C2SChangeName::Build("Beatrice"));
    PlayUntil([&] { return known->Alias() == "Beatrice"; });
    bea.reset();
    PlayUntil([&] { return !known->IsOnline(); });
    EXPECT_GT(known->LastLoginTimestamp(), practice::Now() - 60);
}

TEST_F(TwoPlayers, Chat) {
    Enter();
    const auto say = [&](const std::string& text) {
        bea->Send(SimpleChatSend::Build({}, text, ChatController::kChatRoomBoardcast));
    };
    auto& chat = Service<ChatController>();
    const auto& lines = chat.GetChannel(ChatController::kChatRoomBoardcast).list;
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    const auto part = [&](std::string_view path) -> const host::Node& {
        return *panel.GetNode().Find(path);
    };
    EXPECT_FALSE(panel.GetNode().IsActive());
    say("Hello! <b>Is anybody here who would like to play a long, long duel against me? 🦊🔥❤️👍🏽");
    PlayUntil([&] { return lines.size() == 1; });
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount, 1);
    const auto& badge = *Service<host::Scenes>()
                             .FindPath("UIHolder/HomeDefaultLayer/BtnChating/UIText")
                             ->Get<UIText>();
    EXPECT_EQ(badge.GetText(), "1");

    const host::Node& club = part("Bg/CommonTagGroup/TgGuild");
    Me().Alliance().SetSelfAllianceRole(AllianceRole::kAMember);
    panel.Show();
    EXPECT_TRUE(club.IsActive()) << "every member talks there";
    Me().Alliance().UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(badge.GetText(), "");
    PlayUntil([&] { return chat.HasHistory(); });
    say("[21]");
    PlayUntil([&] { return lines.size() == 2; });
    Service<host::Input>().Type("Me! 😎 You 12 and I 1️⃣ 🇻🇳");
    Service<host::Input>().Type(host::Key::Enter);
    PlayUntil([&] { return lines.size() == 3; });
    EXPECT_TRUE(Service<host::Input>().WantsText()) << "for the next line";
    EXPECT_EQ(panel.numberOfItems(*panel.GetNode().GetBelow<GridView>()), 3);
    EXPECT_EQ(chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount, 0);
    app.PlayFor(0.5);
    Shoot("chat");
    finger.Tap(part("Bg/Input/BtnSticker"));
    app.PlayFor(0.5);
    Shoot("chat-stickers");
    finger.Tap(part("StickerLayer").GetBelow<StickerGridViewItem>()->GetNode());
    PlayUntil([&] { return lines.size() == 4; });
    EXPECT_EQ(lines.back().message, Def::EmojiCode[0]);
    EXPECT_TRUE(Service<host::Input>().WantsText());
    // Older lines come above it, and the newest stays in sight.
    SimpleChatHistoryResponse older;
    for (int64_t time = 60; time > 0; --time) {
        older.response.push_back(
            {"", std::to_string(time), ChatController::kChatRoomBoardcast, "", time});
    }
    NotificationHelper::Instance().notice(NotificationDef::kEventChatHistoryReceive, older);
    app.PlayFor(0.5);
    EXPECT_NE(panel.GetNode().GetBelow<GridView>()->GetCell(63), nullptr);
    finger.Tap(part("Bg/Content"));
    Service<host::Input>().Type("Bye!");
    finger.DoubleClick(part("Bg/Input/Button"));
    PlayUntil([&] { return lines.size() == 65; });
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "nobody asks for the next line";
    // The picker has closed, and doesn't stay open until the next chat.
    finger.Tap(part("Bg/Input/BtnSticker"));
    app.PlayFor(0.5);
    panel.Hide();
    panel.Show();
    EXPECT_FALSE(part("StickerLayer").IsActive());
    finger.Tap(part("Bg/BtnHide"));
    EXPECT_FALSE(panel.GetNode().IsActive() || chat.isOpeningChat);
}

TEST_F(TwoPlayers, WhatTheAllianceSaidBeforeStandsAboveItsNews) {
    Enter();
    Me().Alliance().SetSelfAllianceRole(AllianceRole::kAMember);
    Service<ChatController>().SetSelectedChannel(ChatController::kChatRoomGuild);
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    panel.Show();
    app.PlayFor(0.5);
    const auto line = [](const char* text, int64_t time) {
        return ChatMessage{"", text, ChatController::kChatRoomGuild, "", time};
    };
    auto& bus = NotificationHelper::Instance();
    bus.notice(NotificationDef::kEventChatReceive, SimpleChatReceive{line("new", 2)});
    bus.notice(NotificationDef::kEventChatHistoryReceive,
               SimpleChatHistoryResponse{{line("old", 1)}});
    app.PlayFor(0.5);
    Shoot("chat-order");
    const GridViewItem& top = *panel.GetNode().GetBelow<GridView>()->GetCell(0);
    EXPECT_EQ(top.GetComp<UIText>("Content/Text")->GetText(), "old");
}

TEST_F(TwoPlayers, WordsForTheAllianceReachNobodyElse) {
    Enter();
    AllianceManager& alliance = Me().Alliance();
    auto& panel = *Service<host::Scenes>().FindComponent<ChatPanel>(true);
    const host::Node &club = *panel.GetNode().Find("Bg/CommonTagGroup/TgGuild"),
                     &stickers = *panel.GetNode().Find("StickerLayer");
    const auto& field = *panel.GetNode().Find("Bg/Input/InputField")->Get<host::InputField>();
    panel.Show();
    EXPECT_FALSE(club.IsActive());
    // No finger gets through the sign of waiting.
    PlayUntil([] { return !Service<ServerLink>().underWay.IsAwaited(); });
    alliance.UpdateSelfRole(AllianceRole::kAMember);
    EXPECT_TRUE(club.IsActive());
    Service<host::Input>().Type("Hello");
    app.Frame();
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_FALSE(club.IsActive());
    EXPECT_EQ(field.GetText(), "Hello") << "this was for everybody";

    alliance.UpdateSelfRole(AllianceRole::kAMember);
    finger.Tap(club);
    Service<host::Input>().Type(" friends");
    finger.Tap(*panel.GetNode().Find("Bg/Input/BtnSticker"));
    app.PlayFor(0.5);
    Shoot("chat-alliance");
    EXPECT_EQ(field.GetText(), "Hello friends");
    EXPECT_TRUE(stickers.IsActive());
    alliance.UpdateSelfRole(AllianceRole::kAUnknown);
    EXPECT_EQ(field.GetText(), "");
    EXPECT_FALSE(stickers.IsActive());
    EXPECT_EQ(Service<ChatController>().SelectedChannelID(), ChatController::kChatRoomBoardcast);
    Shoot("chat-sent-away");
}

}  // namespace
}  // namespace ruvo
