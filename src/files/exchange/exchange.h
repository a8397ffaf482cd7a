// Figures and macros of calculators and of earlier editions, as the file readers and writers
// reach them. None of these formats is read or written yet: every call answers so.
#pragma once
#include "figure/fwd.h"
#include "figure/valeur.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace tirva {

struct macro_object;
struct text_cursor;

// Recognising: the place of a calculator file's data size, -1 when it is none.
std::ptrdiff_t se_decale_danslefichier(std::string_view bytes);
bool is_figure_TI83(double& edition);

// Reading a whole figure into the current one.
bool TI92_read_figure_fromStr(std::string_view bytes);
bool TI83_read_figure_fromStr(std::string_view bytes);
bool TI83_v2_read_figure_fromStr(std::string_view bytes);
bool read_old_dos_figure(std::string_view bytes);
bool read_old_mac_figure(std::string_view bytes);

// Reading records of the previous edition's text format.
bool string_to_object_tirva_Zev(text_cursor& in, object*& made);
void update_math_info(std::uint32_t old_number, const object* obj, const construct_method* method,
                      const macro_object* step, int values, math_info& info);
std::uint32_t old_which2new_interindex(std::uint32_t old_number, int type1, int type2);

// Writing, into files.file_octets.
bool mise_a_plat_figure_tirvaZev();
bool mise_a_plat_macro_tirvaZev(construct_class* macro);
bool save_figure_TI92(int kind);
bool save_figure_TI83_v2(const std::string& title);

}  // namespace tirva
