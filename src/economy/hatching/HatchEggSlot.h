#pragma once

#include <functional>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A nest in the player's or alliance's hatchery. Displays the egg, if any, and the time left until
/// it hatches.
class HatchEggSlot final : public host::Component {
public:
    static constexpr std::string_view path = "Prefab/Cell/EggSlotCell";

    void OnCreated() override;
    void OnFrame() override;

    /// Sets the nest's index and the click handler, which receives the index.
    void Init(int32_t nest, std::function<void(int32_t)> onClickEgg);
    /// Sets whether the nest can be clicked.
    void SetActiveButton(bool active) { nestButton->GetNode().SetActive(active); }
    /// Shows an egg, or an empty nest if `egg` is null.
    void SetData(const Ruvo* egg, Def::HatchNestType type);

private:
    void ShowRemainingTime(int64_t remainingSeconds);
    /// Sets whether the egg is ready to hatch.
    void SetReadyToHatch(bool isReady);

    int32_t nestIndex = 0;
    std::function<void(int32_t)> onClickEgg;
    /// Unix timestamp, in seconds, at which the egg is ready to hatch, or -1 if no countdown is
    /// running.
    int64_t targetHatchTimeStamp = -1;
    int64_t displayedSeconds = -1;
    /// Background colours of the timer for incubating eggs and for eggs that are ready to hatch.
    host::Color incubatingColor, readyColor;

    host::Part<UIButton> nestButton{this, "UIButton"};
    host::Part<UIText> txtTitle{this, "TitleBG/Text"};
    host::Part<host::Image> imgSelect{this, "Select"};
    host::Part<host::Node> selectPrompt{this, "Select/UIText"};
    host::Part<host::Node> timeGroup{this, "TimeGroup"};
    host::Part<host::Image> timeBackground{this, "TimeGroup/TitleBG"};
    host::Part<UIText> txtTime{this, "TimeGroup/TitleBG/txt"};
    host::Part<host::Node> rectTimeLabel{this, "TimeGroup/UIText"};

public:
    static constexpr auto fields = Fields(Field("waitingColor", &HatchEggSlot::incubatingColor),
                                          Field("readyColor", &HatchEggSlot::readyColor));
};

}  // namespace ruvo
