#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// Displays an image on a skewed quad.
class SkewUIImage : public host::RawImage {
public:
    float skewX = 0;
    float skewY = 0;

    static constexpr auto fields =
        Fields(Field("skewX", &SkewUIImage::skewX), Field("skewY", &SkewUIImage::skewY),
               host::RawImage::fields);

protected:
    void BuildMesh(host::Mesh& mesh) override;
    PixelSnapping GetPixelSnapping() const override { return PixelSnapping::None; }
};

}  // namespace ruvo
