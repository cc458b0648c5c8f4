#include "vz/Sprite.h"

namespace vz {

Sprite::Sprite(std::string_view path)
{
    anchor = {.5f, .5f};
    if (!path.empty())
        show(path);
}

void Sprite::show(std::string_view path)
{
    if (path == path_)
        return;
    path_ = path;
    picture_ = path.empty() ? nullptr : &Pictures::get().find(path);
    if (picture_)
        Textures::get().requestPage(*picture_);
    if (!dynamic_cast<NinePatch*>(this)) // a nine-patch keeps the size that it was given
        size = pictureSize();
}

void Sprite::showPart(float part, bool upright)
{
    part_ = std::clamp(part, 0.f, 1.f);
    upright_ = upright;
}

void Sprite::draw(Painter& painter)
{
    if (!picture_ || part_ <= 0)
        return;
    const Rect& shown = picture_->shown; // without the transparent edges, which aren't stored
    float kx = size.w / picture_->size.w, ky = size.h / picture_->size.h;
    // Pictures that are shown small or grey have copies of their own. This chooses one.
    Region region = Textures::get().region(*picture_, painter.state, std::max(kx, ky));
    Rect target{shown.x * kx, shown.y * ky, shown.w * kx, shown.h * ky};
    if (part_ < 1 && upright_) { // the lower part: pictures count from the top, the screen from the bottom
        region.area.y += region.area.h * (1 - part_);
        region.area.h *= part_;
        target.h *= part_;
    } else if (part_ < 1) {
        region.area.w *= part_;
        target.w *= part_;
    }
    painter.state.blend = blend;
    painter.picture(region, target);
    painter.state.blend = Blend::Normal;
}

NinePatch::NinePatch(std::string_view path, Size size) : Sprite(path), insets_(picture_ ? picture_->insets : Insets{})
{
    this->size = size;
}

NinePatch::NinePatch(std::string_view path, Size size, Insets insets) : Sprite(path), insets_(insets)
{
    this->size = size;
}

void NinePatch::draw(Painter& painter)
{
    if (picture_ && !insets_.any())
        return Sprite::draw(painter); // an ordinary picture, whose transparent edges may have been cut off
    if (picture_)
        painter.ninePatch(Textures::get().region(*picture_, painter.state), picture_->size, insets_,
                          {0, 0, size.w, size.h});
}

ColorRect::ColorRect(Size size, Color color) : Node(size), color(color)
{
    anchor = {.5f, .5f};
}

}
