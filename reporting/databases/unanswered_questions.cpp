// A server of MariaDB may have its driver ask the user a question on the terminal, and wait for ever where
// there is none. As it could be anybody's server, it gets no answer: the driver calls this function, by its
// name, in place of its own.
extern "C" char* mysql_authentication_dialog_ask(void* /*connection*/, int /*kind*/, const char* /*question*/,
                                                 char* /*answer*/, int /*size*/);

char* mysql_authentication_dialog_ask(void*, int, const char*, char*, int) {
    return nullptr;
}
