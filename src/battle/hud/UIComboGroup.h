#pragma once

#include "core/Spares.h"
#include "host/objects/Part.h"
#include "host/time/Tween.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The skills of one command, on their way to the total.
class UIComboGroupCell final : public host::Component {
public:
    void SetCurrent(int32_t c) { txt->SetText(std::to_string(c)); }
    host::RectTransform& recttran() const { return *rect; }

private:
    host::Part<host::RectTransform> rect{this, ""};
    host::Part<host::Text> txt{this, "txtCurrent"};
};

/// Counts the skills that the player fires in a battle.
class UIComboGroup final : public host::Component {
public:
    void OnCreated() override { ShowTotal(false); }
    void OnFrame() override;

    /// One command has fired so many skills.
    void ShowValue(int32_t current);
    /// Until the next skill.
    void HideTotal();
    /// Hides what is on its way. It counts all the same.
    void KillAll();

private:
    /// There is none before the first skill.
    void ShowTotal(bool value);
    void OnArrived(UIComboGroupCell& cell);
    void Shake(host::RectTransform& rect);
    UIComboGroupCell& CreateCell();

    host::Ref<UIComboGroupCell> cellTemplate;
    Spares<UIComboGroupCell> arrived;
    int32_t targetTotal = 0, currentTotal = 0, startTotal = 0;
    float currentTime = 0;
    host::Part<host::RectTransform> bg{this, "Image"};
    host::Part<host::Text> txtTotal{this, "txtTotal"};

public:
    static constexpr auto fields = Fields(Field("cellTemplate", &UIComboGroup::cellTemplate));
};

}  // namespace ruvo
