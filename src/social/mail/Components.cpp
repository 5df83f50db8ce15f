#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/mail/GameMailListLayer.h"
#include "social/mail/MailDetailHUD.h"
#include "social/mail/MailGridViewItem.h"

namespace ruvo {

void RegisterMailComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameMailListLayer,
        MailGridViewItem,
        MailDetailHUD,
        MailHUDInvasionContent
    >();
    // clang-format on
}

}  // namespace ruvo
