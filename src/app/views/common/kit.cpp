#include "app/views/common/kit.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleBase.h"
#include "vz/TabGroup.h"

namespace style {

Color quality(int quality)
{
    return colors::QUALITY_COLOR[quality];
}

Color qualityInk(int quality)
{
    constexpr colors::ColorScale<6> INKS{Color(0x5f6a80), Color(0x267427), Color(0x1f68c8),
                                         Color(0x8a3fd0), Color(0xb4580a), Color(0xc82a34)};
    return INKS[quality];
}

}

namespace kit {

using vz::Color;
using vz::NinePatch;
using vz::Sprite;

vz::Button* button(Node& on, const Place& place, const std::string& title, ButtonKind kind, std::function<void()> click,
                   float width)
{
    // In the order of `ButtonKind`.
    constexpr const char* PICTURES[] = {"ui/btn_yellow", "ui/btn_blue", "ui/btn_small_yellow", "ui/btn_small"};
    constexpr float USUAL = 196, USUAL_SMALL = 124; // widths
    bool small = kind == ButtonKind::Small || kind == ButtonKind::SmallYellow;
    bool yellow = kind == ButtonKind::Yellow || kind == ButtonKind::SmallYellow;
    float letters = small ? 19 : 25;
    if (kind == ButtonKind::Yellow && width > USUAL) // a screen's main button
        letters = 29;
    if (width <= 0) // none is given
        width = small ? USUAL_SMALL : USUAL;
    auto made = on.add<vz::Button>(
        place, vz::Button::Options{.picture = PICTURES[static_cast<int>(kind)],
                                   .size = {width, small ? 50.f : 68.f},
                                   .title = title,
                                   .style = (yellow ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(letters)});
    made->onClick = std::move(click);
    made->isFree = title == text(WORD_COLLECT);
    constexpr float ORNAMENTS = 46; // width of the ornaments at both ends
    if (made->label())
        made->label()->shrinkTo(made->size.w - ORNAMENTS, 12);
    return made;
}

NinePatch* panel(Node& on, const Place& place, Size size)
{
    return on.add<NinePatch>(place, "ui/panel", size);
}
NinePatch* card(Node& on, const Place& place, Size size)
{
    return on.add<NinePatch>(place, "ui/card", size);
}

NinePatch* field(Node& on, const Place& place, Size size, float opacity)
{
    auto made = on.add<NinePatch>(place, "ui/inset", size);
    made->opacity = opacity;
    return made;
}

Sprite* title(Node& on, const Place& place, const std::string& text)
{
    // The words are drawn in their final size, and don't scale with the ribbon, which would blur them.
    auto words = vz::make<vz::Label>(text, style::TITLE.sized(style::TITLE.size * place.scale));
    auto ribbon = on.add<NinePatch>(place, "ui/title", Size{std::max(250.f, 190 + words->size.w / place.scale), 62});
    ribbon->add({.at = ribbon->center() + Vec2{0, 2}, .scale = 1 / place.scale}, words);
    return ribbon;
}

NinePatch* row(Node& on, const Place& place, Size size, Row kind)
{
    constexpr const char* PICTURES[] = {"ui/row_list_plain", "ui/row_list_mine", "ui/row_list_done",
                                        "ui/row_list_blue"};
    return on.add<NinePatch>(place, PICTURES[static_cast<int>(kind)], size);
}

vz::Button* iconButton(Node& on, const Place& place, std::string_view picture, float side, std::function<void()> click)
{
    constexpr float BESIDE = 10;
    float area = side + 2 * BESIDE;
    auto made = on.add<vz::Button>(place, vz::Button::Options{.size = {area, area}});
    made->face()->add<Sprite>({.at = made->center()}, picture)->size = {side, side};
    made->onClick = std::move(click);
    return made;
}

vz::Button* plus(Node& on, const Place& place, float side, std::function<void()> click)
{
    return iconButton(on, place, "ui/plus", side, std::move(click));
}

Sprite* dot(Node& on)
{
    auto made = on.add<Sprite>({.at = {on.size.w - 6, on.size.h - 6}, .z = 50}, "ui/dot");
    made->size = {24, 24};
    return made;
}

Node* stars(Node& on, const Place& place, int n, int of, float size)
{
    constexpr int MAXIMUM = 20;
    int count = std::clamp(std::max(n, of), 0, MAXIMUM);
    float step = size * .92f;
    auto line = on.add<Node>(place, Size{step * static_cast<float>(count), size});
    if (place.anchor.x < 0) // none is given
        line->anchor = {.5f, .5f};
    for (int i = 0; i < count; i++) {
        auto star = line->add<Sprite>({.at = {step * (static_cast<float>(i) + .5f), size / 2}},
                                      i < n ? "ui/star_small_on" : "ui/star_small_off");
        star->size = {size, size};
    }
    return line;
}

vz::ProgressBar* bar(Node& on, const Place& place, Bar kind, Size size)
{
    constexpr const char* FILLINGS[] = {"ui/bar_hp", "ui/bar_sp", "ui/bar_exp", "ui/bar_foe"};
    return on.add<vz::ProgressBar>(place, "ui/bar_bg", FILLINGS[static_cast<int>(kind)], size);
}

void framedIcon(Node& on, const std::string& picture, int64_t quality, float part)
{
    quality = std::clamp<int64_t>(quality, 1, 6);
    auto addPicture = [&](const std::string& what, float share, int z) {
        on.add<Sprite>({.at = on.center(), .z = z}, what)->size = on.size * share;
    };
    addPicture(fmt::format("ui/slot_{}", quality), 1, 0);
    addPicture(picture, part, 1);
    addPicture(fmt::format("ui/frame_{}", quality), 1, 2);
}

void countTo(vz::Label& label, int64_t from, int64_t to, float seconds, const std::string& before,
             const std::string& after)
{
    auto way = static_cast<double>(to - from);
    label.run(vz::tween(seconds, [=, &label](Node&, float part) {
        label.setText(before + std::to_string(from + std::llround(way * static_cast<double>(part))) + after);
    }));
}

vz::Button* check(Node& on, const Place& place, const std::string& title, bool isOn, std::function<void(bool)> change,
                  const vz::TextStyle& style)
{
    constexpr float BOX = 34, GAP = 8;
    auto box = on.add<vz::Button>(
        place, vz::Button::Options{.picture = "ui/row_check_box", .size = {BOX, BOX}, .coolDown = 0});
    box->anchor = {0, .5f};
    auto words = label(*box, {.at = {BOX + GAP, BOX / 2}, .anchor = {0, .5f}}, title, style);
    tickByText(*words, *box);
    auto tick = box->face()->add<vz::Sprite>({.at = box->size.center()}, "ui/row_check_done");
    tick->size = {BOX, BOX};
    tick->visible = isOn;
    box->onClick = [tick, change = std::move(change)] {
        tick->visible = !tick->visible;
        change(tick->visible);
    };
    return box;
}

void tickByText(Node& words, vz::Button& box)
{
    words.touchable = true;
    words.onTouch = [&box](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended && touch.isTap())
            box.click();
        return true;
    };
}

/// Returns the number; the line is its parent.
static vz::Label* addPrice(Node& on, const Place& place, std::string_view icon, const std::string& amount,
                           const vz::TextStyle& style)
{
    float side = style.size * 1.55f;
    auto number = vz::make<vz::Label>(amount, style);
    auto line = on.add<Node>(place, Size{side + 4 + number->size.w, side});
    if (place.anchor.x < 0) // none is given
        line->anchor = {.5f, .5f};
    line->add<Sprite>({.at = {side / 2, side / 2}}, icon)->size = {side, side};
    return line->add({.at = {side + 4, side / 2}, .anchor = {0, .5f}}, number);
}

static vz::TextStyle priceStyle(vz::TextStyle style, bool enough)
{
    if (!enough) {
        style.color = style::NOT_ENOUGH;
        style.outlineColor = style::CREAM; // on a button of any colour
    }
    return style;
}

Node* price(Node& on, const Place& place, std::string_view icon, const std::string& amount, const vz::TextStyle& style,
            bool enough)
{
    return addPrice(on, place, icon, amount, priceStyle(style, enough))->parent();
}

Node* price(Node& on, const Place& place, std::string_view icon, const std::string& amount, const vz::TextStyle& style,
            const Cost& cost)
{
    auto isEnough = [cost] { return app.role().getItemNum(cost.item) >= cost.amount; };
    bool wasEnough = isEnough();
    auto number = addPrice(on, place, icon, amount, priceStyle(style, wasEnough));
    number->listen(app.events, ITEM_INFO_CHANGED, [number, style, isEnough, wasEnough]() mutable {
        bool now = isEnough();
        if (now == wasEnough)
            return;
        wasEnough = now;
        number->setStyle(priceStyle(style, now));
    });
    return number->parent();
}

Node* glow(Node& on, Size size)
{
    auto light = on.add<NinePatch>({.at = on.center(), .z = -1}, "ui/glow", Size{size.w + 22, size.h + 22});
    return light;
}

vz::Label* label(Node& on, const Place& place, const std::string& text, const vz::TextStyle& style)
{
    return on.add<vz::Label>(place, text, style);
}

static vz::Ptr<vz::Button> tab(std::string_view picture, const std::string& title, Size size)
{
    auto made = vz::make<vz::Button>(vz::Button::Options{.picture = std::string(picture),
                                                         .size = size,
                                                         .title = title,
                                                         .style = style::TAB_OFF,
                                                         .sound = UI_EFFECT_MUSIC::UI_TAB_A});
    made->label()->shrinkTo(size.w - 30, 12);
    return made;
}

vz::Ptr<vz::Button> sideTab(const std::string& title, float width, std::string_view icon)
{
    auto made = tab("ui/tab_side_off", title, {width, 60});
    if (icon.empty())
        return made;
    constexpr float ICON = 44;
    made->face()->add<Sprite>({.at = {14 + ICON / 2, made->size.h / 2}}, icon)->size = {ICON, ICON};
    made->label()->position.x += ICON / 2 + 2;
    made->label()->shrinkTo(width - ICON - 36, 12);
    return made;
}

vz::Ptr<vz::Button> topTab(const std::string& title, float width)
{
    return tab("ui/tab_off", title, {width, 46});
}

void styleTab(vz::Button& tab, bool chosen)
{
    std::string picture = tab.face()->path();
    picture = picture.substr(0, picture.rfind('_') + 1);
    tab.setPicture(picture + (chosen ? "on" : "off"));
    // In a column to the left or right of a window, tabs that aren't chosen are shorter, and stand back towards it.
    bool isLeft = picture == "ui/tab_side_", isRight = picture == "ui/tab_right_";
    if (isLeft || isRight) {
        constexpr float BACK = 9;
        float back = chosen ? 0 : BACK, towardsWindow = isLeft ? back / 2 : -back / 2;
        tab.face()->size.w = tab.size.w - back;
        tab.face()->position = tab.center() + vz::Vec2{towardsWindow, 0};
    }
    tab.label()->setStyle((chosen ? style::TAB_ON : style::TAB_OFF).sized(tab.label()->style().size));
}

Node* edge(Node& on, float x, float y, float height)
{
    auto made = on.add<Node>({.at = {x, y}, .anchor = {0, 0}}, Size{11, height});
    auto stripe = [&](float at, float width, uint32_t color) {
        made->add<vz::ColorRect>({.at = {at, 0}, .anchor = {0, 0}}, Size{width, height}, Color(color));
    };
    stripe(0, 11, 0x2a1330);
    stripe(1.5f, 3, 0xfff0b0);
    stripe(4, 3, 0xe8a733);
    stripe(7, 2, 0xb9741f);
    return made;
}

Node* tag(Node& on, const Place& place, const std::string& text, std::string_view color)
{
    constexpr float SMALLEST = 14; // on a phone, smaller ones can't be read
    // As in `title`, the words are drawn in their final size.
    auto words = vz::make<vz::Label>(text, style::LABEL.sized(std::max(15 * place.scale, SMALLEST)));
    auto made = on.add<NinePatch>(place, fmt::format("ui/ribbon_tag_{}", color),
                                  Size{std::max(46.f, words->size.w / place.scale + 26), 32});
    made->add({.at = made->center() + Vec2{-2, 1}, .scale = 1 / place.scale}, words);
    return made;
}

vz::ScrollView* column(Node& on, const Place& place, Size size, const std::vector<std::string>& titles,
                       std::function<void(int)> change)
{
    constexpr float HEIGHT = 60, GAP = 6;
    auto view = on.add<vz::ScrollView>(place, size);
    auto& content = *view->content();
    view->setContentSize({size.w, std::max(size.h, (HEIGHT + GAP) * static_cast<float>(titles.size()))});
    auto tabs = content.add<vz::TabGroup<std::string>>(
        {.at = {0, content.size.h}}, vz::TabGroup<std::string>::Options{.column = true, .gap = GAP},
        [size](const std::string& title, int) { return sideTab(title, size.w); });
    tabs->onLook = styleTab;
    tabs->onChange = [tabs, change](auto&) { change(tabs->chosen()); };
    tabs->fill(titles);
    return view;
}

}
