#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/escort.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/models/lineup/checkTeam.h"
#include "app/views/common/FixedRateView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/stage.h"
#include "app/views/escort/Carrier.h"
#include "app/views/escort/TransportLogPanel.h"
#include "app/views/escort/TransportPanel.h"
#include "app/views/escort/TransportPlayerDialog.h"
#include "table/contests.pb.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Random.h"

using vz::Size;
using vz::Vec2;

namespace escort {

namespace {

enum Text : int64_t {
    TEXT_RULES = 2147,
    TEXT_ESCORTS = 2149,
    TEXT_ESCORT = 2150,
    TEXT_REFRESH = 2151,
    TEXT_QUIET = 2168,
    TEXT_STILL = 2632,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0xa8f090};
constexpr float LAYER = 1704; // wide

/// When a transport arrives, in server time. Its `rest_time` isn't what is left until then, in spite of the name.
int64_t arrivesAt(const msg::EscortCarrier& carrier)
{
    return carrier.rest_time();
}

/// Another player's transport.
class TransportItem : public vz::Node
{
public:
    TransportItem(const msg::EscortCarrier& carrier, TransportModel& model)
        : Node(Size{150, 150}), carrier_(carrier), model_(model)
    {
        anchor = {.5f, .5f};
    }
    /// A dragon that floats in its place, with its owner's name. A tap asks for the details.
    void build() override
    {
        constexpr float ZOOM[] = {.5f, .52f, .57f, .62f}; // by the quality of the goods
        float zoom = ZOOM[std::clamp<int64_t>(carrier_.quality(), 1, 4) - 1];
        auto floats = add<Node>({.anchor = {0, 0}}, size);
        auto dragon = floats->add<Carrier>({.at = center()}, carrier_.quality(), zoom);
        delay(1, [dragon] { dragon->flapSlowly(); }); // by then it has flown in
        float time = 1.6f + .2f * static_cast<float>(carrier_.idx());
        floats->run(vz::forever(vz::seq(vz::moveBy({0, 5}, time), vz::moveBy({0, -5}, time))));
        addName(178 * zoom);
        auto touch = add<vz::Button>({.at = center() - Vec2{0, 35}, .z = 3},
                                     vz::Button::Options{.picture = "", .size = {150, 220}});
        touch->onClick = [this] { model_.TransportQueryGoodsReq(carrier_); };
        // A second after the transport has arrived, asks the server which one takes its place.
        auto untilArrival = static_cast<double>(arrivesAt(carrier_)) - vz::Clock::get().serverTime();
        after(std::max(1., untilArrival + 1), [this] { model_.TransportArrivedReq(carrier_); });
    }
    const msg::EscortCarrier& carrier() const { return carrier_; }

private:
    void addName(float below)
    {
        auto name = vz::make<vz::Label>(
            carrier_.name(), style::LABEL.sized(16).colored(style::quality(static_cast<int>(carrier_.quality()))));
        auto plate = add<vz::NinePatch>({.at = center() - Vec2{0, below}}, "ui/name", Size{name->size.w + 70, 26});
        plate->add<vz::Sprite>({.at = {22, 13}}, "ui/func_pvp")->size = {26, 26};
        plate->add({.at = {plate->size.w / 2 + 12, 13}, .anchor = {.5f, .5f}}, name);
    }

    msg::EscortCarrier carrier_;
    TransportModel& model_;
};

}

/// The escort screen: a road in the sky where all players' transports travel.
class TransportView : public FixedRateView, public Resumable
{
public:
    explicit TransportView(bool showsReports = false) : showsReports_(showsReports) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override { return TRANSPORT_VIEW.with(false); } // without the reports
    void left() override;

private:
    void listenToModel();
    void watchBonusHours();
    void showGoods(const msg::TransportQueryGoodsRes& reply);
    void showOwnGoods(const msg::TransportQueryConvoyRes& reply);
    void showLand();
    void showLevel();
    void showFooter();
    void refresh();
    void createPlayers();
    void letTutorialPointAt(TransportItem& item, float wait);
    TransportItem* flyIn(const msg::EscortCarrier& carrier, float wait);
    void refreshPlayers();
    void flyAway(TransportItem& item);
    void showOwn();
    void drift(Carrier& dragon);

    bool showsReports_;
    std::shared_ptr<TransportModel> model_;
    vz::Node* land_ = nullptr;                  // the landscape, with the other players' transports
    std::map<int64_t, TransportItem*> players_; // by slot of the road
    vz::Node *own_ = nullptr, *double_ = nullptr;
    vz::Label *levelText_ = nullptr, *experienceText_ = nullptr, *escorts_ = nullptr, *robberies_ = nullptr,
              *wait_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Button *go_ = nullptr, *refreshOthers_ = nullptr;
    vz::Ref<vz::Node> target_; // details of a transport that the player can rob
    vz::Random random_{1};
};

static const vz::RegisterScreen<TransportView> registration{TRANSPORT_VIEW};
static const Door door{FUNCTION_TRANSPORT, [] {
                           if (checkTeam())
                               app.scene->pushView(TRANSPORT_VIEW);
                       }};

void TransportView::build()
{
    model_ = std::make_shared<TransportModel>();
    showLand();
    attach(
        vz::make<PublicPanel>(PublicPanel::Options{.resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}, .hideBg = true}));
    showLevel();
    showFooter();
    add<SimpleChatPanel>({.at = {8, 112}, .anchor = {0, 0}, .z = 7}, Size{384, 92});
    listenToModel();
    watchBonusHours();
    if (showsReports_) // the player has watched one of the fights, and comes back to their list
        model_->TransportLogReq();
}

/// Updates everything when bonus hours, in which the prizes are higher, begin or end while the screen is open.
void TransportView::watchBonusHours()
{
    every(1, [this, shown = TransportModel::prizeFactor()]() mutable {
        int64_t now = TransportModel::prizeFactor();
        if (now == shown)
            return;
        shown = now;
        model_->events.dispatch(TransportModel::TRANSPORT_STATE_CHANGE);
    });
}

void TransportView::listenToModel()
{
    auto& events = model_->events;
    listen(events, TransportModel::TRANSPORT_STATE_CHANGE, &TransportView::refresh);
    listen(events, TransportModel::TRANSPORT_ROB_GOODS_CHANGE, &TransportView::createPlayers);
    listen(events, TransportModel::TRANSPORT_REFRESH_ENEMY_RES, &TransportView::refreshPlayers);
    listen(events, TransportModel::TRANSPORT_ARRIVE_TIME_CHANGE, &TransportView::showOwn);
    listen(events, TransportModel::TRANSPORT_QUERY_GOODS_RES, &TransportView::showGoods);
    listen(events, TransportModel::TRANSPORT_QUERY_CONVOY_RES, &TransportView::showOwnGoods);
    listen(events, TransportModel::TRANSPORT_LOG_RES, [this](const msg::TransportLogRes& log) {
        if (log.log_atk().empty() && log.log_def().empty())
            return toast(TEXT_QUIET);
        vz::make<TransportLogPanel>(log)->open(this);
    });
}

/// Shows the details of the transport that the player has tapped, if the server still has it.
void TransportView::showGoods(const msg::TransportQueryGoodsRes& reply)
{
    bool hasGoods = !reply.goods().guid().empty() && reply.quality() > 0;
    if (!hasGoods)
        return createPlayers(); // shows who is on the road now
    auto card =
        vz::make<TransportPlayerDialog>(model_, TransportPlayerDialog::Data{.guid = reply.guid(),
                                                                            .quality = reply.quality(),
                                                                            .num = reply.num(),
                                                                            .level = reply.level(),
                                                                            .ability = reply.ability(),
                                                                            .name = reply.name(),
                                                                            .lineup = reply.lineup(),
                                                                            .arrives = arrivesAt(reply.goods())});
    card->open(this);
    target_ = card.get();
}

void TransportView::showOwnGoods(const msg::TransportQueryConvoyRes& reply)
{
    // The goods may have arrived since the player has asked. Then the server's new state has no quality any more.
    int64_t quality = std::max<int64_t>(1, model_->state().my_quality());
    vz::make<TransportPlayerDialog>(model_, TransportPlayerDialog::Data{.quality = quality,
                                                                        .num = reply.num(),
                                                                        .level = app.role().getRoleLevel(),
                                                                        .ability = reply.ability(),
                                                                        .name = reply.name(),
                                                                        .lineup = reply.lineup(),
                                                                        .isSelf = true})
        ->open(this);
}

void TransportView::onFocus()
{
    FixedRateView::onFocus();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::DELIVERY);
    // If the tutorial has come to this step, it points at the button for escorts, once the player has seen the screen.
    constexpr int64_t GUIDE_ESCORT = 20900;
    constexpr double MOMENT = .3;
    app.guideModel->setCheckPoint(GUIDE_ESCORT, go_, FUNCTION_TRANSPORT);
    delay(MOMENT, [] { app.guideModel->check(GUIDE_ESCORT); });
}

/// Closes the details of a transport: it may have arrived when the player comes back.
double TransportView::onLoseFocus()
{
    if (target_)
        target_->remove();
    return FixedRateView::onLoseFocus();
}

void TransportView::left()
{
    app.guideModel->unsetCheckPoint(FUNCTION_TRANSPORT);
    FixedRateView::left();
}

/// Scrolls a layer to the left for ever. It holds its picture twice, and starts anew when one of them has gone out of
/// sight. `gone`: how far it has scrolled already; `speed`: points per second.
static void scroll(vz::Node& layer, float gone, float speed)
{
    float rest = LAYER - gone;
    layer.run(
        vz::seq(vz::moveBy({-rest, 0}, rest / speed), vz::call([&layer, speed, y = layer.position.y] {
                    layer.position = {0, y};
                    layer.run(vz::forever(vz::seq(vz::moveTo({-LAYER, y}, LAYER / speed), vz::moveTo({0, y}, 0))));
                })));
}

static void addTwice(vz::Node& layer, const std::string& name)
{
    for (float x : {0.f, LAYER}) {
        auto picture = layer.add<vz::Sprite>({.at = {x, 0}, .anchor = {0, 0}}, name);
        float zoom = LAYER / std::max(1.f, picture->size.w);
        picture->scale = {zoom, zoom};
    }
}

/// Eight layers that scroll sideways, those in front faster. When the screen opens, the view first pans over them.
void TransportView::showLand()
{
    constexpr float LOOKING = 3.1f;
    land_ = add<Node>({.at = {size.w / 2, 0}, .anchor = {0, 0}}, size);
    listen(model_->events, TransportModel::TRANSPORT_ENTER_RES, [this] {
        land_->run(vz::moveTo({0, 0}, LOOKING, vz::Ease::ExpoOut));
    });
    constexpr struct
    {
        float height, gone; // `gone`: how far it has scrolled already
    } LAYERS[] = {{0, 330}, {290, 180}, {522, 420}, {255, 250}, {0, 120}, {607, 200}, {0, 300}, {166, 700}};
    constexpr int FRONT = 7, OVER_TRANSPORTS = 2, BEHIND_TRANSPORTS = -10;
    for (int i = 0; i <= FRONT; i++) {
        float gone = LAYERS[i].gone + size.w / 2; // more, because the land begins half a screen to the right
        int z = i == FRONT ? OVER_TRANSPORTS : BEHIND_TRANSPORTS + i;
        auto layer = land_->add<Node>({.at = {-gone, LAYERS[i].height}, .anchor = {0, 0}, .z = z}, Size{2 * LAYER, 1});
        addTwice(*layer, fmt::format("ui/escort_layer_{}", i + 1));
        scroll(*layer, gone, 10 + 6 * static_cast<float>(i));
    }
}

void TransportView::showLevel()
{
    auto plate = kit::row(*this, {.at = {8, size.h - 8}, .anchor = {0, 1}, .z = 8}, {262, 66}, kit::Row::Blue);
    plate->add<vz::Sprite>({.at = {38, 33}}, "ui/func_escort")->size = {56, 56};
    levelText_ = kit::label(*plate, {.at = {76, 47}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    experience_ = kit::bar(*plate, {.at = {160, 19}}, kit::Bar::Experience, {172, 18});
    experienceText_ = kit::label(*plate, {.at = {160, 19}, .z = 1}, "", style::LABEL.sized(15));
    double_ = kit::tag(*plate, {.at = {268, 33}, .anchor = {0, .5f}}, text(WORD_DOUBLE), "gold");
}

void TransportView::showFooter()
{
    auto bar = addFooterRow(
        *add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 8}, "ui/bottom", Size{size.w, 84}));
    footerButton(*bar, 59, "ui/func_rules", WORD_RULES,
                 [] { vz::make<RulePanel>(text(WORD_RULES), text(TEXT_RULES))->open(); });
    footerButton(*bar, 155, "ui/func_replay", WORD_ESCORT_REPORTS, [this] { model_->TransportLogReq(); });
    auto times = [&](int64_t words, float y) {
        kit::label(*bar, {.at = {238, y}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(18).colored(PALE));
        return kit::label(*bar, {.at = {378, y}}, "", style::LABEL.sized(24).colored(GREEN));
    };
    escorts_ = times(TEXT_ESCORTS, 50);
    robberies_ = times(WORD_ESCORT_ROBBERIES_LEFT, 22);
    kit::plus(*bar, {.at = {418, 28}}, 40, [this] { buyRobbery(model_); });
    refreshOthers_ = kit::button(
        *bar, {.at = {558, 38}}, text(TEXT_REFRESH), kit::ButtonKind::Small,
        [this] { model_->TransportRefreshEnemyReq(); }, 160);
    wait_ = kit::label(*bar, {.at = {690, 38}}, "", style::LABEL.sized(18).colored(PALE));
    bar->add<vz::Sprite>({.at = {bar->size.w - 303, 42}}, "ui/func_escort")->size = {66, 66};
    go_ = kit::button(
        *bar, {.at = {bar->size.w - 142, 38}}, text(TEXT_ESCORT), kit::ButtonKind::Yellow,
        [this] { vz::make<TransportPanel>(model_)->open(this); }, 240);
}

void TransportView::refresh()
{
    auto& state = model_->state();
    auto next = app.configUtils->getTransportLevelConfig(state.t_level() + 1);
    levelText_->setText(fmt::format("{} Lv.{}", text(TEXT_ESCORT), state.t_level()));
    experience_->setPercent(
        next ? 100 * static_cast<float>(state.t_exp()) / static_cast<float>(std::max<int64_t>(1, next->exp())) : 100);
    experienceText_->setText(next ? fmt::format("{}/{}", state.t_exp(), next->exp()) : "");
    for (auto [label, left] : {std::pair(escorts_, state.rest_gold_times()), {robberies_, state.rest_rob_times()}}) {
        label->setText(std::to_string(left));
        label->setColor(left > 0 ? GREEN : style::NOT_ENOUGH_DARK);
    }
    double_->visible = TransportModel::prizeFactor() > 1;
    go_->gray = state.rest_gold_times() <= 0; // a tap still opens the panel, to let the last transport arrive at once
    bool mustWait = static_cast<double>(model_->refreshableAt()) > vz::Clock::get().serverTime();
    refreshOthers_->setEnabled(!mustWait);
    if (mustWait)
        countDown(*wait_, model_->refreshableAt(), [this] { refreshOthers_->setEnabled(true); });
}

// --- the others

void TransportView::flyAway(TransportItem& item)
{
    item.run(vz::seq(vz::moveBy({size.w, 0}, .8f, vz::Ease::SineIn), vz::removeSelf()));
}

/// Where the others are, by slot of the road, seen from the middle of a screen of this width.
constexpr float PLACED_FOR = 960;
constexpr Vec2 PLACES[] = {{368, 144}, {100, 180}, {50, 0}, {-120, 230}, {-150, 40}, {-320, 140}};

/// Keeps transports that are still on the road; the others fly away, and new ones come from the left.
void TransportView::createPlayers()
{
    std::map<int64_t, const msg::EscortCarrier*> wanted;
    for (auto& carrier : model_->state().rob_goods())
        wanted[carrier.idx()] = &carrier;
    std::erase_if(players_, [&](auto& player) {
        auto now = wanted.find(player.first);
        if (now != wanted.end() && now->second->guid() == player.second->carrier().guid())
            return false;
        flyAway(*player.second);
        return true;
    });
    float wait = 0;
    for (auto& carrier : model_->state().rob_goods()) {
        bool isOnRoad = carrier.idx() >= 1 && carrier.idx() <= std::ssize(PLACES);
        if (!isOnRoad || players_.contains(carrier.idx()))
            continue;
        auto item = players_[carrier.idx()] = flyIn(carrier, wait);
        wait += .1f;
        bool isLast = carrier.idx() == std::ssize(PLACES);
        if (isLast) // once it is in its place, so are all others
            letTutorialPointAt(*item, wait);
    }
}

/// Waits until the transport has arrived in its place.
void TransportView::letTutorialPointAt(TransportItem& item, float wait)
{
    constexpr int64_t STEP = 20910;
    delay(wait + 1, [item = vz::Ref<TransportItem>(&item)] {
        if (!item)
            return;
        app.guideModel->setCheckPoint(STEP, item.get(), FUNCTION_TRANSPORT);
        app.guideModel->check(STEP);
    });
}

/// Adds another player's transport, which comes from the left after so many seconds.
TransportItem* TransportView::flyIn(const msg::EscortCarrier& carrier, float wait)
{
    auto place = PLACES[carrier.idx() - 1];
    Vec2 at{size.w / 2 + place.x * size.w / PLACED_FOR, size.h / 2 + place.y};
    // Precious goods fly in front of the nearest layer of the land.
    auto item = land_->add<TransportItem>({.at = at - Vec2{1.25f * size.w, 0}, .z = carrier.quality() > 2 ? 3 : 1},
                                          carrier, *model_);
    item->run(vz::seq(vz::wait(wait), vz::moveTo(at, 1, vz::Ease::SineOut)));
    return item;
}

/// The player has asked for other transports: all that were there fly away, and the new ones come.
void TransportView::refreshPlayers()
{
    for (auto& [slot, item] : players_)
        flyAway(*item);
    players_.clear();
    createPlayers();
    refresh();
}

// --- the player's own

void TransportView::showOwn()
{
    constexpr Size TOUCH{220, 160};
    if (own_) {
        own_->run(vz::seq(vz::moveBy({size.w, 0}, .5f), vz::removeSelf()));
        own_ = nullptr;
    }
    auto& state = model_->state();
    // The time is 0 if the player hasn't sent anything off.
    bool isOnTheRoad = static_cast<double>(state.arrive_time()) > vz::Clock::get().serverTime();
    if (!isOnTheRoad)
        return;
    Vec2 rest{size.w - std::min(236.f, size.w / 5), 244};
    own_ = add<Node>({.at = rest - Vec2{size.w, 0}, .anchor = {.5f, .5f}, .z = 6}, TOUCH);
    own_->run(vz::moveTo(rest, 1));
    own_->add<vz::Sprite>({.at = own_->center(), .z = -1}, "ui/glow_soft_gold")->size = {400, 340};
    auto dragon = own_->add<Carrier>({.at = own_->center() + Vec2{-10, 20}}, state.my_quality(), .9f);
    delay(1, [ref = vz::Ref<Carrier>(dragon)] {
        if (ref)
            ref->flapSlowly(); // it has arrived in its place
    });
    auto touch =
        own_->add<vz::Button>({.at = own_->center(), .z = 1}, vz::Button::Options{.picture = "", .size = TOUCH});
    touch->onClick = [this] { model_->TransportQueryConvoyReq(); };
    auto plate = own_->add<vz::NinePatch>({.at = {own_->size.w / 2, -56}, .z = 2}, "ui/ribbon_toast", Size{270, 38});
    auto time = kit::label(*plate, {.at = plate->center()}, "", style::LABEL.sized(19).colored(GOLD));
    countDown(*time, state.arrive_time(), text(TEXT_STILL) + "%{1}" + text(WORD_ESCORT_ARRIVES),
              [this] { model_->finishTransport(); });
    drift(*dragon);
}

void TransportView::drift(Carrier& dragon)
{
    constexpr double STEP = 1.2;
    constexpr Vec2 REST{-10, 20}, REACH{29, 35};
    auto by = [this](float reach) { return reach * static_cast<float>(2 * random_.real() - 1); };
    dragon.run(
        vz::moveTo(dragon.parent()->center() + REST + Vec2{by(REACH.x), by(REACH.y)}, STEP, vz::Ease::SineInOut));
    dragon.delay(STEP + random_.real(), [this, &dragon] { drift(dragon); });
}

}
