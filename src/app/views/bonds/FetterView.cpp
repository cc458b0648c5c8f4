#include "app/views/bonds/FetterView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/gains.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "app/views/bonds/FetterAttrDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/entrance.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "app/views/common/voice.h"
#include "table/bonds.pb.h"
#include "table/functions.pb.h"
#include "table/growth.pb.h"
#include "vz/Figure.h"
#include "vz/Json.h"
#include "vz/Storage.h"
#include "vz/TabGroup.h"

static const vz::RegisterScreen<fetter::FetterView> registration{FETTER_VIEW};
static const Door door{FUNCTION_FETTER, FETTER_VIEW};

namespace fetter {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_CALL = 2366,
    TEXT_COLLECTED = 4434,
    TEXT_COMPLETE = 4435,
    TEXT_BONUS = 4438,
    TEXT_NEXT_TIER = 4448,
    TEXT_NEW = 990518,
};

constexpr Size LEFT{650, 522}, RIGHT{462, 562}, CARD{144, 160}, PAGE{604, 336};

/// Some heroes fight as another one; the book shows that one.
int64_t imageOf(const HeroModel& hero)
{
    int64_t image = hero.info().image_id();
    for (auto& pair : app.configUtils->getVariable("HERO_TRANSFER_ID").pairs())
        if (pair.size() >= 2 && static_cast<int64_t>(pair[0]) == hero.entry())
            if (auto other = app.configUtils->getHeroInfoByEntry(static_cast<int64_t>(pair[1])))
                image = other->image_id();
    return image;
}

}

void FetterView::build()
{
    showBg("ui/bg_library");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_FETTER),
                                                      .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY}}));
    auto stage = addDesignNode(*this);
    float middle = stage->size.w / 2;
    showTab(*stage, middle - (LEFT.w + RIGHT.w) / 2 + 20);
    loadNewHeroes();
    left_ = kit::panel(*stage, {.at = {middle - RIGHT.w / 2 - 4, 8}, .anchor = {.5f, 0}}, LEFT);
    right_ = kit::panel(*stage, {.at = {middle + LEFT.w / 2 + 4, 8}, .anchor = {.5f, 0}}, RIGHT);
    if (!model_.getPokedexHero().empty())
        selected_ = model_.getPokedexHero()[0]->hero_entry();
    showPages();
    collection_ = left_->add<Node>({.at = {32, 18}, .anchor = {0, 0}}, Size{LEFT.w - 64, 120});
    showCollection();
    if (selected_)
        showHero();

    listen(app.events, NEW_HERO, &FetterView::onNewHero);
    listen(app.events, ITEM_INFO_CHANGED, &FetterView::showStones);
}

/// The book has only one chapter.
void FetterView::showTab(vz::Node& on, float x)
{
    auto tabs = on.add<vz::TabGroup<int64_t>>({.at = {x, LEFT.h + 2}}, vz::TabGroup<int64_t>::Options{},
                                              [this](int64_t name, int) {
                                                  auto tab = kit::topTab(text(name));
                                                  dot_ = kit::dot(*tab);
                                                  return tab;
                                              });
    tabs->onLook = kit::styleTab;
    tabs->fill({WORD_HEROES});
}

/// Reads which heroes are new, and marks them as seen for the next visit. When the player gets a hero, `RoleModel` sets
/// "new" to 1 and adds the hero to "new_list".
void FetterView::loadNewHeroes()
{
    auto& storage = vz::Storage::get();
    auto key = app.roleModel->getRoleIDAndDistrict();
    dot_->visible = storage.getItem(key + "new") != "0"; // anything else counts as new
    auto fresh = vz::readJsonQuietly(storage.getItem(key + "new_list"));
    if (fresh.is_object())
        for (auto& [entry, flag] : fresh.items())
            unseenHeroes_.insert(std::atoll(entry.c_str()));
    storage.setItem(key + "new_list", "{}");
    storage.setItem(key + "new", "0");
}

const HeroModel* FetterView::hero() const
{
    return app.roleModel->getHeroModeByEntry(selected_);
}

// --- the pages

/// Builds the pages with the hero cards. The open page is filled first.
void FetterView::showPages()
{
    int shown = pages_ ? pages_->page() : 0;
    if (pages_)
        pages_->remove();
    pages_ = left_->add<vz::PageView>({.at = {LEFT.w / 2, LEFT.h - 26}, .anchor = {.5f, 1}}, PAGE);
    int pageCount = model_.getHeroCount(); // despite its name, it counts the pages that the heroes fill
    constexpr double NEXT = .05;           // the other pages are filled while the player looks at this one
    for (int page = 0; page < pageCount; page++) {
        auto sheet = vz::make<Node>(PAGE);
        pages_->addPage(sheet);
        if (page == shown)
            fill(*sheet, page);
        else
            sheet->delay(NEXT * (page + 1), [this, sheet = sheet.get(), page] { fill(*sheet, page); });
    }
    pages_->turnTo(shown, /*atOnce=*/true);
    showPageDots(pageCount);
    highlightDot(shown);
    pages_->onTurn = [this](int page) {
        highlightDot(page);
        runItemAction(page); // its cards grow in
    };
}

void FetterView::showPageDots(int pageCount)
{
    for (auto dot : pageDots_)
        dot->remove();
    pageDots_.clear();
    for (int page = 0; page < pageCount; page++) {
        float x = LEFT.w / 2 + 24 * (static_cast<float>(page) - static_cast<float>(pageCount - 1) / 2);
        pageDots_.push_back(left_->add<vz::Sprite>({.at = {x, 150}}, "ui/dot_state_grey"));
        pageDots_.back()->size = {16, 16};
    }
}

void FetterView::highlightDot(int page)
{
    for (int i = 0; i < static_cast<int>(pageDots_.size()); i++) {
        pageDots_[i]->show(i == page ? "ui/dot_state_gold" : "ui/dot_state_grey");
        pageDots_[i]->scale = Vec2{1, 1} * (i == page ? 1.2f : .8f);
    }
}

void FetterView::fill(vz::Node& sheet, int page)
{
    constexpr int COLUMNS = 4;
    auto& all = model_.getPokedexHero();
    for (int i = 0; i < FetterModel::HEROES_PER_PAGE; i++) {
        auto place = static_cast<size_t>(page * FetterModel::HEROES_PER_PAGE + i);
        auto model = place < all.size() ? app.roleModel->getHeroModeByEntry(all[place]->hero_entry()) : nullptr;
        if (!model)
            continue;
        Vec2 at{PAGE.w / 2 + (CARD.w + 6) * (static_cast<float>(i % COLUMNS) - 1.5f),
                i < COLUMNS ? PAGE.h - CARD.h / 2 - 4 : CARD.h / 2 + 4};
        auto card = sheet.add<HeroCard>({.at = at}, *model, CARD);
        if (!model->isHeroOwned())
            card->tint = vz::Color(0x7a82b0);
        if (unseenHeroes_.contains(model->entry()))
            newTags_.emplace_back(
                kit::tag(*card, {.at = {4, CARD.h - 46}, .anchor = {0, .5f}, .z = 6}, text(TEXT_NEW), "red"));
        if (model->entry() == selected_)
            highlight(*card);
        card->onClick = [this, card, entry = model->entry()] {
            select(entry);
            highlight(*card);
        };
    }
}

/// Lets the hero cards of a page grow to their size.
void FetterView::runItemAction(int page)
{
    auto sheet = pages_->children()[static_cast<size_t>(page)];
    for (auto& card : sheet->children())
        growIn(*card);
}

void FetterView::showCollection()
{
    collection_->removeChildren();
    float width = collection_->size.w;
    auto& tiers = model_.getTotalData(); // the sizes of the collection that bring a bonus
    int64_t count = app.roleModel->getHeroCount();
    kit::label(*collection_, {.at = {4, 100}, .anchor = {0, .5f}},
               fmt::format("{}{}/{}", text(TEXT_COLLECTED), count, tiers.empty() ? 0 : tiers.back()->num()),
               style::LABEL.sized(20));
    auto link =
        collection_->add<vz::Button>({.at = {width - 74, 100}}, vz::Button::Options{.picture = "", .size = {140, 44}});
    link->add<vz::Sprite>({.at = {18, 22}}, "ui/func_rules")->size = {32, 32};
    kit::label(*link, {.at = {40, 22}, .anchor = {0, .5f}}, text(WORD_ATTRIBUTES),
               style::LABEL.colored(vz::Color(0xffe98a)));
    link->onClick = [] { vz::make<FetterAttrDialog>()->open(); };

    auto bar = kit::bar(*collection_, {.at = {width / 2, 60}}, kit::Bar::Experience, {width - 20, 22});
    bar->setPercent(model_.getPokedxShowPrecent());
    for (size_t i = 0; i < tiers.size(); i++) {
        bool isReached = count >= tiers[i]->num();
        float x = (width - 20) * static_cast<float>(i + 1) / static_cast<float>(tiers.size()) - 4;
        auto flame = bar->add<vz::Sprite>({.at = {x, 11}, .z = 3}, "ui/item_ember_3");
        flame->size = {34, 34};
        flame->gray = !isReached;
    }
    auto nextTier = model_.getPokedxTotalData(); // null when all are reached
    kit::label(*collection_, {.at = {width / 2, 20}},
               nextTier ? text(TEXT_NEXT_TIER, {nextTier->num() - count, text(nextTier->des())}) : text(TEXT_COMPLETE),
               style::LABEL.sized(17))
        ->shrinkTo(width, 11);
}

// --- the chosen hero

/// Highlights the chosen hero, also when the card itself is dark.
void FetterView::highlight(vz::Node& card)
{
    if (choice_)
        choice_->remove();
    choice_ = kit::glow(*card.parent(), CARD);
    choice_->position = card.position;
}

/// Shows another hero. Once the player has looked at one, the tags on new heroes go.
void FetterView::select(int64_t hero)
{
    selected_ = hero;
    unseenHeroes_.clear();
    for (auto& tag : std::exchange(newTags_, {}))
        if (tag)
            tag->remove();
    showHero();
}

/// Chooses the hero again that was chosen before the player left this screen.
void FetterView::restore(int64_t hero)
{
    select(hero);
    showPages(); // highlights its card
}

void FetterView::showFigure(const HeroModel& model)
{
    auto& info = model.info();
    auto stage = kit::field(*right_, {.at = {RIGHT.w / 2, RIGHT.h - 34}, .anchor = {.5f, 1}}, {RIGHT.w - 60, 264});
    auto picture = stage->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, Size{stage->size.w - 8, stage->size.h - 8});
    picture->clips = true;
    picture->add<vz::Sprite>({.at = picture->center() + Vec2{0, 20}, .scale = .6f}, "ui/home_dawn");
    picture->add<vz::Sprite>({.at = {picture->size.w / 2, 26}, .scale = 1.3f}, "ui/shadow");
    picture->add<vz::Figure>({.at = {picture->size.w / 2, 24}, .scale = 1.25f}, std::to_string(imageOf(model)))
        ->play("idle");

    int quality = static_cast<int>(model.quality());
    kit::label(*stage, {.at = {16, 240}, .anchor = {0, .5f}, .z = 2}, text(info.name()),
               style::TITLE.sized(25).colored(style::quality(quality)));
    kit::label(*stage, {.at = {stage->size.w - 16, 240}, .anchor = {1, .5f}, .z = 2},
               fmt::format("{} {}", text(WORD_POTENTIAL), model.qualityInfo().protential()), style::LABEL);
    if (int64_t job = info.vocation_id(); job >= ATTACK_HERO && job <= ASSISTANT_HERO)
        stage->add<vz::Sprite>({.at = {34, 200}, .z = 2}, fmt::format("image/common/btn/role_type_{}", job))->size = {
            40, 40};
    voiceButton(*stage, {.at = {stage->size.w - 84, 26}, .z = 2}, info);
}

void FetterView::showHero()
{
    right_->removeChildren();
    auto model = hero();
    if (!model)
        return app.configUtils->reportErrors(selected_); // logs that the hero isn't in the tables
    showFigure(*model);
    auto& info = model->info();
    auto paper = kit::card(*right_, {.at = {RIGHT.w / 2, 92}, .anchor = {.5f, 0}}, {RIGHT.w - 60, 166});
    auto story = text(info.introduction());
    if (info.description_size()) // what the hero does in a team
        story = text(info.description(0)) + "\n" + story;
    kit::label(*paper, {.at = {20, 152}, .anchor = {0, 1}}, story, style::PAPER.sized(16).wrapped(paper->size.w - 36));
    showBonus(*paper, 62);
    kit::button(*right_, {.at = {RIGHT.w - 100, 54}}, text(WORD_LOOK), kit::ButtonKind::Small,
                [this] { app.scene->pushView(HERO_VIEW, {.hero_entry = selected_}); });
    showStones();
}

void FetterView::showBonus(vz::Node& on, float y)
{
    auto row = app.configUtils->getPokedexHeroByEntry(selected_);
    if (!row || row->attr_class().empty() || row->attr_value().empty() || !row->attr_class(0))
        return;
    kit::label(on, {.at = {20, y}, .anchor = {0, .5f}}, text(TEXT_BONUS), style::PAPER.colored(style::INK_LABEL));
    auto bonus = getShowStr({row->attr_class(0), row->attr_value(0)});
    auto group = kit::label(on, {.at = {20, y - 32}, .anchor = {0, .5f}}, groupName(row->vocation()),
                            style::PAPER.sized(20).colored(groupColor(row->vocation())));
    kit::label(on, {.at = {34 + group->size.w, y - 32}, .anchor = {0, .5f}}, bonus.name + bonus.valueText(),
               style::PAPER.sized(20).colored(style::GAIN));
}

void FetterView::showStones()
{
    if (stones_)
        stones_->remove();
    auto model = hero();
    if (!model)
        return;
    auto line = right_->add<Node>({.at = {30, 30}, .anchor = {0, 0}}, Size{270, 48});
    stones_ = line;
    int64_t stones = selected_; // a hero's stones have the hero's number
    int64_t owned = app.roleModel->getItemNum(stones), needed = model->info().convert_num();
    if (model->isHeroOwned()) {
        constexpr vz::Color GREEN{0x8be07a};
        kit::label(*line, {.at = {10, 24}, .anchor = {0, .5f}}, text(WORD_ACTIVE),
                   style::LABEL.sized(20).colored(GREEN));
    } else if (owned >= needed) {
        kit::button(*line, {.at = {66, 24}}, text(TEXT_CALL), kit::ButtonKind::SmallYellow,
                    [this] { app.roleModel->heroActiveReq(selected_); });
    } else {
        showMissingStones(*line, owned, needed);
    }
}

void FetterView::showMissingStones(vz::Node& on, int64_t owned, int64_t needed)
{
    on.add<vz::Sprite>({.at = {20, 24}}, displayInfo(selected_).picture)->size = {42, 42};
    auto bar = kit::bar(on, {.at = {46, 24}, .anchor = {0, .5f}}, kit::Bar::Anger, {170, 22});
    bar->setPercent(100 * static_cast<float>(owned) / static_cast<float>(needed));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", owned, needed), style::LABEL.sized(15));
    kit::plus(on, {.at = {240, 24}}, 36,
              [this, needed] { app.scene->openPanel(GAIN_RESOURCE_PANEL, selected_, needed); });
}

void FetterView::onNewHero(const msg::HeroRecord& record)
{
    loadNewHeroes();
    showPages();
    showCollection();
    showHero();
    if (app.scene->getTopView() != this) // other screens show their new heroes themselves
        return;
    auto& gained = *app.roleModel->getHeroModeByEntry(record.entry());
    app.scene->openPanel(CARD_PANEL, {.hero = std::make_shared<HeroModel>(gained), .isNew = true});
}

}
