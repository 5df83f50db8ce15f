#pragma once

/// GLSL shaders for `WorldRenderer`. Lighting is calculated in gamma space.
namespace ruvo::host::shaders {

inline constexpr const char* modelVertexShader = R"(#version 300 es
uniform mat4 projection, modelMatrix, joints[14];
uniform vec3 cameraPosition, outline;
uniform float groundHeight;
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 paint;
layout(location = 4) in uvec4 jointIndices;
layout(location = 5) in vec4 jointWeights;
out vec3 worldPosition, worldNormal;
out vec4 albedo, material;
void main() {
    mat4 skinMatrix = joints[jointIndices.x] * jointWeights.x + joints[jointIndices.y] * jointWeights.y +
                      joints[jointIndices.z] * jointWeights.z + joints[jointIndices.w] * jointWeights.w;
    // The rounded weights may not add up to exactly 1, so the position is divided by w.
    vec4 skinned = skinMatrix * vec4(position, 1.0);
    worldPosition = (modelMatrix * (skinned / skinned.w)).xyz;
    // Clamps drooping wings and ears to the ground.
    worldPosition.y = max(worldPosition.y, groundHeight);
    worldNormal = mat3(modelMatrix) * (mat3(skinMatrix) * normal);
    gl_Position = projection * vec4(worldPosition, 1.0);
    // Applies a depth bias. Paint moves forward to avoid z-fighting with the surface below it.
    // Outlines move back, so that they don't appear in every fold.
    float depthBias = outline.x > 0.0 ? -0.06 : paint.w > 0.0 ? 0.003 + paint.w * 1.1 : 0.0;
    if (depthBias != 0.0) {
        vec4 biased = projection * vec4(worldPosition + normalize(cameraPosition - worldPosition) * depthBias, 1.0);
        gl_Position.z = biased.z / biased.w * gl_Position.w;
    }
    if (outline.x > 0.0) {
        vec2 clipNormal = (projection * vec4(worldNormal, 0.0)).xy;
        gl_Position.xy += normalize(clipNormal + 1e-5) * outline.xy * paint.y * gl_Position.w;
        if (paint.y == 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
    }
    albedo = color;
    material = paint;
}
)";

inline constexpr const char* modelFragmentShader = R"(#version 300 es
precision highp float;
uniform vec3 cameraPosition, outline, sunDirection, hazeColor, sunColor, shadowColor, rimColor;
uniform vec2 hazeFalloff;
uniform vec4 tint;
uniform float flash, rimPower;
in vec3 worldPosition, worldNormal;
in vec4 albedo, material;
out vec4 result;
void main() {
    vec3 color = albedo.rgb * tint.rgb;
    vec3 toCamera = cameraPosition - worldPosition;
    float alpha = tint.a;
    if (outline.x > 0.0) {
        // Outlines use a darker shade of the same colour, never black.
        vec3 outlineColor = mix(color * color, color, 0.3) * vec3(0.62, 0.50, 0.62);
        color = mix(color, outlineColor, outline.z);
    } else {
        vec3 normal = normalize(worldNormal), view = normalize(toCamera);
        float light = smoothstep(0.26, 0.56, (dot(normal, sunDirection) * 0.5 + 0.5) * mix(0.75, 1.0, albedo.a));
        vec3 shadedColor = color * mix(shadowColor, color, 0.28);
        vec3 lit = mix(shadedColor, color * sunColor * 1.03, light);
        lit += color * vec3(0.08, 0.02, 0.02) * (light * (1.0 - light) * 4.0);
        lit *= mix(vec3(0.78, 0.68, 0.84), vec3(1.0), smoothstep(0.0, 0.75, albedo.a));
        float fresnel = 1.0 - max(dot(normal, view), 0.0);
        lit += rimColor * smoothstep(max(1.0 - 1.52 / rimPower, 0.0), 0.95, fresnel) * smoothstep(-0.2, 0.8, normal.y);
        float specular = dot(normalize(sunDirection + view), normal);
        lit += smoothstep(0.90, 0.98, specular) * 0.04;
        color = mix(lit, color, material.x);
        if (material.z > 0.0) {
            float highlight = smoothstep(0.965, 0.975, specular);
            color = mix(color, vec3(1.0), highlight);
            alpha *= mix(1.0, max(0.16 + 0.75 * pow(fresnel, 2.5), highlight), material.z);
        }
    }
    color = mix(color, vec3(1.0), flash);
    color = mix(color, hazeColor, clamp((length(toCamera) - hazeFalloff.y) * hazeFalloff.x / 10.0, 0.0, 1.0));
    result = vec4(color * alpha, alpha);
}
)";

/// The fragment shader for terrain. Uses uniform lighting for speed.
inline constexpr const char* landFragmentShader = R"(#version 300 es
precision highp float;
uniform vec3 cameraPosition, hazeColor, sunColor;
uniform vec2 hazeFalloff;
uniform vec4 tint;
in vec3 worldPosition;
in vec4 albedo;
out vec4 result;
void main() {
    vec3 color = albedo.rgb * tint.rgb * sunColor;
    result = vec4(mix(color, hazeColor, clamp((length(cameraPosition - worldPosition) - hazeFalloff.y) * hazeFalloff.x / 10.0, 0.0, 1.0)), 1.0);
}
)";

inline constexpr const char* skyVertexShader = R"(#version 300 es
out vec2 corner;
void main() {
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";

inline constexpr const char* skyFragmentShader = R"(#version 300 es
precision highp float;
uniform vec3 topColor, horizonColor;
uniform vec2 heightRange;
in vec2 corner;
out vec4 result;
void main() {
    float height = mix(heightRange.x, heightRange.y, corner.y * 0.5 + 0.5);
    float horizonBlend = 1.0 - clamp(height / 0.4, 0.0, 1.0);
    result = vec4(mix(topColor, horizonColor, horizonBlend * horizonBlend * horizonBlend), 1.0);
}
)";

inline constexpr const char* shadowVertexShader = R"(#version 300 es
uniform mat4 projection;
uniform vec3 center;
uniform vec2 size;
out vec2 corner;
void main() {
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    vec2 offset = corner * size;
    gl_Position = projection * vec4(center + vec3(offset.x, 0.01, offset.y), 1.0);
}
)";

inline constexpr const char* shadowFragmentShader = R"(#version 300 es
precision highp float;
uniform float strength;
in vec2 corner;
out vec4 result;
void main() {
    float shadow = smoothstep(1.0, 0.2, length(corner)) * strength;
    result = vec4(vec3(0.17, 0.14, 0.32) * shadow, shadow);
}
)";

inline constexpr const char* quadVertexShader = R"(#version 300 es
uniform mat4 projection;
uniform vec3 cameraPosition;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float depthBias;
out vec2 textureCoord;
out vec4 tint;
void main() {
    gl_Position = projection * vec4(position, 1.0);
    vec4 biased = projection * vec4(position + normalize(cameraPosition - position) * depthBias, 1.0);
    gl_Position.z = biased.z / biased.w * gl_Position.w;
    textureCoord = vec2(uv.x, 1.0 - uv.y);
    tint = color;
}
)";

/// The fragment shader for textured quads. Outputs premultiplied alpha, so that glowing images can
/// use additive blending.
inline constexpr const char* quadFragmentShader = R"(#version 300 es
precision mediump float;
uniform sampler2D image;
in highp vec2 textureCoord;
in vec4 tint;
out vec4 result;
void main() {
    result = texture(image, textureCoord) * tint;
}
)";

inline constexpr const char* compositeVertexShader = R"(#version 300 es
uniform vec2 usedFraction;
uniform bool isFlipped;
out vec2 imageCoord, maskCoord;
void main() {
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
    if (isFlipped) corner.y = 1.0 - corner.y;
    imageCoord = corner * usedFraction;
    // Texture rows are stored from top to bottom.
    maskCoord = vec2(corner.x, 1.0 - corner.y);
}
)";

inline constexpr const char* compositeFragmentShader = R"(#version 300 es
precision mediump float;
uniform sampler2D image, previousImage, transitionMask, coverMask;
uniform highp sampler2D depthBuffer;
uniform highp vec3 focus;
uniform highp float maxBlurRadius;
uniform highp vec2 usedFraction;
uniform vec4 previousColor, coverColor;
uniform vec2 transition;
uniform bool isCoverInverted;
in highp vec2 imageCoord, maskCoord;
out vec4 result;
// Returns the blur radius at a point, as a fraction of the image height.
highp float blurRadiusAt(highp vec2 point) {
    highp float depth = texture(depthBuffer, point).r * 2.0 - 1.0;
    highp float viewDistance = 2.0 * focus.x * focus.y / (focus.x + focus.y - depth * (focus.y - focus.x));
    return maxBlurRadius * min(abs(viewDistance - focus.z) / viewDistance, 1.0);
}
vec4 applyDepthOfField() {
    highp float centerRadius = blurRadiusAt(imageCoord);
    highp vec2 size = vec2(textureSize(image, 0)), aspect = usedFraction.y * size.y / size;
    vec4 sum = texture(image, imageCoord);
    float totalWeight = 1.0;
    for (int i = 0; i < 20; ++i) {
        highp float sampleRadius = centerRadius * sqrt((float(i) + 0.5) / 20.0), angle = float(i) * 2.39996;
        highp vec2 point = clamp(imageCoord + sampleRadius * aspect * vec2(cos(angle), sin(angle)), vec2(0.0), usedFraction - 0.5 / size);
        // Prevents sharp pixels from bleeding into blurred areas.
        float weight = smoothstep(0.0, 1.0, blurRadiusAt(point) / max(sampleRadius, 1e-6));
        sum += texture(image, point) * weight;
        totalWeight += weight;
    }
    return sum / totalWeight;
}
void main() {
    result = maxBlurRadius > 0.0 ? applyDepthOfField() : texture(image, imageCoord);
    if (transition.x < 1.0) {
        vec4 previous = mix(texture(previousImage, maskCoord), vec4(previousColor.rgb, 1.0), previousColor.a);
        float threshold = texture(transitionMask, maskCoord).r;
        result = mix(previous, result, clamp((transition.x * (1.0 + transition.y) - threshold) / transition.y, 0.0, 1.0));
    }
    if (coverColor.a > 0.0) {
        float threshold = texture(coverMask, maskCoord).r;
        if (isCoverInverted) threshold = 1.0 - threshold;
        result = mix(result, vec4(coverColor.rgb, 1.0), clamp((coverColor.a * 1.3 - threshold) / 0.3, 0.0, 1.0));
    }
}
)";

}  // namespace ruvo::host::shaders
