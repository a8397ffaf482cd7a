// Preferences: kept between runs, and read from the selection.
#include "toolbox/profile_store.h"

#include "base/files.h"
#include "catalogue/classes.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "files/recognition.h"
#include "platform/languages.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "support/temporary_folder.h"
#include "toolbox/selection_profile.h"
#include "toolbox/state.h"

#include <gtest/gtest.h>

#include <map>

using namespace tirva;

namespace {

struct Store : System {
    std::map<std::string, std::string> keys;
    std::optional<std::string> GetUserDefault(const std::string& key) override {
        return keys.count(key) ? std::optional(keys[key]) : std::nullopt;
    }
    void SetUserDefault(const std::string& key, const std::string& value) override {
        keys[key] = value;
    }
    std::optional<chosen_file> askFile(const file_question& question) override {
        proposed = question.name;
        return chosen_file{folder / "own.plist"};
    }
    std::string proposed;
    temporary_folder folder;
};

struct Profile : testing::Test {
    Store store;
    void SetUp() override { sys = &store; }
};

}  // namespace

TEST_F(Profile, ComesBackFromStoreAndText) {
    auto profile = ReadPrivateSettings();
    EXPECT_EQ(profile.tolerance, 2);
    EXPECT_EQ(tmGetFontName(profile.texts[0].font), "Arial");

    profile.manage_infinity = false;
    profile.nb_pts = 77;
    profile.families[SETT_LINE] = {.color = BLEU,
                                   .thickness = 2,
                                   .dotted = 1,
                                   .graph_type = 1,
                                   .smartline_type = 2,
                                   .smartline_length = 0.25};
    profile.cursor_font.size = 20;
    profile.texts[1] = {.font = GetLocalFontIndex("Courier New", 18),
                        .size = 18,
                        .face = 3,
                        .color = ROUGE,
                        .charset = 1};
    ASSERT_TRUE(WritePrivateSettings(profile));
    EXPECT_EQ(store.keys["Menu Items Size"], "20");  // the crossed names
    EXPECT_EQ(store.keys["Lines Smartline Length"], "0.25000");
    EXPECT_EQ(store.keys["Lines Color"], "Blue");
    auto text = profile_text(profile);
    EXPECT_EQ(profile_text(ReadPrivateSettings()), text);
    EXPECT_EQ(ReadPrivateSettings().menu_font.font, 0);  // still the system's
    ASSERT_TRUE(read_profile(text));
    EXPECT_EQ(profile_text(*read_profile(text)), text);
}

TEST_F(Profile, GoesIntoAPropertyList) {
    loadLanguageFile(default_language);
    auto profile = ReadPrivateSettings();
    profile.nb_pts = 77;
    profile.texts[1].font = GetLocalFontIndex("Écriture", 18);
    ASSERT_TRUE(savepreferences(profile));
    EXPECT_EQ(store.proposed, "Preferences");
    const std::string list = read_file(store.folder / "own.plist").value();
    EXPECT_TRUE(list.starts_with("bplist00"));
    ASSERT_TRUE(read_profile(list));
    EXPECT_EQ(profile_text(*read_profile(list)), profile_text(profile));
    for (std::size_t length = 0; length < list.size(); ++length)  // never beyond its end
        (void)read_profile(std::string(list, 0, length));
}

TEST_F(Profile, IsReadFromXML) {
    const auto list = [](const std::string& content) {
        return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!DOCTYPE plist PUBLIC \"-//A//DTD "
               "PLIST 1.0//EN\" \"a.dtd\">\n<plist version=\"1.0\"><dict>" +
               content + "</dict></plist>\n";
    };
    const std::string own = list(
        "<key>Windows</key><array><string>0 0</string></array>"
        "<key>LgthNbreDec</key><string>5</string>");
    EXPECT_EQ(which_file_type(own), FILE_PREFERENCES);
    ASSERT_TRUE(read_profile(own));
    EXPECT_EQ(read_profile(own)->length_decimals, 5);
    EXPECT_FALSE(read_profile(list("<key>Volume</key><string>5</string>"))) << "another program's";
    std::string deep = "<key>LgthNbreDec</key><string>5</string><key>Windows</key>";
    for (const char* tag : {"<array>", "</array>"})
        for (int i = 0; i < 200'000; ++i) deep += tag;
    EXPECT_FALSE(read_profile(list(deep)));
}

TEST_F(Profile, WhatMakesNoSenseIsTheFactorys) {
    store.keys = {{"ManageInfinityOn", "true"},
                  {"NbLocusObject", "70000"},
                  {"LengthUnit", "-1"},
                  {"Lines Thick", "200"},
                  {"Lines Smartline Length", "nan"},
                  {"Points Color", "VERTfonce"},
                  {"Loci Color", "red"},
                  {"Text Font", "Nowhere"},
                  {"Text Size", "x"},
                  {"LgthNbreDec", "7"}};
    auto profile = ReadPrivateSettings();
    EXPECT_FALSE(profile.manage_infinity);
    EXPECT_EQ(profile.nb_pts, 50);
    EXPECT_EQ(profile.length_unit, 1);
    EXPECT_EQ(profile.length_decimals, 7);
    EXPECT_EQ(profile.families[SETT_LINE].thickness, 0);
    EXPECT_EQ(profile.families[SETT_LINE].smartline_length, 1);
    EXPECT_EQ(profile.families[SETT_POINT].color, 0x008000u);
    EXPECT_EQ(profile.families[SETT_LOCUS].color, NOIR);
    EXPECT_EQ(tmGetFontName(profile.texts[0].font), "Nowhere");  // kept for machines that have it
    EXPECT_EQ(profile.texts[0].size, 12);
}

TEST_F(Profile, ShowsWhatTheSelectionHasInCommon) {
    init_constructions_methods();
    tirva_win_info figure;
    build.info = &figure;
    object points[3];
    for (auto& point : points) {
        point.type = &point_type;
        point.construction = &classe_point;
        point.settings.Color = BLEU;
        point.settings.thickness = 2;
        figure.selection->push_back({&point, 0});
    }
    points[2].settings.thickness = 1;
    auto selected = default_pref();
    EXPECT_TRUE(selected.apply_style_to_sel);
    EXPECT_FALSE(selected.apply_locus_to_sel);
    auto& shown = bars.nv_profiledesc.families[SETT_POINT];
    EXPECT_EQ(shown.color, BLEU);
    EXPECT_EQ(shown.thickness, defaults.def_sett[SETT_POINT].settings.thickness);
    EXPECT_EQ(bars.nv_profiledesc.families[SETT_LINE].color, VERT);

    figure.selection->clear();
    EXPECT_FALSE(default_pref().apply_style_to_sel);
    EXPECT_EQ(shown.color, ROUGE);
    EXPECT_EQ(bars.nv_profiledesc.tolerance, 2);
}
