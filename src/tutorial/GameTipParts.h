#pragma once

#include "definitions/def/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// Components of the help pages.
namespace ruvo {

/// The root of a help page. Its height adapts to its blocks, so that the whole page can be
/// scrolled.
class GameTipHUDContent : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnStarted() override;

private:
    void FitToBlocks();

public:
    static constexpr auto fields = Fields();
};

/// A full-width block of a help page.
class GameTipHUDContentBlock : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

    static constexpr auto fields = Fields();
};

/// The images of the five egg grades. "Image (0)" shows the rarest.
class GameTipHUDEggGroup : public host::Component {
public:
    void OnCreated() override;

    static constexpr auto fields = Fields();
};

/// Explains a battle status icon. Skill types without an icon keep the template's icon and text.
class GameTipHUDStatusCell : public host::Component {
public:
    void OnCreated() override { RefreshView(); }
    void RefreshView();

private:
    /// Sets the text for a raised or lowered attribute. `nameK` is the localisation key of the
    /// attribute's name.
    void SetText(std::string_view nameK);

    Def::SkillTypeGroup status{};
    bool isUpgrade = true;
    host::Part<host::Image> img{this, "img"};
    host::Part<UIText> txtMid{this, "Mid"};

public:
    static constexpr auto fields = Fields(Field("status", &GameTipHUDStatusCell::status),
                                          Field("isUpgrade", &GameTipHUDStatusCell::isUpgrade));
};

}  // namespace ruvo
