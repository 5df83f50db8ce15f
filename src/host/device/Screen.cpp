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

void Screen::SetSafeAreaInsets(const EdgeInsets& value) {
    if (std::exchange(safeAreaInsets, value) != value) Resized();
}

}  // namespace ruvo::host
