/*
 * Lays out the dialog that precedes a fight on a tower floor: player and drums on the left card,
 * guards, prizes and the challenge button on the right. The build step draws each part once; later
 * a purchase redraws the drums, and a button toggles the box with their sum. Tapping a drum not
 * yet bought opens a confirmation, which stores the drum's id and sends the request to the model.
 * The success event then leads back here: it finds the drum by that stored id and plays the
 * celebration. Drum rows come from the floor's progress number, and the model tells which ones are
 * bought.
 */
#include "app/views/tower/LevelDetail.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/tower/InfiniteModel.h"
#include "app/rules/tower.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Effect.h"
#include "vz/at.h"

namespace tower {

namespace {

enum Text : int64_t {
    TEXT_BUY = 1019,
    TEXT_TITLE = 48634,
    TEXT_CHEERED = 48635,
    TEXT_FIRST_PRIZE = 48636,
    TEXT_PRIZE = 48637,
    TEXT_DRUMS = 48639,
    TEXT_DRUM = 48640,
    TEXT_COST = 48641,
    TEXT_ASK = 48642,
    TEXT_DRUMMER = 48643,
    TEXT_BEAT = 500000365,
    TEXT_EMPTY = 500000853,
};
/// Names of the attributes that a drum can raise, by kind.
constexpr std::array<int64_t, 7> KINDS{48627, 48628, 48630, 48629, 48631, 48633, 48632};

constexpr vz::Size WINDOW{780, 540};

// Also limits the width of the effect labels, so that neighbouring drums' texts stay apart.
constexpr float DRUM_PITCH = 112;              // from one drum to the next
// 780 * 3 / 4 - 12 = 573. The right card spans 394 to 754, so this is its middle within a point.
constexpr float RIGHT = WINDOW.w * 3 / 4 - 12; // middle of the right half

/// "attack +10%", a line for each attribute that the drum raises.
std::vector<std::string> wordsOf(const table::TowerBuff& drum)
{
    std::vector<std::string> lines;
    // KINDS isn't in ascending order, so a name's id can't be had by adding an offset to the kind.
    for (auto [kind, percent] : effectsOf(drum))
        lines.push_back(fmt::format("{} +{}%", text(vz::at(KINDS, kind)), vz::numberText(percent)));
    return lines;
}

// Writes the lines downwards from y = 70: 70, 53, 36. They go on the node passed in, so they
// vanish with it when the drums are redrawn.
void showEffects(vz::Node& on, const table::TowerBuff& drum, float x)
{
    float y = 70;
    for (auto& effect : wordsOf(drum)) {
        kit::label(on, {.at = {x, y}}, effect, style::PAPER.sized(14).colored(style::GAIN))
            ->shrinkTo(DRUM_PITCH - 4, 9);
        y -= 17;
    }
}

}

// Only a reference to the floor is kept, so the table row must outlive the dialog.
LevelDetail::LevelDetail(const table::TowerProgress& floor) : LayerDialog(text(TEXT_TITLE), WINDOW), floor_(floor) {}

void LevelDetail::build()
{
    LayerDialog::build();
    // Left edges at 26 and 394, each card 360 wide: a gap of 8 between them and 26 at either side.
    for (float x : {26.f, WINDOW.w / 2 + 4})
        kit::card(*bg, {.at = {x, 26}, .anchor = {0, 0}}, {WINDOW.w / 2 - 30, WINDOW.h - 76});
    showPlayer();
    showDrums();
    showGuards();
    showPrizes();
    showChallenge();
    listen(app.events, DRUM_SUCCESS, &LevelDetail::drumSuccess);
}

void LevelDetail::showPlayer()
{
    auto& role = app.role();
    float middle = WINDOW.w / 4 + 12;
    kit::label(*bg, {.at = {middle, 464}}, fmt::format("Lv.{}  {}", role.getRoleLevel(), role.getNickName()),
               style::PAPER.sized(21));
    // If the model or its hero isn't in the tables, no figure is added and player_ stays null.
    // Code that uses it later has to check.
    auto model = app.configUtils->getHeroModelInfo(role.getPlayerModel());
    auto hero = model ? app.configUtils->getHeroInfoByEntry(model->hero_entry()) : nullptr;
    if (hero) {
        player_ = bg->add<Role>({.at = {middle, 262}, .z = 2}, hero->image_id());
        // The counter lives in the closure and wraps after four: skill0, skill1, skill2, skill3,
        // skill0. Each plays once, then the figure goes back to idle.
        player_->onClick = [this, next = 0]() mutable { // each tap shows the next spell
            player_->playAction(fmt::format("skill{}", next++ % 4), vz::ONCE, [this] { player_->playAction("idle"); });
        };
    }
    auto power = vz::numberSwitch(static_cast<double>(role.getTotalAbility())); // short, such as 123萬
    kit::label(*bg, {.at = {middle, 226}}, fmt::format("{} {}", text(WORD_POWER), power),
               style::PAPER.sized(21).colored(style::COST));
    kit::label(*bg, {.at = {middle, 196}}, text(TEXT_DRUMS), style::PAPER.sized(17).colored(style::INK_LABEL));
    kit::button(
        *bg, {.at = {76, 434}, .z = 4, .scale = .8f}, text(WORD_BUFF), kit::ButtonKind::Small, [this] { showSum(); },
        90);
}

// Runs at build and again after each purchase. Buttons, glows, effects and prices all hang on one
// node, so removing it clears the old state before the new one is drawn.
void LevelDetail::showDrums()
{
    if (drums_)
        drums_->remove();
    drums_ = bg->add<vz::Node>({.z = 3}, WINDOW);
    float middle = WINDOW.w / 4 + 12;
    auto rows = app.configUtils->getTowerBuffInfoByLevel(floor_.progress());
    if (rows.empty()) // a gap in the data tables
        toast(std::to_string(floor_.progress()) + text(TEXT_EMPTY));
    int number = 1; // of the drum's picture
    // The first drum is the rightmost and the others follow to the left: 319, 207, 95. Three fill
    // the row.
    float x = middle + DRUM_PITCH;
    for (auto& drum : rows) {
        bool isBought = app.infiniteModel->hasDrum(drum.id());
        auto button = drums_->add<vz::Button>(
            {.at = {x, 124}}, vz::Button::Options{.picture = fmt::format("ui/item_drum_{}", number), .size = {84, 84}});
        button->face()->tint = isBought ? vz::WHITE : vz::Color(0x9a90b0);
        button->onClick = [this, &drum] { tapDrum(drum); };
        // The place under the picture holds the effects of a bought drum, or the price of one that
        // isn't.
        if (isBought) {
            kit::glow(*button, {70, 70});
            showEffects(*drums_, drum, x);
        } else {
            auto [item, amount] = priceOf(drum);
            kit::price(*drums_, {.at = {x, 62}}, displayInfo(item).picture,
                       vz::numberSwitch(static_cast<double>(amount)), style::PAPER.sized(19), {item, amount});
        }
        number++;
        x -= DRUM_PITCH;
    }
}

/// Shows or hides the sum of all bought drums.
void LevelDetail::showSum()
{
    // The pointer isn't reset here or in drumSuccess: the toggle relies on the Ref testing false
    // once the box is removed.
    if (sum_)
        return sum_->remove();
    // Equal kinds of several drums add up: +10 and +5 give one line with +15. The map also keeps
    // the lines sorted by kind.
    std::map<int64_t, double> percents; // by kind
    for (auto& drum : app.configUtils->getTowerBuffInfoByLevel(floor_.progress()))
        if (app.infiniteModel->hasDrum(drum.id()))
            for (auto [kind, percent] : effectsOf(drum))
                percents[kind] += percent;
    // 44 for the heading and 24 per line. Two kinds give 92, with the heading at 70 and lines at
    // 46 and 22; with no drum only the heading is left.
    vz::Size box{190, 44 + 24 * static_cast<float>(percents.size())};
    // Anchored at its upper left corner, so the box grows downwards with more lines.
    auto on = kit::field(*bg, {.at = {36, 414}, .anchor = {0, 1}, .z = 8}, box);
    sum_ = on;
    float y = box.h - 22;
    kit::label(*on, {.at = {box.w / 2, y}}, text(WORD_BUFFS_NOW), style::LABEL.sized(17).colored(colors::YELLOW));
    for (auto [kind, percent] : percents)
        kit::label(*on, {.at = {20, y -= 24}, .anchor = {0, .5f}},
                   fmt::format("{}:  +{}%", text(vz::at(KINDS, kind)), vz::numberText(percent)),
                   style::LABEL.sized(16));
}

void LevelDetail::showGuards()
{
    auto group = monstersOf(floor_);
    if (!group)
        return;
    kit::label(*bg, {.at = {RIGHT, 464}}, text(group->name()), style::PAPER.sized(21));
    // Three columns, filled row by row: i = 4 is column 1 of row 1, at x = 573 and y = 304.
    for (int i = 0; i < group->npc_size(); i++)
        if (auto npc = group->npc(i) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(i)) : nullptr)
            bg->add<HeroIcon>(
                {.at = {RIGHT - 98 + 98 * static_cast<float>(i % 3), 396 - 92 * static_cast<float>(i / 3)},
                 .anchor = {.5f, .5f},
                 .z = 1},
                HeroIcon::Data{.entry = npc->hero_entry(), .quality = npc->quality()}, 80.f);
}

/// The floor has other prizes for the first victory than for later ones.
void LevelDetail::showPrizes()
{
    bool isFirst = app.infiniteModel->isFirst(floor_.progress());
    kit::label(*bg, {.at = {RIGHT, 236}}, text(isFirst ? TEXT_FIRST_PRIZE : TEXT_PRIZE),
               style::PAPER.sized(19).colored(style::INK_LABEL));
    auto prizes = app.role().getItemsByDropId(isFirst ? floor_.first_award() : floor_.award_info());
    constexpr float PITCH = 78;
    // Three prizes start at 573 - 39 * 2 = 495. The size is cast before the subtraction, because
    // an unsigned 0 - 1 would wrap.
    float x = RIGHT - PITCH / 2 * (static_cast<float>(prizes.size()) - 1); // the row is centred
    for (auto& prize : prizes)
        bg->add({.at = {std::exchange(x, x + PITCH), 180}, .z = 1}, itemOf(prize, 70));
}

void LevelDetail::showChallenge()
{
    // onChallenge must be set before the tap, as calling an empty std::function throws.
    auto challenge =
        kit::button(*bg, {.at = {RIGHT, 86}, .z = 2}, text(WORD_CHALLENGE), kit::ButtonKind::Yellow, [this] {
            close();
            onChallenge();
        });
    // Read once, at build; the button isn't updated afterwards.
    bool isFightComing = app.infiniteModel->isChallenging; // the player is already on the way to one
    challenge->setEnabled(!isFightComing);
}

void LevelDetail::tapDrum(const table::TowerBuff& drum)
{
    auto effects = fmt::format("{}", fmt::join(wordsOf(drum), "   "));
    // Asked again at the tap. A bought drum just tells its effects and can't be ordered twice from
    // here.
    if (app.infiniteModel->hasDrum(drum.id()))
        return toast(effects);
    auto [item, amount] = priceOf(drum);
    auto offer = vz::make<vz::Node>(vz::Size{440, 150});
    kit::label(*offer, {.at = {220, 130}}, text(TEXT_DRUMMER), style::PAPER.sized(19));
    kit::label(*offer, {.at = {220, 82}}, effects, style::PAPER.sized(20).colored(style::GAIN))->shrinkTo(430, 12);
    auto cost = kit::price(*offer, {.at = {200, 30}}, displayInfo(item).picture, fmt::format("×{}", amount),
                           style::PAPER.sized(22).colored(style::COST), {item, amount});
    // The texts end and begin 8 points from the price, whatever its width. At a width of 60, the
    // left one ends at 162 and the right one begins at 238.
    float beside = cost->size.w / 2 + 8;
    kit::label(*offer, {.at = {200 - beside, 30}, .anchor = {1, .5f}}, text(TEXT_COST), style::PAPER.sized(20));
    kit::label(*offer, {.at = {200 + beside, 30}, .anchor = {0, .5f}}, text(TEXT_ASK), style::PAPER.sized(20));
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(TEXT_DRUM),
                                                  .alertNode = offer,
                                                  .okTxt = text(TEXT_BEAT),
                                                  .okFun =
                                                      [this, id = drum.id(), self = vz::Ref<LevelDetail>(this)] {
                                                          // The confirmation may outlast this dialog. Then
                                                          // nothing is bought, and no member is touched.
                                                          if (!self)
                                                              return;
                                                          // Stored before the call, so that showGain finds it
                                                          // when the success arrives.
                                                          requestedDrum_ = id;
                                                          app.infiniteModel->buyAttributesCall(id);
                                                      },
                                                  .guide = "drum"})
        ->open();
}

void LevelDetail::drumSuccess()
{
    if (sum_) // it lacks the new drum
        sum_->remove();
    showDrums();
    if (player_)
        cheer();
    showGain();
}

// Needs player_; the caller checks it.
void LevelDetail::cheer()
{
    player_->playAction("style", vz::ONCE, [this] { player_->playAction("idle"); });
    auto fire =
        player_->add<vz::Effect>({.at = {player_->size.w / 2, 60}, .z = -1}, "effects/effect_fire_buff/skeleton");
    fire->play("effect", vz::LOOPS);
    // The effect loops, so it has to be removed explicitly, here after 1.5 seconds.
    fire->run(seq(vz::wait(1), vz::fadeOut(.5f), vz::removeSelf()));
}

void LevelDetail::showGain()
{
    auto look = style::TITLE.sized(44).colored(vz::Color(0xfff27a));
    look.lowerColor = vz::Color(0xff5a1f);
    auto words = kit::label(*bg, {.at = {WINDOW.w / 2, WINDOW.h / 2 + 50}, .z = 10}, text(TEXT_CHEERED), look);
    words->scale = {3, 3};
    words->run(seq(vz::scaleTo(1, .2f), vz::wait(1), vz::fadeOut(.5f), vz::removeSelf()));
    for (auto& drum : app.configUtils->getTowerBuffInfoByLevel(floor_.progress())) {
        // The success handler receives no id, so the stored one picks the row. If none matches,
        // just the heading appears.
        if (drum.id() != requestedDrum_)
            continue;
        // Effects line up at 240, 390 and 540; the exchange below hands out the current x and
        // advances it.
        float x = WINDOW.w / 2 - 150;
        for (auto& effect : wordsOf(drum)) {
            auto line = kit::label(*bg, {.at = bg->center(), .z = 10, .scale = .01f}, effect,
                                   style::LABEL.sized(22).colored(colors::YELLOW));
            // Waits half a second for the heading, grows into place, rests, then shrinks towards
            // the drums' row at y = 124. It's gone after 2.4 seconds.
            line->run(seq(
                vz::wait(.5f), spawn(vz::moveTo({std::exchange(x, x + 150), WINDOW.h / 2}, .4f), vz::scaleTo(1, .4f)),
                vz::wait(1), spawn(vz::moveTo({WINDOW.w / 4, 124}, .5f), vz::scaleTo(0, .5f), vz::fadeOut(.5f)),
                vz::removeSelf()));
        }
    }
}

}
