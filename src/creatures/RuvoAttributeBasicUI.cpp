#include "creatures/RuvoAttributeBasicUI.h"

#include <algorithm>

#include "base/Text.h"
#include "creatures/Attributes.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

void RuvoAttributeBasicUI::OnCreated() {
    for (auto* cell : attribute->GetAllInChildren<RuvoAttributeBasicUICell>())
        cells.emplace_back(cell);
}

void RuvoAttributeBasicUI::setAttribute(const Ruvo& ruvo) {
    const RuvoData& species = ruvo.RuvoData();
    for (std::size_t i = 0; i < std::min(cells.size(), AttributeOrder::Basic.size()); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::Basic[i];
        cells[i]->SetData(Mode::Crown, std::to_string(Def::GetAttribute(ruvo, type)),
                          ruvo.GetUVvalue(type), species.GetRankAttr(type), !ruvo.IsHideDetail());
    }
    ShowAttributeChart(*standValue, *outstandValue, species,
                       [&](Def::RuvoAttributeType type) { return Def::GetAttribute(ruvo, type); });
    outstandValue->GetNode().SetActive(!ruvo.IsHideDetail());
}

void RuvoAttributeBasicUI::ShowEmpty() {
    for (const auto& cell : cells) cell->SetData(Mode::none, "---", 0, defaultMaxShift, true);
}

void RuvoAttributeBasicUI::SetLevelUpAttributes(Def::Bodysize, std::span<const int32_t> attr,
                                                std::span<const int32_t> delta, int32_t, int32_t) {
    for (std::size_t i = 0; i < std::min(cells.size(), AttributeOrder::Basic.size()); ++i) {
        const auto index = static_cast<std::size_t>(
            std::ranges::find(AttributeOrder::List, AttributeOrder::Basic[i]) -
            AttributeOrder::List.begin());
        if (index >= attr.size() || index >= delta.size()) continue;
        cells[i]->SetData(Mode::Growth,
                          Format("{0} <color=#FFFFFFFF>+{1}</color>", attr[index], delta[index]),
                          delta[index], defaultMaxShift, true);
    }
}

void RuvoAttributeBasicUICell::SetData(Mode mode, std::string_view value, int32_t delta,
                                       int32_t maxShift, bool showDetail) {
    switch (mode) {
        case Mode::none:
        case Mode::Growth:
            imgCrown->GetNode().SetActive(false);
            break;
        case Mode::Crown:
            ShowCrown(*imgCrown, delta, maxShift);
            break;
    }
    txtValue->SetText(value);
    SetQuestion(!showDetail);
}

void RuvoAttributeBasicUICell::SetQuestion(bool active) {
    if (imgQuestion) imgQuestion->SetActive(active);
    txtValue->GetNode().SetActive(!imgQuestion || !active);
}

void GameCharacterAttributeContent::setRuvo(std::shared_ptr<Ruvo> ruvo) {
    selectedRuvo = std::move(ruvo);
    RefreshView();
}

void GameCharacterAttributeContent::RefreshView() {
    if (selectedRuvo) {
        attributeGroup->setAttribute(*selectedRuvo);
    } else {
        attributeGroup->ShowEmpty();
    }
}

void GameCharacterAttributeContent::ShowGrowth(const Ruvo& previousState) {
    if (!selectedRuvo) return;
    // Compares copies that have life points, because without any, all attributes would be 1.
    const auto withLifePoints = [](const Ruvo& ruvo) {
        RuvoValues values = ruvo.Values();
        values.lifePoint = std::max(1, values.lifePoint);
        return Ruvo(ruvo.UID(), std::move(values));
    };
    const Ruvo current = withLifePoints(*selectedRuvo), previous = withLifePoints(previousState);
    attributeGroup->setAttribute(current);
    std::vector<int32_t> values, growth;
    for (const Def::RuvoAttributeType type : AttributeOrder::List) {
        values.push_back(Def::GetAttribute(current, type));
        growth.push_back(values.back() - Def::GetAttribute(previous, type));
    }
    attributeGroup->SetLevelUpAttributes(selectedRuvo->RuvoData().bodySize, values, growth,
                                         selectedRuvo->LP(), selectedRuvo->MaxLP());
}

}  // namespace ruvo
