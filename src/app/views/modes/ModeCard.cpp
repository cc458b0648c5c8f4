#include "app/views/modes/ModeCard.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/rules/tournament.h"
#include "app/views/common/Role.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace modes {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float EDGE = 9; // width of the frame

enum Text : int64_t { TEXT_OPENS_TODAY = 48205, TEXT_OPENS = 48206 };

}

ModeCard::ModeCard(const Mode& mode, Size size) : Node(size), mode_(mode)
{
    anchor = {.5f, .5f};
}

void ModeCard::build()
{
    button_ = add<vz::Button>({.at = center()}, vz::Button::Options{.picture = "ui/card", .size = size, .coolDown = 0});
    button_->onClick = [this] { tapped(); };
    showScene();
    showFigures();
    showTexts();
    if (mode_.function == FUNCTION_MELEE)
        showTournament();
    if (app.roleModel->isOpen(mode_.function))
        showBonus();
    else
        showLock();
    refreshRedPoint();
    every(1, [this] { refreshRedPoint(); }); // it may go out while the hub is open
}

/// Enlarges the picture until it fills the frame. What is then wider or higher than the frame is cut off.
void ModeCard::showScene()
{
    auto& card = *button_->face();
    Size inner{size.w - 2 * EDGE, size.h - 2 * EDGE};
    face_ = card.add<Node>({.at = card.center(), .anchor = {.5f, .5f}}, inner);
    face_->clips = true;
    auto scene = face_->add<vz::Sprite>({.at = face_->center()},
                                        fmt::format("hub/{}_{}", isTall() ? "tall" : "wide", mode_.scene));
    auto picture = scene->pictureSize();
    float toWidth = inner.w / std::max(1.f, picture.w), toHeight = inner.h / std::max(1.f, picture.h);
    scene->size = picture * std::max(toWidth, toHeight);
}

void ModeCard::showFigures()
{
    float width = face_->size.w;
    for (auto& [image, feet, zoom, looksLeft] : mode_.figures) {
        auto figure = face_->add<Role>({.at = feet + Vec2{width / 2, 0}, .anchor = {.5f, 0}}, image, zoom);
        figure->touchable = false;
        figure->faceAt(looksLeft ? -width : 2 * width);
    }
}

void ModeCard::showTexts()
{
    auto function = app.configUtils->getFunctionByEntry(mode_.function);
    if (!function)
        return;
    float width = face_->size.w;
    bool tall = isTall();
    face_->add<vz::NinePatch>({.at = {width / 2, 0}, .anchor = {.5f, 0}}, "ui/card_veil",
                              Size{width, tall ? 112.f : 64.f});
    kit::label(*face_, {.at = {20, tall ? 58.f : 25.f}, .anchor = {0, .5f}, .z = 1}, text(function->name()),
               style::TITLE.sized(27));
    if (function->unlock_des())
        kit::label(*face_,
                   {.at = {tall ? 20 : width - 18, tall ? 24.f : 20.f}, .anchor = {tall ? 0.f : 1.f, .5f}, .z = 1},
                   text(function->unlock_des()), style::LABEL.sized(15).colored(vz::Color(0xd4deff)))
            ->shrinkTo(width - (tall ? 40 : 190), 11);
}

void ModeCard::showLock()
{
    face_->gray = true;
    auto& card = *button_->face();
    lock_ = card.add<vz::Effect>({.at = card.center() + vz::Vec2{0, 16}, .z = 1}, "effects/arenaSelectLock/skeleton");
    lock_->play("effect", vz::LOOPS);
    if (auto function = app.configUtils->getFunctionByEntry(mode_.function))
        kit::label(card, {.at = {size.w / 2, size.h - 32}, .z = 2}, unlockConditions(*function),
                   style::LABEL.colored(colors::LABEL_TEXT_RED))
            ->shrinkTo(size.w - 40, 12);
}

void ModeCard::showBonus()
{
    auto& card = *button_->face();
    if (mode_.bonus) {
        auto label = kit::label(card, {.at = {size.w / 2, size.h - 38}, .z = 2}, mode_.bonus(),
                                style::LABEL.colored(colors::GREEN4));
        label->run(vz::forever(seq(vz::scaleTo(1.1f, .5f), vz::scaleTo(1, .5f))));
        label->every(1, [this, label] { label->setText(mode_.bonus()); }); // its hours may begin or end meanwhile
    }
    if (auto words = mode_.activity ? mode_.activity() : ""; !words.empty())
        kit::tag(card, {.at = {size.w - 70, size.h - 26}, .z = 2}, words, "green");
}

/// A countdown to the next tournament; nothing while the mode is locked.
void ModeCard::showTournament()
{
    auto label = kit::label(*button_->face(), {.at = {size.w / 2, size.h - 34}, .z = 2}, "",
                            style::LABEL.colored(colors::LABEL_TEXT_RED));
    auto count = [this, label] {
        if (!app.roleModel->isOpen(mode_.function))
            return;
        int64_t now = vz::Clock::get().serverTime();
        int64_t left = tournament::nextTournamentDay(app.roleModel->get_server_open_time(), now) - now;
        int64_t hours = left % vz::DAY / vz::HOUR, minutes = left % vz::HOUR / vz::MINUTE, seconds = left % vz::MINUTE;
        label->setText(left < 0         ? ""
                       : left < vz::DAY ? vz::format(text(TEXT_OPENS_TODAY), hours, minutes, seconds)
                                        : vz::format(text(TEXT_OPENS), left / vz::DAY, hours, minutes, seconds));
    };
    count();
    label->every(1, count);
}

void ModeCard::refreshRedPoint()
{
    bool shows = app.roleModel->getRedPointState(mode_.function) > 0;
    if (shows && !dot_)
        dot_ = kit::dot(*button_);
    if (dot_)
        dot_->visible = shows;
}

void ModeCard::tapped()
{
    if (lock_) // the lock answers with a movement
        lock_->play("effect2", vz::ONCE, [this] { lock_->play("effect", vz::LOOPS); });
    onTap(); // also then: the hub says what unlocks the mode
}

}
