#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A buff icon that flashes during the buff's last round.
class BuffStateItem final : public host::Component {
public:
    void OnFrame() override;

    void Init(const std::string& buffIcon, int32_t turnCount, int32_t buffLv) {
        RefreshView(buffIcon, turnCount, buffLv);
    }
    void RefreshView(const std::string& buffIcon, int32_t turnCount, int32_t buffLv);
    void ChangeIcon(const std::string& sprName);
    void SetRemainingTurns(int32_t count);
    void ChangeLv(int32_t lv);
    void SetLevelVisible(bool value);

private:
    void ChangeAlpha(float value);

    bool startFlash = false, activeLv = true;
    float alpha = 1, flashDirection = 1;
    std::string currentIcon;
    host::Part<host::Image> iconImage{this, ""};
    host::Part<host::Text> txtTop{this, "txtLvTop"};
    host::Part<host::Text> txtBot{this, "txtLvBot"};
};

}  // namespace ruvo
