#include "app/views/common/HeroInfoTip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/gear.h"
#include "app/views/common/heads.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/Stage.h"

namespace {

constexpr float WIDTH = 366, HEAD = 90, SPELL = 97, BOTTOM = 8;

int orderOf(const table::SpellInfo& spell)
{
    if (spell.class_() == SUPER_SPELL)
        return 0;
    return spell.class_() == UNIQUE_SPELL ? 1 : 2;
}

/// The hero's spells: the ultimate first, then the skill, then all others.
std::vector<const table::SpellInfo*> spellsOf(int64_t hero)
{
    std::vector<const table::SpellInfo*> spells;
    auto info = app.configUtils->getHeroInfoByEntry(hero);
    auto quality = info ? app.configUtils->getHeroQualityInfo(hero, info->quality()) : nullptr;
    // A hero has other spells with each quality, under that quality's number. A monster has the same ones always.
    int64_t whoseSpells = quality ? quality->sub_entry() : hero;
    if (auto row = app.configUtils->getHeroSpellInfo(whoseSpells))
        for (int64_t entry : row->spell())
            if (auto spell = entry ? app.configUtils->getSpellInfoByEntry(entry) : nullptr)
                spells.push_back(spell);
    std::ranges::sort(spells, {}, [](auto spell) { return std::pair(orderOf(*spell), spell->entry()); });
    return spells;
}

/// The middle of a panel beside a touched point: to its left if there is room, else to its right, and always within the
/// upper and lower edge of the screen.
vz::Vec2 placeBeside(vz::Vec2 touched, vz::Size panel, vz::Size screen)
{
    constexpr float AWAY = 30, EDGE = 6;
    float x = touched.x - AWAY - panel.w / 2;
    if (x < panel.w / 2 + EDGE)
        x = touched.x + AWAY + panel.w / 2;
    return {x, std::min(std::max(touched.y, panel.h / 2 + EDGE), screen.h - panel.h / 2 - EDGE)};
}

void addSpells(vz::Node& panel, const std::vector<const table::SpellInfo*>& spells)
{
    float top = panel.size.h - HEAD;
    for (auto spell : spells) {
        panel.add<SpellItem>({.at = {46, top - SPELL / 2}}, *spell, 62.f);
        kit::label(panel, {.at = {86, top - 18}, .anchor = {0, .5f}}, text(spell->name()),
                   {.size = 18, .color = style::COST, .face = vz::Face::Serif});
        kit::label(panel, {.at = {86, top - 32}, .anchor = {0, 1}}, spellText(*spell, spell->effect_des()),
                   style::PAPER.sized(15).wrapped(panel.size.w - 106));
        top -= SPELL;
    }
}

}

HeroInfoTip::HeroInfoTip(int64_t hero, const vz::Node& anchor)
    : Node(vz::Stage::get().size), hero_(hero), beside_(anchor.onScreen(anchor.center()))
{}

void HeroInfoTip::build()
{
    add<MaskLayer>({.at = center()}, vz::Color(0, 0, 0, 0))->onClick = [this](vz::Vec2) { close(); };
    auto spells = spellsOf(hero_);
    vz::Size panel{WIDTH, HEAD + SPELL * static_cast<float>(spells.size()) + BOTTOM};
    auto ground = kit::card(*this, {.at = placeBeside(beside_, panel, size)}, panel);
    ground->touchable = true;
    ground->onTouch = [](const vz::Touch&) { return true; }; // a tap on it doesn't close it
    showHead(*ground);
    addSpells(*ground, spells);
    listen(app.events, HERO_INFO_TIP_CLOSE, &HeroInfoTip::close);
}

void HeroInfoTip::showHead(Node& panel)
{
    auto hero = app.configUtils->getHeroInfoByEntry(hero_);
    if (!hero)
        return;
    constexpr int64_t TEXT_ROLE = 4217;
    float y = panel.size.h - HEAD / 2;
    panel.add<HeroIcon>({.at = {46, y}, .anchor = {.5f, .5f}}, HeroIcon::Data{.entry = hero_}, 63.f);
    auto name = kit::label(panel, {.at = {86, y + 16}, .anchor = {0, .5f}}, text(hero->name()),
                           style::PAPER.sized(20).colored(style::qualityInk(static_cast<int>(hero->quality()))));
    if (auto job = hero->vocation_id(); job >= ATTACK_HERO && job <= ASSISTANT_HERO) {
        float x = name->position.x + name->size.w + 24;
        panel.add<vz::Sprite>({.at = {x, y + 16}}, fmt::format("ui/card_job_{}", job))->size = {30, 30};
        kit::label(panel, {.at = {x + 20, y + 16}, .anchor = {0, .5f}}, text(HERO_TYPE_LIST[job - 1]),
                   style::PAPER.sized(17).colored(style::INK_LABEL));
    }
    auto words = text(TEXT_ROLE) + (hero->description().empty() ? "" : text(hero->description(0)));
    kit::label(panel, {.at = {86, y - 14}, .anchor = {0, .5f}}, words, style::PAPER.sized(16))
        ->shrinkTo(panel.size.w - 104, 11);
}

void HeroInfoTip::open()
{
    anchor = {.5f, .5f};
    position = vz::Stage::get().center();
    app.scene->getLayerPop()->attach(shared_from_this());
}

void closeTips()
{
    app.events.dispatch(HERO_INFO_TIP_CLOSE);
    app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT);
}

int HeroFetterOpen::shownNow_ = 0;

/// A notice in a frame, such as that a hero has a new bond. `vz::make` is enough to show one: it adds itself to the
/// scene here, and leaves it after a moment.
void HeroFetterOpen::build()
{
    constexpr float PITCH = 50;
    size = {shown_->size.w + 40, shown_->size.h + 24};
    anchor = {.5f, .5f};
    position = vz::Stage::get().center() + vz::Vec2{0, PITCH * static_cast<float>(shownNow_)}; // above the other ones
    shownNow_++; // `left` takes it off again
    kit::field(*this, {.at = center()}, size, .92f);
    add({.at = center(), .anchor = {.5f, .5f}, .z = 1}, shown_);
    opacity = 0;
    scale = {.6f, .6f};
    run(seq(vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .1f)), vz::wait(2), vz::scaleTo(0, .2f), vz::removeSelf()));
    app.scene->getLayerPop()->attach(shared_from_this());
}
