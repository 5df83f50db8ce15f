#include "alliance/coat/AllianceCoatObject.h"

#include <algorithm>

#include "base/Services.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/Icons.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

/// Numbers beyond the list begin again at its start.
const std::string* WrappedEntry(const std::vector<std::string>& list, int32_t number) {
    if (list.empty()) return nullptr;
    return &list[static_cast<std::size_t>(std::max(number, 0)) % list.size()];
}

}  // namespace

AllianceCoatObject& AllianceCoatObject::Create(host::RectTransform& locator) {
    const host::Node* const made = Def::CreateGameCell("Prefab/Cell/AllianceCoatObj", locator);
    auto* const coat = made ? made->Get<AllianceCoatObject>() : nullptr;
    if (!coat) throw std::logic_error("The template of the coats of arms is missing.");
    return *coat;
}

void AllianceCoatObject::OnSizeChanged() {
    constexpr float refSizeX = 400;
    child->transform.SetScale(Vector3(RectTrans().Width() / refSizeX));
}

void AllianceCoatObject::SetView(const AllianceBadge& badges, std::string_view name) {
    ShowLayer(*imgBg, Def::CoatType::BG, badges);
    ShowLayer(*imgPattern, Def::CoatType::Pattern, badges);
    ShowLayer(*imgIcon, Def::CoatType::Icon, badges);
    imgName->SetActive(!name.empty());
    txtName->SetText(name);
}

void AllianceCoatObject::ShowLayer(host::Image& image, Def::CoatType layer,
                                   const AllianceBadge& badges) {
    const auto& data = Service<UIExtraData>();
    const auto place = 2 * static_cast<std::size_t>(layer);
    const std::string* const picture = WrappedEntry(data.GetCoatData(layer), badges[place]);
    const std::string* const color = WrappedEntry(data.GetCoatData().colorHEX, badges[place + 1]);
    image.SetSprite(picture ? Def::GetCoatImage(*picture) : nullptr);
    // Without a picture an image is a plain square.
    image.SetEnabled(image.GetSprite() != nullptr);
    image.SetColor(color ? host::ParseColor(*color).value_or(host::white) : host::white);
}

}  // namespace ruvo
