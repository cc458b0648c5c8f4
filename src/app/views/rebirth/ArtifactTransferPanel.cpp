#include "app/views/rebirth/ArtifactTransferPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/purchases.h"
#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/views/rebirth/confirmations.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"

namespace rebirth {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_NONE_TO_CHANGE = 48048, TEXT_TRANSFORMED = 990506 };

}

ArtifactTransferPanel::ArtifactTransferPanel(Model model) : RebirthPanel(std::move(model))
{
    listen(this->model->events, SHOW_CHANGE_ARTIFACT_SUCCESS_EVENT, &ArtifactTransferPanel::celebrate);
}

/// On the left the artifact, on the right what it will become, and the button to transform it.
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
    if (!into_)
        return showPlace(right, PLACE, [this] { pickTarget(); });
    showArtifact(right, *into_, refinements, [this] { pickTarget(); });
    int64_t cost = model->getCostByQuality(into_->quality());
    showAction(wordFor(Action::Transform), ITEM_DIAMOND_ENTRY, cost, [this, cost] {
        auto artifact = app.roleModel->getArtifactById(from_);
        if (!artifact || !diamondEnoughJudge(cost))
            return;
        before_ = artifact->record;
        vz::make<ArtifactChangeDialog>(ArtifactChangeDialog::Options{model, cost, before_, into_})->open();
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
        into_ = nullptr;
        refresh();
        hideRules();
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
        into_ = targets[place];
        refresh();
    });
}

/// Shows the artifact as it was and as it is now, then lets the player choose another one.
void ArtifactTransferPanel::celebrate()
{
    auto artifact = app.roleModel->getArtifactById(from_);
    auto icon = [](int64_t entry) {
        return vz::make<Item>(Item::Data{.entry = entry, .category = TYPE_ARTIFACT}, 170.f);
    };
    bool wasAskedFor = artifact && before_.id() == from_; // a faulty server may report a change without a request
    if (wasAskedFor)
        ChangeSuccesPanel::show(
            {.title = text(TEXT_TRANSFORMED), .left = icon(before_.entry()), .right = icon(artifact->record.entry())});
    from_ = 0;
    into_ = nullptr;
    refresh();
    showRules();
}

}
