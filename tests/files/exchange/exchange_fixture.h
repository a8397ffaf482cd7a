// A figure, what the user is asked while it is written, and the figure that a file opens as.
#pragma once
#include "editing/intersection_sets.h"
#include "figure/file_codes.h"
#include "figure/geometry.h"
#include "figure/reading.h"
#include "files/exchange/building.h"
#include "files/exchange/exchange.h"
#include "files/figure_files.h"
#include "files/recognition.h"
#include "files/state.h"
#include "kinds/line_crossings.h"
#include "platform/system.h"
#include "support/figure_fixture.h"
#include "texts/records.h"

#include <algorithm>

namespace tirva {

struct asked_system : System {
    int answer = 1;
    std::vector<std::string> alerts;
    int CautionAlert(int, const std::string& text) override {
        alerts.push_back(text);
        return answer;
    }
};

struct Exchange : FigureTest {
    asked_system user;
    std::unique_ptr<tirva_win_info> opened;

    Exchange() { sys = &user; }
    ~Exchange() override {
        sys = &no_system;
        EXPECT_EQ(std::exchange(files.taken_apart_at_saving, 0), 0) << "a file opens as another";
    }

    // Into `opened`. Whatever is read saves, and the saved file opens whole.
    bool open(const std::string bytes) {
        auto again = std::make_unique<tirva_win_info>();
        opened = std::make_unique<tirva_win_info>();
        current_figure_guard current(opened.get());
        const bool whole = read_figure_from_file(bytes, "");
        const std::string complaint = reading.complaint, text = mise_a_plat_figure();
        build.info = again.get();
        EXPECT_TRUE(text.empty() || read_figure_from_file(text, "")) << text;
        reading.complaint = complaint;
        return whole;
    }
    // Makes the opened figure the one to build on and to write.
    void keep_opened() {
        figure = std::move(opened);
        build.info = figure.get();
    }

    std::vector<object*> opened_of(const construct_class& construction) const {
        std::vector<object*> found;
        for (object* obj = opened->first; obj; obj = obj->next)
            if (obj->construction == &construction) found.push_back(obj);
        return found;
    }
    static object* called(const tirva_win_info& in, std::string_view name) {
        for (object* obj = in.first; obj; obj = obj->next)
            if (obj->text() && obj->text()->text == name) return obj;
        return nullptr;
    }

    static object* named(object* obj, const std::string& name) {
        give_name(obj, tenew(int(value_of(obj).h) + 4, int(value_of(obj).v) + 4, 30, 20, name));
        return obj;
    }
    object* point_on(object* carrier, double x, double y, int axis = 0) {
        foreign_record r(&classe_ptsur, {carrier});
        r.values[0] = {x, y};
        r.info.index(axis);
        return build_record(r);
    }
    object* crossing(object* a, object* b, std::uint32_t number) {
        foreign_record r(&classe_ptint, {a, b});
        r.info.word = number;
        return build_record(r);
    }
};

inline testing::AssertionResult lies_at(const object* point, RPoint place, double within = 1e-9) {
    if (!point) return testing::AssertionFailure() << "it is missing";
    if (point->flags & FLAG_UNDEFINED) return testing::AssertionFailure() << "it is undefined";
    if (norm(at(value_of(point)) - place) <= within) return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << "it lies at " << value_of(point).h << " " << value_of(point).v << ", not at "
           << place.x << " " << place.y;
}

// Two digits for each byte, blanks between them.
inline std::string from_hex(std::string_view digits) {
    std::string bytes;
    for (std::size_t i = 0; i + 1 < digits.size(); i += 3)
        bytes += char(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return bytes;
}

}  // namespace tirva
