/*
 * Declares the writer that turns a universe and the user's settings into printed lines. A caller
 * constructs it and calls Write once for each description; the private writers each fill one
 * section and rely on Write to have printed the title and reset count.
 */
#pragma once

#include <string>

#include "designeragent/print/print_lines.h"
#include "designeragent/settings/designer_settings.h"
#include "reporting/universe/universe.h"

inline constexpr const char* nothingToPrint =
    "There is nothing to print. The page Print of Edit > Options says what a description holds.";

// Describes a universe in the sections that the user has chosen.
class UniversePrintWriter {
public:
    // All three arguments are kept as references, so they must outlive the writer. Settings
    // changed before Write is called still take effect.
    UniversePrintWriter(const reporting::Universe& describedUniverse, const DesignerSettings& userSettings,
                        PrintLines& printLines)
        : universe(describedUniverse), settings(userSettings), lines(printLines) {}

    void Write();

private:
    struct Section;
    static const Section sections[];

    // The writers of sections share one signature so that a Section can point to any of them.
    // Those with an unnamed parameter don't depend on it.
    void WriteSummary(bool);
    void WriteLimits();
    void WriteObjectTree(bool);
    void WriteConditionTree(bool);
    void WriteObjects(bool);
    void WriteConditions(bool);
    void WriteHierarchies(bool isDetailed);
    void WriteTables(bool isDetailed);
    void WriteJoins(bool isDetailed);
    void WriteContexts(bool isDetailed);

    // Helpers for a single element, called by the section writers above.
    void WriteClassInTree(reporting::ElementId id, int indent, bool showsConditions);
    void WriteObject(const reporting::Object& object, const std::string& name);
    void WriteColumns(const reporting::Table& table);

    void Line(const std::string& text, int indent, PrintStyle style = PrintStyle::plain, int size = 18);
    void Value(const char* label, int indent, const std::string& value, int column,
               PrintStyle style = PrintStyle::plain, int size = 18);
    void Name(const std::string& text, int indent, PrintStyle style = PrintStyle::plain, int size = 18);

    void Heading(const std::string& text, int linesBelow);  // on the page of the lines below

    bool IsPrinted(reporting::ElementId id) const;
    std::string SourceOf(reporting::ElementId id) const;  // " (Shop)" behind what comes from another universe

    const reporting::Universe& universe;
    const DesignerSettings& settings;
    PrintLines& lines;
    std::size_t count = 0;  // of the elements in the present section
};
