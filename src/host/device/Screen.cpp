#include "host/device/Screen.h"

#include <utility>

namespace ruvo::host {

void Screen::Resize(Vector2 newSize) {
    if (std::exchange(size, newSize) != newSize) Resized();
}

}  // namespace ruvo::host
