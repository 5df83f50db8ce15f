#pragma once

#include "battle/hud/UICharDisplayBuff.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class CharStateDisplay;
using OnClickBattleCharIcon = std::function<void(CharStateDisplay&)>;

/// A creature's status display, with its portrait, HP bar and buffs.
class CharStateDisplay final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    void SetOnClickListener(OnClickBattleCharIcon callback) { onClick = std::move(callback); }
    void Init(float fullHp, bool active, int32_t speciesId);
    /// Shows or hides the display. Updates are ignored while it is hidden.
    void SetActive(bool active);
    void SetTargeted(bool value) { imgSelecting->SetActive(value); }

    /// Subtracts `damage` from the HP bar's target value and animates the bar. Repeated calls
    /// accumulate.
    void ChangeHp_ByDamage(float damage);
    void ChangeHp(float target);
    void SetCurrentHp(float hp);

    void CharacterAddBuffOrUpdate(const BattleDisplayBuff& record);
    UICharDisplayBuff& GetBuffDisplay(Def::SkillTypeGroup group) const;
    void ClearAllBuff();

    bool IsActive() const { return isActive; }
    float CurrentHP() const { return currentHP; }

private:
    void UpdateHpDisplay();

    /// The time to animate the HP bar from empty to full, in seconds.
    static constexpr float LERP_TIME = 1.5f;

    OnClickBattleCharIcon onClick;
    /// The portrait's background colour, based on the creature's nature.
    host::Color portraitBackgroundColor;
    /// The HP bar's values. The bar shows `currentHP`, interpolated from `tempHP` to `targetHP`.
    float maxHP = 1, currentHP = 1, targetHP = 1, tempHP = 1;
    float lerpTime = 0, lerpDuration = 0;
    bool isLerping = false, isActive = true;

    host::Part<UIButton> button{this, ""};
    host::Part<host::Image> imgBg{this, ""};
    host::Part<host::CanvasGroup> group{this, ""};
    host::Part<host::Image> imgHpBarBG{this, "hpBG"};
    host::Part<host::Image> imgHpBar{this, "hpBG/hpBar"};
    host::Part<host::Text> txtHp{this, "hpBG/hp"};
    host::Part<host::Image> imgIconBG{this, "IconBG"};
    host::Part<host::Image> imgIcon{this, "IconBG/Icon"};
    host::Part<host::Image> imgNature{this, "IconBG/Nature"};
    host::Part<UICharDisplayBuff> buffStatus{this, "BuffStatus"};
    host::Part<UICharDisplayBuff> buff{this, "Buff"};
    host::Part<host::Node> imgSelecting{this, "imgSelecting"};
};

}  // namespace ruvo
