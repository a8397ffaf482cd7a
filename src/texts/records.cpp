#include "texts/records.h"

#include "base/lists.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace tirva {

TErec tenew(int h, int v, int width, int height, std::string text) {
    TErec te;
    te.text = std::move(text);
    te.pos = {h, v};
    te.size = {width, height};
    return te;
}

void check_size_of_columnwidth(TErec& te, int columns) {
    if (columns > int(te.colwidth.size())) te.colwidth.resize(columns);
}

unsigned short new_insert_object(object* obj, std::vector<insert_object>& list) {
    unsigned short number = 1;
    for (const insert_object& included : list)
        number = std::max<unsigned short>(number, included.number + 1);
    list.push_back({.object = obj, .number = number});
    return number;
}

const insert_object* search_insert_obj(int number, const object* obj,
                                       const std::vector<insert_object>& list) {
    // Mostly they count from 1.
    if (number > 0 && std::size_t(number) <= list.size() && list[number - 1].number == number)
        return &list[number - 1];
    for (const insert_object& included : list)
        if (included.number == number || (obj && included.object == obj)) return &included;
    return nullptr;
}

insert_object* search_insert_obj(int number, const object* obj, std::vector<insert_object>& list) {
    return const_cast<insert_object*>(search_insert_obj(number, obj, std::as_const(list)));
}

std::string mark_object_str(int number) {
    return "$" + std::to_string(number) + "$";
}

unsigned short index_object_mark(std::string_view text, int& length) {
    length = 0;
    if (text.size() < 3 || text[0] != '$') return 0;
    unsigned number = 0;
    const char* last = text.data() + text.size();
    auto [end, error] = std::from_chars(text.data() + 1, last, number);
    if (error != std::errc() || end == last || *end != '$') return 0;
    length = int(end - text.data()) + 1;
    return static_cast<unsigned short>(number);
}

const insert_object* is_insert_object(std::string_view text, const std::vector<insert_object>& list,
                                      int& length) {
    unsigned short number = index_object_mark(text, length);
    return number ? search_insert_obj(number, nullptr, list) : nullptr;
}

object* included_object_selected(object* obj, unsigned short part) {
    int number = (part & ~PART_AS_LINE) - PART_TEXT;
    if (!obj || obj->type->number != TYPE_TEXT || number < 1) return obj;
    const insert_object* included = search_insert_obj(number, nullptr, obj->included);
    return included ? included->object : obj;
}

bool my_iscntrl(char32_t c) {
    return c < 32 || c == 127;
}

}  // namespace tirva
