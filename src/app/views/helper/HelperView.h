/*
 * Declares a board with three lists of posts, the screen around it, and a form for writing a new
 * post. The board keeps the posts of its lists side by side and shows the one chosen; the adopted
 * posts come page by page. The form gathers words and uploaded pictures, and the screen takes in
 * what was sent.
 */
#pragma once
#include "app/manager/events/helper.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"
#include "vz/TextField.h"

namespace helper {

/// Lists of feedback posts: the player's own, those that everybody can vote on, and those that were adopted.
class FeedBackPanel : public vz::Node
{
public:
    // Only passes on the size, so view_ is still null after construction.
    explicit FeedBackPanel(vz::Size size) : Node(size) {}
    void build() override;

    void addNewDataToMyQuestion(const HelperQuestion& question);

private:
    enum List { Mine, Shown, Adopted };
    void updateMyQuestionPanel(const HelperQuestions& questions);
    void choose(List list);
    void show();
    void open(const HelperQuestion& question);
    void requestMore();
    void addAdopted(const HelperQuestions& page);
    void updateVotes(const HelperQuestion& voted);

    List list_ = Shown;
    // A list without an entry has nothing stored yet; reading it with [] adds an empty one.
    std::map<List, HelperQuestions> questions_;
    int page_ = 1; // of the adopted ones
    bool hasMore_ = false;
    vz::ScrollView* view_ = nullptr;
};

/// A form for a new post.
class SubmitPanel : public LayerDialog
{
public:
    SubmitPanel();
    void build() override;
    void left() override;

private:
    void send();
    void attach(const std::string& file);
    void showPictures();

    int kind_ = 1;
    vz::TextField* words_ = nullptr;
    vz::Node* pictures_ = nullptr;
    std::vector<UploadedPicture> attached_;
};

/// The feedback board.
class HelperView : public BaseView
{
public:
    void build() override;

private:
    void showReader();
    void playNoteAnimation();
    void openSubmitPanel();
    void onSubmitted(const SubmittedQuestion& sent);

    FeedBackPanel* board_ = nullptr;
    vz::Sprite* box_ = nullptr;
    vz::Ref<SubmitPanel> submit_;
};

}
