/*
 * Keeps the international settings of an instance: they are read from the settings when the
 * instance starts and deleted when it stops. In between, hosts can fetch them, replace them or
 * have them read again. Changes are prepared in a separate International and assigned as a whole,
 * so an exception while preparing them leaves the old settings in force.
 */
#include <charconv>
#include <map>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/values/international.h"
#include "platform/settings.h"
#include "platform/text.h"

void International::SetShortDate(std::string format) {
    shortDate = std::move(format);
    std::size_t first = shortDate.find_first_of("mMdD");
    // The first letter of the two decides: "d/M/yy" puts the day first, "M/d/yy" the month. A
    // format with neither counts as month first.
    monthBeforeDay = first == std::string::npos || shortDate[first] == 'm' || shortDate[first] == 'M';
    // A position that isn't found is the largest number, so a format without a year gives false.
    // In "yyyy-MM-dd" the year is at 0 and the month at 5, which gives true.
    yearFirst = shortDate.find_first_of("yY") < first;
}

namespace {

constexpr uint32_t hours24Flag = 1;
constexpr uint32_t leadingZeroFlag = 2;

// Takes settings by their keys and leaves alone what the file doesn't give.
class Reader {
public:
    explicit Reader(const char* section) : settings(platform::readSettings(section)) {}

    void Read(const char* key, int& number) const {
        std::string text = Find(key);
        // from_chars leaves the number alone when the text doesn't start with one, so a missing
        // key keeps the preset value. Of "12abc" it takes 12.
        std::from_chars(text.data(), text.data() + text.size(), number);
    }
    void Read(const char* key, bool& flag) const {
        // Starts from the present flag, so that a missing or unreadable value turns back into the
        // same flag.
        int number = flag;
        Read(key, number);
        flag = number != 0;
    }
    void Read(const char* key, char& character) const {
        if (std::string text = Find(key); !text.empty()) character = text[0];
    }
    void Read(const char* key, std::string& text) const {
        // Asks for the key itself, because an empty text is a value here: an empty "s1159" clears
        // the AM text, while a missing one keeps it.
        if (settings.contains(key)) text = Find(key);
    }

private:
    std::string Find(const char* key) const {
        auto found = settings.find(key);
        return found == settings.end() ? std::string() : platform::fromUtf8(found->second);
    }

    std::map<std::string, std::string> settings;
};

ORX_ERROR start(orxInstance& instance) {
    // The functions below use this pointer without a check, so they need an instance between its
    // start and stop steps.
    instance.international = new International(readInternational());
    return 0;
}

ORX_ERROR stop(orxInstance& instance) {
    delete instance.international;
    instance.international = nullptr;
    return 0;
}

InstanceStep startStep(InstanceMoment::StartInternational, start);
InstanceStep stopStep(InstanceMoment::StopInternational, stop);

}  // namespace

International readInternational() {
    International result;
    Reader settings("intl");
    settings.Read("itime", result.hours24);
    settings.Read("itlzero", result.leadingZero);
    settings.Read("icurrency", result.currencyFormat);
    settings.Read("inegcurr", result.negativeCurrencyFormat);
    settings.Read("s1159", result.am);
    settings.Read("s2359", result.pm);
    settings.Read("slongdate", result.longDate);
    settings.Read("stime", result.timeSeparator);
    settings.Read("sdate", result.dateSeparator);
    settings.Read("scurrency", result.currencySymbol);
    // A key with an empty value would otherwise leave amounts without a symbol.
    if (result.currencySymbol.empty()) result.currencySymbol = International().currencySymbol;
    settings.Read("sthousand", result.thousandsSeparator);
    // When both separators are equal, the decimal one wins: two commas make the thousands
    // separator a point, two points make it a comma.
    settings.Read("sdecimal", result.decimalSeparator);
    // 1,234,56 would be ambiguous.
    if (result.thousandsSeparator == result.decimalSeparator)
        result.thousandsSeparator = result.decimalSeparator == ',' ? '.' : ',';
    // Read into a local and passed through SetShortDate, since monthBeforeDay and yearFirst must
    // be derived again from the new format.
    std::string shortDate = result.shortDate;
    settings.Read("sshortdate", shortDate);
    result.SetShortDate(shortDate);
    return result;
}

// Replaces everything, including what a host has set with OrxSetInternational.
void reloadInternationalSettings(orxInstance& instance) {
    *instance.international = readInternational();
}

ORX_ERROR OrxEnvironChange(orxInstance* instance, int16_t what) {
    if (what != 0) return Message::UnknownSettingChange;
    reloadInternationalSettings(*instance);
    return 0;
}

ORX_ERROR OrxSetInternational(orxInstance* instance, const ORX_INTERNATIONAL* settings, uint16_t size) {
    if (size != sizeof *settings) return Message::InvalidStructureSize;
    return resultOf([&]() -> ORX_ERROR {
        // Works on a copy, because copying the texts can throw. The texts are copied before the
        // old settings go, so pointers from OrxGetInternational may be passed back in.
        International changed = *instance->international;
        // A null text keeps the present one. The flags, characters and formats have no such mark
        // and are taken as they are, so a caller that wants to change one thing must fill in the
        // rest.
        if (settings->shortDate) changed.SetShortDate(settings->shortDate);
        if (settings->longDate) changed.longDate = settings->longDate;
        if (settings->am) changed.am = settings->am;
        if (settings->pm) changed.pm = settings->pm;
        changed.hours24 = settings->flags & hours24Flag;
        changed.leadingZero = settings->flags & leadingZeroFlag;
        changed.timeSeparator = settings->timeSeparator;
        changed.dateSeparator = settings->dateSeparator;
        // Hosts know its first character alone.
        if (!changed.currencySymbol.starts_with(settings->currencySymbol))
            changed.currencySymbol = settings->currencySymbol;
        changed.thousandsSeparator = settings->thousandsSeparator;
        changed.decimalSeparator = settings->decimalSeparator;
        changed.currencyFormat = settings->currencyFormat;
        changed.negativeCurrencyFormat = settings->negativeCurrencyFormat;
        *instance->international = std::move(changed);
        return 0;
    });
}

ORX_ERROR OrxGetInternational(orxInstance* instance, ORX_INTERNATIONAL* settings, uint16_t size) {
    if (size != sizeof *settings) return Message::InvalidStructureSize;
    const International& current = *instance->international;
    settings->flags = (current.hours24 ? hours24Flag : 0) | (current.leadingZero ? leadingZeroFlag : 0);
    // These point into the instance's own strings and are good only until the settings change or
    // the instance stops.
    settings->shortDate = current.shortDate.c_str();
    settings->longDate = current.longDate.c_str();
    settings->am = current.am.c_str();
    settings->pm = current.pm.c_str();
    settings->timeSeparator = current.timeSeparator;
    settings->dateSeparator = current.dateSeparator;
    // Just the first character goes out. When the same character comes back, OrxSetInternational
    // keeps the longer symbol: 'k' leaves "kr" as it is.
    settings->currencySymbol = current.currencySymbol.empty() ? '\0' : current.currencySymbol[0];
    settings->thousandsSeparator = current.thousandsSeparator;
    settings->decimalSeparator = current.decimalSeparator;
    settings->currencyFormat = static_cast<uint8_t>(current.currencyFormat);
    settings->negativeCurrencyFormat = static_cast<uint8_t>(current.negativeCurrencyFormat);
    return 0;
}
