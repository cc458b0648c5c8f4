#include "vz/Painter.h"
#include <SDL_opengl.h>

namespace vz {

// --- textures

static void addSmallerCopies(SDL_Texture* texture)
{
    using Parameter = void(APIENTRY*)(GLenum target, GLenum name, GLint value);
    using Generate = void(APIENTRY*)(GLenum target);
    auto parameter = reinterpret_cast<Parameter>(SDL_GL_GetProcAddress("glTexParameteri"));
    auto generate = reinterpret_cast<Generate>(SDL_GL_GetProcAddress("glGenerateMipmap"));
    constexpr GLint QUARTER = 2; // below it neighbours on the page would run together
    if (!texture || !parameter || !generate || SDL_GL_BindTexture(texture, nullptr, nullptr) != 0)
        return;
    parameter(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, QUARTER);
    generate(GL_TEXTURE_2D);
    parameter(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    // Half the size still takes in every pixel without a copy, and is sharper.
    parameter(GL_TEXTURE_2D, GL_TEXTURE_LOD_BIAS, -1);
    SDL_GL_UnbindTexture(texture);
}

Texture::Texture(SDL_Renderer* renderer, int w, int h, const Pixels& pixels, std::function<Pixels()> again)
    : renderer_(renderer), w_(w), h_(h), again_(std::move(again))
{
    color_ = make(pixels);
}

Texture::Texture(SDL_Renderer* renderer, int w, int h)
    : renderer_(renderer), w_(w), h_(h), written_(static_cast<size_t>(w) * static_cast<size_t>(h) * 4)
{
    color_ = make(written_);
}

Texture::~Texture()
{
    std::erase(changed_, this);
    if (color_)
        SDL_DestroyTexture(color_);
}

SDL_Texture* Texture::make(const Pixels& pixels)
{
    auto texture = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, w_, h_);
    SDL_UpdateTexture(texture, nullptr, pixels.data(), w_ * 4);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

uint8_t* Texture::change(const SDL_Rect& area)
{
    if (SDL_RectEmpty(&change_))
        changed_.push_back(this);
    SDL_UnionRect(&area, &change_, &change_);
    return &written_[static_cast<size_t>(area.y * w_ + area.x) * 4];
}

void Texture::sendChanges()
{
    for (auto texture : std::exchange(changed_, {})) {
        auto area = std::exchange(texture->change_, {});
        auto first = &texture->written_[static_cast<size_t>(area.y * texture->w_ + area.x) * 4];
        SDL_UpdateTexture(texture->color_, &area, first, texture->w_ * 4);
    }
}

/// A part of it, copied back from the card: reading its whole page again would hold up the picture.
static Texture::Pixels copied(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Rect& area)
{
    auto room = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, area.w, area.h);
    if (!room)
        return {};
    Texture::Pixels pixels(static_cast<size_t>(area.w) * static_cast<size_t>(area.h) * 4);
    auto before = SDL_GetRenderTarget(renderer);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_NONE); // every order sets its own
    bool isDone = SDL_SetRenderTarget(renderer, room) == 0 && SDL_RenderCopy(renderer, texture, &area, nullptr) == 0 &&
                  SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_RGBA32, pixels.data(), area.w * 4) == 0;
    SDL_SetRenderTarget(renderer, before);
    SDL_DestroyTexture(room);
    return isDone ? pixels : Texture::Pixels();
}

/// A twin is copied pixel by pixel, so those of a new screen come over its first frames; until then nothing is drawn.
static int grayPixelsLeft = 0;
static bool isGrayLater = false;

Texture* Texture::gray(const Rect& area)
{
    if (!again_)
        return nullptr;
    constexpr int SMALL = 1 << 19; // pixels: a figure's page. Its many parts turn grey together, at once
    std::array place{static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.w),
                     static_cast<int>(area.h)};
    if (w_ * h_ <= SMALL)
        place = {0, 0, w_, h_};
    auto& twin = grays_[place];
    if (twin)
        return twin.get();
    auto [x, y, w, h] = place;
    isGrayLater = grayPixelsLeft <= 0;
    if (isGrayLater)
        return nullptr;
    grayPixelsLeft -= w * h;
    auto own = copied(renderer_, color_, {x, y, w, h});
    if (own.empty()) {
        auto page = again_();
        own.resize(static_cast<size_t>(w) * static_cast<size_t>(h) * 4);
        for (int row = 0; row < h && page.size() == static_cast<size_t>(w_) * static_cast<size_t>(h_) * 4; row++)
            std::copy_n(&page[(static_cast<size_t>(y + row) * static_cast<size_t>(w_) + static_cast<size_t>(x)) * 4],
                        static_cast<size_t>(w) * 4, &own[static_cast<size_t>(row) * static_cast<size_t>(w) * 4]);
    }
    for (size_t i = 0; i < own.size(); i += 4) {
        int light = (own[i] * 77 + own[i + 1] * 150 + own[i + 2] * 29) >> 8;
        own[i] = own[i + 1] = own[i + 2] = static_cast<uint8_t>(light * 4 / 5 + 20);
    }
    twin = std::make_unique<Texture>(renderer_, w, h, own);
    return twin.get();
}

size_t Texture::bytes() const
{
    size_t all = static_cast<size_t>(w_) * static_cast<size_t>(h_) * 4;
    if (shrinksWell_)
        all += all / 4 + all / 16;
    for (auto& [place, twin] : grays_)
        all += twin ? twin->bytes() : 0;
    return all;
}

/// Of a whole page they take some milliseconds, so a new screen's pages get theirs over its first frames.
static int copiesLeft = 0;

void Texture::shrinkWell()
{
    if (shrinksWell_ || !written_.empty()) // what is written into is drawn at its own size
        return;
    if (copiesLeft <= 0)
        return;
    copiesLeft--;
    shrinksWell_ = true;
    addSmallerCopies(color_);
}

// --- drawing

Painter::Painter(SDL_Renderer* renderer, float pixelsPerPoint, int height) : renderer_(renderer)
{
    Texture::sendChanges();
    constexpr int COPIES_A_FRAME = 2, GRAY_PIXELS_A_FRAME = 400'000;
    copiesLeft = COPIES_A_FRAME;
    grayPixelsLeft = GRAY_PIXELS_A_FRAME;
    state.at = {pixelsPerPoint, 0, 0, -pixelsPerPoint, 0, static_cast<float>(height)};
}

Painter::~Painter()
{
    Texture::sendChanges();
    orders_.push_back({nullptr, Blend::Normal, {}, vertices_.size(), indices_.size()}); // where the last one ends
    for (size_t i = 0; i + 1 < orders_.size(); i++)
        send(orders_[i], orders_[i + 1].vertex, orders_[i + 1].index);
    SDL_RenderSetClipRect(renderer_, nullptr);
}

void Painter::send(const Order& order, size_t vertexEnd, size_t indexEnd)
{
    if (vertexEnd == order.vertex)
        return;
    auto mode = order.blend == Blend::Add        ? SDL_BLENDMODE_ADD
                : order.blend == Blend::Multiply ? SDL_BLENDMODE_MUL
                                                 : SDL_BLENDMODE_BLEND;
    if (order.texture)
        SDL_SetTextureBlendMode(order.texture, mode);
    else
        SDL_SetRenderDrawBlendMode(renderer_, mode);
    SDL_RenderSetClipRect(renderer_, order.clip ? &*order.clip : nullptr);
    SDL_RenderGeometry(renderer_, order.texture, &vertices_[order.vertex], static_cast<int>(vertexEnd - order.vertex),
                       &indices_[order.index], static_cast<int>(indexEnd - order.index));
}

void Painter::use(Texture* texture)
{
    constexpr int MOST = 60000;
    SDL_Texture* wanted = texture ? texture->get() : nullptr;
    std::optional<SDL_Rect> clip;
    if (!clips_.empty())
        clip = clips_.back();
    if (!orders_.empty()) {
        auto& last = orders_.back();
        bool isClippedAlike = clip ? last.clip && SDL_RectEquals(&*clip, &*last.clip) : !last.clip;
        if (wanted == last.texture && state.blend == last.blend && isClippedAlike && nextVertex() < MOST)
            return;
        if (!Texture::areChanged()) { // else it would be drawn without its new letters
            send(last, vertices_.size(), indices_.size());
            orders_.clear();
            vertices_.clear();
            indices_.clear();
        }
    }
    orders_.push_back({wanted, state.blend, clip, vertices_.size(), indices_.size()});
}

static Color gray(Color color)
{
    auto light = static_cast<uint8_t>((color.r * 77 + color.g * 150 + color.b * 29) >> 8);
    return {light, light, light, color.a};
}

SDL_Vertex Painter::vertex(Vec2 own, float u, float v, Color color) const
{
    Vec2 at = state.at(own);
    Color c = (state.gray ? gray(color) : color) * state.color;
    return {{at.x, at.y}, {c.r, c.g, c.b, c.a}, {u, v}};
}

Region Painter::tinted(const Region& region) const
{
    isGrayLater = false;
    auto twin = state.gray && region.texture ? region.texture->gray(region.area) : nullptr;
    if (!twin)
        return isGrayLater ? Region{} : region;
    bool isWholePage = twin->w() == region.texture->w() && twin->h() == region.texture->h();
    return {twin, isWholePage ? region.area : Rect{0, 0, region.area.w, region.area.h}};
}

void Painter::picture(const Region& colored, const Rect& target, Color top, Color bottom, float slant)
{
    auto region = tinted(colored);
    if (!region.texture)
        return;
    constexpr float SMALL = .6f; // of its own pixels
    if (target.w * std::hypot(state.at.a, state.at.b) < region.area.w * SMALL)
        region.texture->shrinkWell();
    use(region.texture);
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

void Painter::ninePatch(const Region& colored, Size size, const Insets& insets, const Rect& target)
{
    auto region = tinted(colored); // as a whole, before it is taken apart
    // Borders shrink together when the target is smaller than both.
    float kx = std::min(1.f, target.w / std::max(insets.left + insets.right, 1e-3f));
    float ky = std::min(1.f, target.h / std::max(insets.top + insets.bottom, 1e-3f));
    float xs[] = {target.x, target.x + insets.left * kx, target.x + target.w - insets.right * kx, target.x + target.w};
    float ys[] = {target.y + target.h, target.y + target.h - insets.top * ky, target.y + insets.bottom * ky, target.y};
    float px = region.area.w / size.w, py = region.area.h / size.h;
    float us[] = {0, insets.left * px, region.area.w - insets.right * px, region.area.w};
    float vs[] = {0, insets.top * py, region.area.h - insets.bottom * py, region.area.h};
    // Only as much of the middle as there is room for: squeezed, it would be paler than the ends. Upright it may hold a
    // gradient, and is squeezed a little.
    constexpr float SQUEEZED = 2;
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            Rect part{region.area.x + us[column], region.area.y + vs[row], us[column + 1] - us[column],
                      vs[row + 1] - vs[row]};
            Rect to{xs[column], ys[row + 1], xs[column + 1] - xs[column], ys[row] - ys[row + 1]};
            if (column == 1 && part.w > to.w * px) {
                part.x += (part.w - to.w * px) / 2;
                part.w = to.w * px;
            }
            if (row == 1 && part.h > to.h * py * SQUEEZED) {
                part.y += (part.h - to.h * py) / 2;
                part.h = to.h * py;
            }
            if (to.w > 0 && to.h > 0)
                picture({region.texture, part}, to);
        }
    }
}

void Painter::fill(const Rect& target, Color color)
{
    use(nullptr);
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
    use(texture);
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
