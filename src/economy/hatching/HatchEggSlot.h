#pragma once

#include <functional>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A nest in the player's or the alliance's hatchery. It shows an egg and the time until it
/// hatches, unless the nest is empty.
class HatchEggSlot final : public host::Component {
public:
    static constexpr std::string_view path = "Prefab/Cell/EggSlotCell";

    void OnCreated() override;
    void OnFrame() override;

    /// `onClickEgg` is called with the index of the nest.
    void Init(int32_t nest, std::function<void(int32_t)> onClickEgg);
    /// Sets whether the nest can be clicked.
    void SetActiveButton(bool active) { btn->GetNode().SetActive(active); }
    /// Shows an egg, or an empty nest if `egg` is null. The player's nests show the egg's grade,
    /// the alliance's nests show its owner.
    void SetData(const Ruvo* egg, Def::HatchNestType type);

private:
    void ShowTimeLeft(int64_t secondsLeft);
    /// Shows whether the egg is ready to hatch. If it is, the egg wobbles.
    void ShowReady(bool isReady);

    int32_t idx = 0;
    std::function<void(int32_t)> onClickEgg;
    /// The time at which the egg is ready, in Unix seconds, or -1 if the countdown isn't running.
    int64_t targetHatchTimeStamp = -1;
    int64_t shownSeconds = -1;
    /// The background colours of the timer.
    host::Color waitingColor, readyColor;

    host::Part<UIButton> btn{this, "UIButton"};
    host::Part<UIText> txtTitle{this, "TitleBG/Text"};
    host::Part<host::Image> imgSelect{this, "Select"};
    host::Part<host::Node> selectTip{this, "Select/UIText"};
    host::Part<host::Node> timeGroup{this, "TimeGroup"};
    host::Part<host::Image> timeBackground{this, "TimeGroup/TitleBG"};
    host::Part<UIText> txtTime{this, "TimeGroup/TitleBG/txt"};
    host::Part<host::Node> rectTimeLabel{this, "TimeGroup/UIText"};

public:
    static constexpr auto fields = Fields(Field("waitingColor", &HatchEggSlot::waitingColor),
                                          Field("readyColor", &HatchEggSlot::readyColor));
};

}  // namespace ruvo
