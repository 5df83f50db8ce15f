#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Vectors.h"
#include "host/render/Color.h"

namespace ruvo::host {

/// An ellipsoid, a block with rounded edges, or a tube along a path. Off-centre shapes (x isn't 0)
/// are mirrored to the other side.
struct Shape {
    std::string joint = "body";
    std::string color, tip;  // `tip` is the colour of an ellipsoid's top or a path's end.
    Vector3 at{0}, size{0}, turn{0};
    float corner = 0;           // The radius of a block's edges; 0 makes an ellipsoid.
    std::vector<Vector4> path;  // Points (x, y, z) with the tube's radius.
    float flat = 1;             // A tube's thickness along `facing`, as a fraction of its width.
    Vector3 facing{0, 0, 1};
    float blend = 0.06f;   // How smoothly the shape merges with those before it.
    bool bends = false;    // If true, the start of a path follows the joint's parent.
    bool isAlone = false;  // If true, the shape isn't mirrored.
    float glow = 0, clear = 0;
    std::string name;  // Adjacent shapes with the same name merge.

    static constexpr auto fields = Fields(
        Field("joint", &Shape::joint), Field("color", &Shape::color), Field("tip", &Shape::tip),
        Field("at", &Shape::at), Field("size", &Shape::size), Field("turn", &Shape::turn),
        Field("corner", &Shape::corner), Field("path", &Shape::path), Field("flat", &Shape::flat),
        Field("facing", &Shape::facing), Field("blend", &Shape::blend),
        Field("bends", &Shape::bends), Field("alone", &Shape::isAlone), Field("glow", &Shape::glow),
        Field("clear", &Shape::clear), Field("name", &Shape::name));
};

/// Paint on the surface near `at`: an oval, or a line through points relative to `at`.
struct Mark {
    std::string color, tip;
    Vector3 at{0};
    Vector2 size{0};
    float turn = 0;
    std::vector<Vector2> line;
    float width = 0.012f;
    float soft = 0;  // The softness of the edge, from 0 to 1.
    float glow = 0;
    bool isAlone = false;
    std::string on;  // The piece to paint on. Empty for the body.

    static constexpr auto fields =
        Fields(Field("color", &Mark::color), Field("tip", &Mark::tip), Field("at", &Mark::at),
               Field("size", &Mark::size), Field("turn", &Mark::turn), Field("line", &Mark::line),
               Field("width", &Mark::width), Field("soft", &Mark::soft), Field("glow", &Mark::glow),
               Field("alone", &Mark::isAlone), Field("on", &Mark::on));
};

struct Eyes {
    Vector3 at{0};
    Vector2 size{0};
    std::string color;
    float turn = 0;
    std::string on;

    static constexpr auto fields =
        Fields(Field("at", &Eyes::at), Field("size", &Eyes::size), Field("color", &Eyes::color),
               Field("turn", &Eyes::turn), Field("on", &Eyes::on));
};

/// A model's description, as read from its file. x points to the model's left, y up and z forward.
/// The feet are at y = 0.
struct Sculpture {
    std::string element;  // The creature's element. Empty for scenery.
    float size = 1;
    float grain = 1;  // The coarseness of the mesh. Larger values save triangles.
    std::map<std::string, Color> colors;
    std::map<std::string, Vector3> joints;
    std::vector<Shape> body;    // Shapes that merge into one skin.
    std::vector<Shape> pieces;  // Shapes that keep a crisp edge.
    std::vector<Mark> marks;
    Eyes eyes;

    static constexpr auto fields =
        Fields(Field("element", &Sculpture::element), Field("size", &Sculpture::size),
               Field("grain", &Sculpture::grain), Field("colors", &Sculpture::colors),
               Field("joints", &Sculpture::joints), Field("body", &Sculpture::body),
               Field("pieces", &Sculpture::pieces), Field("marks", &Sculpture::marks),
               Field("eyes", &Sculpture::eyes));
};

}  // namespace ruvo::host
