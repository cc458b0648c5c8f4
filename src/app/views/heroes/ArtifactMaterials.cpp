/*
 * Shows artifacts in a grid where a tap ticks or unticks one. The ticks follow chosen_, the
 * dialog's own set of ids, which starts with the choice passed in. The caller hears of changes
 * only through done_, which the OK button calls with the whole set.
 */
#include "app/views/heroes/ArtifactMaterials.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/views/common/copiesOf.h"
#include "app/views/common/gear.h"
#include "app/views/common/listWithPlaceholders.h"
#include "vz/GridView.h"

namespace heroes {

static constexpr vz::Size WINDOW{640, 480};
// Six icons of 84, five gaps of 12 and the left margin of 4 take 568 of the view's 572, so larger
// icons need fewer columns or a wider window.
static constexpr float ICON = 84;

ArtifactMaterials::ArtifactMaterials(Chosen chosen, std::function<void(Chosen)> done)
    : LayerDialog(text(TEXT_CHOOSE_MATERIAL), WINDOW), chosen_(std::move(chosen)), done_(std::move(done))
{}

void ArtifactMaterials::build()
{
    LayerDialog::build();

    auto grid = listWithPlaceholders<Artifact>(*bg, {.at = {34, 96}, .anchor = {0, 0}},
                                               vz::GridOptions{.view = {WINDOW.w - 68, WINDOW.h - 150},
                                                               .cell = {ICON, ICON},
                                                               .columns = 6,
                                                               .gap = {12, 12},
                                                               .margin = {.left = 4, .top = 8}},
                                               [this](const Artifact& artifact, int) { return cellOf(artifact); });
    auto materials = app.roleModel->getAllArtifactsBySort(); // only those that nobody wears and that were never refined
    grid->fill(copiesOf(materials));
    if (materials.empty())
        kit::label(*bg, {.at = bg->center()}, text(WORD_NO_MATERIALS), style::LABEL.sized(22));
    kit::button(*bg, {.at = {WINDOW.w / 2, 58}}, text(WORD_OK), kit::ButtonKind::Yellow, [this] {
        // Runs before close(), while the dialog and its members are certain to exist. An empty
        // choice is passed on too.
        done_(chosen_);
        close();
    });
}

vz::Ptr<vz::Node> ArtifactMaterials::cellOf(const Artifact& artifact)
{
    auto icon = vz::make<ArtifactItem>(&artifact, ICON);
    int64_t id = artifact.record.id();
    auto tick = icon->add<vz::Sprite>({.at = icon->center(), .z = 8}, "ui/row_check_done");
    tick->visible = chosen_.contains(id);
    icon->onClick = [this, tick, id] {
        // erase() returns 0 if the id wasn't in the set, and only then is it added: with {7, 9}, a
        // tap on 9 leaves {7}, and the next one brings 9 back.
        if (!chosen_.erase(id))
            chosen_.insert(id);
        tick->visible = chosen_.contains(id);
    };
    return icon;
}

}
