#include "alliance/coat/AllianceCoatObject.h"

#include <algorithm>

#include "base/Services.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/Icons.h"
#include "definitions/UIExtraData.h"

namespace ruvo {

namespace {

/// The width for which the template was designed.
constexpr float refSizeX = 400;

/// Returns an entry of the list, or null if the list is empty. Indices beyond the end wrap around.
const std::string* FindWrappedEntry(const std::vector<std::string>& list, int32_t number) {
    if (list.empty()) return nullptr;
    return &list[static_cast<std::size_t>(std::max(number, 0)) % list.size()];
}

}  // namespace

AllianceCoatObject& AllianceCoatObject::Create(host::RectTransform& locator) {
    const host::Node* const instance = Def::CreateGameCell("Prefab/Cell/AllianceCoatObj", locator);
    auto* const coat = instance ? instance->Get<AllianceCoatObject>() : nullptr;
    if (!coat) throw std::logic_error("The coat of arms template is missing");
    return *coat;
}

void AllianceCoatObject::OnSizeChanged() {
    child->transform.SetScale(Vector3(RectTrans().Width() / refSizeX));
    ResizeRibbon();
}

void AllianceCoatObject::ResizeRibbon() {
    constexpr float defaultWidth = 436, maxWidth = 510, padding = 120, smallCoatWidth = 200,
                    popupWidth = 536;
    const float size = std::max(RectTrans().Width(), 1.0f);
    float width = std::min({txtName->MinWidth() + padding, maxWidth, popupWidth * refSizeX / size});
    // On a small coat, two lines of text would be too small to read.
    if (size < smallCoatWidth) width = txtName->PreferredWidth() * 0.8f + padding;
    imgName->SetSize({std::max(defaultWidth, width), imgName->Height()});
}

void AllianceCoatObject::SetView(const CoatOfArms& badges, std::string_view name) {
    ShowLayer(*imgBg, Def::CoatType::BG, badges);
    ShowLayer(*patternImage, Def::CoatType::Pattern, badges);
    ShowLayer(*imgIcon, Def::CoatType::Icon, badges);
    imgName->GetNode().SetActive(!name.empty());
    txtName->SetText(name);
    ResizeRibbon();
}

void AllianceCoatObject::ShowLayer(host::Image& image, Def::CoatType layer,
                                   const CoatOfArms& badges) {
    const auto& data = Service<UIExtraData>();
    const auto index = 2 * static_cast<std::size_t>(layer);
    const std::string* const spriteName = FindWrappedEntry(data.GetCoatData(layer), badges[index]);
    const std::string* const color =
        FindWrappedEntry(data.GetCoatData().colorHEX, badges[index + 1]);
    image.SetSprite(spriteName ? Def::GetCoatImage(*spriteName) : nullptr);
    // Without a sprite, the image would be a plain square.
    image.SetEnabled(image.GetSprite() != nullptr);
    image.SetColor(color ? host::ParseColor(*color).value_or(host::white) : host::white);
}

}  // namespace ruvo
