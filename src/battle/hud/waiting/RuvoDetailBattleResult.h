#pragma once

#include "creatures/RuvoAttributeCommonUI.h"
#include "ui/effects/ExpBar.h"

namespace ruvo {

/// A creature's attributes and the experience it gained in a battle.
class RuvoDetailBattleResult : public host::Component {
public:
    void OnCreated() override;

    /// Shows the creature's level and experience from before it gained `delta` experience. Call
    /// `StartExpAnimation` to animate the gain.
    void SetRuvo(std::shared_ptr<Ruvo> value, int32_t delta, ExpBar::ExpBarReachEnd onEnd);
    void StartExpAnimation() { expBar->PlayAnimation(); }
    void SkipExpAnimation() { expBar->SkipToEnd(); }

    int32_t CurrentLv() const { return currentLv; }
    int32_t FinalLv() const { return finalLv; }
    RuvoAttributeCommonUI& CommonAttribute() const { return *commonAttribute; }

private:
    void OnExpBarUpdate(float fill);
    void OnExpBarEnd(bool isAnimationEnd);
    /// Returns the total experience needed to advance from the current level to the next.
    int32_t RequiredExp() const;
    /// Shows the experience remaining until the next level.
    void ShowRemainingExp(int32_t exp) { txtExp->SetText(std::to_string(exp)); }

    std::shared_ptr<Ruvo> ruvo;
    int32_t currentLv = 0, finalLv = 0, currentRequiredExp = 0;
    ExpBar::ExpBarReachEnd onEndCallback;
    host::Part<UIText> txtLv{this, "Level/txtLv"};
    host::Part<UIText> txtExp{this, "Exp/txtExp"};
    host::Part<host::Node> txtDeltaExp{this, "Exp/txtDelta"};
    host::Part<ExpBar> expBar{this, "Expbar"};
    host::Part<RuvoAttributeCommonUI> commonAttribute{this, "RuvoAttributeCommon"};
};

}  // namespace ruvo
