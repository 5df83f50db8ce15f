#pragma once

#include "alliance/model/AllianceManager.h"
#include "core/NotificationDef.h"
#include "definitions/def/Screens.h"
#include "ui/screens/UIHolder.h"

/// Base class and helper functions for the pages of the main alliance screen.
namespace ruvo {

/// Title bar settings for the main alliance screen.
struct AllianceUISetting {
    bool hasBack = true;
    bool hideTitleDeco = false;
    std::string title;
    bool hasCurrency = false;
};
inline constexpr BusEvent<AllianceUISetting> titleBarChanged{Def::NoticeAllianceInnerPageChange};

/// Sets the title of the main alliance screen. `titleKey` is a localisation key.
void SetAllianceTitle(std::string_view titleKey);

/// Nests one page holder in another, so that navigating back from the first page of `child`
/// continues in `parent`.
void NestHolder(UIHolder& child, UIHolder* parent);

/// Returns the signed-in player's alliance manager.
AllianceManager& MyAlliance();

/// Base class for member-only alliance pages. Handles alliance updates while the page is visible.
class AlliancePage : public UIBaseView {
public:
    void OnEnabled() override;
    void Show() override;

protected:
    explicit AlliancePage(std::string_view titleKey) : titleKey(titleKey) {}

    /// Refreshes the page with the current alliance data. If the player has just joined,
    /// `AllianceManager::CurrentAlliance` and `GetFullInfo` may still return null.
    virtual void UpdateContent() = 0;
    virtual void OnAllianceInfoChanged(const AllianceManager::InfoChange&) {}

private:
    std::string_view titleKey;
};

}  // namespace ruvo
