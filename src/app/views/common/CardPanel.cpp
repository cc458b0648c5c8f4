#include "app/views/common/CardPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"

static const vz::RegisterScreen<CardPanel> registration{CARD_PANEL};

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CARD{330, 410}, FACTS{470, 384};

}

CardPanel::CardPanel(HeroCardParam param) : Celebration(param.closed), param_(std::move(param)) {}

void CardPanel::build()
{
    Celebration::build();
    showCard();
    showFacts();
    showTapHint(*this, {size.w / 2, 44});
}

void CardPanel::showCard()
{
    Vec2 at{size.w / 2 - 250, size.h / 2 + 16};
    auto card = add<HeroCard>({.at = at, .z = 1}, *param_.hero, CARD);
    kit::glow(*card, card->size);
    if (!param_.isNew)
        return;
    card->scale = {0, 0};
    card->run(seq(vz::scaleTo(1.12f, .22f, vz::Ease::SineOut), vz::scaleTo(1, .18f, vz::Ease::BackOut)));
    constexpr float RIBBON_SCALE = 1.15f;
    showRibbon({size.w / 2, size.h - 56}, text(WORD_NEW_COMPANION), RIBBON_SCALE);
}

static void addSpells(vz::Node& sheet, const HeroModel& hero)
{
    constexpr int SHOWN = 3;
    auto spells = app.configUtils->getHeroSpellInfo(hero.qualityInfo().sub_entry());
    float y = 206;
    for (int i = 0; spells && i < std::min(SHOWN, spells->spell_size()); i++) {
        auto spell = app.configUtils->getSpellInfoByEntry(spells->spell(i));
        if (!spell)
            continue;
        auto icon = sheet.add<vz::Node>({.at = {52, y}, .anchor = {.5f, .5f}}, Size{52, 52});
        kit::framedIcon(*icon, spellPicture(*spell), hero.quality(), .86f);
        kit::label(sheet, {.at = {90, y + 14}, .anchor = {0, .5f}}, text(spell->name()),
                   style::PAPER.colored(vz::Color(0xb23a2a)));
        kit::label(sheet, {.at = {90, y + 2}, .anchor = {0, 1}}, text(spell->basic_des()),
                   style::PAPER.sized(15).wrapped(FACTS.w - 108));
        y -= 74;
    }
}

static void addVocation(vz::Node& sheet, Vec2 at, int64_t vocation)
{
    if (vocation < ATTACK_HERO || vocation > ASSISTANT_HERO)
        return;
    sheet.add<vz::Sprite>({.at = {at.x + 18, at.y}}, fmt::format("ui/card_job_{}", vocation))->size = {36, 36};
    kit::label(sheet, {.at = {at.x + 42, at.y}, .anchor = {0, .5f}}, text(HERO_TYPE_LIST[vocation - 1]), style::PAPER);
}

void CardPanel::showFacts()
{
    auto& hero = *param_.hero;
    auto& info = hero.info();
    auto sheet = kit::card(*this, {.at = {size.w / 2 + 190, size.h / 2 + 16}, .z = 1}, FACTS);
    int quality = static_cast<int>(hero.quality());
    auto name = kit::label(*sheet, {.at = {28, FACTS.h - 40}, .anchor = {0, .5f}}, text(info.name()),
                           style::TITLE.colored(style::quality(quality)));
    addVocation(*sheet, name->position + Vec2{name->size.w + 18, 0}, info.vocation_id());
    kit::label(*sheet, {.at = {FACTS.w - 28, name->position.y}, .anchor = {1, .5f}},
               fmt::format("{} {}", text(WORD_POTENTIAL), hero.qualityInfo().protential()),
               style::PAPER.colored(style::INK_LABEL));
    kit::label(*sheet, {.at = {28, FACTS.h - 72}, .anchor = {0, 1}}, text(info.introduction()),
               style::PAPER.sized(17).wrapped(FACTS.w - 56));
    addSpells(*sheet, hero);
}
