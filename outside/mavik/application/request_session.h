#pragma once

#include <string>

#include "outside/mavik/application/application.h"
#include "outside/mavik/application/request_recorder.h"

namespace mavik {

// What a module such as "DX" lends for one request. It goes back to the module when this ends.
class RequestSession {
public:
    RequestSession(Application& sender, const std::string& module);
    ~RequestSession();
    RequestSession(const RequestSession&) = delete;
    RequestSession& operator=(const RequestSession&) = delete;

    bool IsReached() const { return isReached; }  // the module exists and answers
    RequestRecorder* Recorder() const {
        return dynamic_cast<RequestRecorder*>(message.result);
    }  // may be null

private:
    Application& application;
    AgentMessage message;
    bool isReached;
};

}  // namespace mavik
