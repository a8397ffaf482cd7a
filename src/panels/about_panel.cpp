#include "panels/about_panel.h"

#include "base/files.h"
#include "base/strings.h"
#include "panels/icons.h"
#include "platform/system.h"
#include "qt/titles.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>

namespace tirva {

namespace {

enum { SLIDE_TIMER = 1, FADE_TIMER, SPLASH_TIMER };
constexpr unsigned STILL = 3000, FADE = 300, FADE_STEP = 15, SPLASH = 6000;  // ms
constexpr int DESCENT = 12;  // of a credit while it fades, pixels
constexpr int SHADOW = 8, LOGO = 72;
enum { TAG_CREDIT = 200, TAG_NEXT_CREDIT, TAG_ADDRESS = 300, TAG_VERSION = 400 };
const QString address = "www.example.org";

QString version_line() {
    std::string line = versionstr;
    if (const std::string source = getVersion("SourceVersion"); !source.empty())
        line += " " + source;
    if (const std::string build = getVersion("BuildVersion"); !build.empty())
        line += " (build " + build + ")";
    QString system = QSysInfo::kernelType();
    system[0] = system[0].toUpper();
    return QString::fromStdString(line) + " " + system;
}

QLabel* label(const QString& text = {}, int tag = 0) {
    auto* made = new QLabel(text);
    made->setTextFormat(Qt::PlainText);
    if (tag) made->setProperty("tag", tag);
    return made;
}

QLabel* heading(const std::string& interface_text, double scale, bool bold) {
    QLabel* made = label();
    set_title(made, interface_text);
    QFont letters = made->font();
    letters.setPointSizeF(letters.pointSizeF() * scale);
    letters.setBold(bold);
    made->setFont(letters);
    return made;
}

QLabel* link() {
    QLabel* made = label(QString("<a href='http://%1'>%1</a>").arg(address), TAG_ADDRESS);
    made->setTextFormat(Qt::RichText);
    made->setOpenExternalLinks(true);
    made->setFocusPolicy(Qt::NoFocus);
    made->setContextMenuPolicy(Qt::NoContextMenu);
    return made;
}

void set_ink(QLabel* field, double opacity) {
    QPalette colours = field->palette();
    QColor ink = field->parentWidget()->palette().color(QPalette::Text);
    ink.setAlphaF(float(opacity));
    colours.setColor(QPalette::WindowText, ink);
    field->setPalette(colours);
}

}  // namespace

AboutPanel::AboutPanel(QWidget* page)
    : QWidget(page),
      creditField(label({}, TAG_CREDIT)),
      nextCreditField(label({}, TAG_NEXT_CREDIT)) {
    setObjectName("About");
    setAttribute(Qt::WA_DeleteOnClose);
    setCursor(Qt::ArrowCursor);

    QLabel* logo = label();
    logo->setPixmap(QApplication::windowIcon().pixmap(LOGO));
    auto* names = new QVBoxLayout;
    names->setSpacing(0);
    names->addWidget(heading(entete_impr, 2.6, true));
    names->addWidget(heading(infostr1, 1.15, false));
    auto* head = new QHBoxLayout;
    head->setSpacing(16);
    head->addStretch();
    head->addWidget(logo);
    head->addLayout(names);
    head->addStretch();

    int widest = 0;
    for (int i = 0; i < credits.size(); ++i)
        widest =
            std::max(widest, fontMetrics().horizontalAdvance(QString::fromStdString(credits[i])));
    auto* slide = new QGridLayout;
    for (QLabel* field : {creditField, nextCreditField}) {
        field->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
        field->setFixedSize(widest + 4, fontMetrics().height() + DESCENT);
        slide->addWidget(field, 0, 0, Qt::AlignHCenter);
    }

    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(SHADOW + 24, SHADOW + 24, SHADOW + 24, SHADOW + 18);
    all->setSpacing(4);
    all->addLayout(head);
    all->addSpacing(18);
    all->addLayout(slide);
    all->addWidget(label(version_line(), TAG_VERSION), 0, Qt::AlignHCenter);
    all->addWidget(link(), 0, Qt::AlignHCenter);

    initSlide();
    adjustSize();
    if (!page->rect().contains(rect())) setParent(page->window());
    parentWidget()->installEventFilter(this);
    centre();
}

void AboutPanel::display() {
    setFocusPolicy(Qt::ClickFocus);
    show();
    setFocus();
}

void AboutPanel::splash() {
    show();
    sys->setTimer(weak(), SPLASH_TIMER, SPLASH, [this] { close(); });
}

void AboutPanel::centre() {
    move(parentWidget()->rect().center() - rect().center());
}

bool AboutPanel::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize) centre();
    return false;
}

void AboutPanel::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape)
        close();
    else
        event->ignore();
}

void AboutPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF card =
        QRectF(rect()).adjusted(SHADOW + 0.5, SHADOW + 0.5, -SHADOW - 0.5, -SHADOW - 0.5);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 6));
    for (int out = 1; out < SHADOW - 1; ++out)
        painter.drawRoundedRect(card.adjusted(-out, 2 - out, out, 2 + out), 10 + out, 10 + out);
    const QColor ground = palette().color(QPalette::Base);
    painter.setPen(mix(ground, palette().color(QPalette::Text), 0.25));
    painter.setBrush(ground);
    painter.drawRoundedRect(card, 10, 10);
}

// The credits. Each stands still, then sinks and fades while the next one comes up.

void AboutPanel::initSlide() {
    set_title(creditField, credits[currentCredit]);
    set_title(nextCreditField, credits[(currentCredit + 1) % credits.size()]);
    updateFieldColors(0);
    sys->setTimer(weak(), SLIDE_TIMER, STILL, [this] { startFade(); });
}

void AboutPanel::startFade() {
    sys->killTimer(weak(), SLIDE_TIMER);
    fade_start = sys->getTickCount();
    sys->setTimer(weak(), FADE_TIMER, FADE_STEP, [this] { fade(); });
}

void AboutPanel::fade() {
    const double progress = double(sys->getTickCount() - fade_start) / FADE;
    if (progress < 1) return updateFieldColors(progress);
    sys->killTimer(weak(), FADE_TIMER);
    currentCredit = (currentCredit + 1) % credits.size();
    initSlide();
}

void AboutPanel::updateFieldColors(double progress) {
    set_ink(creditField, std::max(0., 1 - 2 * progress));
    set_ink(nextCreditField, progress);
    creditField->setContentsMargins(0, int(DESCENT * progress), 0, 0);
    nextCreditField->setVisible(progress > 0);
}

}  // namespace tirva
