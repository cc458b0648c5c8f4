#include "app/views/lineup/TeamSpellView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/stripe.h"
#include "app/views/lineup/TeamScene.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/RichText.h"
#include "vz/Text.h"
#include "vz/zip.h"

static const vz::RegisterScreen<lineup::TeamSpellView> registration{TEAM_SPELL_VIEW};

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size LIST{216, 548}, TAB{192, 100};
constexpr float LIST_X = 14, CARD_X = 238, GAP = 10, BOTTOM = 12, HEIGHT = 544;
constexpr float USE_WIDTH = 144; // of the button "use"
constexpr float COSTS_Y = 70;    // the middle of the row with the costs
constexpr vz::Color GREEN{0x8ff27a};

enum Text : int64_t {
    TEXT_OPENS_AT = 8041,
    TEXT_UPGRADE = 48092,
    TEXT_LEVEL = 48404,
    TEXT_HIGHEST = 48815,
    TEXT_LEARNED = 48857,
    TEXT_SUM = 48858,
    TEXT_TITLE = 48859,
    TEXT_USE = 48860,
    TEXT_LOCKED = 48861,
    TEXT_BONUSES = 48862,
    TEXT_NONE_LEARNED = 48863,
    TEXT_EFFECT = 48864,
    TEXT_NEXT_EFFECT = 48865,
    TEXT_FREE = 48866,
    TEXT_IN_USE = 48867,
};

std::string spellPictureOf(const table::SpellInfo& spell)
{
    return fmt::format("image/configImage/teamSpell/{}", spell.icon());
}

std::string levelText(int64_t level)
{
    return text(WORD_LV) + std::to_string(level);
}

/// The picture gets the width that the list and the numbers leave.
float cardWidth(float screen)
{
    constexpr float DETAILS = 372, MINIMUM = 398, MAXIMUM = 680;
    return std::clamp(screen - CARD_X - GAP - DETAILS - LIST_X, MINIMUM, MAXIMUM);
}

void addNextArrow(vz::Node& on, Vec2 at)
{
    auto arrow = on.add<vz::Sprite>({.at = at, .scale = .4f}, "ui/arrow");
    arrow->run(vz::forever(seq(vz::moveBy({6, 0}, .4f), vz::moveBy({-6, 0}, .4f))));
}

}

TeamSpellView::TeamSpellView(std::shared_ptr<LineModel> model) : model_(model ? model : vz::make<LineModel>()) {}

/// The spells are tabs on the left. Choosing one shows its card in the middle and the next level on the right.
void TeamSpellView::build()
{
    showBg("ui/bg_plain");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}));
    listen(app.events, LINE_SERVER_INIT, &TeamSpellView::onLineupLoaded);
    listen(app.events, TEAM_SPELL_UPGRADE_SUCCESS, &TeamSpellView::refresh);
    listen(app.events, ITEM_INFO_CHANGED, &TeamSpellView::updateCosts);
    showTabs();
}

/// The choice is saved on every way out of the screen.
void TeamSpellView::left()
{
    if (model_->isLoaded())
        model_->saveLineInfo();
    BaseView::left();
}

bool TeamSpellView::isUsed(const TeamSpell& spell) const
{
    return spell.spell->entry() == model_->getCurSpell();
}

// --- the spells

/// The tab of the spell that the line-up uses, from 0.
std::optional<int> TeamSpellView::usedTab() const
{
    auto& spells = model_->getTeamSpellList();
    auto used = std::ranges::find_if(spells, [this](auto& spell) { return isUsed(spell); });
    return used == spells.end() ? std::nullopt : std::optional(static_cast<int>(used - spells.begin()));
}

/// A scrolling column with a tab for each spell, which slides in. Opens the spell that the line-up uses.
void TeamSpellView::showTabs()
{
    constexpr int IN_VIEW = 4;
    constexpr float BESIDE = 12; // for the glow around the chosen one
    auto& spells = model_->getTeamSpellList();
    list_ = kit::field(*this, {.at = {-size.w, BOTTOM}, .anchor = {0, 0}}, LIST);
    list_->run(vz::moveTo({LIST_X, BOTTOM}, .3f));
    auto view = list_->add<vz::ScrollView>({.at = {0, 2}, .anchor = {0, 0}}, Size{LIST.w, LIST.h - 4});
    float height = (TAB.h + 5) * static_cast<float>(spells.size()) + BESIDE;
    view->setContentSize({LIST.w, std::max(view->size.h, height)});
    view->scrolls = height > view->size.h;
    std::vector<const TeamSpell*> values;
    for (auto& spell : spells)
        values.push_back(&spell);
    int opened = usedTab().value_or(0);
    addTabs(*view->content(), {BESIDE, view->content()->size.h - BESIDE});
    tabs_->fill(values, opened);
    markUsed();
    if (opened >= IN_VIEW)
        view->scrollToChild(*tabs_->tab(opened));
}

void TeamSpellView::addTabs(vz::Node& on, Vec2 at)
{
    using Tabs = vz::TabGroup<const TeamSpell*>;
    tabs_ = on.add<Tabs>({.at = at}, Tabs::Options{.column = true, .gap = 5},
                         [this](const TeamSpell* spell, int) { return makeTab(*spell); });
    tabs_->onLook = [this](vz::Button& tab, bool chosen) {
        tab.setPicture(chosen ? "ui/row_list_mine" : "ui/row_list_blue");
        tab.label()->setStyle(chosen ? style::PAPER.sized(22) : style::LABEL.sized(21));
        if (!chosen)
            return;
        if (chosenLight_)
            chosenLight_->remove();
        chosenLight_ = kit::glow(tab, TAB);
    };
    tabs_->onChange = [this](const TeamSpell* spell) { choose(*spell); };
}

vz::Ptr<vz::Button> TeamSpellView::makeTab(const TeamSpell& spell)
{
    auto tab = vz::make<vz::Button>(vz::Button::Options{.picture = "ui/row_list_blue",
                                                        .size = TAB,
                                                        .title = text(spell.spell->name()),
                                                        .style = style::LABEL.sized(21),
                                                        .sound = UI_EFFECT_MUSIC::UI_TAB_A});
    tab->label()->position = {132, 48};
    auto& face = *tab->face();
    face.add<vz::Sprite>({.at = {46, 50}}, spellPictureOf(*spell.spell))->size = {68, 68};
    auto flag = face.add<vz::NinePatch>({.at = {TAB.w - 4, TAB.h - 14}, .anchor = {1, .5f}}, "ui/ribbon_tag_green",
                                        Size{74, 24});
    kit::label(*flag, {.at = flag->center()}, text(TEXT_IN_USE), style::LABEL.sized(14));
    usedMarks_.push_back(flag);
    return tab;
}

/// Marks the tab of the spell that the line-up uses.
void TeamSpellView::markUsed()
{
    for (auto [mark, spell] : vz::zip(usedMarks_, model_->getTeamSpellList()))
        mark->visible = isUsed(spell);
}

/// When the line-up screen wasn't open before, the levels and the chosen spell arrive only now.
void TeamSpellView::onLineupLoaded()
{
    markUsed();
    if (auto used = usedTab())
        tabs_->choose(*used);
    refresh();
}

void TeamSpellView::choose(const TeamSpell& spell)
{
    chosen_ = &spell;
    refresh();
}

void TeamSpellView::refresh()
{
    for (auto part : {card_, details_})
        if (part)
            part->remove();
    showCard();
    showDetails();
}

void TeamSpellView::showCard()
{
    constexpr float SCENE = 388;
    auto& spell = *chosen_->spell;
    float width = cardWidth(size.w);
    card_ = kit::panel(*this, {.at = {CARD_X, BOTTOM}, .anchor = {0, 0}}, {width, HEIGHT});
    kit::title(*card_, {.at = {width / 2, HEIGHT - 13}, .z = 4, .scale = .94f}, text(spell.name()));
    auto& lineup = model_->getRightHeroes();
    auto scene = card_->add<TeamScene>({.at = {18, HEIGHT - 16 - SCENE}, .anchor = {0, 0}}, Size{width - 36, SCENE},
                                       tabs_->chosen(), lineup); // there is a scene for each tab
    auto levels = card_->add<vz::Button>({.at = {width - 42, HEIGHT - 50}, .z = 4},
                                         vz::Button::Options{.picture = "ui/func_rules", .size = {42, 42}});
    // Opens a list of what each level grants.
    levels->onClick = [entry = spell.entry(), level = model_->getTeamSpellLevel(spell.entry())] {
        app.scene->openPanel(CAPACITY_DIALOG, CONDITION_TEAMSPELL, entry, level);
    };
    if (isLocked()) {
        scene->gray = true;
        auto strip =
            card_->add<vz::NinePatch>({.at = {width / 2, 320}, .z = 3}, "ui/ribbon_toast", Size{width - 20, 50});
        strip->add<vz::Sprite>({.at = {56, 25}}, "ui/func_lock")->size = {36, 36};
        kit::label(*strip, {.at = {strip->size.w / 2 + 16, 25}}, vz::format(text(TEXT_OPENS_AT), chosen_->level),
                   style::LABEL.sized(20).colored(style::NOT_ENOUGH_DARK));
    }
    showPresentEffect();
}

void TeamSpellView::showPresentEffect()
{
    constexpr float TEXTS = 126, LEFT = 22;
    auto& spell = *chosen_->spell;
    auto field = kit::field(*card_, {.at = {16, 16}, .anchor = {0, 0}, .z = 1}, {card_->size.w - 32, TEXTS});
    int64_t level = model_->getTeamSpellLevel(spell.entry());
    kit::label(*field, {.at = {LEFT, 96}, .anchor = {0, .5f}}, levelText(level), style::LABEL.sized(23).colored(GREEN));
    float room = field->size.w - USE_WIDTH - LEFT - 28;
    auto words = field->add<vz::RichText>({.at = {LEFT, 78}, .anchor = {0, 1}}, room,
                                          style::LABEL.sized(room < 200 ? 15 : 17).aligned(vz::Align::Left));
    bool isLearned = level > 0;
    bool hasEffect = isLearned || isLocked(); // a locked spell shows what it will do at its highest level
    words->setText(hasEffect ? model_->getTeamSpellDesc(spell.entry()) : text(WORD_NOT_LEARNED));
    showUseButton(*field, {field->size.w - 16 - USE_WIDTH / 2, TEXTS / 2}, isLearned);
}

/// The button that puts the spell into the line-up. A ribbon takes its place while the spell is in use.
void TeamSpellView::showUseButton(vz::Node& on, Vec2 at, bool isLearned)
{
    constexpr int64_t STEP_USE = 30004;
    useButton_ = kit::button(
        on, {.at = at}, text(TEXT_USE), kit::ButtonKind::Blue, [this] { use(); }, USE_WIDTH);
    useButton_->setEnabled(!isUsed(*chosen_) && !isLocked() && isLearned);
    if (isUsed(*chosen_)) {
        useButton_->visible = false;
        auto ribbon = on.add<vz::NinePatch>({.at = at}, "ui/ribbon_tag_green", Size{118, 36});
        kit::label(*ribbon, {.at = ribbon->center()}, text(TEXT_IN_USE), style::LABEL.sized(19));
    }
    app.guideModel->setCheckPoint(STEP_USE, useButton_, FUNCTION_LINE);
    // The tutorial may have stopped here after the upgrade. It can point at the button once the screen is open.
    if (useButton_->isEnabled())
        nextFrame([] { app.guideModel->check(STEP_USE); });
}

void TeamSpellView::use()
{
    if (isLocked() || isUsed(*chosen_))
        return;
    model_->saveTeamSpell(chosen_->spell->entry());
    markUsed();
    refresh();
}

// --- what the next level brings

void TeamSpellView::showDetails()
{
    costs_.clear();
    float left = CARD_X + cardWidth(size.w) + GAP;
    details_ = add<Node>({.at = {left, BOTTOM}, .anchor = {0, 0}}, Size{size.w - left - LIST_X, HEIGHT});
    kit::card(*details_, {.at = details_->center()}, details_->size);
    if (isLocked()) {
        kit::label(*details_, {.at = details_->center()}, vz::format(text(TEXT_LOCKED), chosen_->level),
                   style::PAPER.sized(24))
            ->shrinkTo(details_->size.w - 40, 14);
        return;
    }
    showEffects(showBonuses(HEIGHT - 38));
    showCosts();
}

vz::Node* TeamSpellView::addChange(float y, const std::string& name, const std::string& now, const std::string& next)
{
    constexpr float EDGE = 18, ROW = 44;
    auto line = details_->add<Node>({.at = {EDGE, y}, .anchor = {0, .5f}}, Size{details_->size.w - 2 * EDGE, ROW});
    stripe(*line, {.anchor = {0, 0}}, line->size);
    float width = line->size.w, middle = ROW / 2;
    auto part = [&](float x, const std::string& words, const vz::TextStyle& look) {
        return kit::label(*line, {.at = {x * width, middle}}, words.empty() ? "---" : words, look);
    };
    kit::label(*line, {.at = {16, middle}, .anchor = {0, .5f}}, name, style::PAPER.sized(20).colored(style::INK_LABEL))
        ->shrinkTo(width * .25f, 12);
    part(.36f, now, style::PAPER.sized(20))->shrinkTo(width * .2f, 12);
    addNextArrow(*line, {.53f * width, middle});
    part(.78f, next, style::PAPER.sized(24).colored(style::GAIN))->shrinkTo(width * .34f, 12);
    return line;
}

void TeamSpellView::openOverview()
{
    if (model_->getAllActiveTeamSpell().empty())
        toast(TEXT_NONE_LEARNED);
    else
        vz::make<TeamSpellAttrDialog>(model_)->open();
}

/// The attributes that the spell grants, now and with the next level. The rows slide in one after the other. Returns
/// the height for the next title.
float TeamSpellView::showBonuses(float y)
{
    kit::label(*details_, {.at = {24, y}, .anchor = {0, .5f}}, text(TEXT_BONUSES), style::PAPER.sized(23));
    kit::button(
        *details_, {.at = {details_->size.w - 76, y}}, text(WORD_OVERVIEW), kit::ButtonKind::Small,
        [this] { openOverview(); }, 108);
    auto bonuses = model_->getTeamSpellExtraAttr(chosen_->spell->entry());
    if (bonuses.empty())
        bonuses.push_back({"---", "---", "---", 0}); // an empty row
    bool areFew = bonuses.size() <= 2;               // then there is more room between the rows
    float delay = 0, step = areFew ? 54 : 47;
    for (auto& bonus : bonuses) {
        y -= step;
        auto line = addChange(y, bonus.name, bonus.value, bonus.newValue);
        line->position.x -= size.w;
        line->run(seq(vz::wait(delay), vz::moveBy({size.w, 0}, .1f)));
        delay += .1f;
    }
    return y - step;
}

/// The spell's level and effect, now and next, below a title at this height.
void TeamSpellView::showEffects(float y)
{
    auto effect = model_->getNextTeamSpellInfo(chosen_->spell->entry());
    kit::label(*details_, {.at = {24, y}, .anchor = {0, .5f}}, text(TEXT_TITLE), style::PAPER.sized(23));
    y -= 42;
    addChange(y, text(TEXT_LEVEL), levelText(effect.level),
              levelText(std::min(effect.level + 1, LineModel::MAX_TEAM_SPELL_LEVEL)));
    y -= 24;
    y = addEffect(y, text(TEXT_EFFECT), effect.level > 0 ? effect.description : text(WORD_NOT_LEARNED));
    // The next level may only raise attributes. This is the next one that also changes the effect.
    addEffect(y, std::to_string(effect.nextLevel) + text(TEXT_NEXT_EFFECT), effect.nextDescription);
}

/// Adds a title and a text from this height down. Returns the height below them.
float TeamSpellView::addEffect(float y, const std::string& title, const std::string& description)
{
    constexpr float EDGE = 26;
    auto look = style::PAPER.sized(isNarrow() ? 15 : 16).aligned(vz::Align::Left);
    y -= kit::label(*details_, {.at = {EDGE, y}, .anchor = {0, 1}}, title, look.colored(style::INK_LABEL))->size.h;
    auto words = details_->add<vz::RichText>({.at = {EDGE, y}, .anchor = {0, 1}}, details_->size.w - 2 * EDGE, look);
    words->setText(description);
    return y - (words->size.h + 2);
}

void TeamSpellView::showCosts()
{
    constexpr float LEFT = 24;
    const float ITEM = isNarrow() ? 64 : 82;
    auto step = model_->getTeamSpellUpgradeInfo(chosen_->spell->entry());
    details_->add<vz::ColorRect>({.at = {20, 120}, .anchor = {0, .5f}}, Size{details_->size.w - 40, 2},
                                 vz::Color(0xb98a54, 150));
    if (!step || step->level() >= LineModel::MAX_TEAM_SPELL_LEVEL) {
        kit::label(*details_, {.at = {details_->size.w / 2, COSTS_Y}}, text(TEXT_HIGHEST), style::PAPER.sized(22));
        return;
    }
    float x = LEFT;
    for (auto [entry, needed] : vz::zip(step->cost_item(), step->cost_value())) {
        if (entry <= 0)
            continue;
        auto item = details_->add<Item>({.at = {x + ITEM / 2, COSTS_Y}}, Item::Data{entry, 0}, ITEM);
        item->enableInfoDialog(false);
        item->onClick = [this, needed = needed](Item& touched) { openGainPanel(touched.data().entry, needed); };
        costs_.emplace_back(item, needed);
        x += ITEM + 12;
    }
    updateCosts();
    showUpgradeButton(x);
}

/// The button stands behind the costs, which end at `left`. Without costs it stands in the middle.
void TeamSpellView::showUpgradeButton(float left)
{
    constexpr int64_t STEP_UPGRADE = 30003;
    constexpr float WIDEST = 216;
    bool isFree = costs_.empty();
    float room = details_->size.w - left - 16, middle = isFree ? details_->size.w / 2 : left + room / 2;
    auto button = kit::button(
        *details_, {.at = {middle, COSTS_Y}}, text(isFree ? TEXT_FREE : TEXT_UPGRADE), kit::ButtonKind::Yellow,
        [this] { upgrade(); }, std::min(WIDEST, room));
    app.guideModel->setCheckPoint(STEP_UPGRADE, button, FUNCTION_LINE);
    // A lesson that was interrupted here goes on. It can point at the button once the screen is open.
    nextFrame([] { app.guideModel->check(STEP_UPGRADE); });
}

/// Shows what the player has of each material, and notes one that is missing.
void TeamSpellView::updateCosts()
{
    missingItem_.reset();
    for (auto& [item, needed] : costs_) {
        item->showNeed(needed);
        if (!item->isEnough())
            missingItem_ = {item->data().entry, needed};
    }
}

void TeamSpellView::openGainPanel(int64_t item, int64_t needed)
{
    if (gainPanel_)
        return;
    auto panel = vz::make<GainResourcePanel>(item, needed);
    panel->setClosedCall([this] { updateCosts(); });
    panel->open(this);
    gainPanel_ = panel.get();
}

void TeamSpellView::upgrade()
{
    if (missingItem_)
        openGainPanel(missingItem_->first, missingItem_->second);
    else
        model_->RequestUpgradeTeamSpell(chosen_->spell->entry());
}

// --- the sum of all

namespace {

/// Shows the heroes of the line-up in the room below the numbers, if there is enough.
void addTeamFigures(vz::Node& on, const LineModel& model, float room)
{
    constexpr float FEET = 26, TALL = 160, MINIMUM = .6f, MAXIMUM = 1, STEP = 128;
    float zoom = std::min(MAXIMUM, (room - FEET) / TALL);
    if (zoom < MINIMUM)
        return;
    std::vector<int64_t> images;
    for (auto entry : model.getRightHeroes())
        if (auto hero = entry ? tables().getHeroInfoByEntry(entry) : nullptr)
            images.push_back(hero->image_id());
    float x = on.size.w / 2 - STEP * static_cast<float>(images.size() - 1) / 2;
    for (auto image : images) {
        auto figure = on.add<Role>({.at = {x, FEET}, .anchor = {.5f, 0}}, image, zoom);
        figure->touchable = false;
        figure->setIdleAction("glad");
        figure->rest();
        x += STEP;
    }
}

}

TeamSpellAttrDialog::TeamSpellAttrDialog(std::shared_ptr<LineModel> model)
    : BaseConfirmDialog({.titleTxt = text(WORD_OVERVIEW), .size = {868, 550}, .guide = ""}), model_(std::move(model))
{}

/// The learned spells in a row, filled up with empty places.
static void showLearnedSpells(vz::Node& on, LineModel& model, float y)
{
    float x = 90;
    for (auto step : model.getAllActiveTeamSpell()) {
        auto spell = app.configUtils->getSpellInfoByEntry(step->spell_id());
        if (!spell)
            continue;
        auto frame = kit::field(on, {.at = {x, y}}, {128, 118});
        frame->add<vz::Sprite>({.at = {64, 70}}, spellPictureOf(*spell))->size = {78, 78};
        kit::label(*frame, {.at = {64, 16}}, text(spell->name()), style::LABEL.sized(17));
        x += 148;
    }
    for (; x + 64 < on.size.w; x += 148)
        stripe(on, {.at = {x, y}}, {120, 110});
}

/// Shows the bonuses in two columns that begin at this height. Returns the height of the last row.
static float showSum(vz::Node& on, const std::vector<LineModel::Bonus>& bonuses, float top)
{
    float y = top;
    for (size_t i = 0; i < bonuses.size(); i++) {
        bool isOnRight = i % 2;
        y = top - 34 * static_cast<float>(i / 2);
        Vec2 at{isOnRight ? on.size.w / 2 + 20 : 50, y};
        kit::label(on, {.at = at, .anchor = {0, .5f}}, bonuses[i].name + "：",
                   style::PAPER.sized(19).colored(style::INK_LABEL));
        kit::label(on, {.at = at + Vec2{170, 0}, .anchor = {0, .5f}}, bonuses[i].value, style::PAPER.sized(19));
    }
    return y;
}

void TeamSpellAttrDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize(); // the parchment takes the buttons' place
    auto& on = *infoWarpBg;
    float top = on.size.h;
    kit::label(on, {.at = {26, top - 34}, .anchor = {0, .5f}}, text(TEXT_LEARNED), style::PAPER.sized(22));
    showLearnedSpells(on, *model_, top - 118);
    kit::label(on, {.at = {26, top - 212}, .anchor = {0, .5f}}, text(TEXT_SUM), style::PAPER.sized(22));
    float lastRow = showSum(on, model_->getAllActiveTeamSpellAttrs(), top - 252);
    addTeamFigures(on, *model_, lastRow - 22);
}

}
