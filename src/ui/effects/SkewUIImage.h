#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// An image on a skewed quad.
class SkewUIImage : public host::RawImage {
public:
    float skewX = 0;
    float skewY = 0;

    static constexpr auto fields =
        Fields(Field("skewX", &SkewUIImage::skewX), Field("skewY", &SkewUIImage::skewY),
               host::RawImage::fields);

protected:
    void BuildMesh(host::Mesh& mesh) override;
    Snap GetSnap() const override { return Snap::None; }
};

}  // namespace ruvo
