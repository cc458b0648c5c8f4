#include "app/views/older/practice/FightingSpiritPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/practice.h"
#include "app/views/older/practice/DiamondStrongDialog.h"
#include "vz/at.h"

namespace practice {

using heroes::bonusName;
using heroes::bonusValueText;
using vz::Size;

enum Text : int64_t {
    TEXT_LEVEL = 992024,
    TEXT_WAKES = 992025,
    TEXT_QUALITY = 4082, // plus the number of a quality: its name
};

/// The name of a quality, such as "藍+2". Its code holds the quality in tens and the step in units.
static std::string qualityName(int64_t quality)
{
    auto words = text(TEXT_QUALITY + quality / 10);
    return quality % 10 ? fmt::format("{}+{}", words, quality % 10) : words;
}

void FightingSpiritPanel::show()
{
    auto& practice = model.getPractice(hero().entry());
    auto magicAt = [&](int place) { return vz::at(practice.magics(), place); };
    for (auto& row : app.configUtils->getTable<table::MagicInfo>())
        showMagic(row, magicLevel(magicAt(static_cast<int>(row.entry()) - 1)));
    auto chosen = magicAt(place_);
    int64_t level = magicLevel(chosen);
    if (level >= highestMagic())
        return showHighestReached();
    int64_t neededExp = chosen.exp() + magicExpToLevel(place_, chosen, level + 1);
    showExpItems(SlayersModel::getMagicMaterials(), chosen.exp(), neededExp, [this](int64_t item) { feed(item); });
    bool isOpen = isMagicOpen(app.configUtils->getTable<table::MagicInfo>()[place_], hero().record);
    showAction(text(WORD_WAKE_BY_DIAMONDS), isOpen,
               [this, chosen] { vz::make<DiamondStrongDialog>(model, hero().entry(), place_, chosen)->open(); });
}

/// One part: its level, or what unlocks it, and its bonus. A tap chooses it.
void FightingSpiritPanel::showMagic(const table::MagicInfo& row, int64_t level)
{
    constexpr Size PART{114, 190};
    int place = static_cast<int>(row.entry()) - 1;
    bool isOpen = isMagicOpen(row, hero().record);
    auto part = card->add<vz::Button>({.at = {74 + 122 * static_cast<float>(place), CARD.h / 2}},
                                      vz::Button::Options{.picture = "", .size = PART, .zooms = false});
    auto ground = kit::row(*part->face(), {.at = part->center()}, PART,
                           !isOpen           ? kit::Row::Done
                           : place == place_ ? kit::Row::Gold
                                             : kit::Row::Plain);
    float middle = PART.w / 2;
    kit::label(*ground, {.at = {middle, 154}}, text(row.name()),
               {.size = 24, .color = style::COST, .face = vz::Face::Serif});
    kit::label(*ground, {.at = {middle, 108}},
               isOpen ? text(TEXT_LEVEL, {level}) : text(TEXT_WAKES, {qualityName(row.quality())}),
               style::PAPER.sized(18));
    kit::label(*ground, {.at = {middle, 64}}, bonusName(row.attr_class()), style::PAPER.colored(style::INK_LABEL));
    kit::label(*ground, {.at = {middle, 38}}, "+" + bonusValueText(row.attr_class(), magicValue(row, level)),
               style::PAPER.colored(style::GAIN));
    if (isOpen)
        part->onClick = [this, place] {
            place_ = place;
            nextFrame([this] { refresh(); }); // it rebuilds this button
        };
}

void FightingSpiritPanel::feed(int64_t item)
{
    constexpr int64_t NO_GOAL = 0; // the level to reach is only named when diamonds are paid
    if (app.role().heroOwnedFlagJudge(hero().entry(), /*saysIfNot=*/true))
        model.heroMagicLevelupReq(hero().entry(), place_, NO_GOAL, {item}, {1});
}

}
