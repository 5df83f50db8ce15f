#include "host/device/Screen.h"

#include <utility>

namespace ruvo::host {

void Screen::Resize(Vector2 newSize) {
    if (std::exchange(size, newSize) != newSize) Resized();
}

void Screen::SetLandscape(bool value) {
    if (value == isRotated || (value && size.x > size.y)) return;
    isRotated = value;
    Resize({size.y, size.x});
    OrientationChanged();
}

void Screen::SetInsets(const Edges& value) {
    if (std::exchange(insets, value) != value) Resized();
}

}  // namespace ruvo::host
