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

bool HasGraphicsChip() {
    const auto* const text = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view name = text ? text : "";
    Log::Info("Drawn by " + std::string(name));
    for (const char* software : {"llvmpipe", "softpipe", "SwiftShader", "Software"}) {
        if (name.find(software) != name.npos) return false;
    }
    return true;
}

TexturePtr MakeGrey() {
    Pixels pixel(1, 1);
    pixel.data[0] = 0xff808080;
    return std::make_shared<Texture>(std::move(pixel));
}

const void* At(std::size_t offset) {
    return reinterpret_cast<const void*>(offset);
}

Vector3 ColorOf(const Color& color) {
    return {color.r, color.g, color.b};
}

void Set(const ShaderProgram& program, const char* name, float value) {
    glUniform1f(program.Place(name), value);
}
void Set(const ShaderProgram& program, const char* name, Vector2 value) {
    glUniform2fv(program.Place(name), 1, &value.x);
}
void Set(const ShaderProgram& program, const char* name, Vector3 value) {
    glUniform3fv(program.Place(name), 1, &value.x);
}
void Set(const ShaderProgram& program, const char* name, Vector4 value) {
    glUniform4fv(program.Place(name), 1, &value.x);
}
void Set(const ShaderProgram& program, const char* name, const glm::mat4* values, int count = 1) {
    glUniformMatrix4fv(program.Place(name), count, false, glm::value_ptr(*values));
}

}  // namespace

WorldPainter::WorldPainter(UploadedTextures& textures, bool thorough)
    : textures(textures),
      isThorough(thorough || HasGraphicsChip()),
      grey(MakeGrey()),
      modelProgram(shaders::modelVertices, shaders::modelPixels),
      landProgram(shaders::modelVertices, shaders::landPixels),
      skyProgram(shaders::skyVertices, shaders::skyPixels),
      shadowProgram(shaders::shadowVertices, shaders::shadowPixels),
      pictureProgram(shaders::pictureVertices, shaders::picturePixels),
      layProgram(shaders::layVertices, shaders::layPixels) {
    glGenVertexArrays(1, &plain);
    glGenVertexArrays(1, &pictureArray);
    glBindVertexArray(pictureArray);
    glGenBuffers(1, &pictureBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, pictureBuffer);
    using Corner = WorldList::Corner;
    for (uint32_t i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, uv)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner),
                          At(offsetof(Corner, color)));
    glVertexAttribPointer(3, 1, GL_FLOAT, false, sizeof(Corner), At(offsetof(Corner, before)));
}

WorldPainter::~WorldPainter() {
    for (const auto& [id, uploaded] : models) Free(uploaded);
    glDeleteVertexArrays(1, &plain);
    glDeleteVertexArrays(1, &pictureArray);
    glDeleteBuffers(1, &pictureBuffer);
    FreeRoom();
}

void WorldPainter::Free(const UploadedModel& uploaded) {
    glDeleteVertexArrays(1, &uploaded.vertexArray);
    glDeleteBuffers(2, uploaded.buffers.data());
}

void WorldPainter::ForgetUnused() {
    std::erase_if(models, [](const auto& entry) {
        const UploadedModel& uploaded = entry.second;
        // One that is about to be uploaded has no buffers yet.
        if (!uploaded.vertexArray || !uploaded.model.expired()) return false;
        Free(uploaded);
        return true;
    });
}

void WorldPainter::FreeRoom() {
    glDeleteFramebuffers(1, &smoothFrame);
    glDeleteFramebuffers(1, &frame);
    glDeleteFramebuffers(1, &pictureFrame);
    glDeleteRenderbuffers(1, &smoothColors);
    glDeleteRenderbuffers(1, &smoothDepths);
    glDeleteTextures(1, &colors);
    glDeleteTextures(1, &depths);
}

void WorldPainter::MakeRoom(glm::ivec2 size) {
    if (size.x <= room.x && size.y <= room.y) return;
    room = glm::max(room, size);
    FreeRoom();
    const int samples = isThorough ? 4 : 0;
    glGenFramebuffers(1, &smoothFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, smoothFrame);
    const auto attach = [&](uint32_t& buffer, uint32_t format, uint32_t place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, room.x, room.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    attach(smoothColors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    attach(smoothDepths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    const auto attachTexture = [&](uint32_t& texture, uint32_t format, uint32_t place) {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, format, room.x, room.y);
        for (const uint32_t edge : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
            glTexParameteri(GL_TEXTURE_2D, edge, GL_CLAMP_TO_EDGE);
        }
        for (const uint32_t filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) {
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        }
        glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, texture, 0);
    };
    attachTexture(colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    if (isThorough) attachTexture(depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    glGenFramebuffers(1, &pictureFrame);
}

void WorldPainter::Draw(const Camera& camera) {
    auto& world = Service<World>();
    const WorldList& list = world.SeenBy(camera);
    const Sky* const sky = world.GetSky();
    View view{&camera, glm::ivec2(glm::round(camera.ScreenPart().Size())), camera.Projection()};
    if (sky) view.light = *sky;
    view.hasSky = camera.hasSky && sky;
    view.background = camera.background.value_or(Color{0, 0, 0, 0});
    if (list.IsEmpty() && !view.hasSky && !camera.picture) return;
    if (view.size.x <= 0 || view.size.y <= 0) return;
    if (view != drawnView || list != drawnList || list.changesUnseen) {
        DrawAnew(view, list);
        drawnView = view;
        drawnList = list;
    }
    LayOver(camera, view.size, view.hasSky || view.background.a == 1);
}

void WorldPainter::DrawAnew(const View& view, const WorldList& list) {
    const Camera& camera = *view.camera;
    MakeRoom(view.size);
    glBindFramebuffer(GL_FRAMEBUFFER, smoothFrame);
    glViewport(0, 0, view.size.x, view.size.y);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glEnable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const Color& ground = view.background;
    glClearColor(ground.r * ground.a, ground.g * ground.a, ground.b * ground.a, ground.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);

    ShowView(view);
    const Vector2 size(view.size);
    for (const auto& solid : list.solids) {
        if (solid.hasOutline && isThorough) {
            constexpr float width = 0.012f;
            const float pixels = width * size.y / camera.HeightAt(solid.distance);
            // A line below a whole pixel would break into dots, so it gets paler instead.
            outline =
                Vector3(std::clamp(pixels, 1.0f, 2.0f) * 2 / size, std::clamp(pixels, 0.6f, 1.0f));
            Draw(solid, {Pass::Outline});
        }
        if (solid.material.shader != Material::Shader::Land) {
            Draw(solid, {Pass::Painted});
            continue;
        }
        // Paint on land is as deep as the land, so that shadows lie on both.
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
    DrawPictures(list.pictures, view);

    glBindFramebuffer(GL_READ_FRAMEBUFFER, smoothFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frame);
    glBlitFramebuffer(0, 0, view.size.x, view.size.y, 0, 0, view.size.x, view.size.y,
                      GL_COLOR_BUFFER_BIT | (FocusOf(camera) ? GL_DEPTH_BUFFER_BIT : 0),
                      GL_NEAREST);
}

void WorldPainter::ShowView(const View& view) {
    const Transform& place = view.camera->GetNode().transform;
    // The sun looks over the camera's right shoulder, so that whoever faces it is in the light.
    const Vector3 up(0, 1, 0), right = place.WorldRotation() * Vector3(1, 0, 0);
    const Vector3 sun = right * 0.42f + up * 0.74f - glm::cross(right, up) * 0.52f;
    const SkyLight light = view.light.value_or(SkyLight{.low = white, .haze = 0});
    for (const ShaderProgram* const program : {&landProgram, &modelProgram}) {
        program->Use();
        Set(*program, "projection", &view.projection);
        Set(*program, "eye", place.WorldPosition());
        Set(*program, "sunColor", ColorOf(light.sun));
        Set(*program, "hazeColor", ColorOf(light.low));
        Set(*program, "haze", Vector2(light.haze, light.clear));
    }
    Set(modelProgram, "sun", glm::normalize(sun));
    Set(modelProgram, "shadeColor", ColorOf(light.shade));
    Set(modelProgram, "rimColor", ColorOf(light.rim));
}

const WorldPainter::UploadedModel& WorldPainter::Upload(const ModelPtr& model) {
    UploadedModel& uploaded = models[model->Id()];
    if (uploaded.vertexArray) return uploaded;
    ForgetUnused();
    const ModelMesh& mesh = model->Mesh(isThorough ? Detail::Fine : Detail::Coarse);
    uploaded.model = model;
    uploaded.solidCount = static_cast<int>(mesh.solidIndices);
    uploaded.paintedCount = static_cast<int>(mesh.paintedIndices);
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

void WorldPainter::Draw(const WorldList::Solid& solid, std::initializer_list<Pass> passes) {
    const UploadedModel& mesh = Upload(solid.model);
    const Material& material = solid.material;
    const bool isTransparent = material.shader == Material::Shader::Transparent;
    const ShaderProgram& program =
        material.shader == Material::Shader::Land ? landProgram : modelProgram;
    program.Use();
    glBindVertexArray(mesh.vertexArray);
    Set(program, "place", &solid.place);
    Set(program, "joints", solid.pose.data(), jointCount);
    Set(program, "ground", solid.ground);
    Set(program, "tint", Vector4(ColorOf(material.color), isTransparent ? material.color.a : 1));
    Set(program, "flash", material.flash);
    Set(program, "rimPower", std::max(material.rimPower, 0.1f));
    for (const Pass pass : passes) {
        const int first = pass == Pass::Clear   ? mesh.paintedCount
                          : pass == Pass::Paint ? mesh.solidCount
                                                : 0;
        const int end = pass == Pass::Clear                           ? mesh.count
                        : pass == Pass::Outline || pass == Pass::Bare ? mesh.solidCount
                                                                      : mesh.paintedCount;
        if (first == end) continue;
        // The far side, a little larger, shows as a line around the near one.
        glCullFace(pass == Pass::Outline ? GL_BACK : GL_FRONT);
        const bool isHidden = pass == Pass::Depth;
        glColorMask(!isHidden, !isHidden, !isHidden, !isHidden);
        Set(program, "outline", pass == Pass::Outline ? outline : Vector3(0));
        glDrawElements(GL_TRIANGLES, end - first, GL_UNSIGNED_INT,
                       At(static_cast<std::size_t>(first) * sizeof(uint32_t)));
    }
    glColorMask(true, true, true, true);
}

void WorldPainter::DrawSky(const SkyLight& sky, const Camera& camera) {
    const auto heightOf = [&](float edge) {
        const Rect part = camera.ScreenPart();
        return camera.RayThrough(part.At({0.5f, edge})).direction.y;
    };
    skyProgram.Use();
    Set(skyProgram, "top", ColorOf(sky.top));
    Set(skyProgram, "low", ColorOf(sky.low));
    Set(skyProgram, "span", Vector2(heightOf(0), heightOf(1)));
    glBindVertexArray(plain);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void WorldPainter::DrawShadows(const std::vector<WorldList::Shadow>& shadows,
                               const Matrix& projection) {
    if (shadows.empty()) return;
    shadowProgram.Use();
    Set(shadowProgram, "projection", &projection);
    glBindVertexArray(plain);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (const auto& shadow : shadows) {
        Set(shadowProgram, "center", shadow.center);
        Set(shadowProgram, "size", shadow.size);
        Set(shadowProgram, "strength", shadow.strength);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
    glDepthMask(true);
    glEnable(GL_CULL_FACE);
}

void WorldPainter::DrawPictures(const std::vector<WorldList::Picture>& pictures, const View& view) {
    if (pictures.empty()) return;
    std::vector<WorldList::Corner> corners;
    corners.reserve(pictures.size() * 6);
    for (const auto& picture : pictures) {
        for (const std::size_t i : {0, 1, 2, 2, 3, 0}) corners.push_back(picture.corners[i]);
    }
    glBindBuffer(GL_ARRAY_BUFFER, pictureBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<std::ptrdiff_t>(corners.size() * sizeof corners[0]),
                 corners.data(), GL_STREAM_DRAW);
    pictureProgram.Use();
    Set(pictureProgram, "projection", &view.projection);
    Set(pictureProgram, "eye", view.camera->GetNode().transform.WorldPosition());
    glBindVertexArray(pictureArray);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (std::size_t first = 0, end = 0; first < pictures.size(); first = end) {
        const TexturePtr& texture = pictures[first].texture;
        while (end < pictures.size() && pictures[end].texture == texture) ++end;
        textures.Bind(texture);
        glDrawArrays(GL_TRIANGLES, static_cast<int>(first) * 6, static_cast<int>(end - first) * 6);
    }
    glDepthMask(true);
}

void WorldPainter::LayOver(const Camera& camera, glm::ivec2 size, bool coversAll) {
    if (camera.picture) {
        DrawInto(camera.picture, size);
    } else {
        const glm::ivec2 corner(glm::round(camera.ScreenPart().min));
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(corner.x, corner.y, size.x, size.y);
    }
    layProgram.Use();
    SetEffects(camera);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    if (coversAll || camera.picture) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    glDisable(GL_SCISSOR_TEST);
    Lay(size, camera.picture != nullptr);
    const auto* const fork = camera.GetNode().Get<ScreenFork>();
    if (fork && fork->IsRunning() && fork->copyTo) {
        DrawInto(fork->copyTo, size);
        glDisable(GL_BLEND);
        Lay(size, true);
    }
    const Vector2 screen = Service<Screen>().Size();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, static_cast<int>(screen.x), static_cast<int>(screen.y));
}

void WorldPainter::DrawInto(const TexturePtr& texture, glm::ivec2 size) {
    glBindFramebuffer(GL_FRAMEBUFFER, pictureFrame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                           textures.Bind(texture), 0);
    glViewport(0, 0, size.x, size.y);
}

void WorldPainter::Lay(glm::ivec2 size, bool isUpsideDown) {
    Set(layProgram, "used", Vector2(size) / Vector2(room));
    glUniform1i(layProgram.Place("isUpsideDown"), isUpsideDown);
    glBindTexture(GL_TEXTURE_2D, colors);
    glBindVertexArray(plain);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

const DepthOfField* WorldPainter::FocusOf(const Camera& camera) const {
    const auto* const focus = camera.GetNode().Get<DepthOfField>();
    return isThorough && !camera.orthographic && focus && focus->IsRunning() ? focus : nullptr;
}

void WorldPainter::SetEffects(const Camera& camera) {
    const DepthOfField* const focus = FocusOf(camera);
    Set(layProgram, "blur", focus ? focus->blur : 0);
    if (focus) {
        glActiveTexture(GL_TEXTURE4);
        glBindTexture(GL_TEXTURE_2D, depths);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(layProgram.Place("depths"), 4);
        Set(layProgram, "focus", Vector3(camera.nearest, camera.farthest, focus->focalLength));
    }
    const auto use = [this](int unit, const char* name, const TexturePtr& texture) {
        glActiveTexture(static_cast<uint32_t>(GL_TEXTURE0 + unit));
        textures.Bind(texture ? texture : grey);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(layProgram.Place(name), unit);
    };
    const auto* const transition = camera.GetNode().Get<CameraTransition>();
    const bool emerges = transition && transition->IsRunning() && transition->Value() < 1;
    constexpr float sharpest = 0.01f;
    Set(layProgram, "emerging",
        emerges ? Vector2(transition->Value(), std::max(transition->Theshold(), sharpest))
                : Vector2(1));
    if (emerges) {
        use(1, "former", transition->secondaryTexture);
        use(2, "formerMask", transition->transitionMask);
        Set(layProgram, "formerColor",
            Vector4(ColorOf(transition->transitionColor), transition->secondaryTexture ? 0 : 1));
    }
    const auto* const cover = camera.GetNode().Get<ScreenTransitionImageEffect>();
    const bool isCovered = cover && cover->IsRunning() && cover->maskValue > 0;
    Set(layProgram, "cover",
        isCovered ? Vector4(ColorOf(cover->maskColor), cover->maskValue) : Vector4(0));
    if (isCovered) {
        use(3, "coverMask", cover->maskTexture);
        glUniform1i(layProgram.Place("isCoverInverted"), cover->maskInvert);
    }
}

}  // namespace ruvo::host
