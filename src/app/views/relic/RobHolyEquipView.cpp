#include "app/config/ConfigUtils.h"
#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/home/Door.h"
#include "app/rules/attributes.h"
#include "app/rules/relic.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/speech.h"
#include "app/views/heroes/GrowthPanel.h"
#include "app/views/heroes/artifacts.h"
#include "app/views/relic/RHComposeConfirmPanel.h"
#include "app/views/relic/RHHidingRobPanel.h"
#include "app/views/relic/RHRecordPanel.h"
#include "app/views/relic/RHRewardPanel.h"
#include "app/views/relic/RHRobAllStonePanel.h"
#include "app/views/relic/RHRobPanel.h"
#include "app/views/relic/RelicPicture.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/player.pb.h"
#include "vz/Audio.h"
#include "vz/Random.h"
#include <numbers>

using vz::Size;
using vz::Vec2;

namespace relic {

namespace {

enum Text : int64_t {
    TEXT_GO_ROBBING = 9005,
    TEXT_ENDS_PROTECTION = 9004,
    TEXT_PROTECTED = 48772,
    TEXT_HAS_IT = 48773,
    TEXT_FULL = 48774,
    TEXT_FUSE = 500000243,
    TEXT_ARTIFACTS = 9504404,
    TEXT_PIECES = 9504423,
    TEXT_AFTER_FUSION,
    TEXT_FIRST_WORDS,
    TEXT_HOT = 9504428,
    TEXT_CHOOSE_TWO = 9504430,
    TEXT_OTHER_QUALITY,
    TEXT_WORDS = 9504434,
    TEXT_EXPERIENCE = 9504438,
};

constexpr vz::Color PALE{0xb9c8ff}, GREEN{0xa8f090}, COUNT{0x8bf07a};
constexpr int64_t THIEF = 3161, SMITH = 2021;
constexpr Size LIST{216, 404}, ROW{202, 76};
constexpr int64_t STEP_COMPOSE = 20390, STEP_TASKS = 20400;
constexpr float SLIDE = .15f;
constexpr int PIECES = 4; // z of the pieces around the relic
constexpr int64_t ONE_ATTEMPT = 1;

/// The number of spare artifacts without upgrades, by entry. Only those can be fused.
std::map<int64_t, int64_t> fusibleArtifacts()
{
    std::map<int64_t, int64_t> amounts;
    for (auto& [id, artifact] : app.roleModel->getAllArtifacts()) {
        int64_t entry = artifact.record.entry();
        if (canFuse(artifact.record) && RobHolyEquipModel::nextQualityOf(entry))
            amounts[entry]++;
    }
    return amounts;
}

}

/// A crack between two sectors of the relic. Beside a new piece it flashes.
static void addCrack(vz::Node& relic, float angle, bool flashes)
{
    auto crack = relic.add<vz::Sprite>({.anchor = {.5f, .05f}, .z = 1}, "ui/relic_crack");
    crack->size = {30, 130};
    crack->rotation = angle * 180 / std::numbers::pi_v<float>;
    if (flashes)
        crack->run(vz::seq(vz::wait(.45f), vz::repeat(3, vz::seq(vz::fadeTo(.2f, .1f), vz::fadeTo(1, .1f)))));
}

/// The name of a relic's bonus. The last three digits of its class are the kind of bonus: a fixed value and a rate can
/// have different names.
static std::string attributeName(int64_t bonusClass)
{
    auto row = app.configUtils->getAttributeInfoById(attributeOfClass(bonusClass));
    auto kind = static_cast<int>(bonusClass % 1000);
    bool isNamed = row && kind >= 1 && kind <= row->lang_size();
    return isNamed ? text(row->lang(kind - 1)) : heroes::bonusName(bonusClass);
}

/// A row with a bonus; with `old` also the value before a fusion.
static void addBonus(vz::Node& on, Vec2 at, const std::string& name, const std::string& value,
                     const std::string& old = {})
{
    auto field = kit::field(on, {.at = at}, {210, 38});
    kit::label(*field, {.at = {14, 19}, .anchor = {0, .5f}}, name, style::LABEL.sized(17).colored(PALE))
        ->shrinkTo(86, 11);
    if (!old.empty()) {
        kit::label(*field, {.at = {126, 19}, .anchor = {1, .5f}}, old, style::LABEL.sized(16));
        field->add<vz::Sprite>({.at = {139, 19}}, "ui/arrow")->size = {16, 16};
    }
    kit::label(*field, {.at = {196, 19}, .anchor = {1, .5f}}, (old.empty() ? "+" : "") + value,
               style::LABEL.sized(18).colored(GREEN));
}

/// The relic screen, a museum at night: the chosen relic floats above its pedestal, dark where pieces are missing.
class RobHolyEquipView : public BaseView, public Resumable
{
public:
    explicit RobHolyEquipView(RobHolyEquipData data = {}) : data_(std::move(data)) {}
    void build() override;
    void onFocus() override { vz::Audio::get().playMusic(UI_EFFECT_MUSIC::TRIAL); }
    double onLoseFocus() override
    {
        app.guideModel->unsetCheckPoint(FUNCTION_ROB_HOLY_PALACE); // the tutorial can't point at this screen any more
        return BaseView::onLoseFocus();
    }
    std::any arguments() const override
    {
        auto relic = model_->getSelectItemInfo();
        return ROB_HOLY_EQUIP_VIEW.with({.selectEntry = relic ? relic->entry() : 0});
    }

private:
    using Relic = RobHolyEquipModel::Relic;
    /// A row of the list on the left: a relic with its pieces, or artifacts that can be fused.
    struct Choice
    {
        int64_t entry;
        int64_t has, of; // `of` is 0 for artifacts that can be fused
    };

    void showLevel();
    void showKeeper();
    void talk(int64_t words);
    void slideIn(Node& part, Vec2 from);

    void createFusionButton();
    void updateItemShowPanel();
    void showList();
    vz::Ptr<Node> cellOf(const Choice& choice);
    static void addProgress(Node& face, const Choice& choice, bool isLit);
    bool isChosen(int64_t entry);
    void choose(int64_t entry);
    void listenToModel();
    void refreshAfterReconnection();
    void forgetFusedArtifacts();
    std::vector<bool> takeNewPieces(int64_t relic, const std::vector<bool>& has);
    void showRelic(Relic relic);
    void showPiece(const RobHolyEquipModel::PieceCount& piece, Vec2 at, bool isFirstMissing);
    Node& addFloatingRelic(int64_t relic, const std::vector<bool>& has, bool isWhole, Vec2 middle);
    void flyIn(int64_t piece, Vec2 from, Vec2 to);
    void showFusion();
    void showFusionResult(Relic target, Vec2 middle);
    void showFusedArtifact(int64_t& entry, float side);
    void showAttributes(Relic relic, Relic before = nullptr);
    void showFooter(Relic relic);
    void showFusionButtons();
    void showRelicButtons(Relic relic);
    void createProtection();
    void showProtection();

    void askToRob(int64_t piece);
    void openRobPanel();
    void closeRobPanel();
    void tryToRob(const msg::RelicEnemy& enemy);
    void showRobbery(const RobRecordEntry& record);
    void openRecord(RHRecordPanel::Run run, bool usesPellets = false, std::vector<RobRecordEntry> records = {},
                    int64_t piece = 0);
    void quickExplore();
    void compose(Relic relic);
    void fuse();
    void showComposed(const RobHolyEquipModel::Composed& composed);
    void landNewRelic(int64_t relic, Vec2 at);
    void finishComposing(const Prizes& prizes);

    RobHolyEquipData data_;
    std::shared_ptr<RobHolyEquipModel> model_;
    vz::GridView<Choice>* list_ = nullptr;
    Node *content_ = nullptr, *attributes_ = nullptr, *bottom_ = nullptr, *level_ = nullptr;
    vz::Button* fusion_ = nullptr;
    vz::NinePatch* protection_ = nullptr;
    vz::Label* protectedFor_ = nullptr;
    Role* keeper_ = nullptr;
    vz::Ref<Node> words_;
    vz::Ref<RHRobPanel> robPanel_;
    vz::Ref<RHRecordPanel> record_;
    bool isComposing_ = false; // from the request to the end of the animation
    bool isFusing_ = false;    // the page for fusion is open
    bool hasSmith_ = false;    // the smith is shown instead of the thief
    int64_t firstArtifact_ = 0, secondArtifact_ = 0;
    std::pair<int64_t, std::vector<bool>> piecesBefore_; // the shown relic, and which of its pieces the player had
};

static const vz::RegisterScreen<RobHolyEquipView> registration{ROB_HOLY_EQUIP_VIEW};
static const Door door{FUNCTION_ROB_HOLY_PALACE, ROB_HOLY_EQUIP_VIEW};
static const Door fusion{FUNCTION_RHEQUIP_RHBTN, ROB_HOLY_EQUIP_VIEW};

void RobHolyEquipView::build()
{
    model_ = std::make_shared<RobHolyEquipModel>();
    showBg("ui/bg_relic");
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{.resType = {ITEM_VITALITY_ENTRY}, .hideBg = true}));
    header->backPreCall = [this] {
        if (!robPanel_)
            return true;
        closeRobPanel();
        return false;
    };
    showLevel();
    showKeeper();
    content_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    bottom_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, 84});
    attributes_ = add<Node>({.at = {size.w - 252, size.h - 78}, .anchor = {0, 1}, .z = 2}, Size{246, 252});
    list_ = add<vz::GridView<Choice>>({.at = {0, size.h - 474}, .anchor = {0, 0}, .z = 2},
                                      vz::GridOptions{.view = LIST, .cell = ROW, .gap = {0, 6}, .margin = {8, 0, 6, 0}},
                                      [this](const Choice& choice, int) { return cellOf(choice); });
    createFusionButton();
    createProtection();

    listenToModel();
    model_->selectItemByEntry(data_.selectEntry ? data_.selectEntry
                                                : RobHolyEquipModel::getArtifactEntryByPiece(data_.pieceEntry));
    updateItemShowPanel();
    slideIn(*list_, {-LIST.w, 0});
    slideIn(*attributes_, {250, 0});
    slideIn(*bottom_, {0, -84});
    if (auto& panel = data_.panelData) { // back from the replay of an attempt
        int64_t piece = panel->entry2;
        openRecord(RHRecordPanel::ROBBERY, /*usesPellets=*/false, panel->recordData, piece);
    }
}

void RobHolyEquipView::createFusionButton()
{
    fusion_ = kit::button(
        *this, {.at = {109, 124}, .z = 2}, text(TEXT_FUSE), kit::ButtonKind::Blue,
        [this] {
            isFusing_ = !isFusing_;
            firstArtifact_ = secondArtifact_ = 0;
            updateItemShowPanel();
        },
        198);
    fusion_->visible = app.roleModel->isOpen(FUNCTION_RHEQUIP_RHBTN);
}

void RobHolyEquipView::createProtection()
{
    protection_ = add<vz::NinePatch>({.at = {size.w / 2 - 20, 107}, .z = 2}, "ui/name", Size{288, 34});
    protection_->add<vz::Sprite>({.at = {37, 19}}, "ui/relic_guard")->size = {34, 34};
    kit::label(*protection_, {.at = {62, 17}, .anchor = {0, .5f}}, text(TEXT_PROTECTED), style::LABEL.sized(18));
    protectedFor_ =
        kit::label(*protection_, {.at = {156, 17}, .anchor = {0, .5f}}, "", style::LABEL.sized(19).colored(COUNT));
}

void RobHolyEquipView::listenToModel()
{
    auto& events = model_->events;
    listen(events, RobHolyEquipModel::RH_TASK_DATA_UPDATE, // the tasks' button may get a red dot
           [this] { showFooter(isFusing_ ? nullptr : model_->getSelectItemInfo()); });
    listen(events, RobHolyEquipModel::RH_SHOW_PUBLIC_REWARDS_PANEL_EQUIP,
           [](const Prizes& prizes) { RewardsPanel::show(prizes, [] { app.guideModel->check(STEP_TASKS); }); });
    listen(events, RobHolyEquipModel::PH_UPDATE_ROB_PANEL, &RobHolyEquipView::openRobPanel);
    listen(events, RobHolyEquipModel::RH_ROB_PLAYER_OK, &RobHolyEquipView::showRobbery);
    // Despite its name, the event tells that any request was refused. Here only a composition has to end.
    listen(events, RobHolyEquipModel::RH_ROB_ERROE, [this] {
        bool wasComposing = std::exchange(isComposing_, false);
        if (wasComposing) // somebody may have robbed a piece meanwhile
            updateItemShowPanel();
    });
    listen(events, RobHolyEquipModel::RH_SHOW_COMPOSE_OK, &RobHolyEquipView::showComposed);
    listen(events, RobHolyEquipModel::RH_UPDATE_HIDING_END_TIME, &RobHolyEquipView::showProtection);
    listen(app.events, ITEM_INFO_CHANGED, [this] {
        bool isCovered = robPanel_ || record_ || isComposing_; // the page is updated when they end
        if (!isCovered)
            updateItemShowPanel();
    });
    listen(app.events, PLAYER_INFO_CHANGED, &RobHolyEquipView::showLevel);
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, &RobHolyEquipView::refreshAfterReconnection);
}

/// Requests whose replies got lost with the connection may have fused artifacts, or bought protection.
void RobHolyEquipView::refreshAfterReconnection()
{
    forgetFusedArtifacts();
    updateItemShowPanel();
    // Shows until when the player is protected. If that has changed, the panel that sells protection closes by itself.
    model_->events.dispatch(RobHolyEquipModel::RH_UPDATE_HIDING_END_TIME);
}

/// Of the two artifacts chosen to be fused, keeps those that the player still has.
void RobHolyEquipView::forgetFusedArtifacts()
{
    auto left = fusibleArtifacts(); // the two chosen ones may be of the same kind, so each counts on its own
    for (auto chosen : {&firstArtifact_, &secondArtifact_})
        if (left[*chosen]-- <= 0)
            *chosen = 0;
    if (!firstArtifact_)
        std::swap(firstArtifact_, secondArtifact_);
}

void RobHolyEquipView::slideIn(Node& part, Vec2 from)
{
    Vec2 home = part.position;
    part.position = home + from;
    part.run(vz::moveTo(home, SLIDE, vz::Ease::SineOut));
}

void RobHolyEquipView::showLevel()
{
    if (level_)
        level_->remove();
    level_ = add<Node>({.at = {20, size.h - 34}, .anchor = {0, .5f}, .z = 10}, Size{240, 30});
    auto& role = *app.roleModel;
    auto name = kit::label(*level_, {.at = {0, 15}, .anchor = {0, .5f}}, fmt::format("Lv.{}", role.getRoleLevel()),
                           style::LABEL.sized(22));
    auto row = app.configUtils->getPlayerInfo(role.getRoleLevel());
    int64_t needed = row ? row->need_exp() : 0;
    auto bar = kit::bar(*level_, {.at = {name->size.w + 8, 15}, .anchor = {0, .5f}}, kit::Bar::Experience, {170, 24});
    bar->setPercent(
        needed > 0 ? std::min(100.f, 100 * static_cast<float>(role.getRoleExp()) / static_cast<float>(needed)) : 100);
    kit::label(*bar, {.at = bar->center(), .z = 5},
               needed > 0 ? fmt::format("{}/{}", role.getRoleExp(), needed) : "max", style::LABEL.sized(15));
}

// --- keeper

/// The keeper of the relics stands beside them, and says something every ten seconds or after a tap.
void RobHolyEquipView::showKeeper()
{
    constexpr double PAUSE = 10;
    keeper_ = add<Role>({.at = {size.w / 2 + 244, 84}, .anchor = {.5f, 0}, .z = 1}, THIEF, 1.28f);
    constexpr float LEFT_EDGE = 0;
    keeper_->faceAt(LEFT_EDGE);
    auto chat = [this] {
        if (!isFusing_) // then the smith stands there, who talks in `showFusion`
            talk(TEXT_WORDS + vz::Random::get().between(0, 2)); // one of three remarks
    };
    keeper_->onClick = chat;
    talk(TEXT_FIRST_WORDS);
    every(PAUSE, chat);
}

void RobHolyEquipView::talk(int64_t words)
{
    if (words_)
        words_->remove();
    constexpr float TIP = .2f;                // near the left end of the bubble
    float besideHead = isFusing_ ? 326 : 290; // the smith's head is broader than the thief's
    words_ = speech(*this, {.at = {size.w / 2 + besideHead, 214}, .z = 2}, text(words), Bubble::Above, TIP);
}

// --- chosen relic

/// Rebuilds the list and the footer, and shows the chosen relic or the fusion.
void RobHolyEquipView::updateItemShowPanel()
{
    auto relic = isFusing_ ? nullptr : model_->getSelectItemInfo();
    showList();
    showFooter(relic);
    showProtection();
    if (hasSmith_ != isFusing_) { // the smith fuses artifacts, the thief knows where to find pieces
        hasSmith_ = isFusing_;
        keeper_->setFigure(hasSmith_ ? SMITH : THIEF);
    }
    fusion_->setTitle(text(isFusing_ ? TEXT_PIECES : TEXT_FUSE));
    if (isFusing_)
        showFusion();
    else if (relic)
        showRelic(relic);
}

void RobHolyEquipView::showList()
{
    std::vector<Choice> choices;
    if (isFusing_)
        for (auto [entry, amount] : fusibleArtifacts())
            choices.push_back({entry, amount, 0});
    else
        for (auto relic : RobHolyEquipModel::getCanRobInfo()) {
            auto pieces = RobHolyEquipModel::getSubInfoByEntry(relic->entry());
            auto missing = RobHolyEquipModel::getLackItemsEntry(relic->entry());
            auto all = static_cast<int64_t>(pieces.size());
            choices.push_back({relic->entry(), all - static_cast<int64_t>(missing.size()), all});
        }
    list_->refill(choices);
}

/// Whether it is the relic that is shown, or one of the two artifacts to fuse.
bool RobHolyEquipView::isChosen(int64_t entry)
{
    if (isFusing_)
        return entry == firstArtifact_ || entry == secondArtifact_;
    auto relic = model_->getSelectItemInfo();
    return relic && relic->entry() == entry;
}

/// A row of the list: a relic with the number of its pieces, or an artifact with its amount.
vz::Ptr<vz::Node> RobHolyEquipView::cellOf(const Choice& choice)
{
    auto cell = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = ROW});
    cell->onClick = [this, entry = choice.entry] { choose(entry); };
    auto& face = *cell->face();
    auto info = displayInfo(choice.entry, TYPE_ARTIFACT);
    bool isLit = isChosen(choice.entry);
    kit::row(face, {.at = cell->center()}, ROW, isLit ? kit::Row::Gold : kit::Row::Blue);
    auto icon = face.add<Item>({.at = {38, 38}}, Item::Data{choice.entry, {}, TYPE_ARTIFACT}, 60.f);
    icon->enableInfoDialog(false);
    bool hasPieces = choice.of > 0;
    kit::label(face, {.at = {76, hasPieces ? 50.f : 38.f}, .anchor = {0, .5f}}, info.name,
               isLit ? style::PAPER.sized(18)
                     : style::LABEL.sized(18).colored(style::quality(static_cast<int>(info.quality))))
        ->shrinkTo(116, 12);
    if (hasPieces)
        addProgress(face, choice, isLit);
    else
        icon->setNum(choice.has);
    return cell;
}

/// How many of the relic's pieces the player has. A red dot when there are all.
void RobHolyEquipView::addProgress(Node& face, const Choice& choice, bool isLit)
{
    auto bar = kit::bar(face, {.at = {76, 24}, .anchor = {0, .5f}}, kit::Bar::Experience, {76, 16});
    bar->setPercent(100 * static_cast<float>(choice.has) / static_cast<float>(choice.of));
    bool isWhole = choice.has == choice.of;
    kit::label(face, {.at = {175, 24}}, fmt::format("{}/{}", choice.has, choice.of),
               isLit ? style::PAPER.sized(16) : style::LABEL.sized(16).colored(isWhole ? GREEN : style::CREAM));
    if (isWhole)
        kit::dot(face);
}

/// Shows a relic. While artifacts are fused, chooses the first one, then the second.
void RobHolyEquipView::choose(int64_t entry)
{
    if (isComposing_)
        return;
    if (!isFusing_) {
        model_->selectItemByEntry(entry);
        return updateItemShowPanel();
    }
    auto amounts = fusibleArtifacts();
    auto quality = [](int64_t relic) { return displayInfo(relic, TYPE_ARTIFACT).quality; };
    if (!firstArtifact_)
        firstArtifact_ = entry;
    else if (quality(entry) != quality(firstArtifact_))
        return toast(TEXT_OTHER_QUALITY);
    else if (entry != firstArtifact_ || amounts[entry] > 1) // two of the same kind can be fused, too
        secondArtifact_ = entry;
    updateItemShowPanel();
}

/// Which pieces are new since the relic was last shown. None, if another relic was shown last.
std::vector<bool> RobHolyEquipView::takeNewPieces(int64_t relic, const std::vector<bool>& has)
{
    auto [shown, had] = std::exchange(piecesBefore_, {relic, has});
    std::vector<bool> isNew(has.size());
    if (shown == relic)
        for (size_t i = 0; i < std::min(has.size(), had.size()); i++)
            isNew[i] = has[i] && !had[i];
    return isNew;
}

/// The relic with its pieces around it. New ones fly into the relic.
void RobHolyEquipView::showRelic(Relic relic)
{
    constexpr float WAY_X = 204, WAY_Y = 178; // to the pieces around it
    content_->removeChildren();
    Vec2 middle{size.w / 2 - 20, size.h - 284};
    auto pieces = RobHolyEquipModel::getSubInfoByEntry(relic->entry());
    std::vector<bool> has;
    for (auto& piece : pieces)
        has.push_back(piece.num > 0);
    bool isWhole = RobHolyEquipModel::isCanCompose(relic->entry());
    auto& floating = addFloatingRelic(relic->entry(), has, isWhole, middle);
    auto isNew = takeNewPieces(relic->entry(), has);
    auto firstMissing = static_cast<size_t>(std::ranges::find(has, false) - has.begin());
    float halfSector = (RelicPicture::angleOf(1, pieces.size()) - RelicPicture::angleOf(0, pieces.size())) / 2;
    for (size_t i = 0; i < pieces.size(); i++) {
        float angle = RelicPicture::angleOf(i, pieces.size());
        Vec2 place = middle + Vec2{WAY_X * std::sin(angle), WAY_Y * std::cos(angle)};
        if (!isWhole)
            addCrack(floating, angle + halfSector, isNew[i]);
        if (isNew[i])
            flyIn(pieces[i].entry, place, middle);
        showPiece(pieces[i], place, i == firstMissing);
    }
    showAttributes(relic);
}

/// The relic floats up and down in the light, with sparks around it; a whole one also has rays and sways.
vz::Node& RobHolyEquipView::addFloatingRelic(int64_t relic, const std::vector<bool>& has, bool isWhole, Vec2 middle)
{
    constexpr float WIDTH = 292;
    content_->add<vz::Sprite>({.at = middle, .z = -2}, "ui/glow_soft_gold")->size = {430, 430};
    if (isWhole) {
        auto rays = content_->add<vz::Sprite>({.at = middle, .z = -1}, "ui/fx_rays");
        rays->size = {420, 420};
        rays->blend = vz::Blend::Add;
        rays->opacity = .5f;
        rays->run(vz::forever(vz::rotateBy(360, 30)));
    }
    auto floating = content_->add<Node>({.at = middle, .anchor = {0, 0}});
    floating->run(vz::forever(
        vz::seq(vz::moveBy({0, 6}, 1.4f, vz::Ease::SineInOut), vz::moveBy({0, -6}, 1.4f, vz::Ease::SineInOut))));
    auto picture = floating->add<RelicPicture>({}, relic, has, WIDTH);
    if (isWhole)
        picture->run(vz::forever(
            vz::seq(vz::rotateTo(5, 1.6f, vz::Ease::SineInOut), vz::rotateTo(-5, 1.6f, vz::Ease::SineInOut))));
    for (auto [x, y, width] : {std::tuple{-102.f, 98.f, 68.f}, {114.f, -76.f, 56.f}, {72.f, 134.f, 44.f}}) {
        auto spark = floating->add<vz::Sprite>({.at = {x, y}, .z = 3}, "ui/fx_spark");
        spark->size = {width, width};
        spark->run(vz::forever(vz::seq(vz::fadeTo(.2f, .5f + width / 60), vz::fadeTo(1, .5f))));
    }
    return *floating;
}

void RobHolyEquipView::flyIn(int64_t piece, Vec2 from, Vec2 to)
{
    constexpr float FLIGHT = .45f;
    auto flying = content_->add<vz::Sprite>({.at = from, .z = 6}, displayInfo(piece).picture);
    flying->size = {84, 84};
    flying->run(
        vz::seq(vz::spawn(vz::moveTo(from + (to - from) * .6f, FLIGHT, vz::Ease::SineIn), vz::scaleTo(1.5f, FLIGHT)),
                vz::fadeOut(.15f), vz::removeSelf()));
}

/// A tap on a missing piece shows who has it. The first missing one is highlighted.
void RobHolyEquipView::showPiece(const RobHolyEquipModel::PieceCount& piece, Vec2 at, bool isFirstMissing)
{
    constexpr Size CELL{84, 84};
    auto place = content_->add<Node>({.at = at, .anchor = {.5f, .5f}, .z = PIECES}, CELL);
    if (piece.num > 0) {
        place->add<Item>({.at = place->center()}, Item::Data{piece.entry, piece.num}, CELL.w);
        return;
    }
    if (isFirstMissing)
        kit::glow(*place, CELL);
    auto icon = place->add<Item>({.at = place->center()}, Item::Data{piece.entry}, CELL.w);
    icon->gray = true;
    icon->onClick = [this, entry = piece.entry](Item&) { askToRob(entry); };
    place->add<vz::ColorRect>({.at = place->center(), .z = 1}, Size{72, 72}, vz::Color(0x14123a, 128));
    kit::label(*place, {.at = place->center(), .z = 2}, "?", style::TITLE.sized(42).colored(vz::Color(0xffe98a)));
    kit::button(
        *place, {.at = {CELL.w / 2, -28}, .z = 3}, text(TEXT_GO_ROBBING),
        isFirstMissing ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [this, entry = piece.entry] { askToRob(entry); }, 112);
}

/// What the relic grants. With `before`, the artifact from which it will be fused, also the values of that one.
void RobHolyEquipView::showAttributes(Relic relic, Relic before)
{
    constexpr float SMALLER = .62f; // the frame is drawn at this scale, which makes its edge thinner
    attributes_->removeChildren();
    if (!relic)
        return;
    auto frame = attributes_->add<vz::NinePatch>({.at = attributes_->center(), .z = -1}, "ui/panel",
                                                 Size{attributes_->size.w / SMALLER, attributes_->size.h / SMALLER});
    frame->scale = {SMALLER, SMALLER};
    float middle = attributes_->size.w / 2, y = attributes_->size.h - 36;
    kit::label(*attributes_, {.at = {middle, y}}, before ? text(TEXT_AFTER_FUSION) : text(relic->name()),
               style::TITLE.sized(23).colored(style::quality(static_cast<int>(relic->quality()))));
    constexpr float STEP = 44;
    auto valueOf = [](Relic of, int i) {
        return i < of->attr_base_size() ? heroes::bonusValueText(of->attr_class(i), of->attr_base(i)) : "";
    };
    for (int i = 0; i < std::min(relic->attr_class_size(), relic->attr_base_size()); i++)
        if (relic->attr_class(i))
            addBonus(*attributes_, {middle, y -= STEP}, attributeName(relic->attr_class(i)), valueOf(relic, i),
                     before ? valueOf(before, i) : "");
    bool isMaterial = !relic->catalog(); // only used up to strengthen other artifacts
    if (isMaterial)
        addBonus(*attributes_, {middle, y -= STEP}, text(TEXT_EXPERIENCE), std::to_string(relic->exp()));
    kit::label(*attributes_, {.at = {middle, 48}}, displayInfo(relic->entry(), TYPE_ARTIFACT).description,
               style::LABEL.sized(15).colored(vz::Color(0xffe6b6)).wrapped(200));
}

void RobHolyEquipView::showFooter(Relic relic)
{
    bottom_->removeChildren();
    bottom_->add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = -1}, "ui/bottom", bottom_->size);
    auto tasks = footerButton(*bottom_, 59, "ui/func_task", WORD_RELIC_TASKS, [this] {
        model_->requestTasks(); // their progress has changed on this screen
        vz::make<RHRewardPanel>(model_)->open(this);
    });
    if (std::ranges::any_of(model_->getTaskData(), &RobHolyEquipModel::Task::isComplete))
        kit::dot(*tasks->face());
    app.guideModel->setCheckPoint(STEP_TASKS, tasks, FUNCTION_ROB_HOLY_PALACE);
    footerButton(*bottom_, 163, "ui/relic_guard", WORD_RELIC_PROTECT,
                 [this] { vz::make<RHHidingRobPanel>(model_)->open(this); });
    footerButton(*bottom_, 267, "ui/func_artifact", TEXT_ARTIFACTS, [] { heroes::openArtifactList(); });
    if (isFusing_)
        showFusionButtons();
    else if (relic)
        showRelicButtons(relic);
}

void RobHolyEquipView::showFusionButtons()
{
    auto target = RobHolyEquipModel::nextQualityOf(firstArtifact_);
    kit::button(
        *bottom_, {.at = {size.w - 379, 39}}, text(WORD_REFINEMENTS), kit::ButtonKind::Blue,
        [target] { heroes::openRefinementList(target->entry()); }, 210)
        ->setEnabled(target);
    kit::button(
        *bottom_, {.at = {size.w - 135, 39}}, text(TEXT_FUSE), kit::ButtonKind::Yellow, [this] { fuse(); }, 230)
        ->gray = !firstArtifact_ || !secondArtifact_; // not disabled: a tap says what is missing
}

void RobHolyEquipView::showRelicButtons(Relic relic)
{
    bool isWhole = RobHolyEquipModel::isCanCompose(relic->entry());
    kit::button(
        *bottom_, {.at = {size.w - 379, 39}}, text(WORD_RELIC_EXPLORE), kit::ButtonKind::Blue,
        [this] { quickExplore(); }, 210)
        ->setEnabled(!isWhole);
    auto pieces = RobHolyEquipModel::getSubInfoByEntry(relic->entry()).size();
    auto missing = RobHolyEquipModel::getLackItemsEntry(relic->entry()).size();
    auto make = kit::button(
        *bottom_, {.at = {size.w - 135, 39}},
        isWhole ? text(WORD_RELIC_COMPOSE)
                : fmt::format("{} {}/{}", text(WORD_RELIC_COMPOSE), pieces - missing, pieces),
        kit::ButtonKind::Yellow, [this, relic] { compose(relic); }, 230);
    make->setEnabled(isWhole);
    if (isWhole)
        kit::dot(*make);
    app.guideModel->setCheckPoint(STEP_COMPOSE, make, FUNCTION_ROB_HOLY_PALACE);
    delay(SLIDE, [] { // the footer has slid in, and the tutorial can point at its buttons
        app.guideModel->check(STEP_COMPOSE);
        app.guideModel->check(STEP_TASKS);
    });
}

void RobHolyEquipView::showProtection()
{
    protection_->visible = RobHolyEquipModel::isHiding() && !isFusing_;
    countDown(*protectedFor_, RobHolyEquipModel::endTime(), [this] { protection_->visible = false; });
}

// --- getting pieces

/// Looks for players who have the piece.
void RobHolyEquipView::askToRob(int64_t piece)
{
    if (app.roleModel->getItemNum(piece) > 0)
        return toast(TEXT_HAS_IT);
    if (!RobHolyEquipModel::isCanOfferCost(ONE_ATTEMPT))
        return showGotoBuyVitality();
    model_->queryHolders(piece);
}

void RobHolyEquipView::openRobPanel()
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_PAGE);
    if (!robPanel_) {
        auto panel = vz::make<RHRobPanel>(model_);
        panel->onExplore = [this] { quickExplore(); };
        panel->onRob = [this](const msg::RelicEnemy& enemy) { tryToRob(enemy); };
        robPanel_ = add({.anchor = {0, 0}, .z = 8}, panel);
        panel->opacity = 0;
        panel->run(vz::fadeIn(SLIDE));
    }
    robPanel_->updateUI();
}

void RobHolyEquipView::closeRobPanel()
{
    if (robPanel_)
        robPanel_->remove();
    robPanel_ = {};
    updateItemShowPanel();
}

/// Robbing others ends the player's own protection, so it needs a confirmation.
void RobHolyEquipView::tryToRob(const msg::RelicEnemy& enemy)
{
    if (!RobHolyEquipModel::isCanOfferCost(ONE_ATTEMPT))
        return showGotoBuyVitality();
    if (!RobHolyEquipModel::isHiding())
        return model_->rob(enemy);
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_TIP),
                                            .alertTxt = text(TEXT_ENDS_PROTECTION),
                                            .okTxt = text(TEXT_GO_ROBBING),
                                            .okFun = [model = model_, enemy] { model->rob(enemy); }})
        ->open();
}

/// Shows a robbery's result in the panel of attempts, which may have to open first.
void RobHolyEquipView::showRobbery(const RobRecordEntry& record)
{
    if (record_)
        return record_->addRecord(record);
    openRecord(RHRecordPanel::ROBBERY);
    delay(1, [this, record] { // until the panel has opened
        if (record_)
            record_->addRecord(record);
    });
}

/// Opens the panel in which the player looks for a piece. The panel makes the attempts that `run` asks for, and lists
/// their results. Without a `piece`, it looks for the one that the player last wanted to rob.
void RobHolyEquipView::openRecord(RHRecordPanel::Run run, bool usesPellets, std::vector<RobRecordEntry> records,
                                  int64_t piece)
{
    auto relic = model_->getSelectItemInfo();
    if (!relic || record_) // nothing to look for, or already open
        return;
    auto panel = vz::make<RHRecordPanel>(model_, relic->entry(), piece ? piece : model_->robPiece(), run, usesPellets,
                                         std::move(records));
    record_ = panel.get();
    panel->setClosedCall([this, panel = vz::Ref<RHRecordPanel>(panel), before = panel->totalGetNum()] {
        bool hasWon = panel && panel->totalGetNum() > before;
        record_ = {};
        model_->requestTasks(); // the attempts may have completed one
        if (hasWon)             // nobody has to be robbed of the piece any more
            closeRobPanel();
        else if (!robPanel_)
            updateItemShowPanel();
    });
    panel->open(this);
}

void RobHolyEquipView::quickExplore()
{
    if (!RobHolyEquipModel::isCanOfferCost(ONE_ATTEMPT) && !app.roleModel->getItemNum(ITEM_VITALITY_PELLET_ENTRY))
        return showGotoBuyVitality();
    vz::make<RHRobAllStonePanel>([this](RHRecordPanel::Run run, bool usesPellets) {
        openRecord(run, usesPellets);
    })->open(this);
}

// --- composing

void RobHolyEquipView::compose(Relic relic)
{
    auto room = app.roleModel->getUnEquipArtifacts();
    // As many as there are pieces for, and as fit into the bag.
    int64_t most = std::min(RobHolyEquipModel::getComposeNumByEntry(relic->entry()), room.limit - room.unequipped);
    if (most <= 0)
        return toast(TEXT_FULL);
    auto make = [self = vz::Ref<RobHolyEquipView>(this), entry = relic->entry()](int64_t amount) {
        if (!self)
            return;
        self->isComposing_ = true;
        self->model_->compose(entry, amount);
    };
    if (most == 1)
        return make(1);
    vz::make<RHComposeConfirmPanel>(relic->entry(), most, make)->open();
}

/// The pieces, or the fused artifacts, fly into the middle. Then the new relic appears, and its prizes are shown.
void RobHolyEquipView::showComposed(const RobHolyEquipModel::Composed& composed)
{
    constexpr float FLIGHT = .3f;
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_RELIC);
    Vec2 middle{size.w / 2 - 20, size.h - 284};
    for (auto& piece : content_->children())
        if (piece->z == PIECES)
            piece->run(vz::spawn(vz::moveTo(middle, FLIGHT, vz::Ease::SineIn), vz::scaleTo(.4f, FLIGHT)));
    delay(FLIGHT, [this, relic = composed.prizes.front().refer(), middle] { landNewRelic(relic, middle); });
    delay(FLIGHT + .8f, [this, prizes = composed.prizes] { finishComposing(prizes); });
}

void RobHolyEquipView::landNewRelic(int64_t relic, Vec2 at)
{
    content_->removeChildren();
    auto rays = content_->add<vz::Sprite>({.at = at}, "ui/fx_rays");
    rays->size = {560, 560};
    rays->blend = vz::Blend::Add;
    rays->run(vz::forever(vz::rotateBy(360, 20)));
    auto made = content_->add<RelicPicture>({.at = at + Vec2{0, 60}}, relic, 280.f);
    made->run(vz::moveTo(at, .4f, vz::Ease::BounceOut));
    auto flash = add<vz::ColorRect>({.at = center(), .z = 9}, size, vz::WHITE);
    flash->run(vz::seq(vz::fadeOut(.3f), vz::removeSelf()));
}

/// Shows the prizes, then the next relic that can be composed, if there is one.
void RobHolyEquipView::finishComposing(const Prizes& prizes)
{
    RewardsPanel::show(prizes, [] { app.guideModel->check(STEP_TASKS); });
    isComposing_ = false;
    model_->requestTasks(); // their progress may have changed
    firstArtifact_ = secondArtifact_ = 0;
    auto relics = RobHolyEquipModel::getCanRobInfo();
    auto whole =
        std::ranges::find_if(relics, [](Relic relic) { return RobHolyEquipModel::isCanCompose(relic->entry()); });
    if (whole != relics.end())
        model_->selectItemByEntry((*whole)->entry());
    updateItemShowPanel();
}

// --- fusion

void RobHolyEquipView::showFusion()
{
    content_->removeChildren();
    Vec2 middle{size.w / 2 - 20, size.h - 262};
    auto target = RobHolyEquipModel::nextQualityOf(firstArtifact_);
    content_->add<vz::Sprite>({.at = middle, .z = -2}, "ui/glow_soft_gold")->size = {470, 470};
    if (target)
        showFusionResult(target, middle);
    else
        kit::label(*content_, {.at = middle}, text(TEXT_CHOOSE_TWO), style::LABEL.sized(20));
    constexpr float LEFT = -1, RIGHT = 1;
    showFusedArtifact(firstArtifact_, LEFT);
    showFusedArtifact(secondArtifact_, RIGHT);
    showAttributes(target, app.configUtils->getArtifactInfo(firstArtifact_));
    talk(TEXT_HOT);
}

/// What the chosen artifacts become: dark until both are chosen.
void RobHolyEquipView::showFusionResult(Relic target, Vec2 middle)
{
    std::vector<bool> has{secondArtifact_ != 0};
    auto made = content_->add<RelicPicture>({.at = middle}, target->entry(), has, 268.f);
    made->run(vz::forever(
        vz::seq(vz::moveBy({0, 6}, 1.4f, vz::Ease::SineInOut), vz::moveBy({0, -6}, 1.4f, vz::Ease::SineInOut))));
    auto ribbon =
        content_->add<vz::NinePatch>({.at = {middle.x, size.h - 95}, .z = 2}, "ui/ribbon_toast", Size{300, 46});
    kit::label(*ribbon, {.at = ribbon->center()}, text(target->name()),
               style::TITLE.sized(26).colored(style::quality(static_cast<int>(target->quality()))));
}

/// One of the two artifacts, on that side. A tap takes it out again.
void RobHolyEquipView::showFusedArtifact(int64_t& entry, float side)
{
    constexpr Size CELL{104, 104};
    float off = side * std::min(222.f, (size.w - 580) / 2); // between the list and the attributes
    auto place =
        content_->add<Node>({.at = {size.w / 2 - 20 + off, size.h - 302}, .anchor = {.5f, .5f}, .z = PIECES}, CELL);
    if (!entry) {
        kit::field(*place, {.at = place->center()}, CELL, .8f);
        place->add<vz::Sprite>({.at = place->center()}, "ui/plus")->size = {44, 44};
        return;
    }
    kit::glow(*place, CELL);
    auto icon = place->add<Item>({.at = place->center()}, Item::Data{entry, {}, TYPE_ARTIFACT}, CELL.w);
    icon->onClick = [this, &entry](Item&) {
        entry = 0;
        if (!firstArtifact_)
            std::swap(firstArtifact_, secondArtifact_);
        updateItemShowPanel();
    };
    auto info = displayInfo(entry, TYPE_ARTIFACT);
    kit::label(*place, {.at = {CELL.w / 2, -20}}, info.name,
               style::LABEL.sized(18).colored(style::quality(static_cast<int>(info.quality))));
}

void RobHolyEquipView::fuse()
{
    auto target = RobHolyEquipModel::nextQualityOf(firstArtifact_);
    if (!target || !secondArtifact_)
        return toast(TEXT_CHOOSE_TWO);
    if (isComposing_)
        return;
    isComposing_ = true;
    model_->fuse(firstArtifact_, secondArtifact_, target->entry());
}

}
