#pragma once

#include "battle/rules/ZeqCharacter.h"
#include "core/SingletonBehaviour.h"
#include "core/Spares.h"
#include "host/objects/Part.h"
#include "host/render/Camera.h"
#include "host/render/ModelRenderer.h"
#include "host/ui/Canvas.h"
#include "host/ui/Text.h"

namespace ruvo {

class BattleDamageGUI;

/// A number that jumps out of a creature and fades. It stays with its creature wherever that and
/// the camera go.
class DamageTextDisplay final : public host::Component {
public:
    void Init(BattleDamageGUI& layer, Vector3 from, const DamageData& damageResult,
              const host::ModelRenderer* body);

    /// The room that it takes where it begins; none when that isn't seen.
    std::optional<Rect> Room() const;
    /// Whoever is hit while striking leaps home with it.
    void StayWithCreature();

private:
    void MovingUpAnimation();
    void FadingOutAnimation();
    /// How much of its creature is there, from 0 to 1.
    float Presence() const;

    host::Ref<BattleDamageGUI> mgr;
    Vector3 fromWorldPos{0}, creaturePlace{0};
    host::Ref<const host::ModelRenderer> creature;
    /// How far it stands beside its creature's middle.
    float shift = 0;
    /// The share of its way up.
    float risen = 0;
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Text> txt{this, "txt"};
    host::Part<host::Node> imgGuard{this, "imgGuard"};
};

/// Shows what hits and heals do, over the creatures.
class BattleDamageGUI : public SingletonBehaviour<BattleDamageGUI> {
public:
    void OnInstanceCreated() override;

    /// At a point of the world. While its creature is left out of the picture, so is the number.
    void ShowDamage(const DamageData& damageResult, Vector3 from,
                    const host::ModelRenderer* creature = nullptr);
    void ReturnDamageText(DamageTextDisplay& text) { spareTexts.Put(text); }

    /// How far a number has to step aside so that it covers none of those that are still seen.
    float FindShift(const DamageTextDisplay& text) const;
    /// Where a point of the world is seen, from the layer's middle; none when it isn't.
    std::optional<Vector2> PlaceOf(Vector3 point) const;

private:
    std::vector<DamageTextDisplay*> ShownTexts() const;

    host::Ref<DamageTextDisplay> txtTemplate;
    Spares<DamageTextDisplay> spareTexts;

public:
    static constexpr auto fields = Fields(Field("txtTemplate", &BattleDamageGUI::txtTemplate));
};

}  // namespace ruvo
