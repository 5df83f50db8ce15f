#pragma once

/// The shaders for `WorldPainter`. Colours aren't converted to linear space.
namespace ruvo::host::shaders {

inline constexpr const char* modelVertexShader = R"(#version 300 es
uniform mat4 projection, place, joints[14];
uniform vec3 eye, outline;
uniform float ground;
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 paint;
layout(location = 4) in uvec4 joint;
layout(location = 5) in vec4 weight;
out vec3 worldPlace, worldNormal;
out vec4 albedo, material;
void main() {
    mat4 skin = joints[joint.x] * weight.x + joints[joint.y] * weight.y +
                joints[joint.z] * weight.z + joints[joint.w] * weight.w;
    // The weights are rounded and don't quite add up to 1.
    vec4 posed = skin * vec4(position, 1.0);
    worldPlace = (place * (posed / posed.w)).xyz;
    // Wings and ears that hang too low fold up on the ground.
    worldPlace.y = max(worldPlace.y, ground);
    worldNormal = mat3(place) * (mat3(skin) * normal);
    gl_Position = projection * vec4(worldPlace, 1.0);
    // Paint wins against the skin under it without standing out from it. Outlines lie a little
    // behind, so that they don't break out of every fold.
    float nearer = outline.x > 0.0 ? -0.06 : paint.w > 0.0 ? 0.003 + paint.w * 1.1 : 0.0;
    if (nearer != 0.0) {
        vec4 moved = projection * vec4(worldPlace + normalize(eye - worldPlace) * nearer, 1.0);
        gl_Position.z = moved.z / moved.w * gl_Position.w;
    }
    if (outline.x > 0.0) {
        vec2 away = (projection * vec4(worldNormal, 0.0)).xy;
        gl_Position.xy += normalize(away + 1e-5) * outline.xy * paint.y * gl_Position.w;
        if (paint.y == 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
    }
    albedo = color;
    material = paint;
}
)";

inline constexpr const char* modelPixelShader = R"(#version 300 es
precision highp float;
uniform vec3 eye, outline, sun, hazeColor, sunColor, shadeColor, rimColor;
uniform vec2 haze;
uniform vec4 tint;
uniform float flash, rimPower;
in vec3 worldPlace, worldNormal;
in vec4 albedo, material;
out vec4 result;
void main() {
    vec3 color = albedo.rgb * tint.rgb;
    vec3 toEye = eye - worldPlace;
    float cover = tint.a;
    if (outline.x > 0.0) {
        // A darker tone of the same colour, never black.
        vec3 line = mix(color * color, color, 0.3) * vec3(0.62, 0.50, 0.62);
        color = mix(color, line, outline.z);
    } else {
        vec3 normal = normalize(worldNormal), view = normalize(toEye);
        float light = smoothstep(0.26, 0.56, (dot(normal, sun) * 0.5 + 0.5) * mix(0.75, 1.0, albedo.a));
        vec3 shade = color * mix(shadeColor, color, 0.28);
        vec3 lit = mix(shade, color * sunColor * 1.03, light);
        lit += color * vec3(0.08, 0.02, 0.02) * (light * (1.0 - light) * 4.0);
        lit *= mix(vec3(0.78, 0.68, 0.84), vec3(1.0), smoothstep(0.0, 0.75, albedo.a));
        float edge = 1.0 - max(dot(normal, view), 0.0);
        lit += rimColor * smoothstep(max(1.0 - 1.52 / rimPower, 0.0), 0.95, edge) * smoothstep(-0.2, 0.8, normal.y);
        float gloss = dot(normalize(sun + view), normal);
        lit += smoothstep(0.90, 0.98, gloss) * 0.04;
        color = mix(lit, color, material.x);
        if (material.z > 0.0) {
            float spark = smoothstep(0.965, 0.975, gloss);
            color = mix(color, vec3(1.0), spark);
            cover *= mix(1.0, max(0.16 + 0.75 * pow(edge, 2.5), spark), material.z);
        }
    }
    color = mix(color, vec3(1.0), flash);
    color = mix(color, hazeColor, clamp((length(toEye) - haze.y) * haze.x / 10.0, 0.0, 1.0));
    result = vec4(color * cover, cover);
}
)";

/// A fast pixel shader for land, which covers most of the image. Land is lit evenly.
inline constexpr const char* landPixelShader = R"(#version 300 es
precision highp float;
uniform vec3 eye, hazeColor, sunColor;
uniform vec2 haze;
uniform vec4 tint;
in vec3 worldPlace;
in vec4 albedo;
out vec4 result;
void main() {
    vec3 color = albedo.rgb * tint.rgb * sunColor;
    result = vec4(mix(color, hazeColor, clamp((length(eye - worldPlace) - haze.y) * haze.x / 10.0, 0.0, 1.0)), 1.0);
}
)";

inline constexpr const char* skyVertexShader = R"(#version 300 es
out vec2 corner;
void main() {
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";

inline constexpr const char* skyPixelShader = R"(#version 300 es
precision highp float;
uniform vec3 top, low;
uniform vec2 span;
in vec2 corner;
out vec4 result;
void main() {
    float height = mix(span.x, span.y, corner.y * 0.5 + 0.5);
    float clear = 1.0 - clamp(height / 0.4, 0.0, 1.0);
    result = vec4(mix(top, low, clear * clear * clear), 1.0);
}
)";

inline constexpr const char* shadowVertexShader = R"(#version 300 es
uniform mat4 projection;
uniform vec3 center;
uniform vec2 size;
out vec2 corner;
void main() {
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    vec2 place = corner * size;
    gl_Position = projection * vec4(center + vec3(place.x, 0.01, place.y), 1.0);
}
)";

inline constexpr const char* shadowPixelShader = R"(#version 300 es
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
uniform vec3 eye;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float before;
out vec2 texturePlace;
out vec4 tint;
void main() {
    gl_Position = projection * vec4(position, 1.0);
    vec4 nearer = projection * vec4(position + normalize(eye - position) * before, 1.0);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
    texturePlace = vec2(uv.x, 1.0 - uv.y);
    tint = color;
}
)";

/// Uses premultiplied alpha, so that glowing images can add light without covering the objects
/// behind them.
inline constexpr const char* quadPixelShader = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in highp vec2 texturePlace;
in vec4 tint;
out vec4 result;
void main() {
    result = texture(picture, texturePlace) * tint;
}
)";

inline constexpr const char* compositeVertexShader = R"(#version 300 es
uniform vec2 used;
uniform bool isUpsideDown;
out vec2 place, seen;
void main() {
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
    if (isUpsideDown) corner.y = 1.0 - corner.y;
    place = corner * used;
    // Textures are kept from top to bottom.
    seen = vec2(corner.x, 1.0 - corner.y);
}
)";

inline constexpr const char* compositePixelShader = R"(#version 300 es
precision mediump float;
uniform sampler2D picture, former, formerMask, coverMask;
uniform highp sampler2D depths;
uniform highp vec3 focus;
uniform highp float blur;
uniform highp vec2 used;
uniform vec4 formerColor, cover;
uniform vec2 emerging;
uniform bool isCoverInverted;
in highp vec2 place, seen;
out vec4 result;
// How far a point spreads, as a share of the picture's height.
highp float spreadAt(highp vec2 point) {
    highp float depth = texture(depths, point).r * 2.0 - 1.0;
    highp float away = 2.0 * focus.x * focus.y / (focus.x + focus.y - depth * (focus.y - focus.x));
    return blur * min(abs(away - focus.z) / away, 1.0);
}
vec4 softened() {
    highp float own = spreadAt(place);
    highp vec2 size = vec2(textureSize(picture, 0)), unit = used.y * size.y / size;
    vec4 sum = texture(picture, place);
    float count = 1.0;
    for (int i = 0; i < 20; ++i) {
        highp float away = own * sqrt((float(i) + 0.5) / 20.0), angle = float(i) * 2.39996;
        highp vec2 point = clamp(place + away * unit * vec2(cos(angle), sin(angle)), vec2(0.0), used - 0.5 / size);
        // What is sharp does not run into what is not.
        float share = smoothstep(0.0, 1.0, spreadAt(point) / max(away, 1e-6));
        sum += texture(picture, point) * share;
        count += share;
    }
    return sum / count;
}
void main() {
    result = blur > 0.0 ? softened() : texture(picture, place);
    if (emerging.x < 1.0) {
        vec4 before = mix(texture(former, seen), vec4(formerColor.rgb, 1.0), formerColor.a);
        float late = texture(formerMask, seen).r;
        result = mix(before, result, clamp((emerging.x * (1.0 + emerging.y) - late) / emerging.y, 0.0, 1.0));
    }
    if (cover.a > 0.0) {
        float late = texture(coverMask, seen).r;
        if (isCoverInverted) late = 1.0 - late;
        result = mix(result, vec4(cover.rgb, 1.0), clamp((cover.a * 1.3 - late) / 0.3, 0.0, 1.0));
    }
}
)";

}  // namespace ruvo::host::shaders
