#include "creatures/waiting/RuvoDetails.h"

#include <algorithm>
#include <array>

#include "base/Services.h"
#include "base/Text.h"
#include "creatures/Attributes.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

namespace {

std::string GetBodySizeText(Def::Bodysize size) {
    return LanguageMgr::getText(Format("common/bodysize/{0}", static_cast<int32_t>(size)));
}

}  // namespace

void GameCharacterAttributeInfoCell::SetAttribute(std::string_view value, int32_t delta,
                                                  bool isShift) {
    if (isShift) {
        ShowCrown(*imgCrown, delta, defaultMaxShift);
    } else {
        imgCrown->GetNode().SetActive(false);
    }
    if (txtDelta) {
        txtDelta->GetNode().SetActive(!isShift && delta >= 0);
        txtDelta->SetText(Format("+{0}", delta));
    }
    txtValue->SetText(value);
}

void GameCharacterAttributeInfoGroup::OnCreated() {
    UIBaseView::OnCreated();
    for (auto* cell : GetNode().GetAllInChildren<GameCharacterAttributeInfoCell>()) {
        cells.emplace_back(cell);
    }
}

void GameCharacterAttributeInfoGroup::SetCell(std::size_t index, std::string_view value,
                                              int32_t delta, bool isShift) {
    if (index < cells.size()) cells[index]->SetAttribute(value, delta, isShift);
}

void GameCharacterAttributeInfoGroup::setAttribute(const Ruvo& ruvo) {
    SetCell(0, GetBodySizeText(ruvo.RuvoData().bodySize), 0, true);
    for (std::size_t i = 0; i < AttributeOrder::List.size(); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::List[i];
        SetCell(i + 1, std::to_string(Def::GetAttribute(ruvo, type)), ruvo.GetUVvalue(type), true);
    }
}

void GameCharacterAttributeInfoGroup::SetLevelUpAttributes(const Ruvo& ruvo,
                                                           std::span<const int32_t> delta) {
    std::array<int32_t, AttributeOrder::List.size()> values{};
    std::ranges::transform(AttributeOrder::List, values.begin(),
                           [&](auto type) { return Def::GetAttribute(ruvo, type); });
    SetLevelUpAttributes(ruvo.RuvoData().bodySize, values, delta);
}

void GameCharacterAttributeInfoGroup::SetLevelUpAttributes(Def::Bodysize bodySize,
                                                           std::span<const int32_t> attr,
                                                           std::span<const int32_t> delta) {
    SetCell(0, GetBodySizeText(bodySize), -1, false);
    for (std::size_t i = 0; i < attr.size(); ++i) {
        SetCell(i + 1, std::to_string(attr[i]), i < delta.size() ? delta[i] : -1, false);
    }
}

void HandBookAttrGroup::SetRuvo(const Ruvo& ruvo) {
    using enum Def::RuvoAttributeType;
    // Clockwise from the top of the chart.
    constexpr std::array handbookChart = {MR, PR, AD, HP, AP};
    constexpr float bestRank = 5;
    std::vector<float> corners;
    for (std::size_t i = 0; i < attrRank.size(); ++i) {
        const int32_t rank = ruvo.RuvoData().GetRankAttr(handbookChart[i]);
        attrRank[i]->SetSprite(GetAttrRankIcon(rank));
        corners.push_back(std::clamp(static_cast<float>(rank) / bestRank, 0.0f, 1.0f));
    }
    polygon->SetCornerDistances(std::move(corners));
    txtSize->SetText(GetBodySizeText(ruvo.RuvoData().bodySize));
}

host::SpritePtr HandBookAttrGroup::GetAttrRankIcon(int32_t rank) {
    constexpr std::string_view letters = "DCBAS";
    const std::size_t index = rank >= 1 && rank <= 5 ? static_cast<std::size_t>(rank - 1) : 0;
    return Service<CCSpriteController>().getSpriteByName(
        Format("UI_Info_Icon_Rank_{0}", letters.substr(index, 1)));
}

void RuvoDetailNewCharacter::SetAttribute(const Ruvo& ruvo) {
    attribute->setAttribute(&ruvo);
    expbar->SetData(0, 0, Def::ExpType::Ruvo1);
    txtLv->SetText("1");
    txtExp->SetText(std::to_string(ruvo.RuvoData().GetRequiredExp(2)));
}

void RuvoDetailWithIcon::SetRuvo(const Ruvo* ruvo) {
    icon->SetIcon(ruvo ? ruvo->SpeciesId() : -1);
    imgNature->GetNode().SetActive(ruvo);
    txtLv->SetText(ruvo ? std::to_string(ruvo->Level()) : "--");
    if (ruvo) {
        attributeGroup->setAttribute(*ruvo);
        imgNature->SetSprite(Def::GetNatureIcon(ruvo->RuvoData().nature));
    } else {
        attributeGroup->ShowEmpty();
    }
}

}  // namespace ruvo
