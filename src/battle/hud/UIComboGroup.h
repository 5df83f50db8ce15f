#pragma once

#include "core/NodePool.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A combo count that flies towards the total.
class UIComboGroupCell final : public host::Component {
public:
    void SetCount(int32_t c) { txt->SetText(std::to_string(c)); }
    host::RectTransform& recttran() const { return *rect; }

private:
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::Text> txt{this, "txtCurrent"};
};

/// The combo counter. It shows the total number of skills that the player has triggered in the
/// battle.
class UIComboGroup final : public host::Component {
public:
    void OnCreated() override { SetTotalVisible(false); }
    void OnFrame() override;

    /// Shows a command's combo count, then updates the total.
    void ShowValue(int32_t current);
    /// Hides the total until the next skill.
    void HideTotal();
    /// Hides all counts that are still flying. The total includes them anyway.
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
