#include "files/macro_tables.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/macro.h"
#include "figure/registry.h"

#include <algorithm>

namespace tirva {

namespace {

using std::to_string;

// clang-format off
#define NAMED(record) {&record, "&" #record}
const std::pair<const construct_class*, const char*> class_names[] = {
    NAMED(classe_point), NAMED(classe_point_polyreg), NAMED(classe_ptsur), NAMED(classe_ptint), NAMED(classe_axe), NAMED(classe_grid),
    NAMED(classe_segment), NAMED(classe_vecteur), NAMED(classe_triangle), NAMED(classe_polygone), NAMED(classe_polyreg),
    NAMED(classe_droite), NAMED(classe_demidroite), NAMED(classe_cercle), NAMED(classe_arc), NAMED(classe_conic), NAMED(classe_angle),
    NAMED(classe_milieu), NAMED(classe_mediatrice), NAMED(classe_parallele), NAMED(classe_perpendiculaire), NAMED(classe_bissectrice),
    NAMED(classe_compas3), NAMED(classe_locus), NAMED(classe_translation), NAMED(classe_symetriquedr), NAMED(classe_symetrique),
    NAMED(classe_rotation), NAMED(classe_dilatation), NAMED(classe_inverse), NAMED(classe_label), NAMED(classe_text),
    NAMED(classe_nombre), NAMED(classe_length), NAMED(classe_aire), NAMED(classe_pente), NAMED(classe_angleMes), NAMED(classe_equation),
    NAMED(classe_alignement), NAMED(classe_parallelism), NAMED(classe_perpendism), NAMED(classe_equidistant), NAMED(classe_membership),
    NAMED(classe_calculate)};
#undef NAMED

// By code, from 1. They are the tables' own constants: from 9 on not all say what the code means here.
constexpr const char* consttypestr[] = {
    "POINT", "SEGMENT", "VECTEUR", "TRIANGLE", "POLYGONE", "POLYGONEREG", "DROITE", "DEMIDROITE", "CERCLE", "ARC", "CONIC",
    "AXES", "GRID", "LOCUS", "ANGLEMARK", "TEXT_ZO", "NOMBRE", "PROPRIETE", "EQUATION", "TABLE", "DIRECTION", "BIPOINT"};
// clang-format on

const char* str_class(const construct_class* construction) {
    for (auto [record, name] : class_names)
        if (record == construction) return name;
    return "";
}

std::string type_name(std::size_t code) {
    return code > 0 && code <= std::size(consttypestr) ? consttypestr[code - 1] : to_string(code);
}

// What all names in the tables begin with.
std::string prefix_of(std::string name) {
    for (char& c : name)
        if (!is_digit(char32_t(c)) && (small_letter(c) < 'a' || small_letter(c) > 'z')) c = '_';
    return name;
}

std::string literal(const std::string& text) {
    if (text.empty()) return "NULL";
    std::string out = "\"";
    for (char c : text) {
        if (c == '"' || c == '\\') out += '\\';
        out += c;
    }
    return out + '"';
}

// "[2]={1, 2};" and the line's end.
template <class Numbers>
std::string array_of(const Numbers& numbers) {
    std::string listed;
    for (auto number : numbers) listed += (listed.empty() ? "" : ", ") + to_string(number);
    return "[" + to_string(numbers.size()) + "]={" + listed + "};\r\n";
}

std::string step_row(const macro_object& step, const std::string& parents) {
    return std::string("\t\t{") + (step.final ? "FINAL, " : "NOTFINAL, ") +
           to_string(step.math_info.word) + ", " + to_string(step.parents.size()) + ", " +
           to_string(step.nb_values) + ", " + parents + ", " + str_class(step.construction) + ", " +
           to_string(step.method) + ", {" + number_text(step.value, "%G") + ", " +
           literal(step.formule_str) + "}}";
}

std::string method_tables(const construct_method& method, const std::string& prefix,
                          std::size_t place) {
    const macro_def& macro = *method.definition;
    auto table = [&](const char* kind) { return prefix + kind + to_string(place); };
    std::string out, rows;
    for (std::size_t i = 0; i < macro.objects.size(); i++) {
        const std::string parents = table("ind") + "_" + to_string(i);
        out += "TMSHORT " + parents + array_of(macro.objects[i].parents);
        rows += (i ? ",\r\n" : "") + step_row(macro.objects[i], parents);
    }
    out += "static macro_object " + table("objmth") + "[" + to_string(macro.objects.size()) +
           "]={\r\n" + rows + "};\r\n";

    std::vector<int> info{int(macro.objects.size())};
    info.insert(info.end(), macro.nb_suppl.begin(), macro.nb_suppl.end());
    info.push_back(macro.first_final);
    out += "TMSHORT " + table("info") + array_of(info);
    out += "static macro_def " + table("def") + "={" + table("info") + ", " + table("objmth") +
           ", NULL, 0, NULL};\r\n";

    out += "TYPEOBJ " + table("tyc") + "[" + to_string(method.types.size() + 1) + "]={";
    for (unsigned short code : method.types) out += type_name(code & PARENT_TYPE) + ", ";
    return out + "0};\r\nconstruct_method " + table("mth") + "={&" + table("def") +
           ", NULL, NULL, NULL, identstd, NULL, " + table("tyc") + "};\r\n\r\n";
}

// The small picture, a digit for each pixel: the nearest of the 16 old colours.
std::string icon_rows(const tool_icon& icon) {
    std::string out;
    for (std::size_t i = 0; i < 256; i++) {
        auto distance = [&](const old_color& old) {
            return distanceColor(old.color, ExtendedIconColor[icon[i]]);
        };
        if (i % 8 == 0) out += i == 0 ? "0x" : i % 16 ? ", 0x" : ",\r\n0x";
        out += "0123456789ABCDEF"[std::ranges::min_element(old_16colors, {}, distance) -
                                  old_16colors.begin()];
    }
    return out;
}

}  // namespace

std::string macro_compiled_to_string(const construct_class& macro) {
    const std::string prefix = prefix_of(macro.name);
    std::string out = "//" + macro.name + "\r\n", methods;
    for (std::size_t i = 0; i < macro.methods.size(); i++) {
        out += "//" + macro.name + " methode n°" + to_string(i) + "\r\n";
        out += method_tables(*macro.methods[i], prefix, i);
        methods += "&" + prefix + "mth" + to_string(i) + ", ";
    }
    out += "icone_type " + prefix + "_icon={\r\n" + icon_rows(macro.icon) + "};\r\n\r\n";
    out += "construct_methodptr " + prefix + "methlist[" + to_string(macro.methods.size() + 1) +
           "]={" + methods + "NULL};\r\n";
    out += "construct_class classe_" + prefix + "={TRUE, &point_type, ";
    // A macro's page of help is called as it is.
    for (const std::string& text : {macro.short_name, macro.code, macro.name, macro.name})
        out += literal(text) + ", ";
    return out + prefix + "_icon, " + to_string(macro.nb_values) + ", select_macro, fil_prop, " +
           prefix + "methlist};\r\n";
}

}  // namespace tirva
