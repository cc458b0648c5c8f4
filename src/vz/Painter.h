#pragma once
#include "vz/geometry.h"
#include <SDL.h>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace vz {

/// A texture in the graphics card's memory: one picture, or a page of several.
class Texture
{
public:
    using Pixels = std::vector<uint8_t>; // 32 bits each, red first
    Texture(SDL_Renderer* renderer, int w, int h, const Pixels& pixels);
    /// An empty texture, to be filled with `pixelsToWrite`.
    Texture(SDL_Renderer* renderer, int w, int h);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    /// Where to write the new pixels of an area, in rows as long as the texture's. `uploadChanges` sends them to the
    /// card.
    uint8_t* pixelsToWrite(const SDL_Rect& area);
    static void uploadChanges();
    SDL_Texture* get() const { return texture_; }
    int w() const { return w_; }
    int h() const { return h_; }
    size_t bytes() const { return static_cast<size_t>(w_) * static_cast<size_t>(h_) * 4; }
    /// The memory that all textures take on the card.
    static size_t allBytes() { return allBytes_; }

private:
    int w_;
    int h_;
    SDL_Texture* texture_ = nullptr;
    Pixels written_;                             // only for textures that are filled with `pixelsToWrite`
    SDL_Rect unsentArea_{};                      // what was written since `uploadChanges`
    static inline std::vector<Texture*> unsent_; // those with such an area
    static inline size_t allBytes_ = 0;
};

/// A part of a texture, in its pixels.
struct Region
{
    Texture* texture = nullptr;
    Rect area;
};

enum class Blend { Normal, Add, Multiply };

/// Draws for the nodes. It batches triangles, so that the graphics card gets few draw calls.
class Painter
{
public:
    struct State
    {
        Affine at;
        Color color;
        bool gray = false;
        Blend blend = Blend::Normal;
    };
    /// Set by each node for its children.
    State state;

    Painter(SDL_Renderer* renderer, float pixelsPerPoint, int height);
    ~Painter();
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    /// Draws the region stretched over a rectangle in the node's points. The colours tint its upper and lower edge.
    void picture(const Region& region, const Rect& target, Color top = WHITE, Color bottom = WHITE, float slant = 0);
    /// The same with borders that keep their width. `size` is the region's own size in points.
    void ninePatch(const Region& region, Size size, const Insets& insets, const Rect& target);
    void fill(const Rect& target, Color color);
    /// Draws triangles. Their points are the node's; texture coordinates go from 0 to 1 over the texture.
    struct Vertex
    {
        Vec2 at;
        Vec2 texture;
        Color color;
    };
    void triangles(Texture* texture, std::span<const Vertex> corners);

    /// Drops everything that was drawn since the last frame.
    void discard();

    void pushClip(const Rect& own);
    void popClip();

private:
    struct DrawCall
    {
        SDL_Texture* texture;
        Blend blend;
        std::optional<SDL_Rect> clip;
        size_t vertex, index; // the first ones
    };
    /// Begins a new draw call, unless the last one has the same texture, blend mode and clip.
    void beginDrawCall(Texture* texture);
    void send(const DrawCall& call, size_t vertexEnd, size_t indexEnd);
    int nextVertex() const { return static_cast<int>(vertices_.size() - drawCalls_.back().vertex); }
    SDL_Vertex vertex(Vec2 own, float u, float v, Color color) const;

    SDL_Renderer* renderer_;
    // Static, so that their memory is reused from frame to frame.
    static inline std::vector<DrawCall> drawCalls_;
    static inline std::vector<SDL_Vertex> vertices_;
    static inline std::vector<int> indices_;
    std::vector<SDL_Rect> clips_;
};

}
