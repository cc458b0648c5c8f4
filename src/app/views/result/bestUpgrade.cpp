#include "app/views/result/bestUpgrade.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/heroes/HeroModel.h"

namespace result {

namespace {

enum Text : int64_t { TEXT_LEVEL = 2693, TEXT_GRADE, TEXT_STAR, TEXT_STRENGTHEN, TEXT_EQUIPMENT, TEXT_SWEEP };
enum Tab { LEVEL = 1, GRADE = 2, STARS = 4 }; // of the hero's screen

struct Way
{
    const char* icon;
    int64_t words;
    bool (*isOpen)(HeroModel&); // whether the player can take it now
    HeroModel::Progress (HeroModel::*progress)() const;
    int tab; // 0: opens the piece of equipment that can be upgraded
};

/// The first piece of the hero's equipment for which `CAN` holds; null if there is none.
template<bool (HeroModel::*CAN)(const msg::HeroEquipRecord&)>
const msg::HeroEquipRecord* pieceThat(HeroModel& hero)
{
    auto& pieces = hero.record.equips();
    auto found = std::ranges::find_if(pieces, [&](auto& piece) { return (hero.*CAN)(piece); });
    return found == pieces.end() ? nullptr : &*found;
}
constexpr auto PIECE_TO_STRENGTHEN = &pieceThat<&HeroModel::canEquipStrong>;
constexpr auto PIECE_TO_IMPROVE = &pieceThat<&HeroModel::canEquipQuality>;

const Way WAYS[] = {
    {"ui/func_levelup", TEXT_LEVEL, [](HeroModel& hero) { return hero.canLevelUp(); },
     &HeroModel::getLevelProgressValue, LEVEL},
    {"ui/func_forge", TEXT_STRENGTHEN, [](HeroModel& hero) { return PIECE_TO_STRENGTHEN(hero) != nullptr; },
     &HeroModel::getEquipIntensifyProgressValue, 0},
    {"ui/func_growth", TEXT_GRADE, [](HeroModel& hero) { return hero.canHeroEvolution(); },
     &HeroModel::getUpgradeProgressValue, GRADE},
    {"ui/item_ingot_2", TEXT_EQUIPMENT, [](HeroModel& hero) { return PIECE_TO_IMPROVE(hero) != nullptr; },
     &HeroModel::getEquipUpgradeProgressValue, 0},
    {"ui/func_starup", TEXT_STAR, [](HeroModel& hero) { return hero.canStarUp(); }, &HeroModel::getStarProgressValue,
     STARS},
};

/// The place in the hero's screen where the upgrade can be made.
HeroViewParam screenOf(const Way& way, HeroModel& hero)
{
    HeroViewParam heroScreen{.hero_entry = hero.entry(), .tab = way.tab};
    if (way.tab)
        return heroScreen;
    enum EquipTab { STRENGTHEN = 1, IMPROVE = 2 };
    bool isStrength = way.words == TEXT_STRENGTHEN;
    if (auto piece = isStrength ? PIECE_TO_STRENGTHEN(hero) : PIECE_TO_IMPROVE(hero))
        heroScreen.equip = {static_cast<int>(piece->position()), isStrength ? STRENGTHEN : IMPROVE};
    return heroScreen;
}

std::optional<UpgradeAdvice> adviseSweeps()
{
    auto& model = *app.levelModel;
    auto stage = model.stage(model.getLastStageEntry(LevelModel::Normal));
    while (stage && !model.canSweep(*stage))
        stage = model.stage(stage->before);
    if (!stage || app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) < stage->energy)
        return {};
    return UpgradeAdvice{"ui/func_levelup", text(TEXT_SWEEP), [entry = stage->entry] {
                             if (app.scene->getTopViewName() == LEVEL_VIEW.name) // else it would stay as it is
                                 app.scene->clearViews();
                             app.scene->pushView(LEVEL_VIEW, {.stage_entry = entry});
                         }};
}

}

std::optional<UpgradeAdvice> bestUpgrade(const std::vector<FightUnit>& team)
{
    std::optional<UpgradeAdvice> best;
    double most = 0;
    for (auto& unit : team) {
        auto hero = app.role().getHeroByHeroEntry(unit.hero_entry);
        if (!hero)
            continue;
        for (auto& way : WAYS) {
            auto [now, full] = (hero->*way.progress)();
            double behind = full > 0 ? 1 - static_cast<double>(now) / static_cast<double>(full) : 0;
            if ((best && behind <= most) || !way.isOpen(*hero))
                continue;
            most = behind;
            best = {way.icon, text(way.words, {unit.name}),
                    [heroScreen = screenOf(way, *hero)] { app.scene->pushView(HERO_VIEW, heroScreen); }};
        }
    }
    return best ? best : adviseSweeps();
}

}
