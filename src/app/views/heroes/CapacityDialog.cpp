#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/gains.h"
#include "app/rules/attributes.h"
#include "app/rules/equipment.h"
#include "app/rules/stars.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/GrowthPanel.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/spells.pb.h"
#include "vz/GridView.h"
#include "vz/zip.h"

namespace heroes {

using vz::Size;

namespace {

constexpr Size WINDOW{868, 500}, CARD{238, 384}, ROW{560, 95};
constexpr float SUMS = 226; // the panel at the left

enum Text : int64_t {
    TEXT_GRADES = 4228,
    TEXT_STARS = 4229,
    TEXT_NEEDS = 4318,
    TEXT_RAISES = 4319,
    TEXT_STAR = 4489,
    TEXT_NOW = 4505,
    TEXT_BASE = 4506,
    TEXT_SPELL_LEVELS = 48275,
    TEXT_HERE = 990605,
};

// The looks of a row or card. Steps that are still ahead are grey.
constexpr auto PASSED = kit::Row::Plain, PRESENT = kit::Row::Gold, AHEAD = kit::Row::Done;

kit::Row lookOf(size_t place, size_t reached)
{
    return place == reached ? PRESENT : place < reached ? PASSED : AHEAD;
}

template<class Classes, class Values>
void showAttributeBonuses(vz::Node& on, vz::Vec2 at, const Classes& classes, const Values& values)
{
    for (auto [kind, value] : vz::zip(classes, values)) {
        if (!kind || value == 0)
            continue;
        auto name = kit::label(on, {.at = at, .anchor = {0, .5f}}, bonusName(kind),
                               style::PAPER.sized(17).colored(style::INK_LABEL));
        kit::label(on, {.at = at + vz::Vec2{name->size.w + 8, 0}, .anchor = {0, .5f}},
                   "+" + bonusValueText(kind, static_cast<double>(value)), style::PAPER.sized(18).colored(style::GAIN));
        at.y -= 25;
    }
}

}

/// All steps of one way of upgrading. A hero's open at the step that has been reached, those of a team spell at the
/// first.
class CapacityDialog : public LayerDialog
{
public:
    enum Kind { Grades = 1, Stars = CONDITION_STAR_UP, TeamSpell = CONDITION_TEAMSPELL };

    /// `subject` is a hero, or a team spell; then `level` is the one that the team has learned.
    CapacityDialog(int kind, int64_t subject, int64_t level)
        : LayerDialog(text(kind == Grades  ? TEXT_GRADES
                           : kind == Stars ? TEXT_STARS
                                           : TEXT_SPELL_LEVELS),
                      WINDOW),
          kind_(kind), subject_(subject), level_(level)
    {}

    void build() override
    {
        LayerDialog::build();
        hero_ = kind_ == TeamSpell ? nullptr : app.role().getHeroModeByEntry(subject_);
        if (kind_ == TeamSpell)
            showLevels();
        else if (hero_ && kind_ == Grades)
            showGrades();
        else if (hero_)
            showStars();
    }

private:
    template<class Step>
    using Steps = std::vector<const Step*>;

    /// Lists all steps, scrolled to the one that has been reached.
    template<class Step>
    void list(const Steps<Step>& steps, size_t reached, const vz::Place& place, vz::GridOptions options,
              std::function<vz::Ptr<Node>(const Step& step, int place)> make)
    {
        options.atOnce = 1; // the others follow one a frame, so that the window opens without delay
        auto view = bg->add<vz::GridView<const Step*>>(
            place, options, [make = std::move(make)](const Step* step, int at) { return make(*step, at); });
        view->fill(steps);
        if (steps.size() > 1)
            view->scrollTo(100 * static_cast<float>(reached) / static_cast<float>(steps.size() - 1));
    }
    template<class Step>
    void addHorizontalList(const Steps<Step>& steps, size_t reached,
                           std::function<vz::Ptr<Node>(const Step&, int)> make)
    {
        list<Step>(steps, reached, {.at = {32, 36}, .anchor = {0, 0}},
                   {.view = {WINDOW.w - 64, CARD.h + 8},
                    .cell = CARD,
                    .gap = {10, 0},
                    .margin = {4, 4, 4, 4},
                    .way = vz::ScrollView::Way::Sideways},
                   std::move(make));
    }
    static vz::Ptr<Node> cardWith(const std::string& title, kit::Row look)
    {
        auto card = vz::make<Node>(CARD);
        kit::row(*card, {.at = card->center(), .z = -1}, CARD, look);
        kit::label(*card, {.at = {CARD.w / 2, CARD.h - 34}}, title,
                   {.size = 21, .color = style::COST, .face = vz::Face::Serif})
            ->shrinkTo(CARD.w - 36, 12);
        if (look == PRESENT)
            kit::tag(*card, {.at = {34, CARD.h - 6}, .z = 2, .scale = .8f}, text(TEXT_HERE), "green");
        return card;
    }

    // --- grades that bring or improve a spell

    void showGrades()
    {
        Steps<table::HeroUpgrade> steps;
        size_t reached = 0;
        for (auto& step : app.configUtils->getHeroUpgradeByEntry(hero_->qualityInfo().sub_entry())) {
            if (!spellOf(step).spell)
                continue;
            if (step.grade() <= hero_->grade())
                reached = steps.size();
            steps.push_back(&step);
        }
        bool isNoneReached = steps.empty() || steps.front()->grade() > hero_->grade();
        addHorizontalList<table::HeroUpgrade>(steps, reached, [=, this](const table::HeroUpgrade& step, int place) {
            auto spell = spellOf(step).spell;
            auto card = cardWith(text(WORD_SPELL_AT_STEP, {step.grade()}),
                                 isNoneReached ? AHEAD : lookOf(static_cast<size_t>(place), reached));
            card->add<SpellItem>({.at = {CARD.w / 2, CARD.h - 104}, .anchor = {.5f, .5f}}, *spell, 88.f);
            kit::label(*card, {.at = {CARD.w / 2, CARD.h - 174}}, text(spell->name()),
                       style::PAPER.sized(20).colored(style::qualityInk(static_cast<int>(hero_->quality()))))
                ->shrinkTo(CARD.w - 36, 12);
            kit::label(*card, {.at = {22, CARD.h - 196}, .anchor = {0, 1}},
                       spellText(*spell, spell->effect_des(), step.spell_level()),
                       style::PAPER.sized(16).colored(style::INK_LABEL).wrapped(CARD.w - 44));
            return card;
        });
    }

    // --- levels of a team spell

    void showLevels()
    {
        auto spell = app.configUtils->getSpellInfoByEntry(subject_);
        if (!spell)
            return;
        Steps<table::SpellTeamUpgrade> steps;
        for (auto& step : app.configUtils->getSpellTeamUpgrade(subject_))
            steps.push_back(&step);
        // The list begins with level 0, so a level is also its place there.
        auto reached = static_cast<size_t>(std::max<int64_t>(0, level_));
        constexpr size_t BEGIN = 0; // where the list is scrolled to
        addHorizontalList<table::SpellTeamUpgrade>(steps, BEGIN, [=](const table::SpellTeamUpgrade& step, int at) {
            auto place = static_cast<size_t>(at);
            auto card =
                cardWith(text(WORD_NAME_AND_LEVEL, {text(spell->name()), step.level()}), lookOf(place, reached));
            card->add<vz::Sprite>({.at = {CARD.w / 2, CARD.h - 108}},
                                  fmt::format("image/configImage/teamSpell/{}", spell->icon()))
                ->size = {92, 92};
            showAttributeBonuses(*card, {40, CARD.h - 186}, step.attr_class(), step.attr_value());
            if (place > 0) // each row of the table has the costs of the step after it
                showCosts(*card, *steps[place - 1]);
            return card;
        });
    }
    static void showCosts(Node& card, const table::SpellTeamUpgrade& row)
    {
        float y = 62;
        for (auto [item, amount] : vz::zip(row.cost_item(), row.cost_value()))
            if (item && amount) {
                kit::price(card, {.at = {40, y}, .anchor = {0, .5f}}, displayInfo(item).picture,
                           fmt::format("×{}", amount), style::PAPER.sized(18));
                y -= 32;
            }
    }

    // --- steps of the stars

    void showStars()
    {
        Steps<table::HeroStarInfo> steps;
        size_t reached = 0;
        for (auto& step : app.configUtils->getTable<table::HeroStarInfo>()) {
            if (step.star() == hero_->star() && step.level() == hero_->starLevel())
                reached = steps.size();
            steps.push_back(&step);
        }
        showSums(sumsOf(steps, reached));
        float left = WINDOW.w - ROW.w - 34;
        for (auto [x, title] : {std::pair(60.f, TEXT_STAR), {222.f, TEXT_NEEDS}, {446.f, TEXT_RAISES}})
            kit::label(*bg, {.at = {left + x, WINDOW.h - 64}}, text(title),
                       style::LABEL.sized(18).colored(vz::Color(0xffe98a)));
        list<table::HeroStarInfo>(steps, reached, {.at = {left, 34}, .anchor = {0, 0}},
                                  {.view = {ROW.w, WINDOW.h - 118}, .cell = ROW, .gap = {0, 5}},
                                  [this, reached](const table::HeroStarInfo& step, int place) {
                                      return starRow(step, lookOf(static_cast<size_t>(place), reached));
                                  });
    }

    /// A step of the stars: what it needs, then the totals from then on, and beside these what the step itself adds.
    vz::Ptr<Node> starRow(const table::HeroStarInfo& step, kit::Row look) const
    {
        auto row = vz::make<Node>(ROW);
        kit::row(*row, {.at = row->center(), .z = -1}, ROW, look);
        kit::label(*row, {.at = {60, 60}}, text(WORD_STARS_AND_STEP, {step.star(), step.level()}),
                   style::PAPER.sized(19))
            ->shrinkTo(100, 12);
        constexpr float STAR = 15;
        kit::stars(*row, {.at = {60, 32}}, static_cast<int>(step.star()), MAX_HERO_STARS, STAR);
        showNeeds(*row, step, look);
        showAttributeBonuses(*row, {366, 72}, step.show_attr_class(), step.show_attr_value());
        showOwnBonuses(*row, step);
        return row;
    }

    /// The items and the player's level. An item is grey if the step isn't reached, or if the player still has to place
    /// the item for the present step.
    void showNeeds(Node& row, const table::HeroStarInfo& step, kit::Row look) const
    {
        if (step.star_item_size() == 0)
            return;
        bool isReached = look != AHEAD, isPresent = look == PRESENT;
        float x = 146;
        for (int place = 0; place < step.star_item_size(); place++, x += 52) {
            int64_t item = step.star_item(place);
            if (!item)
                continue;
            auto icon = row.add<Item>({.at = {x, 64}, .anchor = {.5f, .5f}}, Item::Data{item}, 42.f);
            bool isMissing = isPresent && hero_->getStarItem(place + 1) != item;
            icon->gray = !isReached || isMissing;
        }
        kit::label(row, {.at = {224, 25}}, text(WORD_NEEDS_PLAYER_LEVEL, {step.require_level()}),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    }

    static void showOwnBonuses(Node& row, const table::HeroStarInfo& step)
    {
        float y = 72;
        for (auto [kind, value] : vz::zip(step.bonus_attr_class(), step.bonus_attr_value()))
            if (kind && value != 0) {
                kit::label(row, {.at = {ROW.w - 16, y}, .anchor = {1, .5f}},
                           bonusName(kind) + "+" + bonusValueText(kind, value),
                           style::PAPER.sized(15).colored(style::COST))
                    ->shrinkTo(74, 10);
                y -= 25;
            }
    }

    struct Sums
    {
        std::map<int64_t, double> numbers, percentages; // by attribute
    };
    /// The attributes that the hero has from stars, and from the items that are placed.
    Sums sumsOf(const Steps<table::HeroStarInfo>& steps, size_t reached) const
    {
        constexpr int64_t RATE = 2; // last digit of the classes that raise an attribute by a percentage
        Sums sums;
        auto add = [&](const auto& classes, const auto& values) {
            for (auto [kind, value] : vz::zip(classes, values))
                if (kind)
                    (kind % 10 == RATE ? sums.percentages : sums.numbers)[attributeOfClass(kind)] +=
                        static_cast<double>(value);
        };
        // Each step so far has added a bonus of its own.
        for (size_t place = 0; place <= reached && place < steps.size(); place++)
            add(steps[place]->bonus_attr_class(), steps[place]->bonus_attr_value());
        // These are the totals of all steps so far, so only the present step counts.
        if (reached < steps.size())
            add(steps[reached]->show_attr_class(), steps[reached]->show_attr_value());
        for (int place = 1; place <= STAR_ITEMS; place++)
            if (auto placed =
                    hero_->getStarItem(place) ? app.configUtils->getItemAttrInfo(hero_->getStarItem(place)) : nullptr)
                add(placed->attr_class(), placed->attr_value());
        for (auto& [attribute, value] : sums.percentages)
            value /= 100; // the tables have hundredths of a percent
        return sums;
    }

    /// The panel at the left: the present step, and the three attributes that stars raise: first the numbers, then the
    /// percentages.
    void showSums(Sums sums)
    {
        Size panel{SUMS, WINDOW.h - 84};
        auto on = kit::card(*bg, {.at = {30, 34}, .anchor = {0, 0}}, panel);
        float y = panel.h - 34;
        auto line = [&](const std::string& words, const vz::TextStyle& look, float step) {
            kit::label(*on, {.at = {panel.w / 2, y}}, words, look)->shrinkTo(panel.w - 30, 12);
            y -= step;
        };
        line(text(TEXT_NOW), style::PAPER.sized(20).colored(style::COST), 32);
        line(text(WORD_STARS_AND_STEP, {hero_->star(), hero_->starLevel()}), style::PAPER.sized(19), 40);
        line(text(TEXT_BASE), style::PAPER.sized(20).colored(style::COST), 34);
        enum : int64_t { LIFE = 1, ATTACK, DEFENCE };
        for (bool isPercentage : {false, true})
            for (int64_t id : {ATTACK, DEFENCE, LIFE}) {
                kit::label(*on, {.at = {24, y}, .anchor = {0, .5f}}, attributeName(id),
                           style::PAPER.sized(18).colored(style::INK_LABEL));
                kit::label(*on, {.at = {panel.w - 24, y}, .anchor = {1, .5f}},
                           isPercentage ? fmt::format("+{:.1f}%", sums.percentages[id])
                                        : "+" + vz::numberText(sums.numbers[id]),
                           style::PAPER.sized(18).colored(style::GAIN));
                y -= 32;
            }
    }

    int kind_;
    int64_t subject_, level_;
    const HeroModel* hero_ = nullptr;
};
static const vz::RegisterScreen<CapacityDialog> registration{CAPACITY_DIALOG};
}
