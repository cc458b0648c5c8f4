#pragma once
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <unistd.h>

/// What a tireless program is just doing. When it hangs or crashes it says so, and what to run again.
inline char lastWords[200];

/// Hangs end here, when their `alarm` rings; crashes as they would have without it.
inline void sayLastWords(int signal)
{
    ssize_t ignored = ::write(STDERR_FILENO, lastWords, std::strlen(lastWords));
    if (signal == SIGALRM)
        std::_Exit(ignored ? 1 : 2);
    std::signal(signal, SIG_DFL);
}

inline void haveLastWords()
{
    for (int bad : {SIGALRM, SIGABRT, SIGSEGV, SIGFPE})
        std::signal(bad, sayLastWords);
}

/// What the sanitizers find ends in an abort too.
extern "C" [[gnu::used]] inline const char* __asan_default_options()
{
    return "abort_on_error=1:handle_segv=2";
}
