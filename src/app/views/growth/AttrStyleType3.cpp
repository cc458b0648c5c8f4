#include "app/views/growth/AttrStyleType3.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/gains.h"
#include "app/models/logic/constants.h"
#include "app/rules/attributes.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/Item.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/gear.h"
#include "app/views/common/heads.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include "vz/Effect.h"
#include "vz/Figure.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace {

constexpr float BOTTOM = 82; // height of the band's lower edge
constexpr float BAND = 406;
constexpr int64_t PLAIN_FRAME = 1; // that of the lowest quality

enum Text : int64_t {
    TEXT_POTENTIAL = 4071,
    TEXT_NEW_SPELL = 4337,
    TEXT_CRYSTAL_STAR = 996046,
    TEXT_NEW = 500001019,
    TEXT_STAR_BONUS = 500001025,
};

/// How a class of spells is presented.
struct ClassLook
{
    int64_t spellClass;
    std::string_view action; // of the hero who casts such a spell; empty for spells that aren't cast
    int quality;             // of its colour: finer for the greater spells
    int64_t name;
};
constexpr ClassLook CLASS_LOOKS[] = {
    {logic::SPELL_CLASS_SUPER, "skill3", 5, 4025}, {logic::SPELL_CLASS_SKILL, "skill2", 4, 4026},
    {logic::SPELL_CLASS_AUX, "skill1", 3, 4027},   {logic::SPELL_CLASS_STRIKE, "skill0", 2, 200531},
    {logic::SPELL_CLASS_PAS, "", 2, 4069},         {logic::SPELL_CLASS_AUREOLE, "", 2, 500001030}};

/// Classes that aren't in the list have neither a name nor an action.
ClassLook lookOf(int64_t spellClass)
{
    auto known = std::ranges::find(CLASS_LOOKS, spellClass, &ClassLook::spellClass);
    return known == std::end(CLASS_LOOKS) ? ClassLook{spellClass, "", 2, 0} : *known;
}

/// Whether a spell is the hero's own: then both ids begin with the hero's three digits. `subEntry` consists of these
/// and one digit for the quality; a spell's id is longer.
bool isOwnSpell(int64_t spell, int64_t subEntry)
{
    int64_t hero = subEntry / 10;
    while (spell >= 1000)
        spell /= 10;
    return spell == hero;
}

/// The actions for spells that don't have the action of their class; empty for all others.
std::vector<std::string> specialActionsOf(const table::SpellInfo& spell, int64_t spellClass, int64_t subEntry)
{
    constexpr int BEFORE_THE_FIGHT = 4; // trigger of spells that have no action of their own
    constexpr int64_t SPELL_WITH_FOURTH_ACTION = 303205, HERO_WITH_TWO_ACTIONS = 4015;
    if (spell.trigger() == BEFORE_THE_FIGHT)
        return {"style"};
    if (spell.entry() == SPELL_WITH_FOURTH_ACTION)
        return {"skill4"};
    if (subEntry == HERO_WITH_TWO_ACTIONS && spellClass == logic::SPELL_CLASS_SKILL)
        return {"skill2", "skill10"};
    return {};
}

vz::ActionPtr fadeInAfter(float after, float seconds = .3f)
{
    return seq(vz::wait(after), vz::fadeIn(seconds));
}

const table::EquipInfo* equipInfo(const msg::HeroEquipRecord& piece)
{
    return app.configUtils->getEquipInfoByEntry(piece.entry());
}

/// The old and the new values by attribute. Both lists have the same attributes in the same order; a place where they
/// differ is left out.
std::pair<std::map<int, double>, std::map<int, double>> attributesOf(const std::vector<AttributeBonus>& before,
                                                                     const std::vector<AttributeBonus>& now)
{
    std::pair<std::map<int, double>, std::map<int, double>> sides;
    for (size_t i = 0; i < std::min(before.size(), now.size()); i++) {
        if (before[i].attrClass != now[i].attrClass)
            continue;
        int id = static_cast<int>(attributeOfClass(now[i].attrClass));
        sides.first[id] = before[i].value;
        sides.second[id] = now[i].value;
    }
    return sides;
}

struct AwakenedPiece
{
    const msg::HeroEquipRecord *before = nullptr, *now = nullptr;
};
AwakenedPiece awakenedPiece(const HeroModel& before, const HeroModel& now)
{
    for (auto& piece : now.record.equips())
        for (auto& old : before.record.equips())
            if (old.entry() == piece.entry() && old.awaken_level() < piece.awaken_level() && equipInfo(piece))
                return {&old, &piece};
    return {};
}

struct CrystalSkill
{
    const table::SpellInfo* spell;
    bool isNew; // the last star has brought it
};
/// The skills that a dragon crystal has with its present stars.
std::vector<CrystalSkill> skillsOf(const msg::DragonCrystalRecord& crystal)
{
    auto& tables = *app.configUtils;
    auto row = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level());
    auto old = tables.getDragonCrystalStarUpInfoByEntry(crystal.entry(), crystal.star_level() - 1);
    std::vector<CrystalSkill> skills;
    for (int i = 0; row && i < row->skill_size(); i++) {
        auto spell = row->skill(i) ? tables.getSpellInfoByEntry(row->skill(i)) : nullptr;
        bool wasThere = old && i < old->skill_size() && old->skill(i);
        if (spell)
            skills.push_back({spell, !wasThere});
    }
    return skills;
}

}

AttrStyleType3::AttrStyleType3(const HeroModel& now, const HeroModel& before, int step)
    : Node(vz::Stage::get().size), hero_(Hero{now, before, step})
{}

AttrStyleType3::AttrStyleType3(CrystalGrowth step) : Node(vz::Stage::get().size), crystal_(std::move(step)) {}

void AttrStyleType3::build()
{
    add<MaskLayer>({.at = center(), .z = -1}, vz::Color(0x14123e, 226))->onClick = [this](vz::Vec2) { close(); };
    onBackKey(*this, [this] { close(); });
    hero_ ? showHero() : showCrystal();
}

void AttrStyleType3::close()
{
    if (!parent()) // closed already, by another tap in the same frame
        return;
    if (auto clicked = std::exchange(clicked_, nullptr)) // only once: it may close this panel itself
        clicked();
    remove(); // does nothing if the panel is closed by now
}

void AttrStyleType3::showFrame(float height, float top)
{
    middle_ = size.w / 2;
    band_ = add<Node>({.at = {middle_, top}, .anchor = {.5f, 1}}, Size{size.w, height});
    for (float edge : {0.f, height})
        band_->add<vz::ColorRect>({.at = {middle_, edge}}, Size{size.w, 2}, vz::Color(0xffe27a, 130));

    constexpr float RAYS = 132; // from their middle to the picture's upper edge
    band_->add<vz::Sprite>({.at = {middle_, height + RAYS}, .anchor = {.5f, 1}, .z = 1}, "ui/fx_titlerays");

    auto hint = kit::label(*band_, {.at = {middle_, 16}, .z = 2}, text(WORD_TAP_TO_GO_ON), style::LABEL.sized(20));
    hint->run(vz::forever(seq(vz::scaleTo(1.1f, 1), vz::scaleTo(1, 1))));
}

// --- heroes

/// Band, figure and attributes look alike for all upgrades of a hero. `showContent` adds what belongs to only one kind.
void AttrStyleType3::showHero()
{
    auto& [now, before, step] = *hero_;
    struct Kind
    {
        int step;
        const char* title; // a picture
        float moreHeight;  // of the band
        void (AttrStyleType3::*showContent)();
    };
    constexpr Kind KINDS[] = {
        {GROWTH::HERO_EVOLUTION, "image/heroView/evolution", 60, &AttrStyleType3::showGrade},
        {GROWTH::HERO_UPSTAR, "image/heroView/star_up", 90, &AttrStyleType3::showStars},
        {GROWTH::HERO_QUALITY, "image/common/other/qualitySuccess", 80, &AttrStyleType3::showQuality},
        {GROWTH::HERO_EQUIP_AWAKEN, "image/heroView/awaken", 80, &AttrStyleType3::showAwakening}};
    auto& kind = *std::ranges::find(KINDS, step, &Kind::step);
    float height = BAND + kind.moreHeight;
    showFrame(height, BOTTOM + height);
    band_->add<vz::Sprite>({.at = {middle_, height}, .z = 2}, kind.title);
    showFigure();

    constexpr float SIDE = 90; // the content moves to the right, to make room for the figure
    middle_ += SIDE;
    (this->*kind.showContent)();
    showAttributes(before.getAttrValues(), now.getAttrValues(), before.ability(), now.ability(), {middle_, 216});

    band_->scale = {1, .1f};
    band_->run(seq(vz::wait(.1f), vz::scaleTo(1, .2f)));
}

void AttrStyleType3::showFigure()
{
    constexpr float FEET = 90, FROM_MIDDLE = 378;
    constexpr float FROM_EDGE = 190; // at least, on narrow screens
    figureX_ = std::max(FROM_EDGE, size.w / 2 - FROM_MIDDLE);
    band_->add<vz::Sprite>({.at = {figureX_, FEET + 34}, .anchor = {.5f, 1}}, "ui/ranking_pedestal");
    int64_t hero = hero_->now.entry();
    auto info = app.configUtils->getHeroInfoByEntry(hero);
    figure_ = band_->add<vz::Figure>({.at = {figureX_, FEET}, .z = 3, .scale = 1.7f},
                                     std::to_string(info ? info->image_id() : hero));
    figure_->play("idle");
}

void AttrStyleType3::showSpell(const table::SpellInfo& spell, const SpellWords& words, float y)
{
    auto line = band_->add<Node>({.at = {middle_, y}, .anchor = {.5f, .5f}}, Size{0, 60});
    float x = 0;
    if (spell.icon()) {
        kit::framedIcon(*line->add<Node>({.at = {30, 30}, .anchor = {.5f, .5f}}, Size{60, 60}), spellPicture(spell),
                        PLAIN_FRAME);
        x = 72;
    }
    auto name = text(spell.name()) + (words.level ? std::to_string(words.level) : "");
    for (auto& [part, color] : {std::pair(words.className, words.classColor), std::pair(name, style::CREAM)}) {
        auto label =
            kit::label(*line, {.at = {x, 30}, .anchor = {0, .5f}}, part, style::LABEL.sized(22).colored(color));
        x += label->size.w;
    }
    line->size.w = x;
    band_->add<vz::RichText>({.at = {middle_, y - 36}, .anchor = {.5f, 1}}, 560.f, style::LABEL.sized(17))
        ->setText(words.description);
}

/// The spell that the new grade brings or improves. The figure plays it if it is the hero's own.
void AttrStyleType3::showGrade()
{
    auto& now = hero_->now;
    int64_t subEntry = now.qualityInfo().sub_entry();
    auto row = now.grade() > 0 ? app.configUtils->getHeroUpgradeInfo(subEntry, now.grade()) : nullptr;
    auto [spellClass, spell] = row ? spellOf(*row) : GradeSpell();
    if (!spell)
        return;

    auto look = lookOf(spellClass);
    bool isCast = !look.action.empty();
    if (!isCast)
        repeatActions({"style"}, 5); // the figure only strikes a pose
    else if (isOwnSpell(spell->entry(), subEntry))
        presentSpell(*spell, spellClass, std::string(look.action));
    else // The table could name another hero's spell. This figure can't play it, so it's shown like a passive one.
        look = lookOf(logic::SPELL_CLASS_PAS);

    kit::label(*band_, {.at = {middle_, 356}}, text(TEXT_NEW_SPELL), style::LABEL.sized(20).colored(colors::YELLOW));
    auto className = look.name ? "【" + text(look.name) + "】" : "";
    // Despite its name, this class is that of small bonuses, which some grades bring instead of a spell. Only their
    // numbers grow with the level.
    bool isSmallBonus = spellClass == HERO_UPGRADE_SPELL_TYPE;
    showSpell(*spell,
              {.description = spellText(*spell, spell->levelup_des(), isSmallBonus ? row->spell_level() : 0),
               .className = className,
               .classColor = colors::QUALITY_COLOR[look.quality],
               .level = row->show_level()},
              314);
}

void AttrStyleType3::showStars()
{
    int most = static_cast<int>(std::max(hero_->before.star(), hero_->now.star()));
    auto head = [this, most](const HeroModel& hero, float x, float width) {
        constexpr float SOFT = 66; // width of the glow around it
        PlayerHeadIcon::Data data{.avatar = hero.info().head_icon_id(), .quality = hero.quality()};
        bool isNow = &hero == &hero_->now;
        if (isNow)
            band_->add<vz::NinePatch>({.at = {middle_ + x, 400}}, "ui/glow_soft_gold",
                                      Size{width + SOFT, width + SOFT});
        band_->add({.at = {middle_ + x, 400}, .z = 1}, vz::make<PlayerHeadIcon>(data, width))->touchable = false;
        kit::stars(*band_, {.at = {middle_ + x, 334}, .z = 2}, static_cast<int>(hero.star()), most, 30);
        kit::label(*band_, {.at = {middle_ + x, 306}}, text(WORD_STARS_AND_STEP, {hero.star(), hero.starLevel()}));
    };
    head(hero_->before, -120, 80);
    head(hero_->now, 120, 108);
    band_->add<vz::Sprite>({.at = {middle_, 400}}, "image/common/other/arrow_1");
    auto row = app.configUtils->getHeroStarInfo(hero_->now.star(), hero_->now.starLevel());
    if (!row || !row->bonus_des())
        return;
    kit::label(*band_, {.at = {middle_, 278}}, text(TEXT_STAR_BONUS), style::LABEL.sized(20).colored(colors::YELLOW));
    kit::label(*band_, {.at = {middle_, 250}}, text(row->bonus_des()), style::LABEL.sized(19).colored(colors::GREEN4));
}

/// The card turns from the old quality to the new one.
void AttrStyleType3::showQuality()
{
    auto& [now, before, step] = *hero_;
    repeatActions({"skill0"}, 4);
    Vec2 at{middle_ - 130, 356};
    auto old = band_->add<HeroCard>({.at = at, .z = 4, .scale = .8f}, before);
    auto fresh = band_->add<HeroCard>({.at = at, .z = 4, .scale = 1.1f}, now);
    for (auto card : {old, fresh})
        card->touchable = false;
    fresh->visible = false;
    old->run(seq(vz::wait(.1f), vz::scaleTo(1.1f, .2f), vz::call([this, fresh, at] {
                     fresh->visible = true;
                     band_->add<vz::Effect>({.at = at, .z = 5, .scale = 2}, "effects/effect_up_purpletoyellow/skeleton")
                         ->playAndRemove();
                     kit::glow(*fresh, fresh->size);
                     fresh->run(vz::scaleTo(.8f, .1f));
                 }),
                 vz::removeSelf()));

    showQualityChange(before.quality(), now.quality());
    showPotential(before.qualityInfo().protential(), now.qualityInfo().protential());
}

/// Above the figure: both qualities, with an arrow between them.
void AttrStyleType3::showQualityChange(int64_t before, int64_t now)
{
    float x = figureX_ - 56, after = 0;
    for (auto& picture :
         {fmt::format("image/heroList/hero_quality_{}", before), std::string("image/common/other/arrow_1"),
          fmt::format("image/heroList/hero_quality_{}", now)}) {
        auto icon = band_->add<vz::Sprite>({.at = {x, band_->size.h - 70}, .z = 4}, picture);
        icon->size = icon->size * (44 / std::max(icon->size.h, 1.f));
        icon->opacity = 0;
        icon->run(fadeInAfter(after));
        x += 56;
        after += .3f;
    }
}

void AttrStyleType3::showPotential(int64_t from, int64_t to)
{
    float left = middle_ + 10, y = 356;
    auto caption =
        kit::label(*band_, {.at = {left, y}, .anchor = {0, .5f}}, text(TEXT_POTENTIAL), style::LABEL.sized(24));
    left += caption->size.w + 14;
    auto number =
        kit::label(*band_, {.at = {left, y}, .anchor = {0, .5f}}, std::to_string(from), style::LABEL.sized(30));
    kit::countTo(*number, from, to, 2);
    left += 74;
    band_->add<vz::Sprite>({.at = {left, y}}, "image/common/other/arrow_up")->size = {24, 28};
    auto gain = kit::label(*band_, {.at = {left + 20, y}, .anchor = {0, .5f}}, "0",
                           style::LABEL.sized(24).colored(colors::GREEN4));
    kit::countTo(*gain, 0, to - from, 2);
}

/// The piece of equipment that was awakened, before and after, and the spell if it got better.
void AttrStyleType3::showAwakening()
{
    auto [before, now] = awakenedPiece(hero_->before, hero_->now);
    if (!now)
        return;
    auto showIcon = [this](const msg::HeroEquipRecord& piece, float x) {
        auto icon = band_->add<Node>({.at = {middle_ + x, 396}, .anchor = {.5f, .5f}}, Size{80, 80});
        kit::framedIcon(*icon, fmt::format("image/configImage/itemIcon/{}", equipInfo(piece)->icon()),
                        EquipItem::qualityOf(piece));
        constexpr int NO_EMPTY_STARS = 0;
        kit::stars(*icon, {.at = {40, 8}, .z = 4}, static_cast<int>(piece.star()), NO_EMPTY_STARS, 18);
    };
    showIcon(*before, -100);
    showIcon(*now, 100);
    band_->add<vz::Sprite>({.at = {middle_, 396}}, "image/common/other/arrow_1");

    auto rowOf = [](const msg::HeroEquipRecord& piece) {
        return app.configUtils->getWeaponAwakenConfigByEntry(piece.entry(), piece.awaken_level());
    };
    auto row = rowOf(*now), old = rowOf(*before); // `old` is null if the piece wasn't awakened before
    auto spell = row ? app.configUtils->getSpellInfoByEntry(row->spell()) : nullptr;
    bool isBetter = spell && (old ? old->display_level() : 0) < row->display_level();
    if (isBetter)
        showSpell(*spell, {.description = spellText(*spell, spell->levelup_des(), row->spell_level())}, 316);
}

// --- the figure

/// Plays these actions one after the other, then rests.
void AttrStyleType3::playActions(std::vector<std::string> actions)
{
    if (actions.empty())
        return figure_->play("idle");
    auto first = actions.front();
    actions.erase(actions.begin());
    figure_->play(first, vz::ONCE, [this, actions] { playActions(actions); });
}

void AttrStyleType3::repeatActions(std::vector<std::string> actions, float rest)
{
    figure_->run(vz::forever(seq(vz::wait(.5f), vz::call([this, actions] { playActions(actions); }), vz::wait(rest))));
}

/// The figure plays the new spell again and again: first its action, then its effect.
void AttrStyleType3::presentSpell(const table::SpellInfo& spell, int64_t spellClass, std::string action)
{
    constexpr int64_t HERO_WITHOUT_STRIKE = 3054; // plays the action of a spell instead
    int64_t subEntry = hero_->now.qualityInfo().sub_entry();
    if (auto special = specialActionsOf(spell, spellClass, subEntry); !special.empty())
        return repeatActions(special, 5);

    if (subEntry == HERO_WITHOUT_STRIKE && spellClass == logic::SPELL_CLASS_STRIKE)
        action = "skill1";
    constexpr float FRAMES = 30; // a second
    float windUp = static_cast<float>(spell.bar()) / FRAMES;
    figure_->run(vz::forever(seq(vz::wait(.5f), vz::call([this, action] { playActions({action}); }), vz::wait(windUp),
                                 vz::call([this, entry = spell.entry()] { showSpellEffect(entry); }), vz::wait(5))));
}

/// Plays the spell's first effect: on the figure itself, or in front of it, where an enemy would stand.
void AttrStyleType3::showSpellEffect(int64_t spell)
{
    auto effects = app.configUtils->getSpellInitiativeEffect(spell);
    if (effects.empty())
        return;
    constexpr int64_t OWN_SIDE = 2000; // targets from this id on are on the caster's side
    auto& first = *effects.begin();
    Vec2 at{first.target() >= OWN_SIDE ? figureX_ : figureX_ + 350, 200};
    auto path = fmt::format("effects/se{}/skeleton", first.fly_effect_id());
    if (vz::Effect::exists(path))
        band_->add<vz::Effect>({.at = at, .z = 5}, path)->playAndRemove();
}

// --- attributes

/// A table: each attribute with its old value, an arrow, the new value and the gain; in the last line the power. The
/// columns appear one after the other.
void AttrStyleType3::showAttributes(const Values& before, const Values& now, int64_t powerBefore, int64_t powerNow,
                                    Vec2 at)
{
    // Seconds after which each column appears
    constexpr float FADES = .5f, FIRST = 0, ARROW = .3f, SECOND = .6f, GAIN = .9f;
    auto rises = getRises(before, now);
    constexpr float LAST = 54; // keeps clear of the hint
    float pitch = std::min(30.f, (at.y - LAST) / static_cast<float>(std::max<size_t>(1, rises.size())));
    auto column = [&](float after) {
        auto made = band_->add<Node>({.at = at, .z = 3});
        made->opacity = 0;
        made->run(fadeInAfter(after, FADES));
        return made;
    };
    auto old = column(FIRST), arrows = column(ARROW), fresh = column(SECOND), gains = column(GAIN);
    float y = 0;
    // The gain counts up when it is a whole number.
    auto line = [&](const AttrRise& rise, const vz::TextStyle& style) {
        kit::label(*old, {.at = {-196, y}, .anchor = {0, .5f}}, rise.name, style);
        kit::label(*old, {.at = {-18, y}, .anchor = {1, .5f}}, rise.before, style.colored(style::CREAM));
        arrows->add<vz::Sprite>({.at = {14, y}, .scale = .4f}, "image/common/other/arrow_1");
        kit::label(*fresh, {.at = {142, y}, .anchor = {1, .5f}}, rise.now, style.colored(style::CREAM));
        gains->add<vz::Sprite>({.at = {180, y}}, "image/common/other/arrow_up")->size = {18, 22};
        auto number =
            kit::label(*gains, {.at = {194, y}, .anchor = {0, .5f}},
                       rise.isPercent ? fmt::format("{:.1f}%", rise.gain) : "0", style.colored(colors::GREEN4));
        if (!rise.isPercent)
            number->delay(GAIN, [number, gain = rise.gain] { kit::countTo(*number, 0, std::llround(gain), 1); });
        y -= pitch;
    };
    for (auto& rise : rises)
        line(rise, style::LABEL.sized(19).colored(vz::Color(0xb9c8ff)));
    line({.name = text(WORD_POWER),
          .before = std::to_string(powerBefore),
          .now = std::to_string(powerNow),
          .gain = static_cast<double>(powerNow - powerBefore),
          .isPercent = false},
         style::LABEL.sized(22).colored(vz::Color(0xffe98a)));
}

// --- dragon crystals

void AttrStyleType3::showCrystal()
{
    auto& [crystal, bonusesBefore, bonusesNow, abilityBefore, abilityNow] = crystal_;
    auto skills = skillsOf(crystal);
    constexpr float WITHOUT_SKILLS = 300;    // height of the band
    constexpr float SKILL = 85;              // height of a skill
    constexpr float TOP_TO_SKILLS = 190;     // from the band's upper edge to the first skill
    constexpr float ATTRIBUTES_HEIGHT = 150; // of the first attribute above the band's lower edge
    float height = WITHOUT_SKILLS + SKILL * static_cast<float>(skills.size());
    constexpr float RIBBON = 34; // how far the title's ribbon stands above the band; it must stay on the screen
    showFrame(height, std::min((size.h + height) / 2, size.h - RIBBON));
    kit::title(*band_, {.at = {middle_, height}, .z = 2}, text(TEXT_CRYSTAL_STAR));

    Item::Data data{.entry = crystal.entry(), .category = TYPE_DRAGON_CRYSTAL};
    band_->add<Item>({.at = {middle_, height - 78}}, data, 85.f)->touchable = false;
    showCrystalStars(static_cast<int>(crystal.star_level()), height - 134);
    auto [before, now] = attributesOf(bonusesBefore, bonusesNow);
    showAttributes(before, now, abilityBefore, abilityNow, {middle_, ATTRIBUTES_HEIGHT});
    float y = height - TOP_TO_SKILLS, after = 0;
    for (auto& [spell, isNew] : skills) {
        showCrystalSkill(*spell, isNew, y, after);
        y -= SKILL;
        after += .3f;
    }
}

void AttrStyleType3::showCrystalStars(int stars, float y)
{
    constexpr float STAR = 35;
    for (int i = 0; i < stars; i++) {
        Vec2 at{middle_ + STAR * (static_cast<float>(i) - static_cast<float>(stars - 1) / 2), y};
        auto star = band_->add<vz::Sprite>({.at = at, .z = 3}, "ui/star_small_on");
        star->size = {34, 34};
        if (i < stars - 1)
            continue;
        star->scale = {4, 4};
        star->run(
            seq(vz::scaleTo(1, .15f), vz::call([this, at] {
                    band_->add<vz::Effect>({.at = at, .z = 4}, "effects/effect_addstar/skeleton")->playAndRemove();
                })));
    }
}

/// Adds a skill's icon, name and description. They appear after `after` seconds.
void AttrStyleType3::showCrystalSkill(const table::SpellInfo& spell, bool isNew, float y, float after)
{
    auto line = band_->add<Node>({.at = {middle_, y}, .anchor = {.5f, .5f}}, Size{480, 80});
    auto icon = line->add<Node>({.at = {36, 40}, .anchor = {.5f, .5f}}, Size{66, 66});
    constexpr int64_t STAND_IN = 425404; // for spells without a picture
    kit::framedIcon(*icon, fmt::format("image/configImage/spell/{}", spell.icon() ? spell.icon() : STAND_IN),
                    PLAIN_FRAME);
    kit::label(*line, {.at = {84, 60}, .anchor = {0, .5f}}, text(spell.name()),
               style::LABEL.sized(20).colored(colors::YELLOW));
    line->add<vz::RichText>({.at = {84, 46}, .anchor = {0, 1}}, 400.f, style::LABEL.sized(16).aligned(vz::Align::Left))
        ->setText(spellText(spell, spell.effect_des()));
    line->opacity = 0;
    line->run(fadeInAfter(after));
    if (!isNew)
        return;
    auto tag = icon->add<vz::NinePatch>({.at = {14, 58}, .z = 5, .scale = 2, .turn = -30}, "ui/ribbon_tag_green",
                                        Size{46, 24});
    kit::label(*tag, {.at = tag->center()}, text(TEXT_NEW), style::LABEL.sized(15));
    tag->run(seq(vz::wait(after), vz::scaleTo(1, .15f)));
}
