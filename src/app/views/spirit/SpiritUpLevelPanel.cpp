#include "app/views/spirit/SpiritUpLevelPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/events/login.h"
#include "app/models/UserModel.h"
#include "app/views/common/kit.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/texts.h"
#include "table/spirit.pb.h"
#include "vz/Clock.h"

namespace spirit {

using vz::Size;

namespace {

constexpr vz::Color COUNT{0xffe98a}, GAIN{0x8be07a};

}

constexpr float MIDDLE = 592; // x of the middle of the texts beside the picture

SpiritUpLevelPanel::SpiritUpLevelPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_FEEDING), {800, 516}) {}

void SpiritUpLevelPanel::build()
{
    SpiritPanel::build();
    // Feeding uses up food. So after a reconnection it only goes on when the player presses the button again.
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] { isInterrupted_ = true; });
}

void SpiritUpLevelPanel::showButton()
{
    feed_ = kit::button(
        *bg, {.at = {MIDDLE, 74}}, text(TEXT_FEED), kit::ButtonKind::Yellow, [this] { feed(); }, 240);
    feed_->onHold = [this] { feedWhileHeld(); };
    feed_->onTouch = [this](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Began) { // forgets how the last press ended
            isInterrupted_ = false;
            fedAtLevel_ = 0; // none yet
        }
        return true; // makes no difference: buttons accept every touch
    };
    hint_ = kit::label(*bg, {.at = {MIDDLE, 28}}, text(TEXT_HOLD), style::LABEL.sized(16));
}

static void showSpirit(vz::Node& sheet, int64_t kind, bool hasRisen)
{
    auto window = sheet.add<vz::Node>({.at = {209, 250}, .anchor = {.5f, .5f}}, Size{362, 440});
    window->clips = true;
    window->add<vz::Sprite>({.at = {-230, 250}}, "ui/bg_spirit")->size = {1229, 691};
    window->add<vz::Sprite>({.at = {181, 250}}, "ui/light_round_gold")->size = {420, 420};
    window->add<vz::Sprite>({.at = {196, 68}, .scale = .86f}, "ui/spirit_burner");
    auto picture = figure(*window, {.at = {181, 150}, .scale = 1.5f}, kind);
    if (hasRisen)
        picture->run(
            vz::seq(vz::moveBy({0, 26}, .14f, vz::Ease::QuadOut), vz::moveBy({0, -26}, .18f, vz::Ease::QuadIn)));
}

static void showLevels(vz::Node& sheet, int64_t level, bool isHighest)
{
    auto steps = kit::field(sheet, {.at = {MIDDLE, 383}}, {356, 66});
    kit::label(*steps, {.at = {isHighest ? 178.f : 94.f, 33}}, fmt::format("Lv.{}", level), style::LABEL.sized(28));
    if (isHighest)
        return;
    steps->add<vz::Sprite>({.at = {178, 33}, .scale = .7f}, "ui/arrow");
    kit::label(*steps, {.at = {264, 33}}, fmt::format("Lv.{}", level + 1), style::LABEL.sized(30).colored(GAIN));
}

/// The spirit on the left; its level, its attributes and the price of the next level on the right.
void SpiritUpLevelPanel::updateUI()
{
    if (!feed_)
        showButton();
    sheet->removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    auto row = rowOf(spirit);
    auto level = row ? app.configUtils->getSpiritLevelInfo(row->kind(), row->quality(), spirit->level()) : nullptr;
    if (!level)
        return close();
    int64_t before = std::exchange(shownLevel_, spirit->level()); // 0 when the panel has just opened
    bool hasRisen = before && before < shownLevel_;
    showSpirit(*sheet, row->kind(), hasRisen);

    constexpr float X = 414;
    kit::label(*sheet, {.at = {MIDDLE, 440}}, fullName(*row), nameStyle(row->quality(), 28));
    bool isHighest = spirit->level() >= SPRITE_MAX_LEVEL;
    showLevels(*sheet, spirit->level(), isHighest);
    auto raised = *spirit;
    raised.set_level(spirit->level() + 1);
    auto next = isHighest ? AttributeBonuses() : bonusesOf(raised);
    attributeRows(*sheet, {.at = {X, 336}, .width = 356, .rowHeight = 38}, bonusesOf(*spirit),
                  isHighest ? nullptr : &next);
    feed_->visible = hint_->visible = !isHighest;
    if (isHighest)
        return void(kit::label(*sheet, {.at = {MIDDLE, 66}}, text(TEXT_HIGHEST), style::TITLE.colored(COUNT)));
    price_ = level->up_level_need();
    showPrice(*sheet, {MIDDLE, 160}, price_);
    feed_->gray = !canPay(price_);
}

void SpiritUpLevelPanel::feed()
{
    pay(price_, [this] {
        auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
        if (!spirit)
            return;
        fedAtLevel_ = spirit->level();
        lastFeedTime_ = vz::Clock::get().now();
        model.upgradeLevelSpiritReq(model.hero_entry, spirit->id());
    });
}

/// While the button is held: feeds again once the last feeding has raised the level, as long as there is food.
void SpiritUpLevelPanel::feedWhileHeld()
{
    constexpr double PACE = .15;
    bool isHungry = !isInterrupted_ && fedAtLevel_ != shownLevel_ && vz::Clock::get().now() >= lastFeedTime_ + PACE;
    if (feed_->visible && !feed_->gray && isHungry)
        feed();
}

}
