#include "files/recognition.h"

#include "base/files.h"
#include "base/utf8.h"
#include "figure/file_codes.h"
#include "figure/reading.h"
#include "figure/state.h"
#include "files/exchange/exchange.h"
#include "files/figure_files.h"
#include "files/macro_files.h"
#include "files/text_cursor.h"
#include "platform/cursors.h"
#include "toolbox/profile_store.h"

#include <algorithm>
#include <array>

namespace tirva {

namespace {

constexpr std::array<std::string_view, 4> kind_words{"Figure Tirva", "Macro Tirva", "Menus Tirva",
                                                     "Situations Tirva"};
constexpr std::string_view preferences_header = "Prefs Tirva Vexa vers. MS-Windows 1.0";

bool take_any_case(text_cursor& in, std::string_view word) {
    std::string_view here = in.rest().substr(0, word.size());
    auto same = [](char a, char b) { return small_letter(a) == small_letter(b); };
    if (!std::equal(here.begin(), here.end(), word.begin(), word.end(), same)) return false;
    in.at += word.size();
    return true;
}

void wrote(int version, int system, double edition) {
    reading.file_version = version;
    reading.file_OS = system;
    reading.file_version_nb = edition;
}

// What follows the kind word: edition, platform, version.
int check_edition(text_cursor in, int kind) {
    in.skip(" ");
    if (take_any_case(in, "Vexa vers."))
        reading.file_version = VERSION_CURRENT;
    else if (kind != FILE_SITUATION && take_any_case(in, "Zev vers."))
        reading.file_version = VERSION_OLD_TEXT;
    else
        return FILE_UNKNOWN;
    in.skip(" ");
    bool named = true;
    if (take_any_case(in, "MacOS"))
        reading.file_OS = OS_MAC;
    else if (take_any_case(in, "DOS"))
        reading.file_OS = OS_DOS;
    else if (take_any_case(in, "MS-Windows"))
        reading.file_OS = OS_WINDOWS;
    else
        named = false;
    in.skip(" ");
    if (named && in.take("(MAC")) reading.file_OS_MAC = true;
    in.skip(" ");
    if (in.peek() < '0' || in.peek() > '9') return FILE_UNKNOWN;
    reading.file_version_nb = in.real();
    if (!named) {  // the very first files
        reading.file_OS = OS_MAC;
        return reading.file_version_nb == 1 ? kind : FILE_UNKNOWN;
    }
    bool known = reading.file_version == VERSION_OLD_TEXT ? reading.file_version_nb >= 1
                                                          : reading.file_version_nb <= iFileVersion;
    return known ? kind : FILE_UNKNOWN;
}

struct old_header {
    std::string_view words;
    int kind, system;
};
constexpr old_header old_headers[] = {{"figure version 1.7\r\n", FILE_FIGURE, OS_DOS},
                                      {"figure version 1.6\r\n", FILE_FIGURE, OS_DOS},
                                      {"macro version 1.7\r\n", FILE_MACRO, OS_DOS},
                                      {"macro version 1.6\r\n", FILE_MACRO, OS_DOS},
                                      {"Tirva-mestrane version ", FILE_FIGURE, OS_MAC}};

bool is_property_list(std::string_view bytes) {
    return bytes.starts_with("bplist") ||
           (bytes.starts_with("<?xml") &&
            bytes.substr(0, 200).find("<!DOCTYPE plist") != bytes.npos);
}

// Old headers stand anywhere in the first hundred bytes. The bytes are cut to begin with it.
const old_header* find_old_header(std::string_view& bytes) {
    for (const old_header& header : old_headers) {
        const std::size_t at = bytes.substr(0, 99 + header.words.size()).find(header.words);
        if (at == bytes.npos || at + header.words.size() == bytes.size()) continue;
        bytes.remove_prefix(at);
        return &header;
    }
    return nullptr;
}

}  // namespace

void addendline(std::string& out) {
    out += "\r\n";
}

void write_header_file(std::string& out, int kind, int line_ends) {
    out += kind_words[kind];
    (out += " Vexa vers. MS-Windows ") += sFileVersion;
    while (line_ends-- > 0) addendline(out);
}

int which_file_type(std::string_view bytes) {
    wrote(VERSION_CURRENT, OS_WINDOWS, 0);
    reading.file_OS_MAC = false;
    for (int kind = 0; kind < int(kind_words.size()); kind++) {
        text_cursor in{bytes};
        if (take_any_case(in, kind_words[kind])) return check_edition(in, kind);
    }
    if (const int kind = TI92_file_type(bytes); kind != FILE_UNKNOWN) {
        wrote(VERSION_OLD_TEXT, OS_TI92, 1);
        return kind;
    }
    if (double edition = 1; is_figure_TI83(bytes, edition)) {
        wrote(VERSION_OLD_TEXT, OS_TI83, edition);
        return FILE_FIGURE;
    }
    if (is_property_list(bytes) || bytes.starts_with(preferences_header) ||
        (!bytes.empty() && bytes.substr(1).starts_with(preferences_header))) {
        wrote(VERSION_OLD_TEXT, OS_WINDOWS, 1);
        return FILE_PREFERENCES;
    }
    if (const old_header* header = find_old_header(bytes)) {
        wrote(VERSION_OLD_BINARY, header->system, 1);
        return header->kind;
    }
    return FILE_UNKNOWN;
}

bool seems_a_figure(std::string_view bytes) {
    const int kind = which_file_type(bytes);
    text_cursor in{bytes};
    return kind == FILE_FIGURE || kind == FILE_SITUATION ||
           (kind == FILE_UNKNOWN && reading.file_version_nb > 0 &&
            take_any_case(in, kind_words[FILE_FIGURE]));
}

void identificateur_fichier() {
    reading.index_fichier_lu++;
    reading.allowance = {};
    reading.complaint.clear();
    reading.used_numbers.clear();
    reading.images.clear();
    reading.applied.clear();
    reading.digests.clear();
    reading.classes_before = build.Tclasse.size();
}

bool read_figure_from_file(const std::string& bytes, const std::string& path) {
    int kind = which_file_type(bytes);
    // A later edition of the text format is tried all the same.
    bool newer = kind == FILE_UNKNOWN && reading.file_version == VERSION_CURRENT &&
                 reading.file_version_nb > iFileVersion;
    if (kind != FILE_FIGURE && !newer) return false;
    const busy_cursor busy;
    identificateur_fichier();
    if (!reading.unseen) update_settings();
    if (std::string_view old = bytes;
        reading.file_version == VERSION_OLD_BINARY && find_old_header(old))
        return read_figure_by(reading.file_OS == OS_DOS ? read_old_dos_figure : read_old_mac_figure,
                              old);
    if (reading.file_OS == OS_TI92) return read_figure_by(TI92_read_figure_fromStr, bytes);
    if (reading.file_OS == OS_TI83) return read_figure_by(TI83_read_figure_fromStr, bytes);
    return read_figure_fromStr(bytes, path);
}

bool read_macro_from_file(std::string_view bytes) {
    if (which_file_type(bytes) != FILE_MACRO) return false;
    const busy_cursor busy;
    identificateur_fichier();
    if (reading.file_OS == OS_TI92) return TI92_read_macro_fromStr(bytes);
    if (reading.file_version == VERSION_OLD_BINARY)
        return find_old_header(bytes) && read_old_dos_macro(bytes);
    text_cursor in{bytes};
    in.line();
    in.skip("\r\n");
    return read_macro_fromStr(in, true);
}

}  // namespace tirva
