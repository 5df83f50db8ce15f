#pragma once

#include <unordered_map>
#include <vector>

#include "battle/rules/playback/BattleDisplayDetailData.h"
#include "host/objects/Part.h"
#include "host/time/Curve.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A creature's buff indicator, which cycles through the active buffs.
class UICharDisplayBuff final : public host::Component {
public:
    void OnFrame() override;

    void AddBuff(const BattleDisplayBuff& buff, Def::SkillTypeGroup group);
    void RemoveBuff(const BattleDisplayBuff& buff);
    void Clear();

private:
    static constexpr float Duration = 1;

    void Reset();
    void DisplayBuff(std::size_t index);
    void DisplayNextBuff();
    const host::SpritePtr& GetBuffIcon(int32_t id);

    /// The number displayed for each buff, keyed by skill type ID.
    std::unordered_map<int32_t, int32_t> data;
    std::vector<int32_t> displayOrder;
    std::unordered_map<int32_t, host::SpritePtr> cacheSprite;
    std::size_t currentDisplayIndex = 0;
    /// The opacity curve for fading in a buff icon. Reversed for fading out.
    host::Curve curve{{{0, 0}, {1, 1}}};
    float currentTime = 0;
    bool reverse = false, isPlayingAnim = false;

    host::Part<host::Image> imgIcon{this, "Containner/Image"};
    host::Part<host::Text> txtValue{this, "Containner/txtLv"};
    host::Part<host::CanvasGroup> canvasGroup{this, "Containner"};

public:
    static constexpr auto fields = Fields(Field("curve", &UICharDisplayBuff::curve));
};

}  // namespace ruvo
