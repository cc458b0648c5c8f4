/*
 * Builds the dialogs that ask before something is reborn, dismantled or exchanged, along with the
 * coloured names and price lines they show. Each dialog keeps its Options, lets the base class
 * build the sheet first and then places its own content on it from the top down. Agreeing runs the
 * caller's function or, for artifacts, sends the request directly.
 */
#include "app/views/rebirth/confirmations.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/heads.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/GridView.h"
#include "vz/RichText.h"

namespace rebirth {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_CHANGE = 1566;

void addQuestion(vz::Node& on, float y, const std::string& words)
{
    auto line = on.add<vz::RichText>({.at = {on.size.w / 2, y}, .anchor = {.5f, .5f}}, on.size.w - 60,
                                     style::PAPER.sized(20).aligned(vz::Align::Center));
    line->setText(words);
}

void addCost(vz::Node& on, float y, int64_t diamonds, const std::string& before = "")
{
    constexpr float GAP = 12;
    auto caption = kit::label(on, {.at = {0, y}, .anchor = {0, .5f}}, before + text(WORD_COST), style::PAPER.sized(20));
    auto price = kit::price(on, {.at = {0, y}, .anchor = {0, .5f}}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
                            std::to_string(diamonds), style::PAPER.sized(21).colored(style::COST),
                            {ITEM_DIAMOND_ENTRY, diamonds});
    // The widths are known only once both nodes exist, so they are created at x 0 and then centred
    // as a pair. On a sheet 700 wide, a caption of 100 and a price of 88 leave 250 on either side:
    // the caption starts at 250, the price at 362.
    caption->position.x = (on.size.w - caption->size.w - GAP - price->size.w) / 2;
    price->position.x = caption->position.x + caption->size.w + GAP;
}

}

// The dialog can outlast the panel that opened it. Callers may pass a function that uses the
// panel, so it runs only while the panel's owner reference is still valid; otherwise agreeing does
// nothing.
void confirmLoss(vz::Node& panel, int64_t question, std::function<void()> goOn)
{
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = text(question),
                                                  .okFun =
                                                      [goOn = std::move(goOn), owner = panel.ownerRef()] {
                                                          if (!owner.expired())
                                                              goOn();
                                                      }})
        ->open();
}

std::string nameOf(const HeroModel& hero)
{
    auto name = text(hero.info().name());
    // Grade 2 gives the name followed by +2, while grade 0 adds nothing.
    return hero.grade() > 0 ? fmt::format("{}+{}", name, hero.grade()) : name;
}

TextArguments nameAndColor(const std::string& name, int64_t quality)
{
    // The colour comes first, and texts that use these arguments rely on that order. Two results
    // are appended to each other when a question names two things.
    return {colors::toText(style::qualityInk(static_cast<int>(quality))), name};
}

std::string nameOf(const table::ArtifactInfo& artifact, int64_t refinements)
{
    auto name = text(artifact.name());
    return refinements > 0 ? fmt::format("{}+{}", name, refinements) : name;
}

static constexpr int COLUMNS = 7; // icons per row, of what comes back

RebornDialog::RebornDialog(Options options)
    : BaseConfirmDialog({.size = {700, options.prizes.size() > COLUMNS ? 540.f : 400.f}, .guide = "sage"}),
      options_(std::move(options))
{}

void RebornDialog::build()
{
    // The base has to build first, as the content goes onto its infoWarpBg.
    BaseConfirmDialog::build();
    auto& sheet = *infoWarpBg;
    addQuestion(sheet, sheet.size.h - 42, options_.question);
    addCost(sheet, sheet.size.h - 84, options_.cost, options_.caption);
    kit::label(sheet, {.at = {sheet.size.w / 2, sheet.size.h - 118}}, options_.title,
               style::PAPER.sized(19).colored(style::INK_LABEL));
    constexpr float CELL = 76, GAP = 9;
    auto ground = kit::field(sheet, {.at = {sheet.size.w / 2, 14}, .anchor = {.5f, 0}},
                             {sheet.size.w - 28, sheet.size.h - 150}, .9f);
    auto grid = ground->add<vz::GridView<msg::ClientPrizeEntry>>(
        {.at = ground->center(), .anchor = {.5f, .5f}},
        vz::GridOptions{.view = {COLUMNS * (CELL + GAP) - GAP + 12, ground->size.h - 12},
                        .cell = {CELL, CELL},
                        .columns = COLUMNS,
                        .gap = {GAP, GAP},
                        .margin = {6, 6, 6, 6},
                        .atOnce = COLUMNS}, // the first row is there at once; the other cells follow, one a frame
        [](const msg::ClientPrizeEntry& prize, int) { return itemOf(prize, CELL); });
    // The grid takes its prizes from options_, which lives as long as the dialog.
    grid->fill(options_.prizes);
}

HeroPairDialog::HeroPairDialog(Options options)
    : BaseConfirmDialog({.size = {640, 500}, .guide = "sage"}), options_(std::move(options))
{}

void HeroPairDialog::build()
{
    BaseConfirmDialog::build();
    auto& sheet = *infoWarpBg;
    addQuestion(sheet, sheet.size.h - 40, options_.question);
    float middle = sheet.size.h / 2 - 20;
    // A cost of 0 leaves out the whole line, so the dialog also serves questions that have no
    // price.
    if (options_.cost)
        addCost(sheet, sheet.size.h - 82, options_.cost);
    constexpr Size CARD{190, 226};
    // The cards are 190 wide and their centres 300 apart, which leaves 110 between them for the
    // arrow. They are only there to be looked at, so they don't take taps.
    sheet.add<HeroCard>({.at = {sheet.size.w / 2 - 150, middle - 14}}, *options_.left, CARD)->touchable = false;
    sheet.add<HeroCard>({.at = {sheet.size.w / 2 + 150, middle - 14}}, *options_.right, CARD)->touchable = false;
    sheet.add<vz::Sprite>({.at = {sheet.size.w / 2, middle - 14}}, "ui/arrow");
}

ArtifactChangeDialog::ArtifactChangeDialog(Options options)
    : BaseConfirmDialog({.size = {560, 450}, .guide = "sage"}), options_(std::move(options))
{}

void ArtifactChangeDialog::build()
{
    BaseConfirmDialog::build();
    auto& sheet = *infoWarpBg;
    auto& from = *app.configUtils->getArtifactInfo(options_.leftData.entry());
    int64_t refinements = options_.leftData.refine_level(); // the other artifact takes them over
    auto arguments = nameAndColor(nameOf(from, refinements), from.quality());
    // The question only names the other kind of artifact. The label below its icon adds the refinements.
    for (auto& argument : nameAndColor(text(options_.rightData->name()), options_.rightData->quality()))
        arguments.push_back(argument);
    addQuestion(sheet, sheet.size.h - 40, text(TEXT_CHANGE, arguments));
    addCost(sheet, sheet.size.h - 80, options_.allCost);

    constexpr float ICON = 96, APART = 130;
    Vec2 middle{sheet.size.w / 2, sheet.size.h / 2 - 24};
    // Draws one artifact with its name below. Both sides use the same refinements, so the right
    // one is shown with the level it will have after the change.
    auto side = [&](float x, const table::ArtifactInfo& info) {
        auto at = middle + Vec2{x, 0};
        sheet.add<Item>({.at = at}, Item::Data{.entry = info.entry(), .category = TYPE_ARTIFACT}, ICON)->touchable =
            false;
        kit::label(sheet, {.at = at - Vec2{0, ICON / 2 + 18}}, nameOf(info, refinements),
                   style::PAPER.sized(19).colored(style::qualityInk(static_cast<int>(info.quality()))))
            ->shrinkTo(2 * APART - 30, 12);
    };
    side(-APART, from);
    side(APART, *options_.rightData);
    sheet.add<vz::Sprite>({.at = middle}, "ui/arrow");
}

void ArtifactChangeDialog::onOk()
{
    // The left artifact is named by the id of its own record, the right one by its entry, since it
    // is only a kind and not something the player holds yet.
    options_.model->requestChangeArtifact(options_.leftData.id(), options_.rightData->entry());
}

}
