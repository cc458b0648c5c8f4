#include "app/views/heroes/HeroTalentPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/training.h"
#include "app/views/common/gear.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/talents.pb.h"
#include "vz/ranges.h"

namespace heroes {

namespace {

enum Text : int64_t {
    TEXT_TRAIN = 990134,
    TEXT_AUTO = 990135,
    TEXT_STOP = 990136,
    TEXT_NEXT_AT = 990138,
    TEXT_NOTHING = 990139,
    TEXT_SKILLS = 990140,
};

/// The levels of the talent skill for heroes of this vocation and quality.
std::vector<const table::TalentSkill*> skillsOf(const HeroModel& hero)
{
    std::vector<const table::TalentSkill*> skills;
    for (auto& row : app.configUtils->getTable<table::TalentSkill>())
        if (row.vocation_id() == hero.info().vocation_id() && row.quality() == hero.quality())
            skills.push_back(&row);
    return skills;
}

}

/// A training takes two requests: the server answers the first with the result, and keeps it after the second, which
/// confirms it.
void HeroTalentPanel::build()
{
    GrowthPanel::build();
    listen(app.events, HERO_TALENT_UP, &HeroTalentPanel::onTrained);
    listen(app.events, HERO_TALENT_UP_CONFIRM, [this] {
        heroAwaitingConfirmation_ = 0;
        refreshSoon();
        continueAutoTraining();
    });
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, &HeroTalentPanel::confirmAfterReconnection);
    listen(app.events, HERO_VIEW_SOCKECT_ERROR, &HeroTalentPanel::stopAuto);
}

/// Confirms a training that the lost connection has interrupted: the player has paid for it.
void HeroTalentPanel::confirmAfterReconnection()
{
    heroAwaitingResult_ = 0; // if the result still comes, `onTrained` mustn't confirm it again
    if (heroAwaitingConfirmation_)
        model.talentUpConfirm(heroAwaitingConfirmation_);
}

/// Confirms the result, as training never lowers a value, and announces a higher skill.
void HeroTalentPanel::onTrained(const msg::TalentUpgradeRes& reply)
{
    auto entry = std::exchange(heroAwaitingResult_, 0);
    if (!entry) // the reply is for the hero shown before, or comes late, after a reconnection
        return;
    model.talentUpConfirm(entry);
    auto skills = skillsOf(hero());
    auto level = static_cast<size_t>(hero().record.talent_info().talent_skill_level()); // rises with the confirmation
    if (reply.skill_up() && level < skills.size())
        AttrStyleType2::show(TalentGrowth{.hero = hero(),
                                          .spell = skills[level]->skill_id(),
                                          .level = static_cast<int64_t>(level) + 1,
                                          .attributes = {}});
}

/// If the player leaves before the reply to a training has arrived, confirms the training now: `onTrained` won't be
/// called any more.
void HeroTalentPanel::left()
{
    if (heroAwaitingResult_)
        model.talentUpConfirm(heroAwaitingResult_);
    GrowthPanel::left();
}

void HeroTalentPanel::show()
{
    if (ways().empty()) {
        kit::label(*card, {.at = card->center()}, text(TEXT_NOTHING), style::PAPER.sized(20));
        return;
    }
    showAttributes();
    showSkill();
    if (isFullyTrained())
        return showHighestReached();
    showTrainingCosts();
}

Rows<table::TalentUpgradeCost> HeroTalentPanel::ways() const
{
    return app.configUtils->getTalentUpgradeCostByVocationId(hero().info().vocation_id());
}

bool HeroTalentPanel::isFullyTrained() const
{
    auto most = trainingCeiling(hero().info().vocation_id(), hero().level());
    if (!most)
        return false;
    auto& attrs = hero().record.talent_info().attr().attrs();
    for (int i = 0; i < most->attr_class_size(); i++)
        if ((i < attrs.size() ? attrs[i].value() : 0) < most->attr_value(i))
            return false;
    return true;
}

void HeroTalentPanel::showAttributes()
{
    auto most = trainingCeiling(hero().info().vocation_id(), hero().level());
    if (!most)
        return;
    auto& attrs = hero().record.talent_info().attr().attrs();
    float y = CARD.h - 34;
    for (int i = 0; i < most->attr_class_size(); i++, y -= 42) {
        int64_t now = i < attrs.size() ? attrs[i].value() : 0, top = most->attr_value(i);
        showTrainedAttribute(y, bonusName(most->attr_class(i)), now, top);
    }
}

/// Shows the talent skill with its level, and the talent power at which the next level begins.
void HeroTalentPanel::showSkill()
{
    auto skills = skillsOf(hero());
    if (skills.empty())
        return;
    auto& talent = hero().record.talent_info();
    auto level = std::clamp<int64_t>(talent.talent_skill_level(), 0, static_cast<int64_t>(skills.size()));
    bool isLearned = level > 0, isHighest = level == static_cast<int64_t>(skills.size());
    auto row = isLearned ? skills[static_cast<size_t>(level) - 1] : skills[0];
    if (auto spell = app.configUtils->getSpellInfoByEntry(row->skill_id())) {
        auto icon = card->add<SpellItem>({.at = {54, 60}}, *spell, 64.f);
        icon->gray = !isLearned;
        kit::label(*card, {.at = {98, 82}, .anchor = {0, .5f}}, text(WORD_NAME_AND_LEVEL, {text(spell->name()), level}),
                   {.size = 20, .color = style::COST, .face = vz::Face::Serif});
        kit::label(*card, {.at = {98, 66}, .anchor = {0, 1}},
                   isHighest
                       ? text(WORD_LIMIT_REACHED)
                       : text(TEXT_NEXT_AT, {talent.ability(), skills[static_cast<size_t>(level)]->unlock_ability()}),
                   style::PAPER.sized(16));
    }
    kit::button(
        *card, {.at = {CARD.w - 60, 50}}, text(WORD_AT_A_GLANCE), kit::ButtonKind::Small, [this] { openSkillList(); },
        84);
}

GrowthPanel::Costs HeroTalentPanel::costOf(const table::TalentUpgradeCost& way) const
{
    Costs costs;
    for (auto& price : prizesOf(Setting(way.cost())))
        costs.emplace_back(price.refer(), price.amount());
    return costs;
}

void HeroTalentPanel::showTrainingCosts()
{
    std::vector<Costs> costs;
    for (auto& way : ways())
        costs.push_back(costOf(way));
    bool canPay = showPaymentOptions(costs);
    constexpr int64_t ONCE = 1;
    showAction(
        text(TEXT_TRAIN), canPay, [this] { train(ONCE); }, SIZE.w * .26f, kit::ButtonKind::Blue)
        ->setCoolDown(0); // for many taps in a row
    showAction(
        text(isAuto_ ? TEXT_STOP : TEXT_AUTO), canPay || isAuto_, [this] { toggleAuto(); }, SIZE.w * .74f);
}

void HeroTalentPanel::toggleAuto()
{
    if (isAuto_)
        return stopAuto();
    isAuto_ = true;
    trainAuto();
}

/// Trains several times for each request, but only once if that costs diamonds: so the player can stop after each.
void HeroTalentPanel::trainAuto()
{
    constexpr int64_t SEVERAL = 10;
    bool costsDiamonds = vz::contains(costOf(ways()[chosenWay]), ITEM_DIAMOND_ENTRY, &Costs::value_type::first);
    train(costsDiamonds ? 1 : SEVERAL);
}

/// Trains the hero this many times, or as often as the player can pay for. If something is missing even for one
/// training, shows where to get it.
void HeroTalentPanel::train(int64_t times)
{
    auto& way = ways()[chosenWay];
    for (auto& [item, amount] : costOf(way)) {
        times = std::min(times, app.role().getItemNum(item) / amount);
        if (times == 0) {
            stopAuto();
            return app.scene->openPanel(GAIN_RESOURCE_PANEL, item, amount);
        }
    }
    heroAwaitingResult_ = heroAwaitingConfirmation_ = hero().entry();
    model.talentUp(hero().entry(), way.index(), times);
}

void HeroTalentPanel::continueAutoTraining()
{
    if (!isAuto_)
        return;
    constexpr double PAUSE = .4; // to see the result
    after(PAUSE, [this] {
        if (isAuto_) // the player may have stopped it during the pause
            isFullyTrained() ? stopAuto() : trainAuto();
    });
}

void HeroTalentPanel::stopAuto()
{
    if (std::exchange(isAuto_, false))
        refreshSoon(); // with the button that starts it again
}

void HeroTalentPanel::openSkillList()
{
    auto list = [entry = hero().entry()] {
        std::vector<ChoiceDialog::Row> rows;
        auto hero = app.role().getHeroModeByEntry(entry);
        for (auto row : skillsOf(*hero))
            if (auto spell = app.configUtils->getSpellInfoByEntry(row->skill_id()))
                rows.push_back({.icon = vz::make<SpellItem>(*spell, 64.f),
                                .name = text(WORD_NAME_AND_LEVEL, {text(spell->name()), row->level()}),
                                .quality = static_cast<int>(hero->quality()),
                                .words = spellText(*spell, spell->effect_des(), row->level()),
                                .isGray = row->level() > hero->record.talent_info().talent_skill_level()});
        return rows;
    };
    vz::make<ChoiceDialog>(text(TEXT_SKILLS), list)->open();
}

}
