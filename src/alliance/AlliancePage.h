#pragma once

#include "alliance/model/AllianceManager.h"
#include "core/NotificationDef.h"
#include "definitions/def/Screens.h"
#include "ui/screens/UIHolder.h"

/// What the pages about alliances share. They lie in holders inside each other, and the alliance
/// screen has the title and the way back for all of them.
namespace ruvo {

/// What the alliance screen shows around its page.
struct AllianceUISetting {
    bool hasBack = true;
    bool hideTitleDeco = false;
    std::string title;
    bool hasCurrency = false;
};
inline constexpr BusEvent<AllianceUISetting> innerPageChanged{Def::NoticeAllianceInnerPageChange};

/// The page that shows now has this title, by its key.
void ShowAllianceTitle(std::string_view key);

/// From the first page of the inner holder the way back leads on in the outer one.
void NestHolder(UIHolder& inner, UIHolder* outer);

/// The signed-in player's.
AllianceManager& MyAlliance();

/// A page for members. It follows the alliance while it can be seen.
class AlliancePage : public UIBaseView {
public:
    void OnEnabled() override;
    void Show() override;

protected:
    explicit AlliancePage(std::string_view titleKey) : titleKey(titleKey) {}

    /// Shows the alliance as it is known now. Right after the player has been accepted, that is
    /// only its summary.
    virtual void Redraw() = 0;
    virtual void OnAllianceInfoChanged(const AllianceManager::InfoChange&) {}

private:
    std::string_view titleKey;
};

}  // namespace ruvo
