// Shows the interface toolkit in a window, as a sample for template authors.

#include <cstdio>
#include <cstring>
#include <string>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/device/Screen.h"
#include "host/objects/Templates.h"
#include "host/ui/Interface.h"
#include "host/window/Window.h"

using namespace ruvo;
using namespace ruvo::host;

int main(int count, char** arguments) try {
    Window::Options options{.title = "Ruvo gallery"};
    std::string picture;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string option = arguments[i];
        if (option == "--picture") picture = arguments[i + 1];
        if (option == "--size") {
            std::sscanf(arguments[i + 1], "%dx%d", &options.width, &options.height);
        }
    }
    Application application;
    StartInterface();
    Service<Assets>().Add("tests/gallery/assets");
    Window window(options);
    CreateFromTemplate("Gallery");
    if (!picture.empty()) {
        window.KeepPictures(true);
        application.PlayFor(0.5);
        SavePicture(window.Picture(), picture);
        return 0;
    }
    window.Run();
} catch (const std::exception& error) {
    std::fprintf(stderr, "gallery: %s\n", error.what());
    return 1;
}
