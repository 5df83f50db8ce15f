#pragma once

#include <functional>
#include <vector>

#include "battle/rules/flow/BattleResultData.h"
#include "creatures/teams/TeamCharPreview.h"
#include "ui/effects/ExpBar.h"

namespace ruvo {

/// A team member's row, with an animated experience bar.
class BattleResultPopupRuvoEXP : public host::Component {
public:
    void OnCreated() override;

    /// Shows the creature's level and experience from before it gained `gainedExp`.
    void SetData(std::shared_ptr<Ruvo> newRuvo, int32_t gainedExp);
    void StartAnimation(std::function<void()> onComplete);
    void SkipAnimation() {
        if (expBar->IsAnimating()) expBar->SkipToEnd();
    }

private:
    void OnExpBarUpdate(float fill);
    void OnRuvoLevelUp(bool isEndAnimation);
    /// The experience range of a level. `start` is the total experience at which the level begins,
    /// `length` the experience needed to complete it.
    struct Level {
        int32_t start, length;
    };
    Level Current() const;
    void ShowExp(int32_t total);

    std::shared_ptr<Ruvo> ruvo;
    int32_t currentLevel = 1;
    std::function<void()> animComplete;
    host::Ref<TeamCharPreview> charPreview;
    host::Part<host::RectTransform> locator{this, "CharPreviewLocator"};
    host::Part<UIText> txtExpAdd{this, "ExpGroup/EXP/ExpAdd"};
    host::Part<UIText> txtExpPercent{this, "ExpGroup/EXP/ExpPercent"};
    host::Part<ExpBar> expBar{this, "ExpGroup/bar"};
};

/// The second page of the result popup: each creature's experience.
class BattleResultPopupRuvoGroup : public host::Component {
public:
    void OnCreated() override;

    /// Shows an experience row for each creature, skipping those that the player no longer owns.
    void SetData(const std::vector<RuvoExp>& list);
    /// Animates all rows, then calls `onComplete`.
    void StartExpAnimation(std::function<void()> onComplete);
    void SkipExpAnimation();

    host::RectTransform& rectTran() const { return *host::RectTransform::Of(&GetNode()); }

private:
    void CheckComplete();

    std::vector<host::Ref<BattleResultPopupRuvoEXP>> ruvos;
    std::size_t visibleRowCount = 0, pendingAnimationCount = 0;
    std::function<void()> OnComplete;
};

}  // namespace ruvo
