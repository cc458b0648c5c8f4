#include "app/views/common/Role.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/heroes/HeroModel.h"
#include "table/heroes.pb.h"

namespace {

constexpr int WALK = 1, IDLE = 2; // tags
constexpr vz::Size BODY{100, 150};

}

int64_t imageOfHero(int64_t hero, int64_t ifUnknown)
{
    if (auto row = app.configUtils->getHeroInfoByEntry(hero))
        return row->image_id();
    return ifUnknown ? ifUnknown : hero; // images mostly have the same numbers as their heroes
}

float zoomToFit(float height, int64_t image, float wished)
{
    auto model = app.configUtils->getModelHeight(image);
    return model && model->height_y() > 0 ? std::min(wished, height / static_cast<float>(model->height_y())) : wished;
}

Role::Role(int64_t image, float zoom) : Node(vz::Size{BODY.w * zoom, BODY.h * zoom}), image_(image), zoom_(zoom)
{
    anchor = {.5f, 0};
    touchable = true;
}

Role::Role(const HeroModel& hero, float zoom) : Role(hero.info().image_id(), zoom)
{
    hero_entry = hero.entry();
}

void Role::build()
{
    auto shadow = add<vz::Sprite>({.at = {size.w / 2, 0}, .z = -1, .scale = zoom_ * shadowWidth(image_)}, "ui/shadow");
    shadow->opacity = .8f;
    setFigure(image_);
    plate_ = add<vz::NinePatch>({.at = {size.w / 2, -20}, .z = 1}, "ui/name", vz::Size{104, 26});
    plate_->visible = false;
    name_ = kit::label(*plate_, {.at = plate_->center()}, "", style::LABEL.sized(16));
    dot_ = add<vz::Sprite>({.at = {size.w / 2 + 46, -12}, .z = 2}, "ui/dot");
    dot_->size = {22, 22};
    dot_->visible = false;
    for (Node* part : {static_cast<Node*>(plate_), static_cast<Node*>(dot_)}) { // below the feet, where the figure ends
        part->touchable = true;
        part->onTouch = [this](const vz::Touch& touch) { return touched(touch); };
    }
}

void Role::setFigure(int64_t image)
{
    if (figure_)
        figure_->remove();
    image_ = image;
    figure_ = add<vz::Figure>({.at = {size.w / 2, 0}, .scale = zoom_}, std::to_string(image));
    figure_->play(rest_);
}

void Role::setIdleAction(std::string_view action)
{
    rest_ = action;
    rest();
}

void Role::playAction(std::string_view name, bool loops, std::function<void()> ended)
{
    figure_->play(name, loops, std::move(ended));
}

float Role::moveTo(vz::Vec2 to, float speed, std::function<void()> arrived)
{
    auto way = to - position;
    float seconds = std::hypot(way.x, way.y) / speed;
    if (seconds > 0) {
        faceAt(to.x);
        figure_->play("move");
    }
    run(vz::seq(vz::moveTo(to, seconds), vz::call([this, arrived = std::move(arrived)] {
                    figure_->play(rest_);
                    if (arrived)
                        arrived();
                })),
        WALK);
    return seconds;
}

void Role::stopMove()
{
    stop(WALK);
    figure_->play(rest_);
}

void Role::showText(const std::string& name, vz::Color color)
{
    plate_->visible = !name.empty();
    name_->setText(name);
    name_->setColor(color);
    name_->shrinkTo(112, 11);
}

void Role::showRedPot(bool shows)
{
    dot_->visible = shows;
}

void Role::setDepthScale(float depth)
{
    constexpr float HALF_PLATE = 14, DOT = 48;    // from the plate's middle to its upper edge, and to the dot
    constexpr float BELOW_FEET = 6, DOT_RISE = 4; // small gaps, which shrink with the figure
    float unscaled = 1 / std::max(depth, .1f);    // cancels the figure's scale, which can be 0
    scale = {depth, depth};
    plate_->scale = dot_->scale = {unscaled, unscaled};
    plate_->position.y = -BELOW_FEET - HALF_PLATE * unscaled;
    dot_->position = plate_->position + vz::Vec2{DOT * unscaled, DOT_RISE};
}

bool Role::touched(const vz::Touch& touch)
{
    if (!onClick)
        return Node::touched(touch);
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        onClick();
    return true;
}
