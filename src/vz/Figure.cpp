#include "vz/Figure.h"
#include "vz/Files.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Painter.h"
#include "vz/Textures.h"
#include "vz/centeredBox.h"

namespace vz {

namespace {

constexpr float FIGHT_SCALE = .5f; // the parts' pictures are made for the hero screen, twice as large as in a fight
constexpr float RADIANS = 3.14159265f / 180;
constexpr float SWAY = 2; // degrees, there and back in so many seconds
constexpr float SWAY_TIME = 1.2f;

Vec2 turned(Vec2 v, float degrees)
{
    float cosine = std::cos(degrees * RADIANS), sine = std::sin(degrees * RADIANS);
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

/// "face-hurt" is the face for pain.
std::optional<std::string> faceOf(const std::string& part)
{
    constexpr std::string_view FACE = "face";
    if (!part.starts_with(FACE))
        return {};
    return part.size() > FACE.size() ? part.substr(FACE.size() + 1) : "";
}

}

/// Adds a figure's bones to `bones`, and returns the index of each by its name. The file has them in any order. In
/// `bones`, parents come before their children, because the place of a bone follows from its parent's.
static std::map<std::string, int> readBones(nlohmann::json& entries, std::vector<Rig::Bone>& bones)
{
    std::map<std::string, int> index;
    std::vector<std::string> waiting;
    for (auto& [bone, unused] : entries.items())
        waiting.push_back(bone);
    auto add = [&](const std::string& bone) {
        auto& entry = entries[bone];
        bool isRoot = !entry["parent"].is_string();
        auto parent = isRoot ? index.end() : index.find(entry["parent"].get<std::string>());
        if (!isRoot && parent == index.end())
            return false;
        index[bone] = static_cast<int>(bones.size());
        bones.push_back({isRoot ? -1 : parent->second, {entry["x"], entry["y"]}});
        return true;
    };
    while (std::erase_if(waiting, add) > 0) { // each round adds the bones whose parents are known
    }
    return index;
}

/// Reads the poses and adds one for a standing figure that sleeps, with the chin on the chest.
static void readPoses(nlohmann::json& entries, std::map<std::string, int>& bones, Rig& rig)
{
    for (auto& [pose, entry] : entries.items()) {
        Rig::Pose made{{entry["hip"][0], entry["hip"][1]}, std::vector<float>(rig.bones.size())};
        for (auto& [bone, angle] : entry["angles"].items())
            if (bones.contains(bone))
                made.angles[bones[bone]] = angle;
        rig.poses[pose] = std::move(made);
    }
    auto stand = rig.poses.find("stand");
    if (stand == rig.poses.end())
        return;
    auto asleep = stand->second;
    for (auto& [bone, angle] : {std::pair("torso", 4.f), std::pair("head", 15.f)})
        if (bones.contains(bone))
            asleep.angles[bones[bone]] += angle;
    rig.poses["asleep"] = std::move(asleep);
}

/// Reads a figure's bones, pictures and poses from its file. Null when there is none.
static std::unique_ptr<Rig> readRig(const std::string& name)
{
    auto data = readJsonQuietly(readFile(Pictures::get().folder() + "/rigs/" + name + ".json").value_or(""));
    if (!data.is_object()) {
        logOnce(fmt::format("No figure {}", name));
        return nullptr;
    }
    auto rig = std::make_unique<Rig>();
    auto index = readBones(data["bones"], rig->bones);
    auto pictures = data.value("pictures", "figure/" + name + "/rig/");
    auto fine = data.value("fine", pictures); // the same in a higher resolution
    for (auto& slot : data["slots"]) {
        std::string part = slot["slot"];
        rig->parts.push_back({&Pictures::get().find(pictures + part), index[slot["bone"]], faceOf(part),
                              &Pictures::get().find(fine + part)});
    }
    readPoses(data["poses"], index, *rig);
    return rig;
}

const Rig* Rig::find(const std::string& name)
{
    static std::map<std::string, std::unique_ptr<Rig>> known;
    auto [found, isNew] = known.try_emplace(name);
    if (isNew)
        found->second = readRig(name);
    return found->second.get();
}

const Rig::Pose& Rig::pose(std::string_view name) const
{
    auto found = poses.find(name);
    if (found == poses.end())
        found = poses.find("stand");
    static const Pose none;
    return found == poses.end() ? none : found->second;
}

const Figure::Motion& Figure::motion(std::string_view action)
{
    constexpr bool SWAYS = true; // breathes, and holds the last pose
    // Of each pose: seconds to get there, how far the figure is lifted, and its face.
    static const std::map<std::string, Motion, std::less<>> MOTIONS{
        {"idle", {{{"stand", .2f}}, SWAYS}},
        {"fidle", {{{"fight", .2f}}, SWAYS}}, // stands ready to fight
        {"move", {{{"walk", .22f}, {"walk2", .22f}}}},
        {"hit", {{{"hit", .08f, 0, "hurt"}, {"fight", .25f, 0, "hurt"}}}},
        {"weak", {{{"hit", .2f, 0, "hurt"}}, SWAYS}}, // is badly hurt, or can't act
        {"hold", {{{"cast", .25f}}, SWAYS}},          // keeps up a spell
        {"skillbs", {{{"cast", .25f}}, SWAYS}},       // gathers strength for a strike
        {"skill", {{{"cast", .25f}, {"cast", .15f}, {"strike", .08f}, {"strike", .2f}, {"fight", .25f}}}},
        {"skill3",
         {{{"cast", .2f}, {"cast", .2f, 70}, {"strike", .08f}, {"strike", .35f}, {"fight", .25f}}}}, // from above
        {"die", {{{"hit", .1f, 0, "hurt"}, {"fall", .3f, 0, "hurt"}}, SWAYS}},
        {"sad", {{{"asleep", .35f}}, SWAYS}},                                          // hangs its head
        {"sleep", {{{"hit", .15f, 0, "asleep"}, {"fall", .35f, 0, "asleep"}}, SWAYS}}, // lies down to sleep
        {"style", {{{"cast", .25f, 10, "happy"}, {"cast", .25f, 0, "happy"}}}},        // shows off, as after a victory
        {"happy",
         {{{"stand", .14f, 18, "happy"},
           {"stand", .14f, 0, "happy"},
           {"stand", .13f, 12, "happy"},
           {"stand", .13f, 0, "happy"}},
          SWAYS}},
        {"angry",
         {{{"fight", .14f, 0, "angry"},
           {"fight", .08f, 9, "angry"},
           {"fight", .06f, 0, "angry"},
           {"fight", .08f, 9, "angry"},
           {"fight", .06f, 0, "angry"}},
          SWAYS}},
        {"glad", {{{"stand", .3f, 0, "happy"}}, SWAYS}},
        {"proud", {{{"fight", .3f, 0, "happy"}}, SWAYS}},
        {"cheer", {{{"cast", .3f, 0, "happy"}}, SWAYS}},
        {"stride", {{{"walk", .25f}}, SWAYS}}, // stands still in the middle of a step
        {"march", {{{"walk", .22f, 0, "happy"}, {"walk2", .22f, 0, "happy"}}}},
        {"pull", {{{"hit", .3f, 0, "happy"}}, SWAYS}},       // at a rope
        {"asleep", {{{"asleep", .5f, 0, "asleep"}}, SWAYS}}, // sleeps on its feet
    };
    if (action == "hit2") // of a fighter with thorns: it looks the same
        action = "hit";
    auto found = MOTIONS.find(action);
    if (found == MOTIONS.end() && action.starts_with("skill")) // "skill0" and others without a motion of their own
        found = MOTIONS.find("skill");
    return found == MOTIONS.end() ? MOTIONS.at("fidle") : found->second;
}

Figure::Figure(const std::string& name) : Node(Size{110, 150}), rig_(Rig::find(name))
{
    anchor = {.5f, 0};
    if (rig_)
        for (auto& part : rig_->parts)
            Textures::get().requestPage(*part.picture);
}

void Figure::build()
{
    if (rig_)
        now_ = rig_->pose("stand");
    play("idle");
    everyFrame([this](float seconds) { advance(seconds); });
}

void Figure::play(std::string_view action, bool loops, std::function<void()> ended)
{
    action_ = action;
    motion_ = &motion(action);
    loops_ = loops;
    ended_ = std::move(ended);
    isOver_ = false;
    time_ = 0;
    lastFrame_ = 0;
    length_ = 0;
    for (auto& key : motion_->keys)
        length_ += key.seconds;
    from_ = now_;
}

void Figure::advance(float seconds)
{
    time_ += seconds;
    // An action's frames only measure its time, 30 a second. Fights time hits and effects by them.
    if (onFrame && frame() != lastFrame_) {
        lastFrame_ = frame();
        onFrame(lastFrame_);
    }
    if (time_ >= length_ && !isOver_) {
        if (!loops_) {
            isOver_ = true;
            setPose(length_);
            if (auto call = std::exchange(ended_, nullptr))
                call();
            return;
        }
        if (!motion_->sways) { // else it holds its last pose
            time_ -= length_;
            from_ = rig_ ? rig_->pose(motion_->keys.back().pose) : from_;
        }
    }
    setPose(time_);
}

/// A pose between two others. Each bone turns the shorter way.
static void mixPoses(const Rig::Pose& from, const Rig::Pose& to, float part, Rig::Pose& mixed)
{
    mixed.hip = from.hip + (to.hip - from.hip) * part;
    mixed.angles.resize(to.angles.size());
    for (size_t i = 0; i < to.angles.size(); i++)
        mixed.angles[i] = from.angles[i] + std::remainder(to.angles[i] - from.angles[i], 360.f) * part;
}

/// Lets a figure breathe: its bones sway a little, there and back. The hips stay still, and so do the bones that hang
/// directly on them.
static void addBreathing(const Rig& rig, float time, Rig::Pose& pose)
{
    constexpr int HIPS = 0; // the first bone
    float sway = SWAY * std::sin(time / SWAY_TIME * 360 * RADIANS);
    for (size_t i = 1; i < pose.angles.size(); i++)
        if (rig.bones[i].parent > HIPS)
            pose.angles[i] += sway;
}

/// Sets the figure's pose, height and face for a moment of its action. An action is a row of key poses; the figure is
/// on the way from one of them to the next.
void Figure::setPose(float time)
{
    if (!rig_)
        return;
    auto& keys = motion_->keys;
    size_t next = 0; // the key pose that the figure is moving to; `time` becomes the time since the one before
    while (next + 1 < keys.size() && time >= keys[next].seconds)
        time -= keys[next++].seconds;
    auto& key = keys[next];
    float part = std::min(time / key.seconds, 1.f);
    float liftBefore = next == 0 ? 0 : keys[next - 1].lift;
    lift_ = liftBefore + (key.lift - liftBefore) * part;
    face_ = key.face;
    auto& to = rig_->pose(key.pose);
    auto& before = next == 0 ? from_ : rig_->pose(keys[next - 1].pose);
    bool hasBoth = before.angles.size() == to.angles.size(); // a pose that the rig lacks has no angles
    mixPoses(hasBoth ? before : to, to, eased(Ease::SineInOut, part), now_);
    if (motion_->sways)
        addBreathing(*rig_, time_, now_);
}

/// Whether the figure is shown so large that it needs the finer pictures.
bool Figure::isLarge() const
{
    constexpr float LARGE = 1.4f; // times as large as in a fight
    auto at = toScreen();
    return std::hypot(at.a, at.b) > LARGE;
}

/// Computes where each bone lies in a pose: the first one at the hip, each other one as its parent is turned.
static void placeBones(const Rig& rig, const Rig::Pose& pose, std::vector<Vec2>& places)
{
    places.resize(rig.bones.size());
    for (size_t i = 0; i < rig.bones.size(); i++) {
        auto& bone = rig.bones[i];
        places[i] = bone.parent < 0 ? pose.hip : places[bone.parent] + turned(bone.at, pose.angles[bone.parent]);
    }
}

void Figure::draw(Painter& painter)
{
    if (!rig_ || now_.angles.empty())
        return;
    static thread_local std::vector<Vec2> places; // static, so that its memory is reused
    placeBones(*rig_, now_, places);
    // A figure without a picture for this mood keeps its usual face.
    bool hasFace = std::ranges::any_of(rig_->parts, [&](auto& part) { return part.face == face_; });
    Affine own = painter.state.at;
    // Not in grey: the frame would have to wait until the finer pictures have grey copies, too.
    bool isFine = !painter.state.gray && isLarge();
    for (auto& part : rig_->parts) {
        if (part.face && *part.face != (hasFace ? face_ : "")) // the picture of another mood
            continue;
        // The y axis of bones points down, that of the screen up: so angle and height change their sign.
        float angle = -now_.angles[part.bone] * RADIANS;
        float cosine = std::cos(angle) * FIGHT_SCALE, sine = std::sin(angle) * FIGHT_SCALE;
        Vec2 place = places[part.bone] * FIGHT_SCALE;
        painter.state.at = own * Affine{cosine, sine, -sine, cosine, size.w / 2 + place.x, lift_ - place.y};
        // Until the finer picture is loaded, the ordinary one takes its place.
        auto fine = isFine ? Textures::get().regionOrPreload(*part.fine, painter.state) : Region{};
        auto& picture = fine.texture ? *part.fine : *part.picture;
        painter.picture(fine.texture ? fine : Textures::get().region(picture, painter.state), centeredBox(picture));
    }
    painter.state.at = own;
}

}
