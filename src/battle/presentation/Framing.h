#pragma once

#include <vector>

#include "battle/presentation/CharacterBody.h"
#include "host/render/World.h"

/// Finds the place from which a camera shows something as large as can be.
namespace ruvo {

/// The room that something takes in the world.
struct Extent {
    Vector3 center{0};
    /// Half of its width and height.
    Vector2 half{0};
};

/// Of a body, if it stood there.
Extent ExtentOf(const CharacterBody& body, Vector3 place);
/// Of a body where it is now.
Extent ExtentOf(const CharacterBody& body);
/// Of a body where it belongs, since it may be away on an attack.
Extent HomeOf(const CharacterBody& body);
/// Of a model in the world.
Extent ExtentOf(const host::Node& node);

/// All who stand on the battlefield.
std::vector<CharacterBody*> BodiesOnField();

/// The part of the battle's picture that things have to themselves, from -1 to 1 on both axes.
struct Room {
    Rect part;
    /// Where they stand if it is higher than they need: 0 at its lower edge, 0.5 in its middle.
    float rise = 0;
};

/// The nearest place from which the battle's camera, turned like this, has all of them in that part
/// of its picture.
Vector3 NearestView(host::Quaternion turn, const std::vector<Extent>& seen, const Room& room);

/// How much of them others hide from there: the shares of each, added up.
float HiddenFrom(Vector3 eye, host::Quaternion turn, const std::vector<Extent>& seen,
                 const std::vector<Extent>& others);

/// Leaves out of the world what comes between a camera and those whom it shows.
class FreeView {
public:
    /// Whether other fighters may stand before them. Right in the camera's face they never do.
    enum class Others { Stay, Leave };

    ~FreeView() { End(); }
    void Keep(const host::Transform& eye, const std::vector<const CharacterBody*>& shown,
              Others others);
    /// Leaves out who stands before or beside them, cut off by the edge of the picture.
    void Trim(const host::Transform& eye, const std::vector<const CharacterBody*>& shown,
              const std::vector<host::Ref<CharacterBody>>& others);
    /// All is there again.
    void End();

private:
    void LeaveOut(const host::Node& node);

    std::vector<host::Ref<host::Visible>> leftOut;
};

}  // namespace ruvo
