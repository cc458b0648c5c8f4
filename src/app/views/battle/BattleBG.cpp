#include "app/views/battle/BattleBG.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/views/battle/BattleField.h"
#include "app/views/common/stage.h"
#include "table/stages.pb.h"
#include "vz/Effect.h"
#include "vz/Stage.h"
#include <fmt/format.h>

namespace battle {

namespace {

constexpr float MARGIN = 20; // extra width, for shakes
constexpr float BELOW = 8;   // how far the lower edge of a background lies under that of the screen
constexpr float ZOOM = 1.2f; // it must fill the screen also when the camera stands back
constexpr float PARALLAX[] = {.5f, .25f};
/// Pictures that are only as high as the screen are placed like the taller ones, with their lower edge below the
/// screen's.
constexpr float SCREEN_HEIGHT = 640;
/// The oldest backgrounds have their landmark in the middle of the picture, all others near the left end.
constexpr int64_t LAST_CENTERED = 100020;
constexpr std::string_view CENTERED[]{"battle",      "battle_forest",  "battle_desert",
                                      "battle_snow", "battle_volcano", "battle_castle"};

const vz::Size& screen()
{
    return vz::Stage::get().size;
}
}

vz::Ptr<BattleBGBase> BattleBGBase::create(const BackgroundOptions& options, BattleField& field)
{
    if (options.kind == BackgroundOptions::ONE_PICTURE)
        return vz::make<BattleBGOneCenter>(options);
    if (options.kind == BackgroundOptions::MOVING_CARRIER)
        return vz::make<MovingBattleBG>(options, field);
    return vz::make<BattleBGMultiLayer>(options);
}

BattleBGBase::Range BattleBGBase::getRect() const
{
    auto middle = screen().center();
    float halfWidth = std::max(size.w, screen().w) / 2; // mirrored copies beside a narrow picture fill the screen
    float halfHeight = size.h / 2;                      // every picture is high enough
    return {middle.x - halfWidth, middle.y - halfHeight, middle.x + halfWidth, middle.y + halfHeight};
}

/// Backgrounds with a name call their layers near, mid and far instead of mg, bg_1 and bg_2.
static std::string_view layerOfNamed(std::string_view layer)
{
    if (layer == "mg")
        return "near";
    return layer == "bg_1" ? "mid" : "far";
}

/// The file of a layer: "mg" is the ground, "bg_1" and "bg_2" are the distant layers, "fg" is in front of the fighters.
std::string BattleBGBase::picture(std::string_view layer) const
{
    if (options_.name.empty())
        return fmt::format("image/configImage/fightBg/{}/{}", options_.id, layer);
    if (options_.kind == BackgroundOptions::ONE_PICTURE)
        return "ui/" + options_.name;
    return fmt::format("ui/{}_{}", options_.name, layerOfNamed(layer));
}

/// Adds the animations that belong to the background.
void BattleBGBase::initDecorates()
{
    int64_t set = options_.decoration > 0 ? options_.decoration : options_.id;
    if (set <= 0)
        return;
    for (auto& row : app.configUtils->getStageDecorates(set)) {
        vz::Vec2 at{static_cast<float>(row.location_x()), static_cast<float>(row.location_y())};
        getDecorateContainer(row.level())
            .add<vz::Effect>({.at = at}, fmt::format("effects/{}/skeleton", row.name()))
            ->play("effect", vz::LOOPS);
    }
}

// --- layers

/// Where the distant layers begin, so that their landmark is in the middle of the screen.
static float distantLayersLeft()
{
    return (screen().w - DESIGN_SIZE.w) / 2 - MARGIN;
}

bool BattleBGMultiLayer::isCentered() const
{
    return options_.name.empty() ? options_.id <= LAST_CENTERED
                                 : std::ranges::find(CENTERED, options_.name) != std::end(CENTERED);
}

/// Where the first copy of a picture begins within its layer: at `usual`. If the landmark is in the middle of the
/// picture, the first copy is placed so that its middle is that of the screen.
float BattleBGMultiLayer::firstTileLeft(const std::string& path, float layerLeft, float usual) const
{
    if (!isCentered())
        return usual;
    return screen().center().x - layerLeft - vz::make<vz::Sprite>(path)->pictureSize().w * ZOOM / 2;
}

/// Fills a layer with copies of a picture, side by side, and returns where the last one ends. The first normal copy
/// begins at `from`. To its left is a mirrored copy, which is seen when the camera zooms out.
float BattleBGMultiLayer::tile(vz::Node& on, const std::string& path, float from, float to, int z) const
{
    float width = vz::make<vz::Sprite>(path)->pictureSize().w * ZOOM;
    float left = from - width;
    bool isMirrored = true; // the copy to the left of `from`
    while (left < to) {
        float middle = left + width / 2 - options_.shift; // the stage can move all pictures to the left
        auto copy = on.add<vz::Sprite>({.at = {middle, screen().h / 2 * ZOOM}, .z = z, .scale = ZOOM}, path);
        copy->scale.x *= isMirrored ? -1 : 1;
        if (width <= 0) // the picture is missing: copies without a width would never fill the layer
            break;
        left += width;
        // Copies of most pictures fit together. Those with a centered landmark only fit to their mirror image.
        isMirrored = isCentered() && !isMirrored;
    }
    return left;
}

void BattleBGMultiLayer::build()
{
    // The picture of the ground begins so far to the left that its edge stays unseen while the field shakes.
    constexpr float GROUND_LEFT = -30;
    float groundWidth = static_cast<float>(options_.screens) * screen().w + 2 * MARGIN;
    for (int i = 0; i < 2; i++)
        buildDistantLayer(i, groundWidth);
    ground_ = add<Node>({.at = {-MARGIN, -BELOW}, .z = 3});
    auto path = picture("mg");
    float end = tile(*ground_, path, firstTileLeft(path, -MARGIN, GROUND_LEFT), groundWidth, 1);
    size = {end, screen().h};
    initDecorates();
}

/// Builds distant layer 0, or layer 1 behind it.
void BattleBGMultiLayer::buildDistantLayer(int index, float groundWidth)
{
    auto& layer = far_[index];
    layer = add<Node>({.at = {distantLayersLeft(), -BELOW}, .z = index == 0 ? 2 : 1});
    float cameraWay = std::max(0.f, groundWidth - screen().w);
    float layerWay = cameraWay * PARALLAX[index]; // how far the layer moves on the screen
    // Twice that way is more than enough, also while the camera zooms out.
    float end = 2 * layerWay + screen().w + 2 * MARGIN;
    float endInLayer = end - distantLayersLeft(); // the layer doesn't begin at the screen's edge
    auto path = picture(index == 0 ? "bg_1" : "bg_2");
    tile(*layer, path, firstTileLeft(path, distantLayersLeft(), 0), endInLayer, 0);
}

/// The layer of an animation: 0 is the ground, 1 and 2 are the distant ones.
vz::Node& BattleBGMultiLayer::getDecorateContainer(int64_t level)
{
    return level <= 0 ? *ground_ : *far_[std::min<int64_t>(level, 2) - 1];
}

BattleBGBase::Range BattleBGMultiLayer::getRect() const
{
    constexpr float BEFORE = .1f; // how much of the mirrored copy on the left can be seen, in screens
    return {-BEFORE * screen().w, 0, size.w, screen().h};
}

/// The node with the fighters and this background moves to `to`. The distant layers must move on the screen only by a
/// part of that way, so the rest is taken back here.
void BattleBGMultiLayer::onMoveSceneLayer(vz::Vec2 to, float seconds)
{
    constexpr int MOVE = 1;
    for (int i = 0; i < 2; i++) {
        float takenBack = to.x * (1 - PARALLAX[i]);
        // The stage's shift also moves each distant layer as a whole, with its animations: `tile` has only moved the
        // pictures within it.
        float x = distantLayersLeft() - takenBack - options_.shift;
        vz::Vec2 at{x, far_[i]->position.y};
        far_[i]->stop(MOVE);
        if (seconds > 0)
            far_[i]->run(vz::moveTo(at, seconds, vz::Ease::SineOut), MOVE);
        else
            far_[i]->position = at;
    }
}

// --- one picture

/// Shows the picture in the middle of the screen, a little larger than the screen is high. On wide screens a mirrored
/// copy on each side fills the rest: a larger scale would cut off what hangs in the sky.
void BattleBGOneCenter::build()
{
    constexpr float MARGIN_OF_PICTURE = 80; // part of its width that needn't be seen
    float scale = 1.05f * screen().h / SCREEN_HEIGHT;
    auto path = picture("mg");
    size = vz::make<vz::Sprite>(path)->pictureSize();
    position = screen().center();
    if (options_.name.starts_with("home")) // fighters stand near this picture's lower edge, so it mustn't be cut off
        position.y += (size.h * scale - screen().h) / 2 - BELOW;
    anchor = {.5f, .5f};
    auto addPicture = [&](float x) {
        return add<vz::Sprite>({.at = center() + vz::Vec2{x, 0}, .z = 1, .scale = scale}, path);
    };
    addPicture(0);
    float width = size.w * scale;
    bool isTooNarrow = (size.w - MARGIN_OF_PICTURE) * scale < screen().w;
    if (isTooNarrow)
        for (float x : {-width, width})
            addPicture(x)->scale.x *= -1;
    initDecorates();
}

// --- the carrier

/// Scrolls a picture to the left with two alternating copies. They keep their height on the screen while the deck bobs.
void MovingBattleBG::scroll(vz::Node& on, const std::string& path, float y, int z)
{
    constexpr float SPEED = 100;
    auto belt = on.add<Node>({.at = {0, y}, .z = z});
    float width = 0;
    for (int i = 0; i < 2; i++) {
        auto copy = belt->add<vz::Sprite>({.scale = ZOOM}, path);
        width = copy->pictureSize().w * ZOOM;
        copy->position.x = width * (static_cast<float>(i) + .5f);
    }
    belt->everyFrame([this, belt, width, y](float seconds) {
        belt->position.x -= SPEED * seconds;
        if (width > 0 && belt->position.x <= -width)
            belt->position.x += width;
        belt->position.y = field_.layer()->fromScreen({0, y}).y;
    });
}

/// Shows the carrier's deck between the sky behind it and the clouds in front of the fighters. Sky and clouds pass by,
/// and the carrier goes up and down with its fighters.
void MovingBattleBG::build()
{
    auto middle = screen().center();
    scroll(*this, picture("bg_1"), middle.y, 0);
    auto deck = add<vz::Sprite>({.at = middle, .z = 1, .scale = ZOOM},
                                picture(fmt::format("mg_{}", std::clamp<int64_t>(options_.carrier, 1, 4)).c_str()));
    size = {deck->pictureSize().w * ZOOM, deck->pictureSize().h * ZOOM};
    // Whoever stands lower on the screen is in front, and no fighter stands as low as this.
    constexpr int OVER_FIGHTERS = BattleField::getZOrderByY(10);
    scroll(*field_.layer(), picture("fg"), middle.y - 220, OVER_FIGHTERS);
    constexpr int BOB = 77; // a tag: another such background replaces this motion of the field, and adds no second one
    field_.run(
        vz::forever(vz::seq(vz::moveBy({0, 10}, 1, vz::Ease::SineInOut), vz::moveBy({0, -10}, 1, vz::Ease::SineInOut))),
        BOB);
}

}
