#pragma once

#include "battle/rules/ZeqCharacter.h"
#include "core/NodePool.h"
#include "core/SingletonBehaviour.h"
#include "host/objects/Part.h"
#include "host/render/Camera.h"
#include "host/render/ModelRenderer.h"
#include "host/ui/Canvas.h"
#include "host/ui/Text.h"

namespace ruvo {

class BattleDamageGUI;

/// A damage or healing number that rises above a creature and fades out. It follows the creature on
/// the screen.
class DamageTextDisplay final : public host::Component {
public:
    void Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult,
              const host::ModelRenderer* body);

    /// Returns the number's bounds before it rises, in the layer's coordinates, or `std::nullopt`
    /// if it isn't visible.
    std::optional<Rect> GetBounds() const;
    /// Updates the number's screen position to follow the creature.
    void FollowCreature();

private:
    void MovingUpAnimation();
    void FadingOutAnimation();
    /// Returns the creature's opacity, from 0 to 1.
    float CreatureOpacity() const;

    host::Ref<BattleDamageGUI> mgr;
    Vector3 fromWorldPos{0}, creaturePosition{0};
    host::Ref<const host::ModelRenderer> creature;
    /// A horizontal offset that avoids overlaps with other numbers.
    float horizontalOffset = 0;
    /// The progress of the rise animation, from 0 to 1.
    float riseProgress = 0;
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Text> txt{this, "txt"};
    host::Part<host::Node> imgGuard{this, "imgGuard"};
};

/// The UI layer for damage and healing numbers.
class BattleDamageGUI : public SingletonBehaviour<BattleDamageGUI> {
public:
    void OnInstanceCreated() override;

    /// Shows a number at the world position `from`. If `creature` isn't null, the number follows
    /// its movement and visibility.
    void ShowDamage(const DamageData& damageResult, Vector3 from,
                    const host::ModelRenderer* creature = nullptr);
    void ReturnDamageText(DamageTextDisplay& text) { textPool.Put(text); }

    /// Returns the horizontal offset that keeps `text` from overlapping other numbers.
    float FindHorizontalOffset(const DamageTextDisplay& text) const;
    /// Converts a world position to coordinates relative to the layer's centre. Returns
    /// `std::nullopt` if the position isn't on the screen.
    std::optional<Vector2> WorldToLayer(Vector3 point) const;

private:
    std::vector<DamageTextDisplay*> VisibleTexts() const;

    host::Ref<DamageTextDisplay> txtTemplate;
    NodePool<DamageTextDisplay> textPool;

public:
    static constexpr auto fields = Fields(Field("txtTemplate", &BattleDamageGUI::txtTemplate));
};

}  // namespace ruvo
