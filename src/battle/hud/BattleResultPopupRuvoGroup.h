#pragma once

#include <functional>
#include <vector>

#include "battle/rules/flow/BattleResultData.h"
#include "creatures/teams/TeamCharPreview.h"
#include "ui/effects/ExpBar.h"

namespace ruvo {

/// A team member whose experience grows.
class BattleResultPopupRuvoEXP : public host::Component {
public:
    void OnCreated() override;

    /// Shows the creature as it was before it gained the experience.
    void SetData(std::shared_ptr<Ruvo> gainer, int32_t exp);
    void StartAnimation(std::function<void()> onComplete);
    void SkipAnimation() {
        if (expBar->IsAnimating()) expBar->SkipToEnd();
    }

private:
    void OnExpBarUpdate(float fill);
    void OnRuvoLevelUp(bool isEndAnimation);
    /// Where the level that the card shows begins, and how much experience it takes.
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

/// The result's second page: the team's experience. Each of its children is a row.
class BattleResultPopupRuvoGroup : public host::Component {
public:
    void OnCreated() override;

    /// Creatures that the player no longer has are left out.
    void SetData(const std::vector<RuvoExp>& list);
    /// Reports once all rows stand still.
    void StartExpAnimation(std::function<void()> onComplete);
    void SkipExpAnimation();

    host::RectTransform& rectTran() const { return *host::RectTransform::Of(&GetNode()); }

private:
    void CheckComplete();

    std::vector<host::Ref<BattleResultPopupRuvoEXP>> ruvos;
    /// The rows that are filled, and those that still move.
    std::size_t shown = 0, c = 0;
    std::function<void()> OnComplete;
};

}  // namespace ruvo
