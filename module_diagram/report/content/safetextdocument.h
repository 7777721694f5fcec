#pragma once

#include <QTextDocument>

namespace zeb::diagram::report {

/// A document for HTML that may come from anybody: it opens no file. Raster pictures in "data:" addresses are shown,
/// every other picture is a placeholder, and so are those that would take too long. Its default font is that of
/// reports, not that of the desktop.
///
/// Give one to every text edit with setDocument(). Never clone() it: the clone is a plain QTextDocument.
class SafeTextDocument : public QTextDocument
{
public:
    explicit SafeTextDocument(QObject* parent = nullptr);

    /// What could keep Qt busy for hours, or end the program, becomes plain text, of no more letters than any page can
    /// hold.
    void setHtml(const QString& html);
    /// Likewise, but what does not look like HTML is plain text from the start.
    void setText(const QString& text);

    /// So many milliseconds its pictures take, without those that were not needed yet.
    double getWorkOfPictures() const { return m_WorkOfPictures; }

protected:
    QVariant loadResource(int type, const QUrl& name) override;

private:
    /// False when it became plain text.
    bool importHtml(const QString& html);

    double m_WorkOfPictures = 0;
};

/// So many milliseconds it takes to lay the text out, with the pictures inside.
double estimateTextWork(const QString& html);

} // namespace zeb::diagram::report
