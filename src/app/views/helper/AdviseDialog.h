#pragma once
#include "app/manager/events/helper.h"
#include "app/models/helper/HelperModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace helper {

/// A feedback post with its pictures. Players who haven't voted on it can do so.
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
    void addThumbnail(size_t number, const std::string& name, const std::string& file);

    HelperQuestion question_;
    vz::Node* votes_ = nullptr;
    vz::Node* pictures_ = nullptr;
};

}
