#include "app/views/common/heads.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/profile.h"
#include "app/views/common/HeroInfoTip.h"
#include <fmt/format.h>

namespace {

constexpr int NO_EMPTY_STARS = 0;

/// Calls `call` when the player taps. Returns whether the node takes the touch.
bool callOnTap(const vz::Touch& touch, const std::function<void()>& call)
{
    if (!call) // the touch goes on to what lies below
        return false;
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        call();
    return true;
}

void addPicture(vz::Node& on, const std::string& picture, float part, int z)
{
    on.add<vz::Sprite>({.at = on.center(), .z = z}, picture)->size = {on.size.w * part, on.size.h * part};
}

void showLevel(vz::Node& on, int64_t level)
{
    float w = on.size.w;
    on.add<vz::NinePatch>({.at = {w / 2, w * .12f}, .z = 3}, "ui/white_round", vz::Size{w * .6f, w * .26f})->tint =
        vz::Color(0x191b44, 230);
    kit::label(on, {.at = {w / 2, w * .12f}, .z = 4}, std::to_string(level),
               style::LABEL.sized(std::max(14.f, w * .2f)));
}

}

PlayerHeadIcon::PlayerHeadIcon(const Data& data, float width) : Node(vz::Size{width, width}), data_(data)
{
    anchor = {.5f, .5f};
    touchable = true;
}

void PlayerHeadIcon::show(const Data& data)
{
    data_ = data;
    removeChildren();
    addPicture(*this, fmt::format("ui/slot_{}", data.quality), 1, 0);
    addPicture(*this, fmt::format("image/configImage/headIcon/{}", data.avatar), .92f, 1);
    if (data.frame && data.frame != DEFAULT_FRAME)
        addPicture(*this, fmt::format("image/configImage/headFrame/{}", data.frame), 1.125f, 2);
    else
        addPicture(*this, fmt::format("ui/frame_{}", data.quality), 1, 2);
    if (data.level)
        showLevel(*this, data.level);
}

vz::Ptr<PlayerHeadIcon> PlayerHeadIcon::mine(float width)
{
    auto now = [] {
        auto& role = *app.roleModel;
        return Data{role.getAvatar(), role.getRoleFrame(), role.getRoleLevel()};
    };
    auto head = vz::make<PlayerHeadIcon>(now(), width);
    auto refresh = [head = head.get(), now] { head->show(now()); };
    head->listen(app.events, PLAYER_HEAD_INFO_CHANGE_EVENT, refresh);
    head->listen(app.events, PLAYER_INFO_CHANGED, refresh);
    return head;
}

bool PlayerHeadIcon::touched(const vz::Touch& touch)
{
    return callOnTap(touch, onClick);
}

HeroIcon::HeroIcon(const Data& data, float width) : Node(vz::Size{width, width}), data_(data)
{
    anchor = {.5f, .5f};
    touchable = true;
}

HeroIcon::HeroIcon(const HeroModel& hero, float width)
    : HeroIcon({hero.entry(), hero.quality(), hero.star(), hero.level(), hero.grade()}, width)
{}

void HeroIcon::build()
{
    if (data_.entry == 0) { // an empty slot, which is fainter
        addPicture(*this, "ui/slot_1", 1, 0);
        children().back()->opacity = .45f;
        return;
    }
    auto hero = displayInfo(data_.entry, TYPE_HERO);
    int64_t quality = std::clamp<int64_t>(data_.quality ? data_.quality : hero.quality, 1, 6);
    kit::framedIcon(*this, hero.picture, quality, .92f);
    float w = size.w;
    if (data_.star)
        kit::stars(*this, {.at = {w / 2, w * .12f}, .z = 4}, static_cast<int>(data_.star), NO_EMPTY_STARS,
                   std::min(w * .22f, 20.f));
    // The level stands at the lower edge, where it doesn't cover hair and hats, or in a corner if the stars are there.
    if (data_.level && data_.star)
        kit::label(*this, {.at = {w * .08f, w * .86f}, .anchor = {0, .5f}, .z = 4}, std::to_string(data_.level),
                   style::LABEL.sized(std::max(14.f, w * .19f)));
    else if (data_.level)
        showLevel(*this, data_.level);
    if (data_.grade)
        kit::label(*this, {.at = {w * .93f, w * .86f}, .anchor = {1, .5f}, .z = 4}, fmt::format("+{}", data_.grade),
                   style::LABEL.sized(std::max(14.f, w * .18f)));
}

bool HeroIcon::touched(const vz::Touch& touch)
{
    return callOnTap(touch, onClick);
}

void HeroIcon::showHeroInfoTip()
{
    onClick = [this] { vz::make<HeroInfoTip>(data_.entry, *this)->open(); };
}

HeroCard::HeroCard(const HeroModel& hero, vz::Size size) : Node(size), hero_(hero)
{
    anchor = {.5f, .5f};
    touchable = true;
}

/// Head and shoulders, the face above the veil for the name; a high hat may be cut.
static void addPortrait(vz::Node& on, int64_t picture)
{
    // In parts of the card's width and height. The picture is larger than the card, which cuts off the rest.
    constexpr float LEAST_WIDTH = 1.45f, LEAST_HEIGHT = 1.073f, ABOVE_CARD = .2f;
    auto portrait = on.add<vz::Sprite>({.at = {on.size.w / 2, on.size.h * (1 + ABOVE_CARD)}, .anchor = {.5f, 1}},
                                       fmt::format("image/configImage/halfIcon/{}", picture));
    auto drawn = portrait->pictureSize();
    float zoom =
        std::max(on.size.w * LEAST_WIDTH / std::max(drawn.w, 1.f), on.size.h * LEAST_HEIGHT / std::max(drawn.h, 1.f));
    portrait->scale = {zoom, zoom};
}

/// The portrait on the ground of the hero's quality, with a veil for the name, in a frame. `k` is the scale of the
/// frame.
static void addFramedPortrait(vz::Node& card, int64_t portrait, int64_t quality, float k)
{
    float w = card.size.w, h = card.size.h;
    auto inside = card.add<vz::Node>({.at = card.center(), .anchor = {.5f, .5f}}, vz::Size{w - 12 * k, h - 12 * k});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = card.size;
    addPortrait(*inside, portrait);
    inside->add<vz::Sprite>({.at = {inside->size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/card_veil")->size = {
        inside->size.w, h * .42f};
    card.add<vz::NinePatch>({.at = card.center(), .z = 1, .scale = k}, fmt::format("ui/card_hero_{}", quality),
                            vz::Size{w / k, h / k});
}

void HeroCard::build()
{
    int64_t quality = std::clamp<int64_t>(hero_.quality(), 1, 6);
    float w = size.w, h = size.h, k = std::min(1.f, w / 170); // `k`: frame and texts are finer on small cards
    addFramedPortrait(*this, hero_.info().head_icon_id(), quality, k);

    float nameScale = std::max(k, .8f); // name and stars don't shrink any further
    kit::label(*this, {.at = {w / 2, 42 * nameScale}, .z = 2}, text(hero_.info().name()),
               style::LABEL.sized(std::clamp(w * .125f, 15.f, 22.f)).colored(style::quality(static_cast<int>(quality))))
        ->shrinkTo(w - 20);
    kit::stars(*this, {.at = {w / 2, 20 * nameScale}, .z = 2}, static_cast<int>(hero_.star()), NO_EMPTY_STARS,
               21 * nameScale);
    if (auto job = hero_.info().vocation_id(); job >= ATTACK_HERO && job <= ASSISTANT_HERO)
        add<vz::Sprite>({.at = {w - 26 * k, h - 26 * k}, .z = 2}, fmt::format("ui/card_job_{}", job))->size = {40 * k,
                                                                                                               40 * k};
    if (hero_.whose() != HeroModel::Preview)
        kit::label(*this, {.at = {30 * k, h - 28 * k}, .z = 2}, std::to_string(hero_.level()),
                   style::LABEL.sized(std::max(15.f, 22 * k)));
}

bool HeroCard::touched(const vz::Touch& touch)
{
    return callOnTap(touch, onClick);
}
