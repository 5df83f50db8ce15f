#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "social/friends/FriendPages.h"
#include "social/friends/GameFriendLayer.h"

namespace ruvo {

void RegisterFriendComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameFriendLayer,
        FriendListLayer,
        FriendRequestLayer,
        FriendInvitLayer,
        FriendGridItem
    >();
    // clang-format on
}

}  // namespace ruvo
