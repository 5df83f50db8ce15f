#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A list item for a chat message, shown as a speech bubble or a sticker.
class ChatDialogDisplay : public GridViewItem {
public:
    /// Shows a message. The player's own messages are aligned to the right.
    void SetContent(bool isOwn, std::string_view from, std::string_view content);

private:
    void SetSide(bool isOwn);
    void FitBubble();

    host::Part<UIText> txtTitle{this, "Title"};
    host::Part<host::RectTransform> contentContainer{this, "Content"};
    host::Part<host::RectTransform> imageArrow{this, "Content/Arrow"};
    host::Part<host::Image> imgDiaglogBackground{this, "Content/Bubble"};
    host::Part<UIText> txtContent{this, "Content/Text"};
    host::Part<host::Image> contentImage{this, "Content/Sticker"};
    /// The padding between the text and the edges of the speech bubble. Only `x` is used.
    Vector2 padding{10, 0};

public:
    static constexpr auto fields = Fields(Field("padding", &ChatDialogDisplay::padding));
};

}  // namespace ruvo
