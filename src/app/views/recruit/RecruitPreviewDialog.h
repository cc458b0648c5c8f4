#pragma once
#include "app/views/common/LayerDialog.h"

namespace vz {
class ScrollView;
}

namespace recruit {

/// The heroes that a pool can bring, the best quality first.
class RecruitPreviewDialog : public LayerDialog
{
public:
    RecruitPreviewDialog(std::string title, std::vector<int64_t> heroes);
    void build() override;

private:
    struct Group
    {
        int64_t quality;
        std::vector<int64_t> heroes;
        float height() const;
    };
    void sortClassHeros();
    void createOneClassHero(const Group& group);

    std::vector<int64_t> heroes_;
    std::vector<Group> groups_;
    vz::ScrollView* list_ = nullptr;
    float top_ = 0; // of the next group
};

}
