// The library brings the plug-in along instead of Qt finding it in a folder.
#define QT_STATICPLUGIN

#include <QFile>
#include <QIconEngine>
#include <QIconEnginePlugin>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>
#include <QtPlugin>

namespace zeb::gui {

namespace {

/// The drawing behind the name, if there is one.
QByteArray readDrawing(const QString& fileName)
{
    QFile file(fileName);
    if (!fileName.startsWith(":/") || !file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray content = file.readAll();
    return content.startsWith("<svg") || content.startsWith("<?xml") ? content : QByteArray();
}

/// Draws an icon from its SVG in the very size that is asked for.
class SvgIconEngine : public QIconEngine
{
public:
    explicit SvgIconEngine(const QString& fileName)
        : m_FileName(fileName)
    {
    }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override
    {
        const qreal ratio = painter->device() ? painter->device()->devicePixelRatioF() : 1;
        painter->drawPixmap(rect, pixmap(rect.size() * ratio, mode, state));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override
    {
        const QString key = QString("%1 %2x%3 %4").arg(m_FileName).arg(size.width()).arg(size.height()).arg(mode);
        QPixmap result;
        if (QPixmapCache::find(key, &result))
            return result;
        QSvgRenderer renderer(readDrawing(m_FileName));
        result = QPixmap(size);
        result.fill(Qt::transparent);
        QPainter painter(&result);
        painter.setOpacity(mode == QIcon::Disabled ? 0.35 : 1);
        renderer.render(&painter, fit(renderer.defaultSize(), size));
        painter.end();
        QPixmapCache::insert(key, result);
        return result;
    }

    QSize actualSize(const QSize& size, QIcon::Mode, QIcon::State) override { return size; }
    QString key() const override { return "tamsorsvg"; }
    QIconEngine* clone() const override { return new SvgIconEngine(*this); }

private:
    static QRectF fit(const QSizeF& drawing, const QSizeF& room)
    {
        const QSizeF size = drawing.scaled(room, Qt::KeepAspectRatio);
        return {QPointF((room.width() - size.width()) / 2, (room.height() - size.height()) / 2), size};
    }

    QString m_FileName;
};

} // namespace

/// The resources hold drawings under names that end in ".png". Qt would draw them once, in their
/// own small size, and stretch that; this plug-in gives such icons an engine that draws them anew.
/// For real PNG files it makes none, and Qt goes on with its own.
class SvgIconEnginePlugin : public QIconEnginePlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "org.qt-project.Qt.QIconEngineFactoryInterface" FILE "svgiconengine.json")
public:
    QIconEngine* create(const QString& fileName) override
    {
        return readDrawing(fileName).isEmpty() ? nullptr : new SvgIconEngine(fileName);
    }
};

} // namespace zeb::gui

Q_IMPORT_PLUGIN(SvgIconEnginePlugin)

#include "svgiconengine.moc"
