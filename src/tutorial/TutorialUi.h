#pragma once

#include <array>

#include "tutorial/TutorialSteps.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialGate;

/// What the player sees of a tutorial: one of six ways to show a step, above all screens.
class TutorialUi : public host::Component {
public:
    void OnCreated() override;

    void SetGate(const TutorialGate& value) { gate = &value; }
    AbstractTutorialMgr& GetCurrentMgr() const;
    host::Node* GetCurrentTargetObject() const;

    void ChangeUI(const TutorialData& step);
    void HideUi();
    /// A message lies over it, or nothing does.
    void SetBehind(bool value);

private:
    /// By `Def::TutorialType`.
    std::array<TutorialSubUiBase*, 6> subUi{};
    const TutorialGate* gate = nullptr;
    host::Part<host::Canvas> canvas{this, ""};
    host::Part<TutorialHand> hand{this, "TutorialHand"};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
