#pragma once

#include <sys/resource.h>

#include <csignal>

// As long as it lives, files can't grow beyond this size, as on a full disk.
class FileSizeLimit {
public:
    explicit FileSizeLimit(rlim_t size) : handler(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit limit{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FileSizeLimit() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }
    FileSizeLimit(const FileSizeLimit&) = delete;

private:
    void (*handler)(int);
    rlimit before{};
};
