#include "vz/Painter.h"

namespace vz {

// --- textures

Texture::Texture(SDL_Renderer* renderer, int w, int h, const Pixels& pixels)
    : w_(w), h_(h), texture_(SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, w, h))
{
    if (!pixels.empty())
        SDL_UpdateTexture(texture_, nullptr, pixels.data(), w * 4);
    SDL_SetTextureScaleMode(texture_, SDL_ScaleModeLinear);
    allBytes_ += bytes();
}

Texture::Texture(SDL_Renderer* renderer, int w, int h) : Texture(renderer, w, h, {})
{
    written_.resize(bytes());
    SDL_UpdateTexture(texture_, nullptr, written_.data(), w * 4);
}

Texture::~Texture()
{
    allBytes_ -= bytes();
    std::erase(unsent_, this);
    if (texture_)
        SDL_DestroyTexture(texture_);
}

uint8_t* Texture::pixelsToWrite(const SDL_Rect& area)
{
    bool isAllSent = SDL_RectEmpty(&unsentArea_);
    if (isAllSent)
        unsent_.push_back(this);
    SDL_UnionRect(&area, &unsentArea_, &unsentArea_);
    return &written_[static_cast<size_t>(area.y * w_ + area.x) * 4];
}

void Texture::uploadChanges()
{
    for (auto texture : std::exchange(unsent_, {})) {
        auto area = std::exchange(texture->unsentArea_, {});
        auto first = &texture->written_[static_cast<size_t>(area.y * texture->w_ + area.x) * 4];
        SDL_UpdateTexture(texture->texture_, &area, first, texture->w_ * 4);
    }
}

// --- drawing

Painter::Painter(SDL_Renderer* renderer, float pixelsPerPoint, int height) : renderer_(renderer)
{
    discard(); // all painters share these lists
    // From points, which count from the lower left corner, to pixels, which count from the upper left one.
    state.at = {pixelsPerPoint, 0, 0, -pixelsPerPoint, 0, static_cast<float>(height)};
}

Painter::~Painter()
{
    Texture::uploadChanges();
    drawCalls_.push_back({nullptr, Blend::Normal, {}, vertices_.size(), indices_.size()}); // the last one ends here
    for (size_t i = 0; i + 1 < drawCalls_.size(); i++)
        send(drawCalls_[i], drawCalls_[i + 1].vertex, drawCalls_[i + 1].index);
    SDL_RenderSetClipRect(renderer_, nullptr);
}

void Painter::discard()
{
    drawCalls_.clear();
    vertices_.clear();
    indices_.clear();
}

void Painter::send(const DrawCall& call, size_t vertexEnd, size_t indexEnd)
{
    if (vertexEnd == call.vertex)
        return;
    auto mode = call.blend == Blend::Add        ? SDL_BLENDMODE_ADD
                : call.blend == Blend::Multiply ? SDL_BLENDMODE_MUL
                                                : SDL_BLENDMODE_BLEND;
    if (call.texture)
        SDL_SetTextureBlendMode(call.texture, mode);
    else
        SDL_SetRenderDrawBlendMode(renderer_, mode);
    SDL_RenderSetClipRect(renderer_, call.clip ? &*call.clip : nullptr);
    SDL_RenderGeometry(renderer_, call.texture, &vertices_[call.vertex], static_cast<int>(vertexEnd - call.vertex),
                       &indices_[call.index], static_cast<int>(indexEnd - call.index));
}

void Painter::beginDrawCall(Texture* texture)
{
    SDL_Texture* wanted = texture ? texture->get() : nullptr;
    std::optional<SDL_Rect> clip;
    if (!clips_.empty())
        clip = clips_.back();
    if (!drawCalls_.empty()) {
        auto& last = drawCalls_.back();
        bool isClippedAlike = clip ? last.clip && SDL_RectEquals(&*clip, &*last.clip) : !last.clip;
        if (wanted == last.texture && state.blend == last.blend && isClippedAlike)
            return; // the last call goes on
    }
    drawCalls_.push_back({wanted, state.blend, clip, vertices_.size(), indices_.size()});
}

static Color gray(Color color)
{
    // The eye sees green as brightest, blue as darkest.
    auto light = static_cast<uint8_t>((color.r * 77 + color.g * 150 + color.b * 29) >> 8);
    return {light, light, light, color.a};
}

SDL_Vertex Painter::vertex(Vec2 own, float u, float v, Color color) const
{
    Vec2 at = state.at(own);
    Color c = (state.gray ? gray(color) : color) * state.color;
    return {{at.x, at.y}, {c.r, c.g, c.b, c.a}, {u, v}};
}

void Painter::picture(const Region& region, const Rect& target, Color top, Color bottom, float slant)
{
    if (!region.texture)
        return;
    beginDrawCall(region.texture);
    float w = static_cast<float>(region.texture->w()), h = static_cast<float>(region.texture->h());
    float u0 = region.area.x / w, u1 = (region.area.x + region.area.w) / w;
    float v0 = region.area.y / h, v1 = (region.area.y + region.area.h) / h;
    int first = nextVertex();
    float lean = slant * target.h;
    vertices_.push_back(vertex({target.x, target.y}, u0, v1, bottom));
    vertices_.push_back(vertex({target.x + target.w, target.y}, u1, v1, bottom));
    vertices_.push_back(vertex({target.x + target.w + lean, target.y + target.h}, u1, v0, top));
    vertices_.push_back(vertex({target.x + lean, target.y + target.h}, u0, v0, top));
    for (int corner : {0, 1, 2, 0, 2, 3})
        indices_.push_back(first + corner);
}

/// The borders of a nine-patch keep their width. But when the target is smaller than two opposite ones together, both
/// shrink evenly.
static Insets bordersIn(const Rect& target, const Insets& insets)
{
    float shrinkX = std::min(1.f, target.w / std::max(insets.left + insets.right, 1e-3f));
    float shrinkY = std::min(1.f, target.h / std::max(insets.top + insets.bottom, 1e-3f));
    return {.left = insets.left * shrinkX,
            .right = insets.right * shrinkX,
            .top = insets.top * shrinkY,
            .bottom = insets.bottom * shrinkY};
}

static void crop(float& from, float& length, float wanted)
{
    from += (length - wanted) / 2;
    length = wanted;
}

/// Crops a nine-patch's middle column instead of squeezing it, which would make fine lines paler than in the borders.
static void fitWidth(Rect& part, float placeWidth)
{
    if (part.w > placeWidth)
        crop(part.x, part.w, placeWidth);
}

/// Leaves the middle row to be squeezed, since it may hold a gradient, unless it is much too high.
static void fitHeight(Rect& part, float placeHeight)
{
    constexpr float MAX_SQUEEZE = 8;
    if (part.h > placeHeight * MAX_SQUEEZE)
        crop(part.y, part.h, placeHeight);
}

void Painter::ninePatch(const Region& region, Size size, const Insets& insets, const Rect& target)
{
    // The four lines around the columns, from the left, and the four around the rows, from the top.
    Insets borders = bordersIn(target, insets);
    float xs[] = {target.x, target.x + borders.left, target.x + target.w - borders.right, target.x + target.w};
    float ys[] = {target.y + target.h, target.y + target.h - borders.top, target.y + borders.bottom, target.y};
    // The same lines in the region, in its pixels.
    float pixelsX = region.area.w / size.w, pixelsY = region.area.h / size.h; // for each point
    float us[] = {0, insets.left * pixelsX, region.area.w - insets.right * pixelsX, region.area.w};
    float vs[] = {0, insets.top * pixelsY, region.area.h - insets.bottom * pixelsY, region.area.h};
    constexpr int MIDDLE = 1;
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            Rect part{region.area.x + us[column], region.area.y + vs[row], us[column + 1] - us[column],
                      vs[row + 1] - vs[row]};
            Rect to{xs[column], ys[row + 1], xs[column + 1] - xs[column], ys[row] - ys[row + 1]};
            float placeWidth = to.w * pixelsX, placeHeight = to.h * pixelsY; // in the region's pixels
            if (column == MIDDLE)
                fitWidth(part, placeWidth);
            if (row == MIDDLE)
                fitHeight(part, placeHeight);
            if (to.w > 0 && to.h > 0)
                picture({region.texture, part}, to);
        }
    }
}

void Painter::fill(const Rect& target, Color color)
{
    beginDrawCall(nullptr);
    int first = nextVertex();
    vertices_.push_back(vertex({target.x, target.y}, 0, 0, color));
    vertices_.push_back(vertex({target.x + target.w, target.y}, 0, 0, color));
    vertices_.push_back(vertex({target.x + target.w, target.y + target.h}, 0, 0, color));
    vertices_.push_back(vertex({target.x, target.y + target.h}, 0, 0, color));
    for (int corner : {0, 1, 2, 0, 2, 3})
        indices_.push_back(first + corner);
}

void Painter::triangles(Texture* texture, std::span<const Vertex> corners)
{
    beginDrawCall(texture);
    for (auto& corner : corners) {
        indices_.push_back(nextVertex());
        vertices_.push_back(vertex(corner.at, corner.texture.x, corner.texture.y, corner.color));
    }
}

// --- clipping

void Painter::pushClip(const Rect& own)
{
    Vec2 a = state.at({own.x, own.y}), b = state.at({own.x + own.w, own.y + own.h});
    int x0 = static_cast<int>(std::floor(std::min(a.x, b.x))), x1 = static_cast<int>(std::ceil(std::max(a.x, b.x)));
    int y0 = static_cast<int>(std::floor(std::min(a.y, b.y))), y1 = static_cast<int>(std::ceil(std::max(a.y, b.y)));
    if (!clips_.empty()) {
        const SDL_Rect& outer = clips_.back();
        x0 = std::max(x0, outer.x);
        y0 = std::max(y0, outer.y);
        x1 = std::min(x1, outer.x + outer.w);
        y1 = std::min(y1, outer.y + outer.h);
    }
    clips_.push_back({x0, y0, std::max(x1 - x0, 0), std::max(y1 - y0, 0)});
}

void Painter::popClip()
{
    clips_.pop_back();
}

}
