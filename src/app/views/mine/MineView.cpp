#include "app/config/ConfigUtils.h"
#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/mine.h"
#include "app/manager/screens/modes.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/openHours.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/stage.h"
#include "app/views/mine/MinePointPanel.h"
#include "app/views/mine/MineReportPanel.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Random.h"
#include "vz/Storage.h"
#include "vz/runInstead.h"
#include <numbers>

using vz::Size;
using vz::Vec2;

namespace mine {

namespace {

enum Text : int64_t {
    TEXT_TITLE = 9504318,
    TEXT_RULES,
    TEXT_LINE,
    TEXT_MY_MINES = 9504323,
    TEXT_GO = 9504326,
    TEXT_PROTECTED,
    TEXT_TOO_SOON = 9504330,
    TEXT_NONE_LEFT,
    TEXT_NOT_FOUND,
    TEXT_HOLDS_ONE,
    TEXT_ALL_RULES = 9504359,
    TEXT_ROOM = 9504381,
    TEXT_CLOSED,
    TEXT_SEARCH = 9504440,
};

constexpr vz::Color OWN{0x8cc4ff}, FOE{0xffb0a4}, FREE{0xa8f090}, PALE{0xb9c8ff};

int64_t now()
{
    return static_cast<int64_t>(vz::Clock::get().serverTime());
}

/// The main thing that a point yields.
msg::ClientPrizeEntry mainYieldOf(const MineModel::MinePointData& point)
{
    // In the table, `itemid` is a text with the category, the item and the amount.
    auto prizes = prizesOf(Setting(MineModel::infoOf(point).itemid()));
    return prizes.empty() ? msg::ClientPrizeEntry() : prizes.front();
}

/// A point's picture depends on what it yields.
const char* oreOf(const MineModel::MinePointData& point)
{
    enum { MOON = 211001, SUN = 211002, PEARL = 39 };
    switch (mainYieldOf(point).refer()) {
    case MOON:
        return "moon";
    case SUN:
        return "sun";
    case PEARL:
        return "pearl";
    default:
        return "star";
    }
}

/// A point yields something every minute, counted from when it was taken.
bool yieldsAt(const MineModel::MinePointData& point, int64_t time)
{
    int64_t held = time - point.occupy_time();
    return held > 0 && held % vz::MINUTE == 0;
}

/// The figure at a point: its strongest guard's, or the player's own. 0 for other players' points.
int64_t figureAt(const MineModel::MinePointData& point)
{
    if (point.status() == MINE_GUARDED) {
        auto leader = app.configUtils->getMaxClassNpcByGroupId(MineModel::infoOf(point).defence_group()).first;
        return imageOfHero(leader ? leader->hero_entry() : 0);
    }
    return MineModel::isOwn(point) ? imageOfHero(app.roleModel->getAvatar()) : 0;
}

/// A ring that shows how soon the player can search for another mine.
class Ring : public vz::Node
{
public:
    Ring() : Node(Size{104, 104}) { anchor = {.5f, .5f}; }
    float part = 1;
    void draw(vz::Painter& painter) override
    {
        constexpr int STEPS = 60;
        constexpr float INNER = 43, OUTER = 50;
        constexpr vz::Color GREEN{0x5fd94a}, DARK{0x14123a};
        auto at = [&](int step, float far) {
            float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(step) / STEPS;
            return center() + Vec2{std::sin(angle), std::cos(angle)} * far;
        };
        std::vector<vz::Painter::Vertex> corners;
        for (int i = 0; i < STEPS; i++) {
            auto color = static_cast<float>(i) < part * STEPS ? GREEN : DARK;
            for (auto corner :
                 {at(i, INNER), at(i, OUTER), at(i + 1, OUTER), at(i, INNER), at(i + 1, OUTER), at(i + 1, INNER)})
                corners.push_back({corner, {}, color});
        }
        painter.triangles(nullptr, corners);
    }
};

/// A point on the map. Its position is at its bottom.
class PointButton : public vz::Node
{
public:
    explicit PointButton(int64_t mine) : Node(Size{0, 0}), mine(mine) {}
    const int64_t mine;
    std::function<void()> onClick;

    void show(const MineModel::MinePointData& point, float zoom);
    /// When zoomed in, only the mine itself stays: the panel shows the team and the name.
    void setNear(bool isNear);
    /// Shows the items that the last minute has brought.
    void showYield(const MineModel::MinePointData& point);

private:
    bool isNear_ = false;

    void showGlow(float zoom);
    void showMouth(const MineModel::MinePointData& point, bool isDeep, float zoom);
    void showGuard(int64_t image, bool isDeep, float zoom);
    void showFlag(const char* kind, bool isDeep, float zoom);
    void showPlate(const MineModel::MinePointData& point, vz::Color color);
};

constexpr int MOUTH = 0; // z of the mine's picture; no other part has it

void PointButton::showMouth(const MineModel::MinePointData& point, bool isDeep, float zoom)
{
    auto mouth = add<vz::Sprite>({}, fmt::format("ui/mine_{}_{}", isDeep ? "deep" : "point", oreOf(point)));
    auto drawn = mouth->pictureSize();
    Vec2 bottom = isDeep ? Vec2{150, 265} : Vec2{125, 150}; // position of the bottom, in the picture's pixels
    mouth->anchor = {bottom.x / std::max(1.f, drawn.w), 1 - bottom.y / std::max(1.f, drawn.h)};
    mouth->scale = {zoom, zoom};
    mouth->z = MOUTH;
}

void PointButton::setNear(bool isNear)
{
    isNear_ = isNear;
    for (auto& part : children())
        part->visible = !isNear || part->z == MOUTH;
}

void PointButton::showGlow(float zoom)
{
    add<vz::Sprite>({.at = {0, 84 * zoom}, .z = -3}, "ui/glow_soft_gold")->size = Size{440, 340} * zoom;
    add<vz::Sprite>({.at = {0, 8}, .z = -2}, "ui/fx_ring_stand_gold")->size = Size{340, 96} * zoom;
}

/// Whoever holds the mine stands to the right of its mouth and looks at it.
void PointButton::showGuard(int64_t image, bool isDeep, float zoom)
{
    auto guard =
        add<Role>({.at = Vec2{isDeep ? 74.f : 66.f, -12} * zoom, .anchor = {.5f, 0}, .z = 1}, image, 1.05f * zoom);
    guard->faceLeft();
    guard->touchable = false;
}

/// Shows the mine, whoever stands there, a flag and the name. A mine that the player can occupy now is larger, and
/// glows.
void PointButton::show(const MineModel::MinePointData& point, float zoom)
{
    constexpr int64_t DEEP = 2; // a kind of mine with another picture
    removeChildren();
    bool isDeep = MineModel::infoOf(point).kind() == DEEP;
    bool isOwn = MineModel::isOwn(point), isFree = point.status() == MINE_FREE;
    bool canOccupy = isFree && point.canchoice();
    if (canOccupy) {
        zoom *= 1.25f;
        showGlow(zoom);
    }
    showMouth(point, isDeep, zoom);
    if (int64_t who = figureAt(point))
        showGuard(who, isDeep, zoom);
    showFlag(isOwn ? "my" : isFree ? "free" : "foe", isDeep, zoom);
    showPlate(point, isOwn ? OWN : isFree ? FREE : FOE);
    auto touch = add<vz::Button>({.at = {0, 60 * zoom}, .z = 4},
                                 vz::Button::Options{.picture = "", .size = Size{220, 200} * zoom});
    touch->onClick = [this] { onClick(); };
    if (canOccupy)
        kit::button(*this, {.at = {0, -58}, .z = 5}, text(WORD_MINE_GARRISON), kit::ButtonKind::SmallYellow,
                    [this] { onClick(); });
    setNear(isNear_);
}

void PointButton::showFlag(const char* kind, bool isDeep, float zoom)
{
    constexpr float TURN = 4, TIME = .9f;
    Vec2 pole = Vec2{isDeep ? -102.f : -95.f, isDeep ? 16.f : 12.f} * zoom;
    auto flag =
        add<vz::Sprite>({.at = pole, .anchor = {10 / 64.f, 2 / 84.f}, .z = 2}, fmt::format("ui/mine_flag_{}", kind));
    flag->scale = {zoom * .9f, zoom * .9f};
    flag->run(vz::forever(
        vz::seq(vz::rotateTo(TURN, TIME, vz::Ease::SineInOut), vz::rotateTo(-TURN, TIME, vz::Ease::SineInOut))));
}

void PointButton::showPlate(const MineModel::MinePointData& point, vz::Color color)
{
    bool isHeld = point.status() == MINE_OCCUPIED;
    auto name = vz::make<vz::Label>(text(MineModel::infoOf(point).name()), style::LABEL.sized(17).colored(color));
    auto plate =
        add<vz::NinePatch>({.at = {0, -22}, .z = 3}, "ui/name", Size{name->size.w + (isHeld ? 62.f : 40.f), 28});
    plate->add({.at = plate->center() + Vec2{isHeld ? 12.f : 0.f, 0}, .anchor = {.5f, .5f}}, name);
    if (isHeld)
        plate->add<vz::Sprite>({.at = {17, 14}}, "ui/func_pvp")->size = {26, 26};
}

void PointButton::showYield(const MineModel::MinePointData& point)
{
    auto main = mainYieldOf(point);
    auto rising = add<Node>({.at = {30, 90}, .anchor = {0, 0}, .z = 6}, Size{80, 34});
    rising->add<vz::Sprite>({.at = {17, 17}}, displayInfo(main).picture)->size = {34, 34};
    kit::label(*rising, {.at = {40, 17}, .anchor = {0, .5f}}, fmt::format("+{}", MineModel::getAwardNum(main.amount())),
               style::LABEL.sized(21).colored(vz::Color(0xfff27a)));
    rising->run(
        vz::seq(vz::spawn(vz::moveBy({0, 40}, .8f), vz::seq(vz::wait(.5f), vz::fadeOut(.3f))), vz::removeSelf()));
}

}

/// The mines: a room with nine points, held by guards or players. A point yields ore until somebody takes it.
class MineView : public BaseView, public Resumable
{
public:
    explicit MineView(int64_t mineId = 0) : mineId_(mineId) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override
    {
        isCovered_ = true; // then `tick` does nothing
        return BaseView::onLoseFocus();
    }
    std::any arguments() const override { return MINE_VIEW.with(panel_ ? chosenMine_ : 0); }
    void left() override;

private:
    void addMap();
    void listenToEvents();
    void showFooter();
    void showSearch();
    void showRoom(bool isSwitch);
    void addPoints(int64_t roomKind);
    void openWanted();
    void showGround(const char* picture);
    void rollCart();
    void showPoints();
    void showMyMines();
    void addFoldButton(float title);
    void addMyMine(const MineModel::MinePointData& point, float y);
    void updatePanelData(); // all that shows the room, but not an open point's panel
    void showReportDot();
    void zoomIn(PointButton* point);
    PointButton* buttonOf(int64_t mine) const;
    void onMineClick(int64_t mine);
    void search();
    void endSearch();
    bool checkFunClosed();
    void tick();

    int64_t mineId_;
    std::shared_ptr<MineModel> model_;
    Node* map_ = nullptr;
    std::vector<vz::Sprite*> ground_;
    std::vector<PointButton*> points_;
    PublicPanel* header_ = nullptr;
    Node *bottom_ = nullptr, *myMines_ = nullptr, *search_ = nullptr, *reportDot_ = nullptr;
    Ring* ring_ = nullptr;
    vz::Label *searchTime_ = nullptr, *roomId_ = nullptr; // `roomId_` is only for developers
    vz::Button* searchButton_ = nullptr;
    vz::Ref<vz::Node> panel_;
    int64_t chosenMine_ = 0;  // the point that the panel shows
    vz::Ref<MaskLayer> dark_; // during a search for another mine
    vz::Timer waiting_;
    bool isReady_ = false, isCovered_ = false, isClosed_ = false, areMyMinesFolded_ = false;
    // The energy is asked for at a random second, so that not all players do it at once.
    int64_t refreshEnergySec_ = vz::Random::get().between(3, 10);
};

static const vz::RegisterScreen<MineView> registration{MINE_VIEW};
static const Door door{FUNCTION_MINE_NORMAL, [] { app.scene->pushView(PVP_SELECT_VIEW, PVP_CARD_MINE); }};
static const Door shop{FUNCTION_DRAGON_CRYSTAL_SHOP, STORE_VIEW, STORE_DRAGON_SPIRIT_ENTRY};

void MineView::addMap()
{
    map_ = add<Node>({.anchor = {0, 0}}, size); // with a negative z, the screen itself would take the touches
    constexpr int BEHIND_ALL_POINTS = -1000;
    for (int side : {0, -1, 1}) { // mirrored copies on both sides, visible when zoomed in near the edge
        auto ground = map_->add<vz::Sprite>(
            {.at = map_->center() + Vec2{size.w * static_cast<float>(side), 0}, .z = BEHIND_ALL_POINTS});
        ground->scale.x = side ? -1 : 1;
        ground_.push_back(ground);
    }
    showGround("ui/bg_mine");
}

/// Builds the screen without the points. They come with the room that the server sends; see `showRoom`.
void MineView::build()
{
    if (!app.mineModel) // else the screen goes on with that one
        app.mineModel = std::make_shared<MineModel>();
    model_ = app.mineModel;
    addMap();
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {MINE_ENERGY_ITEM_ENTRY, ITEM_DIAMOND_ENTRY}}));
    header_->getResWidgetByIndex(0)->setBtnVisible(false); // this oil has no plus button
    header_->showEnterAction();
    rollCart();
    showFooter();
    showSearch();
    roomId_ = kit::label(*this, {.at = {20, size.h - 84}, .anchor = {0, .5f}, .z = 3}, "");
    listenToEvents();
    every(1, [this] { tick(); });
    if (!checkFunClosed())
        model_->requestRoomData();
}

void MineView::listenToEvents()
{
    auto& events = model_->events;
    listen(events, MineModel::UPDATE_MINE_WHEN_SELECT_ROOM, &MineView::showRoom);
    listen(events, MineModel::MINE_SEARCH_ROOM_FAIL, &MineView::endSearch);
    listen(events, MineModel::UPDATE_MINE_POINTS_DATA, &MineView::updatePanelData);
    listen(events, MineModel::MINE_ENERGY_CHANGED,
           [this](int64_t energy) { header_->getResWidgetByIndex(0)->setAmount(energy); });
    listen(events, MineModel::SHOW_MINE_VIEW_REWARDS, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    listen(app.events, RED_POINT_CHANGED, &MineView::showReportDot);
}

void MineView::onFocus()
{
    isCovered_ = false;
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_MINE);
    updatePanelData();
}

void MineView::left()
{
    model_->requestQuit(); // the server stops sending changes of this room
    app.mineModel = nullptr;
}

// --- the lower edge

void MineView::showFooter()
{
    auto bar = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 3}, "ui/bottom", Size{size.w, 84});
    bottom_ = bar;
    footerButton(*bar, 59, "ui/func_rules", TEXT_RULES, [] {
        vz::make<RulePanel>(text(TEXT_RULES), text(TEXT_ALL_RULES), Size{550, 370})->open();
    });
    footerButton(*bar, 163, "ui/func_lineup", TEXT_LINE, [] { app.scene->pushView(LINE_VIEW); });
    footerButton(*bar, 267, "ui/func_rank", WORD_TOP_LIST, [this] {
        constexpr int ABOVE_ALL = 1100;
        if (auto ranking = vz::Screens::make(MINE_RANK_VIEW.name, {})) // a window on this screen, despite its name
            add({.anchor = {0, 0}, .z = ABOVE_ALL}, ranking);
    });
    auto reports = footerButton(*bar, 371, "ui/func_replay", WORD_MINE_REPORTS,
                                [this] { vz::make<MineReportPanel>(model_)->open(this); });
    footerButton(*bar, 475, "ui/func_shop", WORD_STORES,
                 [] { app.scene->pushView(STORE_VIEW, STORE_DRAGON_SPIRIT_ENTRY); });
    reportDot_ = kit::dot(*reports->face());
    reportDot_->visible = false;
}

void MineView::showSearch()
{
    search_ = add<Node>({.at = {size.w - 358, 100}, .anchor = {0, 0}, .z = 4}, Size{0, 0});
    search_->visible = false;
    search_->add<vz::Sprite>({}, "ui/round")->size = {124, 124};
    search_->add<vz::Sprite>({.at = {0, 4}}, "ui/func_explore")->size = {72, 72};
    ring_ = search_->add<Ring>({});
    searchTime_ = kit::label(*search_, {.at = {0, -28}, .z = 1}, "", style::LABEL.sized(18).colored(FREE));
    searchButton_ = kit::button(
        *search_, {.at = {0, -64}, .z = 1}, text(TEXT_SEARCH), kit::ButtonKind::Small, [this] { search(); }, 148);
}

// --- the room

/// Shows the room that the server has sent, if there is one. `isSwitch`: the player has searched for another room.
void MineView::showRoom(bool isSwitch)
{
    auto room = model_->getCurrentRoomInfo();
    isReady_ = room != nullptr;
    if (isSwitch)
        endSearch();
    if (!isReady_)
        return;
    constexpr int64_t FROST = 2;
    showGround(room->kind() == FROST ? "ui/bg_mine_frost" : "ui/bg_mine");
    addPoints(room->kind());
    search_->visible = true;
    if (panel_) // After a reconnection a point's panel can be open. The map stays zoomed in on the point's new button.
        zoomIn(buttonOf(chosenMine_));
    bool isDeveloper = vz::Storage::get().getItem("GM") == "1";
    if (isDeveloper)
        roomId_->setText(text(TEXT_ROOM) + std::to_string(model_->roomData().room_id()));
    updatePanelData();
    openWanted();
}

/// In place of those of the room before.
void MineView::addPoints(int64_t roomKind)
{
    for (auto point : points_)
        point->remove();
    points_.clear();
    float wider = size.w / DESIGN_SIZE.w;
    for (auto& point : model_->roomData().minerals()) {
        auto at = MineModel::getMinePos(roomKind, points_.size()); // from the map's middle
        int layer = static_cast<int>(-at.y);                       // points further down are in front
        auto button = map_->add<PointButton>(
            {.at = map_->center() + Vec2{at.x * wider, at.y}, .anchor = {0, 0}, .z = layer}, point.mineral_id());
        button->onClick = [this, mine = point.mineral_id()] { onMineClick(mine); };
        points_.push_back(button);
    }
}

/// Once, opens what the screen was opened for: the reports, or a point.
void MineView::openWanted()
{
    int64_t wanted = std::exchange(mineId_, 0);
    if (wanted == MINE_REPORTS)
        vz::make<MineReportPanel>(model_)->open(this);
    else if (model_->getMinePointDataById(wanted))
        onMineClick(wanted);
}

void MineView::showGround(const char* picture)
{
    for (auto ground : ground_) {
        ground->show(picture);
        ground->size = size;
    }
}

/// Shows the room's present state. The panel of an open point updates itself.
void MineView::updatePanelData()
{
    if (!isReady_)
        return;
    showPoints();
    showMyMines();
    showReportDot();
    searchButton_->gray = model_->isSearchRoomMax() || !model_->getMyMines().empty();
}

void MineView::showReportDot()
{
    // Whoever is here has unlocked the mines.
    reportDot_->visible = isReady_ && app.roleModel->getRedPointState(FUNCTION_MINE_NORMAL, /*isCheckOpen=*/false) == 1;
}

/// Points further back are smaller.
void MineView::showPoints()
{
    for (auto button : points_)
        if (auto point = model_->getMinePointDataById(button->mine))
            button->show(*point, button->position.y > size.h / 2 ? .61f : .78f);
}

/// Lists the points that the player holds in a window that can be folded. Without such points there is no window.
void MineView::showMyMines()
{
    constexpr float ROW = 120, TITLE = 60, WIDTH = 258;
    constexpr float SMALLER = .62f; // the frame is drawn at this scale, which makes its edge thinner
    if (myMines_)
        myMines_->remove();
    myMines_ = nullptr;
    auto held = model_->getMyMines();
    if (held.empty())
        return;
    Size room{WIDTH, TITLE - 10 + ROW * static_cast<float>(held.size())};
    myMines_ = add<Node>({.at = {size.w - WIDTH - 6, 2}, .anchor = {0, 0}, .z = 5}, room);
    myMines_->visible = !panel_; // a point's panel takes the same place
    areMyMinesFolded_ = false;
    auto frame = myMines_->add<vz::NinePatch>({.at = myMines_->center()}, "ui/panel", room * (1 / SMALLER));
    frame->scale = {SMALLER, SMALLER};
    kit::label(*myMines_, {.at = {WIDTH / 2 - 6, room.h - 36}, .z = 1},
               fmt::format("{}（{}）", text(TEXT_MY_MINES), held.size()),
               style::TITLE.sized(20).colored(vz::Color(0xffe98a)));
    addFoldButton(TITLE);
    float y = room.h - TITLE;
    for (auto point : held) {
        addMyMine(*point, y);
        y -= ROW;
    }
}

/// A tap on the window's title lowers the window until only the title, of this height, can be seen. The next one raises
/// it again.
void MineView::addFoldButton(float title)
{
    Size room = myMines_->size;
    float home = myMines_->position.y, folded = title - room.h;
    auto arrow = myMines_->add<vz::Sprite>({.at = {room.w - 32, room.h - 34}, .z = 1}, "ui/arrow_down");
    arrow->size = {26, 26};
    arrow->run(vz::forever(vz::seq(vz::moveBy({0, -5}, .3f), vz::moveBy({0, 5}, .3f))));
    auto fold = myMines_->add<vz::Button>({.at = {room.w / 2, room.h - 30}, .z = 2},
                                          vz::Button::Options{.picture = "", .size = {room.w, title}, .zooms = false});
    fold->onClick = [this, arrow, home, folded] {
        areMyMinesFolded_ = !areMyMinesFolded_;
        arrow->show(areMyMinesFolded_ ? "ui/arrow_up" : "ui/arrow_down");
        arrow->size = {26, 26};
        myMines_->run(vz::moveTo({myMines_->position.x, areMyMinesFolded_ ? folded : home}, .2f, vz::Ease::SineOut));
    };
}

void MineView::addMyMine(const MineModel::MinePointData& point, float y)
{
    auto main = mainYieldOf(point);
    kit::label(*myMines_, {.at = {32, y - 20}, .anchor = {0, .5f}, .z = 1}, text(MineModel::infoOf(point).name()),
               style::LABEL.sized(19).colored(OWN));
    kit::label(*myMines_, {.at = {32, y - 54}, .anchor = {0, .5f}, .z = 1}, text(WORD_MINE_OUTPUT),
               style::LABEL.sized(16).colored(PALE));
    myMines_->add<vz::Sprite>({.at = {86, y - 54}, .z = 1}, displayInfo(main).picture)->size = {32, 32};
    kit::label(*myMines_, {.at = {106, y - 54}, .anchor = {0, .5f}, .z = 1},
               fmt::format("{}{}", MineModel::getAwardNum(main.amount()), text(WORD_MINE_A_MINUTE)),
               style::LABEL.sized(17).colored(FREE));
    kit::button(
        *myMines_, {.at = {myMines_->size.w - 58, y - 88}, .z = 1}, text(TEXT_GO), kit::ButtonKind::Small,
        [this, mine = point.mineral_id()] { onMineClick(mine); }, 90);
}

/// A cart that rolls along the middle terrace, behind the points on it.
void MineView::rollCart()
{
    constexpr float TIME = 7, PAUSE = 5, ZOOM = .6f;
    constexpr int BEHIND_POINTS = 66; // those on this terrace have 68 or more
    auto cart = map_->add<vz::Sprite>({.at = {-100, 0}, .anchor = {.5f, .06f}, .z = BEHIND_POINTS, .scale = ZOOM},
                                      "ui/mine_cart");
    auto roll = [wider = size.w / DESIGN_SIZE.w](Node& cart, float part) {
        // The way consists of two quadratic Bézier curves.
        constexpr Vec2 BENDS[] = {{-60, 249}, {231, 278}, {497, 255}, {763, 232}, {1196, 262}};
        auto from = part < .5f ? BENDS : BENDS + 2;
        float gone = part < .5f ? 2 * part : 2 * part - 1, left = 1 - gone;
        Vec2 at = from[0] * (left * left) + from[1] * (2 * left * gone) + from[2] * (gone * gone);
        cart.position = {at.x * wider, at.y};
    };
    cart->run(vz::forever(vz::seq(vz::tween(TIME, roll), vz::wait(PAUSE))));
}

// --- a point

/// Zooms in on a point; null zooms out again.
void MineView::zoomIn(PointButton* point)
{
    constexpr float TIME = .3f, ZOOM = 2.1f, WINDOW = 346;
    float zoom = point ? ZOOM : 1;
    Vec2 to{};
    if (point) {
        Vec2 wanted{(size.w - WINDOW) / 2, 210};
        to = wanted - point->position * zoom;
        to.y = std::clamp(to.y, size.h - size.h * zoom, 0.f);
    }
    runInstead(*map_,
               vz::spawn(vz::scaleTo(zoom, TIME, vz::Ease::SineInOut), vz::moveTo(to, TIME, vz::Ease::SineInOut)));
    for (auto other : points_) {
        other->visible = !point || other == point;
        other->setNear(other == point);
    }
    bottom_->visible = search_->visible = !point;
    if (myMines_)
        myMines_->visible = !point;
}

PointButton* MineView::buttonOf(int64_t mine) const
{
    auto found = std::ranges::find(points_, mine, &PointButton::mine);
    return found == points_.end() ? nullptr : *found;
}

/// Whoever has won a point has some time to send a team there. Meanwhile nobody else can take it.
static bool isReservedForAnother(const MineModel::MinePointData& point)
{
    return point.status() == MINE_FREE && point.prototect_time() > now() && !point.canchoice();
}

/// Zooms in on a point, and opens the panel for its state.
void MineView::onMineClick(int64_t mine)
{
    auto point = model_->getMinePointDataById(mine);
    auto button = buttonOf(mine);
    if (!point || !button || panel_)
        return;
    if (isReservedForAnother(*point))
        return toast(TEXT_PROTECTED);
    vz::Ptr<MinePointPanel> panel;
    if (point->status() == MINE_GUARDED)
        panel = vz::make<MinePointMonsterPanel>(model_, mine);
    else if (point->status() == MINE_OCCUPIED && !MineModel::isOwn(*point))
        panel = vz::make<MinePointEnemyPanel>(model_, mine);
    else
        panel = vz::make<MinePointMyPanel>(model_, mine); // also for free points, which the player can occupy
    panel->onClosed = [this] {
        panel_ = {};
        zoomIn(nullptr);
    };
    panel_ = add({.anchor = {0, 0}, .z = 50}, panel);
    chosenMine_ = mine;
    zoomIn(button);
}

// --- another room

/// Looks for another room, in the dark. The player must hold no point here.
void MineView::search()
{
    constexpr float DARK = .4f, LONGEST = 5; // seconds
    constexpr int64_t FOREMAN = 7091;
    if (model_->getRefreshTime() >= now())
        return toast(TEXT_TOO_SOON);
    if (model_->isSearchRoomMax())
        return toast(TEXT_NONE_LEFT);
    if (!model_->getMyMines().empty())
        return toast(TEXT_HOLDS_ONE);
    if (dark_) // the search has begun already: two fingers were on the button
        return;
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_CART);
    auto dark = add<MaskLayer>({.at = center(), .z = 200}, vz::Color(0x0c0a28, 255));
    dark_ = dark;
    auto foreman = dark->add<Role>({.at = center() - Vec2{0, 90}, .anchor = {.5f, 0}}, FOREMAN, .9f);
    foreman->playAction("move");
    dark->opacity = 0;
    dark->run(vz::seq(vz::fadeIn(DARK), vz::call([this] { model_->requestSwitchRoom(); })));
    waiting_ = after(LONGEST, [this] {
        toast(TEXT_NOT_FOUND);
        endSearch();
    });
}

void MineView::endSearch()
{
    waiting_.stop();
    if (auto dark = std::exchange(dark_, {}))
        dark->run(vz::seq(vz::wait(.5f), vz::fadeOut(.4f), vz::removeSelf()));
}

// --- time

/// Returns whether the mines are closed, as they are at night. The first time, a message says so; the screen closes
/// after it.
bool MineView::checkFunClosed()
{
    if (isClosed_) // the message has been shown
        return true;
    bool isOpen = modes::mineHours(vz::localDate(now())) == modes::MineHours::Open;
    if (isOpen)
        return false;
    isClosed_ = true;
    auto closeScreen = [view = vz::Ref<MineView>(this)](auto) {
        constexpr float PAUSE = .3f; // the message and the screen close one after the other, not at once
        if (view)
            view->delay(PAUSE, [view] { view->pop(); });
    };
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_NOTICE), .alertTxt = text(TEXT_CLOSED), .closeHandle = closeScreen})
        ->open();
    return true;
}

/// Runs every second.
void MineView::tick()
{
    if (isCovered_ || checkFunClosed() || !isReady_)
        return;
    int64_t time = now(), left = model_->getRefreshTime() - time;
    searchTime_->setText(left > 0 ? fmt::format("{:02}:{:02}", left / vz::MINUTE, left % vz::MINUTE) : "");
    auto interval = static_cast<float>(app.configUtils->getVariable("MINING_SWITCH_INTERVAL").number());
    ring_->part = left > 0 && interval > 0 ? 1 - static_cast<float>(left) / interval : 1;
    bool isEveryTenMinutes = time % vz::MINUTE == refreshEnergySec_ && time / vz::MINUTE % 10 == 0;
    if (isEveryTenMinutes)
        model_->requestEnergyData();
    for (auto button : points_)
        if (auto point = model_->getMinePointDataById(button->mine);
            point && MineModel::isOwn(*point) && yieldsAt(*point, time))
            button->showYield(*point);
}
}
