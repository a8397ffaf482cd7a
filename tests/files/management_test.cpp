// Saving: failures, images beside the file, passwords.
#include "files/management.h"

#include "base/files.h"
#include "figure/object.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/system.h"
#include "support/figure_fixture.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace tirva {
namespace {

// A picture of one pixel. The system reads it from the bytes that its file ends with.
struct flat_image : TMUniversalBitmap {
    std::string color;  // blue, green, red, opaque
    explicit flat_image(std::string c) : color(c.substr(c.size() - 4)) {}
    int width() const override { return 1; }
    int height() const override { return 1; }
    std::vector<unsigned char> pixels() const override {
        auto byte = [&](int i) { return static_cast<unsigned char>(color[i]); };
        return {byte(2), byte(1), byte(0), 255};
    }
    std::string encoded(const char*) const override { return color; }
    std::shared_ptr<TMGrafPort> port() override { return nullptr; }
};

struct answering_system : System {
    int answer = 1, alerts = 0;
    std::optional<std::string> typed;
    std::shared_ptr<TMUniversalBitmap> decodeImage(const std::string& bytes) override {
        return std::make_shared<flat_image>(bytes);
    }
    std::optional<std::string> queuedAnswer() override { return typed; }
    int CautionAlert(int, const std::string&) override {
        alerts++;
        return answer;
    }
};

struct Management : FigureTest {
    answering_system system;
    temporary_folder folder;
    Management() { sys = &system; }
    ~Management() override { sys = &no_system; }
};

TEST_F(Management, AFailedSaveSaysSoAndLosesNothing) {
    point(10, 10);
    std::string path = folder / "a.fig";
    ASSERT_TRUE(SaveToFile(nullptr, SAVE_MODE_FIGURE, nullptr, path));
    EXPECT_FALSE(figure->modified);
    std::string saved = read_file(path).value();

    point(20, 20);
    EXPECT_FALSE(SaveToFile(nullptr, SAVE_MODE_FIGURE, nullptr, folder / "nosuch" / "a.fig"));
    EXPECT_TRUE(figure->modified);
    EXPECT_EQ(system.alerts, 1);
    EXPECT_EQ(read_file(path), saved);
}

// What has no value any more, and the root of a length, for whose unit files have no word.
TEST_F(Management, EveryValueIsSavedUnasked) {
    const auto calculation = [&](const char* formula, std::initializer_list<object*> numbers) {
        object* made = make(classe_calculate, numbers);
        compile_formula(made, formula);
        made->settings.unite = calc.unite_formule;
        const_obj(made);
        return made;
    };
    object *a = point(0, 0), *b = point(0, 76), *c = point(76, 0), *d = point(76, 114);
    object *one = make(classe_length, {a, b}, 1), *two = make(classe_length, {c, d}, 1),
           *slope = make(classe_pente, {make(classe_segment, {a, b})}),
           *ratio = calculation("a/b", {two, one}), *root = calculation("sqrt(a)", {two});
    calculation("a*a", {root});
    const struct {
        object* moved;
        double y;
    } steps[] = {{b, 76}, {b, 0}, {d, 0}, {b, 76}, {d, 114}};
    for (const auto& [moved, y] : steps) {
        move(moved, moved->values[0].h, y);
        EXPECT_TRUE(SaveToFile(nullptr, SAVE_MODE_FIGURE, nullptr, folder / "a.fig"));
        EXPECT_EQ(system.alerts, 0) << slope->text()->text << " " << ratio->text()->text;
    }
}

TEST_F(Management, ProtectedFilesAreNotReplaced) {
    point(10, 10);
    std::string path = folder / "a.fig";
    ASSERT_TRUE(write_file(path, "kept"));
    std::filesystem::permissions(path, std::filesystem::perms::owner_read);
    EXPECT_FALSE(SaveToFile(nullptr, SAVE_MODE_FIGURE, nullptr, path));
    EXPECT_EQ(read_file(path), "kept");
}

TEST_F(Management, ImagesBesideAFigureReplaceNobodysFile) {
    ASSERT_TRUE(write_file(folder / "a.bmp", "BLU\xFF"));
    ASSERT_EQ(mkfifo((folder / "a 2.bmp").c_str(), 0600), 0);  // nobody writes into it
    figure->images_beside = true;
    for (const char* color : {"RED\xFF", "GRN\xFF", "BLU\xFF", "RED\xFF"}) {
        object* p = point(10, 10);
        p->image = std::make_shared<bitmap_info>();
        p->image->name = "/elsewhere/a.png";
        p->image->image = std::make_shared<flat_image>(color);
    }
    ASSERT_TRUE(SaveToFile(nullptr, SAVE_MODE_FIGURE, nullptr, folder / "a.fig"));
    for (auto [name, color] :
         {std::pair{"a.bmp", "BLU\xFF"}, {"a 3.bmp", "RED\xFF"}, {"a 4.bmp", "GRN\xFF"}}) {
        EXPECT_TRUE(read_file(folder / name)->ends_with(color));
        EXPECT_NE(read_file(folder / "a.fig")->find("Bitmap:" + std::string(name)),
                  std::string::npos);
    }
    EXPECT_FALSE(read_file(folder / "a 5.bmp")) << "two objects show one image";
}

TEST_F(Management, AsksBeforeAChangedFigureIsClosed) {
    EXPECT_EQ(save_modif_figure(nullptr), CLOSE_UNCHANGED);
    point(10, 10);
    EXPECT_EQ(save_modif_figure(nullptr), CLOSE_SAVE_AS);  // it has no name yet
    figure->has_file = true;
    for (int answer : {ANSWER_NO, ANSWER_OK, ANSWER_CANCEL}) {
        system.answer = answer;
        EXPECT_EQ(save_modif_figure(nullptr), answer);
    }
}

TEST_F(Management, SealedFiguresHaveNoPassword) {
    EXPECT_FALSE(validate_password("open"));
    system.typed = "open";
    EXPECT_TRUE(validate_password("open"));
    system.typed = "__sealed_entirely__";
    EXPECT_FALSE(validate_password("__sealed_entirely__"));
}

TEST(Paths, FileNames) {
    EXPECT_EQ(file_name("/a/b.fig"), "b.fig");
    EXPECT_EQ(file_name("C:\\a\\b.fig"), "b.fig");
    EXPECT_EQ(file_name("/a/caf\\351.fig"), "caf\\351.fig");
    EXPECT_EQ(concatbitmaptofigfile("../../etc/x.png", "/a/b.fig"), "/a/x.png");
}

}  // namespace
}  // namespace tirva
