#pragma once

#include "module_diagram/report/content/svgpicture.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace zeb::diagram::report {

/// A vector picture as it is stored, which may come from anybody. Copies of an element share it, on any thread. What is
/// in it is read when somebody wants to see it, and forgotten when nobody does any more: it is many times larger.
class Drawing : public std::enable_shared_from_this<Drawing>
{
public:
    /// Null for what could not be shown, of which a warning tells. For one that would take hours, a picture
    /// of endless layers.
    using Picture = std::shared_ptr<const SvgPicture>;

    /// Another thread may be at it.
    struct Reading
    {
        std::atomic<bool> isDone{false};
        /// Once it is done.
        Picture picture;
    };

    /// Null, with a warning, for what is no SVG.
    static std::shared_ptr<Drawing> create(const QByteArray& data);

    const QByteArray& getData() const { return m_Data; }
    QSize getSize() const { return m_Size; }

    /// On paper, texts of diagrams are texts.
    enum Use { View, File, Paper };
    /// In the calling thread.
    Picture read(Use use);
    /// In a thread of its own, unless it has to be there at once.
    std::shared_ptr<const Reading> startReading(Use use, bool isAtOnce);
    /// At the end of the program, which needs no more pictures.
    static void finishReading();

private:
    Drawing(const QByteArray& data, const QSize& size);
    Picture parse(Use use) const;

    const QByteArray m_Data;
    const QSize m_Size;
    /// Who comes later waits for the picture of the first.
    std::mutex m_Reading;
    std::weak_ptr<const SvgPicture> m_Picture;
    std::weak_ptr<const SvgPicture> m_PictureOnPaper;
    bool m_IsInvalid = false;
};

} // namespace zeb::diagram::report
