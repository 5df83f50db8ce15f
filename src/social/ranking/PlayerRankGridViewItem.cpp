#include "social/ranking/PlayerRankGridViewItem.h"

#include <array>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

struct Medal {
    Def::UiColorCode color;
    std::string_view crown;
    /// The size tags make the letters smaller than the number.
    std::string_view text;
};
constexpr std::array medals = {
    Medal{Def::UiColorCode::commonRank1, "UI_Status_Icon_Gold", "1<size=20>st</size>"},
    Medal{Def::UiColorCode::commonRank2, "UI_Status_Icon_Silver", "2<size=20>nd</size>"},
    Medal{Def::UiColorCode::commonRank3, "UI_Status_Icon_Bronze", "3<size=20>rd</size>"},
};

/// None from the fourth place on.
const Medal* FindMedal(int32_t rank) {
    const auto place = static_cast<std::size_t>(rank) - 1;
    return rank > 0 && place < medals.size() ? &medals[place] : nullptr;
}

}  // namespace

void PlayerRankGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*playerIconLocator);
    imgTrophy->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
}

void PlayerRankGridViewItem::SetData(const PublicProfile& player) {
    playerIcon->setRuvoStaticData(player.DefaultPetID());
    txtPlayerTitle->SetText(player.GetPlayerTitleString());
    txtPlayerName->SetText(player.Alias());
    txtTrophy->SetText(Format("{0}", player.Trophies()));
}

void PlayerRankGridViewItem::SetRanking(int32_t rank, bool isMe) {
    ChangeColor(rank, isMe);
    const Medal* const medal = FindMedal(rank);
    txtRank->SetText(medal ? std::string(medal->text) : rank < 1 ? "--" : Format("{0}", rank));
}

void PlayerRankGridViewItem::ChangeColor(int32_t rank, bool isMe) {
    using enum Def::UiColorCode;
    const auto& colors = Service<UIExtraData>();
    const Medal* const medal = FindMedal(rank);
    rectRank->SetActive(rank > 0);
    imgRank->SetColor(medal ? colors.GetUiColorCode(medal->color)
                            : host::Color{0.5f, 0.5f, 0.5f, 1});
    imgRankCrown->GetNode().SetActive(medal != nullptr);
    if (medal) {
        imgRankCrown->SetSprite(Service<CCSpriteController>().getSpriteByName(medal->crown));
    }
    imgBg->SetColor(colors.GetUiColorCode(isMe ? commondarkBack : commonLightBack));
    imgBgFront->SetColor(colors.GetUiColorCode(isMe ? commondarkFront : commonLightFront));
}

}  // namespace ruvo
