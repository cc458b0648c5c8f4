#pragma once
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "message/crossteam.pb.h"
#include "vz/ProgressBar.h"

namespace halvane {

using Member = msg::GeneralTeamMemberInfo;

/// 328000 is "32萬".
std::string powerOf(const Member& member);
PlayerHeadIcon::Data headOf(const Member& member);
/// The number of the figure in which he shows himself. Says so when there is none; a stand-in comes instead.
int64_t figureOf(const Member& member);

/// A member on the field, with name, power and what is left of his life over his head.
class Fighter : public Role
{
public:
    Fighter(const Member& member, bool isOurs);
    void build() override;
    /// Falls fast when much is lost.
    void showLife(float percent);
    float life() const { return life_->percent(); }
    /// Name, power and life over his head.
    void showLine(bool isShown) { line_->visible = isShown; }

private:
    Fighter(const Member& member, bool isOurs, int64_t image);

    Member member_;
    bool isOurs_;
    int64_t image_;
    vz::Node* line_ = nullptr;
    vz::ProgressBar* life_ = nullptr;
};

/// One of those at the edges of the screen: who he is, whether he still stands, what he has done.
class HeadItem : public vz::Node
{
public:
    HeadItem(const Member& member, bool isOurs);
    void build() override;
    /// While he fights.
    void showTurn(bool isOn);
    void showInfo();
    void showHp(int64_t hp);
    void showTribleKill();

private:
    Member member_;
    bool isOurs_;
    vz::Node *light_ = nullptr, *info_ = nullptr, *badge_ = nullptr;
    vz::Label* name_ = nullptr;
    PlayerHeadIcon* head_ = nullptr;
};

/// Slides in before a bout; the two of them meet in the middle of the screen.
class FirstItem : public vz::Node
{
public:
    explicit FirstItem(bool isOurs);
    /// Comes, stays a while and goes; with the banner of who strikes first.
    void show(const Member& member, bool isFirst, float life);

    static constexpr float SLIDE = .2f, STAY = 1.5f;

private:
    bool isOurs_;
};

/// What somebody has lost since he was fresh. Rises and ends by itself.
class NumEffect : public vz::Node
{
public:
    explicit NumEffect(int64_t amount) : amount_(amount) {}
    void build() override;

private:
    int64_t amount_;
};

}
