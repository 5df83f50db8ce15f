#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/chat/ChatDialogDisplay.h"
#include "social/chat/ChatPanel.h"
#include "social/chat/StickerLayer.h"

namespace ruvo {

void RegisterChatComponents() {
    Service<host::ComponentRegistry>()
        .Register<ChatPanel, ChatDialogDisplay, StickerGridViewItem, StickerLayer>();
}

}  // namespace ruvo
