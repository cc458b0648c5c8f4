#pragma once
#include "app/models/campaign/Stage.h"
#include "app/views/common/kit.h"

namespace campaign {

/// The stages of a chapter along the road, or the floors of a tower.
class StageScrollPanel : public vz::Node
{
public:
    using Node::Node;

    /// Shows a chapter. The chosen stage is `wanted`, or else the furthest that can be fought.
    void show(int64_t chapter, int64_t wanted = 0);
    /// Updates everything, but keeps the chosen stage.
    void refresh();
    int64_t chosen() const { return chosen_; }

    std::function<void(const Stage& stage, vz::Vec2 at)> onChoose;

private:
    enum class Look { Locked, Next, Boss, Done };
    Look lookOf(const Stage& stage, bool isLast) const;
    void addStage(const Stage& stage, vz::Vec2 at, bool isLast);
    static void addMarks(vz::Node& on, const Stage& stage, Look look);
    void choose(const Stage& stage);

    int64_t chapter_ = 0;
    int64_t chosen_ = 0;
    std::map<int64_t, vz::Vec2> places_;
    vz::Node* ring_ = nullptr; // under the chosen one
};

}
