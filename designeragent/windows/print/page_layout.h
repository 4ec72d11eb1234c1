#pragma once

#include <QPageLayout>

#include "designeragent/print/page_setup.h"
#include "reporting/universe/universe.h"

// The paper of a universe; at first A4 or Letter, as is usual in the user's country.
PageSetup pageSetupOf(const reporting::Universe& universe);
PageSetup pageSetupFrom(const QPageLayout& layout);
QPageLayout pageLayoutOf(const PageSetup& setup);
