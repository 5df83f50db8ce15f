#include "battle/hud/waiting/RuvoDetailBattleResult.h"

#include "base/Numbers.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

void RuvoDetailBattleResult::OnCreated() {
    txtDeltaExp->SetActive(false);
    expBar->OnBarUpdate = [this](float fill) { OnExpBarUpdate(fill); };
}

void RuvoDetailBattleResult::SetRuvo(std::shared_ptr<Ruvo> value, int32_t delta,
                                     ExpBar::ExpBarReachEnd onEnd) {
    ruvo = std::move(value);
    onEndCallback = std::move(onEnd);
    const RuvoData& species = ruvo->RuvoData();
    const int32_t previousExp = ruvo->Exp() - delta;
    currentLv = species.GetLevel(previousExp);
    finalLv = species.GetLevel(ruvo->Exp());
    currentRequiredExp = RequiredExp();
    txtLv->SetText(std::to_string(currentLv));
    ShowRemainingExp(species.GetRequiredExp(currentLv + 1) - previousExp);
    expBar->SetData(previousExp, ruvo->Exp(), species.expType, {},
                    [this](bool isEnd) { OnExpBarEnd(isEnd); });
}

int32_t RuvoDetailBattleResult::RequiredExp() const {
    const RuvoData& species = ruvo->RuvoData();
    return species.GetRequiredExp(currentLv + 1) - species.GetRequiredExp(currentLv);
}

void RuvoDetailBattleResult::OnExpBarUpdate(float fill) {
    ShowRemainingExp(Truncate((1 - fill) * static_cast<float>(currentRequiredExp)));
}

void RuvoDetailBattleResult::OnExpBarEnd(bool isAnimationEnd) {
    if (isAnimationEnd) {
        currentLv = finalLv;
        ShowRemainingExp(ruvo->RuvoData().GetRequiredExp(currentLv + 1) - ruvo->Exp());
    } else {
        ++currentLv;
        currentRequiredExp = RequiredExp();
        ShowRemainingExp(currentRequiredExp);
    }
    txtLv->SetText(std::to_string(currentLv));
    if (onEndCallback) onEndCallback(isAnimationEnd);
}

}  // namespace ruvo
