#include "app/views/home/HomeView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/guide.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guide.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/profile.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/notice/NoticeModel.h"
#include "app/rules/reddots.h"
#include "app/rules/vip.h"
#include "app/views/common/LevelUpPanel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "app/views/home/FunctionOpen.h"
#include "app/views/home/FunctionWidget.h"
#include "app/views/home/NoticeView.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

static const vz::RegisterScreen<home::HomeView> registration{HOME_VIEW};

namespace home {

using vz::Size;
using vz::Vec2;

namespace {

/// The icons in these places stay while others come and go. The other places are simply rebuilt when functions may have
/// opened or ended.
constexpr int64_t LASTING_PLACES[] = {HOME_LEFT, HOME_LEFT_SECOND, HOME_CORNER, HOME_BAR_LEFT, HOME_BAR_RIGHT};
/// Here the icon of an announced function flies in, and the others make room.
constexpr int64_t ARRIVAL_PLACES[] = {HOME_LEFT, HOME_LEFT_SECOND, HOME_ACTIVITIES, HOME_BAR_LEFT, HOME_BAR_RIGHT};
constexpr int ACTIVITIES_IN_A_ROW = 7;
constexpr float PLATE = 240; // width of the plate behind name and power

/// Steps of the tutorial that point at icons of this screen.
const std::vector<std::pair<int64_t, std::vector<int64_t>>> GUIDE_LIST{
    {FUNCTION_LEVEL,
     {9910, 10002, 10004, 10015, 10020, 10050, 10080, 10152, 10161, 10163, 10300, 20060, 20980, 900040, 900051, 900090,
      900130}},
    {FUNCTION_HERO,
     {10010, 10157, 10170, 10210, 10250, 20000, 20002, 20471, 20640, 20690, 20800, 20920, 900010, 900120, 30000}},
    {FUNCTION_CARD, {10090, 10160, 21090, 1001}},
    {FUNCTION_AWAKEN_BOX, {20840}},
    {FUNCTION_TASK, {20070, 20110}},
    {FUNCTION_TRAIN, {20210, 20330, 20450, 20480, 20590, 20730, 20770, 20880, 21000, 21040, 20775, 31001, 30100}},
    {FUNCTION_FETTER, {1000}},
    {FUNCTION_REBIRTH, {19000, 20560, 1400}},
    {FUNCTION_SOCIATY, {20580, 20860}},
    {FUNCTION_SHOP_PANEL, {10159}},
    {FUNCTION_LINE, {10130, 20002, 30001, 1005}},
    {FUNCTION_ANGLE, {40010}},
    {FUNCTION_DRAGON_SOUL, {41010}},
    {FUNCTION_PVP_SELECT, {41050}},
};
/// Steps of the tutorial: the smith can be called, has joined, is in the line-up.
constexpr int64_t CALL_SMITH = 20000, SMITH_IS_HERE = 20010, AFTER_SMITH = 20060;
/// Later steps: another hero can be called; the line-up has a free place.
constexpr int64_t CALL_NEXT = 30000, FILL_PLACE = 30001;
constexpr int64_t SMITH = HERO_ENTRY_OSGRAVE;
}

void HomeView::build()
{
    town_ = add<Town>({.anchor = {0, 0}});
    // Taps on the palace do nothing.
    auto palace =
        add<vz::ColorRect>({.at = {size.w / 2, size.h / 2}, .anchor = {.5f, 0}}, Size{500, 250}, vz::Color(0, 0, 0, 0));
    palace->touchable = true;
    palace->onTouch = [](const vz::Touch&) { return true; };
    Node* footer = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", Size{size.w, 84});
    hiddenInStories_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    // The resources leave room on the left for the player's head, and on the right where other screens have their back
    // button: who taps that once too often mustn't buy anything.
    constexpr float HEAD = 300, BACK_BUTTON = 66;
    hiddenInStories_->add<ResWidgetGroup>({.at = {size.w - BACK_BUTTON, size.h - 32}, .z = 5})
        ->showRes({ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY, ITEM_VITALITY_ENTRY, ITEM_ENERGY_ENTRY}, HEAD);
    showHead();
    hiddenInStories_->add<SimpleChatPanel>({.at = {9, 104}, .anchor = {0, 0}, .z = 1}, Size{290, 56});
    for (int64_t place : {HOME_LEFT, HOME_LEFT_SECOND, HOME_ACTIVITIES, HOME_RIGHT})
        bars_[place] = hiddenInStories_->add<Node>({.anchor = {0, 0}}, size);
    for (int64_t place : {HOME_CORNER, HOME_BAR_LEFT, HOME_BAR_RIGHT}) // these stay, like the footer below them
        bars_[place] = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    listen(app.events, CHAT_PANEL_SHOWN, [this, footer](bool isShown) {
        for (Node* node : {hiddenInStories_, bars_[HOME_CORNER], bars_[HOME_BAR_LEFT], bars_[HOME_BAR_RIGHT], footer})
            node->run(isShown ? vz::fadeOut(.2f) : vz::fadeIn(.2f));
    });
    for (int64_t place : LASTING_PLACES)
        buildBar(place);
    refreshBars(); // builds the other places, too
    addHint();
    listenToEvents();
}

/// The arrow that shows an idle player the way to the campaign.
void HomeView::addHint()
{
    constexpr int64_t TEXT_HINT = 48612;
    hint_ = add<vz::NinePatch>({.at = {size.w - 110, 214}, .z = 2}, "ui/inset", Size{190, 44});
    kit::label(*hint_, {.at = hint_->center()}, text(TEXT_HINT), style::LABEL.sized(16));
    auto arrow = hint_->add<vz::Sprite>({.at = {95, -20}}, "ui/arrow_down");
    arrow->run(vz::forever(vz::seq(vz::moveBy({0, -12}, 1), vz::moveBy({0, 12}, 1))));
    hint_->visible = false;
}

void HomeView::listenToEvents()
{
    listen(app.events, LINE_CHANGE, [this](const LineChange& change) {
        bool isMainLineup = change.lineType == FIGHT_TYPE_LEVEL;
        hasLineupChanged_ |= isMainLineup;
    });
    listen(app.events, PLAYER_INFO_CHANGED, &HomeView::updatePanel);
    listen(app.events, PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT, &HomeView::updatePanel);
    // The figures' names show their grades.
    listen(app.events, HEROES_CHANGED, [this] { town_->updateNames(); });
    listen(app.events, HOME_VIEW_RED_POT_REFRESH, [this] { town_->updateNames(); }); // comes after upgrades, too
    listen(app.events, HERO_TRANSFORM_SUCCESS, [this] { town_->heroTransform(); });
    listen(app.events, FUNCTION_OPEN_ACTION, &HomeView::showNewFunction);
    listen(app.events, GUIDE_STEP_COMPLETE, &HomeView::onGuideStepComplete);
    listen(app.events, OPEN_FUNCTION, &HomeView::openFunction);
    listen(app.events, TEAM_UP_SHOW_PANEL_CLOSE_EVENT, &HomeView::showNextNotice); // the celebration of a new level
    for (auto& event :
         {LEVEL_UP_EVENTS, REFRESH_HOME_LEFT_BTNS, RESOURCE_REGAIN_FINISH, LIMITED_TIMED_GOD_BACK_CALL_EVENT})
        listen(app.events, event, &HomeView::refreshBars);
    listen(app.events, UPDATE_ACTIVITY_ICON_EVENT, [this](const FunctionSwitch&) { refreshBars(); });
    listen(app.events, HOME_HIDE_FUNC, [this] {
        if (auto preview = icon(FUNCTION_FUNCTION_ADVANCE)) // the preview of functions that will open
            preview->visible = false;
    });
    listen(app.events, GET_PAY_BACK_AWARD, &HomeView::onRefundClaimed);
}

// --- the player

void HomeView::showHead()
{
    auto head = hiddenInStories_->add<vz::Button>(
        {.at = {4, size.h - 4}},
        vz::Button::Options{.picture = "", .size = {290, 100}, .sound = UI_EFFECT_MUSIC::PLAYER_ICON});
    head->anchor = {0, 1};
    head->onClick = [] { app.scene->openPanel(PLAYER_INFO_SET_PANEL); };
    auto& face = *head->face();
    auto plate = face.add<vz::NinePatch>({.at = {47, 62}, .anchor = {0, .5f}, .z = -1}, "ui/inset", Size{PLATE, 68});
    plate->opacity = .85f;
    auto icon = PlayerHeadIcon::mine(88);
    icon->touchable = false;
    face.add({.at = {48, 52}, .z = 1}, icon);
    name_ = kit::label(face, {.at = {104, 74}, .anchor = {0, .5f}}, "", style::LABEL);
    power_ = kit::label(face, {.at = {104, 46}, .anchor = {0, .5f}}, "",
                        style::LABEL.sized(18).colored(vz::Color(0xffe98a)));
    experience_ = kit::bar(face, {.at = {48, 4}, .z = 2}, kit::Bar::Experience, {88, 10});
    auto vip = face.add<vz::Button>({.at = {10 + PLATE, 46}, .z = 2},
                                    vz::Button::Options{.picture = "ui/ribbon_tag_red", .size = {66, 28}});
    vip->onClick = [] { gotoRecharge(RECHARGE_VIP); };
    vip_ = kit::label(*vip->face(), {.at = vip->face()->center()}, "", style::LABEL.sized(15));
    updatePanel();
}

void HomeView::updatePanel()
{
    auto& role = *app.roleModel;
    name_->setText(role.getNickName());
    name_->shrinkTo(PLATE - 66, 11);
    power_->setText(text(WORD_POWER) + " " + std::to_string(role.getTotalAbility()));
    power_->shrinkTo(PLATE - 130, 11); // beside the VIP level
    vip_->setText(fmt::format("VIP{}", role.getVip()));
    auto level = app.configUtils->getPlayerInfo(role.getRoleLevel());
    auto needed = static_cast<float>(level ? std::max<int64_t>(level->need_exp(), 1) : 1);
    experience_->setPercent(100 * static_cast<float>(role.getRoleExp()) / needed);
}

/// The new power arrives from the server a little later than the new line-up, so it is computed here.
void HomeView::updateTeamAbility()
{
    int64_t power = 0;
    for (int64_t entry : app.roleModel->getLineInfo())
        if (auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr)
            power += hero->ability();
    power_->setText(text(WORD_POWER) + " " + std::to_string(power));
}

// --- the icons

FunctionWidget* HomeView::icon(int64_t function) const
{
    for (auto& [place, bar] : bars_)
        for (auto icon : iconsOf(place))
            if (icon->row().entry() == function)
                return icon;
    if (functionPanel_)
        return dynamic_cast<FunctionWidget*>(functionPanel_->find([&](Node& node) {
            auto icon = dynamic_cast<FunctionWidget*>(&node);
            return icon && icon->row().entry() == function;
        }));
    return nullptr;
}

std::vector<FunctionWidget*> HomeView::iconsOf(int64_t place) const
{
    std::vector<FunctionWidget*> icons;
    for (auto& child : bars_.at(place)->children())
        icons.push_back(static_cast<FunctionWidget*>(child.get()));
    std::ranges::stable_sort(icons, {}, [](auto icon) { return icon->row().pos_id(); });
    return icons;
}

/// Functions that belong to a panel aren't shown on the home screen itself.
bool HomeView::isShowFuncIcon(const table::Function& function) const
{
    return function.father_id() == 0 && !FunctionModel::isHidden(function.entry()) &&
           app.roleModel->isOpen(function.entry());
}

static bool isWorldCupOpen()
{
    auto times = app.configUtils->getVariable("WORLDCAP_OPEN_TIME").numbers(); // begin and end
    auto now = static_cast<double>(vz::Clock::get().serverTime());
    return times.size() > 1 && times[0] <= now && now <= times[1];
}

/// The server switches the icons of some activities on and off, by numbers that it sends like those of red dots.
static bool isSwitchedOnByServer(int64_t activity)
{
    bool hasDot = activity != FUNCTION_KFJJ; // the growth fund has none, so the dot's number is free for the icon
    return app.roleModel->redDot(hasDot ? activity + proto::ICON_SHOWN_OFFSET : activity) == 1;
}

/// Whether the icon of an activity is on the home screen now. Besides what all icons need, some have a condition of
/// their own.
bool HomeView::isActivityShown(const table::Function& function) const
{
    if (!isShowFuncIcon(function)) // the condition for all icons
        return false;
    auto& role = *app.roleModel;
    int64_t entry = function.entry();
    switch (entry) {
    case FUNCTION_RESOURCE_REGAIN: // missed prizes
        return role.getRecoveryFlag();
    case FUNCTION_GIFT_PACK:
        return role.isActivityGiftPackOpen();
    case FUNCTION_FIRST_PAY:
    case FUNCTION_LJDL: // prizes for days of login
    case FUNCTION_KFJJ: // the growth fund
        return isSwitchedOnByServer(entry);
    case FUNCTION_WORLDCUP:
        return isWorldCupOpen();
    default:
        return role.isRunningIfTimed(entry);
    }
}

/// The two columns on the left stand side by side. Once one of them has no more icons, those of the other fill the rows
/// below.
Vec2 HomeView::slotOnLeft(int64_t place, int index) const
{
    constexpr float STEP = 90, ROOM = 270;
    auto first = static_cast<int>(bars_.at(HOME_LEFT)->children().size());
    auto second = static_cast<int>(bars_.at(HOME_LEFT_SECOND)->children().size());
    int column = place == HOME_LEFT_SECOND, row = index;
    int pairs = std::min(first, second); // rows with one icon of each column
    if (index >= pairs) {                // the rest of the longer column stands below them, two in a row
        int further = index - pairs;
        column = further % 2;
        row = pairs + further / 2;
    }
    int rows = (first + second + 1) / 2;
    float step = std::min(STEP, ROOM / static_cast<float>(std::max(1, rows - 1)));
    return {47 + 78 * static_cast<float>(column), 488 - step * static_cast<float>(row)};
}

/// Below the activities: as many as fit above the corner, then a second column.
Vec2 HomeView::slotOnRight(int index) const
{
    constexpr float STEP = 92, LOWEST = 216;
    auto rows = (bars_.at(HOME_ACTIVITIES)->children().size() + ACTIVITIES_IN_A_ROW - 1) / ACTIVITIES_IN_A_ROW;
    float top = size.h - 108 - 80 * static_cast<float>(rows);
    int inColumn = std::max(1, static_cast<int>((top - LOWEST) / STEP) + 1);
    return {size.w - 50 - 84 * static_cast<float>(index / inColumn), top - STEP * static_cast<float>(index % inColumn)};
}

/// Where an icon stands that is at this index among the icons of its place.
Vec2 HomeView::slotOf(int64_t place, int index) const
{
    auto i = static_cast<float>(index);
    switch (place) {
    case HOME_LEFT:
    case HOME_LEFT_SECOND:
        return slotOnLeft(place, index);
    case HOME_ACTIVITIES: { // rows that begin at the right
        auto row = static_cast<float>(index / ACTIVITIES_IN_A_ROW);
        auto column = static_cast<float>(index % ACTIVITIES_IN_A_ROW);
        return {size.w - 50 - 82 * column, size.h - 98 - 80 * row};
    }
    case HOME_RIGHT:
        return slotOnRight(index);
    case HOME_CORNER:
        return {size.w - 104, 86};
    case HOME_BAR_LEFT:
        return {62 + 108 * i, 50};
    default: // HOME_BAR_RIGHT, which begins at the right
        return {size.w - 262 - 108 * i, 50};
    }
}

FunctionWidget* HomeView::addIcon(const table::Function& function, int64_t place)
{
    int z = -static_cast<int>(function.pos_id()); // in a full column icons overlap: the first lies on top
    auto icon = bars_[place]->add<FunctionWidget>({.z = z}, function, place);
    icon->onClick = [this, entry = function.entry()] { openFunction(entry); };
    return icon;
}

/// Rebuilds the icons only if others are to be shown: the tutorial may point at one of them.
void HomeView::buildBar(int64_t place)
{
    std::vector<const table::Function*> shown;
    for (auto row : FunctionModel::getConfigsWithType(place))
        if (place == HOME_ACTIVITIES ? isActivityShown(*row) : isShowFuncIcon(*row))
            shown.push_back(row);
    if (!std::ranges::equal(iconsOf(place), shown, {}, [](auto icon) { return &icon->row(); })) {
        bars_[place]->removeChildren();
        for (auto row : shown)
            addIcon(*row, place);
    }
    placeIcons(place);
}

void HomeView::placeIcons(int64_t place)
{
    int count = 0;
    for (auto icon : iconsOf(place))
        icon->position = slotOf(place, count++);
}

/// Adds and removes the icons of functions that open and end without an announcement. `flyIn` adds the others.
void HomeView::updateUnannounced(int64_t place)
{
    for (auto row : FunctionModel::getConfigsWithType(place)) {
        if (FunctionModel::isAnnounced(*row))
            continue;
        bool shows = isShowFuncIcon(*row);
        auto there = icon(row->entry());
        if (shows && !there)
            addIcon(*row, place);
        else if (!shows && there)
            there->remove();
    }
}

/// Updates the icons after functions may have opened or ended.
void HomeView::refreshBars()
{
    buildBar(HOME_ACTIVITIES);
    buildBar(HOME_RIGHT);
    for (int64_t place : LASTING_PLACES) // here icons stay, and those with an announcement come by `flyIn`
        updateUnannounced(place);
    for (int64_t place : LASTING_PLACES) // after all have been added, since the columns share their rows
        placeIcons(place);
    registerGuide();
}

// --- a new function

void HomeView::lockWhileMoving(double seconds)
{
    isMoving_ = true;
    enableTouch(false);
    delay(seconds, [this] {
        isMoving_ = false;
        enableTouch(true);
        showNextNoticeSoon();
    });
}

/// Shows where a new function is: its icon flies in, or a spark flies to the panel that contains it.
void HomeView::showNewFunction(const NewFunctionIcon& newIcon)
{
    auto done = [this, newIcon] {
        newIcon.callF(); // the tutorial may have waited for this
        showNextNoticeSoon();
    };
    auto row = app.configUtils->getFunctionByEntry(newIcon.entry);
    if (!row)
        return done();
    int64_t panelFunction = row->father_id(); // 0: the function has an icon on the home screen itself
    if (!panelFunction)
        return flyIn(*row, done);
    if (auto panelIcon = icon(panelFunction))
        return flyInto(*panelIcon, done);
    // The panel's own icon is new, too.
    auto parent = app.configUtils->getFunctionByEntry(panelFunction);
    parent ? flyIn(*parent, done) : done();
}

void HomeView::slideToPlaces(int64_t place, float seconds)
{
    int index = 0;
    for (auto icon : iconsOf(place))
        icon->run(vz::moveTo(slotOf(place, index++), seconds, vz::Ease::SineIn));
}

void HomeView::flyIn(const table::Function& function, std::function<void()> done)
{
    constexpr float FLIGHT = .3f, REST = .6f;
    int64_t place = function.pos_type();
    bool isThere = icon(function.entry()); // if this screen or the place was built after the function had opened
    bool fliesIn = vz::contains(ARRIVAL_PLACES, place);
    if (isThere || !fliesIn)
        return done();
    auto arriving = addIcon(function, place);
    arriving->position = center();
    lockWhileMoving(FLIGHT + REST);
    if (place == HOME_LEFT || place == HOME_LEFT_SECOND) { // these columns share their rows: both change
        slideToPlaces(HOME_LEFT, FLIGHT);
        slideToPlaces(HOME_LEFT_SECOND, FLIGHT);
    } else {
        slideToPlaces(place, FLIGHT);
    }
    delay(FLIGHT, [this, done] {
        registerGuide();
        done();
    });
}

/// A spark flies to the icon of the panel that contains the function. The icon rocks, then the panel opens.
void HomeView::flyInto(FunctionWidget& panelIcon, std::function<void()> done)
{
    constexpr float FLIGHT = .5f, ROCK = .08f, REST = .6f;
    int64_t panel = panelIcon.row().entry();
    auto spark = add<vz::Effect>({.at = center(), .z = 99}, "particle/particle_touch.plist");
    spark->play("effect", vz::LOOPS);
    lockWhileMoving(FLIGHT + 7 * ROCK + REST);
    spark->run(vz::seq(vz::moveTo(panelIcon.position, .3f), vz::wait(FLIGHT - .3f), vz::removeSelf()));
    delay(FLIGHT, [this, panel, done] {
        auto rocking = icon(panel);
        if (!rocking)
            return done();
        rocking->run(vz::seq(vz::rotateTo(8, ROCK), vz::rotateTo(-8, ROCK), vz::rotateTo(8, ROCK),
                             vz::rotateTo(-8, ROCK), vz::rotateTo(8, ROCK), vz::rotateTo(-8, ROCK),
                             vz::rotateTo(0, .1f)));
        delay(7 * ROCK, [this, panel, done] {
            bool isOpen = openPanel_ == panel && functionPanel_;
            if (!isOpen) // otherwise this would close it
                showFunctionPanel(panel);
            done();
        });
    });
}

// --- coming and going

void HomeView::showUIMove(bool shows)
{
    hiddenInStories_->visible = shows;
}

/// Called when the player comes to this screen, for the first time or back from another one.
void HomeView::onFocus()
{
    if (functionPanel_)
        functionPanel_->remove();
    town_->showDecorates(Town::getBgType());
    enableTouch(false); // until `arrive` has updated the screen in the next frame
    delay(0, [this] { arrive(); });
    app.chatModel->setHomeStat(true); // hides the floating chat button: this screen has a chat panel of its own
    delay(1, [this] { openNoticeView(); });
    hintTimer_ = after(3, [this] { showHint(); });
}

/// Brings power, heroes and red dots up to date, then continues the tutorial.
void HomeView::arrive()
{
    if (std::exchange(hasLineupChanged_, false))
        updateTeamAbility();
    else
        updatePanel();
    town_->createHeroList();
    app.events.dispatch(HOME_VIEW_ON_FOCUS);
    enableTouch(true);
    if (isNew_ && startTownStory())
        return showUIMove(false); // until the story has ended
    if (isNew_)
        app.chatModel->pullAllMessages();
    showUIMove(true);
    registerGuide();
    checkShowGuide();
}

double HomeView::onLoseFocus()
{
    hintTimer_.stop();
    hint_->visible = false;
    app.chatModel->setHomeStat(false);
    isNew_ = false; // from now on the player comes back to it
    isMoving_ = false;
    constexpr double TWO_FRAMES = .034; // the next screen covers it by then
    return TWO_FRAMES;
}

/// Continues after an announcement: with the tutorial, or with an operators' notice.
void HomeView::showNextNotice()
{
    checkShowGuide();
    openNoticeView();
}

/// The same after a moment in which another new icon can begin to move. Then it waits for that one.
void HomeView::showNextNoticeSoon()
{
    delay(.1, [this] { showNextNotice(); });
}

/// Whether a notice may cover the screen now: not for new players, and not while something else wants their attention.
bool HomeView::canShowNotice() const
{
    constexpr int64_t FROM_LEVEL = 9;
    bool isLessonDue = app.guideModel->isOnGuiding2(); // of the main guide, or one that the server has asked for
    bool isLessonShown = app.guideModel->activeStep(); // also an optional one
    bool isAnnouncing = isMoving_ || notice_ || FunctionOpen::isShown() || app.roleModel->getLevelUpFlag();
    return !isLessonDue && !isLessonShown && !isAnnouncing && app.roleModel->getRoleLevel() >= FROM_LEVEL &&
           app.scene->getTopView() == this;
}

/// Shows the operators' notices one by one. If the player follows one, the next appears after coming back.
void HomeView::openNoticeView()
{
    constexpr int ABOVE_PANELS = 100002;
    if (!canShowNotice())
        return;
    auto notice = app.noticeModel->getNoticeData();
    if (notice.id().empty()) // there are no more
        return;
    auto view = add<NoticeView>({.anchor = {0, 0}, .z = ABOVE_PANELS}, notice);
    notice_ = view;
    view->setCloseCallback([this, view] {
        view->vanish([this, view] {
            view->remove();
            nextFrame([this] { openNoticeView(); }); // by then `notice_` is empty
        });
    });
    view->setClickCallback([this, view](const std::string& action) {
        view->remove();
        auto parts = vz::split(action, ":");
        if (parts.size() > 1 && parts[0] == "function")
            openFunction(static_cast<int64_t>(vz::toNumber(parts[1]).value_or(0)));
    });
}

void HomeView::left()
{
    app.guideModel->unsetCheckPoint(FUNCTION_HOME);
    BaseView::left();
}

/// Shows new players the way to the campaign, if they stay on this screen for five more seconds. `onLoseFocus` stops
/// the timer.
void HomeView::showHint()
{
    constexpr int64_t LAST_LEVEL = 25; // of those who need the hint
    constexpr double IDLE = 5;
    if (isMoving_ || app.roleModel->getRoleLevel() > LAST_LEVEL || app.guideModel->isOnGuiding())
        return;
    hintTimer_ = after(IDLE, [this] { hint_->visible = icon(FUNCTION_LEVEL) && hasEnergyForStage(); });
}

bool HomeView::hasEnergyForStage()
{
    auto& model = *app.levelModel;
    auto next = model.stage(model.getLastStageEntry(LevelModel::Normal)); // the furthest that is open
    return next && app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) >= next->energy;
}

// --- the tutorial

/// After the very first fight, starts the story that introduces the town. Returns false for players who know it.
bool HomeView::startTownStory()
{
    constexpr int64_t END_OF_FIRST_FIGHT = GUIDE_FORCE_START;
    auto& guide = *app.guideModel;
    bool knowsTown = guide.getLastGuideIndex() > GuideModel::id2index(END_OF_FIRST_FIGHT);
    if (knowsTown)
        return false;
    guide.setLastGuideId(END_OF_FIRST_FIGHT);
    return guide.check(END_OF_FIRST_FIGHT, /*resumes=*/true); // resuming this step plays the story
}

void HomeView::registerGuide()
{
    for (auto& [function, steps] : GUIDE_LIST)
        if (auto at = icon(function); at && app.roleModel->isOpen(function))
            for (int64_t step : steps)
                app.guideModel->setCheckPoint(step, isGuideStepPossible(step) ? at : nullptr, FUNCTION_HOME);
}

enum class Callable { Smith, AnotherHero };

/// Whether the player has enough soul stones to call the smith, or to call any other hero.
static bool canCall(Callable who)
{
    return std::ranges::any_of(app.roleModel->getGhostStone(), [who](auto& stone) {
        bool isSmith = stone.info->entry() == SMITH;
        return stone.canActive && isSmith == (who == Callable::Smith);
    });
}

bool HomeView::isGuideStepPossible(int64_t step) const
{
    bool isInMainGuide = app.guideModel->isOnGuiding(); // until it is over, optional lessons wait
    switch (step) {
    case CALL_SMITH: // part of the main guide, which goes on with the line-up if the smith is here already
        return app.roleModel->getHeroByHeroEntry(SMITH) || canCall(Callable::Smith);
    case CALL_NEXT:
        return !isInMainGuide && canCall(Callable::AnotherHero);
    case FILL_PLACE:
        return !isInMainGuide && app.roleModel->canHeroLineUp();
    default:
        return true;
    }
}

/// Leads the player back to another screen whose lesson was left in the middle: one of its steps is done, but the next
/// isn't on show.
static void resumeAbandonedLesson()
{
    auto& guide = *app.guideModel;
    auto lastDone = app.configUtils->getNewPlayerGuideInfoByIndex(guide.getLastGuideIndex());
    int64_t due = guide.getLastGuideId(); // in spite of its name, this isn't the last step, but the one to do now
    bool isAbandoned = lastDone && lastDone->nextid() == due && !guide.activeStep();
    // A step's `jump_id` leads to that screen again. Without one, the next step begins on this screen.
    if (isAbandoned && lastDone->jump_id())
        guide.setLastGuideId(lastDone->jump_id());
}

/// Goes back or ahead to the step that fits what the player has done since.
void HomeView::correctGuideStep()
{
    auto& guide = *app.guideModel;
    auto isDue = [&](int64_t step) { return guide.getLastGuideId() == step; };
    guide.skipWonSteps();
    // These steps belong to other screens: a player who has left one before its step came is sent there again.
    static const std::map<int64_t, int64_t> LED_BY{
        {1006, 1005},        {10150, 10130},      {10153, 10130},      {SMITH_IS_HERE, CALL_SMITH},
        {20011, CALL_SMITH}, {20012, CALL_SMITH}, {20050, CALL_SMITH},
    };
    if (auto way = LED_BY.find(guide.getLastGuideId()); way != LED_BY.end() && !guide.activeStep())
        guide.setLastGuideId(way->second);
    if (isDue(CALL_SMITH) && app.roleModel->isLineHero(SMITH))
        guide.advanceTo(AFTER_SMITH);
    resumeAbandonedLesson();
}

/// Begins the step of the tutorial that is due, if it starts here.
void HomeView::checkShowGuide()
{
    auto& guide = *app.guideModel;
    if (isMoving_ || FunctionOpen::isShown() || app.scene->getTopView() != this)
        return;
    // After a start of the game, a step that was interrupted goes on.
    if (isNew_ && guide.getLastGuideId() > 0 && guide.check(guide.getLastGuideId(), /*resumes=*/true))
        return;
    correctGuideStep();
    for (bool isSideGuide : {false, true}) // the main lessons first, then the optional ones, called side guides
        for (auto& [function, steps] : GUIDE_LIST)
            for (int64_t step : steps)
                if (GuideModel::isSideGuide(step) == isSideGuide && guide.check(step))
                    return;
}

vz::Pass HomeView::onGuideStepComplete(const GuideStep& step)
{
    constexpr int64_t TOWN_STORY = 9900;
    if (step.id == TOWN_STORY) {
        showUIMove(true);
        registerGuide();
        app.events.dispatch(HERO_RED_POT_SHOW); // refreshes the dots of the icons for heroes and line-up
    }
    return vz::Pass::On;
}

}
