#pragma once

#include "core/NodePool.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A single command's combo count, which flies towards the total.
class UIComboGroupCell final : public host::Component {
public:
    void SetCount(int32_t count) { countText->SetText(std::to_string(count)); }
    host::RectTransform& recttran() const { return *rect; }

private:
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::Text> countText{this, "txtCurrent"};
};

/// The combo counter: the number of skills that the player has triggered in the battle.
class UIComboGroup final : public host::Component {
public:
    void OnCreated() override { SetTotalVisible(false); }
    void OnFrame() override;

    /// Shows a command's combo count, then updates the total.
    void ShowValue(int32_t current);
    /// Hides the total until the next combo.
    void HideTotal();
    /// Hides the combo counts that are flying towards the total. They are still added to it.
    void KillAll();

private:
    void SetTotalVisible(bool value);
    void OnArrived(UIComboGroupCell& cell);
    void Shake(host::RectTransform& rect);
    UIComboGroupCell& CreateCell();

    host::Ref<UIComboGroupCell> cellTemplate;
    NodePool<UIComboGroupCell> cellPool;
    int32_t targetTotal = 0, currentTotal = 0, startTotal = 0;
    float currentTime = 0;
    host::Part<host::RectTransform> bg{this, "Image"};
    host::Part<host::Text> txtTotal{this, "txtTotal"};

public:
    static constexpr auto fields = Fields(Field("cellTemplate", &UIComboGroup::cellTemplate));
};

}  // namespace ruvo
