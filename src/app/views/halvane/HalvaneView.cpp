#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Resumable.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/chat.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/screens/modes.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/models/role/RoleState.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/profile.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/stage.h"
#include "app/views/halvane/AutoMatchPanel.h"
#include "app/views/halvane/HalvaneMemberDialog.h"
#include "app/views/halvane/HalvaneRankView.h"
#include "app/views/halvane/InvateFriendsView.h"
#include "app/views/halvane/ReportListPanel.h"
#include "app/views/halvane/TeamInfoView.h"
#include "app/views/halvane/members.h"
#include "vz/Audio.h"

namespace halvane {

using vz::Size;
using vz::Vec2;
using Room = HalvaneModel::Room;

namespace {

enum Text : int64_t {
    TEXT_ALL_RULES = 91100525,
    TEXT_REST_TIMES = 91100573,
    TEXT_REST_TIMES_IN_ROOM,
    TEXT_MOTTO,
    TEXT_POINTS,
    TEXT_COINS,
    TEXT_BONUS,
    TEXT_FILL,
    TEXT_OPEN_ROOM,
    TEXT_START,
    TEXT_READY,
    TEXT_NOT_READY,
    TEXT_WAS_PUT_OUT,
    TEXT_SOMEBODY_ISNT_READY,
    TEXT_POWER,
    TEXT_MOST_FIGHTS,
    TEXT_LEADER_INVITES,
    TEXT_OPEN_MEANS,
    TEXT_ASK_TO_LEAVE = 91100597,
    TEXT_QUICK = 91100681,
    TEXT_CREATE,
    TEXT_LEADER,
    TEXT_LOST_ROOM,
};

constexpr int PLACES = HALVANE_PLACES;
constexpr float LINE = 180;                    // height at which the five members stand
constexpr float BESIDE = 600, BEYOND = 200;    // how far panels are moved to leave the screen
constexpr float SLIDE = .2f;                   // seconds for moving a panel
constexpr float DRAGGED = 2000, PUSHED = 4000; // points a second
constexpr int GLIDE = 7;                       // tag
constexpr float FIGURE = 1.29f;
constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff}, GREEN{0x8be07a}, OTHERS{0xffe6b6};

/// Actions that an idle figure plays.
constexpr const char* SHOWCASE[] = {"style", "idle1", "skill0", "skill1", "skill2", "skill3"};

void slideTo(vz::Node& panel, Vec2 to, bool hides = false)
{
    panel.visible = true;
    panel.run(vz::seq(vz::moveTo(to, SLIDE), vz::call([&panel, hides] { panel.visible = !hides; })), GLIDE);
}

}

/// The mode "five against five". Outside of a room: ways to join one, and the player's results. In a room: the members,
/// their places, and who is ready. Matching and the fight appear above it.
class HalvaneView : public BaseView, public Reopenable, public Resumable
{
public:
    explicit HalvaneView(msg::GeneralTeamInviteNotify invite) : invite_(std::move(invite)) {}
    void build() override;
    bool reopened(const std::any& arguments) override;
    std::any arguments() const override { return HALVANE_VIEW.with({}); } // an invitation is followed only once
    void onFocus() override;
    void left() override;

private:
    enum Page { HOME, TEAM_MATCH };
    struct Figure
    {
        std::string guid;
        vz::Ref<Role> role;
    };

    // Parts of the screen
    void showTop();
    vz::Label* addValueField(float x, const std::string& picture, int64_t words);
    void showFooter();
    void showJoinCards();
    void addJoinCard(float x, int quality, int64_t words, kit::ButtonKind kind, std::function<void()> click,
                     const std::function<void(Node&)>& fill);
    void showRoomPanel();
    vz::Label* addFightsLeftLabel(Node& on, float x, int64_t words);
    void showPlaces();
    void showPublicRoomCheckbox(bool isOpen);
    void showPlayer();
    void showEnterAction();

    // The room
    void accept(const msg::GeneralTeamInviteNotify& invite);
    void onRoom(const Room& room);
    void onRoomLeft(HalvaneModel::LeaveReason how);
    void switchPanel(Page page);
    void updateRoomInfo(const Room& room);
    void showMember(int place, const Member* member);
    void showBadge(int place, const Member& member);
    void showFreePlace(int place);
    vz::Ptr<Role> figureFor(const Member& member);
    void openMatching(int64_t since);

    // Moving members
    Vec2 posToPixel(int place) const;
    std::optional<int> pixelToPos(Vec2 at) const;
    bool touchRole(Role& role, const vz::Touch& touch);
    void dragRole(Role& role, Vec2 to);
    void stopDragging(Role& role);
    void openMemberMenu(Role& role);
    void dropRole(Role& role);
    void swapMembers(int from, int to);
    void glide(int place, float speed);

    void updateScore();
    void updateMailBox();
    void timerCallBack();
    void updateRoomButtons();
    void onRoleTimer();
    template<class Panel, class... Arguments>
    void openPanel(Arguments&&... arguments);
    void buyTimes();
    void challenge();
    void exit();

    msg::GeneralTeamInviteNotify invite_;
    std::shared_ptr<HalvaneModel> model_;
    Page page_ = HOME;
    Node *top_ = nullptr, *bottom_ = nullptr, *right_ = nullptr, *roomPanel_ = nullptr;
    Node *bonus_ = nullptr, *places_ = nullptr, *own_ = nullptr, *light_ = nullptr;
    vz::Label *points_ = nullptr, *coins_ = nullptr, *bonusText_ = nullptr, *invitationCount_ = nullptr;
    vz::Label* fightsLeftLabels_[2] = {};
    std::vector<vz::Button*> lobbyButtons_; // buttons that are disabled in a room
    vz::Button *fill_ = nullptr, *start_ = nullptr;
    std::vector<vz::Button*> joinButtons_; // buttons for joining a room
    vz::Ref<vz::Node> publicRoomCheckbox_;
    SimpleChatPanel* talk_ = nullptr;
    Role* player_ = nullptr;
    Node* marks_[PLACES] = {};
    Figure figures_[PLACES];
    Vec2 dragFrom_;
    vz::Ref<LayerDialog> panel_;
    vz::Ref<AutoMatchPanel> matching_;
    vz::Ref<BaseDialog> question_; // the question whether to leave
    int ticks_ = 0;
    size_t shown_ = 0;
};

static const vz::RegisterScreen<HalvaneView> registration{HALVANE_VIEW};
static const Door door{FUNCTION_HALVANE, [] { app.scene->pushView(PVP_SELECT_VIEW, PVP_CARD_HALVANE); }};

/// Watching a fight removes this screen, but the player stays in the room. This listener keeps the model alive until
/// the player comes back, so that the team's own fight is shown all the same.
struct Listener : vz::Node
{
    explicit Listener(std::shared_ptr<HalvaneModel> model) : model(std::move(model)) {}
    std::shared_ptr<HalvaneModel> model;
};
static vz::Ref<Listener> listener;

void HalvaneView::build()
{
    model_ = listener ? listener->model : std::make_shared<HalvaneModel>();
    if (listener)
        listener->remove();
    showBg("ui/bg_halvane");
    showPlayer();
    showPlaces();
    showTop();
    showFooter();
    showJoinCards();
    showRoomPanel();
    updateMailBox();
    timerCallBack();
    every(1, [this] { timerCallBack(); });
    showEnterAction();

    auto& events = model_->events;
    listen(events, HalvaneModel::HALVANE_ROOM_INFO_CHANGE, &HalvaneView::onRoom);
    listen(events, HalvaneModel::HALVANE_LEAVE_ROOM, &HalvaneView::onRoomLeft);
    listen(events, HalvaneModel::HALVANE_UPDATE_SCORE_INFO, &HalvaneView::updateScore);
    listen(events, HalvaneModel::HALVANE_OPEN_AUTOMATCH_PANEL, &HalvaneView::openMatching);
    listen(events, HalvaneModel::UPDATE_HALVANE_MAIL_PANEL, &HalvaneView::updateMailBox);
    listen(app.events, SHOW_NOTIFY_TIPS, &HalvaneView::updateMailBox); // somebody may have invited the player
    listen(app.events, ITEM_INFO_CHANGED, &HalvaneView::updateScore);

    model_->GeneralTeamRoomRobotCdReq(); // when the leader can fill the room again
    bool isInvited = !invite_.room_id().empty();
    if (isInvited)
        accept(invite_);
    else
        model_->GeneralTeamRoomDetailQueryReq(); // the player may still be in a room
}

/// Called when this screen is to open again while it exists. With an invitation the player joins that room, and true
/// says that the screen now shows something new.
bool HalvaneView::reopened(const std::any& arguments)
{
    auto invite = std::any_cast<std::tuple<msg::GeneralTeamInviteNotify>>(&arguments);
    if (!invite || std::get<0>(*invite).room_id().empty())
        return false;
    accept(std::get<0>(*invite));
    return true;
}

void HalvaneView::accept(const msg::GeneralTeamInviteNotify& invite)
{
    // Takes the invitation off the list.
    app.roleModel->ignoreOneInviteTeam(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND, invite.room_id());
    updateMailBox();
    model_->GeneralTeamJoinRoomReq(invite.room_id(), /*isInvated=*/true);
}

void HalvaneView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::TRIAL);
    model_->FinalBattleQueryReq();
    // On another screen the player may have joined another team, and so have left this room.
    if (!model_->getRoomId().empty())
        model_->GeneralTeamRoomDetailQueryReq();
}

void HalvaneView::left()
{
    if (matching_)
        matching_->remove();
    if (!model_->getRoomId().empty())
        listener = app.scene->getLayerPop()->add<Listener>({}, model_);
}

// --- header

void HalvaneView::showTop()
{
    top_ = add<Node>({.at = {0, BEYOND}, .anchor = {0, 0}, .z = 5}, size);
    auto header = top_->attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(WORD_HALVANE), .resType = {ITEM_DIAMOND_ENTRY}, .hideBg = true}));
    header->backPreCall = [this] {
        exit();
        return false; // `exit` closes the screen itself, after its animation
    };
    points_ = addValueField(size.w - 598, "ui/res_fame", TEXT_POINTS);
    coins_ = addValueField(size.w - 414, displayInfo(ITEM_HALVANE_COIN_ENTRY).picture, TEXT_COINS);
    bonus_ = kit::row(*top_, {.at = {105, size.h - 94}}, {190, 52}, kit::Row::Blue);
    bonus_->add<vz::Sprite>({.at = {30, 26}}, "ui/func_team")->size = {44, 44};
    auto words = kit::label(*bonus_, {.at = {58, 26}, .anchor = {0, .5f}}, text(TEXT_BONUS),
                            style::LABEL.sized(19).colored(PALE));
    bonusText_ = kit::label(*bonus_, {.at = {60 + words->size.w, 26}, .anchor = {0, .5f}}, "",
                            style::LABEL.sized(26).colored(GOLD));
    bonus_->visible = false;
    updateScore();
}

vz::Label* HalvaneView::addValueField(float x, const std::string& picture, int64_t words)
{
    float y = size.h - 30;
    auto field = kit::field(*top_, {.at = {x + 12, y}, .anchor = {0, .5f}}, {164, 32}, .9f);
    field->add<vz::Sprite>({.at = {4, 16}}, picture)->size = {40, 40};
    kit::label(*field, {.at = {28, 16}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(16).colored(GOLD));
    return kit::label(*field, {.at = {156, 16}, .anchor = {1, .5f}}, "", style::LABEL.sized(17));
}

void HalvaneView::updateScore()
{
    constexpr const char* UNKNOWN = "--";
    auto shown = [](std::optional<int64_t> value) { return value ? std::to_string(*value) : UNKNOWN; };
    points_->setText(shown(model_->getScore()));
    coins_->setText(std::to_string(app.roleModel->getItemNum(ITEM_HALVANE_COIN_ENTRY)));
    for (auto label : fightsLeftLabels_)
        if (label) { // `build` adds these labels after it has called this function for the first time
            label->setText(shown(model_->getRestTimes()));
            label->setColor(model_->getRestTimes() == 0 ? style::NOT_ENOUGH_DARK : GREEN);
        }
}

// --- bar at the bottom

void HalvaneView::showFooter()
{
    constexpr float STEP = 82;
    bottom_ =
        add<vz::NinePatch>({.at = {size.w / 2, -BEYOND}, .anchor = {.5f, 0}, .z = 3}, "ui/bottom", Size{size.w, 84});
    auto row = addFooterRow(*bottom_);
    float x = 48;
    auto button = [&](const char* picture, int64_t words, std::function<void()> click) {
        x += STEP;
        return footerButton(*row, x - STEP, picture, words, std::move(click));
    };
    // Teams that the player can join, also by invitation.
    auto teams = button("ui/func_mail", WORD_TEAM, [this] { openPanel<TeamInfoView>(model_); });
    auto shop = button("ui/func_shop", WORD_STORES, [] { app.scene->pushView(STORE_VIEW, STORE_HALVANE_ENTRY); });
    auto reports = button("ui/func_replay", WORD_REPORTS, [this] { openPanel<ReportListPanel>(model_); });
    button("ui/func_rank", WORD_RANKING, [this] { openPanel<HalvaneRankView>(model_); });
    button("ui/func_rules", WORD_RULES, [this] {
        openPanel<RulePanel>(text(WORD_RULES), text(TEXT_ALL_RULES), Size{550, 370});
    });
    lobbyButtons_ = {teams, shop, reports};
    auto dot = kit::dot(*teams->face());
    dot->run(vz::forever(vz::seq(vz::scaleTo(1.5f, 1), vz::scaleTo(1.3f, 1))));
    invitationCount_ = kit::label(*dot, {.at = dot->center()}, "", style::LABEL.sized(13));
}

/// The number of invitations, at the button for other teams.
void HalvaneView::updateMailBox()
{
    auto count = app.roleModel->getTeamInviteList(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND).size();
    invitationCount_->parent()->visible = count > 0;
    invitationCount_->setText(std::to_string(count));
}

vz::Label* HalvaneView::addFightsLeftLabel(Node& on, float x, int64_t words)
{
    constexpr float Y = 36;
    auto title = kit::label(on, {.at = {x, Y}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(20).colored(PALE));
    kit::plus(on, {.at = {x + title->size.w + 58, Y + 2}}, 46, [this] { buyTimes(); });
    return kit::label(on, {.at = {x + title->size.w + 16, Y}}, "--", style::LABEL.sized(25).colored(GREEN));
}

void HalvaneView::buyTimes()
{
    constexpr int64_t MAXIMUM = 999999;
    if (!model_->getRestTimes())
        return; // the number of purchases isn't known yet, so neither is the price
    if (*model_->getRestTimes() >= MAXIMUM)
        return toast(text(TEXT_MOST_FIGHTS, {MAXIMUM}));
    if (!modes::isHalvaneOpen(app.timeUtils.getDateBySec())) // there will be new fights when the mode opens again
        return toast(HALVANE_NOT_OPEN);
    openPanel<BuyTimesDialog>(
        BuyTimesDialog::Options{.what = FINAL_BATTLE_FIGHTS,
                                .bought = [this] { return model_->getNowBuyTimes(); },
                                .buy = [this](int64_t times) { model_->FinalBattleBuyCntReq(times); }});
}

/// Opens a panel, one at a time. It closes when the page changes.
template<class Panel, class... Arguments>
void HalvaneView::openPanel(Arguments&&... arguments)
{
    if (panel_)
        return;
    auto panel = vz::make<Panel>(std::forward<Arguments>(arguments)...);
    panel->open(this);
    panel_ = panel.get();
}

// --- the ways into a room

/// Shows two cards, to join a room or to create one, and below them the fights that are left and a motto.
void HalvaneView::showJoinCards()
{
    constexpr int FINE = 5, PLAIN = 3; // qualities of the cards
    right_ = add<Node>({.at = {BESIDE, 0}, .anchor = {0, 0}, .z = 4}, size);
    addJoinCard(
        size.w - 616, FINE, TEXT_QUICK, kit::ButtonKind::Yellow, [this] { model_->GeneralTeamQuickEnterReq(); },
        [](Node& card) {
            struct
            {
                int64_t image;
                Vec2 feet;
                float zoom;
            } constexpr CREW[] = {{3021, {61, 290}, 1},
                                  {3201, {219, 290}, 1},
                                  {3141, {77, 194}, 1.2f},
                                  {1031, {211, 198}, 1.18f},
                                  {3011, {149, 108}, 1.5f}};
            for (auto& one : CREW)
                card.add<Role>({.at = one.feet}, one.image, one.zoom)->playAction("move");
        });
    addJoinCard(
        size.w - 314, PLAIN, TEXT_CREATE, kit::ButtonKind::Blue, [this] { model_->GeneralTeamCreateRoomReq(); },
        [](Node& card) {
            constexpr int64_t CAPTAIN = 6021;
            constexpr float SWAY = 2;
            auto flag = card.add<vz::Sprite>({.at = {145, 320}}, "ui/halvane_flag");
            flag->run(vz::forever(vz::seq(vz::rotateTo(SWAY, 1.5f, vz::Ease::SineInOut),
                                          vz::rotateTo(-SWAY, 1.5f, vz::Ease::SineInOut))));
            card.add<Role>({.at = {139, 112}}, CAPTAIN, 1.78f);
        });
    // This row lies over the bottom bar, but slides in and out together with the cards.
    auto row = addFooterRow(*right_->add<Node>({.anchor = {0, 0}}, Size{size.w, bottom_->size.h}));
    fightsLeftLabels_[HOME] = addFightsLeftLabel(*row, 462, TEXT_REST_TIMES);
    kit::label(*row, {.at = {row->size.w - 24, 32}, .anchor = {1, .5f}}, text(TEXT_MOTTO),
               style::LABEL.sized(20).colored(OTHERS));
}

/// A way into a room; the whole card is the button.
void HalvaneView::addJoinCard(float x, int quality, int64_t words, kit::ButtonKind kind, std::function<void()> click,
                              const std::function<void(Node&)>& fill)
{
    constexpr Size CARD{290, 448};
    constexpr float FOOTER = 110;
    auto card = right_->add<vz::Button>({.at = {x + CARD.w / 2, FOOTER + CARD.h / 2}},
                                        vz::Button::Options{.picture = "", .size = CARD});
    card->onClick = click;
    auto& face = *card->face();
    if (kind == kit::ButtonKind::Yellow)
        kit::glow(face, CARD);
    auto scene = face.add<Node>({.at = face.center(), .anchor = {.5f, .5f}}, Size{CARD.w - 16, CARD.h - 16});
    scene->clips = true;
    scene->add<vz::Sprite>({.at = scene->center()}, fmt::format("ui/card_ground_{}", quality))->size = CARD;
    fill(*scene);
    scene->add<vz::Sprite>({.at = {scene->center().x, 0}, .anchor = {.5f, 0}}, "ui/card_veil")->size = {CARD.w, 140};
    face.add<vz::NinePatch>({.at = face.center()}, fmt::format("ui/card_hero_{}", quality), CARD);
    auto button = kit::button(
        face, {.at = {CARD.w / 2, 56}}, text(words), kind, [card] { card->click(); }, CARD.w - 60);
    joinButtons_.insert(joinButtons_.end(), {card, button});
}

/// The player's own figure, in the middle of the space left of the join cards; smaller where that is narrow.
void HalvaneView::showPlayer()
{
    constexpr float JOIN_CARDS = 616; // their width
    const Vec2 FEET{std::min(250.f, (size.w - JOIN_CARDS) / 2), 120};
    constexpr float HALF_WIDTH = 85; // the room on each side for a figure at zoom 1
    const float ZOOM = std::min(2.6f, FEET.x / HALF_WIDTH);
    Member self;
    int64_t chosenModel = app.roleModel->getPlayerModel();
    self.set_model(chosenModel ? chosenModel : defaultModelOf(app.roleModel->getAvatar()));
    own_ = add<Node>({.anchor = {0, 0}}, size);
    own_->add<vz::Sprite>({.at = FEET}, "ui/glow_soft_gold")->size = {480, 120};
    player_ = own_->add<Role>({.at = FEET}, figureOf(self), ZOOM);
    player_->touchable = false;
    auto plate = own_->add<vz::NinePatch>({.at = {FEET.x, 97}}, "ui/name", Size{200, 30});
    kit::label(*plate, {.at = plate->center()}, app.roleModel->getNickName(),
               style::LABEL.sized(20).colored(style::quality(5)))
        ->shrinkTo(180, 12);
}

/// Called each second.
void HalvaneView::timerCallBack()
{
    constexpr int SHOWCASE_EVERY = 4, OAR_EVERY = 13;
    updateRoomButtons();
    ticks_++;
    if (ticks_ % SHOWCASE_EVERY == 0)
        onRoleTimer();
    if (ticks_ % OAR_EVERY == 0 && isSeen())
        vz::Audio::get().play("Mode_Oar"); // the background is a harbour
}

/// The leader can only fill the room again after some seconds, which the button counts down. Rooms can only be joined
/// while the mode is open.
void HalvaneView::updateRoomButtons()
{
    int64_t rest = model_->getInvateRobotCD();
    fill_->setEnabled(rest == 0);
    fill_->setTitle(text(TEXT_FILL) + (rest ? fmt::format("({})", rest) : ""));
    bool isOpen = modes::isHalvaneOpen(app.timeUtils.getDateBySec());
    for (auto button : joinButtons_)
        button->gray = !isOpen;
}

/// The player's own figure shows its next action.
void HalvaneView::onRoleTimer()
{
    shown_ = (shown_ + 1) % std::size(SHOWCASE);
    if (own_->visible)
        player_->playAction(SHOWCASE[shown_], vz::ONCE, [this] { player_->playAction("idle"); });
}

void HalvaneView::showEnterAction()
{
    constexpr float PAUSE = .6f;
    delay(PAUSE, [this] {
        slideTo(*top_, {0, 0});
        slideTo(*bottom_, {size.w / 2, 0});
        if (page_ == HOME)
            slideTo(*right_, {0, 0});
    });
}

// --- in a room

void HalvaneView::showRoomPanel()
{
    roomPanel_ = add<Node>({.at = {0, -BEYOND}, .anchor = {0, 0}, .z = 4}, Size{size.w, bottom_->size.h});
    roomPanel_->visible = false;
    auto row = addFooterRow(*roomPanel_);
    fightsLeftLabels_[TEAM_MATCH] = addFightsLeftLabel(*row, 440, TEXT_REST_TIMES_IN_ROOM);
    fill_ = kit::button(
        *row, {.at = {row->size.w - 400, 42}}, text(TEXT_FILL), kit::ButtonKind::Blue,
        [this] { model_->GeneralTeamFillRoomReq(); }, 204);
    start_ = kit::button(
        *row, {.at = {row->size.w - 147, 46}}, "", kit::ButtonKind::Yellow, [this] { challenge(); }, 278);
    talk_ = add<SimpleChatPanel>({.at = {8, 80}, .anchor = {0, 0}, .z = 4}, Size{470, 46});
    talk_->setShowChannel({scene::TEAM});
    talk_->hide();
}

/// A checkbox for letting everybody join. The whole field can be tapped.
void HalvaneView::showPublicRoomCheckbox(bool isOpen)
{
    constexpr Size FIELD{470, 46};
    if (publicRoomCheckbox_)
        publicRoomCheckbox_->remove();
    publicRoomCheckbox_ = {};
    if (page_ == HOME || !model_->isLeader())
        return;
    auto box = add<vz::Button>({.at = {size.w - 8 - FIELD.w / 2, 103}, .z = 4},
                               vz::Button::Options{.picture = "", .size = FIELD, .zooms = false});
    box->onClick = [this, isOpen] {
        model_->GeneralTeamOpenRoom(!isOpen);
        showPublicRoomCheckbox(!isOpen);
    };
    auto& face = *box->face();
    kit::field(face, {.at = face.center()}, FIELD, .82f);
    face.add<vz::Sprite>({.at = {29, 23}}, isOpen ? "ui/row_check_on" : "ui/row_check_box")->size = {42, 42};
    auto words = kit::label(face, {.at = {56, 23}, .anchor = {0, .5f}}, text(TEXT_OPEN_ROOM), style::LABEL.sized(20));
    kit::label(face, {.at = {68 + words->size.w, 23}, .anchor = {0, .5f}}, text(TEXT_OPEN_MEANS),
               style::LABEL.sized(17).colored(PALE))
        ->shrinkTo(FIELD.w - 84 - words->size.w, 12);
    publicRoomCheckbox_ = box;
}

void HalvaneView::showPlaces()
{
    places_ = add<Node>({.anchor = {0, 0}}, size);
    places_->visible = false;
    for (int place = 0; place < PLACES; place++) {
        auto at = posToPixel(place);
        places_->add<vz::Sprite>({.at = at, .z = -2}, "ui/stage_slot_off")->size = {168, 78};
        marks_[place] = places_->add<Node>({.at = at, .anchor = {0, 0}, .z = 3}, Size{0, 0});
    }
    light_ = places_->add<vz::Sprite>({.z = -1}, "ui/stage_slot_on");
    light_->size = {168, 78};
    light_->visible = false;
}

void HalvaneView::onRoom(const Room& room)
{
    if (page_ == HOME)
        switchPanel(TEAM_MATCH);
    updateRoomInfo(room);
}

void HalvaneView::onRoomLeft(HalvaneModel::LeaveReason how)
{
    if (page_ == HOME)
        return;
    switchPanel(HOME);
    if (how == HalvaneModel::LeaveReason::KICKED)
        toast(TEXT_WAS_PUT_OUT);
    else if (how == HalvaneModel::LeaveReason::LOST)
        toast(TEXT_LOST_ROOM);
}

void HalvaneView::switchPanel(Page page)
{
    page_ = page;
    if (panel_)
        panel_->close();
    bool isHome = page == HOME;
    own_->visible = isHome;
    bonus_->visible = places_->visible = talk_->visible = !isHome;
    for (auto button : lobbyButtons_)
        button->setEnabled(isHome);
    slideTo(*right_, {isHome ? 0.f : BESIDE, 0}, !isHome);
    slideTo(*roomPanel_, {0, isHome ? -BEYOND : 0.f}, isHome);
    if (!isHome)
        return;
    for (int place = 0; place < PLACES; place++)
        showMember(place, nullptr);
    showPublicRoomCheckbox(false); // removes it
}

/// The state of one of the room's rules; `ifAbsent` if the server hasn't sent it.
static int64_t stateOf(const Room& room, HalvaneRule rule, int64_t ifAbsent)
{
    int64_t state = ifAbsent;
    for (auto& each : room.rules())
        if (each.rule() == rule)
            state = each.state();
    return state;
}

/// When the server began to look for an opponent; empty if it doesn't look for one.
static std::optional<int64_t> matchingSince(const Room& room)
{
    int64_t state = stateOf(room, HALVANE_MATCHING, HALVANE_CALLED_OFF);
    bool isTime = state > HALVANE_CALLED_OFF; // smaller numbers say how the search has ended
    return isTime ? std::optional(state) : std::nullopt;
}

void HalvaneView::updateRoomInfo(const Room& room)
{
    for (int place = 0; place < PLACES; place++) {
        auto member = std::ranges::find(room.member_info(), place + 1, &Member::position);
        showMember(place, member == room.member_info().end() ? nullptr : &*member);
    }
    bonusText_->setText(fmt::format("{}%", room.award_add()));
    bool isLeader = model_->isLeader();
    start_->setTitle(text(isLeader ? TEXT_START : model_->isMeReady() ? TEXT_NOT_READY : TEXT_READY));
    start_->gray = isLeader && !model_->isAllReady();
    fill_->visible = isLeader;
    bool isOpen = stateOf(room, HALVANE_CLOSED, /*ifAbsent=*/0) == 0;
    showPublicRoomCheckbox(isOpen);
    if (auto since = matchingSince(room))
        openMatching(*since);
    else
        model_->events.dispatch(HalvaneModel::HALVANE_CLOSE_AUTOMATCH_PANEL, 0); // at once
}

/// Updates a place. A figure is only rebuilt when the member has changed.
void HalvaneView::showMember(int place, const Member* member)
{
    auto& figure = figures_[place];
    if (!member || figure.guid != member->guid()) {
        if (figure.role)
            figure.role->remove();
        figure = {};
    }
    if (member && !figure.role) {
        figure = {member->guid(), places_->add({.at = posToPixel(place)}, figureFor(*member))};
        figure.role->scale = {1, .7f};
        figure.role->run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    }
    marks_[place]->removeChildren();
    member ? showBadge(place, *member) : showFreePlace(place);
}

vz::Ptr<Role> HalvaneView::figureFor(const Member& member)
{
    auto role = vz::make<Role>(figureOf(member), FIGURE);
    constexpr int OWN_QUALITY = 5; // the player's own name has the colour of this quality
    bool isOwn = app.roleModel->equalGuid(member.guid());
    auto color = isOwn ? style::quality(OWN_QUALITY) : OTHERS;
    float middle = role->size.w / 2;
    auto plate = role->add<vz::NinePatch>({.at = {middle, 216}, .z = 2}, "ui/name", Size{176, 46});
    kit::label(*plate, {.at = {88, 33}}, member.name(), style::LABEL.sized(19).colored(color))->shrinkTo(160, 12);
    kit::label(*plate, {.at = {88, 12}}, text(TEXT_POWER) + powerOf(member), style::LABEL.sized(16).colored(color));
    role->onTouch = [this, role = role.get()](const vz::Touch& touch) { return touchRole(*role, touch); };
    return role;
}

/// A ribbon with some words at the foot of a place. `shift` moves them out of its middle.
static vz::Node* ribbonAt(vz::Node& place, const char* color, int64_t words, Vec2 shift)
{
    auto ribbon = place.add<vz::NinePatch>({.at = {0, -32}}, fmt::format("ui/ribbon_tag_{}", color), Size{104, 36});
    kit::label(*ribbon, {.at = ribbon->center() + shift}, text(words), style::LABEL.sized(18));
    return ribbon;
}

/// A silhouette. With a tap on it the leader invites friends.
void HalvaneView::showFreePlace(int place)
{
    auto& mark = *marks_[place];
    auto free = mark.add<vz::Button>({.at = {0, 66}}, vz::Button::Options{.picture = "", .size = {140, 230}});
    free->face()->add<vz::Sprite>({.at = {70, 128}}, "ui/halvane_free");
    free->onClick = [this] {
        if (!model_->isLeader())
            return toast(TEXT_LEADER_INVITES);
        openPanel<InvateFriendsView>(model_);
    };
    ribbonAt(mark, "blue", WORD_HALVANE_INVITE, {-2, 1});
}

void HalvaneView::showBadge(int place, const Member& member)
{
    bool leads = model_->isLeader(member.guid());
    if (!leads && !member.ready())
        return;
    auto badge = ribbonAt(*marks_[place], leads ? "gold" : "green", leads ? TEXT_LEADER : TEXT_READY, {16, 1});
    badge->add<vz::Sprite>({.at = {20, 20}}, leads ? "ui/halvane_leader" : "ui/halvane_ready")->size = {36, 36};
}

/// The leader begins the search for an opponent. The others say that they are ready, or not any more.
void HalvaneView::challenge()
{
    constexpr double AFTER_START = 3, AFTER_READY = 1;
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_BATTLE);
    // A hasty second tap would repeat the leader's request, or take back that a member is ready.
    start_->setCoolDown(model_->isLeader() ? AFTER_START : AFTER_READY);
    if (!model_->isLeader())
        return model_->GeneralTeamReadyReq();
    if (!model_->isAllReady())
        return toast(TEXT_SOMEBODY_ISNT_READY);
    model_->GeneralTeamRoomStartReq();
}

void HalvaneView::openMatching(int64_t since)
{
    if (question_)
        question_->close();
    if (!matching_)
        matching_ = app.scene->getLayerPop()->add<AutoMatchPanel>({.anchor = {0, 0}, .z = 1}, model_, since);
}

// --- moving members

/// The middle of a place, counted from 0.
Vec2 HalvaneView::posToPixel(int place) const
{
    return {size.w / 8 + static_cast<float>(place) * 3 * size.w / 16, LINE};
}

std::optional<int> HalvaneView::pixelToPos(Vec2 at) const
{
    constexpr float LOWEST = 100, HIGHEST = 300, REACH = 80;
    if (at.y < LOWEST || at.y > HIGHEST)
        return {};
    for (int place = 0; place < PLACES; place++)
        if (std::abs(at.x - posToPixel(place).x) < REACH)
            return place;
    return {};
}

/// The leader drags a member to another place, or taps one to open a menu. For the other members the figures do
/// nothing.
bool HalvaneView::touchRole(Role& role, const vz::Touch& touch)
{
    constexpr float STILL = 1; // points: who moves a figure further drags it
    if (!model_->isLeader())
        return false;
    auto moved = touch.at - touch.from;
    if (touch.phase == vz::Touch::Began) {
        app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT); // also closes the menu of a member
        role.stop(GLIDE);
        dragFrom_ = role.position;
    } else if (touch.phase == vz::Touch::Moved) {
        dragRole(role, dragFrom_ + moved);
    } else {
        stopDragging(role);
        bool isTap = touch.phase != vz::Touch::Cancelled && std::abs(moved.x) <= STILL && std::abs(moved.y) <= STILL;
        isTap ? openMemberMenu(role) : dropRole(role);
    }
    return true;
}

void HalvaneView::dragRole(Role& role, Vec2 to)
{
    if (auto from = pixelToPos(dragFrom_))
        marks_[*from]->visible = false;
    role.opacity = .5f;
    role.scale = {1.1f, 1.1f};
    role.z = 2;
    role.position = to;
    auto over = pixelToPos(role.position);
    light_->visible = over.has_value();
    if (over)
        light_->position = posToPixel(*over);
}

void HalvaneView::stopDragging(Role& role)
{
    light_->visible = false;
    role.opacity = 1;
    role.scale = {1, 1};
    role.z = 0;
    for (auto mark : marks_)
        mark->visible = true;
}

void HalvaneView::openMemberMenu(Role& role)
{
    auto figure = std::ranges::find(figures_, &role, [](auto& each) { return each.role.get(); });
    if (figure != std::end(figures_) && !model_->isLeader(figure->guid))
        vz::make<HalvaneMemberDialog>(figure->guid, model_)->open(places_->onScreen(role.position) + Vec2{70, -90});
}

void HalvaneView::dropRole(Role& role)
{
    auto from = std::ranges::find(figures_, &role, [](auto& each) { return each.role.get(); });
    if (from == std::end(figures_))
        return; // the member has left meanwhile
    int start = static_cast<int>(from - std::begin(figures_));
    auto target = pixelToPos(role.position);
    if (target && *target != start)
        swapMembers(start, *target);
    else
        glide(start, DRAGGED);
}

/// Moves both at once. If the server refuses, the next notification puts them back.
void HalvaneView::swapMembers(int from, int to)
{
    // An earlier move may be unanswered: then the model still has the member on another place.
    if (auto member = model_->getMemberInfoByGuid(figures_[from].guid))
        model_->GeneralTeamRoomPosAdjustReq(member->position(), to + 1);
    std::swap(figures_[from], figures_[to]);
    glide(to, DRAGGED);
    glide(from, PUSHED);
}

void HalvaneView::glide(int place, float speed)
{
    auto& role = figures_[place].role;
    if (!role)
        return;
    auto distance = posToPixel(place) - role->position;
    role->run(vz::moveTo(posToPixel(place), std::hypot(distance.x, distance.y) / speed), GLIDE);
}

// --- leaving

void HalvaneView::exit()
{
    auto leaveRoom = [this] {
        model_->GeneralTeamLeaveRoomReq();
        switchPanel(HOME);
    };
    if (page_ == TEAM_MATCH && model_->leaveTeamNeedNotice()) {
        auto question =
            vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_TIP),
                                                    .alertTxt = text(TEXT_ASK_TO_LEAVE),
                                                    .okTxt = text(WORD_YES),
                                                    .okFun = [view = vz::Ref<HalvaneView>(this), leaveRoom] {
                                                        if (view)
                                                            leaveRoom();
                                                    }});
        question->open();
        question_ = question.get();
        return;
    }
    if (page_ == TEAM_MATCH)
        return leaveRoom();
    slideTo(*right_, {BESIDE, 0});
    slideTo(*bottom_, {size.w / 2, -BEYOND});
    slideTo(*top_, {0, BEYOND});
    delay(SLIDE, [this] { pop(); });
}

}
