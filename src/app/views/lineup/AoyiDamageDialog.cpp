#include "app/views/lineup/AoyiDamageDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "vz/Text.h"
#include <cmath>
#include <numeric>

static const vz::RegisterScreen<lineup::AoyiDamageDialog> registration{AOYI_DAMAGE_DIALOG};

namespace lineup {

namespace {

constexpr int LIFE = 1, ATTACK = 2, DEFENCE = 3; // attributes

enum Text : int64_t {
    TEXT_ATTACK = 4501, // the texts for defence and life follow
    TEXT_SHARES = 4504,
    TEXT_DEPENDS_ON_NUMBER = 91100532,
};

}

AoyiDamageDialog::AoyiDamageDialog(std::vector<int64_t> heroes)
    : BaseConfirmDialog({.titleTxt = text(WORD_TEAM_SPELL_DAMAGE), .size = {640, 480}, .guide = ""}),
      heroes_(std::move(heroes))
{}

std::vector<int64_t> AoyiDamageDialog::shares(const std::vector<double>& parts)
{
    constexpr int64_t WHOLE = 1000;
    double shownSum = std::floor(std::accumulate(parts.begin(), parts.end(), 0.));
    if (shownSum <= 0)
        return std::vector<int64_t>(parts.size());
    std::vector<int64_t> shares;
    for (double part : parts)
        shares.push_back(static_cast<int64_t>(std::floor(part / shownSum * WHOLE)));
    int64_t roundingDifference = WHOLE - std::accumulate(shares.begin(), shares.end(), int64_t{0});
    *std::ranges::min_element(shares) += roundingDifference;
    std::ranges::sort(shares, std::greater());
    return shares;
}

/// What each hero adds to the damage of the team's ultimate, the most first. The weights say how much attack, defence
/// and life count.
static std::vector<std::pair<double, HeroModel*>> partsOf(const std::vector<int64_t>& heroes,
                                                          const Setting::Numbers& weights)
{
    std::vector<std::pair<double, HeroModel*>> parts;
    for (int64_t entry : heroes)
        if (auto hero = app.roleModel->getHeroByHeroEntry(entry)) {
            double strength = hero->getAttrValueByAttrId(ATTACK) * weights[0] +
                              hero->getAttrValueByAttrId(DEFENCE) * weights[1] +
                              hero->getAttrValueByAttrId(LIFE) * weights[2];
            parts.emplace_back(strength, hero);
        }
    std::ranges::stable_sort(parts, std::greater(), [](auto& part) { return part.first; });
    for (auto& part : parts) // the damage is the average of the heroes' strength
        part.first /= static_cast<double>(parts.size());
    return parts;
}

static void addWords(vz::Node& on, vz::Vec2 at, const std::string& words, const vz::TextStyle& look)
{
    kit::label(on, {.at = at, .anchor = {0, .5f}}, words, look);
}

static void showShares(vz::Node& on, float y, const std::vector<std::pair<double, HeroModel*>>& parts,
                       const std::vector<int64_t>& thousandths)
{
    for (size_t i = 0; i < parts.size(); i++) {
        auto& hero = *parts[i].second;
        if (i % 2 == 0)
            y -= 34;
        float x = i % 2 ? on.size.w / 2 + 20 : 50;
        auto name = text(hero.info().name()) + (hero.grade() ? fmt::format("+{}", hero.grade()) : "");
        addWords(on, {x, y}, name, style::PAPER.sized(19).colored(style::qualityInk(static_cast<int>(hero.quality()))));
        addWords(on, {x + 130, y}, fmt::format("{:.1f}%", static_cast<double>(thousandths[i]) / 10),
                 style::PAPER.sized(19));
    }
}

/// Says how the damage is computed: a line for each attribute with its weight, and one that says that the number of
/// heroes counts, too. Returns the height below these lines.
static float showFormula(vz::Node& on, float y, const Setting::Numbers& weights)
{
    addWords(on, {40, y}, text(WORD_TEAM_SPELL_DAMAGE) + "=", style::PAPER.sized(20));
    for (int i = 0; i < static_cast<int>(weights.size()); i++) {
        y -= 30;
        addWords(on, {90, y}, text(TEXT_ATTACK + i, {weights[static_cast<size_t>(i)]}), style::PAPER.sized(19));
    }
    y -= 32;
    addWords(on, {40, y}, text(WORD_TEAM_SPELL_DAMAGE) + text(TEXT_DEPENDS_ON_NUMBER),
             style::PAPER.sized(18).colored(style::INK_LABEL));
    return y - 42;
}

void AoyiDamageDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize(); // the parchment takes the buttons' place
    auto weights = app.configUtils->getVariable("TEAMSKILL_DAMAGE").numbers();
    constexpr size_t ATTRIBUTES = 3; // attack, defence, life
    weights.resize(ATTRIBUTES);
    auto parts = partsOf(heroes_, weights);
    std::vector<double> values;
    for (auto& part : parts)
        values.push_back(part.first);

    auto& on = *infoWarpBg;
    float top = on.size.h - 36;
    auto total = static_cast<int64_t>(std::floor(std::accumulate(values.begin(), values.end(), 0.)));
    kit::label(on, {.at = {on.size.w / 2, top}}, fmt::format("{}：{}", text(WORD_TEAM_SPELL_DAMAGE), total),
               style::PAPER.sized(25));
    float y = showFormula(on, top - 44, weights);
    addWords(on, {40, y}, text(TEXT_SHARES), style::PAPER.sized(21));
    showShares(on, y, parts, shares(values));
}
}
