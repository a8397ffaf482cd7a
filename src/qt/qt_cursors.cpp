#include "qt/qt_cursors.h"

#include "base/files.h"
#include "platform/state.h"
#include "platform/system.h"

#include <QFile>
#include <QGuiApplication>
#include <QMetaEnum>
#include <QPixmap>
#include <QXmlStreamReader>

#include <memory>
#include <vector>

namespace tirva {

namespace {

std::vector<std::unique_ptr<QtCursor>>& table() {
    static std::vector<std::unique_ptr<QtCursor>> cursors;
    return cursors;
}

// From a picture drawn for dense screens.
QCursor drawn_cursor(QPixmap picture, QPoint hotspot) {
    // X11 shows every pixel of a picture as one of the screen's.
    const bool plain = QGuiApplication::platformName() == "xcb";
    const double density = plain ? qApp->devicePixelRatio() : 1;
    if (plain)
        picture = picture.scaled(picture.size() * density / 2, Qt::KeepAspectRatio,
                                 Qt::SmoothTransformation);
    else
        picture.setDevicePixelRatio(2);
    return QCursor(picture, qRound(hotspot.x() * density), qRound(hotspot.y() * density));
}

void read_cursor(QXmlStreamReader& xml, QPoint& hotspot) {
    auto attributes = xml.attributes();
    auto cursor = std::make_unique<QtCursor>();
    cursor->resID = attributes.value("resID").toInt();
    if (auto place = attributes.value("hotspot").split(u','); place.size() == 2)
        hotspot = {place[0].toInt(), place[1].toInt()};
    if (auto image = attributes.value("image"); !image.isEmpty()) {
        QPixmap picture(QString::fromStdString(
            addApplicationPath("cursors/" + image.toString().toStdString())));
        if (!picture.isNull()) cursor->shape = drawn_cursor(picture, hotspot);
    }
    while (xml.readNextStartElement()) {
        auto shape = xml.readElementText().toLatin1();
        if (xml.name() == u"selector")
            cursor->shape =
                Qt::CursorShape(QMetaEnum::fromType<Qt::CursorShape>().keyToValue(shape));
    }
    table().push_back(std::move(cursor));
}

}  // namespace

TMCursor* loadCursor(int id) {
    for (auto& cursor : table())
        if (cursor->resID == id) return cursor.get();
    return nullptr;
}

busy_cursor::busy_cursor() : former(mouse.cursor_current) {
    constexpr int BUSY = 32514;
    sys->my_setcursor(loadCursor(BUSY));
}

busy_cursor::~busy_cursor() {
    sys->my_setcursor(former);
}

void my_initcursor() {
    QFile file(QString::fromStdString(addApplicationPath("Cursors.xml")));
    if (table().empty() && file.open(QIODevice::ReadOnly)) {
        QXmlStreamReader xml(&file);
        QPoint hotspot;  // an element without one takes that of the element before it
        xml.readNextStartElement();
        while (xml.readNextStartElement())
            xml.name() == u"cursor" ? read_cursor(xml, hotspot) : xml.skipCurrentElement();
    }
    struct Named {
        TMCursor* MouseState::*cursor;
        int id;
    };
    // clang-format off
    constexpr Named cursors[] = {
        {&MouseState::arrow, 32512},              {&MouseState::cursor_ibeam, 32513},        {&MouseState::cursor_pencil, 113},
        {&MouseState::cursor_empty, 114},         {&MouseState::cursor_finger_press, 115},   {&MouseState::cursor_grab_hand, 116},
        {&MouseState::cursor_hand, 117},          {&MouseState::cursor_finger, 118},         {&MouseState::cursor_drag, 119},
        {&MouseState::cursor_fillcolor, 120},     {&MouseState::cursor_brush, 122},          {&MouseState::cursor_ready_to_grab, 123},
        {&MouseState::cursor_cross, 146},         {&MouseState::cursor_pt_on, 148},          {&MouseState::cursor_ecarte, 157},
        {&MouseState::cursor_grow_text, 195},     {&MouseState::cursor_resizeLeft, 2000},    {&MouseState::cursor_resizeRight, 2010},
        {&MouseState::cursor_resizeUp, 2020},     {&MouseState::cursor_resizeDown, 2030},    {&MouseState::cursor_GrowText2, 2040},
    };
    // clang-format on
    for (auto& c : cursors) mouse.*c.cursor = loadCursor(c.id);
    sys->my_setcursor(mouse.arrow);
}

}  // namespace tirva
