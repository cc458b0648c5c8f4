#include "app/views/rebirth/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/dragonsoul.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/rebirth.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/amounts.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "app/views/common/roundCorners.h"
#include "app/views/dragonsoul/crystals.h"
#include "app/views/growth/AttrStyleType3.h"
#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/views/rebirth/dialogs.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/spirit.pb.h"
#include "vz/Figure.h"
#include "vz/GridView.h"
#include "vz/Json.h"
#include "vz/ranges.h"

namespace rebirth {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ASK_TRANSFORM = 4450,
    TEXT_ASK_QUALITY = 4449,
    TEXT_ASK_REBIRTH = 4362,
    TEXT_REBIRTH_COST = 3007185,
    TEXT_ASK_ARTIFACT = 1564,
    TEXT_ASK_WORN_ARTIFACT = 1565,
    TEXT_ASK_CRYSTAL = 996075,
    TEXT_CRYSTAL_YIELD = 996074,
    TEXT_NOTHING_BACK = 4480,
    TEXT_NO_HERO_TO_REBEAR = 4481,
    TEXT_NO_HERO_TO_TRANSFORM = 4482,
    TEXT_NO_HERO_TO_RAISE = 4483,
    TEXT_NONE_TO_CHANGE = 48048,
    TEXT_NO_ARTIFACT = 48049,
    TEXT_NO_CRYSTAL = 48987,
    TEXT_LIFE = 1,
    TEXT_ATTACK = 5,
    TEXT_DEFENCE = 6,
    TEXT_KEEP_QUALITY = 990504,
    TEXT_REBORN = 990505,
    TEXT_TRANSFORMED = 990506,
    TEXT_CHOOSE_ARTIFACT = 990508,
    TEXT_BY_POWER = 990510,
    TEXT_BY_KIND = 990511,
    TEXT_CHOSEN = 990512,
    TEXT_NOTHING_LOOSE = 990513,
    TEXT_STONES_HINT = 990514,
    TEXT_NO_STONES = 990515,
    TEXT_MOST_AT_ONCE = 990516,
    TEXT_CHOOSE_PLAIN = 990517,
    TEXT_NONE_PLAIN = 990523,
    TEXT_ASK_PRECIOUS = 990524,
    TEXT_LACKING = 990606,
    TEXT_SEVERAL = 990607,
    TEXT_STORE = 990608,
    TEXT_HERO_IS_NEW = 990609,
    TEXT_ASK_NEW_HERO = 993005,
};
constexpr float STONE = 96;

enum Title { EXCHANGE, REBIRTH, QUALITY, TRANSFORM };
std::string titleOf(Title which)
{
    auto titles = app.configUtils->getLangJson(WORD_REBIRTH_TABS);
    return titles.at(0).at(which).get<std::string>();
}

constexpr Size CARD{200, 240};

vz::Ptr<HeroCard> cardOf(const HeroModel& hero)
{
    return vz::make<HeroCard>(hero, CARD);
}

void chooseArtifact(const std::vector<Item::Data>& artifacts, std::function<void(size_t place)> chosen)
{
    auto picker = itemPicker(text(TEXT_CHOOSE_ARTIFACT), artifacts, std::move(chosen));
    std::static_pointer_cast<LayerDialog>(picker)->open();
}

/// Chooses one of the player's artifacts. If there are none, the text `whyNone` is shown.
void chooseOwned(const RoleModel::Artifacts& artifacts, int64_t whyNone, std::function<void(int64_t id)> chosen)
{
    if (artifacts.empty())
        return toast(whyNone);
    std::vector<Item::Data> items;
    std::vector<int64_t> ids;
    for (auto artifact : artifacts) {
        items.push_back({artifact->record.entry(), artifact->record.level(), TYPE_ARTIFACT});
        ids.push_back(artifact->record.id());
    }
    chooseArtifact(items, [ids, chosen = std::move(chosen)](size_t place) { chosen(ids[place]); });
}

/// A text for an empty list.
void showEmptyText(vz::Node& on, int64_t why)
{
    kit::label(on, {.at = on.center()}, text(why), style::PAPER.sized(22).colored(style::INK_LABEL));
}

}

// --- soul stones

ExchangePanel::ExchangePanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_EXCHANGE_SUCCESS, [this] {
        chosen_.clear();
        refresh();
    });
}

void ExchangePanel::show()
{
    auto& stones = model->getSoulStoneList();
    kit::label(*paper, {.at = {28, SIZE.h - 34}, .anchor = {0, .5f}}, text(TEXT_STONES_HINT),
               style::PAPER.sized(19).colored(style::INK_LABEL));
    kit::price(*paper, {.at = {SIZE.w - 28, SIZE.h - 34}, .anchor = {1, .5f}}, displayInfo(ITEM_REBORN_STONE).picture,
               std::to_string(app.roleModel->getItemNum(ITEM_REBORN_STONE)), style::PAPER.sized(22));
    showHelp({SIZE.w - 160, SIZE.h - 33}, OPEN_HERO_EXCHANGE_HELP, {"help/exchange"});
    auto ground = kit::field(*paper, {.at = {SIZE.w / 2, 96}, .anchor = {.5f, 0}}, {SIZE.w - 40, SIZE.h - 154}, .9f);
    if (stones.empty())
        kit::label(*ground, {.at = ground->center()}, text(TEXT_NO_STONES));
    auto grid = ground->add<vz::GridView<RenascenceModel::SoulStone>>(
        {.at = ground->center(), .anchor = {.5f, .5f}},
        vz::GridOptions{.view = {ground->size.w - 20, ground->size.h - 12},
                        .cell = {STONE, STONE},
                        .columns = 8,
                        .gap = {5, 10},
                        .margin = {8, 8, 8, 8}},
        [this](const RenascenceModel::SoulStone& stone, int) { return makeStone(stone); });
    grid->fill(stones);
    kit::check(*paper, {.at = {28, 50}}, text(TEXT_SEVERAL), takesSeveral_, [this](bool several) {
        takesSeveral_ = several;
        chosen_.clear();
        refresh();
    });
    shopBtn = kit::button(*paper, {.at = {takesSeveral_ ? 330.f : SIZE.w - 130, 50}}, text(TEXT_STORE),
                          kit::ButtonKind::Blue, [] { app.scene->pushView(STORE_VIEW, STORE_JIANG_HUN_ENTRY); });
    sum_ = paper->add<Node>({.anchor = {0, 0}}, Size{SIZE.w, 96});
    showSum();
}

/// A soul stone with a mark: whether its hero is in the line-up, owned, can be called, or is missing.
vz::Ptr<vz::Node> ExchangePanel::makeStone(const RenascenceModel::SoulStone& stone)
{
    using Stone = RenascenceModel::SoulStone;
    struct Mark
    {
        int64_t words;
        const char* colour;
    };
    static const std::map<Stone::Style, Mark> MARKS{{Stone::Owned, {WORD_OWNED, "blue"}},
                                                    {Stone::CanCall, {WORD_CAN_CALL, "gold"}},
                                                    {Stone::Lacking, {TEXT_LACKING, "violet"}},
                                                    {Stone::InLine, {WORD_IN_LINE_UP, "green"}}};
    auto item = vz::make<Item>(Item::Data{stone.entry, stone.amount}, STONE);
    auto& mark = MARKS.at(stone.style);
    kit::tag(*item, {.at = {32, STONE - 10}, .z = 6, .scale = .72f}, text(mark.words), mark.colour);
    item->setSelected(chosen_.contains(stone.entry));
    item->onClick = [this, stone](Item& tapped) {
        if (!takesSeveral_) {
            vz::make<ExchangeDialog>(model, stone.entry, stone.amount)->open();
            return;
        }
        bool isNew = chosen_.insert(stone.entry).second;
        if (!isNew)
            chosen_.erase(stone.entry);
        tapped.setSelected(isNew);
        showSum();
    };
    return item;
}

/// Asks before something is lost for ever.
static void confirmLoss(vz::Node& panel, int64_t question, std::function<void()> goOn)
{
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = text(question),
                                                  .okFun =
                                                      [goOn = std::move(goOn), owner = panel.ownerRef()] {
                                                          if (!owner.expired())
                                                              goOn();
                                                      }})
        ->open();
}

/// The sum that all stones of the chosen kinds bring, or as many as can be exchanged at once.
void ExchangePanel::showSum()
{
    sum_->removeChildren();
    if (!takesSeveral_)
        return;
    using Stone = RenascenceModel::SoulStone;
    int64_t yield = 0;
    bool isForNewHero = false;
    std::vector<RenascenceModel::Stones> taken;
    for (auto& stone : model->getSoulStoneList())
        if (chosen_.contains(stone.entry)) {
            auto row = app.configUtils->getItemInfoByEntry(stone.entry);
            int64_t amount = std::min(stone.amount, MAX_AT_ONCE);
            yield += row && !row->arg().empty() ? row->arg(0) * amount : 0;
            taken.push_back({stone.entry, amount});
            isForNewHero |= stone.style == Stone::CanCall || stone.style == Stone::Lacking;
        }
    kit::price(*sum_, {.at = {SIZE.w - 240, 50}, .anchor = {1, .5f}}, displayInfo(ITEM_REBORN_STONE).picture,
               fmt::format("+{}", yield), style::PAPER.sized(23).colored(style::GAIN));
    kit::button(*sum_, {.at = {SIZE.w - 130, 50}}, titleOf(EXCHANGE), kit::ButtonKind::Yellow,
                [this, taken, isForNewHero] {
                    auto exchange = [this, taken] { model->sendExhange(taken); };
                    isForNewHero ? confirmLoss(*this, TEXT_ASK_NEW_HERO, exchange) : exchange();
                })
        ->setEnabled(!taken.empty());
}

// --- heroes reborn

RebornPanel::RebornPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_QUERY_SUCCESS, [this](const Prizes& prizes) {
        prizes_ = prizes;
        refresh();
    });
    listen(this->model->events, RENASCENCE_REBORN_SUCCESS, &RebornPanel::celebrate);
}

void RebornPanel::choose(HeroModel& hero)
{
    hero_ = hero.entry();
    prizes_.reset();
    keepsQuality_ = false;
    model->sendGetAwardInfo(hero_, true);
    refresh();
    onChoice(true);
}

/// The hero may have been reset already.
void RebornPanel::reload()
{
    if (hero_)
        model->sendGetAwardInfo(hero_, true);
    refresh();
}

void RebornPanel::show()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    showHelp({42, SIZE.h - 40}, OPEN_HERO_REBORN_HELP, {"help/rebirth"});
    showHero({140, SIZE.h / 2 + 20}, hero, [this] {
        chooseHero([this] { return model->getHeroList(); }, TEXT_NO_HERO_TO_REBEAR,
                   [this](HeroModel& chosen) { choose(chosen); });
    });
    auto shown = prizes_.value_or(Prizes());
    auto& quality = model->getSpecialPrize();
    if (keepsQuality_ && shown.size() >= quality.size())
        shown.resize(shown.size() - quality.size());
    showPrizes(text(WORD_COMES_BACK), shown);
    if (!hero)
        return;
    // The quality can't be kept if the hero has no other upgrades.
    if (!quality.empty() && !model->canOnlyResetQuality(hero_))
        kit::check(*paper, {.at = {276, 56}}, text(TEXT_KEEP_QUALITY), keepsQuality_, [this](bool keeps) {
            keepsQuality_ = keeps;
            refresh();
        });
    showAction(titleOf(REBIRTH), ITEM_DIAMOND_ENTRY, model->getCost(), [this, shown] {
        auto hero = app.roleModel->getHeroByHeroEntry(hero_);
        if (!prizes_)
            return;
        if (hero && shown.empty())
            return toast(TEXT_HERO_IS_NEW);
        if (!hero || !diamondEnoughJudge(model->getCost()))
            return;
        before_ = std::make_shared<HeroModel>(*hero);
        auto arguments = nameAndColor(nameOf(*hero), hero->quality());
        arguments.emplace_back(model->getCost());
        vz::make<RebornDialog>(
            RebornDialog::Options{
                .question = text(TEXT_ASK_REBIRTH, arguments),
                .caption = text(TEXT_REBIRTH_COST),
                .cost = model->getCost(),
                .title = text(WORD_COMES_BACK),
                .prizes = shown,
                .act = [model = model, hero = hero_, keeps = keepsQuality_] { model->sendReborn(hero, !keeps); }})
            ->open();
    });
}

void RebornPanel::celebrate(const HeroReborn& reborn)
{
    auto prizes = [list = reborn.prizes] { RewardsPanel::show(list); };
    auto hero = app.roleModel->getHeroByHeroEntry(reborn.heroEntry);
    if (hero && before_ && before_->entry() == hero->entry())
        ChangeSuccesPanel::show(
            {.title = text(TEXT_REBORN), .before = cardOf(*before_), .after = cardOf(*hero), .closed = prizes});
    else
        prizes();
    hero_ = 0;
    prizes_.reset();
    refresh();
    onChoice(false);
}

// --- quality

HeroQualityPanel::HeroQualityPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, RENASCENCE_QUERY_QUALITY_SUCCESS, [this] {
        knowsGains_ = true;
        refresh();
    });
    listen(this->model->events, RENASCENCE_QUALITY_SUCCESS, &HeroQualityPanel::celebrate);
    listen(app.events, ITEM_INFO_CHANGED, &HeroQualityPanel::refresh);
}

void HeroQualityPanel::choose(HeroModel& hero)
{
    hero_ = hero.entry();
    knowsGains_ = false;
    model->heroQueryQuality(hero_);
    refresh();
    onChoice(true);
}

/// The hero's quality may have been raised already.
void HeroQualityPanel::reload()
{
    if (hero_)
        model->heroQueryQuality(hero_);
    refresh();
}

void HeroQualityPanel::show()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    float y = SIZE.h / 2 + 34;
    showHelp({42, SIZE.h - 40}, OPEN_HERO_REBORN_HELP, {"help/quality", true});
    auto pick = [this] {
        chooseHero([this] { return model->getCanQualityHero(); }, TEXT_NO_HERO_TO_RAISE,
                   [this](HeroModel& chosen) { choose(chosen); });
    };
    if (!hero)
        return showHero({SIZE.w / 2, y}, nullptr, pick);
    auto better = std::make_shared<HeroModel>(*hero);
    better->record.set_quality(hero->quality() + 1);
    showHero({170, y}, hero, pick);
    showArrow({SIZE.w / 2 - 130, y});
    paper->add<HeroCard>({.at = {450, y}}, *better, CARD);
    if (knowsGains_)
        showAttributeGains();
    auto [needed, owned] = model->getQualityCost();
    showAction(titleOf(QUALITY), ITEM_HERO_QUALITY_ENTRY, needed, [this, better, needed, owned] {
        if (owned < needed)
            return app.scene->openPanel(GAIN_RESOURCE_PANEL, static_cast<int64_t>(ITEM_HERO_QUALITY_ENTRY), needed);
        auto hero = app.roleModel->getHeroByHeroEntry(hero_);
        if (!hero)
            return;
        vz::make<HeroPairDialog>(
            HeroPairDialog::Options{.question = text(TEXT_ASK_QUALITY, nameAndColor(nameOf(*hero), hero->quality())),
                                    .left = std::make_shared<HeroModel>(*hero),
                                    .right = better,
                                    .act = [model = model, hero = hero_] { model->heroQuality(hero); }})
            ->open();
    });
}

void HeroQualityPanel::showAttributeGains()
{
    auto& gains = model->getAttrValues();
    float y = SIZE.h / 2 + 100;
    for (auto [name, value] : {std::pair(TEXT_ATTACK, gains.atk), {TEXT_DEFENCE, gains.def}, {TEXT_LIFE, gains.hp}}) {
        auto row = kit::row(*paper, {.at = {600, y}, .anchor = {0, .5f}}, {240, 50});
        kit::label(*row, {.at = {20, 25}, .anchor = {0, .5f}}, text(name), style::PAPER.colored(style::INK_LABEL));
        kit::label(*row, {.at = {220, 25}, .anchor = {1, .5f}}, fmt::format("+{}", value),
                   style::PAPER.sized(21).colored(style::GAIN));
        y -= 58;
    }
}

void HeroQualityPanel::celebrate()
{
    auto hero = app.roleModel->getHeroByHeroEntry(hero_);
    auto before = model->getOldHeroData();
    if (hero && before)
        app.scene->getLayerPop()->add({}, vz::make<AttrStyleType3>(*hero, *before, GROWTH::HERO_QUALITY));
    hero_ = 0;
    refresh();
    onChoice(false);
}

// --- changing places

TransformPanel::TransformPanel(Model model) : RebirthPanel(std::move(model))
{
    action = {SIZE.w / 2, 62};
    priceStyle = style::LABEL.sized(23);
    listen(this->model->events, RENASCENCE_HERO_TRANFORM_SUCCESS, &TransformPanel::celebrate);
}

void TransformPanel::show()
{
    auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
    auto pickFirst = [this] {
        chooseHero([this] { return model->getTransformList(); }, TEXT_NO_HERO_TO_TRANSFORM,
                   [this](HeroModel& chosen) {
                       from_ = chosen.entry();
                       to_ = 0;
                       refresh();
                       onChoice(false);
                   });
    };
    auto pickPartner = [this] {
        auto partners = [this] {
            auto first = app.roleModel->getHeroByHeroEntry(from_);
            return first ? model->getTransformListByHero(*first) : RenascenceModel::Heroes();
        };
        chooseHero(partners, TEXT_NO_HERO_TO_TRANSFORM, [this](HeroModel& chosen) {
            to_ = chosen.entry();
            refresh();
            onChoice(true);
        });
    };
    constexpr float SIDE = 260;
    showGate();
    showSide(SIZE.w / 2 - SIDE, from, !from, pickFirst);
    showSide(SIZE.w / 2 + SIDE, to, from && !to, from ? std::function<void()>(pickPartner) : pickFirst);
    if (!from || !to)
        return;
    showAction(titleOf(TRANSFORM), ITEM_DIAMOND_ENTRY, model->getTransformCost(), [this] {
        auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
        if (!from || !to || !diamondEnoughJudge(model->getTransformCost()))
            return;
        auto arguments = nameAndColor(nameOf(*from), from->quality());
        for (auto& argument : nameAndColor(nameOf(*to), to->quality()))
            arguments.push_back(argument);
        vz::make<HeroPairDialog>(
            HeroPairDialog::Options{.question = text(TEXT_ASK_TRANSFORM, arguments),
                                    .left = std::make_shared<HeroModel>(*from),
                                    .right = std::make_shared<HeroModel>(*to),
                                    .cost = model->getTransformCost(),
                                    .act = [model = model, from = from_, to = to_] { model->heroTransform(from, to); }})
            ->open();
    });
}

/// The round gate in the middle, with the four kinds of upgrades that are exchanged.
void TransformPanel::showGate()
{
    constexpr float EDGE = 12;
    constexpr Vec2 GATE{SIZE.w / 2, 294};
    auto hall = paper->add<Node>({.at = {EDGE, EDGE}, .anchor = {0, 0}}, Size{SIZE.w - 2 * EDGE, SIZE.h - 2 * EDGE});
    hall->clips = true;
    hall->add<vz::Sprite>({.at = {SIZE.w / 2 - EDGE, 254}, .scale = .74f}, "ui/bg_awaken");
    roundCorners(*hall, ON_PARCHMENT);
    auto arrows = paper->add<vz::Sprite>({.at = GATE, .z = 1}, "ui/rebirth_swap");
    arrows->size = {280, 280};
    arrows->run(vz::forever(seq(vz::wait(5), vz::rotateBy(360, 12, vz::Ease::SineInOut))));
    struct Exchanged
    {
        const char* picture;
        int64_t name;
        Vec2 off;
    };
    constexpr Exchanged ALL_EXCHANGED[] = {{"ui/res_exp", 48404, {-38, 42}},
                                           {"ui/item_advance_3", 990617, {38, 42}},
                                           {"ui/star_small_on", 4489, {-38, -30}},
                                           {"ui/item_sword2_2", 4231, {38, -30}}};
    for (auto& [picture, name, off] : ALL_EXCHANGED) {
        paper->add<vz::Sprite>({.at = GATE + off, .z = 2}, picture)->size = {42, 42};
        kit::label(*paper, {.at = GATE + off - Vec2{0, 29}, .z = 2}, text(name), style::LABEL.sized(16));
    }
}

/// A hero's figure, or a silhouette if none is chosen yet. The whole area can be tapped.
void TransformPanel::showSide(float x, const HeroModel* hero, bool isNext, std::function<void()> tapped)
{
    constexpr Size AREA{236, 400};
    constexpr Vec2 FEET{AREA.w / 2, 116};
    bool isRight = x > SIZE.w / 2;
    auto place = paper->add<vz::Button>({.at = {x, 220}, .z = 3}, vz::Button::Options{.picture = "", .size = AREA});
    place->onClick = std::move(tapped);
    auto& on = *place->face();
    float middle = AREA.w / 2;
    if (hero || isNext) {
        auto light = on.add<vz::Sprite>({.at = {middle, 236}, .z = -1}, "ui/light_round_blue");
        light->size = {380, 420};
        light->opacity = .5f;
    }
    auto base = on.add<vz::Sprite>({.at = {middle, 146}, .anchor = {.5f, 1}}, "ui/ranking_pedestal");
    base->size = base->size * (224 / std::max(1.f, base->size.w));
    auto plate = kit::row(on, {.at = {middle, 58}, .z = 2}, {hero ? 196.f : 168.f, 42}, kit::Row::Blue);
    if (hero) {
        auto figure = on.add<vz::Figure>({.at = FEET, .z = 1, .scale = 1.84f}, std::to_string(hero->info().image_id()));
        figure->scale.x *= isRight ? -1 : 1;
        figure->play("idle");
        kit::label(*plate, {.at = plate->center()},
                   fmt::format("{}　{}{}", nameOf(*hero), hero->level(), text(WORD_LEVEL_UNIT)),
                   style::LABEL.sized(20).colored(style::quality(static_cast<int>(hero->quality()))))
            ->shrinkTo(184, 12);
        kit::stars(on, {.at = {middle, 22}, .z = 2}, static_cast<int>(hero->star()), 0, 27);
        return;
    }
    auto shade = on.add<vz::Sprite>({.at = FEET, .anchor = {.5f, .03f}, .z = 1, .scale = .95f},
                                    isRight ? "ui/hero_shade_2" : "ui/hero_shade_1");
    shade->scale.x *= isRight ? -1 : 1;
    shade->opacity = .92f;
    on.add<vz::Sprite>({.at = {middle, 212}, .z = 2}, "ui/plus")->size = {72, 72};
    kit::label(*plate, {.at = plate->center()}, text(WORD_TAP_TO_CHOOSE), style::LABEL.sized(20))->shrinkTo(156, 12);
}

void TransformPanel::celebrate()
{
    auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
    if (from && to)
        ChangeSuccesPanel::show({.title = text(TEXT_TRANSFORMED), .before = cardOf(*from), .after = cardOf(*to)});
    from_ = to_ = 0;
    refresh();
    onChoice(false);
}

// --- artifacts

ArtifactRebornPanel::ArtifactRebornPanel(Model model) : RebirthPanel(std::move(model))
{
    auto& events = this->model->events;
    listen(events, UPDATE_ARTIFACT_RENEW_BACK_AWARDS, [this](const Refund& refund) {
        if (refund.id != artifact_)
            return; // the player has chosen another one since
        auto artifact = app.roleModel->getArtifactById(artifact_);
        if (!artifact || refund.prizes.empty())
            return toast(TEXT_NOTHING_BACK);
        auto name = nameOf(*artifact->info, artifact->record.refine_level());
        vz::make<RebornDialog>(
            RebornDialog::Options{
                .question = text(artifact->isUnequipped() ? TEXT_ASK_ARTIFACT : TEXT_ASK_WORN_ARTIFACT,
                                 nameAndColor(name, artifact->info->quality())),
                .cost = this->model->getTreasureReNewCost(),
                .title = text(WORD_COMES_BACK),
                .prizes = refund.prizes,
                .act = [model = this->model, artifact = artifact_] { model->requestArtifactReborn(artifact); }})
            ->open();
    });
    listen(events, ARTIFACT_RENEW_SUCCESS_EVENT, &ArtifactRebornPanel::celebrate);
}

void ArtifactRebornPanel::show()
{
    auto artifact = app.roleModel->getArtifactById(artifact_);
    Vec2 at{SIZE.w / 2, SIZE.h / 2 + 50};
    if (!artifact)
        return showPlace(at, {180, 180}, [this] { pick(); });
    paper->add<Item>({.at = at}, Item::Data{.entry = artifact->record.entry(), .category = TYPE_ARTIFACT}, 170.f)
        ->onClick = [this](Item&) { pick(); };
    auto& record = artifact->record;
    auto name = nameOf(*artifact->info, record.refine_level());
    kit::label(*paper, {.at = at - Vec2{0, 112}}, fmt::format("{}  {}{}", name, record.level(), text(WORD_LEVEL_UNIT)),
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(artifact->info->quality()))));
    showAction(titleOf(REBIRTH), ITEM_DIAMOND_ENTRY, model->getTreasureReNewCost(), [this] {
        if (diamondEnoughJudge(model->getTreasureReNewCost()))
            model->requestCheckRebornInfo(artifact_);
    });
}

void ArtifactRebornPanel::pick()
{
    chooseOwned(model->getCanReNewData(), TEXT_NO_ARTIFACT, [this](int64_t id) {
        artifact_ = id;
        refresh();
        onChoice(true);
    });
}

void ArtifactRebornPanel::celebrate(const Prizes& prizes)
{
    auto artifact = app.roleModel->getArtifactById(artifact_);
    if (artifact && !prizes.empty()) {
        auto icon = [&] {
            return vz::make<Item>(Item::Data{.entry = artifact->record.entry(), .category = TYPE_ARTIFACT}, 170.f);
        };
        ChangeSuccesPanel::show({.title = text(TEXT_REBORN), .before = icon(), .after = icon(), .closed = [prizes] {
                                     RewardsPanel::show(prizes);
                                 }});
    }
    artifact_ = 0;
    refresh();
    onChoice(false);
}

// --- one artifact for another

ArtifactTransferPanel::ArtifactTransferPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, SHOW_CHANGE_ARTIFACT_SUCCESS_EVENT, &ArtifactTransferPanel::celebrate);
}

void ArtifactTransferPanel::show()
{
    auto artifact = app.roleModel->getArtifactById(from_);
    Vec2 left{SIZE.w / 2 - 180, SIZE.h / 2 + 50}, right{SIZE.w / 2 + 180, left.y};
    constexpr Size PLACE{180, 180};
    showArrow({SIZE.w / 2, left.y});
    if (!artifact) {
        showPlace(left, PLACE, [this] { pickSource(); });
        return showPlace(right, PLACE, [this] { pickSource(); });
    }
    int64_t refinements = artifact->record.refine_level();
    showArtifact(left, *artifact->info, refinements, [this] { pickSource(); });
    if (!to_)
        return showPlace(right, PLACE, [this] { pickTarget(); });
    showArtifact(right, *to_, refinements, [this] { pickTarget(); });
    int64_t cost = model->getCostByQuality(to_->quality());
    showAction(titleOf(TRANSFORM), ITEM_DIAMOND_ENTRY, cost, [this, cost] {
        auto artifact = app.roleModel->getArtifactById(from_);
        if (!artifact || !diamondEnoughJudge(cost))
            return;
        before_ = artifact->record;
        vz::make<ArtifactChangeDialog>(ArtifactChangeDialog::Options{model, cost, before_, to_})->open();
    });
}

void ArtifactTransferPanel::showArtifact(Vec2 at, const table::ArtifactInfo& info, int64_t refinements,
                                         std::function<void()> tapped)
{
    paper->add<Item>({.at = at}, Item::Data{.entry = info.entry(), .category = TYPE_ARTIFACT}, 170.f)->onClick =
        [tapped = std::move(tapped)](Item&) { tapped(); };
    kit::label(*paper, {.at = at - Vec2{0, 112}}, nameOf(info, refinements),
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(info.quality()))));
}

void ArtifactTransferPanel::pickSource()
{
    chooseOwned(model->getTransferSources(), TEXT_NONE_TO_CHANGE, [this](int64_t id) {
        from_ = id;
        to_ = nullptr;
        refresh();
        onChoice(true);
    });
}

void ArtifactTransferPanel::pickTarget()
{
    auto artifact = app.roleModel->getArtifactById(from_);
    auto targets =
        artifact ? RenascenceModel::getTransferTargets(*artifact) : std::vector<const table::ArtifactInfo*>();
    if (targets.empty())
        return toast(TEXT_NONE_TO_CHANGE);
    std::vector<Item::Data> items;
    for (auto target : targets)
        items.push_back({.entry = target->entry(), .category = TYPE_ARTIFACT});
    chooseArtifact(items, [this, targets](size_t place) {
        to_ = targets[place];
        refresh();
    });
}

void ArtifactTransferPanel::celebrate()
{
    auto artifact = app.roleModel->getArtifactById(from_);
    auto icon = [](int64_t entry) {
        return vz::make<Item>(Item::Data{.entry = entry, .category = TYPE_ARTIFACT}, 170.f);
    };
    if (artifact && before_.id() == from_)
        ChangeSuccesPanel::show({.title = text(TEXT_TRANSFORMED),
                                 .before = icon(before_.entry()),
                                 .after = icon(artifact->record.entry())});
    from_ = 0;
    to_ = nullptr;
    refresh();
    onChoice(false);
}

// --- dragon crystals

DragonCrystalExchangePanel::DragonCrystalExchangePanel(Model model) : RebirthPanel(std::move(model))
{
    auto& events = this->model->events;
    listen(events, UPDATE_DRAGON_CRYSTAL_BACK_AWARDS, [this](const Refund& refund) {
        if (refund.id != crystal_)
            return;
        auto& crystals = app.roleModel->getDragonCrystals();
        auto crystal = crystals.find(crystal_);
        auto row =
            crystal == crystals.end() ? nullptr : app.configUtils->getDragonCrystalInfoByEntry(crystal->second.entry());
        if (!row || refund.prizes.empty())
            return toast(TEXT_NOTHING_BACK);
        vz::make<RebornDialog>(
            RebornDialog::Options{
                .question = text(TEXT_ASK_CRYSTAL, nameAndColor(text(row->name()), row->quality())),
                .cost = row->destory_cost_num(),
                .title = text(TEXT_CRYSTAL_YIELD),
                .prizes = refund.prizes,
                .act = [model = this->model, crystal = crystal_] { model->requestDragonCrystalReborn(crystal); }})
            ->open();
    });
    listen(events, DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT, [this] {
        crystal_ = 0;
        refresh();
    });
    listen(app.events, DRAGON_CRYSTAL_CHOOSE, [this](int64_t crystal) {
        if (app.scene->getTopViewName() != RENASCENCE_VIEW.name)
            return; // the choice was made on another screen, for a dragon
        crystal_ = crystal;
        refresh();
    });
}

void DragonCrystalExchangePanel::show()
{
    auto& crystals = app.roleModel->getDragonCrystals();
    auto crystal = crystals.find(crystal_);
    Vec2 at{SIZE.w / 2, SIZE.h / 2 + 50};
    if (crystal == crystals.end())
        return showPlace(at, {180, 180}, [this] { pick(); });
    int64_t entry = crystal->second.entry();
    paper->add<Item>({.at = at}, Item::Data{.entry = entry, .category = TYPE_DRAGON_CRYSTAL}, 170.f)->onClick =
        [this](Item&) { pick(); };
    auto info = displayInfo(entry, TYPE_DRAGON_CRYSTAL);
    kit::label(*paper, {.at = at - Vec2{0, 112}}, info.name,
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(info.quality))));
    auto row = app.configUtils->getDragonCrystalInfoByEntry(entry);
    int64_t cost = row ? row->destory_cost_num() : 0;
    showAction(text(WORD_TAKE_APART), ITEM_DIAMOND_ENTRY, cost, [this, cost] {
        if (diamondEnoughJudge(cost))
            model->requestCheckDragonCrystalDestroyInfo(crystal_);
    });
}

void DragonCrystalExchangePanel::pick()
{
    if (dragonsoul::DragonCrystalBag::unequipped().empty())
        return toast(TEXT_NO_CRYSTAL);
    vz::make<dragonsoul::DragonCrystalBag>(0, dragonsoul::DragonCrystalBag::Destroy)->open();
}

// --- element spirits and jewels

SpiritExchangePanel::SpiritExchangePanel(Model model, Kind kind) : RebirthPanel(std::move(model)), kind_(kind)
{
    listen(this->model->events, SPRITE_DESTORY_SUCCESS, [this] {
        chosen_.clear();
        refresh();
    });
}

std::vector<SpiritExchangePanel::Material> SpiritExchangePanel::materials() const
{
    std::vector<Material> materials;
    if (kind_ == Spirits)
        for (auto spirit : model->getSortElementSprites(sort_))
            materials.push_back({spirit->id(), {spirit->entry(), spirit->level(), TYPE_SPRITE}});
    else
        for (auto jewel : model->getSortElementJewels(sort_))
            materials.push_back({jewel->id(), {.entry = jewel->entry(), .category = TYPE_ELEMENT_JEWEL}});
    return materials;
}

void SpiritExchangePanel::show()
{
    static constexpr float CELL = 96;
    auto all = materials();
    sum_ = nullptr;
    if (all.empty())
        return showEmptyText(*paper, TEXT_NOTHING_LOOSE);
    float x = 90;
    for (auto [sort, title] :
         {std::pair(RenascenceModel::Sort::Ability, TEXT_BY_POWER), {RenascenceModel::Sort::Kind, TEXT_BY_KIND}}) {
        kit::button(*paper, {.at = {x, SIZE.h - 38}}, text(title),
                    sort == sort_ ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, sort = sort] {
                        sort_ = sort;
                        refresh();
                    });
        x += 134;
    }
    kit::button(
        *paper, {.at = {SIZE.w - 100, SIZE.h - 38}}, text(TEXT_CHOOSE_PLAIN), kit::ButtonKind::Small,
        [this] { chooseAllOrdinary(); }, 150);
    auto ground = kit::field(*paper, {.at = {SIZE.w / 2, 108}, .anchor = {.5f, 0}}, {SIZE.w - 40, SIZE.h - 180}, .9f);
    auto grid = ground->add<vz::GridView<Material>>({.at = ground->center(), .anchor = {.5f, .5f}},
                                                    vz::GridOptions{.view = {ground->size.w - 20, ground->size.h - 12},
                                                                    .cell = {CELL, CELL},
                                                                    .columns = 8,
                                                                    .gap = {5, 10},
                                                                    .margin = {8, 8, 8, 8}},
                                                    [this](const Material& material, int) {
                                                        auto item = vz::make<Item>(material.data, CELL);
                                                        item->setSelected(chosen_.contains(material.id));
                                                        item->onClick = [this, id = material.id](Item& item) {
                                                            bool chosen = !chosen_.contains(id);
                                                            if (setChosen(id, chosen))
                                                                item.setSelected(chosen);
                                                        };
                                                        return item;
                                                    });
    grid->fill(all);
    sum_ = paper->add<Node>({.anchor = {0, 0}}, Size{SIZE.w, 100});
    showSum();
}

void SpiritExchangePanel::reload()
{
    auto left = materials();
    std::erase_if(chosen_, [&](int64_t id) { return !vz::contains(left, id, &Material::id); });
    refresh();
}

static bool isPrecious(const Item::Data& material)
{
    constexpr int64_t PLAIN = 3;
    return displayInfo(material.entry, material.category).quality > PLAIN;
}

/// Chooses all that isn't valuable, up to the limit.
void SpiritExchangePanel::chooseAllOrdinary()
{
    for (auto& material : materials())
        if (chosen_.size() < SPIRITS_AT_ONCE && !isPrecious(material.data))
            chosen_.insert(material.id);
    if (chosen_.empty())
        return toast(TEXT_NONE_PLAIN);
    refresh();
}

void SpiritExchangePanel::takeApart()
{
    auto take = [this] {
        std::vector<int64_t> ids(chosen_.begin(), chosen_.end());
        kind_ == Spirits ? model->elementSpriteDestroyReq(ids) : model->elementJewelDestroyReq(ids);
    };
    bool isLoss = std::ranges::any_of(
        materials(), [this](auto& each) { return chosen_.contains(each.id) && isPrecious(each.data); });
    isLoss ? confirmLoss(*this, TEXT_ASK_PRECIOUS, take) : take();
}

bool SpiritExchangePanel::setChosen(int64_t id, bool chosen)
{
    if (chosen && chosen_.size() >= SPIRITS_AT_ONCE) {
        toast(text(TEXT_MOST_AT_ONCE, {SPIRITS_AT_ONCE}));
        return false;
    }
    chosen ? static_cast<void>(chosen_.insert(id)) : static_cast<void>(chosen_.erase(id));
    showSum();
    return true;
}

/// The sum that the chosen ones bring.
void SpiritExchangePanel::showSum()
{
    sum_->removeChildren();
    kit::label(*sum_, {.at = {28, 54}, .anchor = {0, .5f}},
               text(TEXT_CHOSEN, {static_cast<int64_t>(chosen_.size()), SPIRITS_AT_ONCE}),
               style::PAPER.colored(style::INK_LABEL));
    auto yield = kind_ == Spirits ? RenascenceModel::getDestorySpriteRewards(chosen_)
                                  : RenascenceModel::getDestoryJewelRewards(chosen_);
    constexpr float STEP = 80;
    auto row = sum_->add<vz::ScrollView>({.at = {180, 14}, .anchor = {0, 0}}, Size{SIZE.w - 430, STEP},
                                         vz::ScrollView::Way::Sideways);
    row->setContentSize({std::max(row->size.w, STEP * static_cast<float>(yield.size())), STEP});
    float x = STEP / 2;
    for (auto& prize : yield) {
        row->content()->add({.at = {x, STEP / 2}}, itemOf(prize, 72));
        x += STEP;
    }
    auto take = kit::button(*sum_, {.at = {SIZE.w - 130, 54}}, text(WORD_TAKE_APART), kit::ButtonKind::Yellow,
                            [this] { takeApart(); });
    take->setEnabled(!chosen_.empty());
}

}
