#include "host/window/WorldRenderer.h"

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
    Bitmap pixel(1, 1);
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

WorldRenderer::WorldRenderer(GpuTextureCache& textures, bool forceFullDetail)
    : textures(textures),
      hasFullDetail(forceFullDetail || HasGpu()),
      defaultMask(CreateGreyTexture()),
      modelProgram(shaders::modelVertexShader, shaders::modelFragmentShader),
      landProgram(shaders::modelVertexShader, shaders::landFragmentShader),
      skyProgram(shaders::skyVertexShader, shaders::skyFragmentShader),
      shadowProgram(shaders::shadowVertexShader, shaders::shadowFragmentShader),
      quadProgram(shaders::quadVertexShader, shaders::quadFragmentShader),
      compositeProgram(shaders::compositeVertexShader, shaders::compositeFragmentShader) {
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
    glVertexAttribPointer(3, 1, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, depthBias)));
}

WorldRenderer::~WorldRenderer() {
    for (const auto& [id, uploaded] : models) DeleteBuffers(uploaded);
    glDeleteVertexArrays(1, &emptyVertexArray);
    glDeleteVertexArrays(1, &quadVertexArray);
    glDeleteBuffers(1, &quadVertexBuffer);
    DeleteFrameBuffers();
}

void WorldRenderer::DeleteBuffers(const UploadedModel& uploaded) {
    glDeleteVertexArrays(1, &uploaded.vertexArray);
    glDeleteBuffers(2, uploaded.buffers.data());
}

void WorldRenderer::RemoveUnusedModels() {
    std::erase_if(models, [](const auto& entry) {
        const UploadedModel& uploaded = entry.second;
        // A model that is about to be uploaded has no buffers yet.
        if (!uploaded.vertexArray || !uploaded.model.expired()) return false;
        DeleteBuffers(uploaded);
        return true;
    });
}

void WorldRenderer::DeleteFrameBuffers() {
    glDeleteFramebuffers(1, &multisampleFrameBuffer);
    glDeleteFramebuffers(1, &resolvedFrameBuffer);
    glDeleteFramebuffers(1, &textureFrameBuffer);
    glDeleteRenderbuffers(1, &multisampleColorBuffer);
    glDeleteRenderbuffers(1, &multisampleDepthBuffer);
    glDeleteTextures(1, &colorTexture);
    glDeleteTextures(1, &depthTexture);
}

void WorldRenderer::EnsureFrameBuffers(glm::ivec2 size) {
    if (size.x <= frameBufferSize.x && size.y <= frameBufferSize.y) return;
    frameBufferSize = glm::max(frameBufferSize, size);
    DeleteFrameBuffers();
    const int samples = hasFullDetail ? 4 : 0;
    glGenFramebuffers(1, &multisampleFrameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, multisampleFrameBuffer);
    const auto attach = [&](uint32_t& buffer, uint32_t format, uint32_t attachment) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, frameBufferSize.x,
                                         frameBufferSize.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    attach(multisampleColorBuffer, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(multisampleDepthBuffer, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

    glGenFramebuffers(1, &resolvedFrameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, resolvedFrameBuffer);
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
    attachTexture(colorTexture, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    if (hasFullDetail) attachTexture(depthTexture, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    glGenFramebuffers(1, &textureFrameBuffer);
}

void WorldRenderer::Draw(const Camera& camera) {
    auto& world = Service<World>();
    const WorldDrawList& list = world.GetDrawList(camera);
    const Sky* const sky = world.GetSky();
    View view{&camera, glm::ivec2(glm::round(camera.PixelViewport().Size())),
              camera.ViewProjection()};
    if (sky) view.skySettings = *sky;
    view.hasSky = camera.drawsSky && sky;
    view.background = camera.background.value_or(Color{0, 0, 0, 0});
    if (list.IsEmpty() && !view.hasSky && !camera.renderTarget) return;
    if (view.size.x <= 0 || view.size.y <= 0) return;
    if (view != lastView || list != lastDrawList || list.hasDynamicTexture) {
        Redraw(view, list);
        lastView = view;
        lastDrawList = list;
    }
    Composite(camera, view.size, view.hasSky || view.background.a == 1);
}

void WorldRenderer::Redraw(const View& view, const WorldDrawList& list) {
    const Camera& camera = *view.camera;
    EnsureFrameBuffers(view.size);
    glBindFramebuffer(GL_FRAMEBUFFER, multisampleFrameBuffer);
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
    for (const auto& instance : list.opaqueModels) {
        if (instance.hasOutline && hasFullDetail) {
            constexpr float width = 0.012f;
            const float pixels = width * size.y / camera.VisibleHeightAt(instance.distance);
            // Outlines thinner than a pixel would break up, so they get paler instead.
            outlineUniform =
                Vector3(std::clamp(pixels, 1.0f, 2.0f) * 2 / size, std::clamp(pixels, 0.6f, 1.0f));
            Draw(instance, {Pass::Outline});
        }
        if (instance.material.shader != Material::Shader::Ground) {
            Draw(instance, {Pass::PaintedSurface});
            continue;
        }
        // Paint on land isn't written to the depth buffer, so that shadows cover both the land and
        // the paint.
        Draw(instance, {Pass::Surface});
        glDepthMask(false);
        Draw(instance, {Pass::Paint});
        glDepthMask(true);
    }
    if (view.hasSky) DrawSky(*view.skySettings, camera);
    DrawShadows(list.shadows, view.projection);
    glDepthMask(false);
    for (const auto& instance : list.opaqueModels) Draw(instance, {Pass::Clear});
    glDepthMask(true);
    for (const auto& instance : list.transparentModels) {
        Draw(instance, {Pass::Depth, Pass::PaintedSurface, Pass::Clear});
    }
    DrawQuads(list.quads, view);

    glBindFramebuffer(GL_READ_FRAMEBUFFER, multisampleFrameBuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolvedFrameBuffer);
    glBlitFramebuffer(0, 0, view.size.x, view.size.y, 0, 0, view.size.x, view.size.y,
                      GL_COLOR_BUFFER_BIT | (FindDepthOfField(camera) ? GL_DEPTH_BUFFER_BIT : 0),
                      GL_NEAREST);
}

void WorldRenderer::SetViewUniforms(const View& view) {
    const Transform& transform = view.camera->GetNode().transform;
    // The sun is above and behind the camera, to its right, so that figures facing the camera are
    // lit.
    const Vector3 up(0, 1, 0), right = transform.WorldRotation() * Vector3(1, 0, 0);
    const Vector3 sun = right * 0.42f + up * 0.74f - glm::cross(right, up) * 0.52f;
    const SkySettings light =
        view.skySettings.value_or(SkySettings{.horizonColor = white, .hazeDensity = 0});
    for (const ShaderProgram* const program : {&landProgram, &modelProgram}) {
        program->Use();
        SetUniform(*program, "projection", &view.projection);
        SetUniform(*program, "cameraPosition", transform.WorldPosition());
        SetUniform(*program, "sunColor", ToVector(light.sunColor));
        SetUniform(*program, "hazeColor", ToVector(light.horizonColor));
        SetUniform(*program, "hazeFalloff", Vector2(light.hazeDensity, light.clear));
    }
    SetUniform(modelProgram, "sunDirection", glm::normalize(sun));
    SetUniform(modelProgram, "shadowColor", ToVector(light.shadeColor));
    SetUniform(modelProgram, "rimColor", ToVector(light.rimColor));
}

const WorldRenderer::UploadedModel& WorldRenderer::GetUploadedModel(const ModelPtr& model) {
    UploadedModel& uploaded = models[model->Id()];
    if (uploaded.vertexArray) return uploaded;
    RemoveUnusedModels();
    const ModelMesh& mesh = model->Mesh(hasFullDetail ? Detail::Fine : Detail::Coarse);
    uploaded.model = model;
    uploaded.opaqueIndexEnd = static_cast<int>(mesh.opaqueIndexEnd);
    uploaded.paintIndexEnd = static_cast<int>(mesh.paintIndexEnd);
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
    glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, true, sizeof(V), At(offsetof(V, material)));
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(V), At(offsetof(V, jointIndices)));
    glVertexAttribPointer(5, 4, GL_UNSIGNED_BYTE, true, sizeof(V), At(offsetof(V, jointWeights)));
    return uploaded;
}

void WorldRenderer::Draw(const WorldDrawList::ModelInstance& instance,
                         std::initializer_list<Pass> passes) {
    const UploadedModel& mesh = GetUploadedModel(instance.model);
    const Material& material = instance.material;
    const bool isTransparent = material.shader == Material::Shader::Transparent;
    const ShaderProgram& program =
        material.shader == Material::Shader::Ground ? landProgram : modelProgram;
    program.Use();
    glBindVertexArray(mesh.vertexArray);
    SetUniform(program, "modelMatrix", &instance.transform);
    SetUniform(program, "joints", instance.pose.data(), jointCount);
    SetUniform(program, "groundHeight", instance.groundHeight);
    SetUniform(program, "tint",
               Vector4(ToVector(material.color), isTransparent ? material.color.a : 1));
    SetUniform(program, "flash", material.flashAmount);
    SetUniform(program, "rimPower", std::max(material.rimPower, 0.1f));
    for (const Pass pass : passes) {
        const int first = pass == Pass::Clear   ? mesh.paintIndexEnd
                          : pass == Pass::Paint ? mesh.opaqueIndexEnd
                                                : 0;
        const int end = pass == Pass::Clear                              ? mesh.count
                        : pass == Pass::Outline || pass == Pass::Surface ? mesh.opaqueIndexEnd
                                                                         : mesh.paintIndexEnd;
        if (first == end) continue;
        // Draws outlines as slightly enlarged back faces, which stay visible around the front.
        glCullFace(pass == Pass::Outline ? GL_BACK : GL_FRONT);
        const bool isHidden = pass == Pass::Depth;
        glColorMask(!isHidden, !isHidden, !isHidden, !isHidden);
        SetUniform(program, "outline", pass == Pass::Outline ? outlineUniform : Vector3(0));
        glDrawElements(GL_TRIANGLES, end - first, GL_UNSIGNED_INT,
                       At(static_cast<std::size_t>(first) * sizeof(uint32_t)));
    }
    glColorMask(true, true, true, true);
}

void WorldRenderer::DrawSky(const SkySettings& sky, const Camera& camera) {
    const auto heightOf = [&](float edge) {
        const Rect part = camera.PixelViewport();
        return camera.ScreenToRay(part.PointAt({0.5f, edge})).direction.y;
    };
    skyProgram.Use();
    SetUniform(skyProgram, "topColor", ToVector(sky.topColor));
    SetUniform(skyProgram, "horizonColor", ToVector(sky.horizonColor));
    SetUniform(skyProgram, "heightRange", Vector2(heightOf(0), heightOf(1)));
    glBindVertexArray(emptyVertexArray);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void WorldRenderer::DrawShadows(const std::vector<WorldDrawList::Shadow>& shadows,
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

void WorldRenderer::DrawQuads(const std::vector<WorldDrawList::Quad>& quads, const View& view) {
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
    SetUniform(quadProgram, "cameraPosition", view.camera->GetNode().transform.WorldPosition());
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

void WorldRenderer::Composite(const Camera& camera, glm::ivec2 size, bool isOpaque) {
    if (camera.renderTarget) {
        SetRenderTarget(camera.renderTarget, size);
    } else {
        const glm::ivec2 corner(glm::round(camera.PixelViewport().min));
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(corner.x, corner.y, size.x, size.y);
    }
    compositeProgram.Use();
    SetEffectUniforms(camera);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    if (isOpaque || camera.renderTarget) {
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

void WorldRenderer::SetRenderTarget(const TexturePtr& texture, glm::ivec2 size) {
    glBindFramebuffer(GL_FRAMEBUFFER, textureFrameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                           textures.Bind(texture), 0);
    glViewport(0, 0, size.x, size.y);
}

void WorldRenderer::DrawImage(glm::ivec2 size, bool isFlipped) {
    SetUniform(compositeProgram, "usedFraction", Vector2(size) / Vector2(frameBufferSize));
    glUniform1i(compositeProgram.UniformLocation("isFlipped"), isFlipped);
    glBindTexture(GL_TEXTURE_2D, colorTexture);
    glBindVertexArray(emptyVertexArray);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

const DepthOfField* WorldRenderer::FindDepthOfField(const Camera& camera) const {
    const auto* const focus = camera.GetNode().Get<DepthOfField>();
    return hasFullDetail && !camera.isOrthographic && focus && focus->IsRunning() ? focus : nullptr;
}

void WorldRenderer::SetEffectUniforms(const Camera& camera) {
    const DepthOfField* const focus = FindDepthOfField(camera);
    SetUniform(compositeProgram, "maxBlurRadius", focus ? focus->maxBlurRadius : 0);
    if (focus) {
        glActiveTexture(GL_TEXTURE4);
        glBindTexture(GL_TEXTURE_2D, depthTexture);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(compositeProgram.UniformLocation("depthBuffer"), 4);
        SetUniform(compositeProgram, "focus",
                   Vector3(camera.nearPlane, camera.farPlane, focus->focusDistance));
    }
    const auto use = [this](int unit, const char* name, const TexturePtr& texture) {
        glActiveTexture(static_cast<uint32_t>(GL_TEXTURE0 + unit));
        textures.Bind(texture ? texture : defaultMask);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(compositeProgram.UniformLocation(name), unit);
    };
    const auto* const transition = camera.GetNode().Get<CameraTransition>();
    const bool emerges = transition && transition->IsRunning() && transition->Value() < 1;
    constexpr float sharpest = 0.01f;
    SetUniform(compositeProgram, "transition",
               emerges ? Vector2(transition->Value(), std::max(transition->Theshold(), sharpest))
                       : Vector2(1));
    if (emerges) {
        use(1, "previousImage", transition->secondaryTexture);
        use(2, "transitionMask", transition->transitionMask);
        SetUniform(
            compositeProgram, "previousColor",
            Vector4(ToVector(transition->transitionColor), transition->secondaryTexture ? 0 : 1));
    }
    const auto* const cover = camera.GetNode().Get<ScreenTransitionImageEffect>();
    const bool isCovered = cover && cover->IsRunning() && cover->maskValue > 0;
    SetUniform(compositeProgram, "coverColor",
               isCovered ? Vector4(ToVector(cover->maskColor), cover->maskValue) : Vector4(0));
    if (isCovered) {
        use(3, "coverMask", cover->maskTexture);
        glUniform1i(compositeProgram.UniformLocation("isCoverInverted"), cover->maskInvert);
    }
}

}  // namespace ruvo::host
