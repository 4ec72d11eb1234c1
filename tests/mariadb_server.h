#pragma once

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "server_account.h"
#include "temporary_folder.h"

// A MariaDB server of its own for a test, where one is installed together with its ODBC driver. It is reached
// through a socket in its folder, and ends with this object or with the test program.
class MariaDbServer {
public:
    // The statements, each on a line and with a ";", fill the database shop.
    explicit MariaDbServer(const std::string& statements) {
        const std::string path = "export PATH=$PATH:/usr/sbin; ";  // which only root has in it
        if (std::system((path + "which mariadbd mariadb-install-db >which 2>&1").c_str()) != 0) return;
        std::string user = callAsServer("mysql", folder.Path("")), data = folder.Path("data");
        folder.Write("setup.sql", "CREATE DATABASE shop;\nUSE shop;\n" + statements);
        std::string making = path + user + "mariadb-install-db --no-defaults --datadir=" + data +
                             " --auth-root-authentication-method=normal --skip-test-db >log 2>&1";
        if (user.empty() || std::system(making.c_str()) != 0) return;
        // Each server that starts empties the folder for temporary tables, and others that use it crash.
        std::string options = " --no-defaults --skip-networking --tmpdir=" + data + " --datadir=" + data +
                              " --pid-file=" + folder.Path("pid") + " --socket=" + Socket() +
                              " --init-file=" + folder.Path("setup.sql");
        server = popen((path + "exec " + user + "mariadbd" + options + " >log 2>&1").c_str(), "r");
        isRunning = answersSoon("MariaDB Unicode", ConnectionText());
    }
    ~MariaDbServer() {
        if (!server) return;
        if (std::string process = folder.Read("pid"); !process.empty()) kill(std::stoi(process), SIGKILL);
        pclose(server);
    }
    MariaDbServer(const MariaDbServer&) = delete;
    MariaDbServer& operator=(const MariaDbServer&) = delete;

    bool IsRunning() const { return isRunning; }
    std::string ConnectionText() const {
        return "DRIVER=MariaDB Unicode;DATABASE=shop;UID=root;SOCKET=" + Socket();
    }
    std::string Place() const { return folder.Path(""); }

private:
    std::string Socket() const { return folder.Path("socket"); }

    TemporaryFolder folder;
    FILE* server = nullptr;
    bool isRunning = false;
};
