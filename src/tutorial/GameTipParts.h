#pragma once

#include "definitions/def/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// UI components for the in-game help pages.
namespace ruvo {

/// The root of a help page. Resizes to fit its content.
class GameTipHUDContent : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnStarted() override;

private:
    void ResizeToFitBlocks();

public:
    static constexpr auto fields = Fields();
};

/// A full-width content block on a help page.
class GameTipHUDContentBlock : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

    static constexpr auto fields = Fields();
};

/// Displays the images for the five egg grades, rarest first.
class GameTipHUDEggGroup : public host::Component {
public:
    void OnCreated() override;

    static constexpr auto fields = Fields();
};

/// A cell that explains a battle status icon. Skill types without their own icon keep the
/// template's icon and text.
class GameTipHUDStatusCell : public host::Component {
public:
    void OnCreated() override { RefreshView(); }
    void RefreshView();

private:
    /// Displays the text for an attribute buff or debuff. `nameK` is the localisation key for the
    /// attribute's name.
    void SetText(std::string_view nameK);

    Def::SkillTypeGroup status{};
    bool isUpgrade = true;
    host::Part<host::Image> iconImage{this, "img"};
    host::Part<UIText> txtMid{this, "Mid"};

public:
    static constexpr auto fields = Fields(Field("status", &GameTipHUDStatusCell::status),
                                          Field("isUpgrade", &GameTipHUDStatusCell::isUpgrade));
};

}  // namespace ruvo
