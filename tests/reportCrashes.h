#pragma once
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <unistd.h>

/// What the program is doing, with the seed that repeats it. It is printed if the program hangs or crashes.
inline char currentAction[200];

/// Ends a program that hangs, when its `alarm` goes off. Crashes take their usual course.
inline void printCurrentAction(int signal)
{
    ssize_t ignored = ::write(STDERR_FILENO, currentAction, std::strlen(currentAction));
    if (signal == SIGALRM)
        std::_Exit(ignored ? 1 : 2);
    std::signal(signal, SIG_DFL);
}

inline void reportCrashes()
{
    for (int signal : {SIGALRM, SIGABRT, SIGSEGV, SIGFPE})
        std::signal(signal, printCurrentAction);
}

/// Makes the sanitizers abort when they find something, so that it is reported too.
extern "C" [[gnu::used]] inline const char* __asan_default_options()
{
    return "abort_on_error=1:handle_segv=2";
}
