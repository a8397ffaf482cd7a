// Files of calculators and earlier editions: whatever their records, reading ends, what was read
// saves as our text, and that and what every other writer makes of it read again whole.
// The program's name tells the family: ti92_fuzz tests/files/exchange/samples/ti92
#include "catalogue/classes.h"
#include "figure/file_codes.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "files/exchange/exchange.h"
#include "files/exchange/ti83_file.h"
#include "files/exchange/ti92_file.h"
#include "files/figure_files.h"
#include "files/macro_files.h"
#include "files/recognition.h"
#include "toolbox/menus.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>

using namespace tirva;

namespace {

// An input is a file of the family with any damage. Each of these mends header, sizes and checksum.

std::string_view behind(std::string_view input, std::size_t header) {
    return input.substr(std::min(header, input.size()));
}

template <const ti83_format& Format>
std::string as_ti83(std::string_view input) {
    ti83_figure figure{&Format, {}};
    byte_cursor in{behind(input, 84)};
    do {
        std::ranges::copy(in.take(sizeof(ti83_object)), figure.records.emplace_back().begin());
    } while (in.left() >= sizeof(ti83_object) && figure.records.size() < TI83_MOST_RECORDS);
    return TI83_file(figure, "A");
}

std::string as_ti92(std::string_view input) {
    std::string variable(behind(input, 88).substr(0, TI92_LARGEST));
    variable.resize(std::max<std::size_t>(variable.size(), 3) - 2);
    if (variable.back() != TI92_MACRO) variable.back() = TI92_FIGURE;
    return TI92_file(variable, SAVE_TI92, "a");
}

std::string as_previous(std::string_view input) {
    constexpr const char* systems[] = {"MS-Windows", "MacOS", "DOS"};
    const bool macro = input.starts_with('M');
    return (macro ? "MACRO" : "FIGURE") + std::string(" TirvaZev vers. ") +
           systems[input.size() % 3] + " 1.0" + std::string(behind(input, macro ? 35 : 36));
}

std::string as_dos(std::string_view input) {
    const std::string header =
        input.starts_with('m') ? "macro version 1.7\r\n" : "figure version 1.7\r\n";
    return header + std::string(behind(input, header.size()));
}

std::string as_mac(std::string_view input) {
    const std::string header = "Tirva-mestrane version ";
    return header + std::string(behind(input, header.size()));
}

const std::pair<std::string_view, std::string (*)(std::string_view)> families[] = {
    {"ti83_1_fuzz", as_ti83<ti83_format_1>},
    {"ti83_2_fuzz", as_ti83<ti83_format_2>},
    {"ti92_fuzz", as_ti92},
    {"previous_fuzz", as_previous},
    {"dos_fuzz", as_dos},
    {"mac_fuzz", as_mac}};
std::string (*as_file)(std::string_view) = nullptr;
std::size_t built_in_classes = 0;

// Each file is read as by a program that has just started.
struct fresh_start {
    std::unique_ptr<tirva_win_info> figure = std::make_unique<tirva_win_info>();
    fresh_start() { build.info = figure.get(); }
    ~fresh_start() {
        dispos_tools_menus();
        while (build.Tclasse.size() > built_in_classes)
            supprime_construction(build.Tclasse.back().get());
        build.info = nullptr;
    }
};

std::vector<std::string> written_from(const std::string& file) {
    fresh_start start;
    std::vector<std::string> written;
    const auto keep = [&](const std::string& made) {
        if (!made.empty()) written.push_back(made);
    };
    if (which_file_type(file) == FILE_MACRO) {
        if (!read_macro_from_file(file)) return {};
        construct_class* macro = build.Tclasse.back().get();
        keep(mise_a_plat_macro(macro));
        keep(mise_a_plat_macro_tirvaZev(macro));
        keep(save_macro_TI92(macro, "a"));
        return written;
    }
    [[maybe_unused]] const bool whole = read_figure_from_file(file, "");
    keep(mise_a_plat_figure());
    keep(mise_a_plat_figure_tirvaZev());
    keep(save_figure_TI92(SAVE_TI92, "a"));
    keep(save_figure_TI83("a"));
    keep(save_figure_TI83_v2("a"));
    return written;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char*** arguments) {
    for (auto [name, mend] : families)
        if (std::string_view((*arguments)[0]).ends_with(name)) as_file = mend;
    if (!as_file) std::abort();
    init_constructions_methods();
    built_in_classes = build.Tclasse.size();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    for (const std::string& file :
         written_from(as_file({reinterpret_cast<const char*>(data), size}))) {
        fresh_start start;
        if (which_file_type(file) == FILE_MACRO ? read_macro_from_file(file)
                                                : read_figure_from_file(file, ""))
            continue;
        std::fprintf(stderr, "This was written, and reads as %u objects and a fault:\n",
                     start.figure->count);
        std::fwrite(file.data(), 1, file.size(), stderr);
        std::abort();
    }
    return 0;
}
