#include "app/views/rebirth/RebirthPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/manager/toast.h"
#include "app/models/UserModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "vz/GridView.h"
#include "vz/Json.h"
#include <numeric>

namespace rebirth {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_CHOOSE_HERO = 990507, TEXT_CHOOSE_ARTIFACT };

/// Chooses one of several records, then closes.
template<class Record>
class Picker : public LayerDialog
{
public:
    struct Options
    {
        std::string title;
        std::function<std::vector<Record>()> records;
        Size cell;
        int columns;
        std::function<vz::Ptr<Node>(const Record&, std::function<void()> tapped)> makeCell;
        std::function<void(const Record&)> chosen;
    };
    explicit Picker(Options options) : LayerDialog(options.title, {900, 520}), options_(std::move(options)) {}

    void build() override
    {
        LayerDialog::build();
        constexpr float EDGE = 40, GAP = 12;
        auto columns = static_cast<float>(options_.columns);
        float width = columns * options_.cell.w + (columns - 1) * GAP;
        auto grid = listWithPlaceholders<Record>(*bg, {.at = {bg->size.w / 2, EDGE}, .anchor = {.5f, 0}},
                                                 vz::GridOptions{.view = {width + 16, bg->size.h - EDGE - 46},
                                                                 .cell = options_.cell,
                                                                 .columns = options_.columns,
                                                                 .gap = {GAP, GAP},
                                                                 .margin = {8, 8, 8, 8}},
                                                 [this](const Record& record, int) { return cellOf(record); });
        grid->fill(options_.records());
        // After a reconnection some records may be gone, perhaps the chosen one too: drops the choice, and lists anew.
        listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this, grid] {
            setClosedCall({});
            grid->refill(options_.records());
        });
    }

private:
    /// A tap chooses the record and closes the dialog. The choice takes effect once the dialog is gone.
    vz::Ptr<Node> cellOf(const Record& record)
    {
        return options_.makeCell(record, [this, record] {
            setClosedCall([chosen = options_.chosen, record] { chosen(record); });
            close();
        });
    }

    Options options_;
};

}

/// Adds the empty card `paper`, which each kind of panel fills in `show`.
void RebirthPanel::build()
{
    paper = kit::card(*this, {.at = center()}, SIZE);
    show();
}

void RebirthPanel::refresh()
{
    paper->removeChildren();
    show();
}

void RebirthPanel::showHero(Vec2 at, const HeroModel* hero, std::function<void()> tapped)
{
    if (!hero)
        return showPlace(at, CARD, std::move(tapped));
    paper->add<HeroCard>({.at = at}, *hero, CARD)->onClick = std::move(tapped);
}

void RebirthPanel::showPlace(Vec2 at, Size place, std::function<void()> tapped)
{
    auto empty = paper->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "ui/inset", .size = place});
    empty->face()->add<vz::Sprite>({.at = empty->size.center() + Vec2{0, 14}}, "ui/plus")->size = {56, 56};
    kit::label(*empty->face(), {.at = {place.w / 2, place.h / 2 - 40}}, text(WORD_TAP_TO_CHOOSE),
               style::LABEL.sized(17))
        ->shrinkTo(place.w - 16, 11);
    empty->onClick = std::move(tapped);
}

void RebirthPanel::showArrow(Vec2 at)
{
    auto arrow = paper->add<vz::Sprite>({.at = at}, "ui/arrow");
    arrow->run(vz::forever(
        seq(vz::moveBy({10, 0}, .5f, vz::Ease::SineInOut), vz::moveBy({-10, 0}, .5f, vz::Ease::SineInOut))));
}

void RebirthPanel::showAction(const std::string& title, int64_t item, int64_t cost, std::function<void()> act)
{
    kit::button(*paper, {.at = buttonPlace, .z = 5}, title, kit::ButtonKind::Yellow, std::move(act));
    kit::price(*paper, {.at = buttonPlace + Vec2{0, 47}, .anchor = {.5f, .5f}, .z = 5}, displayInfo(item).picture,
               std::to_string(cost), priceStyle, {item, cost});
}

void RebirthPanel::addHelpButton(Vec2 at, const vz::Event<HelpPicture>& event, const HelpPicture& help)
{
    auto mark = paper->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "ui/round", .size = {50, 50}});
    kit::label(*mark->face(), {.at = mark->size.center()}, "?", style::TITLE.sized(26));
    mark->onClick = [this, &event, help] { model->events.dispatch(event, help); };
}

void RebirthPanel::chooseHero(std::function<Heroes()> heroes, int64_t whyNone, std::function<void(HeroModel&)> chosen)
{
    if (heroes().empty())
        return toast(whyNone);
    static constexpr Size CELL{156, 186};
    vz::make<Picker<HeroModel*>>(Picker<HeroModel*>::Options{.title = text(TEXT_CHOOSE_HERO),
                                                             .records = heroes,
                                                             .cell = CELL,
                                                             .columns = 5,
                                                             .makeCell =
                                                                 [](HeroModel* hero, std::function<void()> tapped) {
                                                                     auto card = vz::make<HeroCard>(*hero, CELL);
                                                                     card->onClick = std::move(tapped);
                                                                     return card;
                                                                 },
                                                             .chosen = [chosen](HeroModel* hero) { chosen(*hero); }})
        ->open();
}

void RebirthPanel::showPrizes(const std::string& title, const Prizes& prizes)
{
    constexpr float LEFT = 268, CELL = 78;
    constexpr int COLUMNS = 6;
    Size field{SIZE.w - LEFT - 28, 284};
    kit::label(*paper, {.at = {LEFT + field.w / 2, SIZE.h - 34}}, title,
               style::PAPER.sized(21).colored(style::INK_LABEL));
    auto ground = kit::field(*paper, {.at = {LEFT, SIZE.h - 56}, .anchor = {0, 1}}, field, .9f);
    auto grid = ground->add<vz::GridView<msg::ClientPrizeEntry>>(
        {.at = ground->center(), .anchor = {.5f, .5f}},
        vz::GridOptions{.view = {field.w - 16, field.h - 16},
                        .cell = {CELL, CELL},
                        .columns = COLUMNS,
                        .gap = {8, 8},
                        .margin = {10, 8, 10, 8}},
        [](const msg::ClientPrizeEntry& prize, int) { return itemOf(prize, CELL); });
    grid->fill(prizes);
}

std::string wordFor(Action action)
{
    // The text is a list in a list: [["交換", "重生", "升品", "轉換"]]. `Action` has the same order.
    auto words = app.configUtils->getLangJson(WORD_REBIRTH_TABS).at(0);
    return words.at(static_cast<size_t>(action)).get<std::string>();
}

vz::Ptr<vz::Node> cardOf(const HeroModel& hero)
{
    return vz::make<HeroCard>(hero, CARD);
}

void chooseArtifact(const std::vector<Item::Data>& artifacts, std::function<void(size_t place)> chosen)
{
    static constexpr float CELL = 96;
    std::vector<size_t> places(artifacts.size());
    std::iota(places.begin(), places.end(), 0);
    // Unlike heroes, the list stays the same after a reconnection: `chosen` looks up whether the artifact still exists.
    auto records = [places] { return places; };
    vz::make<Picker<size_t>>(Picker<size_t>::Options{.title = text(TEXT_CHOOSE_ARTIFACT),
                                                     .records = records,
                                                     .cell = {CELL, CELL},
                                                     .columns = 7,
                                                     .makeCell =
                                                         [artifacts](size_t place, std::function<void()> tapped) {
                                                             auto item = vz::make<Item>(artifacts[place], CELL);
                                                             item->onClick = [tapped](Item&) { tapped(); };
                                                             return item;
                                                         },
                                                     .chosen = std::move(chosen)})
        ->open();
}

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

}
