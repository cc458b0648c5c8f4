#include "app/views/comeback/CallBackGetCashPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/UserModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/rules/comeback.h"
#include "app/rules/displayInfo.h"
#include "app/views/comeback/CallBackBindPanel.h"
#include "app/views/common/kit.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace comeback {

namespace {

enum Text : int64_t {
    TEXT_NOBODY = 2109,
    TEXT_REBATE = 500000193,
    TEXT_DIAMONDS = 500000427,
    TEXT_BIND_FIRST = 500000706,
    TEXT_PAID = 500000938,
};

/// The refund for payments with the old role.
class CallBackGetCashPanel : public vz::Node
{
public:
    CallBackGetCashPanel() : Node(PANEL) {}

    void build() override
    {
        constexpr int64_t STEPS[] = {500000954, 500000359, 500000209, 500001011};
        showSteps(*this, STEPS);
        showPayments();
        add<vz::Sprite>({.at = {310, 230}, .z = 1}, "ui/arrow_down");
        showRebate();
        listen(model_.events, OldRolesModel::CALL_BACK_CASH_INFO, [this] { refreshViewInfo(); });
        listen(model_.events, OldRolesModel::CALL_BACK_BIND_INFO_CHANGED, [this] { refreshViewInfo(); });
        model_.getCZCashInfo();
    }

private:
    void showPayments()
    {
        kit::card(*this, {.at = {310, 300}}, {592, 100});
        server_ = row(24, 322, WORD_SERVER);
        vip_ = row(24, 282, WORD_VIP);
        kit::label(*this, {.at = {588, 322}, .anchor = {1, .5f}}, text(TEXT_PAID),
                   style::PAPER.sized(17).colored(style::INK_LABEL));
        paid_ = kit::label(*this, {.at = {588, 288}, .anchor = {1, .5f}}, "--", style::PAPER.sized(24));
    }

    void showRebate()
    {
        kit::field(*this, {.at = {310, 110}}, {592, 200});
        auto diamond = displayInfo(ITEM_DIAMOND_ENTRY).picture;
        add<vz::Sprite>({.at = {162, 108}}, "ui/glow_soft_blue")->size = {300, 200};
        for (auto [x, y, width] : {std::tuple{110.f, 96.f, 84.f},
                                   {218.f, 98.f, 88.f},
                                   {146.f, 146.f, 80.f},
                                   {190.f, 150.f, 74.f},
                                   {170.f, 78.f, 104.f}})
            add<vz::Sprite>({.at = {x, y}}, diamond)->size = {width, width};
        kit::label(*this, {.at = {430, 170}}, text(TEXT_REBATE), style::LABEL.sized(22).colored(vz::Color(0xb9c8ff)));
        rebate_ = kit::label(*this, {.at = {430, 108}}, "--", style::TITLE.sized(60).colored(vz::Color(0xffe98a)));
        note_ = kit::label(*this, {.at = {430, 42}}, text(TEXT_BIND_FIRST),
                           style::LABEL.sized(17).colored(style::NOT_ENOUGH_DARK));
        note_->visible = false; // until `refreshViewInfo` knows
    }

    vz::Label* row(float x, float y, int64_t caption)
    {
        auto name = kit::label(*this, {.at = {x, y}, .anchor = {0, .5f}}, text(caption),
                               style::PAPER.sized(17).colored(style::INK_LABEL));
        return kit::label(*this, {.at = {x + std::max(64.f, name->size.w + 12), y}, .anchor = {0, .5f}}, "--",
                          style::PAPER.sized(22));
    }

    void refreshViewInfo()
    {
        auto& role = model_.callBackBindInfo(); // an empty one while none is bound
        auto money = model_.callBackCashInfo();
        if (!role || !money) // the server hasn't answered yet
            return;
        auto& servers = app.userModel->getServers();
        auto server = std::ranges::find(servers, role->server_id(), &ServerInfo::server_id);
        bool isKnown = model_.isBound() && server != servers.end();
        server_->setText(isKnown ? server->server_name : text(TEXT_NOBODY));
        vip_->setText(isKnown ? std::to_string(role->vip()) + text(WORD_LEVEL_UNIT) : text(TEXT_NOBODY));
        note_->visible = !model_.isBound();

        paid_->setText(vz::formatThousands(*money * DIAMONDS_PER_MONEY) + text(TEXT_DIAMONDS));
        auto rebate = returnedPlayersRebate(role->vip(), *money); // while none is bound, that for VIP level 0
        if (rebate && std::exchange(shown_, rebate) != rebate)
            kit::countTo(*rebate_, 0, *rebate, .8f);
    }

    OldRolesModel& model_ = app.activityModel->oldRoles;
    vz::Label *server_ = nullptr, *vip_ = nullptr, *paid_ = nullptr, *rebate_ = nullptr, *note_ = nullptr;
    std::optional<int64_t> shown_; // the rebate
};

}

vz::Ptr<vz::Node> makeCashPanel()
{
    return vz::make<CallBackGetCashPanel>();
}

}
