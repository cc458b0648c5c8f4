#include "app/views/teams/StageStrip.h"
#include "app/config/ConfigUtils.h"
#include "app/config/numToSt.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/rules/teams.h"
#include "app/views/teams/texts.h"
#include "app/views/teams/zoom.h"
#include "table/heroes.pb.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"
#include "vz/Figure.h"
#include "vz/runInstead.h"

namespace teams {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CARD{204, 318};
constexpr float AT_ONCE = 0; // seconds
constexpr float BUTTON = 62; // the chosen card's content moves up by this, to make room for the button

bool isOpen(const table::TeamstageInfo& stage)
{
    return app.levelModel->testTeamStageOpen(stage.entry()) == LevelModel::TeamStageOpen::Open;
}

}

StageCard::StageCard(const table::TeamstageInfo& stage, std::function<void()> tapped)
    : Node(CARD), stage_(stage), tapped_(std::move(tapped))
{
    anchor = {.5f, 0};
}

/// Builds the card. The chosen one has a button to enter the stage, for which the rest moves up by `lift`. `openRooms`
/// counts the rooms in which teams gather for this stage.
void StageCard::show(bool isChosen, int64_t openRooms)
{
    removeChildren();
    bool isLocked = !isOpen(stage_);
    float lift = isChosen ? BUTTON / scale.x : 0; // the button has the same size on all cards, whatever their scale
    if (isChosen)
        kit::glow(*this, CARD);
    showPicture(lift, isLocked);
    auto name = style::TITLE.sized(27).colored(isLocked ? vz::Color(0xc4c8f0) : style::CREAM);
    kit::label(*this, {.at = {CARD.w / 2, 76 + lift}, .z = 3}, text(stage_.name()), name)->shrinkTo(CARD.w - 24, 14);
    auto wholeCard = add<vz::Button>({.at = center(), .z = 4},
                                     vz::Button::Options{.picture = "", .size = CARD, .coolDown = 0, .zooms = false});
    wholeCard->onClick = [this] { tapped_(); };
    constexpr float WIDTH = 212;
    if (isChosen && !isLocked)
        kit::button(*this, {.at = {CARD.w / 2, 36}, .z = 5, .scale = 1 / scale.x}, text(TEXT_ENTER),
                    kit::ButtonKind::Yellow, tapped_, WIDTH);
    if (isLocked)
        showLock(lift);
    else
        showFacts(lift, openRooms);
}

void StageCard::showLock(float lift)
{
    add<vz::Sprite>({.at = {CARD.w / 2, 172 + lift}, .z = 3}, "ui/func_lock")->size = {64, 64};
    bool isForLater = stage_.unlock_level() > app.role().getRoleLevel();
    kit::label(*this, {.at = {CARD.w / 2, 36 + lift}, .z = 3},
               isForLater ? text(TEXT_OPENS_AT, {stage_.unlock_level()}) : text(TEXT_WALK_FIRST),
               style::LABEL.sized(18).colored(vz::Color(0xc4c8f0)))
        ->shrinkTo(CARD.w - 24, 11);
}

/// Adds the stage's boss. On the chosen card he is so large that he looks over its upper edge.
void StageCard::addBoss(vz::Node& picture, float lift, bool isLocked)
{
    constexpr float HEIGHT = 165, CHOSEN_HEIGHT = 275, MOST_ZOOM = 1.4f;
    auto boss = app.configUtils->getHeroInfoByEntry(stage_.hero_icon());
    if (!boss)
        return;
    bool isChosen = lift > 0;
    float zoom = std::min(MOST_ZOOM, zoomTo(isChosen ? CHOSEN_HEIGHT : HEIGHT, boss->image_id()));
    auto figure = picture.add<vz::Figure>({.at = {picture.size.w / 2, 92 + lift}}, std::to_string(boss->image_id()));
    figure->scale = {-zoom, zoom}; // mirrored
    figure->play("idle");
    figure->paused = isLocked;
}

/// The card's ground and frame, and the boss. Later stages have finer cards.
void StageCard::showPicture(float lift, bool isLocked)
{
    constexpr int64_t BLUE = 3, FINEST = 6, STAGES = 25;
    int64_t quality = BLUE + (FINEST - BLUE) * stage_.idx() / STAGES;
    constexpr float EDGE = 7, OVER_THE_EDGE = 190; // the frame's width; the room for the boss above it
    auto inside = add<Node>({.at = {CARD.w / 2, EDGE}, .anchor = {.5f, 0}}, Size{CARD.w - 2 * EDGE, CARD.h - 2 * EDGE});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = CARD;
    auto frame = add<vz::NinePatch>({.at = center(), .z = 1}, fmt::format("ui/card_hero_{}", quality), CARD);
    auto over = add<Node>({.at = {CARD.w / 2, EDGE}, .anchor = {.5f, 0}, .z = 2},
                          Size{CARD.w - 2 * EDGE, CARD.h + OVER_THE_EDGE});
    over->clips = true;
    addBoss(*over, lift, isLocked);
    auto veil = over->add<vz::Sprite>({.at = {over->size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/card_veil");
    veil->size = {over->size.w, 146 + lift};
    inside->gray = frame->gray = over->gray = isLocked;
}

void StageCard::showFacts(float lift, int64_t openRooms)
{
    constexpr vz::Color CAN{0x8be07a}, HARD{0xff9a8a}, ROOMS{0xffe98a};
    float y = 38 + lift;
    add<vz::Sprite>({.at = {36, y}, .z = 3}, "ui/func_power")->size = {32, 32};
    int64_t power = teamStagePower(stage_);
    bool isStrong = app.role().getTotalAbility() >= power;
    kit::label(*this, {.at = {55, y}, .anchor = {0, .5f}, .z = 3}, numToSt(power),
               style::LABEL.sized(20).colored(isStrong ? CAN : HARD))
        ->shrinkTo(66, 12);
    add<vz::Sprite>({.at = {140, y}, .z = 3}, "ui/func_team")->size = {32, 32};
    kit::label(*this, {.at = {160, y}, .anchor = {0, .5f}, .z = 3}, std::to_string(openRooms),
               style::LABEL.sized(20).colored(ROOMS));
    auto& known = app.levelModel->teamInfo;
    if (known && std::ranges::count(known->stages(), stage_.entry()))
        add<vz::Sprite>({.at = {CARD.w - 34, 130 + lift}, .z = 3}, "ui/row_check_done")->size = {50, 50};
    else
        kit::tag(*this, {.at = {2, CARD.h - 24}, .anchor = {0, .5f}, .z = 3}, text(TEXT_FIRST_WIN));
}

// --- the strip

void StageStrip::build()
{
    for (auto& stage : app.configUtils->getTable<table::TeamstageInfo>()) {
        int place = static_cast<int>(cards_.size());
        stages_.push_back(&stage);
        cards_.push_back(add<StageCard>({}, stage, [this, place] { choose(place); }));
    }
    update();
}

/// The place of the furthest stage that the player can enter.
int StageStrip::furthestOpen() const
{
    int64_t furthest = app.levelModel->getTeamLastStageEntry(); // 0 if the player has reached all stages
    auto found = std::ranges::find(stages_, furthest, &table::TeamstageInfo::entry);
    auto reached = found == stages_.end() ? stages_.end() - 1 : found;
    int place = static_cast<int>(reached - stages_.begin());
    while (place > 0 && !isOpen(*stages_[static_cast<size_t>(place)])) // the player's level is still too low for it
        place--;
    return place;
}

void StageStrip::update()
{
    if (stages_.empty())
        return;
    if (!isChosenByPlayer_)
        chosen_ = furthestOpen();
    arrange(AT_ONCE);
}

void StageStrip::updateTeamRoomInfo(const msg::TeamRoomCntRes& counts)
{
    auto& now = counts.room_cnt();
    auto isSame = [&](auto& each) { return now.contains(each.first) && now.at(each.first) == each.second; };
    if (rooms_.size() == now.size() && std::ranges::all_of(rooms_, isSame))
        return;
    rooms_ = now;
    arrange(AT_ONCE);
}

/// A tap on a card brings it into the middle; a tap on the one in the middle enters the stage.
void StageStrip::choose(int place)
{
    if (place == chosen_)
        return enter(*stages_[static_cast<size_t>(place)]);
    isChosenByPlayer_ = true;
    chosen_ = place;
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_CARD_A);
    arrange(.25f);
}

/// Enters a stage, or tells why it is still locked.
void StageStrip::enter(const table::TeamstageInfo& stage)
{
    constexpr int64_t TEXT_LEVEL_TOO_LOW = 14106, TEXT_LOCKED = 14130;
    auto open = app.levelModel->testTeamStageOpen(stage.entry());
    if (open == LevelModel::TeamStageOpen::Open)
        return onEnter(stage);
    toast(open == LevelModel::TeamStageOpen::LevelTooLow ? TEXT_LEVEL_TOO_LOW : TEXT_LOCKED);
}

/// Shows the chosen card in the middle. Cards further from it are smaller and higher up, and the furthest are hidden.
void StageStrip::arrange(float seconds)
{
    struct Stand
    {
        float x, y, scale;
    };
    constexpr Stand STANDS[] = {{0, -26, 1.26f}, {260, 46, .98f}, {472, 66, .86f}, {672, 76, .8f}};
    constexpr int LAST = std::size(STANDS) - 1;
    for (int i = 0; i < static_cast<int>(cards_.size()); i++) {
        auto& card = *cards_[static_cast<size_t>(i)];
        int away = std::abs(i - chosen_);
        bool wasVisible = card.visible;
        card.visible = away <= LAST;
        if (!card.visible)
            continue;
        auto& stand = STANDS[away];
        card.z = LAST - away;                    // never behind the strip itself, which would take the taps
        card.scale = {stand.scale, stand.scale}; // before `show`, which needs it for the size of the button
        auto rooms = rooms_.find(stages_[static_cast<size_t>(i)]->entry());
        card.show(away == 0, rooms == rooms_.end() ? 0 : rooms->second);
        Vec2 at{size.w / 2 + (i < chosen_ ? -stand.x : stand.x), stand.y};
        bool jumps = seconds == AT_ONCE || !wasVisible || !card.isInScene();
        if (jumps)
            card.position = at;
        else
            runInstead(card, vz::moveTo(at, seconds, vz::Ease::SineOut));
    }
}

/// A swipe moves on by as many cards as it is long, and by one if it is short.
bool StageStrip::touched(const vz::Touch& touch)
{
    constexpr float ONE = 160, SHORTEST = 40;
    if (touch.phase != vz::Touch::Ended || touch.isTap())
        return true;
    float length = touch.from.x - touch.at.x;
    int steps = static_cast<int>(std::lround(length / ONE));
    if (steps == 0 && std::abs(length) > SHORTEST)
        steps = length > 0 ? 1 : -1;
    int place = std::clamp(chosen_ + steps, 0, static_cast<int>(cards_.size()) - 1);
    if (place != chosen_)
        choose(place);
    return true;
}

}
