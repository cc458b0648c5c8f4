/*
 * Runs a function in a forked child and lets the parent wait for it, stop it or kill it. The two
 * share a small mapping, through which the child reports that it has begun and why it failed; the
 * exit status tells the rest.
 */
#include "Process.h"
#include "vz/Log.h"
#include <atomic>
#include <csignal>
#include <fmt/format.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace powercut {

struct Process::Shared
{
    std::atomic<bool> hasBegun;
    char error[2000];
};

static std::atomic<bool>* hasBegun = nullptr;
static volatile std::sig_atomic_t isStopped = false;

static std::string errorOf(const std::function<void()>& work)
{
    std::string logged;
    vz::onLog([&](auto tag, auto line) {
        if (tag == "error")
            logged = fmt::format(" (before: {})", line);
    });
    try {
        work();
        return "";
    } catch (const std::exception& error) {
        return error.what() + logged;
    }
}

// The mapping must exist before the fork, which the order of the members ensures. The child never
// returns from here.
Process::Process(const std::function<void()>& work)
    : shared_(static_cast<Shared*>(
          mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))),
      id_(fork())
{
    if (id_ < 0)
        throw std::runtime_error("there is no room for another process");
    if (id_ > 0)
        return;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    std::signal(SIGTERM, [](int) { isStopped = true; });
    hasBegun = &shared_->hasBegun;
    auto error = errorOf(work);
    // The last byte stays zero, as the mapping began, and so ends the text.
    error.copy(shared_->error, sizeof shared_->error - 1);
    _exit(error.empty() ? 0 : FAILED);
}

Process::~Process()
{
    kill();
    munmap(shared_, sizeof(Shared));
}

// Once the child is collected, `id_` becomes 0, so no later signal can hit a process that got the
// same number. SIGKILL gives 128 + 9 = 137, which is KILLED.
bool Process::isOver(int options)
{
    constexpr int SIGNAL_STATUS = 128; // added to the signal, as in shells
    int status = 0;
    if (id_ && waitpid(id_, &status, options) == id_) {
        status_ = WIFEXITED(status) ? WEXITSTATUS(status) : SIGNAL_STATUS + WTERMSIG(status);
        id_ = 0;
    }
    return !id_;
}

bool Process::begins()
{
    while (!shared_->hasBegun && !isOver(WNOHANG))
        usleep(50);
    // Also true when the work began and has ended since.
    return shared_->hasBegun;
}

int Process::wait()
{
    isOver(0);
    return status_;
}

int Process::end()
{
    if (id_)
        ::kill(id_, SIGTERM);
    return wait();
}

int Process::kill()
{
    if (id_)
        ::kill(id_, SIGKILL);
    return wait();
}

std::string Process::error() const
{
    return *shared_->error ? shared_->error : fmt::format("it ended with status {}", status_);
}

void Process::begun()
{
    *hasBegun = true;
}

bool Process::mustEnd()
{
    return isStopped;
}

}
