#pragma once

#include <functional>

#include "creatures/model/Ruvo.h"
#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A nest: its egg with the time left, or the place for one. The player's own nests and those of
/// the alliance look the same.
class HatchEggSlot final : public host::Component {
public:
    static constexpr std::string_view path = "Prefab/Cell/EggSlotCell";

    void OnCreated() override;
    void OnFrame() override;

    /// `onClickEgg` gets the number of the nest.
    void Init(int32_t nest, std::function<void(int32_t)> onClickEgg);
    /// Whether it can be touched.
    void SetActiveButton(bool active) { btn->GetNode().SetActive(active); }
    /// None is a free nest. An own egg is named by its grade, one of the alliance by its owner.
    void SetData(const Ruvo* egg, Def::HatchNestType type);

private:
    void ShowTime(int64_t secondsLeft);
    /// Whether the egg waits to be hatched; it rocks then.
    void ShowReady(bool isReady);

    int32_t idx = 0;
    std::function<void(int32_t)> onClickEgg;
    /// In Unix seconds; -1 when nothing is waited for.
    int64_t targetHatchTimeStamp = -1;
    int64_t shownSeconds = -1;
    /// The ground of the time.
    host::Color waitingColor, readyColor;

    host::Part<UIButton> btn{this, "UIButton"};
    host::Part<UIText> txtTitle{this, "TitleBG/Text"};
    host::Part<host::Image> imgSelect{this, "Select"};
    host::Part<host::Node> selectTip{this, "Select/UIText"};
    host::Part<host::Node> timeGroup{this, "TimeGroup"};
    host::Part<host::Image> timeGround{this, "TimeGroup/TitleBG"};
    host::Part<UIText> txtTime{this, "TimeGroup/TitleBG/txt"};
    host::Part<host::Node> rectTimeLabel{this, "TimeGroup/UIText"};

public:
    static constexpr auto fields = Fields(Field("waitingColor", &HatchEggSlot::waitingColor),
                                          Field("readyColor", &HatchEggSlot::readyColor));
};

}  // namespace ruvo
