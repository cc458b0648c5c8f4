#include "app/views/battlefield/map.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/Role.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/spells.pb.h"
#include "vz/Stage.h"

namespace battlefield {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size PICTURE{2272, 720};
constexpr float BELOW = 40;                    // of the picture lies under the screen's edge
constexpr float MIDDLE[] = {246, 408, 606};    // of the roads, from the picture's upper edge
constexpr float HALF[] = {18, 28, 40};         // of their width
constexpr float SIZES[] = {.64f, .92f, 1.08f}; // of figures on them
constexpr int FIGURES = 1000;                  // above everything else on the ground
constexpr int GROWTH = 1;                      // tag
constexpr float NAME_PLATE_OPACITY = .78f;
constexpr vz::Color BLUE{0x9fd4ff}, RED{0xffb0a0}, WILD{0xffe6b6}, OWN{0xffe98a};
constexpr vz::Color FAR{0xb6aae2};                // figures that can't be reached
constexpr float LARGER[] = {1.05f, 1.25f, 1.15f}; // scale of the player's own figure, to be easily found

size_t roadIndex(int64_t road)
{
    return static_cast<size_t>(std::clamp<int64_t>(road, 0, Model::ROADS - 1));
}

}

const char* buffPicture(int64_t id)
{
    constexpr int64_t HEALTH = 1000, ATTACK = 1010;
    return id == HEALTH   ? "ui/battlefield_buff_guard"
           : id == ATTACK ? "ui/battlefield_buff_attack"
                          : "ui/battlefield_buff_speed";
}

// --- the ground

LegendOfEmpireBg::LegendOfEmpireBg(Model& model) : Node(PICTURE), model_(model)
{
    anchor = {0, 0};
}

void LegendOfEmpireBg::build()
{
    add<vz::Sprite>({.at = {0, -BELOW}, .anchor = {0, 0}, .z = -1}, "ui/bg_battlefield")->size = PICTURE;
    showObjects();
}

Vec2 LegendOfEmpireBg::placeOf(const Position& at)
{
    auto road = roadIndex(at.road);
    constexpr auto HALF_DEPTH = static_cast<float>(BattlefieldRoad::DEPTH / 2);
    float off = (static_cast<float>(at.y) - HALF_DEPTH) / HALF_DEPTH; // from the road's middle: -1 to 1
    return {static_cast<float>(at.x), PICTURE.h - BELOW - MIDDLE[road] + off * HALF[road]};
}

int LegendOfEmpireBg::zOrderOf(const Position& at, bool isOwn)
{
    constexpr int DEPTH = static_cast<int>(BattlefieldRoad::DEPTH);
    constexpr int EACH_ROAD = 2 * DEPTH; // the others' figures, then the player's own
    int onRoad = DEPTH - static_cast<int>(at.y) + (isOwn ? DEPTH : 0);
    return FIGURES + static_cast<int>(roadIndex(at.road)) * EACH_ROAD + onRoad;
}

float LegendOfEmpireBg::sizeOn(int64_t road)
{
    return SIZES[roadIndex(road)];
}

void LegendOfEmpireBg::lookAt(float x)
{
    float screen = vz::Stage::get().size.w;
    position.x = -std::clamp(x - screen / 2, 0.f, std::max(0.f, PICTURE.w - screen));
}

/// Shows the objects that aren't hidden. Those that are already there stay.
void LegendOfEmpireBg::showObjects()
{
    for (int64_t road = 0; road < Model::ROADS; road++)
        for (auto& build : model_.getMapData(road).build) {
            auto& shown = objects_[build.id];
            // Removed rather than hidden: when it appears again, it may be another buff.
            if (shown && !model_.isBuildShow(build.id)) {
                shown->remove();
                shown = nullptr;
            }
            if (shown || !model_.isBuildShow(build.id))
                continue;
            if (auto object = makeObject(build))
                shown = add({.at = placeOf(build.at), .anchor = {.5f, .1f}, .z = static_cast<int>(road)}, object);
        }
}

vz::Ptr<vz::Button> LegendOfEmpireBg::makeObject(const BattlefieldRoad::Build& build) const
{
    constexpr float PORTAL = 98, ORE = 82, BUFF = 50, ORE_HEIGHT = .93f;
    auto row = app.configUtils->getBattleBuildById(build.id);
    auto status = model_.getServerBuildStatus(build.id);
    if (!row || !status)
        return nullptr;
    float zoom = sizeOn(build.at.road);
    auto button = [zoom](const std::string& picture, float width, float height = 1) {
        return vz::make<vz::Button>(
            vz::Button::Options{.picture = picture, .size = Size{width, width * height} * zoom});
    };
    vz::Ptr<vz::Button> object;
    int64_t id = build.id;
    auto& model = model_;
    switch (row->catalog()) {
    case Model::transmit_catalog: {
        constexpr int64_t FIRST = 1001; // portals come in pairs, each in one of four colours
        object = button(fmt::format("ui/battlefield_portal_{}", (id - FIRST) / 2 % 4 + 1), PORTAL);
        object->onClick = [&model, id] { model.BattlefieldTransferReq(id); };
        break;
    }
    case Model::ore_catalog:
    case Model::small_ore_catalog:
        object = button("ui/battlefield_ore", ORE, ORE_HEIGHT);
        object->onClick = [&model, id] { model.BattlefieldCollectReq(id); };
        break;
    case Model::buff_catalog:
        object = button(buffPicture(status->args().empty() ? 0 : status->args(0)), BUFF);
        object->onClick = [&model, id] { model.BattlefieldGetBuffReq(id); };
        object->run(vz::forever(
            vz::seq(vz::moveBy({0, 5}, .8f, vz::Ease::SineInOut), vz::moveBy({0, -5}, .8f, vz::Ease::SineInOut))));
        break;
    case Model::monster_catalog:
        object = monsterFor(row->arg(Model::MONSTER_GROUP));
        object->scale = {zoom, zoom};
        object->onClick = [&model, id] { model.BattlefieldFightNpcReq(id); };
        break;
    }
    return object;
}

/// A group of monsters, shown by its leader.
vz::Ptr<vz::Button> LegendOfEmpireBg::monsterFor(int64_t group) const
{
    constexpr Size BODY{110, 130};
    auto monster = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = BODY});
    auto row = app.configUtils->getNpcGroupInfo(group);
    if (!row)
        return monster;
    auto& face = *monster->face();
    face.add<vz::Sprite>({.at = {BODY.w / 2, 12}, .z = -1}, "ui/fx_ring_stand_gold")->size = {120, 38};
    for (int64_t entry : row->npc())
        if (auto npc = app.configUtils->getNpcInfoByNpcEntry(entry)) {
            auto figure =
                face.add<vz::Figure>({.at = {BODY.w / 2, 12}}, std::to_string(imageOfHero(npc->hero_entry())));
            figure->scale = {-1, 1};
            break;
        }
    auto name =
        kit::label(face, {.at = {BODY.w / 2, BODY.h - 4}, .z = 2}, text(row->name()), style::LABEL.colored(WILD));
    Size plate{name->size.w + 22, 26};
    kit::field(face, {.at = name->position, .z = 1}, plate, NAME_PLATE_OPACITY);
    return monster;
}

std::vector<float> LegendOfEmpireBg::monstersOn(int64_t road) const
{
    std::vector<float> places;
    for (auto& build : model_.getMapData(road).build) {
        auto row = app.configUtils->getBattleBuildById(build.id);
        if (row && row->catalog() == Model::monster_catalog && model_.isBuildShow(build.id))
            places.push_back(static_cast<float>(build.at.x));
    }
    return places;
}

void LegendOfEmpireBg::flash(int64_t gate)
{
    auto row = app.configUtils->getBattleBuildById(gate);
    for (int64_t id : {gate, row ? row->arg(Model::OTHER_GATE) : gate})
        if (auto object = objects_[id])
            object->run(vz::seq(vz::scaleTo(1.25f, .1f), vz::scaleTo(1, .2f)), GROWTH);
}

// --- players

LegendOfEmpireRole::LegendOfEmpireRole(const Member& member, const Model& model)
    : Node(Size{110, 150}), member_(member), model_(model), dir_(Model::dirServerToClient(member.stats().dir())),
      speed_(static_cast<double>(member.stats().speed()))
{
    anchor = {.5f, 0};
}

void LegendOfEmpireRole::build()
{
    constexpr float DEFAULT_HEIGHT = 110, ABOVE = 10;
    auto row = app.configUtils->getHeroModelInfo(member_.model());
    int64_t image = row ? row->image() : member_.avatar();
    auto height = app.configUtils->getModelHeight(image);
    float top = height ? static_cast<float>(height->height_y()) : DEFAULT_HEIGHT;
    ring_ = add<vz::Sprite>({.at = {size.w / 2, 0}, .z = -1});
    figure_ = add<vz::Figure>({.at = {size.w / 2, 0}}, std::to_string(image));
    auto name = kit::label(*this, {.at = {size.w / 2, top + ABOVE}, .z = 2}, member_.name(), style::LABEL.sized(15));
    name_ = name;
    plate_ = kit::field(*this, {.at = name->position, .z = 1}, {name->size.w + 22, 24}, NAME_PLATE_OPACITY);
    setReachable(isMine()); // the player's own name is always shown
    if (isMine())
        showOwnMarks();
    if (dir_)
        playAction("move");
    everyFrame([this](float seconds) { step(seconds); });
}

void LegendOfEmpireRole::showOwnMarks()
{
    add<vz::Sprite>({.at = {size.w / 2, 70}, .z = -3}, "ui/light_round_gold")->size = {250, 300};
    // Range and arrow are added beside this figure, to its parent, which it only gets after `build`.
    nextFrame([this] {
        showReach();
        showArrow();
    });
}

/// A node that follows the figure, but has its own drawing order.
vz::Node* LegendOfEmpireRole::addFollowingNode(int z, std::function<Vec2()> place)
{
    auto made = parent()->add<Node>({.z = z});
    made->everyFrame([made, role = vz::Ref<LegendOfEmpireRole>(this), place = std::move(place)](float) {
        if (!role)
            return made->remove();
        made->position = place();
    });
    return made;
}

void LegendOfEmpireRole::showReach()
{
    if (!parent())
        return;
    addFollowingNode(FIGURES - 1, [this] { return position; })->add<vz::Sprite>({}, "ui/battlefield_mark_reach")->size =
        {static_cast<float>(model_.getMyAttackRadius()) * 2, 100};
}

/// An arrow above all figures, so that the player is found in a crowd.
void LegendOfEmpireRole::showArrow()
{
    constexpr int ABOVE_ALL = 100000;
    static constexpr float UNDER_THE_CLOCK = 563, OVER_THE_NAME = 27;
    if (!parent())
        return;
    auto place = addFollowingNode(ABOVE_ALL, [this] {
        Vec2 name{position.x, position.y + name_->position.y * scale.x};
        Vec2 above{0, OVER_THE_NAME}, beside{-plate_->size.w / 2 - 14, 0};
        bool wouldCoverClock = name.y + OVER_THE_NAME > UNDER_THE_CLOCK;
        return name + (wouldCoverClock ? beside : above);
    });
    auto arrow = place->add<vz::Sprite>({.scale = .6f}, "ui/battlefield_mark_own");
    arrow->run(vz::forever(
        vz::seq(vz::moveBy({0, 7}, .5f, vz::Ease::SineInOut), vz::moveBy({0, -7}, .5f, vz::Ease::SineInOut))));
}

float LegendOfEmpireRole::sizeOn(int64_t road) const
{
    return LegendOfEmpireBg::sizeOn(road) * (isMine() ? LARGER[roadIndex(road)] : 1);
}

void LegendOfEmpireRole::setStartPosition(const Position& at)
{
    at_ = at;
    float zoom = sizeOn(at.road);
    scale = {zoom, zoom};
    show();
}

void LegendOfEmpireRole::setFormation(Model::Formation formation)
{
    formation_ = formation;
    bool isBlue = formation == Model::type_formation_a;
    ring_->show(isMine() ? "ui/fx_ring_stand_gold" : isBlue ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red");
    ring_->size = {130, 40};
    name_->setColor(isMine() ? OWN : isBlue ? BLUE : RED);
    faceAt(position.x + (isBlue ? 1 : -1));
}

void LegendOfEmpireRole::setReachable(bool isNear)
{
    name_->visible = plate_->visible = isNear;
    bool isStanding = !isBusy_ && !dir_;
    if (isStanding)
        playAction(idleAnimation()); // a figure in reach stands ready to fight
    figure_->tint = isNear ? vz::WHITE : FAR;
}

void LegendOfEmpireRole::setSideShift(float by)
{
    sideShift_ = by;
}

void LegendOfEmpireRole::faceAt(float x)
{
    figure_->scale.x = x < position.x ? -1 : 1;
}

void LegendOfEmpireRole::playAction(const char* action)
{
    if (figure_->action() != action)
        figure_->play(action);
}

void LegendOfEmpireRole::move(const msg::BattlefieldMoveOp& op)
{
    constexpr float JUMP = 260; // points; a longer way isn't animated: a beaten player is moved home at once
    auto before = position;
    at_ = Model::posServerToClient(op.pos());
    dir_ = Model::dirServerToClient(op.dir());
    speed_ = static_cast<double>(op.speed());
    auto lag = before - LegendOfEmpireBg::placeOf(at_);
    lag_ = lag.length() < JUMP ? lag : Vec2{}; // `step` makes up for it
    if (float zoom = sizeOn(at_.road); scale.x != zoom)
        run(vz::scaleTo(zoom, .3f), GROWTH);
    if (dir_.x != 0)
        faceAt(position.x + static_cast<float>(dir_.x));
    playAction(dir_ ? "move" : idleAnimation());
    show();
}

/// Unlike a figure that walks, it is at its new place at once.
void LegendOfEmpireRole::comeOutOfPortal(const Position& at)
{
    at_ = at;
    lag_ = {};
    run(vz::scaleTo(sizeOn(at.road), .3f), GROWTH);
    show();
}

/// Shows the sign of a fight, half-way to the opponent.
void LegendOfEmpireRole::fight(LegendOfEmpireRole& other)
{
    for (auto role : {this, &other})
        role->setBusy(true);
    faceAt(other.position.x);
    other.faceAt(position.x);
    auto half = (other.position - position) * (.5f / scale.x);
    auto sign = add<vz::Sprite>({.at = Vec2{size.w / 2, name_->position.y} + half}, "ui/func_melee");
    sign->size = {46, 46};
    sign->run(vz::forever(vz::seq(vz::scaleTo(1.2f, .3f), vz::scaleTo(1, .3f))));
    sign_ = sign;
}

void LegendOfEmpireRole::setBusy(bool isBusy)
{
    isBusy_ = isBusy;
    playAction(isBusy ? "skill0" : dir_ ? "move" : idleAnimation());
    if (!isBusy && sign_)
        sign_->remove();
}

void LegendOfEmpireRole::step(float seconds)
{
    constexpr float CATCHING_UP = 8; // times a second
    if (!isBusy_ && dir_)
        at_ = model_.getMapData(at_.road).walk(at_, dir_, speed_ * seconds);
    lag_ = lag_ * std::max(0.f, 1 - CATCHING_UP * seconds);
    shownSideShift_ += (sideShift_ - shownSideShift_) * std::min(1.f, CATCHING_UP * seconds); // out of others' way
    show();
}

/// Updates the figure's place. Outside of the screen it is neither drawn nor animated.
void LegendOfEmpireRole::show()
{
    constexpr float WIDE = 120;
    position = LegendOfEmpireBg::placeOf(at_) + lag_ + Vec2{shownSideShift_, 0};
    z = LegendOfEmpireBg::zOrderOf(at_, isMine());
    float x = position.x + (parent() ? parent()->position.x : 0);
    visible = !isCrowdedOut && x > -WIDE && x < vz::Stage::get().size.w + WIDE;
    figure_->paused = !visible;
    // The same on every road.
    name_->scale = plate_->scale = {1 / scale.x, 1 / scale.x};
}

}
