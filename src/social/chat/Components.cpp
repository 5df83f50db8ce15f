#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentTypes.h"
#include "social/chat/ChatDialogDisplay.h"
#include "social/chat/ChatPanel.h"
#include "social/chat/StickerLayer.h"

namespace ruvo {

void RegisterChatComponents() {
    Service<host::ComponentTypes>()
        .Register<ChatPanel, ChatDialogDisplay, StickerGridViewItem, StickerLayer>();
}

}  // namespace ruvo
