#include "app/views/spirit/spiritCard.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "table/spirit.pb.h"

namespace spirit {

using vz::Size;

namespace {

constexpr vz::Color UNMET{0xb9bfe0};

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
    constexpr float IN_BOOK = 84; // width of the cards in the book, the smallest ones
    constexpr int64_t LOWEST = 3; // quality that a spirit can have
    int64_t quality = spirit.quality();
    float ratio = size.w / IN_BOOK;
    bool isSmall = size.w < 100;
    auto card = vz::make<vz::Node>(size);
    auto inside = card->add<vz::Node>({.at = card->center(), .anchor = {.5f, .5f}}, Size{size.w - 10, size.h - 10});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = size;
    if (!isMet)
        inside->add<vz::ColorRect>({.anchor = {0, 0}}, inside->size, vz::Color(0x1d1a4a, 158));
    float zoom = (.46f + .035f * static_cast<float>(quality - LOWEST)) * ratio; // better spirits are larger
    auto body = figure(*inside, {.at = {inside->size.w / 2, size.h * .36f}, .scale = zoom}, spirit.kind());
    body->opacity = isMet ? 1 : .28f;
    card->add<vz::NinePatch>({.at = card->center(), .z = 1}, fmt::format("ui/card_hero_{}", quality), size);
    kit::label(*card, {.at = {size.w / 2, 26 + 8 * ratio}, .z = 2}, text(spirit.name()),
               style::LABEL.sized(isSmall ? 17 : 21).colored(isMet ? colors::QUALITY_SPRITE_COLOR[quality] : UNMET))
        ->shrinkTo(size.w - 12);
    kit::label(*card, {.at = {size.w / 2, 10 + 3 * ratio}, .z = 2}, caption,
               style::LABEL.sized(isSmall ? 15 : 17).colored(isMet ? style::CREAM : UNMET));
    return card;
}

const table::ElementSprite* rowOf(const SpiritModel::Sprite* spirit)
{
    return spirit ? app.configUtils->getSpiritInfoById(spirit->entry()) : nullptr;
}

}
