#include "app/views/friends/FriendsPanel.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "app/models/home/Door.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/closeWhenGoingHome.h"
#include "app/views/common/heads.h"
#include "app/views/common/ignoreLateTaps.h"
#include "app/views/common/lines.h"
#include "app/views/friends/AddFriendsDialog.h"
#include "app/views/friends/FriendRow.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

static const Door door{FUNCTION_FRIEND, [] { getOrMake(app.friendsModel).requestMainData(); }};

namespace friends {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_FRIENDS = 91200031,
    TEXT_APPLICATIONS = 91200032,
    TEXT_BLACK = 91200033,
    TEXT_TALK = 91200034,
    TEXT_GIVE_AND_TAKE = 91200035,
    TEXT_GIVE = 91200037,
    TEXT_TAKE = 91200038,
    TEXT_GIVEN = 91200039,
    TEXT_TAKEN = 91200040,
    TEXT_ACCEPT_ALL = 91200043,
    TEXT_DELETE = 91200044,
    TEXT_FORGIVE = 91200046,
    TEXT_ASK_DELETE = 91200047,
    TEXT_ASK_FORGIVE = 91200049,
    TEXT_GIFTS_LEFT = 91200055,
    TEXT_COUNT = 91200056,
    TEXT_NO_FRIENDS = 91200057,
    TEXT_NO_APPLICATIONS = 91200058,
    TEXT_NO_BLACK = 91200059,
    TEXT_NO_TALK = 91200060,
    TEXT_MANAGE = 91200061,
};

constexpr Size WINDOW{820, 580};
constexpr Size CONTENT{760, 470};
constexpr float TABS = 150;
constexpr float FOOTER = 62;
constexpr float PARTNERS = 210; // width of the column with private talks
constexpr float MARGIN = 8;     // between the panel and the edges of a narrow screen

/// The scale at which the window, the tabs on its left and the close button on its right corner fit on the screen.
float scaleFor(float screenWidth)
{
    constexpr float CLOSE_BUTTON = 22; // its part outside the window
    return std::min(1.f, (screenWidth - 2 * MARGIN) / (TABS + WINDOW.w + CLOSE_BUTTON));
}

/// Further actions for a friend.
class ManagePanel : public LayerDialog
{
public:
    explicit ManagePanel(msg::FriendInfo data) : LayerDialog(data.name(), {360, 260}), data_(std::move(data)) {}
    void build() override
    {
        LayerDialog::build();
        auto button = [this](float y, int64_t title, std::function<void()> click) {
            kit::button(
                *bg, {.at = {bg->size.w / 2, y}}, text(title), kit::ButtonKind::Blue,
                [this, click] {
                    click();
                    close();
                },
                230);
        };
        button(160, TEXT_DELETE, [this] { app.friendsModel->cancelFriendCall(data_); });
        button(80, WORD_BAN, [this] { app.friendsModel->blackFriendCall(data_); });
    }

private:
    msg::FriendInfo data_;
};

}

FriendsPanel::FriendsPanel(const FriendsOpening& opening)
    : Node(vz::Stage::get().size), tab_(opening.tabIndex.value_or(List))
{
    takeLists(opening.serData);
}

/// Takes over the lists of a reply. The chat's model has them already, sorted by the players' ids.
void FriendsPanel::takeLists(const msg::FriendListRes& lists)
{
    auto& people = app.chatModel->friendsKVData();
    friends_ = people.friends;
    applicants_ = people.applys;
    blockedPlayers_ = people.blacks;
    app.friendsModel->setGetEnergyTime(lists.rest_get_energy_times());
}

void FriendsPanel::build()
{
    app.friendsModel->setPanel(this);
    add<MaskLayer>({.at = center(), .z = -1})->onClick = [this](Vec2 at) {
        if (!window_->covers(at))
            close();
    };
    addWindow();
    addTabs();
    content_ = frame_->add<Node>({.at = {(WINDOW.w - CONTENT.w) / 2, 34}, .anchor = {0, 0}},
                                 Size{CONTENT.w, CONTENT.h + FOOTER - 20});
    listenToAll();
    choose(tab_);
    window_->scale = {.4f, .4f};
    window_->run(vz::scaleTo(scaleFor(size.w), .25f, vz::Ease::BackOut));
}

/// Puts the window's frame in the middle of the screen. On a narrow screen it is further right, so that the tabs on its
/// left can be seen.
void FriendsPanel::addWindow()
{
    constexpr Size WITH_TABS{TABS + WINDOW.w, WINDOW.h};
    constexpr float FRAME_MIDDLE = TABS + WINDOW.w / 2;
    float x = std::max(size.w / 2, MARGIN + FRAME_MIDDLE * scaleFor(size.w));
    window_ = add<Node>({.at = {x, size.h / 2}, .anchor = {FRAME_MIDDLE / WITH_TABS.w, .5f}}, WITH_TABS);
    frame_ = kit::panel(*window_, {.at = {FRAME_MIDDLE, WINDOW.h / 2}}, WINDOW);
    kit::title(*frame_, {.at = {WINDOW.w / 2, WINDOW.h - 8}, .z = 5}, text(TEXT_FRIENDS));
    auto cross = frame_->add<vz::Button>({.at = {WINDOW.w - 6, WINDOW.h - 14}, .z = 6},
                                         vz::Button::Options{.picture = "ui/close", .sound = UI_EFFECT_MUSIC::CLOSE});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
}

void FriendsPanel::addTabs()
{
    float y = WINDOW.h - 90;
    for (auto [tab, title] : {std::pair(List, TEXT_FRIENDS), std::pair(Applications, TEXT_APPLICATIONS),
                              std::pair(BlackList, TEXT_BLACK), std::pair(Talk, TEXT_TALK)}) {
        auto button = window_->add({.at = {TABS / 2 + 4, y}, .z = -1}, kit::sideTab(text(title), TABS + 10));
        button->onClick = [this, tab = tab] { choose(tab); };
        dots_[tab] = kit::dot(*button);
        tabs_[tab] = button;
        y -= 76;
    }
}

void FriendsPanel::listenToAll()
{
    listen(app.events, CLOSE_FRIENDS_VIEW_EVENT, &FriendsPanel::close);
    closeWhenGoingHome(*this);
    listen(app.events, UPDATE_FRIENDS_LIST_FOR_NOTIFY, &FriendsPanel::onNotify);
    listen(app.events, OPEN_FRIEND_MANAGER_PENEL_EVENT, &FriendsPanel::openManagePanel);
    listen(app.events, OPEN_ENSURE_ABOUT_FRIEND_PANEL, [](const FriendQuestion& question) { confirmAction(question); });
    listen(app.events, OPEN_ADD_FRIENDS_DIALOG_EVENT, [this] { vz::make<AddFriendsDialog>()->open(this); });
    listenToGifts();
    listenToTalks();
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] {
        if (talk_) { // lines that were sent during a disconnection
            app.chatModel->pullMessageByType(scene::PRIVATE, partner_.owner(), partner_.robot());
            app.chatModel->chatReadCall(scene::PRIVATE, partner_.owner());
        }
        requestListsSoon(); // the same for requests and gifts
    });
}

void FriendsPanel::listenToGifts()
{
    auto refresh = [this] { tab_ == Talk ? showDots() : choose(tab_); }; // the player may be writing a message
    listen(app.events, UPDATE_AFTER_GIVE_ENERGY_EVENT, [this, refresh](int64_t owner) {
        if (friends_.contains(owner)) // they may not be friends any more
            friends_[owner].set_given(true);
        refresh();
    });
    listen(app.events, UPDATE_AFTER_GET_ENERGY_EVENT, [this, refresh](int64_t owner) {
        if (friends_.contains(owner))
            friends_[owner].set_gift(GIFT_TAKEN);
        refresh();
    });
    listen(app.events, UPDATE_BY_SEND_NERGY_NOTIFY, [this, refresh](const msg::FriendSendEnergyNotify& notice) {
        if (auto giver = friends_.find(notice.friend_owner()); giver != friends_.end())
            giver->second.set_gift(GIFT_WAITS);
        refresh();
    });
    listen(app.events, FRIEND_ONE_FOR_ENERGY_SUCCESS_EVENT, [this, refresh](const msg::OnekeyFriendEnergyRes& reply) {
        for (int64_t id : reply.send_ids())
            if (friends_.contains(id))
                friends_[id].set_given(true);
        markTakenGifts(reply.energy());
        refresh();
    });
}

/// The server only tells how much energy it has taken from all friends together. It takes their gifts in the order of
/// their ids, which is that of `friends_`: so these are the first gifts that wait.
void FriendsPanel::markTakenGifts(int64_t energy)
{
    int64_t energyOfOne = std::max<int64_t>(1, app.friendsModel->getEnergyInfo().amount);
    int64_t taken = energy / energyOfOne;
    for (auto& [id, one] : friends_)
        if (one.gift() == GIFT_WAITS && taken-- > 0)
            one.set_gift(GIFT_TAKEN);
}

void FriendsPanel::listenToTalks()
{
    listen(app.events, CHAT_PRIVATE_HAVE_NEW_MESSAGE_EVENT, &FriendsPanel::onNewLines);
    listen(app.events, CHAT_PULL_PRIVATE_MESSAGE_SUCCES_EVENT, &FriendsPanel::showLines);
    listen(app.events, UPDATE_AFTER_CHANGE_RECENTLY_CHAT_LIST, &FriendsPanel::updateRecentlyList);
    listen(app.events, FRIEND_RENDER_CLICK_EVENT, [this](const FriendChoice& choice) { talkTo(choice.data); });
}

/// Adds new private lines to the open talk. For lines of other talks, the tab gets a red dot.
void FriendsPanel::onNewLines(const TalkLines& lines)
{
    auto isFromOtherTalk = [this](auto& line) {
        return line.sender().id() != partner_.owner() && line.sender().id() != app.role().getRoleId();
    };
    auto elsewhere = static_cast<int>(std::ranges::count_if(lines, isFromOtherTalk));
    int inThisTalk = lines.size() - elsewhere;
    if (elsewhere > 0)
        dots_[Talk]->visible = true;
    if (tab_ == Talk && !talk_) // there was no talk yet: opens this one
        return choose(Talk);
    showPartners();
    if (inThisTalk > 0)
        addToTalk(inThisTalk);
}

/// Lets the model show nothing in this panel any more.
void FriendsPanel::detachFromModel()
{
    bool isModelsPanel = app.friendsModel && app.friendsModel->panel() == this; // a newer panel may have replaced it
    if (isModelsPanel)
        app.friendsModel->setPanel(nullptr);
}

void FriendsPanel::update(const FriendsOpening& opening)
{
    takeLists(opening.serData);
    if (opening.tabIndex || !talk_)
        return choose(opening.tabIndex.value_or(tab_));
    showPartners(); // the player may be writing a message
    showDots();
}

/// Lets the window shrink and disappear. The model shows nothing in it meanwhile.
void FriendsPanel::close()
{
    if (isClosing_)
        return;
    isClosing_ = true;
    detachFromModel();
    window_->stopActions();
    window_->run(seq(vz::scaleTo(1.1f, .05f), vz::scaleTo(0, .15f), vz::call([this] { remove(); })));
}

void FriendsPanel::choose(int tab)
{
    float offset = rows_ && tab == tab_ ? rows_->offset() : 0; // a refreshed list keeps its place
    tab_ = tab;
    for (auto& [place, button] : tabs_)
        kit::styleTab(*button, place == tab);
    content_->removeChildren();
    if (tab != Talk)
        partner_.Clear();
    switch (tab) {
    case Applications:
        showApplications();
        break;
    case BlackList:
        showBlackList();
        break;
    case Talk:
        showTalk();
        break;
    default:
        showFriends();
    }
    if (rows_)
        rows_->setOffset(offset);
    showDots();
}

void FriendsPanel::showDots()
{
    bool hasGift = std::ranges::any_of(friends_, [](auto& one) { return one.second.gift() == GIFT_WAITS; });
    bool mayTakeMore = app.friendsModel->getGetEnergyTime() > 0;
    dots_[List]->visible = hasGift && mayTakeMore;
    dots_[Applications]->visible = !applicants_.empty();
    dots_[BlackList]->visible = false;
    auto partners = app.chatModel->getRecentlyData();
    dots_[Talk]->visible =
        std::ranges::any_of(partners, [this](auto& one) { return one.talk_new() && one.owner() != partner_.owner(); });
}

// --- lists

void FriendsPanel::showPeople(const People& people, int64_t whenEmpty,
                              const std::function<void(FriendRow&, const msg::FriendInfo&, int)>& addButtons)
{
    Size view{CONTENT.w, CONTENT.h - 20};
    auto grid = content_->add<vz::GridView<msg::FriendInfo>>(
        {.at = {0, FOOTER}, .anchor = {0, 0}}, vz::GridOptions{.view = view, .cell = {view.w, FriendRow::HEIGHT}},
        [addButtons, view](const msg::FriendInfo& one, int index) {
            auto row = vz::make<FriendRow>(one, view.w);
            addButtons(*row, one, index);
            return row;
        });
    grid->fill(std::views::values(people));
    rows_ = grid;
    if (people.empty())
        kit::label(*content_, {.at = content_->center()}, text(whenEmpty), style::LABEL.sized(20));
}

static void addFriendButtons(FriendRow& row, const msg::FriendInfo& one, int index)
{
    auto& model = *app.friendsModel;
    row.addButton(TEXT_MANAGE, [&model, one, index] { model.openManagePanel(one, index); });
    row.addButton(one.given() ? TEXT_GIVEN : TEXT_GIVE, [&model, one] { model.requestGiveEnergy(one.owner()); })
        ->setEnabled(!one.given());
    if (one.gift() != GIFT_NONE)
        row.addButton(
               one.gift() == GIFT_TAKEN ? TEXT_TAKEN : TEXT_TAKE,
               [&model, one] { model.requestGetEnergy(one.owner()); }, kit::ButtonKind::SmallYellow)
            ->setEnabled(one.gift() == GIFT_WAITS);
}

void FriendsPanel::showFriends()
{
    auto& model = *app.friendsModel;
    showPeople(friends_, TEXT_NO_FRIENDS, addFriendButtons);
    kit::label(*content_, {.at = {10, 38}, .anchor = {0, .5f}},
               text(TEXT_COUNT, {friends_.size(), model.getMaxFriendNum()}), style::LABEL);
    kit::label(*content_, {.at = {10, 12}, .anchor = {0, .5f}}, text(TEXT_GIFTS_LEFT, {model.getGetEnergyTime()}),
               style::LABEL.sized(16));
    kit::button(
        *content_, {.at = {CONTENT.w - 300, 24}}, text(WORD_FIND_FRIENDS), kit::ButtonKind::Blue,
        [&model] { model.openAddFriendDialog(); }, 170);
    auto all = kit::button(
        *content_, {.at = {CONTENT.w - 100, 24}}, text(TEXT_GIVE_AND_TAKE), kit::ButtonKind::Yellow,
        [&model] { model.requestOneForEnergy(); }, 190);
    auto canGiveOrTake = [mayTakeMore = model.getGetEnergyTime() > 0](auto& one) {
        return !one.second.given() || (mayTakeMore && one.second.gift() == GIFT_WAITS);
    };
    all->gray = std::ranges::none_of(friends_, canGiveOrTake); // a tap still says that there is nothing
    if (friends_.empty())
        all->setEnabled(false); // the text in the empty list says why
}

/// Gives the player a moment when a row shows somebody else than before: he may just be accepting the former one.
void FriendsPanel::ignoreLateTapsOnOthers()
{
    auto ids = std::views::keys(applicants_);
    auto [before, now] = std::ranges::mismatch(shownApplicants_, ids); // the first row that has changed
    bool showsSomebodyElse = before != shownApplicants_.end() && now != ids.end();
    if (showsSomebodyElse)
        ignoreLateTaps(*this, size);
    shownApplicants_.assign(ids.begin(), ids.end());
}

void FriendsPanel::showApplications()
{
    auto& model = *app.friendsModel;
    showPeople(applicants_, TEXT_NO_APPLICATIONS, [&model](FriendRow& row, const msg::FriendInfo& one, int) {
        row.addButton(
            WORD_ACCEPT, [&model, one] { model.treateApple(one.owner(), ACCEPT_FRIEND); },
            kit::ButtonKind::SmallYellow);
        row.addButton(WORD_REFUSE, [&model, one] { model.treateApple(one.owner(), REFUSE_FRIEND); });
    });
    ignoreLateTapsOnOthers();
    if (applicants_.empty())
        return;
    kit::button(*content_, {.at = {CONTENT.w - 100, 24}}, text(TEXT_ACCEPT_ALL), kit::ButtonKind::Yellow,
                [this, &model] {
                    std::vector<int64_t> ids;
                    for (auto& [id, one] : applicants_)
                        ids.push_back(id);
                    model.batchDealFriendsApply(ids, ACCEPT_FRIEND);
                });
}

void FriendsPanel::showBlackList()
{
    showPeople(blockedPlayers_, TEXT_NO_BLACK, [](FriendRow& row, const msg::FriendInfo& one, int) {
        row.addButton(TEXT_FORGIVE, [one] { app.friendsModel->removeFromBlackCall(one, one.robot()); });
    });
}

/// Somebody has become a friend, an applicant, blocked, or a stranger: moves the player to the list for it.
void FriendsPanel::onNotify(const msg::FriendNotify& notice)
{
    int64_t id = notice.friend_owner();
    msg::FriendInfo one;
    for (auto people : {&friends_, &applicants_, &blockedPlayers_})
        if (auto found = people->find(id); found != people->end()) {
            one = found->second;
            people->erase(found);
        }
    one.set_owner(id);
    one.set_district(app.role().getDistrict());
    one.set_name(notice.friend_name());
    one.set_avatar(notice.friend_avatar());
    one.set_level(notice.friend_level());
    one.set_status(notice.new_status());
    if (notice.new_status() == Relation::Friend)
        friends_[id] = one;
    else if (notice.new_status() == Relation::HasAsked)
        applicants_[id] = one;
    else if (notice.new_status() == Relation::Black)
        blockedPlayers_[id] = one;
    app.chatModel->setFriendsKVData({friends_, blockedPlayers_, applicants_});
    tab_ == Talk ? showPartners() : choose(tab_);
    showDots();
    bool isPowerMissing = one.ability() == 0; // notifications don't have it
    if (isPowerMissing && notice.new_status() != Relation::Stranger)
        requestListsSoon();
}

void FriendsPanel::requestListsSoon()
{
    requestTimer_ = after(1, [this] {
        if (isClosing_)
            return;
        if (tab_ == Talk)
            return requestListsSoon(); // the player may be writing a message
        app.friendsModel->requestMainData();
    });
}

void FriendsPanel::openManagePanel(const FriendChoice& choice)
{
    vz::make<ManagePanel>(choice.data)->open(this);
}

void FriendsPanel::confirmAction(const FriendQuestion& question)
{
    constexpr int64_t WORDS[] = {TEXT_ASK_DELETE, WORD_ASK_BAN, TEXT_ASK_FORGIVE}; // by type, which counts from 1
    auto answer = [question] {
        auto& model = *app.friendsModel;
        if (question.type == FriendQuestion::Delete)
            model.requestCancleFriend(question.data);
        else if (question.type == FriendQuestion::Black)
            model.requestBlackFriend(question.data, question.isRobot);
        else
            model.requestRmoveBlack(question.data, question.isRobot);
    };
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(WORD_TIP),
                                                  .alertTxt = text(WORDS[question.type - 1], {question.data.name()}),
                                                  .okFun = answer})
        ->open();
}

// --- private talks

/// The column with the player's partners, and the talk with the chosen one. If none is chosen, it's the first.
void FriendsPanel::showTalk()
{
    auto partners = app.chatModel->getRecentlyData();
    partners_ = content_->add<vz::ScrollView>({.at = {0, 0}, .anchor = {0, 0}}, Size{PARTNERS, content_->size.h});
    if (partners.empty()) {
        kit::label(*content_, {.at = content_->center()}, text(TEXT_NO_TALK), style::LABEL.sized(20));
        return;
    }
    if (!vz::contains(partners, partner_.owner(), &msg::FriendInfo::owner))
        partner_ = partners.front();
    showPartners();
    openTalk();
}

/// Shows the lines of the talk with `partner_` and the field for the player's own words, and asks for older lines.
void FriendsPanel::openTalk()
{
    Size talk{CONTENT.w - PARTNERS - 12, content_->size.h - chat::TalkInput::HEIGHT - 4};
    auto field = kit::field(*content_, {.at = {PARTNERS + 12, chat::TalkInput::HEIGHT + 4}, .anchor = {0, 0}}, talk);
    talk_ = field->add<chat::TalkList>({.at = field->center(), .anchor = {.5f, .5f}}, Size{talk.w - 8, talk.h - 8});
    content_->add<chat::TalkInput>(
        {.at = {PARTNERS + 12, -6}, .anchor = {0, 0}}, talk.w, partner_.owner(), [this](const std::string& words) {
            app.chatModel->sendeMessage(scene::PRIVATE, NOTICE_ENTRY_TEXT, {words},
                                        {.receiver = partner_.owner(), .robot = partner_.robot()});
        });
    showLines();
    app.chatModel->pullMessageByType(scene::PRIVATE, partner_.owner(), partner_.robot());
    if (partner_.talk_new())
        app.chatModel->chatReadCall(scene::PRIVATE, partner_.owner());
}

/// The column with the players to whom there is a private talk.
void FriendsPanel::showPartners()
{
    constexpr float ROW = 70;
    if (!partners_)
        return;
    auto partners = app.chatModel->getRecentlyData();
    partners_->content()->removeChildren();
    partners_->setContentSize({PARTNERS, std::max(partners_->size.h, ROW * static_cast<float>(partners.size()))});
    float y = partners_->content()->size.h - ROW / 2;
    for (auto& one : partners) {
        bool isChosen = one.owner() == partner_.owner();
        auto row = partners_->content()->add<vz::Button>(
            {.at = {PARTNERS / 2, y}},
            vz::Button::Options{.picture = isChosen ? "ui/row_list_mine" : "ui/row_list_plain",
                                .size = {PARTNERS - 6, ROW - 6}});
        constexpr int NO_INDEX = 0;
        row->onClick = [one] { app.friendsModel->firendRenderClickCall(one, NO_INDEX); }; // calls `talkTo`
        row->face()->add<PlayerHeadIcon>({.at = {36, row->center().y}},
                                         PlayerHeadIcon::Data{one.avatar(), one.frame(), one.level()}, 52.f);
        fitName(*kit::label(*row->face(), {.at = {68, row->center().y}, .anchor = {0, .5f}}, one.name(), style::PAPER),
                104, 12);
        if (one.talk_new() && !isChosen)
            kit::dot(*row);
        // Taps beside it are meant for the row: they open the talk instead of ending it.
        auto away = row->add<vz::Button>({.at = {row->size.w - 20, row->center().y}, .scale = .5f},
                                         vz::Button::Options{.picture = "ui/close"});
        away->onClick = [one] { app.chatModel->removeRecentlyForData(one, one.robot()); };
        y -= ROW;
    }
}

void FriendsPanel::showLines()
{
    if (talk_)
        talk_->show(app.chatModel->getChatMessageByType(scene::PRIVATE, partner_.owner()), text(WORD_NOTHING_SAID));
}

void FriendsPanel::talkTo(const msg::FriendInfo& partner)
{
    partner_ = partner;
    choose(Talk);
}

void FriendsPanel::addToTalk(int added)
{
    if (!talk_)
        return;
    talk_->update(app.chatModel->getChatMessageByType(scene::PRIVATE, partner_.owner()), added);
    app.chatModel->chatReadCall(scene::PRIVATE, partner_.owner());
}

/// Called when the player wants to talk to somebody, whom the model has just made the first partner in the list.
void FriendsPanel::privateChatCall()
{
    auto partners = app.chatModel->getRecentlyData();
    if (!partners.empty())
        talkTo(partners.front());
}

/// A partner has been removed. It may be the one whose talk is open, so the talk is built anew, too.
void FriendsPanel::updateRecentlyList()
{
    if (tab_ == Talk)
        choose(Talk);
}

}
