#pragma once

#include <array>

#include "definitions/def/Creatures.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Chooses which natures to look for on the market.
class SearchHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::SearchHUD;

    void OnCreated() override;
    /// Shows the last search.
    void Init();

    /// The player searches.
    std::function<void()> onConfirm;

private:
    void InitToggle(int32_t value);
    void OnClickConfirm();
    void SendSearch();
    /// All of them when none is chosen.
    int32_t ChosenNatures() const;

    std::array<host::Part<host::Toggle>, 4> tgNature{{{this, "bg/NatureFilterGroup/Toggles/0"},
                                                      {this, "bg/NatureFilterGroup/Toggles/1"},
                                                      {this, "bg/NatureFilterGroup/Toggles/2"},
                                                      {this, "bg/NatureFilterGroup/Toggles/3"}}};
    host::Part<UIButton> btnClose{this, "bg/BtnCloseHUD"};
    host::Part<UIButton> btnCancel{this, "bg/btnCancel"};
    host::Part<UIButton> btnConfirm{this, "bg/btnConfirm"};
};

}  // namespace ruvo
