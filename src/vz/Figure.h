#pragma once
#include "vz/Node.h"
#include "vz/Pictures.h"
#include "vz/loops.h"
#include <map>
#include <optional>
#include <string>

namespace vz {

/// A skeleton with its pictures and poses. Figures animate by moving from one pose to the next.
struct Rig
{
    struct Bone
    {
        int parent = -1;
        Vec2 at; // from its parent, turned with it
    };
    struct Part
    {
        const Picture* picture = nullptr; // its pivot is the middle
        int bone = 0;
        std::optional<std::string> face = {}; // for pictures of the face: the mood, "" for the usual one
        const Picture* fine = nullptr;        // the same in a higher resolution
    };
    struct Pose
    {
        Vec2 hip;
        std::vector<float> angles; // of each bone, as seen on the screen
    };

    std::vector<Bone> bones;
    std::vector<Part> parts; // from the back to the front
    std::map<std::string, Pose, std::less<>> poses;

    /// Reads the rig's file once and caches it. Null for a name without a rig.
    static const Rig* find(const std::string& name);
    const Pose& pose(std::string_view name) const; // "stand" when there is no such pose
};

/// An animated figure. Its actions are "idle", "fidle", "move", "hit", "die", "skill0" and so on; "happy", "angry" and
/// "asleep" also change its face. A missing action is played as "fidle", and `ended` is called all the same. The figure
/// stands with its feet at its position, faces right, and is as large as in a fight.
class Figure : public Node
{
public:
    explicit Figure(const std::string& name);
    void build() override;

    /// `ended` is called once at the end of an action that doesn't loop. A new call replaces the running action, whose
    /// `ended` is then never called.
    void play(std::string_view action, bool loops = true, std::function<void()> ended = {});
    const std::string& action() const { return action_; }
    /// The frame of the running action, at 30 a second, from 1. It goes on counting after the last pose.
    int frame() const { return static_cast<int>(time_ * 30) + 1; }
    std::function<void(int frame)> onFrame;

    void draw(Painter& painter) override;

private:
    struct Key
    {
        const char* pose;
        float seconds; // to get there
        float lift = 0;
        const char* face = "";
    };
    struct Motion
    {
        std::vector<Key> keys;
        bool sways = false; // breathes, and holds its last pose instead of beginning anew
    };
    static const Motion& motion(std::string_view action);
    void advance(float seconds);
    void setPose(float time);
    bool isLarge() const;

    const Rig* rig_;
    std::string action_;
    const Motion* motion_ = nullptr;
    bool loops_ = true;
    bool isOver_ = false;
    std::function<void()> ended_;
    float time_ = 0;
    float length_ = 0;
    int lastFrame_ = 0;

    Rig::Pose from_; // the pose at which the action began
    Rig::Pose now_;
    float lift_ = 0;
    const char* face_ = "";
};

}
