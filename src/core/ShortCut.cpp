#include "core/ShortCut.h"

#include "base/Services.h"
#include "host/Random.h"

namespace ruvo::ShortCut {

namespace {

/// A separate random number generator for picking items, so that picks don't affect sequences that
/// are seeded by tests.
struct ItemRandom : host::Random {};

}  // namespace

int detail::RandomIndex(int count) {
    return Service<ItemRandom>().Index(count);
}

Vector2 RandomPoint(const Rect& area) {
    auto& random = Service<host::Random>();
    const float x = random.Range(area.min.x, area.max.x);
    const float y = random.Range(area.min.y, area.max.y);
    return {x, y};
}

Vector3 RandomPoint(const Bounds& area) {
    auto& random = Service<host::Random>();
    const Vector3 min = area.center - area.extents, max = area.center + area.extents;
    const float x = random.Range(min.x, max.x);
    const float y = random.Range(min.y, max.y);
    const float z = random.Range(min.z, max.z);
    return {x, y, z};
}

}  // namespace ruvo::ShortCut
