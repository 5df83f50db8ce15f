#include "ui/Components.h"

#include "base/Services.h"
#include "home/HomeScene.h"
#include "home/HomeTeam.h"
#include "home/news/NewsHUD.h"
#include "host/objects/ComponentTypes.h"

namespace ruvo {

void RegisterHomeComponents() {
    // clang-format off
    Service<host::ComponentTypes>().Register<
        HomeScene,
        HomeGreetingLayer,
        HomeTeam,
        NewsHUD,
        NewLoopViewItem
    >();
    // clang-format on
}

}  // namespace ruvo
