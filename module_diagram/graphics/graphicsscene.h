#pragma once

#include "module_diagram/graphics/graphicspage.h"
#include "module_diagram/report/form.h"

#include <QGraphicsScene>

namespace zeb::diagram::report::graphics {

/// The pages of a form one below the other, one unit a millimetre. It follows the form; after Form::load() or reset(),
/// which fire no event for what goes, call setForm(). Application thread, and so are changes of the form.
class GraphicsScene : public QGraphicsScene
{
    Q_OBJECT
public:
    /// Between the pages, and around them.
    static constexpr qreal PageGap = 3;

    explicit GraphicsScene(const zeb::util::ZPointer<Form>& form, DisplayMode mode = DisplayMode::View);
    ~GraphicsScene() override;

    Form* getForm() const { return m_Form.get(); }
    /// Builds all items anew, also for the same form.
    void setForm(const zeb::util::ZPointer<Form>& form);

    void setDisplayMode(DisplayMode mode);
    void setDebugFlags(int flags);

    /// In the order of the form.
    const std::vector<GraphicsPage*>& getPageItems() const { return m_Pages; }
    /// For one that comes into view. One that is out of sight may lose its items, which take far more memory than the
    /// page itself.
    void openPage(GraphicsPage* page, const QRectF& seen);
    /// Also for a member of a group; null when the element is not shown.
    GraphicsElement* findElementItem(const Element* element) const;

signals:
    /// For every item that goes, whatever the reason. It is half gone: only compare the pointer, and forget it.
    void itemAboutToBeDeleted(const zeb::diagram::report::graphics::GraphicsItem* item);

private:
    void onPageAdded(const zeb::main::Event* event);
    void rebuild(const zeb::main::Event* = nullptr);
    void deleteItems();
    void appendPage(const zeb::util::ZPointer<Page>& page);
    void updateSceneRect();

    zeb::util::ZPointer<Form> m_Form;
    DisplayMode m_DisplayMode;
    int m_DebugFlags = 0;
    std::vector<GraphicsPage*> m_Pages;
    /// By openPage().
    std::vector<GraphicsPage*> m_Opened;
    QRectF m_Covered;
};

} // namespace zeb::diagram::report::graphics
