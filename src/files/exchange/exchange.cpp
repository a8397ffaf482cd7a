#include "files/exchange/exchange.h"

namespace tirva {

std::ptrdiff_t se_decale_danslefichier(std::string_view) {
    return -1;
}
bool is_figure_TI83(double&) {
    return false;
}

bool TI92_read_figure_fromStr(std::string_view) {
    return false;
}
bool TI83_read_figure_fromStr(std::string_view) {
    return false;
}
bool TI83_v2_read_figure_fromStr(std::string_view) {
    return false;
}
bool read_old_dos_figure(std::string_view) {
    return false;
}
bool read_old_mac_figure(std::string_view) {
    return false;
}

bool string_to_object_tirva_Zev(text_cursor&, object*&) {
    return false;
}
void update_math_info(std::uint32_t, const object*, const construct_method*, const macro_object*,
                      int, math_info&) {}
std::uint32_t old_which2new_interindex(std::uint32_t old_number, int, int) {
    return old_number;
}

bool mise_a_plat_figure_tirvaZev() {
    return false;
}
bool mise_a_plat_macro_tirvaZev(construct_class*) {
    return false;
}
bool save_figure_TI92(int) {
    return false;
}
bool save_figure_TI83_v2(const std::string&) {
    return false;
}

}  // namespace tirva
