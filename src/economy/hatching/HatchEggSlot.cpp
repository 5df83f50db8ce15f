#include "economy/hatching/HatchEggSlot.h"

#include <algorithm>

#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "host/ui/Canvas.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

void HatchEggSlot::OnCreated() {
    Listen(nestButton->Clicked, [this] {
        if (onClickEgg) onClickEgg(nestIndex);
    });
}

void HatchEggSlot::Init(int32_t nest, std::function<void(int32_t)> callback) {
    nestIndex = nest;
    onClickEgg = std::move(callback);
}

void HatchEggSlot::SetData(const Ruvo* egg, Def::HatchNestType type) {
    selectPrompt->SetActive(!egg);
    timeGroup->SetActive(egg);
    targetHatchTimeStamp = -1;
    SetReadyToHatch(false);
    if (!egg) {
        txtTitle->SetText(LanguageMgr::getText("hatch/item/title"));
        imgSelect->SetSprite(Service<CCSpriteController>().getSpriteByName("img_hatch_1b"));
        return;
    }
    txtTitle->SetText(type == Def::HatchNestType::Self ? Def::GetEggName(egg->FindEggRate())
                                                       : egg->OwnerAlias());
    imgSelect->SetSprite(Def::GetEggIcon(egg->FindEggRate()));
    const auto& tutorial = Service<TutorialMgr>();
    if (!tutorial.IsBeforeFirstHatching()) {
        targetHatchTimeStamp = egg->HatchTimeStamp();
        displayedSeconds = -1;
        OnFrame();
    } else if (tutorial.GetCurrentStep() > TutorialMgr::SkipHatchTime) {
        SetReadyToHatch(true);
    } else {
        ShowRemainingTime(TutorialMgr::GetHatchEggTime.ticks / TimeSpan::ticksPerSecond);
    }
}

void HatchEggSlot::OnFrame() {
    if (targetHatchTimeStamp == -1) return;
    const TimeSpan left =
        DateTimeHelper::FromUnixTime(targetHatchTimeStamp) - Service<ServerTime>().Now();
    if (left.ticks <= 0) {
        targetHatchTimeStamp = -1;
        return SetReadyToHatch(true);
    }
    const int64_t seconds = left.ticks / TimeSpan::ticksPerSecond;
    if (std::exchange(displayedSeconds, seconds) != seconds) ShowRemainingTime(seconds);
}

void HatchEggSlot::ShowRemainingTime(int64_t remainingSeconds) {
    constexpr int unitSize = 20;
    txtTime->SetText(LanguageMgr::GetTimeFormat(remainingSeconds, unitSize));
}

void HatchEggSlot::SetReadyToHatch(bool isReady) {
    imgSelect->GetNode().Get<host::Animator>()->SetParameter("Count", isReady);
    txtTime->GetNode().Get<host::Animator>()->SetEnabled(isReady);
    txtTime->GetNode().Get<host::CanvasGroup>()->SetAlpha(1);
    timeBackground->SetColor(isReady ? readyColor : incubatingColor);
    rectTimeLabel->SetActive(!isReady);
    // Without the clock icon, the text has more room.
    host::RectTransform& rect = txtTime->GetRectTransform();
    const float margin = -rect.OffsetMax().x;
    rect.SetOffsets({isReady ? margin : margin + 32, rect.OffsetMin().y}, rect.OffsetMax());
    if (isReady) txtTime->SetText(LanguageMgr::getText("hatch/timeup"));
}

}  // namespace ruvo
