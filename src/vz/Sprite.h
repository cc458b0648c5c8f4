#pragma once
#include "vz/Node.h"
#include "vz/Textures.h"
#include <string>

namespace vz {

/// A picture. It can be changed, or set later.
class Sprite : public Node
{
public:
    explicit Sprite(std::string_view path = {});

    void show(std::string_view path);
    const std::string& path() const { return path_; }
    /// The picture's own size, whatever the node has been stretched to.
    Size pictureSize() const { return picture_ ? picture_->size : Size{}; }
    /// Shows only the left part of the picture, or the lower part with `upright`: for progress bars.
    void showPart(float part, bool upright = false);

    Blend blend = Blend::Normal;

    void draw(Painter& painter) override;

protected:
    std::string path_;
    const Picture* picture_ = nullptr;
    float part_ = 1;
    bool upright_ = false;
};

/// A picture whose borders keep their width when it is stretched: frames, buttons, fields.
class NinePatch : public Sprite
{
public:
    NinePatch(std::string_view path, Size size);
    /// With other borders than those that belong to the picture.
    NinePatch(std::string_view path, Size size, Insets insets);

    void draw(Painter& painter) override;

private:
    Insets insets_;
};

class ColorRect : public Node
{
public:
    ColorRect(Size size, Color color);
    Color color;
    void draw(Painter& painter) override { painter.fill({0, 0, size.w, size.h}, color); }
};

}
