#include "app/views/halvane/AutoMatchPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/models/UserModel.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/lines.h"
#include "app/views/halvane/members.h"
#include "vz/Clock.h"
#include "vz/Stage.h"

namespace halvane {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_SEARCHING = 91100662,
    TEXT_FOUND,
    TEXT_SECONDS,
    TEXT_CALL_OFF,
    TEXT_LEADER_SEARCHES,
};

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

constexpr Size WINDOW{620, 340};
constexpr float MIDDLE = WINDOW.w / 2;

/// Lets a head jump again and again, each one a moment after the one before it. `turn` is 0 for the first.
void jumpInTurn(vz::Node& head, int turn)
{
    float before = .2f * static_cast<float>(turn), after = 1.2f - before;
    head.run(vz::forever(vz::seq(vz::wait(before), vz::moveBy({0, 10}, .15f, vz::Ease::SineOut),
                                 vz::moveBy({0, -10}, .15f, vz::Ease::SineIn), vz::wait(after))));
}

void showMembers(vz::Node& window, const HalvaneModel& model)
{
    constexpr float HEAD = 78, STEP = 106;
    auto members = model.roomData().member_info();
    std::ranges::sort(members, {}, &Member::position);
    float x = MIDDLE - STEP * (HALVANE_PLACES - 1) / 2;
    int turn = 0;
    for (auto& member : members) {
        auto head = window.add<PlayerHeadIcon>({.at = {x, 206}}, headOf(member), HEAD);
        fitName(*kit::label(window, {.at = {x, 152}}, member.name(), style::LABEL.sized(16)), STEP - 6, 10);
        jumpInTurn(*head, turn++);
        x += STEP;
    }
}

}

AutoMatchPanel::AutoMatchPanel(std::shared_ptr<HalvaneModel> model, int64_t since)
    : Node(vz::Stage::get().size), model_(std::move(model)), since_(since)
{}

void AutoMatchPanel::build()
{
    add<MaskLayer>({.at = center(), .z = -1});
    auto window = kit::panel(*this, {.at = center()}, WINDOW);
    title_ = kit::label(*window, {.at = {MIDDLE, 286}}, text(TEXT_SEARCHING), style::TITLE.sized(30).colored(GOLD));
    showMembers(*window, *model_);
    auto time = kit::label(*window, {.at = {MIDDLE, 112}}, "", style::LABEL.sized(20).colored(PALE));
    auto tick = [this, time] {
        time->setText(text(TEXT_SECONDS, {std::max<int64_t>(0, vz::Clock::get().serverTime() - since_)}));
    };
    tick();
    every(1, tick);
    if (model_->isLeader())
        cancel_ = kit::button(*window, {.at = {MIDDLE, 58}}, text(TEXT_CALL_OFF), kit::ButtonKind::Blue,
                              [this] { model_->GeneralTeamRoomStartCancelReq(); });
    else
        kit::label(*window, {.at = {MIDDLE, 62}}, text(TEXT_LEADER_SEARCHES), style::LABEL.sized(18));
    window->scale = {.4f, .4f};
    window->run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    listen(model_->events, HalvaneModel::HALVANE_CLOSE_AUTOMATCH_PANEL, &AutoMatchPanel::close);
    listen(model_->events, HalvaneModel::HALVANE_LEAVE_ROOM, [this] { remove(); });
    // When the connection is lost, a dialog says so: the player must be able to reach it.
    everyFrame([this](float) { visible = app.userModel->isOnline() || !app.dialogs->getDialogOpened(); });
}

/// `seconds` is 0 when the search was called off: then the panel closes at once. When an opponent was found, the panel
/// says so for these seconds, while the fight opens.
void AutoMatchPanel::close(double seconds)
{
    if (seconds <= 0)
        return remove();
    title_->setText(text(TEXT_FOUND));
    if (cancel_)
        cancel_->setEnabled(false);
    after(seconds, [this] { remove(); });
}

}
