#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Vectors.h"
#include "host/render/Color.h"

namespace ruvo::host {

/// A primitive that models are built from: an ellipsoid or rounded box with half-extents `size`, or
/// a tube along a path. Unless `isOneSided` is true, it is mirrored if the x of its position (for a
/// tube, of its first point) isn't 0.
struct Shape {
    std::string jointName = "body";
    std::string color, tipColor;  // `tipColor` is the colour at the top or the path's end.
    Vector3 position{0}, size{0}, rotation{0};
    float cornerRadius = 0;     // The edge radius of a block, or 0 for an ellipsoid.
    std::vector<Vector4> path;  // The points of a tube (x, y, z) and its radii (w).
    float thicknessRatio = 1;   // A tube's thickness along `thicknessAxis`, relative to its width.
    Vector3 thicknessAxis{0, 0, 1};
    float blendRadius = 0.06f;  // The smoothing radius for merging with previous shapes.
    bool isFlexible = false;    // If true, the start of a tube follows the parent joint.
    bool isOneSided = false;    // If true, the shape isn't mirrored.
    float glow = 0, clear = 0;  // `clear` is the transparency, from 0 to 1.
    std::string name;           // Adjacent shapes with the same name merge.

    static constexpr auto fields = Fields(
        Field("joint", &Shape::jointName), Field("color", &Shape::color),
        Field("tip", &Shape::tipColor), Field("at", &Shape::position), Field("size", &Shape::size),
        Field("turn", &Shape::rotation), Field("corner", &Shape::cornerRadius),
        Field("path", &Shape::path), Field("flat", &Shape::thicknessRatio),
        Field("facing", &Shape::thicknessAxis), Field("blend", &Shape::blendRadius),
        Field("bends", &Shape::isFlexible), Field("alone", &Shape::isOneSided),
        Field("glow", &Shape::glow), Field("clear", &Shape::clear), Field("name", &Shape::name));
};

/// An oval with the radii `size`, or a line, painted on the surface of a model.
struct PaintMark {
    std::string color, tipColor;
    Vector3 position{0};
    Vector2 size{0};
    float rotation = 0;
    std::vector<Vector2>
        linePoints;  // The points of a line, relative to `position`. Empty for an oval.
    float halfLineWidth = 0.012f;
    float softness = 0;  // How much the edge fades out, from 0 to 1.
    float glow = 0;
    bool isOneSided = false;
    std::string pieceName;  // The piece to paint on, or empty for the body.

    static constexpr auto fields =
        Fields(Field("color", &PaintMark::color), Field("tip", &PaintMark::tipColor),
               Field("at", &PaintMark::position), Field("size", &PaintMark::size),
               Field("turn", &PaintMark::rotation), Field("line", &PaintMark::linePoints),
               Field("width", &PaintMark::halfLineWidth), Field("soft", &PaintMark::softness),
               Field("glow", &PaintMark::glow), Field("alone", &PaintMark::isOneSided),
               Field("on", &PaintMark::pieceName));
};

struct Eyes {
    Vector3 position{0};
    Vector2 size{0};
    std::string color;
    float rotation = 0;
    std::string pieceName;

    static constexpr auto fields = Fields(
        Field("at", &Eyes::position), Field("size", &Eyes::size), Field("color", &Eyes::color),
        Field("turn", &Eyes::rotation), Field("on", &Eyes::pieceName));
};

/// The description of a model, as stored in its file. x points to the model's left, y up and z
/// forward. The feet are at y = 0.
struct ModelDescription {
    std::string element;  // The creature's element. Empty for scenery.
    float size = 1;
    float coarseness = 1;  // Larger values reduce the number of triangles.
    std::map<std::string, Color> colors;
    std::map<std::string, Vector3> jointPivots;
    std::vector<Shape> body;    // Shapes that merge into a smooth surface.
    std::vector<Shape> pieces;  // Shapes that keep their sharp edges.
    std::vector<PaintMark> paintMarks;
    Eyes eyes;

    static constexpr auto fields = Fields(
        Field("element", &ModelDescription::element), Field("size", &ModelDescription::size),
        Field("grain", &ModelDescription::coarseness), Field("colors", &ModelDescription::colors),
        Field("joints", &ModelDescription::jointPivots), Field("body", &ModelDescription::body),
        Field("pieces", &ModelDescription::pieces), Field("marks", &ModelDescription::paintMarks),
        Field("eyes", &ModelDescription::eyes));
};

}  // namespace ruvo::host
