#include "app/views/growth/AttrStyleType2.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/things.h"
#include "message/login.pb.h"
#include "table/dragons.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Text.h"

using vz::Node;
using vz::Ptr;
using vz::Size;
using vz::Vec2;

static constexpr vz::Event<> NEW_ATTRSTYLETYPE_COME{"NEW_ATTRSTYLETYPE_COME"};

namespace {

constexpr float WIDTH = 700;
constexpr float LINE = 30;
constexpr float OPENS = .1f;
constexpr float STAYS = 1.8f;

enum Text {
    TEXT_LEVEL = 2428,
    TEXT_ADVANCED_TO = 4232,
    TEXT_ALL_ATTRIBUTES = 996006,
    TEXT_SOUL_PARTS = 996081, // and the three after it
    TEXT_LV = 91100491,
    TEXT_AWAKENED = 500001024,
    TEXT_SPIRIT = 500001032,
    TEXT_TEAM_SPELL = 500001018,
    TEXT_TALENT = 500001035,
    TEXT_BONUS = 500001027,
};

Ptr<Node> sheet(float width, float height)
{
    return vz::make<Node>(Size{width, height});
}

void arrow(Node& on, float y)
{
    on.add<vz::Sprite>({.at = {on.size.w / 2, y}, .scale = .8f}, "image/common/other/arrow_1");
}

void icon(Node& on, Vec2 at, const std::string& picture, int64_t quality, float width = 80)
{
    kit::framed(*on.add<Node>({.at = at, .anchor = {.5f, .5f}}, Size{width, width}), picture, quality);
}

vz::RichText* words(Node& on, Vec2 at, float width, const std::string& what, float size = 18)
{
    auto made = on.add<vz::RichText>({.at = at, .anchor = {.5f, 1}}, width, style::LABEL.sized(size));
    made->setText(what);
    return made;
}

// --- what each kind shows between its title and the attributes

/// The first piece of which this has risen.
Ptr<Node> equipment(const HeroGrowth& step, int64_t (*value)(const msg::HeroEquipRecord&))
{
    auto on = sheet(260, 100);
    for (auto& now : step.now.record.equips())
        for (auto& before : step.before.record.equips()) {
            auto row = app.configUtils->getEquipInfoByEntry(now.entry());
            if (before.entry() != now.entry() || value(now) <= value(before) || !row)
                continue;
            auto picture = fmt::format("image/configImage/itemIcon/{}", row->icon());
            icon(*on, {30, 50}, picture, before.quality() / 10);
            icon(*on, {230, 50}, picture, now.quality() / 10);
            arrow(*on, 50);
            return on;
        }
    return on;
}

/// The four places of the hero's stars; those still empty show what belongs there only by its quality.
Ptr<Node> starItems(const HeroGrowth& step)
{
    auto on = sheet(260, 150);
    auto place = [&](const HeroModel& hero, float x) {
        auto row = app.configUtils->getHeroStarInfo(hero.star(), hero.starLevel());
        for (int i = 0; row && i < std::min(row->star_item_size(), 4); i++) {
            auto item = thingOf(row->star_item(i));
            Vec2 at{x + (i % 2 ? 60.f : 0.f), i < 2 ? 100.f : 40.f};
            if (hero.getStarItem(i + 1))
                icon(*on, at, item.picture, item.quality, 54);
            else
                on->add<vz::Sprite>({.at = at}, fmt::format("ui/frame_{}", std::clamp<int64_t>(item.quality, 1, 6)))
                    ->size = {54, 54};
        }
    };
    place(step.before, -10);
    place(step.now, 210);
    arrow(*on, 70);
    return on;
}

Ptr<Node> advance(const HeroGrowth& step)
{
    auto on = sheet(250, 100);
    auto level = [&](const HeroModel& hero, float x) {
        int64_t now = hero.record.advance_level();
        auto row = app.configUtils->getAdvanceByLevel(now);
        double percent = row && row->attr_value_size() ? row->attr_value(0) / 100 : 0;
        kit::label(*on, {.at = {x, 72}}, text(TEXT_ADVANCED_TO, {now}), style::LABEL.sized(25));
        kit::label(*on, {.at = {x, 36}}, text(TEXT_BONUS) + vz::numberText(percent) + "%",
                   style::LABEL.colored(colors::YELLOW));
    };
    level(step.before, -25);
    level(step.now, 275);
    arrow(*on, 56);
    return on;
}

Ptr<Node> artifact(const HeroGrowth& step)
{
    auto on = sheet(250, 100);
    auto place = [&](int64_t entry, float x) {
        auto thing = thingOf(entry, TYPE_ARTIFACT);
        icon(*on, {x, 50}, thing.picture, thing.quality);
    };
    if (step.artifactBefore && step.artifactNow) {
        place(step.artifactBefore, 25);
        place(step.artifactNow, 225);
        arrow(*on, 50);
    } else if (int64_t only = step.artifactBefore + step.artifactNow) {
        place(only, 125);
    }
    return on;
}

std::vector<Grant> grantsOf(const table::SpellTeamUpgrade& row)
{
    std::vector<Grant> grants;
    for (int i = 0; i < std::min(row.attr_class_size(), row.attr_value_size()); i++)
        grants.push_back({row.attr_class(i), row.attr_value(i)});
    return grants;
}

}

AttrStyleType2::AttrStyleType2(Change change) : change_(std::move(change))
{
    anchor = {.5f, .5f};
}

void AttrStyleType2::show(int kind, const HeroGrowth& step)
{
    auto& [before, now, content, artifactBefore, artifactNow] = step;
    auto rises = getAttrList(before.getAttrValues(), now.getAttrValues());
    auto tell = [&](int title, const Ptr<Node>& shown, bool isTold = true) {
        present({text(title), shown, rises, isTold ? content : std::vector<AttrTextLine>()});
    };
    switch (kind) {
    case AttrStyleTYPE::EQUIP_QU_UP:
        return tell(500001026, equipment(step, [](auto& piece) -> int64_t { return piece.quality(); }));
    case AttrStyleTYPE::EQUIP_JX:
        return tell(TEXT_AWAKENED, equipment(step, [](auto& piece) -> int64_t { return piece.awaken_level(); }));
    case AttrStyleTYPE::HERO_STAR_PY:
        if (before.star() == now.star() && before.starLevel() == now.starLevel())
            return tell(500001023, starItems(step), false);
        break;
    case AttrStyleTYPE::HERO_ADVANCE_UP:
        return tell(4487, advance(step), false);
    case AttrStyleTYPE::ARTIFACT_LV_UP:
        return tell(8072, artifact(step));
    case AttrStyleTYPE::ARTIFACT_REFINE:
        return tell(500001033, artifact(step));
    case AttrStyleTYPE::ARTIFACT_SET:
        return tell(500001014, artifact(step));
    case AttrStyleTYPE::ARTIFACT_CHANGE:
        return tell(500001017, artifact(step));
    }
    app.events.dispatch(NEW_ATTRSTYLETYPE_COME);
}

void AttrStyleType2::show(const TalentGrowth& step)
{
    auto on = sheet(200, 150);
    if (auto spell = app.configUtils->getSpellInfoByEntry(step.spell)) {
        icon(*on, {100, 118}, spellPicture(*spell), step.quality, 72);
        on->add<vz::Sprite>({.at = {100, 66}, .scale = .6f}, "image/common/other/arrow_1");
        kit::label(*on, {.at = {60, 66}, .anchor = {1, .5f}}, text(TEXT_LV) + std::to_string(step.level - 1));
        kit::label(*on, {.at = {140, 66}, .anchor = {0, .5f}}, text(TEXT_LV) + std::to_string(step.level));
        words(*on, {100, 50}, 320, spellText(*spell, spell->effect_des(), step.level));
    }
    present({text(TEXT_TALENT), on, step.attributes, {}, [] { app.events.dispatch(TALENT_UP_FINISHED); }});
}

void AttrStyleType2::show(const TeamSpellGrowth& step)
{
    auto on = sheet(250, 100);
    std::vector<AttrLine> rises;
    for (size_t i = 0; i < std::min(step.before.size(), step.now.size()); i++) {
        auto &before = step.before[i], &now = step.now[i];
        if (before.entry != now.entry || before.level >= now.level)
            continue;
        auto& tables = *app.configUtils;
        auto spell = tables.getSpellInfoByEntry(now.entry);
        auto old = tables.getSpellTeamUpgradeWithLevel(now.entry, before.level);
        auto fresh = tables.getSpellTeamUpgradeWithLevel(now.entry, now.level);
        if (!spell || !old || !fresh)
            break;
        rises = getTeamAttrList(grantsOf(*old), grantsOf(*fresh));
        bool isAnother =
            old->bind_spell_size() > 1 && fresh->bind_spell_size() > 1 && old->bind_spell(1) != fresh->bind_spell(1);
        if (isAnother)
            on->size = {250, 250};
        auto side = [&](float x, int64_t level, const table::SpellTeamUpgrade& row) {
            kit::label(*on, {.at = {x, on->size.h - 50}},
                       fmt::format("{} {}{}", text(spell->name()), text(TEXT_LEVEL), level), style::LABEL.sized(22));
            if (!isAnother)
                return;
            icon(*on, {x, 140}, fmt::format("image/configImage/teamSpell/{}", spell->icon()), 4, 84);
            if (auto bound = tables.getSpellInfoByEntry(row.bind_spell(1)))
                words(*on, {x, 90}, 220, text(bound->basic_des()));
        };
        side(5, before.level, *old);
        side(245, now.level, *fresh);
        arrow(*on, on->size.h - 50);
        break;
    }
    present({text(TEXT_TEAM_SPELL), on, rises});
}

void AttrStyleType2::show(const DragonSoulGrowth& step)
{
    auto on = sheet(250, 250);
    constexpr const char* PICTURES[] = {"dragonHead", "dragonClaw", "dragonWing", "dragonTail"};
    int part = std::clamp(step.part, 1, 4);
    auto name = text(TEXT_SOUL_PARTS + part - 1);
    auto side = [&](float x, int64_t level) {
        auto row = app.configUtils->getDragonSoulUpgradeInfoByLevel(part, level);
        double percent = row ? row->all_upgrade_percent() * 100 : 0;
        kit::label(*on, {.at = {x, 216}}, fmt::format("{}{} {}", text(TEXT_LV), level, name), style::LABEL.sized(22));
        on->add<vz::Sprite>({.at = {x, 128}}, fmt::format("image/dragonSoul/{}", PICTURES[part - 1]))->size = {130,
                                                                                                               130};
        kit::label(*on, {.at = {x, 36}}, text(TEXT_ALL_ATTRIBUTES) + vz::numberText(percent) + "%");
    };
    side(-5, step.before);
    side(255, step.now);
    arrow(*on, 128);
    present({name + text(TEXT_AWAKENED), on, getTeamAttrList(step.grantsBefore, step.grantsNow)});
}

void AttrStyleType2::show(const SpiritGrowth& step)
{
    auto on = sheet(250, 200);
    auto side = [&](float x, const msg::ElementSpriteRecord& record) {
        auto spirit = app.configUtils->getSpiritInfoById(record.entry());
        if (!spirit)
            return;
        kit::label(*on, {.at = {x, 176}}, fmt::format("{} +{}", text(spirit->name()), spirit->grade()),
                   style::LABEL.sized(24).colored(colors::QUALITY_SPRITE_COLOR[static_cast<int>(spirit->quality())]));
        auto spell = app.configUtils->getSpellInfoByEntry(spirit->base_skill_entry());
        if (!spell)
            return;
        icon(*on, {x, 122}, spellPicture(*spell), 1, 64);
        kit::label(*on, {.at = {x, 72}}, text(spell->name()), style::LABEL.sized(22).colored(colors::LABEL_SPIRIT));
        words(*on, {x, 56}, 250, text(spell->basic_des()), 20);
    };
    side(-25, step.before);
    side(275, step.now);
    arrow(*on, 122);
    present({text(TEXT_SPIRIT), on});
}

// --- the panel

void AttrStyleType2::present(Change change)
{
    auto panel = vz::make<AttrStyleType2>(std::move(change));
    app.scene->getLayerDialog()->add({.at = vz::Stage::get().center(), .scale = .6f}, panel);
    app.events.dispatch(NEW_ATTRSTYLETYPE_COME);
    panel->appear();
}

void AttrStyleType2::build()
{
    auto& [title, content, attributes, texts, seen] = change_;
    std::ranges::stable_sort(attributes, {}, &AttrLine::flag); // gains above losses
    size = {WIDTH, content->size.h + LINE * static_cast<float>(attributes.size() + texts.size()) + 110};
    kit::panel(*this, {.at = center()}, {size.w + 24, size.h + 20});
    kit::title(*this, {.at = {WIDTH / 2, size.h + 4}}, title);
    auto separate = [this](float y) {
        add<vz::Shade>({.at = {WIDTH / 2, y}, .anchor = {.5f, .5f}}, Size{WIDTH * .7f, 2}, vz::Color(0xffe27a, 90));
    };

    float y = size.h - 36;
    add({.at = {WIDTH / 2, y}, .anchor = {.5f, 1}}, content);
    y -= content->size.h + 9;
    if (!attributes.empty() || !texts.empty())
        separate(y);
    y += 5;
    for (auto& line : attributes) {
        y -= LINE;
        kit::label(*this, {.at = {WIDTH / 2 - 8, y}, .anchor = {1, .5f}}, line.title, style::LABEL.sized(22));
        kit::label(*this, {.at = {WIDTH / 2 + 8, y}, .anchor = {0, .5f}}, line.shown(),
                   style::LABEL.sized(22).colored(line.flag == "-" ? style::SHORT_DARK : colors::GREEN4));
    }
    if (!texts.empty() && !attributes.empty()) {
        separate(y - 20);
        y -= 12;
    }
    for (auto& line : texts)
        addText(line, y -= LINE);
}

void AttrStyleType2::addText(const AttrTextLine& line, float y)
{
    if (line.showStr.empty())
        return;
    Ptr<Node> shown;
    if (line.isRichText) {
        auto rich = vz::make<vz::RichText>(0.f, style::LABEL.sized(22));
        rich->setText(line.showStr);
        shown = rich;
    } else {
        shown = vz::make<vz::Label>(line.showStr, style::LABEL.sized(22));
    }
    add({.at = {WIDTH / 2, y}, .anchor = {.5f, .5f}}, shown);
    if (!line.awakenLevel)
        return;
    auto badge = add<vz::NinePatch>({.anchor = {0, .5f}}, "ui/ribbon_tag_violet", Size{54, 28});
    kit::label(*badge, {.at = badge->center()}, fmt::format("+{}", line.awakenLevel));
    shown->position.x -= badge->size.w / 2;
    badge->position = {shown->position.x + shown->size.w / 2 + 5, y};
}

void AttrStyleType2::appear()
{
    listen(app.events, NEW_ATTRSTYLETYPE_COME, &AttrStyleType2::close);
    opacity = 0;
    run(seq(vz::spawn(vz::scaleTo(1, OPENS), vz::fadeIn(OPENS)), vz::wait(STAYS), vz::call([this] {
                if (change_.seen)
                    change_.seen();
                close();
            })));
}

void AttrStyleType2::close()
{
    if (std::exchange(isClosing_, true))
        return;
    stopActions();
    run(seq(vz::spawn(vz::scaleTo(.5f, OPENS), vz::fadeOut(OPENS)),
            vz::call([] { app.events.dispatch(HERO_SHOW_ADD_ABILITY); }), vz::removeSelf()));
}
