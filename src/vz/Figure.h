#pragma once
#include "vz/Node.h"
#include "vz/Pictures.h"
#include <map>
#include <optional>
#include <string>

namespace vz {

/// A figure put together from parts that turn on a skeleton: poses, and the way from one to the next.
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
        std::optional<std::string> face = {}; // of a face: the mood that it shows, "" for the usual one
        const Picture* fine = nullptr;        // the same with more pixels
    };
    struct Pose
    {
        Vec2 hip;
        std::vector<float> angles; // of each bone, as seen on the screen
    };

    std::vector<Bone> bones;
    std::vector<Part> parts; // from the back to the front
    std::map<std::string, Pose, std::less<>> poses;

    /// Read once and kept. Nothing for a name without a rig.
    static const Rig* find(const std::string& name);
    const Pose& pose(std::string_view name) const; // "stand" for one that is missing
};

/// Plays a figure's actions: "idle", "fidle", "move", "hit", "die", "skill0" and so on; "happy", "angry" and "asleep" show
/// it in the face, too.
/// An action that it lacks is played as "fidle"; its end is told all the same.
/// Stands with its feet at its position, faces right, and is as large as in a fight.
class Figure : public Node
{
public:
    explicit Figure(const std::string& name);
    void build() override;

    /// `ended` runs once, when a play that doesn't loop is over. A new play takes its place together with its end.
    void play(std::string_view action, bool loops = true, std::function<void()> ended = {});
    const std::string& action() const { return action_; }
    /// The picture of the running action that is shown, 30 a second, from 1. It goes on after the last pose.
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
        bool sways = false;
    };
    static const Motion& motion(std::string_view action);
    void move(float seconds);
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
