/*
 * Rebuilds the footer row from the current type and the model each time it is asked to, instead of
 * altering single buttons. A tap on a button goes to the model or to a callback and changes
 * nothing here. The owning view calls back with a new type, or for a plain refresh, when the model
 * reports a change. Texts, ticks and enabled states therefore hold for the moment of the last
 * rebuild.
 */
#include "app/views/teams/TeamBottomPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/events/chat.h"
#include "app/manager/screens/lineup.h"
#include "app/rules/bonusHours.h"
#include "app/rules/teams.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/stage.h"
#include "app/views/teams/texts.h"

namespace teams {

using vz::Size;

void TeamBottomPanel::build()
{
    // The owner places the bar at half the screen's width and height 0, which suits this anchor at
    // the middle of the lower edge.
    anchor = {.5f, 0};
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = -1}, "ui/bottom", Size{size.w, size.h});
    updateShow();
}

// With `slides`, the new row rises from below the screen's edge while the background stays in
// place. The rebuild has to come first, since it replaces `content_`, and the animation must move
// the new row.
void TeamBottomPanel::changeShowType(Type type, bool slides)
{
    constexpr float TIME = .2f;
    type_ = type;
    updateShow();
    if (!slides)
        return;
    auto home = content_->position;
    // One full bar height down, so the row starts at -74 and is just out of sight.
    content_->position.y = -size.h;
    content_->run(vz::moveTo(home, TIME, vz::Ease::SineOut));
}

void TeamBottomPanel::updateShow()
{
    // The labels and buttons are children of the old row and go with it, so no pointer to them may
    // be kept across a rebuild.
    if (content_)
        content_->remove();
    content_ = addFooterRow(*this);
    bool hasRoom = model_->getMyRoom(); // a reply can say that it is gone while the screen still shows it
    // If the room is gone, `Own` goes on below and gets the attempts and the room buttons, because
    // the last line only tells `Stages` from the rest.
    if (type_ == Own && hasRoom)
        return showOwnRoomButtons();
    showTimes();
    type_ == Stages ? showStageButtons() : showRoomButtons();
}

void TeamBottomPanel::showTimes()
{
    constexpr vz::Color PALE{0xb9c8ff}, LEFT{0x8be07a};
    auto title = kit::label(*content_, {.at = {24, 34}, .anchor = {0, .5f}}, text(TEXT_TIMES_LEFT),
                            style::LABEL.sized(19).colored(PALE));
    bool isAny = model_->rest_times > 0;
    auto times =
        kit::label(*content_, {.at = {34 + title->size.w, 34}, .anchor = {0, .5f}}, std::to_string(model_->rest_times),
                   style::LABEL.sized(27).colored(isAny ? LEFT : style::NOT_ENOUGH_DARK));
    // The button has no picture and lies over both labels, so that a tap on the text also buys.
    // With a title 100 wide and a number 20 wide, the number ends at 154, the button reaches from
    // 14 to 204, and the plus is centred at 188.
    float width = title->size.w + times->size.w + 70;
    auto buy = content_->add<vz::Button>({.at = {14, 34}, .anchor = {0, .5f}},
                                         vz::Button::Options{.picture = "", .size = {width, 56}, .zooms = false});
    buy->face()->add<vz::Sprite>({.at = {width - 16, 28}}, "ui/plus")->size = {42, 42};
    buy->onClick = [this] { onBuy(); };
}

void TeamBottomPanel::showStageButtons()
{
    constexpr vz::Color GOLD{0xffe98a};
    // One line for each pair, so 12, 14 and 18, 20 become "12–14" above "18–20". Entries with
    // fewer than two parts are skipped.
    std::string hours;
    for (auto& each : app.configUtils->getVariable(TEAM_BONUS_HOURS).textPairs())
        if (each.size() > 1)
            hours += fmt::format("{}{}–{}", hours.empty() ? "" : "\n", each[0], each[1]);
    auto style = style::LABEL.sized(17).colored(GOLD).aligned(vz::Align::Left);
    auto title = kit::label(*content_, {.at = {220, 46}, .anchor = {0, .5f}}, text(TEXT_DOUBLE), style);
    kit::label(*content_, {.at = {228 + title->size.w, 34}, .anchor = {0, .5f}}, hours, style);
    footerButton(*content_, content_->size.w - 48, "ui/func_rules", TEXT_RULES, [] {
        vz::make<RulePanel>(text(TEXT_RULES), text(TEXT_ALL_RULES), Size{600, 400})->open();
    });
    footerButton(*content_, content_->size.w - 140, "ui/func_replay", TEXT_LOG, [this] { onLog(); });
    footerButton(*content_, content_->size.w - 232, "ui/func_lineup", TEXT_LINEUP,
                 [] { app.scene->pushView(LINE_VIEW); });
}

void TeamBottomPanel::showRoomButtons()
{
    // The second button is 278 wide around w - 151 and begins at w - 290. This one is 230 wide
    // around w - 429 and ends at w - 314, which leaves 24 between them.
    kit::button(
        *content_, {.at = {content_->size.w - 429, 38}}, text(TEXT_OPEN_ROOM), kit::ButtonKind::Blue,
        [this] { model_->open(); }, 230);
    kit::button(
        *content_, {.at = {content_->size.w - 151, 43}}, text(TEXT_JOIN_ANY), kit::ButtonKind::Yellow,
        [this] { model_->enterAny(); }, 278);
}

// Needs an existing room, which `updateShow` has checked. The methods called from here dereference
// `getMyRoom()` without asking again.
void TeamBottomPanel::showOwnRoomButtons()
{
    bool leads = model_->isLeader();
    kit::button(
        *content_, {.at = {68, 40}}, text(TEXT_LEAVE), kit::ButtonKind::Small, [this] { model_->quit(); }, 112);
    if (leads)
        showRoomOptions();
    // The chat fills what the buttons leave free, so its edges depend on their places and widths.
    // For a leader it ends at w - 496, just before the ghost button at w - 485, and for others at
    // w - 300, before the ready button at w - 290.
    float chatLeft = leads ? 422 : 138, chatRight = content_->size.w - (leads ? 496 : 300);
    auto chat =
        content_->add<SimpleChatPanel>({.at = {chatLeft, 14}, .anchor = {0, 0}}, Size{chatRight - chatLeft, 50});
    chat->setShowChannel({scene::TEAM});
    if (leads)
        showLeaderButtons();
    else
        showReadyButton();
}

void TeamBottomPanel::showRoomOptions()
{
    auto& room = *model_->getMyRoom();
    // The box shows the opposite of the room's flag: a tick means that it is not restricted to the
    // guild.
    kit::check(
        *content_, {.at = {138, 40}}, text(TEXT_PUBLIC), !room.only_guild(),
        [this](bool isPublic) { model_->sendSetRoom({.isForGuild = !isPublic}); }, style::LABEL.sized(18));
    kit::check(
        *content_, {.at = {278, 40}}, text(TEXT_AUTO), room.auto_begin(),
        [this](bool starts) { model_->sendSetRoom({.autoStarts = starts}); }, style::LABEL.sized(18));
}

void TeamBottomPanel::showReadyButton()
{
    auto self = TeamLevelModel::getSelfMember(*model_->getMyRoom());
    // A player who isn't found among the members counts as not ready. The button keeps this value
    // and asks for its opposite, so a tap does what the label said when the row was built.
    bool isReady = self && self->ready();
    kit::button(
        *content_, {.at = {content_->size.w - 151, 43}}, text(isReady ? TEXT_NOT_READY : TEXT_READY),
        isReady ? kit::ButtonKind::Blue : kit::ButtonKind::Yellow, [this, isReady] { model_->setReady(!isReady); },
        278);
}

/// A ghost, a copy of the player, can fill a free seat.
void TeamBottomPanel::showLeaderButtons()
{
    // The button is disabled once all seats are taken. This is decided here, so the row must be
    // rebuilt when members come or go.
    int64_t cost = TeamLevelModel::getCloneSelfPrice();
    priceButton(
        *content_, {.at = {content_->size.w - 392, 38}}, text(TEXT_SHADOW), {cost}, kit::ButtonKind::Blue,
        [this] { model_->addGhost(); }, 186)
        ->setEnabled(model_->getMyRoom()->member_info_size() < TEAM_SEATS);
    kit::button(
        *content_, {.at = {content_->size.w - 151, 43}}, text(TEXT_SET_OUT), kit::ButtonKind::Yellow,
        [this] { model_->start(); }, 278);
}

}
