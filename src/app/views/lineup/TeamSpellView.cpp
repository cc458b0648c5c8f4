#include "app/views/lineup/TeamSpellView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/PublicPanel.h"
#include "table/spells.pb.h"
#include "vz/RichText.h"
#include "vz/Text.h"

static const vz::Shows<lineup::TeamSpellView> shows{TEAM_SPELL_VIEW};

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size LIST{216, 540}, TAB{196, 100}, CARD{290, 440}, DETAILS{580, 540};
constexpr float LIST_X = 14, CARD_X = 244, DETAILS_X = 548, FOOT = 14;
constexpr vz::Color GREEN{0x8ff27a};

enum Text : int64_t {
    TEXT_OPENS_AT = 8041,
    TEXT_UPGRADE = 48092,
    TEXT_LEVEL = 48404,
    TEXT_HIGHEST = 48815,
    TEXT_OVERVIEW = 48856,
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
    TEXT_LV = 91100491
};

std::string spellPictureOf(const table::SpellInfo& spell)
{
    return fmt::format("image/configImage/teamSpell/{}", spell.icon());
}

std::string lv(int64_t level)
{
    return text(TEXT_LV) + std::to_string(level);
}

/// An arrow that nods towards what comes next.
void nod(vz::Node& on, Vec2 at)
{
    auto arrow = on.add<vz::Sprite>({.at = at, .scale = .4f}, "ui/arrow");
    arrow->run(vz::forever(seq(vz::moveBy({6, 0}, .4f), vz::moveBy({-6, 0}, .4f))));
}

}

TeamSpellView::TeamSpellView(std::shared_ptr<LineModel> model) : model_(std::move(model)) {}

void TeamSpellView::build()
{
    showBg("ui/bg_plain");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}));
    listen(app.events, TEAM_SPELL_UPGRADE_SUCCESS, &TeamSpellView::refresh);
    listen(app.events, ITEM_INFO_CHANGED, &TeamSpellView::updateCosts);
    showTabs();
}

/// However the screen is left, what was chosen goes to the server.
void TeamSpellView::left()
{
    if (app.roleModel) // else the game itself ends
        model_->saveLineInfo(true);
    BaseView::left();
}

bool TeamSpellView::isUsed(const TeamSpell& spell) const
{
    return spell.spell->entry() == model_->getCurSpell();
}

// --- the spells

void TeamSpellView::showTabs()
{
    constexpr int IN_VIEW = 4;
    auto& spells = model_->getTeamSpellList();
    list_ = kit::field(*this, {.at = {-size.w, FOOT}, .anchor = {0, 0}}, LIST);
    list_->run(vz::moveTo({LIST_X, FOOT}, .3f));
    auto view = list_->add<vz::ScrollView>({.at = {10, 12}, .anchor = {0, 0}}, Size{TAB.w, LIST.h - 24});
    float height = (TAB.h + 2) * static_cast<float>(spells.size());
    view->setContentSize({TAB.w, std::max(view->size.h, height)});
    view->scrolls = height > view->size.h;
    std::vector<const TeamSpell*> values;
    int used = 0;
    for (auto& spell : spells) {
        if (isUsed(spell))
            used = static_cast<int>(values.size());
        values.push_back(&spell);
    }
    using Tabs = vz::TabGroup<const TeamSpell*>;
    tabs_ = view->content()->add<Tabs>({.at = {0, view->content()->size.h}}, Tabs::Options{.column = true, .gap = 2},
                                       [this](const TeamSpell* spell, int) { return makeTab(*spell); });
    tabs_->onLook = [](vz::Button& tab, bool chosen) {
        tab.setPicture(chosen ? "ui/row_list_mine" : "ui/row_list_blue");
    };
    tabs_->onChange = [this](const TeamSpell* spell) { choose(*spell); };
    tabs_->fill(values, used);
    markUsed();
    if (used >= IN_VIEW)
        view->scrollToChild(*tabs_->tab(used));
}

vz::Ptr<vz::Button> TeamSpellView::makeTab(const TeamSpell& spell)
{
    auto tab = vz::make<vz::Button>(
        vz::Button::Options{.picture = "ui/row_list_blue", .size = TAB, .sound = UI_EFFECT_MUSIC::UI_TAB_A});
    auto& face = *tab->face();
    face.add<vz::Sprite>({.at = {TAB.w / 2, 61}}, spellPictureOf(*spell.spell))->size = {66, 66};
    kit::label(face, {.at = {TAB.w / 2, 17}}, text(spell.spell->name()), style::LABEL.sized(18));
    auto flag = face.add<vz::NinePatch>({.at = {TAB.w - 4, TAB.h - 16}, .anchor = {1, .5f}}, "ui/ribbon_tag_green",
                                        Size{74, 26});
    kit::label(*flag, {.at = flag->center()}, text(TEXT_IN_USE), style::LABEL.sized(14));
    flags_.emplace_back(flag);
    return tab;
}

void TeamSpellView::markUsed()
{
    auto& spells = model_->getTeamSpellList();
    for (size_t i = 0; i < std::min(flags_.size(), spells.size()); i++)
        if (flags_[i])
            flags_[i]->visible = isUsed(spells[i]);
}

void TeamSpellView::choose(const TeamSpell& spell)
{
    chosen_ = &spell;
    refresh();
}

/// The card and its details, of the spell that is looked at now.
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
    constexpr int64_t STEP_USE = 30004;
    auto& spell = *chosen_->spell;
    card_ = add<Node>({.at = {CARD_X, FOOT}, .anchor = {0, 0}}, Size{CARD.w, DETAILS.h});
    auto card = kit::panel(*card_, {.at = {CARD.w / 2, DETAILS.h}, .anchor = {.5f, 1}}, CARD);
    auto name = text(spell.name());
    kit::title(*card, {.at = {CARD.w / 2, CARD.h - 18}, .z = 2}, name, .84f);
    auto picture = kit::field(*card, {.at = {CARD.w / 2, 306}}, {170, 150});
    picture->add<vz::Sprite>({.at = picture->center()}, spellPictureOf(spell))->size = {128, 128};
    kit::label(*card, {.at = {CARD.w / 2, 208}}, name, style::LABEL.sized(22));
    kit::label(*card, {.at = {CARD.w / 2, 180}}, lv(model_->getTeamSpellLevel(spell.entry())),
               style::LABEL.sized(19).colored(GREEN));
    auto words = card->add<vz::RichText>({.at = {CARD.w / 2, 160}, .anchor = {.5f, 1}}, CARD.w - 72,
                                         style::LABEL.sized(17).aligned(vz::Align::Left));
    words->setText(model_->getTeamSpellDesc(spell.entry()));
    auto levels = card->add<vz::Button>({.at = {CARD.w - 41, 356}, .z = 2},
                                        vz::Button::Options{.picture = "ui/func_rules", .size = {36, 36}});
    levels->onClick = [entry = spell.entry(), level = model_->getTeamSpellLevel(spell.entry())] {
        app.scene->openPanel(CAPACITY_DIALOG, CONDITION_TEAMSPELL, entry, level);
    };
    if (isUsed(*chosen_)) {
        auto ribbon =
            card->add<vz::NinePatch>({.at = {8, 356}, .anchor = {0, .5f}, .z = 2}, "ui/ribbon_tag_green", Size{86, 30});
        kit::label(*ribbon, {.at = ribbon->center()}, text(TEXT_IN_USE), style::LABEL.sized(16));
    }
    if (isLocked()) {
        picture->tint = words->tint = vz::Color(0x8a8aa8);
        auto strip = card->add<vz::NinePatch>({.at = {CARD.w / 2, 306}, .z = 3}, "ui/ribbon_toast", Size{CARD.w, 46});
        strip->add<vz::Sprite>({.at = {34, 23}}, "ui/func_lock")->size = {36, 36};
        kit::label(*strip, {.at = {CARD.w / 2 + 16, 23}}, vz::format(text(TEXT_OPENS_AT), chosen_->level),
                   style::LABEL.sized(18).colored(style::SHORT_DARK));
    }
    useButton_ = kit::button(
        *card_, {.at = {CARD.w / 2, 44}}, text(TEXT_USE), kit::ButtonKind::Yellow, [this] { use(); }, 200);
    useButton_->setEnabled(!isUsed(*chosen_) && !isLocked() && model_->getTeamSpellLevel(spell.entry()) > 0);
    if (app.guideModel)
        app.guideModel->setCheckPoint(STEP_USE, useButton_, FUNCTION_LINE);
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
    details_ = add<Node>({.at = {DETAILS_X, FOOT}, .anchor = {0, 0}}, Size{size.w - DETAILS_X - 14, DETAILS.h});
    kit::card(*details_, {.at = details_->center()}, details_->size);
    if (isLocked()) {
        kit::label(*details_, {.at = details_->center()}, vz::format(text(TEXT_LOCKED), chosen_->level),
                   style::PAPER.sized(24));
        return;
    }
    float y = details_->size.h - 36;
    showBonuses(y);
    showEffects(y);
    showCosts();
}

/// Where a value stands, the arrow behind it, and what becomes of it; closer together on tablets.
static std::array<float, 3> columnsOf(const vz::Node& details)
{
    constexpr float WIDE = 480;
    return details.size.w < WIDE ? std::array{146.f, 228.f, 256.f} : std::array{190.f, 308.f, 346.f};
}

void TeamSpellView::showBonuses(float& y)
{
    auto [now, arrow, next] = columnsOf(*details_);
    kit::label(*details_, {.at = {28, y}, .anchor = {0, .5f}}, text(TEXT_BONUSES), style::PAPER.sized(22));
    kit::button(*details_, {.at = {details_->size.w - 84, y - 4}}, text(TEXT_OVERVIEW), kit::ButtonKind::Small, [this] {
        if (model_->getAllActiveTeamSpell().empty())
            toast(TEXT_NONE_LEARNED);
        else
            vz::make<TeamSpellAttrDialog>(model_)->open();
    });
    auto bonuses = model_->getTeamSpellExtraAttr(chosen_->spell->entry());
    if (bonuses.empty())
        bonuses.push_back({"---", "---", "---", 0});
    float delay = 0;
    y -= 6; // under the button
    for (auto& bonus : bonuses) {
        y -= 34;
        auto line = details_->add<Node>({.at = {-size.w, y}, .anchor = {0, .5f}}, Size{details_->size.w, 30});
        auto part = [&](float x, const std::string& words, vz::Color color) {
            kit::label(*line, {.at = {x, 15}, .anchor = {0, .5f}}, words.empty() ? "---" : words,
                       style::PAPER.sized(19).colored(color));
        };
        part(48, bonus.name + "：", style::INK_LABEL);
        part(now, bonus.value, style::INK);
        nod(*line, {arrow, 15});
        part(next, bonus.newValue, style::GAIN);
        line->run(seq(vz::wait(delay), vz::moveTo({0, y}, .1f)));
        delay += .1f;
    }
}

void TeamSpellView::showEffects(float& y)
{
    auto effect = model_->getNextTeamSpellInfo(chosen_->spell->entry());
    auto [now, arrow, next] = columnsOf(*details_);
    y -= 44;
    kit::label(*details_, {.at = {28, y}, .anchor = {0, .5f}}, text(TEXT_TITLE), style::PAPER.sized(22));
    y -= 34;
    kit::label(*details_, {.at = {48, y}, .anchor = {0, .5f}}, text(TEXT_LEVEL),
               style::PAPER.sized(19).colored(style::INK_LABEL));
    kit::label(*details_, {.at = {now, y}, .anchor = {0, .5f}}, lv(effect.level), style::PAPER.sized(19));
    nod(*details_, {arrow, y});
    kit::label(*details_, {.at = {next, y}, .anchor = {0, .5f}},
               lv(std::min(effect.level + 1, LineModel::MAX_TEAM_SPELL_LEVEL)),
               style::PAPER.sized(19).colored(style::GAIN));
    for (auto& words : {text(TEXT_EFFECT) + effect.description,
                        std::to_string(effect.nextLevel) + text(TEXT_NEXT_EFFECT) + effect.nextDescription}) {
        y -= 22;
        auto line = details_->add<vz::RichText>({.at = {48, y}, .anchor = {0, 1}}, details_->size.w - 90,
                                                style::PAPER.sized(18));
        line->setText(words);
        y -= line->size.h;
    }
}

void TeamSpellView::showCosts()
{
    constexpr int64_t STEP_UPGRADE = 30003;
    constexpr float ITEM = 78;
    auto step = model_->getTeamSpellUpgradeInfo(chosen_->spell->entry());
    float middle = details_->size.w / 2;
    if (!step || step->level() >= LineModel::MAX_TEAM_SPELL_LEVEL) {
        kit::label(*details_, {.at = {middle, 70}}, text(TEXT_HIGHEST), style::PAPER.sized(22));
        return;
    }
    float x = 76;
    for (int i = 0; i < std::min(step->cost_item_size(), step->cost_value_size()); i++) {
        if (step->cost_item(i) <= 0)
            continue;
        auto item = details_->add<Item>({.at = {x, 64}}, Item::Data{step->cost_item(i), 0}, ITEM);
        item->enableInfoDialog(false);
        item->onClick = [this, needed = step->cost_value(i)](Item& touched) {
            openGainPanel(touched.data().entry, needed);
        };
        costs_.emplace_back(item, step->cost_value(i));
        x += ITEM + 34;
    }
    auto button = kit::button(
        *details_, {.at = {costs_.empty() ? middle : details_->size.w - 130, 62}},
        text(costs_.empty() ? TEXT_FREE : TEXT_UPGRADE), kit::ButtonKind::Yellow, [this] { upgrade(); }, 190);
    updateCosts();
    if (app.guideModel) {
        app.guideModel->setCheckPoint(STEP_UPGRADE, button, FUNCTION_LINE);
        app.guideModel->check(STEP_UPGRADE);
    }
}

void TeamSpellView::updateCosts()
{
    short_.reset();
    for (auto& [item, needed] : costs_) {
        item->showNeed(needed);
        if (!item->isEnough())
            short_ = {item->data().entry, needed};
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
    if (short_)
        openGainPanel(short_->first, short_->second);
    else
        model_->RequestUpgradeTeamSpell(chosen_->spell->entry());
}

// --- the sum of all

TeamSpellAttrDialog::TeamSpellAttrDialog(std::shared_ptr<LineModel> model)
    : BaseConfirmDialog({.titleTxt = text(TEXT_OVERVIEW), .size = {868, 550}, .guide = ""}), model_(std::move(model))
{}

void TeamSpellAttrDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize();
    auto& on = *infoWarpBg;
    float top = on.size.h;
    kit::label(on, {.at = {26, top - 34}, .anchor = {0, .5f}}, text(TEXT_LEARNED), style::PAPER.sized(22));
    float x = 90;
    for (auto step : model_->getAllActiveTeamSpell()) {
        auto spell = app.configUtils->getSpellInfoByEntry(step->spell_id());
        if (!spell)
            continue;
        auto frame = kit::field(on, {.at = {x, top - 118}}, {128, 118});
        frame->add<vz::Sprite>({.at = {64, 70}}, spellPictureOf(*spell))->size = {78, 78};
        kit::label(*frame, {.at = {64, 16}}, text(spell->name()), style::LABEL.sized(17));
        x += 148;
    }
    kit::label(on, {.at = {26, top - 212}, .anchor = {0, .5f}}, text(TEXT_SUM), style::PAPER.sized(22));
    int place = 0;
    for (auto& bonus : model_->getAllActiveTeamSpellAttrs()) {
        Vec2 at{place % 2 ? on.size.w / 2 + 20 : 50, top - 252 - 34 * static_cast<float>(place / 2)};
        kit::label(on, {.at = at, .anchor = {0, .5f}}, bonus.name + "：",
                   style::PAPER.sized(19).colored(style::INK_LABEL));
        kit::label(on, {.at = at + Vec2{170, 0}, .anchor = {0, .5f}}, bonus.value, style::PAPER.sized(19));
        place++;
    }
}

}
