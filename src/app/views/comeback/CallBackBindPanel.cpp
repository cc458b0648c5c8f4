#include "app/views/comeback/CallBackBindPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/rules/comeback.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "vz/ScrollView.h"

using vz::Size;
using vz::Vec2;
using OldRole = OldRolesModel::Role;

namespace comeback {

void showSteps(vz::Node& on, std::span<const int64_t> texts)
{
    float y = PANEL.h - 22;
    for (int64_t step : texts) {
        on.add<vz::Sprite>({.at = {26, y}}, "ui/fx_flag")->size = {24, 24};
        kit::label(on, {.at = {46, y}, .anchor = {0, .5f}}, text(step), style::LABEL.sized(18));
        y -= 29;
    }
}

namespace {

enum Text : int64_t {
    TEXT_LEVEL = 500000019,
    TEXT_PICK_FIRST = 500000059,
    TEXT_BOUND = 500000220,
    TEXT_NAME = 500000692,
    TEXT_NOT_YET = 500000730,
    TEXT_GIFT = 500000829,
    TEXT_CHOOSE = 500000881,
    TEXT_ONCE = 500000901,
    TEXT_BIND = 500000914,
    TEXT_NOBODY = 500001022,
};

constexpr const char* UNKNOWN = "--";

/// Chooses one of the player's roles on other servers. Each has a place at a table.
class CallBackServerSelecter : public LayerDialog
{
public:
    explicit CallBackServerSelecter(std::function<void(const OldRole&)> pick)
        : LayerDialog(text(TEXT_CHOOSE), {744, 456}), pick_(std::move(pick))
    {}

    /// The places stand side by side at the cook's table, the role with the highest level first.
    void build() override
    {
        constexpr float ALONE = 188; // the place of an only role, in the middle of the table
        LayerDialog::build();
        auto guests = app.activityModel->oldRoles.callBackRoleListData();
        std::ranges::stable_sort(guests, std::greater(), &OldRole::grade);
        float first = guests.size() == 1 ? ALONE : STEP / 2;
        auto kitchen = addKitchen(first);
        auto row = kitchen->add<vz::ScrollView>({.at = {TABLE, 0}, .anchor = {0, 0}}, Size{VIEW.w - TABLE, VIEW.h},
                                                vz::ScrollView::Way::Sideways);
        float all = STEP * static_cast<float>(guests.size());
        row->setContentSize({std::max(row->size.w, all), VIEW.h});
        float x = first;
        for (size_t i = 0; i < guests.size(); i++) {
            row->content()->add({.at = {x, 0}, .anchor = {.5f, 0}}, placeOf(guests[i], i));
            x += STEP;
        }
    }

private:
    static constexpr Size VIEW{708, 420};
    static constexpr float TABLE = 244; // where the row of places begins
    static constexpr float STEP = 214;

    /// The kitchen with the cook and the table. A light shines at `firstGuest`, an x in the row of places.
    Node* addKitchen(float firstGuest)
    {
        constexpr int64_t COOK = 2061;
        auto kitchen = bg->add<Node>({.at = {18, 18}, .anchor = {0, 0}}, VIEW);
        kitchen->clips = true;
        kitchen->add<vz::Sprite>({.at = {266, 234}}, "ui/bg_comeback")->size = {1280, 720};
        kitchen->add<vz::ColorRect>({.anchor = {0, 0}}, VIEW, vz::Color(0x2a1450, 76));
        kitchen->add<vz::Sprite>({.at = {TABLE + firstGuest, 214}}, "ui/light_round_gold")->size = {620, 450};
        kitchen->add<Role>({.at = {132, 56}}, COOK, 1.6f)->touchable = false;
        kitchen->add<vz::Sprite>({.at = {361, 64}}, "ui/meal_table")->size = {938, 235};
        return kitchen;
    }

    /// The place of a role: a button with bowl and card.
    vz::Ptr<Node> placeOf(const OldRole& role, size_t place)
    {
        constexpr int SOUPS[] = {4, 1, 3, 5}; // green, red, blue, turquoise: no two neighbours look alike
        constexpr Size CARD{204, 106};
        auto button = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = {STEP, 330}});
        auto& face = *button->face();
        auto bowl = face.add<vz::Sprite>({.at = {STEP / 2, 112}, .anchor = {.5f, 0}},
                                         fmt::format("ui/dungeon_soup_{}", SOUPS[place % std::size(SOUPS)]));
        bowl->size = {190, 210};
        if (place == 0) { // the role with the highest level
            auto light = face.add<Node>({.at = {STEP / 2, 71}, .anchor = {.5f, .5f}}, CARD);
            kit::glow(*light, CARD);
        }
        auto card = kit::card(face, {.at = {STEP / 2, 71}}, CARD);
        kit::label(*card, {.at = {CARD.w / 2, 68}}, role.roleName, style::PAPER.sized(27))->shrinkTo(184, 14);
        kit::label(*card, {.at = {CARD.w / 2, 32}},
                   fmt::format("{}　{}{}", role.server.server_name, role.grade, text(WORD_LEVEL_UNIT)),
                   style::PAPER.sized(19).colored(style::INK_LABEL))
            ->shrinkTo(184, 12);
        button->onClick = [this, role, bowl] {
            bowl->run(vz::seq(vz::moveBy({0, 16}, .12f, vz::Ease::SineOut), vz::call([this, role] {
                                  auto pick = pick_;
                                  close();
                                  pick(role);
                              })));
        };
        return button;
    }

    std::function<void(const OldRole&)> pick_;
};

class CallBackBindPanel : public vz::Node
{
public:
    CallBackBindPanel() : Node(PANEL) {}
    void build() override;

private:
    void showBindButton(kit::ButtonKind kind);
    void showCard();
    void showGift();
    void addDoneMark();
    void refreshViewInfo();
    void openRoleSelecter();
    void onSelectRoleInfo(const OldRole& role);
    void showRole(const std::string& server, const std::string& name, int64_t level, std::optional<int64_t> vip);
    void bind();
    void previewGift();

    OldRolesModel& model_ = app.activityModel->oldRoles;
    std::optional<OldRole> picked_;
    std::optional<bool> hasRoles_; // empty until the service has answered
    bool isAsking_ = false;

    Node* portrait_ = nullptr;
    vz::Label *server_ = nullptr, *name_ = nullptr, *level_ = nullptr, *vip_ = nullptr;
    vz::Button *pick_ = nullptr, *bind_ = nullptr, *box_ = nullptr;
    Node *done_ = nullptr, *prizes_ = nullptr;
};

/// What stands in the button's place once a role has been bound.
void CallBackBindPanel::addDoneMark()
{
    done_ = add<Node>({.at = {484, 44}, .anchor = {.5f, .5f}}, Size{248, 60});
    done_->add<vz::Sprite>({.at = {74, 30}}, "ui/row_check_done")->size = {44, 44};
    kit::label(*done_, {.at = {148, 30}}, text(TEXT_BOUND), style::TITLE);
}

/// The rules, the role to bind and the gift for it. The buttons appear when the server has said whether one is bound.
void CallBackBindPanel::build()
{
    constexpr int64_t STEPS[] = {500000321, 500000009, 500001012};
    showSteps(*this, STEPS);
    showCard();
    showGift();
    kit::label(*this, {.at = {18, 44}, .anchor = {0, .5f}}, text(TEXT_ONCE),
               style::LABEL.sized(17).colored(style::NOT_ENOUGH_DARK));
    showBindButton(kit::ButtonKind::Blue);
    addDoneMark();
    pick_->visible = bind_->visible = done_->visible = false;

    listen(model_.events, OldRolesModel::CALL_BACK_BIND_INFO_CHANGED, [this](bool isJustBound) {
        if (auto drop = isJustBound ? returnedPlayersGift(model_.callBackBindInfo()->vip()) : 0)
            RewardsPanel::show(app.role().getItemsByDropId(drop));
        refreshViewInfo();
    });
    listen(model_.events, OldRolesModel::OldPlayerVipQueryRes, [this](const OldRole& role) {
        bool isPicked = picked_ && picked_->serverId == role.serverId && picked_->roleId == role.roleId;
        if (isPicked) // otherwise the player has chosen another one meanwhile
            onSelectRoleInfo(role);
    });
    model_.queryBindInfo();
}

/// The button to bind the role; yellow once one has been chosen.
void CallBackBindPanel::showBindButton(kit::ButtonKind kind)
{
    bool isVisible = bind_ && bind_->visible;
    if (bind_)
        bind_->remove();
    bind_ = kit::button(
        *this, {.at = {484, 44}}, text(TEXT_BIND), kind, [this] { bind(); }, 248);
    bind_->visible = isVisible;
}

void CallBackBindPanel::showCard()
{
    constexpr int64_t ANYBODY = 1031; // stands for every role: their servers don't tell what portraits they have
    constexpr int64_t VIOLET = 4;
    kit::card(*this, {.at = {179, 235}}, {330, 286});
    portrait_ = add<Node>({.at = {93, 288}, .anchor = {.5f, .5f}}, Size{134, 134});
    kit::framedIcon(*portrait_, fmt::format("image/configImage/headIcon/{}", ANYBODY), VIOLET);
    portrait_->gray = true; // until a role is chosen
    pick_ = kit::button(
        *this, {.at = {93, 158}}, text(TEXT_CHOOSE), kit::ButtonKind::Small, [this] { openRoleSelecter(); }, 142);
    float y = 344;
    auto row = [&](int64_t caption, const std::string& value) {
        kit::label(*this, {.at = {178, y}, .anchor = {0, .5f}}, text(caption),
                   style::PAPER.sized(17).colored(style::INK_LABEL));
        auto label = kit::label(*this, {.at = {178, y - 25}, .anchor = {0, .5f}}, value, style::PAPER.sized(21));
        label->shrinkTo(156, 13);
        y -= 62;
        return label;
    };
    server_ = row(WORD_SERVER, text(WORD_TAP_TO_CHOOSE));
    name_ = row(TEXT_NAME, UNKNOWN);
    level_ = row(TEXT_LEVEL, UNKNOWN);
    vip_ = row(WORD_VIP, UNKNOWN);
}

/// Shows the prize for binding a role. A tap on the box tells what is in it, once a role has been chosen.
void CallBackBindPanel::showGift()
{
    kit::field(*this, {.at = {484, 235}}, {252, 286});
    auto rays = add<vz::Sprite>({.at = {484, 284}}, "ui/fx_rays");
    rays->size = {210, 210};
    rays->run(vz::forever(vz::rotateBy(360, 24)));
    box_ = add<vz::Button>({.at = {484, 286}}, vz::Button::Options{.picture = "ui/item_box_5", .size = {150, 150}});
    box_->onClick = [this] { previewGift(); };
    kit::label(*this, {.at = {484, 188}}, text(TEXT_GIFT), style::TITLE.sized(25).colored(vz::Color(0xffe98a)));
    prizes_ = add<Node>({.at = {484, 136}, .anchor = {.5f, .5f}}, Size{236, 70});
}

void CallBackBindPanel::refreshViewInfo()
{
    auto& bound = model_.callBackBindInfo();
    pick_->visible = bind_->visible = !model_.isBound();
    done_->visible = model_.isBound();
    if (!model_.isBound())
        return;
    auto& servers = app.userModel->getServers();
    auto server = std::ranges::find(servers, bound->server_id(), &ServerInfo::server_id);
    showRole(server == servers.end() ? UNKNOWN : server->server_name, bound->nickname(), bound->level(), bound->vip());
}

void CallBackBindPanel::showRole(const std::string& server, const std::string& name, int64_t level,
                                 std::optional<int64_t> vip)
{
    auto unit = text(WORD_LEVEL_UNIT);
    server_->setText(server);
    name_->setText(name);
    level_->setText(std::to_string(level) + unit);
    for (auto label : {server_, name_})
        label->shrinkTo(156, 13);
    portrait_->gray = false;
    vip_->setText("");
    prizes_->removeChildren();
    if (!vip) // not known until the other server has answered
        return;
    vip_->setText(std::to_string(*vip) + unit);
    if (auto drop = returnedPlayersGift(*vip))
        showPrizes(*prizes_, {.at = prizes_->center(), .anchor = {.5f, .5f}}, app.role().getItemsByDropId(drop), 68,
                   76);
}

/// Opens the choice of roles. The first time, they have to be loaded.
void CallBackBindPanel::openRoleSelecter()
{
    if (!model_.callBackBindInfo()) // only by mistake: the button appears with this info
        return toast(TEXT_NOT_YET);
    if (isAsking_)
        return;
    if (!hasRoles_) {
        isAsking_ = true;
        return model_.getRoleList(ownerRef(), [this](bool any) {
            isAsking_ = false;
            hasRoles_ = any;
            openRoleSelecter();
        });
    }
    if (!*hasRoles_)
        return toast(TEXT_NOBODY);
    vz::make<CallBackServerSelecter>([self = vz::Ref<CallBackBindPanel>(this)](const OldRole& role) {
        if (self)
            self->onSelectRoleInfo(role);
    })->open();
}

void CallBackBindPanel::onSelectRoleInfo(const OldRole& role)
{
    picked_ = role;
    showBindButton(kit::ButtonKind::Yellow);
    bool isVipKnown = role.rqstVip;
    showRole(role.server.server_name, role.roleName, role.grade,
             isVipKnown ? std::optional(role.vipGrade) : std::nullopt);
    if (!isVipKnown)
        model_.queryVip(role);
}

void CallBackBindPanel::bind()
{
    picked_ ? model_.bind(*picked_) : toast(TEXT_PICK_FIRST);
}

void CallBackBindPanel::previewGift()
{
    if (!model_.isBound() && !picked_)
        return toast(TEXT_PICK_FIRST);
    int64_t vip = model_.isBound() ? model_.callBackBindInfo()->vip() : picked_->vipGrade;
    if (auto drop = returnedPlayersGift(vip))
        vz::make<BoxRewardsDialog>(text(TEXT_GIFT), drop)->open();
}

}

vz::Ptr<vz::Node> makeBindPanel()
{
    return vz::make<CallBackBindPanel>();
}

}
