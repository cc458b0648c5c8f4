#pragma once
#include "app/manager/events/helper.h"
#include "app/models/helper/HelperModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace helper {

/// One post in full, with its pictures. Whoever hasn't voted on it may.
class AdviseDialog : public BaseConfirmDialog
{
public:
    explicit AdviseDialog(HelperQuestion question);
    void build() override;

private:
    void showAuthor();
    void showVotes();
    void vote(HelperModel::Vote vote);
    void showPicture(size_t number);

    HelperQuestion question_;
    vz::Node* votes_ = nullptr;
    vz::Node* pictures_ = nullptr;
};

}
