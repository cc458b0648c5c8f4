#include "app/views/rebirth/ArtifactRebornPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"

namespace rebirth {

using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ASK_ARTIFACT = 1564,
    TEXT_ASK_WORN_ARTIFACT = 1565,
    TEXT_NOTHING_BACK = 4480,
    TEXT_NO_ARTIFACT = 48049,
    TEXT_REBORN = 990505,
};

}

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
    showAction(wordFor(Action::Rebirth), ITEM_DIAMOND_ENTRY, model->getTreasureReNewCost(), [this] {
        if (diamondEnoughJudge(model->getTreasureReNewCost()))
            model->requestCheckRebornInfo(artifact_);
    });
}

void ArtifactRebornPanel::pick()
{
    chooseOwned(model->getCanReNewData(), TEXT_NO_ARTIFACT, [this](int64_t id) {
        artifact_ = id;
        refresh();
        hideRules();
    });
}

/// Shows the artifact before and after, then what came back. Both pictures are the same: only the upgrades are gone.
void ArtifactRebornPanel::celebrate(const Prizes& prizes)
{
    auto artifact = app.roleModel->getArtifactById(artifact_);
    if (artifact && !prizes.empty()) {
        auto icon = [&] {
            return vz::make<Item>(Item::Data{.entry = artifact->record.entry(), .category = TYPE_ARTIFACT}, 170.f);
        };
        ChangeSuccesPanel::show({.title = text(TEXT_REBORN), .left = icon(), .right = icon(), .closed = [prizes] {
                                     RewardsPanel::show(prizes);
                                 }});
    }
    artifact_ = 0;
    refresh();
    showRules();
}

}
