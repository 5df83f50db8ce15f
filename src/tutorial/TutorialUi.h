#pragma once

#include <array>

#include "tutorial/TutorialSteps.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialGate;

/// The overlay that shows tutorial steps above all screens. Each type of step has its own view.
class TutorialUi : public host::Component {
public:
    /// The canvas sorting order above all screens, but below popups and everything else that covers
    /// them.
    static constexpr int32_t defaultSortingOrder = 5;

    void OnCreated() override;

    void SetGate(const TutorialGate& value) { gate = &value; }
    AbstractTutorialMgr& GetCurrentMgr() const;
    host::Node* GetCurrentTargetObject() const;

    void ChangeUI(const TutorialData& step);
    void HideUi();
    /// If true, hides the tutorial behind open popups. Otherwise, draws it on top of everything.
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
