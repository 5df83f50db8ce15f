#pragma once

#include <array>

#include "tutorial/TutorialSteps.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialGate;

/// The overlay that displays tutorial steps in front of all screens.
class TutorialUi : public host::Component {
public:
    /// The canvas's sorting order while the tutorial is in front of all screens but behind popups.
    static constexpr int32_t defaultSortingOrder = 5;

    void OnCreated() override;

    void SetGate(const TutorialGate& value) { gate = &value; }
    AbstractTutorialMgr& GetCurrentMgr() const;
    host::Node* GetCurrentTargetObject() const;

    void ShowStep(const TutorialData& step);
    void HideUi();
    /// Hides the tutorial behind popups, or shows it in front of everything if `value` is false.
    void SetBehindPopups(bool value);

private:
    /// The views, indexed by `Def::TutorialType`.
    std::array<TutorialSubUiBase*, 6> subUi{};
    const TutorialGate* gate = nullptr;
    host::Part<host::Canvas> canvas{this, ""};
    host::Part<host::CanvasGroup> group{this, ""};
    host::Part<TutorialHand> hand{this, "TutorialHand"};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
