#include "app/views/spirit/widgets.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/models/RoleBase.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/Item.h"
#include "table/spirit.pb.h"

namespace spirit {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color CAPTION{0xb9c8ff}, GAIN{0x8be07a}, UNMET{0xb9bfe0};

std::optional<msg::ClientPrizeEntry> firstLacking(std::string_view price)
{
    for (auto& each : prizesOf(Setting(price)))
        if (app.role().getItemNum(each.refer()) < each.amount())
            return each;
    return {};
}

}

vz::Sprite* figure(vz::Node& on, vz::Place place, int64_t kind)
{
    constexpr Size SIDE{205, 196};
    place.anchor = {.5f, .1f}; // the picture is empty below the body
    auto spark = on.add<vz::Sprite>(place, fmt::format("ui/spirit_spark_{}", std::clamp<int64_t>(kind, 1, 7)));
    spark->size = SIDE;
    return spark;
}

std::string fullName(const table::ElementSprite& spirit)
{
    return fmt::format("{} +{}", text(spirit.name()), spirit.grade());
}

vz::TextStyle nameStyle(int64_t quality, float size)
{
    return style::TITLE.sized(size).colored(colors::QUALITY_SPRITE_COLOR[quality]);
}

vz::Ptr<vz::Node> spiritCard(const table::ElementSprite& spirit, Size size, const std::string& caption, bool isMet)
{
    int64_t quality = std::clamp<int64_t>(spirit.quality(), 3, 5);
    float ratio = size.w / 84;
    auto card = vz::make<vz::Node>(size);
    auto inside = card->add<vz::Node>({.at = card->center(), .anchor = {.5f, .5f}}, Size{size.w - 10, size.h - 10});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = size;
    if (!isMet)
        inside->add<vz::ColorRect>({.anchor = {0, 0}}, inside->size, vz::Color(0x1d1a4a, 158));
    float zoom = (.46f + .035f * static_cast<float>(quality - 3)) * ratio;
    auto body = figure(*inside, {.at = {inside->size.w / 2, size.h * .36f}, .scale = zoom}, spirit.kind());
    body->opacity = isMet ? 1 : .28f;
    card->add<vz::NinePatch>({.at = card->center(), .z = 1}, fmt::format("ui/card_hero_{}", quality), size);
    kit::label(
        *card, {.at = {size.w / 2, 26 + 8 * ratio}, .z = 2}, text(spirit.name()),
        style::LABEL.sized(size.w < 100 ? 17 : 21).colored(isMet ? colors::QUALITY_SPRITE_COLOR[quality] : UNMET))
        ->shrinkTo(size.w - 12);
    kit::label(*card, {.at = {size.w / 2, 10 + 3 * ratio}, .z = 2}, caption,
               style::LABEL.sized(size.w < 100 ? 15 : 17).colored(isMet ? style::CREAM : UNMET));
    return card;
}

void jewelHolder(vz::Node& on, Vec2 at, float width, int64_t jewel)
{
    on.add<vz::Sprite>({.at = at}, "ui/glow_soft_gold")->size = {width * 1.9f, width * 1.9f};
    on.add<vz::Sprite>({.at = at}, "ui/spirit_slot_full")->size = {width, width};
    on.add<vz::Sprite>({.at = at}, displayInfo(jewel, TYPE_ELEMENT_JEWEL).picture)->size = {width * .74f, width * .74f};
}

void valueRow(vz::Node& on, Vec2 at, float width, const std::string& name, const std::string& now,
              const std::string& next, float height)
{
    auto row = kit::field(on, {.at = at, .anchor = {0, 1}}, {width, height});
    float middle = height / 2;
    kit::label(*row, {.at = {16, middle}, .anchor = {0, .5f}}, name, style::LABEL.colored(CAPTION));
    if (next.empty())
        return void(kit::label(*row, {.at = {width - 16, middle}, .anchor = {1, .5f}}, now,
                               style::LABEL.sized(19).colored(GAIN)));
    kit::label(*row, {.at = {width * .56f, middle}, .anchor = {1, .5f}}, now, style::LABEL.sized(19));
    row->add<vz::Sprite>({.at = {width * .65f, middle}, .scale = .38f}, "ui/arrow");
    kit::label(*row, {.at = {width - 16, middle}, .anchor = {1, .5f}}, next, style::LABEL.sized(20).colored(GAIN));
}

float attributeRows(vz::Node& on, Vec2 at, float width, const AttributeBonuses& now, const AttributeBonuses* next,
                    float pitch)
{
    for (auto [kind, value] : now) {
        auto after = next ? next->find(kind) : AttributeBonuses::const_iterator();
        valueRow(on, at, width, SpiritModel::nameOf(kind), (next ? "" : "+") + SpiritModel::valueText(kind, value),
                 next && after != next->end() ? SpiritModel::valueText(kind, after->second) : "", pitch - 6);
        at.y -= pitch;
    }
    return at.y;
}

void showPrice(vz::Node& on, Vec2 at, std::string_view price, float width, float gap)
{
    auto prices = prizesOf(Setting(price));
    at.x -= (width + gap) * static_cast<float>(prices.size() - 1) / 2;
    for (auto& each : prices) {
        int64_t item = each.refer(), needed = each.amount();
        auto icon = on.add<Item>({.at = at}, Item::Data{.entry = item, .num = 0}, width);
        icon->showNeed(needed);
        icon->onClick = [item, needed](Item&) { vz::make<GainResourcePanel>(item, needed)->open(); };
        at.x += width + gap;
    }
}

bool canPay(std::string_view price)
{
    return !firstLacking(price);
}

void pay(std::string_view price, const std::function<void()>& act)
{
    if (auto lacking = firstLacking(price))
        vz::make<GainResourcePanel>(lacking->refer(), lacking->amount())->open();
    else
        act();
}

vz::Button* payButton(vz::Node& on, Vec2 at, const std::string& title, std::string_view price,
                      std::function<void()> act, float width)
{
    auto button = kit::button(
        on, {.at = at}, title, kit::ButtonKind::Yellow,
        [price = std::string(price), act = std::move(act)] { pay(price, act); }, width);
    button->gray = !canPay(price);
    return button;
}

}
