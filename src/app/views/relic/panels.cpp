/*
 * Builds the screens of the relic mode: the players who can be robbed, the log of attempts, and
 * the dialogs for tasks, protection, exploring and composing. Panels that need game data share one
 * RobHolyEquipModel, send requests to it and redraw when its events arrive or when their owner
 * calls them. The record panel drives a series by itself: a request leads to an event with new
 * records, and that event starts the next request. Child pointers kept in members are null until
 * build has run, so updateUI, addRecord and onOk have to come after it.
 */
#include "app/views/relic/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "app/views/relic/RelicPicture.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace relic {

using vz::Size;
using vz::Vec2;

namespace {

// Ids for text(). An entry without a value counts on from the one above, so TEXT_OTHERS is 9504406
// and TEXT_AWAKE is 9504422. A name inserted in the middle shifts all that follow up to the next
// explicit value.
enum Text : int64_t {
    TEXT_TIRED = 9051,
    TEXT_TIRED_BUT_TEA = 48050,
    TEXT_ROB = 9504405,
    TEXT_OTHERS,
    TEXT_ONCE,
    TEXT_FIVE,
    TEXT_UNTIL_WHOLE,
    TEXT_DRINKS,
    TEXT_NUMBER,
    TEXT_ROBBED,
    TEXT_WON_IN_VAIN,
    TEXT_LOST,
    TEXT_FOUND,
    TEXT_IN_VAIN,
    TEXT_DRANK,
    TEXT_HIRE,
    TEXT_PROTECTION,
    TEXT_ENDS_PROTECTION,
    TEXT_DOZES,
    TEXT_AWAKE,
    TEXT_GOT_IT = 9504426,
    TEXT_NOT_HERE,
    TEXT_NOBODY = 9504429,
    TEXT_HOW_MANY = 9504432,
    TEXT_EACH_COSTS,
    TEXT_TITLE = 9504437,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};
constexpr int64_t THIEF = 3161, LION = 2071, GUARD = 1031;
// Anchor in the middle of the bottom edge, so a node placed with it stands on its position and
// grows upward.
constexpr Vec2 FEET{.5f, 0};

/// A beam of light from above.
class Beam : public vz::Node
{
public:
    explicit Beam(float strength) : Node(Size{224, 376}), strength_(strength) { anchor = FEET; }
    void draw(vz::Painter& painter) override
    {
        constexpr float NARROW = 40;
        // Strength has to stay within 0 to 1, as a product that doesn't fit in uint8_t makes this
        // conversion undefined. The .5 used for the stands gives 127.
        auto alpha = static_cast<uint8_t>(255 * strength_);
        vz::Color above(0xfff6c8, 0), below(0xfff0b0, alpha);
        using Vertex = vz::Painter::Vertex;
        // The corners form a trapezoid, 224 wide at the floor and 80 wide at the top, from 72 to
        // 152. The upper corners have alpha 0, so the light fades out with height.
        Vertex a{{0, 0}, {}, below}, b{{size.w, 0}, {}, below}, c{{size.w / 2 + NARROW, size.h}, {}, above},
            d{{size.w / 2 - NARROW, size.h}, {}, above};
        // Two triangles that share the diagonal from a to c fill the shape.
        painter.triangles(nullptr, std::array{a, b, c, a, c, d});
    }

private:
    float strength_;
};

}

void showGotoBuyVitality()
{
    // Nothing opens while one attempt is affordable, so a caller needn't check that first.
    if (RobHolyEquipModel::isCanOfferCost(1))
        return;
    // The pellets change only the message; the OK button opens the same dialog in both cases.
    bool hasTea = app.role().getItemNum(ITEM_VITALITY_PELLET_ENTRY) > 0;
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_TIP),
                          .alertTxt = text(hasTea ? TEXT_TIRED_BUT_TEA : TEXT_TIRED),
                          .okTxt = text(WORD_YES),
                          .okFun = [] { app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY}); }})
        ->open();
}

// --- players who have the piece

RHRobPanel::RHRobPanel(Model model) : Node(app.scene->size), model_(std::move(model))
{
    touchable = true;
    onTouch = [](auto&) { return true; };
}

void RHRobPanel::build()
{
    // The picture reaches .22 of the panel's height past the upper and lower edges, which covers
    // the shift of 40 for heights from about 182 upward.
    constexpr float NEARER = 1.44f;
    auto room = add<vz::Sprite>({.at = center() + Vec2{0, -40}, .z = -2}, "ui/bg_relic");
    room->size = size * NEARER;
    add<vz::ColorRect>({.at = center(), .z = -1}, size, vz::Color(0x140c40, 97));
    // Holds what showEnemies rebuilds, so that clearing it leaves the background and the bottom
    // bar alone.
    content_ = add<Node>({.anchor = {0, 0}}, size);
    auto bar = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = FEET, .z = 2}, "ui/bottom", Size{size.w, 70});
    auto warning = bar->add<Node>({.anchor = {0, 0}}, bar->size);
    warning->add<vz::Sprite>({.at = {50, 32}}, "ui/relic_guard")->size = {48, 48};
    kit::label(*warning, {.at = {84, 30}, .anchor = {0, .5f}}, text(TEXT_ENDS_PROTECTION),
               style::LABEL.sized(18).colored(PALE));
    auto warn = [warning] { warning->visible = RobHolyEquipModel::isHiding(); };
    // Sets the first state at once instead of leaving the warning visible until the timer fires.
    warn();
    every(1, warn); // it ends with the first robbery, or by itself
    // The button only sends the query. The players on screen change when updateUI is called
    // afterwards.
    others_ = kit::button(
        *bar, {.at = {size.w - 142, 31}}, text(TEXT_OTHERS), kit::ButtonKind::Small,
        [this] { model_->queryHolders(model_->robPiece()); }, 200);
    wait_ = kit::label(*bar, {.at = {size.w - 260, 31}, .anchor = {1, .5f}}, "", style::LABEL.sized(19).colored(PALE));
}

// Shows the model's current players and starts the wait for the next query again. It has to be
// called after each new answer, since this panel doesn't listen for one.
void RHRobPanel::updateUI()
{
    constexpr int64_t WAIT = 6; // seconds until the player can ask for others
    showEnemies();
    others_->setEnabled(false);
    // The deadline is in whole seconds of server time: 1000.9 is cut to 1000 and gives 1006, so
    // the wait can be up to a second shorter than WAIT.
    countDown(*wait_, static_cast<int64_t>(vz::Clock::get().serverTime()) + WAIT, "",
              [this] { others_->setEnabled(true); });
}

void RHRobPanel::showEnemies()
{
    // Without this, each update would put new players on top of the former ones.
    content_->removeChildren();
    auto piece = displayInfo(model_->robPiece());
    auto ribbon =
        content_->add<vz::NinePatch>({.at = {size.w / 2, size.h - 84}, .z = 3}, "ui/ribbon_toast", Size{440, 50});
    kit::label(*ribbon, {.at = ribbon->center()}, piece.name,
               style::TITLE.sized(24).colored(style::quality(static_cast<int>(piece.quality))));
    auto& enemies = model_->robPlayer();
    // The first entry gets the highlight without any comparison, so this relies on the order in
    // which the model keeps the players.
    for (size_t i = 0; i < enemies.size(); i++)
        showEnemy(enemies[i], i, i == 0);
    if (enemies.empty())
        showNobody();
}

void RHRobPanel::showEnemy(const msg::RelicEnemy& enemy, size_t place, bool isBest)
{
    constexpr float FLOOR = 194;
    // The row is laid out for four places, centred at -1.5, -.5, .5 and 1.5 steps from the middle.
    // A width of 1136 gives the full 264; 960 gives 239, which still leaves 3 between the name
    // rows of 236. A fifth place would be off centre.
    float step = std::min(264.f, size.w / 4 - 1);
    constexpr Size ROW{236, 92};
    // The beams appear from left to right.
    auto stand =
        content_->add<Node>({.at = {size.w / 2 + step * (static_cast<float>(place) - 1.5f), FLOOR}, .anchor = {0, 0}});
    // Starts invisible so that nothing shows during the wait. Place 3 begins to appear after .36
    // seconds and is complete after .56.
    stand->opacity = 0;
    stand->run(vz::seq(vz::wait(.12f * static_cast<float>(place)), vz::fadeIn(.2f)));
    stand->add<Beam>({}, .5f);
    auto floor = stand->add<vz::Sprite>({}, "ui/glow_soft_gold");
    floor->size = {250, 60};
    floor->opacity = isBest ? .9f : .5f;
    auto who = stand->add<Role>({.anchor = FEET, .z = 1}, imageOfHero(enemy.model(), THIEF), isBest ? 1.35f : 1.25f);
    // Places 0 and 1 look to the right, the others to the left, so all face the middle of the row.
    who->faceAt(place > 1 ? -10000 : 10000);
    // The handler keeps its own copy of the enemy, because the reference points into the model's
    // list, which may change while this node exists. onRob is read at the click, so the owner can
    // set it after build, but an empty one would throw.
    who->onClick = [this, enemy] { onRob(enemy); };
    auto piece = stand->add<Node>({.at = {0, 290}, .anchor = {.5f, .5f}, .z = 2}, Size{64, 64});
    if (isBest)
        kit::glow(*piece, piece->size);
    piece->add<Item>({.at = piece->center()}, Item::Data{model_->robPiece()}, 64.f);
    auto row = kit::row(*stand, {.at = {0, -66}, .z = 3}, ROW, isBest ? kit::Row::Mine : kit::Row::Blue);
    // The name starts at 18 and may take 122, so it ends by 140 and leaves 80 for the ability,
    // which ends at 220.
    kit::label(*row, {.at = {18, 66}, .anchor = {0, .5f}}, enemy.name(), style::LABEL.sized(19))->shrinkTo(122);
    kit::label(*row, {.at = {ROW.w - 16, 66}, .anchor = {1, .5f}},
               vz::numberSwitch(static_cast<double>(enemy.ability())), style::LABEL.sized(19).colored(GOLD));
    priceButton(
        *row, {.at = {ROW.w / 2, 30}}, text(TEXT_ROB),
        {RobHolyEquipModel::costOfAttempt(), ITEM_VITALITY_ENTRY, "ui/res_vitality"},
        isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, enemy] { onRob(enemy); }, 208);
}

void RHRobPanel::showNobody()
{
    auto stand = content_->add<Node>({.at = {size.w / 2, 214}, .anchor = {0, 0}});
    stand->add<Beam>({}, .5f);
    stand->add<Role>({.anchor = FEET, .z = 1}, THIEF, 1.2f);
    kit::label(*stand, {.at = {0, -34}, .z = 2}, text(TEXT_NOBODY), style::LABEL.sized(20));
    // Like onRob, onExplore is read at the click and has to be set by then.
    kit::button(
        *stand, {.at = {0, -90}, .z = 2}, text(WORD_RELIC_EXPLORE), kit::ButtonKind::Yellow, [this] { onExplore(); },
        230);
}

// --- results

RHRecordPanel::RHRecordPanel(Model model, int64_t relic, int64_t piece, Run run, bool usesPellets,
                             std::vector<RobRecordEntry> records)
    : ReportPanel(text(TEXT_TITLE), THIEF, 1.75f), model_(std::move(model)), relic_(relic), piece_(piece), run_(run),
      usesPellets_(usesPellets), records_(std::move(records))
{}

void RHRecordPanel::build()
{
    ReportPanel::build();
    ignoreMaskClick = true;
    std::vector<ReportRow> rows;
    // Goes backward to put the latest on top: three records give rows 3, 2, 1. Counting from size
    // to 1 keeps the unsigned index from wrapping below zero, also for an empty list.
    for (size_t i = records_.size(); i > 0; i--)
        rows.push_back(rowOf(records_[i - 1], i));
    show(rows);
    // One event can bring several records. All are added first, and then a single delayed call
    // goes on with the series, so a batch doesn't start several requests.
    listen(model_->events, RobHolyEquipModel::RH_ADD_ROB_RECORD, [this](const std::vector<RobRecordEntry>& records) {
        for (auto& record : records)
            addRecord(record);
        delay(.5, [this] { startNextAttempt(); });
    });
    // The flag is not reset, so after an error this panel starts no further attempts, even if a
    // delayed call is still waiting.
    listen(model_->events, RobHolyEquipModel::RH_ROB_ERROE, [this] { isOver_ = true; });
    // A panel opened with earlier records just shows them. The first request comes after both
    // listeners are in place, so that even an immediate answer is received.
    if (records_.empty())
        startNextAttempt();
}

int RHRecordPanel::totalGetNum() const
{
    // Includes the records passed to the constructor, not just those added since.
    return static_cast<int>(std::ranges::count(records_, true, &RobRecordEntry::isDrop));
}

void RHRecordPanel::addRecord(const RobRecordEntry& record)
{
    // Has to come before insert, because the new size is the row's number: after three records the
    // next row is number 4, as build would count it.
    records_.push_back(record);
    insert(rowOf(record, records_.size()));
    setHostText(text(record.isDrop ? TEXT_GOT_IT : TEXT_NOT_HERE));
}

/// Starts the next attempt of a series, unless it is finished.
void RHRecordPanel::startNextAttempt()
{
    // Asked again before each step, since the last attempt may have found a piece.
    auto missing = RobHolyEquipModel::getLackItemsEntry(relic_);
    // A DRANK record doesn't count as an attempt, so after a pellet a run of ONCE or FIVE still
    // gets its exploration.
    bool hasTried = std::ranges::count(records_, RobRecordEntry::TRIED, &RobRecordEntry::showType) > 0;
    // A robbery starts nothing here. ONCE and FIVE end once a TRIED record is in the list, while
    // UNTIL_WHOLE goes on until no piece is missing or isOver_ is set.
    bool isThrough = run_ == ROBBERY || (run_ != UNTIL_WHOLE && hasTried) || missing.empty();
    if (isOver_ || isThrough)
        return;
    if (!RobHolyEquipModel::isCanOfferCost(1)) {
        // Returns without exploring; the series continues when the model reports new records, and
        // vitality is then checked again.
        if (usesPellets_ && app.role().getItemNum(ITEM_VITALITY_PELLET_ENTRY) > 0)
            return model_->usePellet();
        // Ends the series for good, so buying vitality in the dialog doesn't resume it.
        isOver_ = true;
        return showGotoBuyVitality();
    }
    // Stays with the chosen piece while it is missing, then turns to the first other one. The list
    // has an element here, as an empty one has already returned above.
    int64_t piece = std::ranges::count(missing, piece_) ? piece_ : missing.front();
    // FIVE and UNTIL_WHOLE send the same request. They differ in whether startNextAttempt sends
    // another one after the answer.
    run_ == ONCE ? model_->explore(piece) : model_->exploreRepeatedly(piece);
}

ReportRow RHRecordPanel::rowOf(const RobRecordEntry& record, size_t number)
{
    ReportRow row{.when = text(TEXT_NUMBER, {static_cast<int64_t>(number)}),
                  .isGood = record.isDrop || record.isWon,
                  .prizes = record.prize,
                  .isBest = record.isDrop};
    // The piece found is kept in entry, apart from the other prizes, so it is added here and put
    // first.
    if (record.isDrop) {
        auto& piece = *row.prizes.emplace(row.prizes.begin());
        piece.set_category(TYPE_ITEM);
        piece.set_refer(record.entry);
        piece.set_amount(1);
    }
    // Has to be tested before fightInfo, because a DRANK record without a fight would otherwise be
    // shown as an exploration.
    if (record.showType == RobRecordEntry::DRANK) {
        row.item = ITEM_VITALITY_PELLET_ENTRY;
        row.words = text(TEXT_DRANK);
    } else if (record.fightInfo.empty()) {
        row.item = record.entry;
        row.words = text(record.isDrop ? TEXT_FOUND : TEXT_IN_VAIN);
    } else {
        row.outcome = record.isWon ? ReportRow::WON : ReportRow::LOST;
        row.avatar = record.enemy.model();
        row.name = record.enemy.name();
        // A fight can be won without getting the piece, so there are three outcomes: robbed, won
        // in vain and lost.
        row.words = text(record.isDrop ? TEXT_ROBBED : record.isWon ? TEXT_WON_IN_VAIN : TEXT_LOST);
        // The id is copied because the record may move when records_ grows. The other values are
        // read at the click, so the report request also carries records added after this row.
        row.play = [this, id = record.fightInfo] {
            model_->requestFightReport(id, {.entry1 = relic_, .entry2 = piece_, .recordData = records_});
        };
    }
    // Pellet and exploration rows are named after their item; a fight sets none here and keeps the
    // opponent's name.
    if (row.item)
        row.name = displayInfo(row.item).name;
    return row;
}

// --- tasks

RHRewardPanel::RHRewardPanel(Model model) : LayerDialog(text(WORD_RELIC_TASKS), {740, 470}), model_(std::move(model)) {}

void RHRewardPanel::build()
{
    LayerDialog::build();
    // Four cells of 92 with three gaps of 7 take 389 of the 396 in view; further tasks need
    // scrolling.
    list_ = bg->add<vz::GridView<Task>>({.at = {30, 28}, .anchor = {0, 0}},
                                        vz::GridOptions{.view = {680, 396}, .cell = {680, 92}, .gap = {0, 7}},
                                        [this](const Task& task, int) { return cellOf(task); });
    // Claiming doesn't touch the list itself. The cells are rebuilt when the model sends its task
    // event.
    auto refresh = [this] { list_->refill(model_->getTaskData()); };
    listen(model_->events, RobHolyEquipModel::RH_TASK_DATA_UPDATE, refresh);
    refresh();
}

vz::Ptr<vz::Node> RHRewardPanel::cellOf(const Task& task)
{
    auto cell = vz::make<Node>(Size{680, 92});
    kit::row(*cell, {.at = cell->center()}, cell->size, task.isComplete ? kit::Row::Mine : kit::Row::Plain);
    kit::label(*cell, {.at = {24, 62}, .anchor = {0, .5f}}, text(task.row->name()), style::PAPER.sized(20))
        ->shrinkTo(230, 13);
    auto bar = kit::bar(*cell, {.at = {24, 30}, .anchor = {0, .5f}}, kit::Bar::Experience, {210, 20});
    // A required amount of 0 is treated as 1 to avoid dividing by zero. Progress of 7 out of 5
    // fills the bar to 100 percent, while the label still reads 7/5.
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(task.comp_progress) /
                                        static_cast<float>(std::max<int64_t>(1, task.row->progress()))));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", task.comp_progress, task.row->progress()),
               style::LABEL.sized(15));
    // There is room for four prizes: the fourth is centred at 506 and ends at 539, just before the
    // claim button, which begins at 540.
    float x = 290;
    for (auto& prize : app.role().getItemsByDropId(task.row->drop())) {
        cell->add({.at = {x, 46}}, itemOf(prize, 66));
        x += 72;
    }
    // Captures the table row and not the task, which is a reference that may not outlive this
    // call.
    auto button = kit::button(
        *cell, {.at = {600, 46}}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow,
        [this, row = task.row] { model_->claim(*row); }, 120);
    button->setEnabled(task.isComplete);
    return cell;
}

// --- protection

RHHidingRobPanel::RHHidingRobPanel(Model model)
    : LayerDialog(text(WORD_RELIC_PROTECT), {660, 500}), model_(std::move(model))
{}

void RHHidingRobPanel::build()
{
    LayerDialog::build();
    auto options = RobHolyEquipModel::getHidingInfo();
    // The last option counts as the best, so the order of getHidingInfo decides which card gets
    // the glow and the guard who is awake.
    for (size_t i = 0; i < options.size(); i++)
        showOption(i, i == options.size() - 1);
    auto words =
        kit::label(*bg, {.at = {330, 52}}, text(TEXT_PROTECTION), style::LABEL.sized(18).colored(vz::Color(0xffe6b6)));
    words->shrinkTo(600, 13);
    // This event also comes after a reconnection, without a new guard.
    listen(model_->events, RobHolyEquipModel::RH_UPDATE_HIDING_END_TIME, [this, before = RobHolyEquipModel::endTime()] {
        // Compares with the end time at build, so the dialog stays open after a request until the
        // protection has really changed.
        if (RobHolyEquipModel::endTime() != before)
            close();
    });
}

void RHHidingRobPanel::showOption(size_t number, bool isBest)
{
    constexpr Size CARD{292, 360};
    auto option = RobHolyEquipModel::getHidingInfo()[number];
    // Two cards fit the width of 660: they are centred at 178 and 482, with 12 between them and 32
    // at each side.
    auto place = bg->add<Node>({.at = {178 + 304 * static_cast<float>(number), 272}, .anchor = {.5f, .5f}}, CARD);
    if (isBest)
        kit::glow(*place, CARD);
    // Only this inner node clips, to keep the figures within the card. The frame, labels and
    // button belong to the outer node and are drawn above it.
    auto card = place->add<Node>({.anchor = {0, 0}}, CARD);
    card->clips = true;
    card->add<vz::Sprite>({.at = card->center()}, fmt::format("ui/card_ground_{}", isBest ? 4 : 3))->size = {
        CARD.w - 8, CARD.h - 8};
    constexpr int64_t FINEST = 25040;
    card->add<RelicPicture>({.at = {213, 180}}, FINEST, std::vector<bool>{}, 126.f);
    auto guard = card->add<Role>({.at = {108, 98}, .anchor = FEET, .z = 1}, isBest ? GUARD : LION, 1.15f);
    if (!isBest)
        guard->playAction("asleep");
    place->add<vz::NinePatch>({.at = place->center(), .z = 1}, fmt::format("ui/card_hero_{}", isBest ? 4 : 3), CARD);
    // The time is in seconds, so 28800 is shown as 8.
    kit::label(*place, {.at = {CARD.w - 24, CARD.h - 40}, .anchor = {1, .5f}, .z = 2},
               fmt::format("{} {}", option.time / 3600, text(WORD_HOURS)), style::TITLE.sized(30));
    kit::label(*place, {.at = {CARD.w / 2, 80}, .z = 2}, text(isBest ? TEXT_AWAKE : TEXT_DOZES),
               style::LABEL.sized(17));
    priceButton(
        *place, {.at = {CARD.w / 2, 38}, .z = 2}, text(TEXT_HIRE), {option.price},
        isBest ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue,
        [this, number, option] {
            // The request is sent only if the price check passes. The option goes to the model as
            // its index in getHidingInfo, counted from 0.
            if (diamondEnoughJudge(option.price))
                model_->buyProtection(static_cast<int64_t>(number));
        },
        200);
}

// --- quick explores

RHRobAllStonePanel::RHRobAllStonePanel(Begin begin)
    : LayerDialog(text(WORD_RELIC_EXPLORE), {460, 420}), begin_(std::move(begin))
{}

void RHRobAllStonePanel::build()
{
    LayerDialog::build();
    auto cost = kit::label(*bg, {.at = {210, 356}}, text(TEXT_EACH_COSTS), style::LABEL.sized(19).colored(PALE));
    // Placed from the measured width of the label, so it follows texts of any length: a width of
    // 200 puts it at 344.
    kit::price(*bg, {.at = {210 + cost->size.w / 2 + 34, 356}}, "ui/res_vitality",
               std::to_string(RobHolyEquipModel::costOfAttempt()), style::LABEL.sized(20),
               {ITEM_VITALITY_ENTRY, RobHolyEquipModel::costOfAttempt()});
    struct
    {
        int64_t words;
        RHRecordPanel::Run run;
    } ways[] = {{TEXT_ONCE, RHRecordPanel::ONCE},
                {TEXT_FIVE, RHRecordPanel::FIVE},
                {TEXT_UNTIL_WHOLE, RHRecordPanel::UNTIL_WHOLE}};
    // The buttons stand at 296, 218 and 140, which leaves the space around 62 for the checkbox.
    float y = 296;
    for (auto [words, run] : ways) {
        kit::button(
            *bg, {.at = {230, y}}, text(words),
            run == RHRecordPanel::UNTIL_WHOLE ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue,
            [this, run] {
                // The choice has to be set before close, which is meant to run it. It holds copies
                // and not this, because the dialog may be gone by then. Closing the dialog in
                // another way leaves no choice set here.
                setClosedCall([begin = begin_, run, usesPellets = usesPellets_] { begin(run, usesPellets); });
                close();
            },
            320);
        y -= 78;
    }
    // Starts unchecked to match usesPellets_, which the buttons read when pressed.
    kit::check(
        *bg, {.at = {70, 62}}, text(TEXT_DRINKS), false, [this](bool usesPellets) { usesPellets_ = usesPellets; },
        style::LABEL.sized(18));
}

// --- several at once

RHComposeConfirmPanel::RHComposeConfirmPanel(int64_t relic, int64_t most, std::function<void(int64_t)> compose)
    : BaseConfirmDialog({.titleTxt = text(WORD_RELIC_COMPOSE)}), relic_(relic), most_(most),
      compose_(std::move(compose))
{}

void RHComposeConfirmPanel::build()
{
    BaseConfirmDialog::build();
    showOkOnly();
    auto& paper = *infoWarpBg;
    float middle = paper.size.w / 2;
    auto icon = paper.add<Item>({.at = {middle, paper.size.h - 64}}, Item::Data{relic_, 1, TYPE_ARTIFACT}, 84.f);
    kit::label(paper, {.at = {middle, paper.size.h - 128}}, text(TEXT_HOW_MANY), style::PAPER.sized(18));
    picker_ = paper.add<QuantityPicker>({.at = {middle, 44}, .anchor = {.5f, .5f}}, most_, paper.size.w - 60);
    // Set before choose, so that a change reported there already reaches the icon, which was
    // created with an amount of 1.
    picker_->onChange = [icon](int64_t amount) { icon->setNum(amount); };
    // Starts with the largest amount, so confirming at once composes as many as possible.
    picker_->choose(most_);
}

void RHComposeConfirmPanel::onOk()
{
    // Reads the amount at the moment of confirming; the caller's function does the composing and
    // must not be empty.
    compose_(picker_->quantity());
}

}
