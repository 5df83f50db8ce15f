#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A list item that displays a chat message as a speech bubble or a sticker.
class ChatDialogDisplay : public GridViewItem {
public:
    /// Displays a message. The player's own messages are right-aligned.
    void SetContent(bool isOwn, std::string_view from, std::string_view content);

private:
    void AlignBubble(bool isOwn);
    void ResizeBubble();

    host::Part<UIText> txtTitle{this, "Title"};
    host::Part<host::RectTransform> contentContainer{this, "Content"};
    host::Part<host::RectTransform> imageArrow{this, "Content/Arrow"};
    host::Part<host::Image> imgDiaglogBackground{this, "Content/Bubble"};
    host::Part<UIText> txtContent{this, "Content/Text"};
    host::Part<host::Image> contentImage{this, "Content/Sticker"};
    /// The horizontal padding of the text in the speech bubble. `y` is unused.
    Vector2 padding{10, 0};

public:
    static constexpr auto fields = Fields(Field("padding", &ChatDialogDisplay::padding));
};

}  // namespace ruvo
