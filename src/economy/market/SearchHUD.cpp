#include "economy/market/SearchHUD.h"

#include <algorithm>
#include <limits>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "economy/model/AuctionManager.h"

namespace ruvo {

void SearchHUDAttrElement::OnCreated() {
    slider->onValueChanged = [this](const UITwoHandleSlider& range) {
        txtMin->SetText(std::to_string(Truncate(range.ValueL())));
        txtMax->SetText(std::to_string(Truncate(range.ValueR())) + (IsOpenEnded() ? "+" : ""));
    };
    slider->SetTotalL(min);
    slider->SetTotalR(max);
    ResetSlider();
}

void SearchHUDAttrElement::Init(AuctionFilterType type, int32_t lowerValue, int32_t upperValue) {
    Init(type);
    ResetSlider();
    slider->SetValueL(std::clamp(static_cast<float>(lowerValue), min, max));
    slider->SetValueR(std::clamp(static_cast<float>(upperValue), min, max));
}

std::optional<AuctionFilterCondition> SearchHUDAttrElement::GetOptionPack() const {
    if (slider->ValueL() <= min && IsOpenEnded()) return std::nullopt;
    return AuctionFilterCondition{
        attribute, Truncate(slider->ValueL()),
        IsOpenEnded() ? std::numeric_limits<int32_t>::max() : Truncate(slider->ValueR())};
}

void SearchHUD::OnCreated() {
    HUD::OnCreated();
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        tgNature[i]->GetNode().Find("Image")->Get<host::Image>()->SetSprite(
            Def::GetNatureIcon(static_cast<Def::Nature>(i + 1)));
    }
    Listen(btnCancel->Clicked, [this] { Dismiss(); });
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    Listen(btnReset->Clicked, [this] { OnReset(); });
    for (const auto& [element, type] : ranges) element->Init(type);
}

void SearchHUD::Show() {
    HUD::Show();
    Init();
}

void SearchHUD::Init() {
    for (const auto& [type, min, max] : Service<AuctionManager>().GetLastCondition()) {
        if (type == AuctionFilterType::kAuctionFilterPetNature) InitToggle(min);
        const auto range = std::ranges::find(ranges, type, &AttributeRange::type);
        if (range != ranges.end()) range->element->Init(type, min, max);
    }
}

void SearchHUD::OnReset() {
    InitToggle(0);
    for (const auto& range : ranges) range.element->ResetSlider();
}

void SearchHUD::InitToggle(int32_t value) {
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        tgNature[i]->SetIsOn(value == 0 || (value >> i & 1) != 0);
    }
}

void SearchHUD::OnClickConfirm() {
    Dismiss();
    if (const auto confirm = std::exchange(onConfirm, nullptr)) confirm();
    SendSearch();
}

void SearchHUD::SendSearch() {
    std::vector<AuctionFilterCondition> filter = {
        {AuctionFilterType::kAuctionFilterPetNature, GetSelectedNatures(), 0}};
    for (const auto& range : ranges) {
        if (const auto condition = range.element->GetOptionPack()) filter.push_back(*condition);
    }
    auto& market = Service<AuctionManager>();
    market.SaveCondition(filter);
    market.Search(filter, 0);
}

int32_t SearchHUD::GetSelectedNatures() const {
    int32_t selectedNatures = 0, allNatures = 0;
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        allNatures |= 1 << i;
        if (tgNature[i]->IsOn()) selectedNatures |= 1 << i;
    }
    return selectedNatures == 0 ? allNatures : selectedNatures;
}

}  // namespace ruvo
