#include "creatures/GameCharacterBigIcon.h"

#include <algorithm>

#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "ui/resources/MainHandleUnloadAssets.h"

namespace ruvo {

void GameCharacterBigIcon::OnCreated() {
    const host::Transform& transform = GetNode().transform;
    originalLayout = {Vector3(rectTransform().AnchoredPosition(), rectTransform().Depth()),
                      transform.EulerAngles(), transform.Scale()};
}

void GameCharacterBigIcon::SetLayout(const RuvoUiDisplay& layout) {
    const Vector3 position = layout.CalculatePosition(originalLayout.position);
    rectTransform().SetAnchoredPosition(Vector2(position));
    rectTransform().SetDepth(position.z);
    GetNode().transform.SetRotation(layout.CalculateRotation(originalLayout.rotation));
    GetNode().transform.SetScale(layout.CalculateScale(originalLayout.scale));
}

void GameCharacterBigIcon::OnDisabled() {
    if (clearOnDisable) UnloadLastImage();
}

void GameCharacterBigIcon::SetRuvo(int32_t speciesId) {
    UnloadLastImage();
    auto& image = *GetNode().Get<host::Image>();
    image.SetSprite(GetRuvoIconBig(speciesId));
    image.SetEnabled(image.GetSprite() != nullptr);
}

void GameCharacterBigIcon::ShowEgg(int32_t grade) {
    UnloadLastImage();
    auto& image = *GetNode().Get<host::Image>();
    image.SetSprite(Def::GetEggIcon(grade));
    image.SetEnabled(true);
}

void GameCharacterBigIcon::UnloadLastImage() {
    // Disables the image, because without a sprite it would be a white square.
    if (auto* const image = GetNode().Get<host::Image>()) {
        image->SetSprite(nullptr);
        image->SetEnabled(false);
    }
    const std::string path = std::exchange(lastLoadAssetPath, "");
    if (!path.empty()) MainHandleUnloadAssets::Instance().UnloadAssetBundle(path);
}

host::SpritePtr GameCharacterBigIcon::GetRuvoIconBig(int32_t speciesId) {
    const RuvoData* const species =
        speciesId == unknownSpeciesId
            ? nullptr
            : Service<StaticDataContainer>().GetRuvoData().Find(std::max(speciesId, 1));
    if (!species) return Service<CCSpriteController>().getSpriteByName("charicon_000");
    lastLoadAssetPath = Format("Prefab/character/{0}/{0}_big_icon", species->modelName);
    return MainHandleUnloadAssets::Instance().GetAsset(lastLoadAssetPath);
}

}  // namespace ruvo
