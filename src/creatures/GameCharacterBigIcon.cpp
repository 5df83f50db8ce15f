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
    const host::Transform& pose = GetNode().transform;
    originalLayout = {Vector3(rectTransform().AnchoredPosition(), rectTransform().Depth()),
                      pose.EulerAngles(), pose.Scale()};
}

void GameCharacterBigIcon::SetLayout(const RuvoUiDisplay& display) {
    const Vector3 position = display.CalculatePosition(originalLayout.pos);
    rectTransform().SetAnchoredPosition(Vector2(position));
    rectTransform().SetDepth(position.z);
    GetNode().transform.SetRotation(display.CalculateRotation(originalLayout.rotate));
    GetNode().transform.SetScale(display.CalculateScale(originalLayout.scale));
}

void GameCharacterBigIcon::OnDisabled() {
    if (clearOnDisable) UnloadLastImage();
}

void GameCharacterBigIcon::SetRuvo(int32_t pid) {
    UnloadLastImage();
    auto& img = *GetNode().Get<host::Image>();
    img.SetSprite(GetRuvoIconBig(pid));
    img.SetEnabled(img.GetSprite() != nullptr);
}

void GameCharacterBigIcon::ShowEgg(int32_t grade) {
    UnloadLastImage();
    auto& img = *GetNode().Get<host::Image>();
    img.SetSprite(Def::GetEggIcon(grade));
    img.SetEnabled(true);
}

void GameCharacterBigIcon::UnloadLastImage() {
    // Disables the image, because without a sprite it would be a white square.
    if (auto* const img = GetNode().Get<host::Image>()) {
        img->SetSprite(nullptr);
        img->SetEnabled(false);
    }
    const std::string path = std::exchange(lastLoadAssetPath, "");
    if (!path.empty()) MainHandleUnloadAssets::Instance().UnloadAssetBundle(path);
}

host::SpritePtr GameCharacterBigIcon::GetRuvoIconBig(int32_t pid) {
    const RuvoData* const species =
        pid == unknownSpecies ? nullptr
                              : Service<StaticDataContainer>().GetRuvoData().Find(std::max(pid, 1));
    if (!species) return Service<CCSpriteController>().getSpriteByName("charicon_000");
    lastLoadAssetPath = Format("Prefab/character/{0}/{0}_big_icon", species->src);
    return MainHandleUnloadAssets::Instance().GetAsset(lastLoadAssetPath);
}

}  // namespace ruvo
