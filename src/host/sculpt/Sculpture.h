#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Vectors.h"
#include "host/render/Color.h"

namespace ruvo::host {

/// A rounded solid: a ball (or, with corners, a block), or a tube along a path. What lies beside
/// the middle is there twice, mirrored.
struct Shape {
    std::string joint = "body";
    std::string color, tip;  // `tip` colours the upper side of a ball and the end of a path.
    Vector3 at{0}, size{0}, turn{0};
    float corner = 0;           // The radius of a block's edges; 0 is a ball.
    std::vector<Vector4> path;  // Points with the tube's radius there.
    float flat = 1;             // How thick a tube is along `facing`, as a share of its width.
    Vector3 facing{0, 0, 1};
    float blend = 0.06f;   // How far the shape flows into the ones before it.
    bool bends = false;    // The start of a path follows the joint's parent.
    bool isAlone = false;  // Without a mirrored twin.
    float glow = 0, clear = 0;
    std::string name;  // Neighbours in the list with the same name flow together.

    static constexpr auto fields = Fields(
        Field("joint", &Shape::joint), Field("color", &Shape::color), Field("tip", &Shape::tip),
        Field("at", &Shape::at), Field("size", &Shape::size), Field("turn", &Shape::turn),
        Field("corner", &Shape::corner), Field("path", &Shape::path), Field("flat", &Shape::flat),
        Field("facing", &Shape::facing), Field("blend", &Shape::blend),
        Field("bends", &Shape::bends), Field("alone", &Shape::isAlone), Field("glow", &Shape::glow),
        Field("clear", &Shape::clear), Field("name", &Shape::name));
};

/// Paint on the surface near a point: an oval, or a line through points around it.
struct Mark {
    std::string color, tip;
    Vector3 at{0};
    Vector2 size{0};
    float turn = 0;
    std::vector<Vector2> line;
    float width = 0.012f;
    float soft = 0;  // How far the paint fades into what it lies on.
    float glow = 0;
    bool isAlone = false;
    std::string on;  // The name of a piece; the body without one.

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

/// A model as its file describes it: x to the left of whom it shows, y up, the face towards z, the
/// feet at a height of 0.
struct Sculpture {
    std::string element;  // None for scenery.
    float size = 1;
    float grain = 1;  // Larger for what stands far away: fewer triangles.
    std::map<std::string, Color> colors;
    std::map<std::string, Vector3> joints;
    std::vector<Shape> body;    // Flows together into one skin.
    std::vector<Shape> pieces;  // Each keeps its crisp edge.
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
