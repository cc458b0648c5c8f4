#include "app/views/relic/RelicPicture.h"
#include "app/rules/displayInfo.h"
#include "vz/Pictures.h"
#include <numbers>

namespace relic {

using vz::Painter;
using vz::Vec2;

/// Artifacts that only serve as material have no large picture.
static std::string pictureOf(int64_t relic)
{
    auto large = fmt::format("image/robEquip/relic_{}", relic);
    return vz::Pictures::get().has(large) ? large : displayInfo(relic, TYPE_ARTIFACT).picture;
}

RelicPicture::RelicPicture(int64_t relic, std::vector<bool> has, float width)
    : Sprite(pictureOf(relic)), has_(std::move(has))
{
    size = {width, width};
}

float RelicPicture::angleOf(size_t piece, size_t count)
{
    constexpr float FULL = 2 * std::numbers::pi_v<float>;
    float step = FULL / static_cast<float>(std::max<size_t>(count, 1));
    // With an even number, a sector's middle would be exactly at the bottom, where the screen shows how long the player
    // is protected. So all are turned by half a sector.
    bool isEven = count % 2 == 0;
    return step * static_cast<float>(piece) - (isEven ? step / 2 : 0);
}

/// The point on the picture's edge that lies in this direction from its middle.
static Vec2 edgePoint(Vec2 middle, const vz::Rect& picture, float angle)
{
    Vec2 way{std::sin(angle), std::cos(angle)};
    // How far one coordinate can move from the middle until it meets the edge; endless if it doesn't move.
    auto reach = [](float from, float least, float most, float by) {
        return std::abs(by) < 1e-4f ? 1e9f : ((by > 0 ? most : least) - from) / by;
    };
    float distance = std::min(reach(middle.x, picture.x, picture.x + picture.w, way.x),
                              reach(middle.y, picture.y, picture.y + picture.h, way.y));
    return middle + way * std::max(distance, 0.f);
}

/// A corner of a triangle, at a point of the picture. The picture covers `target` on the screen and `region` on its
/// texture page.
static Painter::Vertex vertexAt(Vec2 at, const vz::Rect& target, const vz::Region& region, vz::Color color)
{
    // Where the point is within the picture, from 0 to 1. A vertex slightly outside wouldn't be drawn.
    Vec2 part{std::clamp((at.x - target.x) / target.w, 0.f, 1.f), std::clamp((at.y - target.y) / target.h, 0.f, 1.f)};
    return Painter::Vertex{
        at,
        {std::min(1.f, (region.area.x + part.x * region.area.w) / static_cast<float>(region.texture->w())),
         std::min(1.f, (region.area.y + (1 - part.y) * region.area.h) / static_cast<float>(region.texture->h()))},
        color};
}

/// Draws a sector for each piece, as a fan of triangles. Those of missing pieces are dark.
void RelicPicture::draw(Painter& painter)
{
    bool isWhole = std::ranges::find(has_, false) == has_.end();
    if (isWhole)
        return Sprite::draw(painter);
    constexpr vz::Color SHADOW{0x140f28, 242};
    constexpr int STEPS = 12; // triangles per sector
    vz::Size zoom{size.w / picture_->size.w, size.h / picture_->size.h};
    auto region = vz::Textures::get().region(*picture_, painter.state, zoom.w);
    if (!region.texture)
        return;
    auto& shown = picture_->shown; // without the transparent edges, which aren't stored
    vz::Rect target{shown.x * zoom.w, shown.y * zoom.h, shown.w * zoom.w, shown.h * zoom.h};
    std::vector<Painter::Vertex> corners;
    float sector = angleOf(1, has_.size()) - angleOf(0, has_.size());
    for (size_t piece = 0; piece < has_.size(); piece++) {
        auto color = has_[piece] ? vz::WHITE : SHADOW;
        float from = angleOf(piece, has_.size()) - sector / 2;
        auto onEdge = [&](int step) {
            return edgePoint(center(), target, from + sector * static_cast<float>(step) / STEPS);
        };
        for (int i = 0; i < STEPS; i++)
            for (Vec2 at : {center(), onEdge(i), onEdge(i + 1)})
                corners.push_back(vertexAt(at, target, region, color));
    }
    painter.triangles(region.texture, corners);
}

}
