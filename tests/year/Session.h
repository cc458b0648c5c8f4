#pragma once
#include "Visitor.h"
#include "server/Server.h"

namespace year {

/// One time that the server runs, in a process of its own.
struct Plan
{
    std::string save;
    int64_t day = 0;                   // of the year
    int64_t start = 0;                 // as the machine's clock has it
    int64_t seconds = 0;               // for which it runs, at least
    int64_t acts = 0;                  // of each visitor
    std::vector<std::string> visitors; // one after the other
    std::string newZone;               // that the operators set
    bool isClockAhead = false;
    bool isKilled = false; // it ends without saving
    uint64_t seed = 0;
};

class Session
{
public:
    Session(const Plan& plan, Notes& notes);

    void run();

private:
    void step();
    void pass(double seconds);
    void complain(const std::string& what);
    void compare();
    void visit(const std::string& name);
    void settle(Visitor& visitor);
    void earn(server::Player& player);
    void welcome(Visitor& visitor);
    void noteAll();
    void lookAfterCopy();

    const Plan& plan_;
    Notes& notes_;
    std::unique_ptr<server::Server> server_;
    Visitor* settled_ = nullptr; // who plays, once he has got what he had earned before
    uint64_t copy_ = 0;          // the file that it is
};

}
