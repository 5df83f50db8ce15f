#include "ui/effects/SkewUIImage.h"

namespace ruvo {

void SkewUIImage::BuildMesh(host::Mesh& mesh) {
    const Rect rect = PixelSnappedRect();
    const Vector4 uv = UvRect();
    const uint32_t color = GetColor().Pack();
    mesh.Clear();
    mesh.Add({{rect.min.x - skewX, rect.min.y - skewY}, {uv.x, uv.y}, color});
    mesh.Add({{rect.min.x + skewX, rect.max.y - skewY}, {uv.x, uv.y + uv.w}, color});
    mesh.Add({{rect.max.x + skewX, rect.max.y + skewY}, {uv.x + uv.z, uv.y + uv.w}, color});
    mesh.Add({{rect.max.x - skewX, rect.min.y + skewY}, {uv.x + uv.z, uv.y}, color});
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(2, 3, 0);
}

}  // namespace ruvo
