#pragma once

#include <QPageLayout>

#include "designeragent/print/page_setup.h"
#include "reporting/universe/universe.h"

// The page setup that the universe has, else A4 or Letter as the locale says.
PageSetup pageSetupOf(const reporting::Universe& universe);
PageSetup pageSetupFrom(const QPageLayout& layout);
QPageLayout pageLayoutOf(const PageSetup& setup);
