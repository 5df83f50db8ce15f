#include "ui/widgets/RankRow.h"

#include <array>

#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

struct Medal {
    std::string_view iconName;
    /// The size tags make the ordinal suffix smaller than the number.
    std::string_view label;
    Def::UiColorCode color;
};
constexpr std::array medals = {
    Medal{"UI_Status_Icon_Gold", "1<size=20>st</size>", Def::UiColorCode::commonRank1},
    Medal{"UI_Status_Icon_Silver", "2<size=20>nd</size>", Def::UiColorCode::commonRank2},
    Medal{"UI_Status_Icon_Bronze", "3<size=20>rd</size>", Def::UiColorCode::commonRank3},
};

}  // namespace

void RankRow::Show(int32_t rank, bool isMe) const {
    using enum Def::UiColorCode;
    const auto& colors = Service<UIExtraData>();
    const bool hasMedal = rank > 0 && rank <= std::ssize(medals);
    medalIcon.GetNode().SetActive(hasMedal);
    if (hasMedal) {
        const Medal& medal = medals[static_cast<std::size_t>(rank) - 1];
        position.SetText(medal.label);
        rankPlate.SetColor(colors.GetUiColorCode(medal.color));
        medalIcon.SetSprite(Service<CCSpriteController>().getSpriteByName(medal.iconName));
    } else {
        position.SetText(rank < 1 ? "--" : std::to_string(rank));
        rankPlate.SetColor({0.5f, 0.5f, 0.5f, 1});
    }
    background.SetColor(colors.GetUiColorCode(isMe ? commondarkBack : commonLightBack));
    foreground.SetColor(colors.GetUiColorCode(isMe ? commondarkFront : commonLightFront));
}

}  // namespace ruvo
