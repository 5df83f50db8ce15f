#pragma once

#include <array>

#include "tutorial/TutorialSteps.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialGate;

/// What the player sees of a tutorial: one of six ways to show a step, above all screens.
class TutorialUi : public host::Component {
public:
    /// The sorting order that parts the screens from what opens over them.
    static constexpr int32_t aboveScreens = 5;

    void OnCreated() override;

    void SetGate(const TutorialGate& value) { gate = &value; }
    AbstractTutorialMgr& GetCurrentMgr() const;
    host::Node* GetCurrentTargetObject() const;

    void ChangeUI(const TutorialData& step);
    void HideUi();
    /// Out of sight behind what has opened over the screens, or in front of everything.
    void SetBehind(bool value);

private:
    /// By `Def::TutorialType`.
    std::array<TutorialSubUiBase*, 6> subUi{};
    const TutorialGate* gate = nullptr;
    host::Part<host::Canvas> canvas{this, ""};
    host::Part<host::CanvasGroup> group{this, ""};
    host::Part<TutorialHand> hand{this, "TutorialHand"};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
