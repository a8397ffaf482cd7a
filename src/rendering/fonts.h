// The font list, and texts on display devices.
#pragma once
#include "base/types.h"
#include "figure/device.h"
#include "figure/fwd.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// Character styles name a font by its place in this list, from 1. 0 is the default face.
struct font_entry {
    std::string name;
    int size = 12;  // points
};
struct FontsState {
    std::vector<font_entry> MacFonts;  // every figure's names: one that is full would lose fonts
    std::map<std::string, std::uint32_t, std::less<>> first_places;  // by name
};
inline FontsState fonts;

std::uint32_t addMacFont(const std::string& name, int size);  // its place, added when it is new
std::uint32_t GetFontIndex(std::string_view name);            // 0 when it isn't in the list
std::uint32_t GetLocalFontIndex(const std::string& name, int size);  // of any size, else added
const font_entry& indexToMacFont(std::uint32_t font);  // the default face for a bad place
std::string tmGetFontName(std::uint32_t font);  // "Lucida Grande" for 0, empty for a bad place
inline unsigned char GetFontCharset(std::uint32_t /*font*/) {
    return 1;
}
bool EqualCarInfo(const car_info& a, const car_info& b);  // the same font and size

int PointSize2Device(int size);    // points to a character height, which is negative
int Device2PointSize(int height);  // and back

// Later strings on the device are drawn and measured in this style. Its metrics go to device->fi.
void SelectFontDD(DisplayDevice* device, const car_info& style);

// In figure units.
int StringWidthDD(const DisplayDevice* device, std::string_view text);

// One line, y on its baseline. Cut to layers.x1clip and x2clip while clip_string_hori is set.
void DrawStringTMColorDD(DisplayDevice* device, double x, double y, std::string_view text,
                         TMCOLOR colour);

}  // namespace tirva
