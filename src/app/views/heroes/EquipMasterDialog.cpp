#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/rules/equipment.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/GrowthPanel.h"
#include "app/views/heroes/HeroEquipPanel.h"
#include "table/equipment.pb.h"
#include "vz/TabGroup.h"
#include "vz/zip.h"

namespace heroes {

using vz::Size;

namespace {

constexpr Size WINDOW{868, 550}, PIECE{290, 74};
constexpr float LEFT = 238, TAB = 190, WIDTH = WINDOW.w - LEFT - 34;

enum Text : int64_t {
    TEXT_TITLE = 4380,
    TEXT_HOW = 4187,
    TEXT_LEVEL = 4188,
    TEXT_WANTS_BOTH = 48482,
};

/// A kind of mastery: for equipment or for artifacts, and the tab where the player can raise it.
struct Track
{
    MasterTrack id;
    int64_t function;
    int tab;
    bool isOfEquipment() const { return id == EQUIP_NORMAL_MASTER || id == EQUIP_NORMAL_QUAILITY_MASTER; }
};
constexpr Track TRACKS[]{{EQUIP_NORMAL_MASTER, FUNCTION_EQUIP_STRONG, 1},
                         {EQUIP_NORMAL_QUAILITY_MASTER, FUNCTION_EQUIP_QUAILITY, 2},
                         {EQUIP_SPECIAL_MASTER, FUNCTION_SPECIAL_EQUIP_STRONG, 2},
                         {EQUIP_SPECIAL_AWAKEN_MASTER, FUNCTION_SPECIAL_EQUIP_AWAKEN, 3}};

/// A piece of equipment or an artifact.
struct Piece
{
    int position;
    vz::Ptr<vz::Node> icon;
    std::string name;
    int64_t quality; // colours the name
    int64_t value;   // counts for the mastery: level, quality and step, or refinement
};

std::vector<Piece> artifactsOf(const HeroModel& hero, const Track& track)
{
    std::vector<Piece> pieces;
    for (int position = 0; position < ARTIFACT_SLOTS; position++)
        if (auto artifact = hero.getArtifact(position)) {
            auto& record = artifact->record;
            pieces.push_back({position, vz::make<ArtifactItem>(artifact, 58.f), text(artifact->info->name()),
                              artifact->info->quality(),
                              track.id == EQUIP_SPECIAL_MASTER ? record.level() : record.refine_level()});
        }
    return pieces;
}

std::vector<Piece> equipmentOf(const HeroModel& hero, const Track& track)
{
    std::vector<Piece> pieces;
    for (int position = 0; position < EQUIP_SLOTS; position++)
        if (auto equip = hero.getEquip(position)) {
            auto row = app.configUtils->getEquipInfoByEntry(equip->entry());
            int64_t qualityAndStep = equip->quality(); // such as 31, the first step within the third quality
            pieces.push_back({position, vz::make<EquipItem>(*equip, 58.f), row ? text(row->name()) : "",
                              EquipItem::qualityOf(*equip),
                              track.id == EQUIP_NORMAL_MASTER ? equip->level() : qualityAndStep});
        }
    return pieces;
}

std::vector<Piece> piecesOf(const HeroModel& hero, const Track& track)
{
    return track.isOfEquipment() ? equipmentOf(hero, track) : artifactsOf(hero, track);
}

}

/// Masteries: bonuses that depend on the weakest piece of a group. Shows the present bonus beside the next one. A tap
/// on a piece opens its upgrades.
class EquipMasterDialog : public LayerDialog
{
public:
    EquipMasterDialog(int64_t hero, const std::shared_ptr<SlayersModel>& model)
        : LayerDialog(text(TEXT_TITLE), WINDOW), hero_(app.role().getHeroModeByEntry(hero))
    {
        if (hero_)
            model->setHeroData(*hero_); // the model notes the present masteries, and later announces those that rise
    }

    void build() override
    {
        LayerDialog::build();
        if (!hero_)
            return;
        details_ = bg->add<Node>({.anchor = {0, 0}, .z = 1}, WINDOW);
        kit::edge(*bg, 24 + TAB, 22, WINDOW.h - 44);
        using Tabs = vz::TabGroup<const Track*>;
        auto tabs = bg->add<Tabs>({.at = {24, WINDOW.h - 64}}, Tabs::Options{.column = true, .gap = 8},
                                  [this](const Track* track, int) { return makeTab(*track); });
        tabs->onLook = kit::styleTab;
        tabs->beforeChange = [this](const Track* track) {
            bool hasAll = hasAllPieces(*track);
            if (!hasAll)
                toast(TEXT_WANTS_BOTH);
            return hasAll;
        };
        tabs->onChange = [this](const Track* track) { show(*track); };
        std::vector<const Track*> all;
        for (auto& track : TRACKS)
            all.push_back(&track);
        tabs->fill(all);
    }

private:
    /// Heroes always have all equipment, but perhaps only one artifact or none.
    bool hasAllPieces(const Track& track) const
    {
        return track.isOfEquipment() || piecesOf(*hero_, track).size() == ARTIFACT_SLOTS;
    }

    vz::Ptr<vz::Button> makeTab(const Track& track) const
    {
        auto tab = kit::sideTab(text(MASTERY_NAMES[track.id]), TAB);
        constexpr float LOCK = 36; // all tabs leave room for it
        tab->label()->position.x += LOCK / 2 - 4;
        tab->label()->shrinkTo(TAB - LOCK - 16, 12);
        if (!hasAllPieces(track) || !app.role().isOpen(track.function))
            tab->face()->add<vz::Sprite>({.at = {22, tab->size.h / 2}, .z = 2}, "ui/func_lock")->size = {26, 26};
        return tab;
    }

    /// The table's row for a level of mastery; null for the levels before the first and after the last.
    static const table::MasterInfo* rowOf(const Track& track, int64_t level)
    {
        auto rows = SlayersModel::getMasterInfo(track.id);
        bool exists = level > 0 && level <= static_cast<int64_t>(rows.size());
        return exists ? &rows[static_cast<size_t>(level - 1)] : nullptr;
    }

    /// The value that every piece needs for this level of mastery.
    static int64_t valueNeeded(const table::MasterInfo* level)
    {
        return level && level->arg_size() ? static_cast<int64_t>(level->arg(0)) : 0;
    }

    /// The pieces that count, and below them the present bonus beside the next one.
    void show(const Track& track)
    {
        details_->removeChildren();
        auto reached = SlayersModel::getCurAndNextLevel(track.id, SlayersModel::weakestValue(track.id, *hero_));
        auto now = rowOf(track, reached.curLevel), next = rowOf(track, reached.nextLevel);
        auto presentName = nameOf(track, reached.curLevel);
        kit::label(*details_, {.at = {LEFT + WIDTH / 2, WINDOW.h - 70}}, presentName, style::TITLE.sized(24));
        showPieces(track, valueNeeded(next ? next : now));
        kit::label(*details_, {.at = {LEFT + WIDTH / 2, WINDOW.h - 268}}, text(TEXT_HOW),
                   style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
        if (next)
            showPresentAndNext(presentName, now, nameOf(track, reached.nextLevel), *next);
        else // the highest level
            showBonusCard(presentName, now, WITH_VALUES, MIDDLE);
    }

    /// Two cards with an arrow between them. `now` is null below the first level: then the left card has zeros.
    void showPresentAndNext(const std::string& presentName, const table::MasterInfo* now, const std::string& nextName,
                            const table::MasterInfo& next)
    {
        constexpr float ASIDE = WIDTH / 2 - 140;
        if (now)
            showBonusCard(presentName, now, WITH_VALUES, MIDDLE - ASIDE);
        else
            showBonusCard(presentName, &next, WITH_ZEROS, MIDDLE - ASIDE);
        details_->add<vz::Sprite>({.at = {MIDDLE, 138}, .scale = .5f}, "ui/arrow");
        showBonusCard(nextName, &next, WITH_VALUES, MIDDLE + ASIDE);
    }

    /// The pieces in two columns. Each needs the value `wanted` for the next level.
    void showPieces(const Track& track, int64_t wanted)
    {
        auto pieces = piecesOf(*hero_, track);
        for (size_t i = 0; i < pieces.size(); i++) {
            vz::Vec2 at{LEFT + PIECE.w / 2 + static_cast<float>(i % 2) * (PIECE.w + 16),
                        WINDOW.h - 128 - static_cast<float>(i / 2) * (PIECE.h + 8)};
            showPiece(track, pieces[i], wanted, at);
        }
    }

    static std::string nameOf(const Track& track, int64_t level)
    {
        return text(TEXT_LEVEL, {text(MASTERY_NAMES[track.id]), level});
    }

    void showPiece(const Track& track, const Piece& piece, int64_t wanted, vz::Vec2 at)
    {
        bool isEnough = piece.value >= wanted;
        auto cell = details_->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "", .size = PIECE});
        auto& face = *cell->face();
        kit::row(face, {.at = face.center(), .z = -1}, PIECE, isEnough ? kit::Row::Gold : kit::Row::Plain);
        face.add({.at = {42, PIECE.h / 2}, .anchor = {.5f, .5f}}, piece.icon);
        kit::label(face, {.at = {82, 50}, .anchor = {0, .5f}}, piece.name,
                   style::PAPER.sized(19).colored(style::qualityInk(static_cast<int>(piece.quality))))
            ->shrinkTo(PIECE.w - 100, 12);
        auto shown = [&](int64_t value) {
            return track.id == EQUIP_NORMAL_QUAILITY_MASTER ? qualityText(value) : std::to_string(value);
        };
        kit::label(face, {.at = {82, 24}, .anchor = {0, .5f}}, fmt::format("{}/{}", shown(piece.value), shown(wanted)),
                   style::PAPER.sized(18).colored(isEnough ? style::GAIN : style::NOT_ENOUGH));
        cell->onClick = [this, &track, position = piece.position] {
            if (!app.role().conditionsTest(track.function, RoleBase::TellIfLocked))
                return;
            auto& event = track.isOfEquipment() ? EQUIP_ITEM_CLICK : ARTIFACT_ITEM_CLICK;
            close();
            app.events.dispatch(event, {position, track.tab});
        };
    }

    static constexpr float MIDDLE = LEFT + WIDTH / 2;
    static constexpr bool WITH_VALUES = true, WITH_ZEROS = false;

    /// A card with the attributes that a level grants, with their values or with zeros.
    void showBonusCard(const std::string& title, const table::MasterInfo* level, bool hasValues, float x)
    {
        constexpr Size CARD{262, 212};
        auto card = kit::card(*details_, {.at = {x, 138}}, CARD);
        kit::label(*card, {.at = {CARD.w / 2, CARD.h - 30}}, title, style::PAPER.sized(19).colored(style::COST))
            ->shrinkTo(CARD.w - 30, 12);
        if (!level)
            return;
        float y = CARD.h - 64;
        for (auto [kind, value] : vz::zip(level->attr_class(), level->attr_value())) {
            if (!kind)
                continue;
            kit::label(*card, {.at = {34, y}, .anchor = {0, .5f}}, bonusName(kind),
                       style::PAPER.sized(18).colored(style::INK_LABEL));
            kit::label(*card, {.at = {CARD.w - 34, y}, .anchor = {1, .5f}},
                       "+" + bonusValueText(kind, hasValues ? value : 0),
                       style::PAPER.sized(19).colored(hasValues ? style::GAIN : style::INK));
            y -= 29;
        }
    }

    const HeroModel* hero_;
    Node* details_ = nullptr;
};
static const vz::RegisterScreen<EquipMasterDialog> registration{EQUIP_MASTER_DIALOG};

}
