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

/// Floating combat text that shows damage or healing above a creature.
class DamageTextDisplay final : public host::Component {
public:
    void Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult,
              const host::ModelRenderer* renderer);

    /// Returns the text's bounds in layer coordinates, or `std::nullopt` if it isn't visible. The
    /// bounds don't include the offset of the rise animation.
    std::optional<Rect> GetBounds() const;
    /// Updates the text's screen position and scale to follow the creature.
    void FollowCreature();

private:
    void MovingUpAnimation();
    void FadingOutAnimation();
    /// Returns the followed creature's opacity, from 0 to 1, or 1 if the text isn't following a
    /// creature.
    float GetCreatureOpacity() const;

    host::Ref<BattleDamageGUI> damageLayer;
    Vector3 fromWorldPos{0}, lastCreaturePosition{0};
    host::Ref<const host::ModelRenderer> creatureRenderer;
    /// The horizontal offset, in layer coordinates, that keeps the text from overlapping other
    /// damage texts.
    float horizontalOffset = 0;
    /// The progress of the rise animation, from 0 to 1.
    float riseProgress = 0;
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Text> amountText{this, "txt"};
    host::Part<host::Node> imgGuard{this, "imgGuard"};
};

/// The UI layer for floating damage and healing numbers.
class BattleDamageGUI : public SingletonBehaviour<BattleDamageGUI> {
public:
    void OnInstanceCreated() override;

    /// Shows a damage or healing number at the world position `from`. Pass a `creatureRenderer` to
    /// make the number follow that creature, and shrink while the creature fades out.
    void ShowDamage(const DamageData& damageResult, Vector3 from,
                    const host::ModelRenderer* creatureRenderer = nullptr);
    void ReturnDamageText(DamageTextDisplay& text) { textPool.Release(text); }

    /// Returns the offset that keeps `text` from overlapping other damage texts, or 0 if none does.
    float FindHorizontalOffset(const DamageTextDisplay& text) const;
    /// Converts a world position to layer coordinates, relative to the layer's centre. Returns
    /// `std::nullopt` if the position is off-screen.
    std::optional<Vector2> WorldToLayer(Vector3 point) const;

private:
    std::vector<DamageTextDisplay*> GetVisibleTexts() const;

    host::Ref<DamageTextDisplay> txtTemplate;
    NodePool<DamageTextDisplay> textPool;

public:
    static constexpr auto fields = Fields(Field("txtTemplate", &BattleDamageGUI::txtTemplate));
};

}  // namespace ruvo
