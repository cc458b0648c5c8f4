#include "app/views/heroes/HeroTalentPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/common.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/common/gear.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/talents.pb.h"

namespace heroes {

namespace {

enum Text : int64_t {
    TEXT_MOST = 4056,
    TEXT_TRAIN = 990134,
    TEXT_AUTO = 990135,
    TEXT_STOP = 990136,
    TEXT_ALL_SKILLS = 990113,
    TEXT_SKILL = 990137,
    TEXT_NEXT_AT = 990138,
    TEXT_NOTHING = 990139,
    TEXT_SKILLS = 990140,
};

std::vector<const table::TalentSkill*> skillsOf(const HeroModel& hero)
{
    std::vector<const table::TalentSkill*> skills;
    for (auto& row : app.configUtils->getTable<table::TalentSkill>())
        if (row.vocation_id() == hero.info().vocation_id() && row.quality() == hero.quality())
            skills.push_back(&row);
    return skills;
}

}

void HeroTalentPanel::build()
{
    GrowthPanel::build();
    // Training only ever adds, so that its result is always kept. The reply may still be for who stood here before.
    listen(app.events, HERO_TALENT_UP, [this](const msg::TalentUpgradeRes& reply) {
        auto entry = std::exchange(trained_, 0);
        if (!entry)
            return;
        model.talentUpConfirm(entry, true);
        auto skills = skillsOf(hero());
        auto level = static_cast<size_t>(hero().record.talent_info().talent_skill_level());
        if (reply.skill_up() && level < skills.size())
            AttrStyleType2::show(
                TalentGrowth{skills[level]->skill_id(), hero().quality(), static_cast<int64_t>(level) + 1, {}});
    });
    listen(app.events, HERO_TALENT_UP_CONFIRM, [this] {
        refresh();
        goOn();
    });
    listen(app.events, HERO_VIEW_SOCKECT_ERROR, &HeroTalentPanel::stopAuto);
}

void HeroTalentPanel::show()
{
    auto ways = app.configUtils->getTalentUpgradeCostByVocationId(hero().info().vocation_id());
    if (ways.empty()) {
        kit::label(*card, {.at = card->center()}, text(TEXT_NOTHING), style::PAPER.sized(20));
        return;
    }
    showAttributes();
    showSkill();
    if (isFull_)
        return showMost();
    showWays();
}

void HeroTalentPanel::showAttributes()
{
    constexpr int64_t LEAST_LEVEL = 32;
    auto rows = app.configUtils->getTalentMaxByVocationId(hero().info().vocation_id());
    auto most = std::ranges::find(rows, std::max(hero().level(), LEAST_LEVEL), &table::TalentAttrMax::level);
    if (most == rows.end())
        return;
    auto& attrs = hero().record.talent_info().attr().attrs();
    float y = CARD.h - 34;
    isFull_ = true;
    for (int i = 0; i < most->attr_class_size(); i++, y -= 42) {
        int64_t now = i < attrs.size() ? attrs[i].value() : 0, top = most->attr_value(i);
        isFull_ &= now >= top;
        kit::label(*card, {.at = {28, y}, .anchor = {0, .5f}}, attributeName(most->attr_class(i) / 1000),
                   style::PAPER.colored(style::INK_LABEL));
        auto bar = kit::bar(*card, {.at = {292, y}}, kit::Bar::Life, {380, 24});
        bar->setPercent(std::min(100.f, 100 * static_cast<float>(now) / static_cast<float>(std::max<int64_t>(1, top))));
        kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("+{} / {}", now, top), style::LABEL.sized(16));
    }
}

void HeroTalentPanel::showSkill()
{
    auto skills = skillsOf(hero());
    if (skills.empty())
        return;
    auto& talent = hero().record.talent_info();
    auto level = std::clamp<int64_t>(talent.talent_skill_level(), 0, static_cast<int64_t>(skills.size()));
    auto row = skills[static_cast<size_t>(std::max<int64_t>(1, level)) - 1];
    if (auto spell = app.configUtils->getSpellInfoByEntry(row->skill_id())) {
        auto icon = card->add<SpellItem>({.at = {54, 60}}, *spell, 64.f);
        icon->gray = level == 0;
        kit::label(*card, {.at = {98, 82}, .anchor = {0, .5f}}, text(TEXT_SKILL, {text(spell->name()), level}),
                   {.size = 20, .color = style::COST, .face = vz::Face::Serif});
        kit::label(*card, {.at = {98, 66}, .anchor = {0, 1}},
                   level < static_cast<int64_t>(skills.size())
                       ? text(TEXT_NEXT_AT, {talent.ability(), skills[static_cast<size_t>(level)]->unlock_ability()})
                       : text(TEXT_MOST),
                   style::PAPER.sized(16));
    }
    kit::button(
        *card, {.at = {CARD.w - 60, 50}}, text(TEXT_ALL_SKILLS), kit::ButtonKind::Small, [this] { listSkills(); }, 84);
}

GrowthPanel::Costs HeroTalentPanel::costOf(const table::TalentUpgradeCost& way) const
{
    Costs costs;
    for (auto& part : Setting(way.cost()).parts(';'))
        if (auto price = Setting(part).parts(','); price.size() == 3)
            costs.emplace_back(std::stoll(price[1]), std::stoll(price[2]));
    return costs;
}

/// Three ways to pay; the chosen one shines.
void HeroTalentPanel::showWays()
{
    constexpr vz::Size WAY{162, 74};
    float x = WAY.w / 2 + 4;
    bool canPay = false;
    for (auto& way : app.configUtils->getTalentUpgradeCostByVocationId(hero().info().vocation_id())) {
        auto box =
            card->add<vz::Button>({.at = {x, -54}}, vz::Button::Options{.picture = "", .size = WAY, .zooms = false});
        kit::row(*box->face(), {.at = box->center()}, WAY, way.index() == way_ ? kit::Row::Mine : kit::Row::Blue);
        bool isEnough = true;
        auto costs = costOf(way);
        float y = WAY.h / 2 + 15 * static_cast<float>(costs.size() - 1);
        for (auto& [item, amount] : costs) {
            bool has = app.roleModel->getItemNum(item) >= amount;
            isEnough &= has;
            kit::price(*box->face(), {.at = {WAY.w / 2, y}, .z = 3}, thingOf(item).picture, std::to_string(amount),
                       way.index() == way_ ? style::PAPER : style::LABEL, has);
            y -= 30;
        }
        box->onClick = [this, index = way.index()] {
            way_ = index;
            nextFrame([this] { refresh(); });
        };
        if (way.index() == way_)
            canPay = isEnough;
        x += WAY.w + 8;
    }
    showAction(
        text(TEXT_TRAIN), canPay, [this] { train(1); }, SIZE.w * .26f, kit::ButtonKind::Blue);
    showAction(
        text(isAuto_ ? TEXT_STOP : TEXT_AUTO), canPay || isAuto_,
        [this] {
            if (isAuto_)
                return stopAuto();
            isAuto_ = true;
            train(10);
        },
        SIZE.w * .74f);
}

void HeroTalentPanel::train(int64_t times)
{
    for (auto& way : app.configUtils->getTalentUpgradeCostByVocationId(hero().info().vocation_id()))
        if (way.index() == way_)
            for (auto& [item, amount] : costOf(way)) {
                times = std::min(times, app.roleModel->getItemNum(item) / amount);
                if (times == 0) {
                    stopAuto();
                    return app.scene->openPanel(GAIN_RESOURCE_PANEL, item, amount);
                }
            }
    trained_ = hero().entry();
    model.talentUp(trained_, way_, times);
}

void HeroTalentPanel::goOn()
{
    if (!isAuto_)
        return;
    if (isFull_)
        return stopAuto();
    after(.4, [this] {
        if (isAuto_)
            train(10);
    });
}

void HeroTalentPanel::stopAuto()
{
    if (std::exchange(isAuto_, false))
        nextFrame([this] { refresh(); });
}

void HeroTalentPanel::listSkills()
{
    auto list = [entry = hero().entry()] {
        std::vector<ChoiceDialog::Row> rows;
        auto hero = app.roleModel->getHeroModeByEntry(entry);
        for (auto row : skillsOf(*hero))
            if (auto spell = app.configUtils->getSpellInfoByEntry(row->skill_id()))
                rows.push_back({.icon = vz::make<SpellItem>(*spell, 64.f),
                                .name = text(TEXT_SKILL, {text(spell->name()), row->level()}),
                                .quality = static_cast<int>(hero->quality()),
                                .words = spellText(*spell, spell->effect_des(), row->level()),
                                .isDone = row->level() > hero->record.talent_info().talent_skill_level()});
        return rows;
    };
    vz::make<ChoiceDialog>(text(TEXT_SKILLS), list, "")->open();
}

}
