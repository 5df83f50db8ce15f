#pragma once

#include "alliance/model/AllianceManager.h"
#include "core/NotificationDef.h"
#include "definitions/def/Screens.h"
#include "ui/screens/UIHolder.h"

/// Shared code for the alliance pages. Their holders are nested, and the main alliance screen
/// provides a common title and back button.
namespace ruvo {

/// The settings of the alliance screen's title bar.
struct AllianceUISetting {
    bool hasBack = true;
    bool hideTitleDeco = false;
    std::string title;
    bool hasCurrency = false;
};
inline constexpr BusEvent<AllianceUISetting> innerPageChanged{Def::NoticeAllianceInnerPageChange};

/// Sets the title of the alliance screen. `key` is a localisation key.
void ShowAllianceTitle(std::string_view key);

/// Nests two holders. Going back from the first page of `inner` then continues in `outer`.
void NestHolder(UIHolder& inner, UIHolder* outer);

/// Returns the alliance manager of the signed-in player.
AllianceManager& MyAlliance();

/// The base class for member pages. It receives alliance updates while it is visible.
class AlliancePage : public UIBaseView {
public:
    void OnEnabled() override;
    void Show() override;

protected:
    explicit AlliancePage(std::string_view titleKey) : titleKey(titleKey) {}

    /// Updates the page with the alliance's current data. Right after the player has been accepted,
    /// only the summary is available.
    virtual void Redraw() = 0;
    virtual void OnAllianceInfoChanged(const AllianceManager::InfoChange&) {}

private:
    std::string_view titleKey;
};

}  // namespace ruvo
