#pragma once

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// An alliance's coat of arms, with the alliance's name on a ribbon. Scales with the width of its
/// rectangle.
class AllianceCoatObject : public host::Component, public host::ResizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    /// Creates a coat of arms that fills `locator`. Throws `std::logic_error` if the template is
    /// missing.
    static AllianceCoatObject& Create(host::RectTransform& locator);

    void OnSizeChanged() override;

    /// Sets the coat of arms and the name on the ribbon. Hides the ribbon if `name` is empty.
    void SetView(const CoatOfArms& badges, std::string_view name);

    /// Displays a single layer of a coat of arms in `image`.
    static void ShowLayer(host::Image& image, Def::CoatType layer, const CoatOfArms& badges);

    host::RectTransform& RectTrans() const { return *host::RectTransform::Of(&GetNode()); }
    host::CanvasGroup& GetCanvasGroup() const { return *GetNode().Get<host::CanvasGroup>(); }

private:
    void ResizeRibbon();

    host::Part<host::Node> child{this, "child"};
    host::Part<host::Image> imgBg{this, "child/BG"};
    host::Part<host::Image> patternImage{this, "child/Pattern"};
    host::Part<host::Image> imgIcon{this, "child/Icon"};
    host::Part<host::RectTransform> imgName{this, "child/ImgName"};
    host::Part<UIText> txtName{this, "child/ImgName/UIText"};
};

}  // namespace ruvo
