#include "host/window/WorldPainter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <string_view>

#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/window/WorldShaders.h"

namespace ruvo::host {

namespace {

bool HasGpu() {
    const auto* const text = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view name = text ? text : "";
    Log::Info("Renderer: " + std::string(name));
    for (const char* software : {"llvmpipe", "softpipe", "SwiftShader", "Software"}) {
        if (name.find(software) != name.npos) return false;
    }
    return true;
}

TexturePtr CreateGreyTexture() {
    Pixels pixel(1, 1);
    pixel.data[0] = 0xff808080;
    return std::make_shared<Texture>(std::move(pixel));
}

const void* At(std::size_t offset) {
    return reinterpret_cast<const void*>(offset);
}

Vector3 ToVector(const Color& color) {
    return {color.r, color.g, color.b};
}

void SetUniform(const ShaderProgram& program, const char* name, float value) {
    glUniform1f(program.UniformLocation(name), value);
}
void SetUniform(const ShaderProgram& program, const char* name, Vector2 value) {
    glUniform2fv(program.UniformLocation(name), 1, &value.x);
}
void SetUniform(const ShaderProgram& program, const char* name, Vector3 value) {
    glUniform3fv(program.UniformLocation(name), 1, &value.x);
}
void SetUniform(const ShaderProgram& program, const char* name, Vector4 value) {
    glUniform4fv(program.UniformLocation(name), 1, &value.x);
}
void SetUniform(const ShaderProgram& program, const char* name, const glm::mat4* values,
                int count = 1) {
    glUniformMatrix4fv(program.UniformLocation(name), count, false, glm::value_ptr(*values));
}

}  // namespace

WorldPainter::WorldPainter(UploadedTextures& textures, bool fullDetail)
    : textures(textures),
      hasFullDetail(fullDetail || HasGpu()),
      greyTexture(CreateGreyTexture()),
      modelProgram(shaders::modelVertexShader, shaders::modelPixelShader),
      landProgram(shaders::modelVertexShader, shaders::landPixelShader),
      skyProgram(shaders::skyVertexShader, shaders::skyPixelShader),
      shadowProgram(shaders::shadowVertexShader, shaders::shadowPixelShader),
      quadProgram(shaders::quadVertexShader, shaders::quadPixelShader),
      compositeProgram(shaders::compositeVertexShader, shaders::compositePixelShader) {
    glGenVertexArrays(1, &emptyVertexArray);
    glGenVertexArrays(1, &quadVertexArray);
    glBindVertexArray(quadVertexArray);
    glGenBuffers(1, &quadVertexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, quadVertexBuffer);
    using Corner = WorldDrawList::Corner;
    for (uint32_t i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, uv)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner),
                          At(offsetof(Corner, color)));
    glVertexAttribPointer(3, 1, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, depthOffset)));
}

WorldPainter::~WorldPainter() {
    for (const auto& [id, uploaded] : models) Free(uploaded);
    glDeleteVertexArrays(1, &emptyVertexArray);
    glDeleteVertexArrays(1, &quadVertexArray);
    glDeleteBuffers(1, &quadVertexBuffer);
    DeleteFrameBuffers();
}

void WorldPainter::Free(const UploadedModel& uploaded) {
    glDeleteVertexArrays(1, &uploaded.vertexArray);
    glDeleteBuffers(2, uploaded.buffers.data());
}

void WorldPainter::RemoveUnused() {
    std::erase_if(models, [](const auto& entry) {
        const UploadedModel& uploaded = entry.second;
        // A model that is about to be uploaded has no buffers yet.
        if (!uploaded.vertexArray || !uploaded.model.expired()) return false;
        Free(uploaded);
        return true;
    });
}

void WorldPainter::DeleteFrameBuffers() {
    glDeleteFramebuffers(1, &multisampledFrame);
    glDeleteFramebuffers(1, &frame);
    glDeleteFramebuffers(1, &textureFrameBuffer);
    glDeleteRenderbuffers(1, &multisampledColors);
    glDeleteRenderbuffers(1, &multisampledDepths);
    glDeleteTextures(1, &colors);
    glDeleteTextures(1, &depths);
}

void WorldPainter::EnsureFrameBuffers(glm::ivec2 size) {
    if (size.x <= frameBufferSize.x && size.y <= frameBufferSize.y) return;
    frameBufferSize = glm::max(frameBufferSize, size);
    DeleteFrameBuffers();
    const int samples = hasFullDetail ? 4 : 0;
    glGenFramebuffers(1, &multisampledFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, multisampledFrame);
    const auto attach = [&](uint32_t& buffer, uint32_t format, uint32_t attachment) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, frameBufferSize.x,
                                         frameBufferSize.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    attach(multisampledColors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(multisampledDepths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    const auto attachTexture = [&](uint32_t& texture, uint32_t format, uint32_t attachment) {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, format, frameBufferSize.x, frameBufferSize.y);
        for (const uint32_t edge : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
            glTexParameteri(GL_TEXTURE_2D, edge, GL_CLAMP_TO_EDGE);
        }
        for (const uint32_t filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) {
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        }
        glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, 0);
    };
    attachTexture(colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    if (hasFullDetail) attachTexture(depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    glGenFramebuffers(1, &textureFrameBuffer);
}

void WorldPainter::Draw(const Camera& camera) {
    auto& world = Service<World>();
    const WorldDrawList& list = world.GetDrawList(camera);
    const Sky* const sky = world.GetSky();
    View view{&camera, glm::ivec2(glm::round(camera.PixelViewport().Size())),
              camera.ViewProjection()};
    if (sky) view.light = *sky;
    view.hasSky = camera.hasSky && sky;
    view.background = camera.background.value_or(Color{0, 0, 0, 0});
    if (list.IsEmpty() && !view.hasSky && !camera.renderTarget) return;
    if (view.size.x <= 0 || view.size.y <= 0) return;
    if (view != drawnView || list != drawnList || list.hasDynamicTexture) {
        Redraw(view, list);
        drawnView = view;
        drawnList = list;
    }
    Composite(camera, view.size, view.hasSky || view.background.a == 1);
}

void WorldPainter::Redraw(const View& view, const WorldDrawList& list) {
    const Camera& camera = *view.camera;
    EnsureFrameBuffers(view.size);
    glBindFramebuffer(GL_FRAMEBUFFER, multisampledFrame);
    glViewport(0, 0, view.size.x, view.size.y);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glEnable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const Color& background = view.background;
    glClearColor(background.r * background.a, background.g * background.a,
                 background.b * background.a, background.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);

    SetViewUniforms(view);
    const Vector2 size(view.size);
    for (const auto& solid : list.solids) {
        if (solid.hasOutline && hasFullDetail) {
            constexpr float width = 0.012f;
            const float pixels = width * size.y / camera.HeightAt(solid.distance);
            // Outlines thinner than a pixel would break up, so they get paler instead.
            outline =
                Vector3(std::clamp(pixels, 1.0f, 2.0f) * 2 / size, std::clamp(pixels, 0.6f, 1.0f));
            Draw(solid, {Pass::Outline});
        }
        if (solid.material.shader != Material::Shader::Land) {
            Draw(solid, {Pass::Painted});
            continue;
        }
        // Paint on land isn't written to the depth buffer, so that shadows cover both the land and
        // the paint.
        Draw(solid, {Pass::Bare});
        glDepthMask(false);
        Draw(solid, {Pass::Paint});
        glDepthMask(true);
    }
    if (view.hasSky) DrawSky(*view.light, camera);
    DrawShadows(list.shadows, view.projection);
    glDepthMask(false);
    for (const auto& solid : list.solids) Draw(solid, {Pass::Clear});
    glDepthMask(true);
    for (const auto& solid : list.transparent) {
        Draw(solid, {Pass::Depth, Pass::Painted, Pass::Clear});
    }
    DrawQuads(list.quads, view);

    glBindFramebuffer(GL_READ_FRAMEBUFFER, multisampledFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frame);
    glBlitFramebuffer(0, 0, view.size.x, view.size.y, 0, 0, view.size.x, view.size.y,
                      GL_COLOR_BUFFER_BIT | (FindDepthOfField(camera) ? GL_DEPTH_BUFFER_BIT : 0),
                      GL_NEAREST);
}

void WorldPainter::SetViewUniforms(const View& view) {
    const Transform& place = view.camera->GetNode().transform;
    // The sun is behind the camera's right shoulder, so that figures that face the camera are lit.
    const Vector3 up(0, 1, 0), right = place.WorldRotation() * Vector3(1, 0, 0);
    const Vector3 sun = right * 0.42f + up * 0.74f - glm::cross(right, up) * 0.52f;
    const SkyLight light = view.light.value_or(SkyLight{.low = white, .haze = 0});
    for (const ShaderProgram* const program : {&landProgram, &modelProgram}) {
        program->Use();
        SetUniform(*program, "projection", &view.projection);
        SetUniform(*program, "eye", place.WorldPosition());
        SetUniform(*program, "sunColor", ToVector(light.sun));
        SetUniform(*program, "hazeColor", ToVector(light.low));
        SetUniform(*program, "haze", Vector2(light.haze, light.clear));
    }
    SetUniform(modelProgram, "sun", glm::normalize(sun));
    SetUniform(modelProgram, "shadeColor", ToVector(light.shade));
    SetUniform(modelProgram, "rimColor", ToVector(light.rim));
}

const WorldPainter::UploadedModel& WorldPainter::Upload(const ModelPtr& model) {
    UploadedModel& uploaded = models[model->Id()];
    if (uploaded.vertexArray) return uploaded;
    RemoveUnused();
    const ModelMesh& mesh = model->Mesh(hasFullDetail ? Detail::Fine : Detail::Coarse);
    uploaded.model = model;
    uploaded.solidCount = static_cast<int>(mesh.solidIndexEnd);
    uploaded.paintedCount = static_cast<int>(mesh.paintIndexEnd);
    uploaded.count = static_cast<int>(mesh.indices.size());
    glGenVertexArrays(1, &uploaded.vertexArray);
    glBindVertexArray(uploaded.vertexArray);
    glGenBuffers(2, uploaded.buffers.data());
    const auto upload = [](uint32_t target, uint32_t buffer, const auto& data) {
        glBindBuffer(target, buffer);
        glBufferData(target, static_cast<std::ptrdiff_t>(data.size() * sizeof data[0]), data.data(),
                     GL_STATIC_DRAW);
    };
    upload(GL_ARRAY_BUFFER, uploaded.buffers[0], mesh.vertices);
    upload(GL_ELEMENT_ARRAY_BUFFER, uploaded.buffers[1], mesh.indices);
    using V = ModelVertex;
    for (uint32_t i = 0; i < 6; ++i) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(V), At(offsetof(V, position)));
    glVertexAttribPointer(1, 3, GL_FLOAT, false, sizeof(V), At(offsetof(V, normal)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(V), At(offsetof(V, color)));
    glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, true, sizeof(V), At(offsetof(V, paint)));
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(V), At(offsetof(V, joints)));
    glVertexAttribPointer(5, 4, GL_UNSIGNED_BYTE, true, sizeof(V), At(offsetof(V, weights)));
    return uploaded;
}

void WorldPainter::Draw(const WorldDrawList::Solid& solid, std::initializer_list<Pass> passes) {
    const UploadedModel& mesh = Upload(solid.model);
    const Material& material = solid.material;
    const bool isTransparent = material.shader == Material::Shader::Transparent;
    const ShaderProgram& program =
        material.shader == Material::Shader::Land ? landProgram : modelProgram;
    program.Use();
    glBindVertexArray(mesh.vertexArray);
    SetUniform(program, "place", &solid.transform);
    SetUniform(program, "joints", solid.pose.data(), jointCount);
    SetUniform(program, "ground", solid.groundHeight);
    SetUniform(program, "tint",
               Vector4(ToVector(material.color), isTransparent ? material.color.a : 1));
    SetUniform(program, "flash", material.flash);
    SetUniform(program, "rimPower", std::max(material.rimPower, 0.1f));
    for (const Pass pass : passes) {
        const int first = pass == Pass::Clear   ? mesh.paintedCount
                          : pass == Pass::Paint ? mesh.solidCount
                                                : 0;
        const int end = pass == Pass::Clear                           ? mesh.count
                        : pass == Pass::Outline || pass == Pass::Bare ? mesh.solidCount
                                                                      : mesh.paintedCount;
        if (first == end) continue;
        // Draws outlines as slightly enlarged back faces, which stay visible around the front.
        glCullFace(pass == Pass::Outline ? GL_BACK : GL_FRONT);
        const bool isHidden = pass == Pass::Depth;
        glColorMask(!isHidden, !isHidden, !isHidden, !isHidden);
        SetUniform(program, "outline", pass == Pass::Outline ? outline : Vector3(0));
        glDrawElements(GL_TRIANGLES, end - first, GL_UNSIGNED_INT,
                       At(static_cast<std::size_t>(first) * sizeof(uint32_t)));
    }
    glColorMask(true, true, true, true);
}

void WorldPainter::DrawSky(const SkyLight& sky, const Camera& camera) {
    const auto heightOf = [&](float edge) {
        const Rect part = camera.PixelViewport();
        return camera.RayThrough(part.At({0.5f, edge})).direction.y;
    };
    skyProgram.Use();
    SetUniform(skyProgram, "top", ToVector(sky.top));
    SetUniform(skyProgram, "low", ToVector(sky.low));
    SetUniform(skyProgram, "span", Vector2(heightOf(0), heightOf(1)));
    glBindVertexArray(emptyVertexArray);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void WorldPainter::DrawShadows(const std::vector<WorldDrawList::Shadow>& shadows,
                               const Matrix& projection) {
    if (shadows.empty()) return;
    shadowProgram.Use();
    SetUniform(shadowProgram, "projection", &projection);
    glBindVertexArray(emptyVertexArray);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (const auto& shadow : shadows) {
        SetUniform(shadowProgram, "center", shadow.center);
        SetUniform(shadowProgram, "size", shadow.size);
        SetUniform(shadowProgram, "strength", shadow.strength);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
    glDepthMask(true);
    glEnable(GL_CULL_FACE);
}

void WorldPainter::DrawQuads(const std::vector<WorldDrawList::Quad>& quads, const View& view) {
    if (quads.empty()) return;
    std::vector<WorldDrawList::Corner> corners;
    corners.reserve(quads.size() * 6);
    for (const auto& quad : quads) {
        for (const std::size_t i : {0, 1, 2, 2, 3, 0}) corners.push_back(quad.corners[i]);
    }
    glBindBuffer(GL_ARRAY_BUFFER, quadVertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<std::ptrdiff_t>(corners.size() * sizeof corners[0]),
                 corners.data(), GL_STREAM_DRAW);
    quadProgram.Use();
    SetUniform(quadProgram, "projection", &view.projection);
    SetUniform(quadProgram, "eye", view.camera->GetNode().transform.WorldPosition());
    glBindVertexArray(quadVertexArray);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (std::size_t first = 0, end = 0; first < quads.size(); first = end) {
        const TexturePtr& texture = quads[first].texture;
        while (end < quads.size() && quads[end].texture == texture) ++end;
        textures.Bind(texture);
        glDrawArrays(GL_TRIANGLES, static_cast<int>(first) * 6, static_cast<int>(end - first) * 6);
    }
    glDepthMask(true);
}

void WorldPainter::Composite(const Camera& camera, glm::ivec2 size, bool coversAll) {
    if (camera.renderTarget) {
        SetRenderTarget(camera.renderTarget, size);
    } else {
        const glm::ivec2 corner(glm::round(camera.PixelViewport().min));
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(corner.x, corner.y, size.x, size.y);
    }
    compositeProgram.Use();
    SetEffects(camera);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    if (coversAll || camera.renderTarget) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    glDisable(GL_SCISSOR_TEST);
    DrawImage(size, camera.renderTarget != nullptr);
    const auto* const fork = camera.GetNode().Get<ScreenFork>();
    if (fork && fork->IsRunning() && fork->copyTo) {
        SetRenderTarget(fork->copyTo, size);
        glDisable(GL_BLEND);
        DrawImage(size, true);
    }
    const Vector2 screen = Service<Screen>().Size();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, static_cast<int>(screen.x), static_cast<int>(screen.y));
}

void WorldPainter::SetRenderTarget(const TexturePtr& texture, glm::ivec2 size) {
    glBindFramebuffer(GL_FRAMEBUFFER, textureFrameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                           textures.Bind(texture), 0);
    glViewport(0, 0, size.x, size.y);
}

void WorldPainter::DrawImage(glm::ivec2 size, bool isUpsideDown) {
    SetUniform(compositeProgram, "used", Vector2(size) / Vector2(frameBufferSize));
    glUniform1i(compositeProgram.UniformLocation("isUpsideDown"), isUpsideDown);
    glBindTexture(GL_TEXTURE_2D, colors);
    glBindVertexArray(emptyVertexArray);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

const DepthOfField* WorldPainter::FindDepthOfField(const Camera& camera) const {
    const auto* const focus = camera.GetNode().Get<DepthOfField>();
    return hasFullDetail && !camera.orthographic && focus && focus->IsRunning() ? focus : nullptr;
}

void WorldPainter::SetEffects(const Camera& camera) {
    const DepthOfField* const focus = FindDepthOfField(camera);
    SetUniform(compositeProgram, "blur", focus ? focus->blur : 0);
    if (focus) {
        glActiveTexture(GL_TEXTURE4);
        glBindTexture(GL_TEXTURE_2D, depths);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(compositeProgram.UniformLocation("depths"), 4);
        SetUniform(compositeProgram, "focus",
                   Vector3(camera.nearest, camera.farthest, focus->focalLength));
    }
    const auto use = [this](int unit, const char* name, const TexturePtr& texture) {
        glActiveTexture(static_cast<uint32_t>(GL_TEXTURE0 + unit));
        textures.Bind(texture ? texture : greyTexture);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(compositeProgram.UniformLocation(name), unit);
    };
    const auto* const transition = camera.GetNode().Get<CameraTransition>();
    const bool emerges = transition && transition->IsRunning() && transition->Value() < 1;
    constexpr float sharpest = 0.01f;
    SetUniform(compositeProgram, "emerging",
               emerges ? Vector2(transition->Value(), std::max(transition->Theshold(), sharpest))
                       : Vector2(1));
    if (emerges) {
        use(1, "former", transition->secondaryTexture);
        use(2, "formerMask", transition->transitionMask);
        SetUniform(
            compositeProgram, "formerColor",
            Vector4(ToVector(transition->transitionColor), transition->secondaryTexture ? 0 : 1));
    }
    const auto* const cover = camera.GetNode().Get<ScreenTransitionImageEffect>();
    const bool isCovered = cover && cover->IsRunning() && cover->maskValue > 0;
    SetUniform(compositeProgram, "cover",
               isCovered ? Vector4(ToVector(cover->maskColor), cover->maskValue) : Vector4(0));
    if (isCovered) {
        use(3, "coverMask", cover->maskTexture);
        glUniform1i(compositeProgram.UniformLocation("isCoverInverted"), cover->maskInvert);
    }
}

}  // namespace ruvo::host
