#pragma once

#include <deque>
#include <vector>

#include "core/NodePool.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"
#include "host/ui/RectTransform.h"
#include "host/ui/Text.h"

namespace ruvo {

class UIBattleBuffTipCell final : public host::Component {
public:
    void SetText(std::string_view text) { txtLabel->SetText(text); }
    host::RectTransform& rectTransform() const { return *rect; }

private:
    friend class UIBattleBuffTip;

    host::TweenHandle slideTween;
    host::Part<host::Text> txtLabel{this, "Text"};
    host::Part<host::RectTransform> rect{this, ""};
};

/// Shows a notification for each skill that changes the board.
class UIBattleBuffTip final : public host::Component {
public:
    void OnCreated() override;

    /// Queues a notification with the skill's name. If the board is hidden, the notification isn't
    /// shown until the first call after `ShowUI`.
    void AddBuff(int32_t skillId);
    void ShowUI() { isCanPlay = true; }
    void HideUI();

private:
    static constexpr float FinalPosX = -16, AnimateTime = 0.2f, WaitTime = 2;

    void PlayAnimation();
    host::Coroutine ShowNextAfterDelay();
    /// Returns the x position that places a cell just off-screen.
    float GetOffscreenX() const;
    UIBattleBuffTipCell& GetCell();
    void ReturnPool(UIBattleBuffTipCell& cell);

    host::Ref<UIBattleBuffTipCell> cellTemplate;
    std::deque<int32_t> skillIdQ;
    NodePool<UIBattleBuffTipCell> cellPool;
    std::vector<UIBattleBuffTipCell*> cellList;
    host::CoroutineHandle next;
    bool isCanPlay = false, isAnimating = false;

public:
    static constexpr auto fields = Fields(Field("cellTemplate", &UIBattleBuffTip::cellTemplate));
};

}  // namespace ruvo
