#pragma once

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>

#include "server_account.h"
#include "temporary_folder.h"

// A PostgreSQL server of its own for a test, where one is installed together with its ODBC driver. It is
// reached through a socket in its folder, and ends with this object or with the test program.
class PostgresServer {
public:
    // The statements make its database, one on each line. With a password, it asks for that.
    explicit PostgresServer(const std::string& statements, const std::string& userPassword = "")
        : password(userPassword) {
        std::string programs = FindPrograms();
        if (programs.empty()) return;
        std::string user = callAsServer("postgres", folder.Path(""));
        if (user.empty()) return;
        std::string data = folder.Path("data"), quiet = " >log 2>&1";
        folder.Write("password", password + '\n');
        std::string login =
            password.empty() ? " -A trust" : " -A scram-sha-256 --pwfile=" + folder.Path("password");
        if (std::system(
                (user + programs + "/initdb -N" + login + " -U postgres -D " + data + quiet).c_str()) != 0)
            return;
        folder.Write("setup.sql", statements);
        if (std::system(
                (user + programs + "/postgres --single -F -D " + data + " postgres < setup.sql" + quiet)
                    .c_str()) != 0)
            return;
        std::string options = " -F -c listen_addresses='' -k " + folder.Path("");
        server = popen(("exec " + user + programs + "/postgres -D " + data + options + quiet).c_str(), "r");
        isRunning = answersSoon("PostgreSQL Unicode", ConnectionText(), password);
    }
    ~PostgresServer() {
        if (!server) return;
        if (std::filesystem::exists(folder.Path("data/postmaster.pid"))) {
            const int process = Process();  // the server takes its number away when it ends
            kill(process, SIGQUIT);
            kill(process, SIGCONT);
        }
        pclose(server);
    }
    PostgresServer(const PostgresServer&) = delete;
    PostgresServer& operator=(const PostgresServer&) = delete;

    bool IsRunning() const { return isRunning; }
    void Freeze() const { kill(Process(), SIGSTOP); }  // it takes connections, but never answers
    std::string ConnectionText() const {
        return "DRIVER=PostgreSQL Unicode;DATABASE=postgres;UID=postgres;SERVERNAME=" + Place();
    }
    std::string Place() const { return folder.Path(""); }

private:
    int Process() const { return std::stoi(folder.Read("data/postmaster.pid")); }

    static std::string FindPrograms() {
        std::filesystem::path versions = "/usr/lib/postgresql";
        if (!std::filesystem::exists(versions)) return "";
        for (const auto& version : std::filesystem::directory_iterator(versions)) {
            if (std::filesystem::exists(version.path() / "bin/initdb")) return version.path() / "bin";
        }
        return "";
    }

    TemporaryFolder folder;
    const std::string password;
    FILE* server = nullptr;
    bool isRunning = false;
};
