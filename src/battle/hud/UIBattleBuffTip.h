#pragma once

#include <deque>
#include <vector>

#include "core/Spares.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"
#include "host/ui/RectTransform.h"
#include "host/ui/Text.h"

namespace ruvo {

class UIBattleBuffTipCell final : public host::Component {
public:
    void SetText(std::string_view s) { txtLabel->SetText(s); }
    host::RectTransform& rectTransform() const { return *rect; }

private:
    friend class UIBattleBuffTip;

    host::TweenHandle slide;
    host::Part<host::Text> txtLabel{this, "Text"};
    host::Part<host::RectTransform> rect{this, ""};
};

/// Slides in what skills have done to the board, one a second.
class UIBattleBuffTip final : public host::Component {
public:
    void OnCreated() override;

    /// Waits until those before it have had their second. One that comes while the board is hidden
    /// waits until another one comes while the board is up.
    void AddBuff(int32_t skillId);
    void ShowUI() { isCanPlay = true; }
    void HideUI();

private:
    static constexpr float FinalPosX = -16, AnimateTime = 0.2f, WaitTime = 2;

    void PlayAnimation();
    host::Routine GoOn();
    /// Beyond the edge of the window.
    float Outside() const;
    UIBattleBuffTipCell& GetCell();
    void ReturnPool(UIBattleBuffTipCell& cell);

    host::Ref<UIBattleBuffTipCell> cellTemplate;
    std::deque<int32_t> skillIdQ;
    Spares<UIBattleBuffTipCell> spareCells;
    std::vector<UIBattleBuffTipCell*> cellList;
    host::RoutineHandle next;
    bool isCanPlay = false, isAnimating = false;

public:
    static constexpr auto fields = Fields(Field("cellTemplate", &UIBattleBuffTip::cellTemplate));
};

}  // namespace ruvo
