#include "alliance/joining/AllianceInfoGridViewItem.h"

#include <array>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Social.h"

namespace ruvo {

namespace {

struct Medal {
    std::string_view crown, place;
    Def::UiColorCode color;
};
constexpr std::array medals = {
    Medal{"UI_Status_Icon_Gold", "1<size=20>st</size>", Def::UiColorCode::commonRank1},
    Medal{"UI_Status_Icon_Silver", "2<size=20>nd</size>", Def::UiColorCode::commonRank2},
    Medal{"UI_Status_Icon_Bronze", "3<size=20>rd</size>", Def::UiColorCode::commonRank3},
};

const Medal* FindMedal(int32_t rank) {
    const auto place = static_cast<std::size_t>(rank) - 1;
    return place < medals.size() ? &medals[place] : nullptr;
}

}  // namespace

void AllianceInfoGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    coat = &AllianceCoatObject::Create(*coatLocator);
}

void AllianceInfoGridViewItem::SetData(bool isRankMode, const SimpleAllianceInfo& alliance) {
    constexpr int32_t noMedal = 999;
    txtName->SetText(alliance.alias);
    txtChief->SetText(alliance.owner);
    txtMember->SetText(Format("{0}/{1}", alliance.MemberCount(), alliance.LevelRow().member));
    txtLevel->SetText(std::to_string(alliance.Level()));
    txtTrophy->SetText(LanguageMgr::GetNumberString(alliance.trophies));
    coat->SetView(alliance.icon, "");
    rankGroup->SetActive(isRankMode);
    if (!isRankMode) SetRanking(noMedal, false);
}

void AllianceInfoGridViewItem::SetRanking(int32_t rank, bool isMe) {
    ChangeColor(rank, isMe);
    const Medal* const medal = FindMedal(rank);
    txtRank->SetText(medal ? std::string(medal->place) : rank < 1 ? "--" : std::to_string(rank));
}

void AllianceInfoGridViewItem::ChangeColor(int32_t rank, bool isMe) {
    using enum Def::UiColorCode;
    const auto& data = Service<UIExtraData>();
    const Medal* const medal = FindMedal(rank);
    imgRankCrown->GetNode().SetActive(medal != nullptr);
    if (medal) {
        imgRankCrown->SetSprite(Service<CCSpriteController>().getSpriteByName(medal->crown));
    }
    imgRank->SetColor(medal ? data.GetUiColorCode(medal->color) : host::Color{0.5f, 0.5f, 0.5f});
    imgBg->SetColor(data.GetUiColorCode(isMe ? commondarkBack : commonLightBack));
    imgBgFront->SetColor(data.GetUiColorCode(isMe ? commondarkFront : commonLightFront));
}

}  // namespace ruvo
