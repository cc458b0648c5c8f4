#pragma once
#include "app/manager/events/role.h"
#include "app/views/common/kit.h"
#include <deque>

/// A notification card that slides in from the right, above everything, and closes by itself. One is shown at a time;
/// others wait.
class ShowNews : public vz::Node
{
public:
    struct Segment
    {
        std::string text;
        vz::Color color;
        int64_t item = 0; // its icon instead of a text
        bool isLink = false;
        float size = 18;
    };
    using Line = std::vector<Segment>;
    struct News
    {
        int notify_type = 0;
        std::vector<Line> lines;
        vz::Size size{530, 116};
        std::function<void()> jump; // called by its link
        float posY = 180;
    };

    /// Does nothing during a fight, or while the top screen shows the same news.
    static void tell(const NotifyTip& tip);
    /// Shows them beside the result of the fight.
    static void tell(const std::vector<RankGain>& ranks);
    static void showNews(News news);

    explicit ShowNews(News news);
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    void fill();
    float addSegment(vz::Node& row, const Segment& segment, float x);
    void slideIn();
    void slideOut();
    bool isOnLink(vz::Vec2 at) const;

    static vz::Ref<ShowNews> active_;
    News news_;
    std::deque<News> waiting_;
    vz::Node* content_ = nullptr;
    std::vector<vz::Node*> links_;
};
