#pragma once

#include "../agent/agent_test.h"

// Scripts over the document "sales" of the example shop.
class SalesTest : public AgentTest {
protected:
    SalesTest() {
        for (const char* name : {"shop.db", "Shop.universe", "sales.document"})
            std::filesystem::copy(sources / "examples/shop" / name, name);
        application.documents.Open("sales.document");
    }
};
