#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/astrology.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/astrology.h"
#include "app/rules/protocol.h"
#include "app/views/astrology/AstrologyRender.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "app/views/common/stage.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/GridView.h"
#include "vz/Random.h"

using vz::Size;
using vz::Vec2;

namespace astrology {

namespace {

enum Text : int64_t {
    TEXT_SOLD_OUT = 1570,
    TEXT_STORE = 24172,
    TEXT_LOOKS = 9600002,
    TEXT_TIP = 9600003,
    TEXT_AUTO = 9600009,
    TEXT_ASLEEP = 9600012,
    TEXT_LIMIT = 9600013,
    TEXT_COST = 9600014,
    TEXT_PRIZES = 9600015,
    TEXT_IS_AWAKE = 9600016,
    TEXT_STOP = 9600018,
    TEXT_AGAIN = 9600019,
    TEXT_RULES_BODY = 9600020,
    TEXT_VIP = 9600021,
    TEXT_SPIRITS = 9501483,
};

constexpr int64_t ASTROLOGER = 3041;
constexpr vz::Color CAPTION{0xcdd6ff}, COUNT{0xffe98a};

// The area with the prizes so far.
constexpr int COLUMNS = 9, ROWS = 3;
constexpr Size CELL{45, 45};
constexpr float STEP = 50;    // distance between cells
constexpr float BOTTOM = 100; // percent

std::string usageText(int64_t times, int64_t privilege)
{
    return fmt::format("({}/{})", times, static_cast<int64_t>(app.role().getVipTimes(privilege)));
}

float between(float least, float most)
{
    return least + (most - least) * static_cast<float>(vz::Random::get().real());
}

}

/// The screen of astrology, with its five masters.
class AstrologyView : public BaseView
{
public:
    void build() override;
    void onFocus() override
    {
        header_->showEnterAction();
        vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_STARS);
    }

private:
    void createHead();
    void createLeftBtn(int place, const char* picture, int64_t title, std::function<void()> click);
    void showMasters();
    void createTray();
    void letTapsEndAuto();
    void createMeteor();
    void createStars();
    void updateUI();

    void bottomBtnCall(int64_t index);
    void buy();
    void toggleAuto();
    bool conditionOneAstro();
    void reqStartAstrology(int64_t index);
    void stopAuto();
    bool canPay(int64_t index) const;
    /// Whether the masters have been loaded, and no reading is still going on.
    bool isReady() const { return model_.getMainState() && model_.getClickEnableFlag(); }
    bool hasNoReadingsLeft() const { return model_.getActiveTimes() >= app.role().getVipTimes(VIP_ASTROLOGY_LOOKS); }

    void onSummoned(const AstrologyModel::SummonResult& result);
    void showPrize(const Prizes& prizes, const AstrologyModel::SummonResult& result);
    void showPrize2(const Prizes& prizes);
    void onPrizeLanded(const msg::ClientPrizeEntry& prize, int index);
    Vec2 getFlyToPosition(int count) const;
    void createAgainTipByIndex(int64_t index);
    void backCall();

    AstrologyModel model_;
    PublicPanel* header_ = nullptr;
    Node* stage_ = nullptr; // centred, as wide as the design
    std::vector<AstrologyRender*> masters_;
    vz::Label* activeTimesLabel_ = nullptr;
    vz::Button* autoButton_ = nullptr;
    vz::Ref<Node> oneBtnEffect_;
    vz::Ref<Node> againTip_;
    Node* itemBg_ = nullptr;
    vz::GridView<std::optional<msg::ClientPrizeEntry>>* prizeView_ = nullptr;
    bool isAutoRunning_ = false;
};

static const vz::RegisterScreen<AstrologyView> registration{ASTROLOGY_VIEW};
static const Door door{FUNCTION_ASTROLOGY, ASTROLOGY_VIEW};

void AstrologyView::build()
{
    // The tutorial forgets the buttons of an earlier astrology screen.
    app.guideModel->unsetCheckPoint(FUNCTION_ASTROLOGY);
    showBg("ui/bg_astrology");
    stage_ = addDesignNodeAtBottom(*this);
    stage_->z = 1;
    createHead();
    // Astrology has no store of its own, and leads to that of the tower.
    createLeftBtn(0, "ui/func_shop", TEXT_STORE, [] { app.scene->pushView(STORE_VIEW, STORE_TOWER_ENTRY); });
    createLeftBtn(1, "ui/func_rules", WORD_RULES_OF_PLAY,
                  [] { vz::make<RulePanel>("", text(TEXT_RULES_BODY))->open(); });
    createLeftBtn(2, "ui/func_spirit", TEXT_SPIRITS, [] { Door::open(FUNCTION_ANGLE); });
    showMasters();
    createTray();
    letTapsEndAuto();
    listen(model_.events, AstrologyModel::ASTROLOGY_GET_INFO_CPL, &AstrologyView::updateUI);
    listen(app.events, PLAYER_INFO_CHANGED, [this](const FieldValues& before) { // a new VIP level may look more often
        if (before.contains(proto::PLAYER_VIP))
            updateUI();
    });
    listen(model_.events, AstrologyModel::ASTROLOGY_SUMMON_SUCCESS, &AstrologyView::onSummoned);
    listen(model_.events, AstrologyModel::ASTROLOGY_RES_ERRO_EVENT, [this] {
        model_.setClickEnableFlag(true);
        stopAuto();
    });
    model_.getAllStatus();
    every(between(5, 15), [this] { createMeteor(); });
    every(between(3, 8), [this] { createStars(); });
}

/// Lets any tap on the screen end the automatic readings. The tap still reaches what is below.
void AstrologyView::letTapsEndAuto()
{
    auto over = add<Node>({.anchor = {0, 0}, .z = 100}, size);
    over->touchable = true;
    over->swallows = false;
    over->onTouch = [this](const vz::Touch& touch) {
        // They end in the next frame. If they ended now, the same tap on a master would begin a reading.
        if (touch.phase == vz::Touch::Ended && isAutoRunning_)
            nextFrame([this] { stopAuto(); });
        return true;
    };
}

void AstrologyView::createHead()
{
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}, .backCall = [this] { backCall(); }, .hideBg = true}));
    header_->z = 3;
    constexpr float OPACITY = .9f;
    kit::field(*this, {.at = {8, 608}, .anchor = {0, .5f}, .z = 4}, {214, 44}, OPACITY);
    kit::label(*this, {.at = {22, 608}, .anchor = {0, .5f}, .z = 5}, text(TEXT_LOOKS), style::LABEL.colored(CAPTION));
    activeTimesLabel_ = kit::label(*this, {.at = {160, 608}, .z = 5}, "", style::LABEL.sized(22).colored(COUNT));
    Vec2 at = size.w < DESIGN_SIZE.w ? Vec2{160, 526} : Vec2{276, 601}; // a tablet has more room under the header
    auto tip = kit::card(*this, {.at = at, .anchor = {0, .5f}, .z = 4}, {400, 62});
    tip->add<HeroIcon>({.at = {-12, 31}, .anchor = {.5f, .5f}, .z = 1}, HeroIcon::Data{.entry = ASTROLOGER}, 66.f);
    kit::label(*tip, {.at = {36, 31}, .anchor = {0, .5f}, .z = 1}, text(TEXT_TIP), style::PAPER.sized(17).wrapped(350));
}

void AstrologyView::createLeftBtn(int place, const char* picture, int64_t title, std::function<void()> click)
{
    float y = 515 - 104 * static_cast<float>(place);
    auto button = add<vz::Button>({.at = {51, y}, .z = 2}, vz::Button::Options{.picture = picture});
    float zoom = 66 / button->size.w;
    button->scale = {zoom, zoom};
    button->onClick = std::move(click);
    kit::label(*this, {.at = {51, y - 45}, .z = 2}, text(title));
}

void AstrologyView::showMasters()
{
    for (int64_t index = 1; index <= MASTERS; index++) {
        float x = 218 + 152 * static_cast<float>(index - 1);
        masters_.push_back(
            stage_->add<AstrologyRender>({.at = {x, 0}}, index, model_, [this, index] { bottomBtnCall(index); }));
        masters_.back()->onBuy = [this] { buy(); };
    }
    auto caption = style::LABEL.sized(17).colored(CAPTION);
    kit::label(*stage_, {.at = {138, 89}, .anchor = {1, .5f}}, text(TEXT_COST), caption);
    kit::label(*stage_, {.at = {138, 46}, .anchor = {1, .5f}}, text(TEXT_PRIZES), caption);
    autoButton_ = kit::button(
        *stage_, {.at = {1024, 68}, .z = 1}, text(TEXT_AUTO), kit::ButtonKind::Yellow, [this] { toggleAuto(); }, 200);
}

/// The tray for the prizes of this visit. It appears with the first one.
void AstrologyView::createTray()
{
    itemBg_ = kit::row(*stage_, {.at = {112, 420}, .anchor = {0, 0}, .z = 2}, {474, 146}, kit::Row::Blue);
    for (int i = 0; i < COLUMNS * ROWS; i++)
        kit::field(*itemBg_,
                   {.at = {13 + STEP * static_cast<float>(i % COLUMNS) + CELL.w / 2,
                           5 + CELL.h * (static_cast<float>(i / COLUMNS) + .5f)}},
                   {42, 42}, .5f);
    prizeView_ = itemBg_->add<vz::GridView<std::optional<msg::ClientPrizeEntry>>>(
        {.at = {13, 5}, .anchor = {0, 0}, .z = 1},
        vz::GridOptions{
            .view = {STEP * COLUMNS, CELL.h * ROWS}, .cell = CELL, .columns = COLUMNS, .gap = {STEP - CELL.w, 0}},
        [](const std::optional<msg::ClientPrizeEntry>& prize, int) -> vz::Ptr<Node> {
            return prize ? vz::Ptr<Node>(itemOf(*prize, CELL.w)) : vz::make<Node>(CELL);
        });
    itemBg_->visible = false;
}

void AstrologyView::createMeteor()
{
    auto star = add<vz::Sprite>({.at = {between(.3f, 1) * size.w, between(.7f, 1) * size.h}}, "ui/white");
    star->size = {90, 3};
    star->rotation = between(-35, -15);
    star->opacity = 0;
    float far = between(1, 3) * 120;
    star->run(vz::seq(vz::spawn(vz::moveBy({-far, -far * .45f}, .9f, vz::Ease::QuadIn),
                                vz::seq(vz::fadeIn(.2f), vz::wait(.3f), vz::fadeOut(.4f))),
                      vz::removeSelf()));
}

void AstrologyView::createStars()
{
    auto star = add<vz::Sprite>({.at = {between(0, 1) * size.w, between(.55f, 1) * size.h}}, "ui/fx_spark");
    float zoom = between(1, 3) * 14 / std::max(star->size.w, 1.f);
    star->scale = {zoom, zoom};
    star->rotation = between(0, 90);
    star->opacity = 0;
    star->run(vz::forever(vz::seq(vz::fadeTo(.9f, 1), vz::fadeTo(.2f, 1))));
    star->delay(between(6, 16), [star] { star->remove(); });
}

void AstrologyView::updateUI()
{
    activeTimesLabel_->setText(usageText(model_.getActiveTimes(), VIP_ASTROLOGY_LOOKS));
    autoButton_->gray = hasNoReadingsLeft();
    for (int64_t index = 1; index <= MASTERS; index++) {
        auto& master = *masters_[static_cast<size_t>(index - 1)];
        master.setBuyTimes(usageText(model_.getBuyTimes(), VIP_ASTROLOGY_PURCHASES));
        master.setRenderColor(model_.getActiveByIndex(index));
        master.getEffectVisible(index == model_.getCurIndex()); // in spite of its name, shows or hides his ring
    }
}

// --- actions

bool AstrologyView::canPay(int64_t index) const
{
    auto cost = model_.cost(index);
    return app.role().getItemNum(cost.item) >= cost.amount;
}

/// A tap on a master asks for a reading. The first master is always active.
void AstrologyView::bottomBtnCall(int64_t index)
{
    if (isAutoRunning_)
        return stopAuto();
    if (!isReady())
        return;
    if (index != 1 && !model_.getActiveByIndex(index))
        return toast(TEXT_ASLEEP);
    if (!canPay(index))
        return toast(WORD_NOT_ENOUGH_GOLD);
    if (hasNoReadingsLeft())
        return toast(TEXT_LIMIT);
    reqStartAstrology(index);
}

void AstrologyView::reqStartAstrology(int64_t index)
{
    model_.setClickEnableFlag(false); // until the prize has landed in the tray
    model_.startAstrology(index);
    if (againTip_)
        againTip_->remove();
}

/// Activates the master who is for sale.
void AstrologyView::buy()
{
    constexpr int64_t INDEX = MASTER_FOR_SALE;
    if (!isReady())
        return;
    if (model_.getActiveByIndex(INDEX))
        return toast(text(TEXT_IS_AWAKE, {text(WORD_CONSTELLATIONS + INDEX - 1)}));
    if (model_.getBuyTimes() >= app.role().getVipTimes(VIP_ASTROLOGY_PURCHASES))
        return toast(TEXT_SOLD_OUT);
    if (!diamondEnoughJudge(static_cast<int64_t>(app.configUtils->getVariable("ASTROLOGY_DIAMOND_PRICE").number())))
        return;
    model_.setClickEnableFlag(false);
    model_.masterActive();
}

// --- automatic readings

void AstrologyView::toggleAuto()
{
    if (app.role().getVip() < model_.getOneBtnNeedVip())
        return toast(text(TEXT_VIP, {model_.getOneBtnNeedVip()}));
    if (isAutoRunning_)
        return stopAuto();
    if (!model_.getMainState()) // the masters haven't been loaded
        return;
    if (!conditionOneAstro()) // it tells the player why
        return;
    if (!model_.getClickEnableFlag()) // a reading is still going on
        return;
    isAutoRunning_ = true;
    autoButton_->setTitle(text(TEXT_STOP));
    oneBtnEffect_ = kit::glow(*autoButton_, autoButton_->size);
    reqStartAstrology(model_.getCurIndex());
}

/// Whether automatic readings can go on; if not, they end, and the player is told why. They never use the last master,
/// which is left to the player.
bool AstrologyView::conditionOneAstro()
{
    int64_t index = model_.getCurIndex();
    if (index == 0) { // only by a fault of the server, since the first master is always active
        stopAuto();
        return false;
    }
    std::string why;
    if (!canPay(index))
        why = text(WORD_NOT_ENOUGH_GOLD);
    else if (hasNoReadingsLeft())
        why = text(TEXT_LIMIT);
    else if (index == MASTERS)
        why = text(TEXT_IS_AWAKE, {text(WORD_CONSTELLATIONS + index - 1)});
    else
        return true;
    stopAuto();
    toast(why);
    return false;
}

void AstrologyView::stopAuto()
{
    isAutoRunning_ = false;
    autoButton_->setTitle(text(TEXT_AUTO));
    if (oneBtnEffect_)
        oneBtnEffect_->remove();
}

// --- prizes

void AstrologyView::onSummoned(const AstrologyModel::SummonResult& result)
{
    updateUI();
    if (result.prizes.empty())
        return model_.setClickEnableFlag(true);
    showPrize(result.prizes, result);
    // By chance, one of the last two masters stays active after a reading, and can be asked again.
    if (result.isAgain && result.index >= MASTER_FOR_SALE)
        createAgainTipByIndex(result.index);
}

/// Lets a spark jump to the newly active constellation, or the present one flare up. Then `showPrize2` lets the prize
/// fly into the tray. Automatic readings do without the spark.
void AstrologyView::showPrize(const Prizes& prizes, const AstrologyModel::SummonResult& result)
{
    if (isAutoRunning_)
        return showPrize2(prizes);
    auto placeOf = [this](int64_t index) {
        return Vec2{masters_[static_cast<size_t>(index - 1)]->position.x, AstrologyRender::SIGN.y};
    };
    Vec2 from = placeOf(result.index), to = placeOf(result.index + (result.isNext ? 1 : 0));
    vz::Audio::get().play(result.isNext ? "Mode_Star_Next" : "Mode_Star_Fall");
    auto spark = stage_->add<vz::Sprite>({.at = from, .z = 3}, "ui/fx_burst");
    spark->size = {70, 70};
    spark->run(vz::seq(vz::spawn(vz::curveTo(from + Vec2{20, 90}, to + Vec2{-20, 90}, to, .5f), vz::rotateBy(180, .5f)),
                       vz::spawn(vz::scaleTo(2, .2f), vz::fadeOut(.2f)),
                       vz::call([this, prizes] { showPrize2(prizes); }), vz::removeSelf()));
}

/// Lets the prize fly from the middle of the screen into the tray. A reading has only one.
void AstrologyView::showPrize2(const Prizes& prizes)
{
    itemBg_->visible = true;
    int index = prizeView_->count(); // the first free place
    prizeView_->insert({});          // an empty cell, until the prize has landed there
    prizeView_->scrollTo(BOTTOM);
    auto prize = prizes.front();
    Vec2 from{stage_->size.w / 2, stage_->size.h / 2 - 40}, to = getFlyToPosition(index + 1);
    auto flying = stage_->add<Node>({.at = from, .anchor = {.5f, .5f}, .z = 4, .scale = .1f}, Size{});
    flying->add<vz::Sprite>({}, "ui/fx_rays")->size = {150, 150};
    flying->add({.anchor = {.5f, .5f}}, itemOf(prize, 60))->enableInfoDialog(false);
    flying->run(vz::seq(vz::spawn(vz::moveTo(to, .3f), vz::scaleTo(.8f, .3f)),
                        vz::call([this, prize, index] { onPrizeLanded(prize, index); }), vz::removeSelf()));
}

/// The prize takes its place in the tray, and the next reading can begin.
void AstrologyView::onPrizeLanded(const msg::ClientPrizeEntry& prize, int index)
{
    auto ding = stage_->add<vz::Sprite>({.at = getFlyToPosition(index + 1), .z = 5}, "ui/fx_burst");
    ding->size = {60, 60};
    ding->run(vz::seq(vz::spawn(vz::scaleTo(1.6f, .25f), vz::fadeOut(.25f)), vz::removeSelf()));
    prizeView_->refresh(index, prize);
    prizeView_->scrollTo(BOTTOM);
    model_.setClickEnableFlag(true);
    if (isAutoRunning_ && conditionOneAstro())
        reqStartAstrology(model_.getCurIndex());
}

/// Where a prize will be in the tray, after it has scrolled to its end.
Vec2 AstrologyView::getFlyToPosition(int count) const
{
    int column = (count - 1) % COLUMNS, row = std::min((count - 1) / COLUMNS, ROWS - 1);
    return itemBg_->position + Vec2{13 + STEP * static_cast<float>(column) + CELL.w / 2,
                                    5 + CELL.h * (static_cast<float>(ROWS - 1 - row) + .5f)};
}

/// The astrologer says that this master can be asked again.
void AstrologyView::createAgainTipByIndex(int64_t index)
{
    if (againTip_)
        return;
    auto tip =
        kit::card(*stage_, {.at = {masters_[static_cast<size_t>(index - 1)]->position.x, 400}, .z = 3}, {244, 76});
    againTip_ = tip;
    auto hero = app.configUtils->getHeroInfoByEntry(ASTROLOGER);
    auto bust = tip->add<vz::Sprite>({.at = {-4, 2}, .anchor = {.5f, 0}, .z = 1},
                                     fmt::format("image/configImage/halfIcon/{}", hero ? hero->head_icon_id() : 0));
    float zoom = 96 / std::max(bust->size.w, 1.f);
    bust->scale = {zoom, zoom};
    kit::label(*tip, {.at = {48, 38}, .anchor = {0, .5f}, .z = 1}, text(TEXT_AGAIN),
               style::PAPER.sized(17).wrapped(170));
}

void AstrologyView::backCall()
{
    model_.recoveryAllRewards(); // forgets the prizes in the tray
    header_->onlyRunOutAction([this] { pop(); });
}
}
