/*
 * Gives the application a style based on Fusion and a fixed palette, and offers sizes that follow
 * the text resolution of the primary screen. installLook() hands style and palette to
 * QApplication; from then on Qt calls the overrides of Style when it polishes, measures or paints
 * a widget. Titled tabs take two steps that must agree: sizeFromContents() reserves width for the
 * title without its bracketed note, and drawControl() later fetches the title again and cuts it to
 * the room it got. Cases that an override does not change go on to QProxyStyle.
 */
#include "kernel/gui/look.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QDockWidget>
#include <QHeaderView>
#include <QLabel>
#include <QMainWindow>
#include <QMdiArea>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QRegularExpression>
#include <QScreen>
#include <QStyleOption>
#include <QTabBar>

namespace zeb::gui {

namespace {

/// A tab has room for so many letters of its title.
constexpr int LeastLetters = 9;

/// The tabs of panels and of the workspace's windows.
bool showsTitles(const QWidget* tabs)
{
    // Null gives false, so the result of a failed qobject_cast may be passed straight in. The tab
    // bar of a QTabWidget has that widget as its parent and is not meant here.
    return tabs && (qobject_cast<QMainWindow*>(tabs->parentWidget()) || qobject_cast<QMdiArea*>(tabs->parentWidget()));
}

/// What follows the name of an element, such as "[Element setup]", stands in the title of its panel alone.
QString getTabText(QString title)
{
    // The bracket must close the title and follow a space: "Scan [Element setup]" becomes "Scan",
    // while "Scan [1] raw" stays whole.
    static const QRegularExpression note(" \\[[^\\]]*\\]$");
    return title.remove(note);
}

/// Two scans often have names that only differ in the last letter.
QString cutMiddle(const QString& text, const QFontMetrics& font, int room)
{
    return font.elidedText(text, Qt::ElideMiddle, room);
}

// Holds no state, so one object serves the whole application. Measures needed while drawing are
// asked for through proxy(), which leads to the outermost style should this one be wrapped in
// another.
class Style : public QProxyStyle
{
public:
    Style()
        : QProxyStyle("Fusion")
    {
    }

    using QProxyStyle::polish;

    void polish(QWidget* widget) override
    {
        QProxyStyle::polish(widget);
        // Qt would take a name like "<img src=…>" for rich text, and open the file. This comes before a label lays out
        // its text, and reaches those of tool tips, message boxes and progress windows too.
        auto* const label = qobject_cast<QLabel*>(widget);
        // A label that has already chosen rich or plain text for itself keeps its choice.
        if (label && label->textFormat() == Qt::AutoText)
            label->setTextFormat(Qt::PlainText);
        // Tabs without room become narrower, and are scrolled only when they could not be told apart.
        auto* const tabs = qobject_cast<QTabBar*>(widget);
        if (showsTitles(tabs))
            tabs->setElideMode(Qt::ElideMiddle);
        auto* const view = qobject_cast<QAbstractItemView*>(widget);
        // A header is an item view too and would pass the cast, so it is left out by name.
        if (view && !qobject_cast<QHeaderView*>(view))
            view->setTextElideMode(Qt::ElideMiddle);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        switch (metric) {
        case PM_ToolBarItemSpacing:
            return 1;
        case PM_ToolBarItemMargin:
            return 2;
        case PM_DockWidgetSeparatorExtent:
            return 6;
        case PM_TabBarTabHSpace:
            // Counted into the width of a tab by Qt, so it takes effect through the size that
            // sizeFromContents() starts from.
            return showsTitles(widget) ? 14 : QProxyStyle::pixelMetric(metric, option, widget);
        default:
            return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    /// An "&" in a title is no mark of a key, and needs room.
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override
    {
        // The base class has counted the full title into this width. It is taken out again below
        // and replaced by the width of the shortened one, so that frame, icon and close button
        // keep their share.
        QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (type != CT_TabBarTab || !tab || !showsTitles(widget))
            return size;
        const QFontMetrics& font = option->fontMetrics;
        // With a pixel for what is lost in rounding.
        const int width = size.width() - font.size(Qt::TextShowMnemonic, tab->text).width() + 1;
        // With a base width of 200, a full title of 150, a shortened one of 60 and letters 6 wide
        // on average, the tab gets 200 - 150 + 1 + 60 = 111. A shortened title of 20 would count
        // as 9 * 6 = 54.
        return {width + std::max(font.horizontalAdvance(getTabText(tab->text)), LeastLetters * font.averageCharWidth()),
                size.height()};
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* returnData) const override
    {
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons)
            return 0;
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override
    {
        // Other widgets ask for the same pixmaps, and keep the icons of the base style.
        if (qobject_cast<const QDockWidget*>(widget)) {
            if (icon == SP_TitleBarCloseButton)
                return QIcon(":/image/panelclose.png");
            if (icon == SP_TitleBarNormalButton)
                return QIcon(":/image/panelfloat.png");
        }
        return QProxyStyle::standardIcon(icon, option, widget);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override
    {
        if (element != PE_IndicatorTabClose)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        // Either state is enough for the patch behind the cross, but a disabled button gets none.
        if (option->state & (State_MouseOver | State_Raised) && option->state & State_Enabled)
            drawHover(painter, option->rect);
        // Drawn after the patch and two pixels inside it on each side, so that the patch shows as
        // a border: 12 by 12 in a field of 16 by 16.
        QIcon(":/image/panelclose.png").paint(painter, option->rect.adjusted(2, 2, -2, -2));
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override
    {
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (element == CE_TabBarTabLabel && tab && showsTitles(widget)) {
            // A tab that is being moved is drawn elsewhere, and alone.
            const auto* const tabs = static_cast<const QTabBar*>(widget);
            // A bar with a single tab reports this position as well, and there the current index
            // is that same tab. For a moved tab the position of its rectangle would lead tabAt()
            // to the wrong one.
            const bool isMoving = tab->position == QStyleOptionTab::OnlyOneTab;
            // Read from the bar, because the text in the option may already have been cut with the
            // note still in it.
            const QString title = tabs->tabText(isMoving ? tabs->currentIndex() : tabs->tabAt(tab->rect.center()));
            QStyleOptionTab named = *tab;
            named.text = cutMiddle(getTabText(title), option->fontMetrics,
                                   proxy()->subElementRect(SE_TabBarTabText, option, widget).width());
            // Doubled so that "R&D" is not drawn with a mark under the D. This comes after the
            // cut, which would otherwise measure the sign twice and could split a pair.
            named.text.replace('&', "&&");
            return QProxyStyle::drawControl(element, &named, painter, widget);
        }
        if (const auto* box = qstyleoption_cast<const QStyleOptionComboBox*>(option);
            box && element == CE_ComboBoxLabel) {
            QStyleOptionComboBox fitting = *box;
            const QRect room = proxy()->subControlRect(CC_ComboBox, box, SC_ComboBoxEditField, widget);
            const int icon = box->currentIcon.isNull() ? 0 : box->iconSize.width() + 4;
            // The icon with its gap of 4 and a margin of 2 are taken off first: of 120 pixels, an
            // icon 16 wide leaves 98 for the text, and no icon leaves 118.
            fitting.currentText = cutMiddle(box->currentText, option->fontMetrics, room.width() - icon - 2);
            return QProxyStyle::drawControl(element, &fitting, painter, widget);
        }
        const auto* dock = qstyleoption_cast<const QStyleOptionDockWidget*>(option);
        // Tab titles and combo box texts have returned by now; what is not a dock title either is
        // passed on unchanged.
        if (element != CE_DockWidgetTitle || !dock)
            return QProxyStyle::drawControl(element, option, painter, widget);
        painter->fillRect(option->rect, QColor("#dfe3e9"));
        const QRect room = proxy()->subElementRect(SE_DockWidgetTitleBarText, option, widget).adjusted(4, 0, -4, 0);
        // The note is the first thing to go when room is short. The middle is cut only if the
        // title does not fit without it.
        const bool hasRoom = option->fontMetrics.horizontalAdvance(dock->title) <= room.width();
        const QString text =
            hasRoom ? dock->title : cutMiddle(getTabText(dock->title), option->fontMetrics, room.width());
        // Without the flag for mnemonics an "&" is drawn as it is, so it is not doubled here as it
        // is for tabs.
        proxy()->drawItemText(painter, room, Qt::AlignLeft | Qt::AlignVCenter, option->palette, true, text,
                              QPalette::WindowText);
    }

    /// The title of the active workspace window is white, and would fade on the pale highlight.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override
    {
        const auto* title = qstyleoption_cast<const QStyleOptionTitleBar*>(option);
        if (control != CC_TitleBar || !title)
            return QProxyStyle::drawComplexControl(control, option, painter, widget);
        // The option is const and belongs to the caller, so the stronger link colour goes into a
        // copy as its highlight.
        QStyleOptionTitleBar accented = *title;
        accented.palette.setBrush(QPalette::Highlight, title->palette.link());
        QProxyStyle::drawComplexControl(control, &accented, painter, widget);
    }

private:
    static void drawHover(QPainter* painter, const QRect& rect)
    {
        // The caller goes on using this painter, for the cross and beyond, so pen, brush and hints
        // are put back afterwards.
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(QColor("#c9d0da"));
        painter->drawRoundedRect(rect, 3, 3);
        painter->restore();
    }
};

QPalette palette()
{
    const QColor text("#2e3440");
    const QColor faint("#98a0ae");
    // Qt derives the remaining roles from these two, the button and the window colour. The calls
    // below replace some of them.
    QPalette colours(QColor("#eef0f3"), QColor("#f1f3f5"));
    colours.setColor(QPalette::WindowText, text);
    colours.setColor(QPalette::ButtonText, text);
    colours.setColor(QPalette::Text, text);
    colours.setColor(QPalette::PlaceholderText, faint);
    colours.setColor(QPalette::Base, Qt::white);
    colours.setColor(QPalette::AlternateBase, QColor("#f6f7f9"));
    colours.setColor(QPalette::Highlight, QColor("#c8dff0"));
    colours.setColor(QPalette::HighlightedText, text);
    colours.setColor(QPalette::Link, QColor("#2a7fbf"));
    colours.setColor(QPalette::ToolTipBase, QColor("#3b4252"));
    colours.setColor(QPalette::ToolTipText, QColor("#eef0f3"));
    // setColor() without a group also sets the disabled one, so these greyed texts must come after
    // the general colours.
    for (const auto role : {QPalette::WindowText, QPalette::ButtonText, QPalette::Text})
        colours.setColor(QPalette::Disabled, role, faint);
    colours.setColor(QPalette::Disabled, QPalette::Highlight, QColor("#c9ced7"));
    // An empty field that takes no text must not look ready for it.
    colours.setColor(QPalette::Disabled, QPalette::Base, colours.color(QPalette::Window));
    return colours;
}

} // namespace

void installLook()
{
    // The application takes ownership of the style.
    QApplication::setStyle(new Style);
    QApplication::setPalette(palette());
}

int scaleWithTexts(int pixels)
{
    constexpr double UsualDpi = 96;
    // At 120 dots per inch, 20 pixels become 20 * 120 / 96 = 25. The primary screen decides, even
    // for a window on another one, and there is none to ask before the application object exists.
    return qRound(pixels * QGuiApplication::primaryScreen()->logicalDotsPerInchY() / UsualDpi);
}

QSize getIconSize(int pixels)
{
    return {scaleWithTexts(pixels), scaleWithTexts(pixels)};
}

QSize getWindowSize(int width, int height)
{
    const QSize roomForTexts(scaleWithTexts(width), scaleWithTexts(height));
    // Width and height are limited separately, to nine tenths of the space that task bars leave
    // free. Of 1000 by 1200 on a free area of 1920 by 1040, 1000 by 936 remains.
    return roomForTexts.boundedTo(QGuiApplication::primaryScreen()->availableSize() * 9 / 10);
}

} // namespace zeb::gui
