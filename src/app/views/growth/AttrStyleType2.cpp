#include "app/views/growth/AttrStyleType2.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/equipment.h"
#include "app/views/common/gear.h"
#include "app/views/common/stage.h"
#include "message/login.pb.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include "vz/Figure.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include "vz/zip.h"

using vz::Node;
using vz::Ptr;
using vz::Size;
using vz::Vec2;

static constexpr vz::Event<> NEW_ATTRSTYLETYPE_COME{"NEW_ATTRSTYLETYPE_COME"};

namespace {

constexpr float SMALL = 92, LARGE = 148;       // sizes of the old and the new picture
constexpr Vec2 FEET{232, DESIGN_SIZE.h - 492}; // of the figures
constexpr float OPENS = .1f;
constexpr float STAYS = 1.8f;
constexpr vz::Color GOLD{0xffe98a}, PALE{0xd4deff};

enum Text : int64_t {
    TEXT_AWAKENED = 500001024,
    TEXT_SPIRIT = 500001032,
    TEXT_TEAM_SPELL = 500001018,
    TEXT_TALENT = 500001035,
    TEXT_BONUS = 500001027,
    TEXT_EQUIP_QUALITY = 500001026,
    TEXT_STAR_ITEM = 500001023,
    TEXT_BREAKTHROUGH = 4487,
    TEXT_ARTIFACT_LEVEL = 8072,
    TEXT_ARTIFACT_REFINED = 500001033,
    TEXT_ARTIFACT_WORN = 500001014,
    TEXT_ARTIFACT_CHANGED = 500001017,
};

// --- figures

std::string figureOf(const HeroModel& hero)
{
    return std::to_string(hero.info().image_id());
}

/// Figures of the first heroes in the line-up.
std::vector<std::string> lineupFigures(size_t most)
{
    std::vector<std::string> figures;
    for (int64_t entry : app.roleModel->getLineInfo()) {
        auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr;
        if (hero && figures.size() < most)
            figures.push_back(figureOf(*hero));
    }
    return figures;
}

// --- the old and the new state, for each kind. A `Side` draws one of them, and returns how far down it reaches.

void icon(Node& on, Vec2 at, const std::string& picture, int64_t quality, float width)
{
    kit::framedIcon(*on.add<Node>({.at = at, .anchor = {.5f, .5f}}, Size{width, width}), picture, quality);
}

AttrStyleType2::Side picture(const std::string& path, int64_t quality)
{
    return [=](Node& on, float width) {
        icon(on, {}, path, quality, width);
        return width / 2;
    };
}

/// Whether this is the new state, which is drawn larger.
bool isNew(float width)
{
    return width > SMALL;
}

/// A line above or below the picture; for the new state larger and in gold.
void caption(Node& on, float y, const std::string& words, float width, vz::Color colorWhenNew = GOLD)
{
    kit::label(on, {.at = {0, y}}, words,
               style::LABEL.sized(isNew(width) ? 23 : 19).colored(isNew(width) ? colorWhenNew : PALE));
}

/// The first piece of equipment whose value has risen.
std::pair<AttrStyleType2::Side, AttrStyleType2::Side> equipment(const HeroGrowth& step,
                                                                int64_t (*value)(const msg::HeroEquipRecord&))
{
    for (auto& now : step.now.record.equips())
        for (auto& before : step.before.record.equips()) {
            auto row = app.configUtils->getEquipInfoByEntry(now.entry());
            if (before.entry() != now.entry() || value(now) <= value(before) || !row)
                continue;
            auto path = fmt::format("image/configImage/itemIcon/{}", row->icon());
            return {picture(path, EquipItem::qualityOf(before)), picture(path, EquipItem::qualityOf(now))};
        }
    return {};
}

/// The four items for the hero's next star. Those that aren't placed only show their quality.
AttrStyleType2::Side starItems(const HeroModel& hero)
{
    struct Place
    {
        std::string picture;
        int64_t quality;
    };
    std::vector<Place> places;
    auto row = app.configUtils->getHeroStarInfo(hero.star(), hero.starLevel());
    for (int i = 0; row && i < std::min(row->star_item_size(), STAR_ITEMS); i++) {
        auto item = displayInfo(row->star_item(i));
        places.push_back({hero.getStarItem(i + 1) ? item.picture : "", item.quality});
    }
    return [places](Node& on, float width) {
        float cell = width * .54f, step = width * .3f;
        for (size_t i = 0; i < places.size(); i++) {
            Vec2 at{i % 2 ? step : -step, i < 2 ? step : -step};
            if (places[i].picture.empty())
                on.add<vz::Sprite>({.at = at}, fmt::format("ui/frame_{}", std::clamp<int64_t>(places[i].quality, 1, 6)))
                    ->size = {cell, cell};
            else
                icon(on, at, places[i].picture, places[i].quality, cell);
        }
        return step + cell / 2;
    };
}

/// The stone of the hero's breakthrough, its level, and the bonus that this gives.
AttrStyleType2::Side advance(const HeroModel& hero)
{
    int64_t level = hero.record.advance_level();
    auto row = app.configUtils->getAdvanceByLevel(level);
    // The first value, in hundredths of a percent, is for health. Attack and defence rise by the same.
    double percent = row && row->attr_value_size() ? row->attr_value(0) / 100 : 0;
    auto stone = displayInfo(ITEM_ADVANCE_ENTRY);
    return [=](Node& on, float width) {
        icon(on, {}, stone.picture, stone.quality, width);
        caption(on, width / 2 + 18, text(WORD_ADVANCED_STEP, {level}), width);
        caption(on, -width / 2 - 22, text(TEXT_BONUS) + vz::numberText(percent) + "%", width, colors::GREEN4);
        return width / 2 + 36;
    };
}

/// If the slot was empty before or is now, its one artifact is shown alone, in the place of the new one.
std::pair<AttrStyleType2::Side, AttrStyleType2::Side> artifact(const HeroGrowth& step)
{
    auto side = [](int64_t entry) {
        auto info = displayInfo(entry, TYPE_ARTIFACT);
        return picture(info.picture, info.quality);
    };
    if (step.artifactBefore && step.artifactNow)
        return {side(step.artifactBefore), side(step.artifactNow)};
    int64_t only = step.artifactNow ? step.artifactNow : step.artifactBefore;
    return {nullptr, only ? side(only) : nullptr};
}

std::vector<AttributeBonus> attributeBonusesOf(const table::SpellTeamUpgrade& row)
{
    std::vector<AttributeBonus> bonuses;
    for (auto [kind, value] : vz::zip(row.attr_class(), row.attr_value()))
        bonuses.push_back({kind, value});
    return bonuses;
}

/// The two columns for attributes and texts. A last one without a neighbour stands in the middle.
constexpr float COLUMN = 256;
bool isAlone(size_t i, size_t count)
{
    return i + 1 == count && i % 2 == 0;
}
float columnX(size_t i, size_t count)
{
    constexpr float MIDDLE = 702;
    return isAlone(i, count) ? MIDDLE : MIDDLE + (i % 2 ? COLUMN / 2 : -COLUMN / 2);
}

/// A spell: name and level above the icon, description below.
AttrStyleType2::Side skill(const std::string& path, int64_t quality, const std::string& name, const std::string& does)
{
    return [=](Node& on, float width) {
        constexpr float ROOM = 246, UNDER = 10;
        icon(on, {}, path, quality, width);
        caption(on, width / 2 + 18, name, width);
        if (does.empty())
            return width / 2;
        // Both descriptions begin at the same height, to be compared.
        auto words = kit::label(
            on, {.at = {0, -LARGE / 2 - UNDER}, .anchor = {.5f, 1}}, does,
            style::LABEL.sized(isNew(width) ? 19 : 17).colored(isNew(width) ? style::CREAM : PALE).wrapped(ROOM));
        return LARGE / 2 + UNDER + words->size.h;
    };
}

/// Fills in both levels of a team spell, and what the new one brings.
void describeTeamSpell(AttrStyleType2::Change& change, int64_t entry, int64_t levelBefore, int64_t levelNow)
{
    auto& tables = *app.configUtils;
    auto spell = tables.getSpellInfoByEntry(entry);
    auto old = tables.getSpellTeamUpgradeWithLevel(entry, levelBefore);
    auto fresh = tables.getSpellTeamUpgradeWithLevel(entry, levelNow);
    if (!spell || !old || !fresh)
        return;
    change.attributes = getTeamAttrList(attributeBonusesOf(*old), attributeBonusesOf(*fresh));
    // The second bound spell is what the team casts. If the new level has another one, both are described.
    bool isAnother =
        old->bind_spell_size() > 1 && fresh->bind_spell_size() > 1 && old->bind_spell(1) != fresh->bind_spell(1);
    auto side = [&](int64_t level, const table::SpellTeamUpgrade& row) {
        auto bound = isAnother ? tables.getSpellInfoByEntry(row.bind_spell(1)) : nullptr;
        constexpr int64_t QUALITY = 4;
        return skill(fmt::format("image/configImage/teamSpell/{}", spell->icon()), QUALITY,
                     fmt::format("{} {}{}", text(spell->name()), text(WORD_LEVEL_IS), level),
                     bound ? text(bound->basic_des()) : "");
    };
    change.before = side(levelBefore, *old);
    change.now = side(levelNow, *fresh);
}

}

AttrStyleType2::AttrStyleType2(Change change) : Node(vz::Stage::get().size), change_(std::move(change))
{
    touchable = true;
}

void AttrStyleType2::show(int kind, const HeroGrowth& step)
{
    auto &before = step.before, &now = step.now;
    auto tell = [&](int64_t title, std::pair<Side, Side> sides, const std::vector<AttrTextLine>& texts) {
        open({.title = text(title),
              .figures = {figureOf(now)},
              .before = sides.first,
              .now = sides.second,
              .attributes = getAttrList(before.getAttrValues(), now.getAttrValues()),
              .texts = texts});
    };
    switch (kind) {
    case AttrStyleTYPE::EQUIP_QU_UP:
        return tell(TEXT_EQUIP_QUALITY, equipment(step, [](auto& piece) -> int64_t { return piece.quality(); }),
                    step.content);
    case AttrStyleTYPE::EQUIP_JX:
        return tell(TEXT_AWAKENED, equipment(step, [](auto& piece) -> int64_t { return piece.awaken_level(); }),
                    step.content);
    case AttrStyleTYPE::HERO_STAR_PY:
        if (before.star() == now.star() && before.starLevel() == now.starLevel())
            return tell(TEXT_STAR_ITEM, {starItems(before), starItems(now)}, {});
        break; // a new star has a panel of its own
    case AttrStyleTYPE::HERO_ADVANCE_UP:
        return tell(TEXT_BREAKTHROUGH, {advance(before), advance(now)}, {});
    case AttrStyleTYPE::ARTIFACT_LV_UP:
        return tell(TEXT_ARTIFACT_LEVEL, artifact(step), step.content);
    case AttrStyleTYPE::ARTIFACT_REFINE:
        return tell(TEXT_ARTIFACT_REFINED, artifact(step), step.content);
    case AttrStyleTYPE::ARTIFACT_SET:
        return tell(TEXT_ARTIFACT_WORN, artifact(step), step.content);
    case AttrStyleTYPE::ARTIFACT_CHANGE:
        return tell(TEXT_ARTIFACT_CHANGED, artifact(step), step.content);
    }
    app.events.dispatch(NEW_ATTRSTYLETYPE_COME); // nothing to show, but the last panel closes
}

void AttrStyleType2::show(const TalentGrowth& step)
{
    Change change{.title = text(TEXT_TALENT), .figures = {figureOf(step.hero)}, .attributes = step.attributes};
    if (auto spell = app.configUtils->getSpellInfoByEntry(step.spell)) {
        auto side = [&](int64_t level) -> Side {
            return [=, path = spellPicture(*spell), quality = step.hero.quality()](Node& on, float width) {
                icon(on, {}, path, quality, width);
                caption(on, -width / 2 - 20, text(WORD_LV) + std::to_string(level), width);
                return width / 2 + 34;
            };
        };
        change.before = side(step.level - 1);
        change.now = side(step.level);
        change.words = spellText(*spell, spell->effect_des(), step.level);
    }
    change.seen = [] { app.events.dispatch(TALENT_UP_FINISHED); };
    open(std::move(change));
}

void AttrStyleType2::show(const TeamSpellGrowth& step)
{
    Change change{.title = text(TEXT_TEAM_SPELL), .figures = lineupFigures(3)};
    for (auto [before, now] : vz::zip(step.before, step.now))
        if (before.entry == now.entry && before.level < now.level) {
            describeTeamSpell(change, now.entry, before.level, now.level);
            break; // there is room for one spell
        }
    open(std::move(change));
}

void AttrStyleType2::show(const DragonSoulGrowth& step)
{
    constexpr const char* PICTURES[] = {"dragonHead", "dragonClaw", "dragonWing", "dragonTail"};
    int part = std::clamp(step.part, 1, 4); // stays within PICTURES
    auto name = text(WORD_DRAGON_PARTS + part - 1);
    auto side = [&](int64_t level) -> Side {
        auto row = app.configUtils->getDragonSoulUpgradeInfoByLevel(part, level);
        double percent = row ? row->all_upgrade_percent() * 100 : 0;
        return [=](Node& on, float width) {
            float across = 1.2f * width;
            on.add<vz::Sprite>({}, fmt::format("image/dragonSoul/{}", PICTURES[part - 1]))->size = {across, across};
            caption(on, across / 2 + 16, fmt::format("{}{} {}", text(WORD_LV), level, name), width);
            caption(on, -across / 2 - 18, text(WORD_ALL_ATTRIBUTES) + vz::numberText(percent) + "%", width,
                    colors::GREEN4);
            return across / 2 + 34;
        };
    };
    open({.title = name + text(TEXT_AWAKENED),
          .figures = {"dragon_1"},
          .before = side(step.before),
          .now = side(step.now),
          .attributes = getTeamAttrList(step.bonusesBefore, step.bonusesNow)});
}

void AttrStyleType2::show(const SpiritGrowth& step)
{
    auto side = [](const msg::ElementSpriteRecord& record) -> Side {
        auto spirit = app.configUtils->getSpiritInfoById(record.entry());
        auto spell = spirit ? app.configUtils->getSpellInfoByEntry(spirit->base_skill_entry()) : nullptr;
        if (!spell)
            return {};
        constexpr int64_t QUALITY = 1;
        return skill(spellPicture(*spell), QUALITY, fmt::format("{} +{}", text(spirit->name()), spirit->grade()),
                     fmt::format("{}\n{}", text(spell->name()), text(spell->basic_des())));
    };
    auto spirit = app.configUtils->getSpiritInfoById(step.now.entry());
    open({.title = text(TEXT_SPIRIT),
          .figures = {fmt::format("ui/spirit_spark_{}", spirit ? std::clamp<int64_t>(spirit->kind(), 1, 7) : 1)},
          .before = side(step.before),
          .now = side(step.now)});
}

// --- the panel

void AttrStyleType2::open(Change change)
{
    auto panel = vz::make<AttrStyleType2>(std::move(change));
    app.scene->getLayerDialog()->add({.anchor = {0, 0}}, panel);
    app.events.dispatch(NEW_ATTRSTYLETYPE_COME); // closes the last panel; the new one doesn't listen yet
    panel->appear();
}

void AttrStyleType2::showBackground()
{
    constexpr float BAND = 464, BAND_TOP = 96;
    constexpr float WIDE = 16.f / 9; // of the picture
    add<vz::Sprite>({.at = center(), .z = -3}, "ui/home_day")->size = {std::max(size.w, size.h * WIDE),
                                                                       std::max(size.h, size.w / WIDE)};
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -2}, size, vz::Color(0x0c0a28, 178));
    auto band = [this](float top, float height, vz::Color color, float strength) {
        for (float way : {1.f, -1.f}) { // a gradient from each side
            auto half = add<vz::Sprite>({.at = {way > 0 ? 0 : size.w, size.h - top}, .anchor = {0, 1}, .z = -1},
                                        "ui/fade_side");
            half->size = {size.w / 2, height};
            half->scale.x = way;
            half->tint = color;
            half->opacity = strength;
        }
    };
    band(BAND_TOP, BAND, vz::Color(0x1b1f62), .88f);
    for (float y : {BAND_TOP, BAND_TOP + BAND})
        band(y - 1, 3, vz::Color(0xffd86a), .7f);
}

void AttrStyleType2::build()
{
    showBackground();
    // A narrow screen cuts off more on the right, where there is free space.
    float aside = std::max(0.f, DESIGN_SIZE.w - size.w) * .375f;
    stage_ = add<Node>({.at = center() + Vec2{aside, 0}, .anchor = {.5f, .5f}}, DESIGN_SIZE);
    stage_->add<vz::Sprite>({.at = {DESIGN_SIZE.w / 2, DESIGN_SIZE.h + 48}, .anchor = {.5f, 1}}, "ui/fx_titlerays");
    showFigures();
    constexpr vz::TextStyle JOY{.size = 56,
                                .color = vz::Color(0xfff0a0),
                                .face = vz::Face::Serif,
                                .outline = 8,
                                .outlineColor = vz::Color(0x7a1734)};
    kit::label(*stage_, {.at = {568, DESIGN_SIZE.h - 80}, .z = 4}, change_.title, JOY);
    float y = showSides(); // each continues below the last one
    y = showWords(y);
    y = showAttributes(y);
    showTexts(y);
}

/// The heroes whom the upgrade concerns: one alone, or up to three together. For a spirit there is a spark instead.
void AttrStyleType2::showFigures()
{
    struct Place
    {
        Vec2 off;
        float scale;
    };
    constexpr Place ALONE{{0, 0}, 2.32f}, TOGETHER[] = {{{-4, -12}, 1.8f}, {{-112, 10}, 1.48f}, {{110, 10}, 1.48f}};
    bool isCrowd = change_.figures.size() > 1;
    showPedestal(isCrowd ? 392 : 300);
    for (size_t i = 0; i < std::min(change_.figures.size(), std::size(TOGETHER)); i++) {
        auto& picture = change_.figures[i];
        auto& [off, scale] = isCrowd ? TOGETHER[i] : ALONE;
        bool isSpark = picture.starts_with("ui/");
        isSpark ? showSpark(picture) : showFigure(picture, off, scale, i ? 2 : 3);
    }
}

void AttrStyleType2::showPedestal(float width)
{
    auto light = stage_->add<vz::Sprite>({.at = {FEET.x, DESIGN_SIZE.h - 350}}, "ui/login_glow");
    light->size = {480, 480};
    light->opacity = .45f;
    float behindFeet = width * .133f; // how far the pedestal's surface goes on behind the figures' feet
    auto pedestal = stage_->add<vz::Sprite>({.at = {FEET.x, FEET.y + behindFeet}, .anchor = {.5f, 1}, .z = 1},
                                            "ui/ranking_pedestal");
    pedestal->size = pedestal->size * (width / std::max(1.f, pedestal->size.w));
}

void AttrStyleType2::showSpark(const std::string& picture)
{
    auto spark = stage_->add<vz::Sprite>({.at = {FEET.x, FEET.y + 170}, .z = 3}, picture);
    spark->run(vz::forever(
        seq(vz::moveBy({0, 12}, .8f, vz::Ease::SineInOut), vz::moveBy({0, -12}, .8f, vz::Ease::SineInOut))));
}

void AttrStyleType2::showFigure(const std::string& name, Vec2 off, float scale, int z)
{
    float size = name.starts_with("dragon") ? .77f * scale : scale; // dragons are larger than heroes
    auto figure = stage_->add<vz::Figure>({.at = FEET + off, .z = z, .scale = size}, name);
    if (off.x > 0)
        figure->scale.x *= -1; // looks at the others
    figure->play("hold");
}

/// The old state, small, with an arrow to the new one, which is large. Returns the height below both.
float AttrStyleType2::showSides()
{
    // Below the pictures stand rows of two attributes or two texts, and perhaps a description.
    size_t attributeRows = (change_.attributes.size() + 1) / 2;
    size_t textRows = change_.texts.size() / 2; // there is always room for a single text
    size_t rows = attributeRows + textRows + !change_.words.empty();
    float middle = DESIGN_SIZE.h - (rows > 2 ? 246 : 274); // with few rows, everything is lower
    if (!change_.now)
        return middle + LARGE / 2; // the lines begin where the pictures would
    float reach = showNewState(middle);
    if (change_.before) {
        constexpr float OLD = 548, ARROW = 652;
        auto old = stage_->add<Node>({.at = {OLD, middle}, .anchor = {0, 0}, .z = 1}, Size{});
        reach = std::max(reach, change_.before(*old, SMALL));
        auto arrow = stage_->add<vz::Sprite>({.at = {ARROW, middle}, .z = 1}, "ui/arrow");
        arrow->opacity = 0;
        arrow->run(seq(vz::wait(OPENS), vz::fadeIn(OPENS)));
    }
    constexpr float GAP = 24, CLOSEST = 126; // distance to the middle of the pictures
    return middle - std::max(reach + GAP, CLOSEST);
}

/// With rays and sparks around it. Returns how far down it reaches.
float AttrStyleType2::showNewState(float middle)
{
    constexpr float NEW = 812;
    auto light = stage_->add<vz::Sprite>({.at = {NEW, middle}}, "ui/login_glow");
    light->size = {400, 400};
    auto rays = stage_->add<vz::Sprite>({.at = {NEW, middle}}, "ui/fx_rays");
    rays->size = {310, 310};
    rays->run(vz::forever(vz::rotateBy(360, 24)));
    auto fresh = stage_->add<Node>({.at = {NEW, middle}, .anchor = {0, 0}, .z = 2}, Size{});
    float reach = change_.now(*fresh, LARGE);
    fresh->visible = false;
    fresh->scale = {1.4f, 1.4f};
    fresh->run(seq(vz::wait(2 * OPENS), vz::call([fresh] { fresh->visible = true; }),
                   vz::scaleTo(1, 2 * OPENS, vz::Ease::BackOut)));
    constexpr std::pair<Vec2, float> SPARKS[] = {
        {{-116, 74}, 1.1f}, {{112, 54}, .85f}, {{92, -74}, 1.15f}, {{-104, -60}, .75f}};
    for (auto& [at, scale] : SPARKS) {
        auto spark = stage_->add<vz::Sprite>({.at = Vec2{NEW, middle} + at, .z = 3, .scale = .1f}, "ui/fx_spark");
        spark->run(seq(vz::wait(3 * OPENS), vz::scaleTo(scale, 2 * OPENS, vz::Ease::BackOut),
                       vz::forever(seq(vz::scaleTo(.8f * scale, .5f), vz::scaleTo(scale, .5f)))));
    }
    return reach;
}

float AttrStyleType2::showWords(float y)
{
    if (change_.words.empty())
        return y;
    auto words = stage_->add<vz::RichText>({.at = {700, y + 8}, .anchor = {.5f, 1}, .z = 3}, 540.f,
                                           style::LABEL.sized(20).aligned(vz::Align::Center));
    words->setText(change_.words);
    return y - (words->size.h + 8);
}

/// Two attributes per row; they appear one after the other.
float AttrStyleType2::showAttributes(float y)
{
    auto isLoss = [](const AttrLine& line) { return line.flag == "-"; };
    auto& attributes = change_.attributes;
    std::ranges::stable_sort(attributes, {}, isLoss); // the gains first
    constexpr Size ROW{244, 46};
    constexpr float BOTTOM = DESIGN_SIZE.h - 552;
    auto rows = static_cast<float>((attributes.size() + 1) / 2);
    float roomForTexts = change_.texts.empty() ? 0 : 34;
    float step = std::min(50.f, (y - BOTTOM - roomForTexts) / std::max(1.f, rows));
    for (size_t i = 0; i < attributes.size(); i++) {
        auto& line = attributes[i];
        Vec2 at{columnX(i, attributes.size()), y - step * (static_cast<float>(i / 2) + .5f)};
        auto row = kit::row(*stage_, {.at = at, .z = 3}, {ROW.w, std::min(ROW.h, step - 4)}, kit::Row::Blue);
        float middle = row->size.h / 2;
        kit::label(*row, {.at = {18, middle}, .anchor = {0, .5f}}, line.title, style::LABEL.sized(20).colored(PALE))
            ->shrinkTo(90, 12);
        row->add<vz::Sprite>({.at = {122, middle}}, isLoss(line) ? "ui/arrow_down" : "ui/arrow_up")->size = {24, 24};
        kit::label(*row, {.at = {142, middle}, .anchor = {0, .5f}}, line.valueText(),
                   style::LABEL.sized(22).colored(isLoss(line) ? style::NOT_ENOUGH_DARK : colors::GREEN4))
            ->shrinkTo(94, 12);
        row->opacity = 0;
        row->run(seq(vz::wait(3 * OPENS + .03f * static_cast<float>(i)), vz::fadeIn(OPENS)));
    }
    return y - step * rows;
}

void AttrStyleType2::showTexts(float y)
{
    constexpr float LINE = 30;
    auto& texts = change_.texts;
    std::erase_if(texts, [](auto& line) { return line.showStr.empty(); });
    for (size_t i = 0; i < texts.size(); i++) {
        auto& line = texts[i];
        Vec2 at{columnX(i, texts.size()), y - 18 - LINE * static_cast<float>(i / 2)};
        Ptr<Node> shown;
        if (line.isRichText) {
            auto rich = vz::make<vz::RichText>(vz::RichText::UNWRAPPED, style::LABEL.sized(20).colored(GOLD));
            rich->setText(line.showStr);
            shown = rich;
        } else {
            auto label = vz::make<vz::Label>(line.showStr, style::LABEL.sized(20).colored(GOLD));
            label->shrinkTo(isAlone(i, texts.size()) ? 2 * COLUMN : COLUMN - 10, 12);
            shown = label;
        }
        stage_->add({.at = at, .anchor = {.5f, .5f}, .z = 3}, shown);
        if (!line.awakenLevel)
            continue;
        auto badge = stage_->add<vz::NinePatch>({.anchor = {0, .5f}, .z = 3}, "ui/ribbon_tag_violet", Size{54, 28});
        kit::label(*badge, {.at = badge->center()}, fmt::format("+{}", line.awakenLevel));
        shown->position.x -= badge->size.w / 2;
        badge->position = {shown->position.x + shown->size.w / 2 + 5, at.y};
    }
}

void AttrStyleType2::appear()
{
    constexpr double GLANCE = .5;
    listen(app.events, NEW_ATTRSTYLETYPE_COME, &AttrStyleType2::close);
    onBackKey(*this, [this] { leaveEarly(); });
    after(GLANCE, [this] { isRead_ = true; });
    opacity = 0;
    run(seq(vz::fadeIn(OPENS), vz::wait(STAYS), vz::call([this] { leave(); })));
}

bool AttrStyleType2::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        leaveEarly();
    return true;
}

/// A tap or the back key closes the panel, but not at once: else a double tap on the upgrade's button would.
void AttrStyleType2::leaveEarly()
{
    if (isRead_)
        leave();
}

/// The player has seen enough, or the time is over.
void AttrStyleType2::leave()
{
    if (isClosing_)
        return;
    if (change_.seen)
        change_.seen();
    close();
}

/// Fades out. Then the heroes' screen counts up the power.
void AttrStyleType2::close()
{
    if (std::exchange(isClosing_, true))
        return;
    stopActions();
    run(seq(vz::fadeOut(OPENS), vz::call([] { app.events.dispatch(HERO_SHOW_ADD_ABILITY); }), vz::removeSelf()));
}
