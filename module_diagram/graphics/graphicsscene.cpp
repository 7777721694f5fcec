#include "module_diagram/graphics/graphicsscene.h"

#include "kernel/main/event/listen.h"
#include "module_diagram/diagramevents.h"

#include <algorithm>

using namespace zeb::events;
using namespace zeb::main;
using zeb::util::ZPointer;

namespace zeb::diagram::report::graphics {

namespace {

/// Of a report that has no more pages, all have their items at once, unless they wait to be read.
constexpr std::size_t FewPages = 10;
/// The texts of a page take some ten megabytes when they are laid out.
constexpr std::size_t MostOpenPages = 30;

} // namespace

GraphicsScene::GraphicsScene(const ZPointer<Form>& form, DisplayMode mode)
    : m_DisplayMode(mode)
{
    // An index takes memory for every place that an item covers: large ones, each over the others, end the program.
    setItemIndexMethod(NoIndex);
    setBackgroundBrush(Qt::darkGray);
    setForm(form);
}

GraphicsScene::~GraphicsScene()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    deleteItems();
}

void GraphicsScene::setForm(const ZPointer<Form>& form)
{
    m_Form = form;
    rebuild();
}

void GraphicsScene::setDisplayMode(DisplayMode mode)
{
    if (mode == m_DisplayMode)
        return;
    m_DisplayMode = mode;
    for (GraphicsPage* const page : m_Pages)
        page->setDisplayMode(mode);
    update();
}

void GraphicsScene::setDebugFlags(int flags)
{
    if (flags == m_DebugFlags)
        return;
    m_DebugFlags = flags;
    for (GraphicsPage* const page : m_Pages)
        page->setDebugFlags(flags);
    update();
}

void GraphicsScene::openPage(GraphicsPage* page, const QRectF& seen)
{
    page->open();
    m_Opened.push_back(page);
    // An editor works with the items.
    if (m_DisplayMode != DisplayMode::View || m_Opened.size() <= MostOpenPages)
        return;
    const auto distance = [page](const GraphicsPage* other) { return std::abs(other->y() - page->y()); };
    const auto farthest = std::max_element(m_Opened.begin(), m_Opened.end(),
                                           [&](const auto* a, const auto* b) { return distance(a) < distance(b); });
    if ((*farthest)->sceneBoundingRect().intersects(seen))
        return;
    (*farthest)->close();
    m_Opened.erase(farthest);
}

GraphicsElement* GraphicsScene::findElementItem(const Element* element) const
{
    for (const GraphicsPage* const page : m_Pages) {
        for (GraphicsElement* const item : page->getElementItems()) {
            if (item->getElement() == element)
                return item;
        }
    }
    return nullptr;
}

void GraphicsScene::onPageAdded(const Event* event)
{
    // A form that is loaded anew has dropped its pages without telling.
    const auto& pages = m_Form->getPages();
    if (pages.size() != m_Pages.size() + 1 || (!m_Pages.empty() && m_Pages.front()->getPage() != pages.front().get())) {
        rebuild();
        return;
    }
    appendPage(static_cast<Page*>(event->getData()));
    updateSceneRect();
}

void GraphicsScene::rebuild(const Event*)
{
    EventManager::unregisterAllEventFunctionsOf(this);
    deleteItems();
    listen(this, PAGE_ADDED, &GraphicsScene::onPageAdded, m_Form.get());
    listen(this, PAGE_REMOVED, &GraphicsScene::rebuild, m_Form.get());
    for (const auto& page : m_Form->getPages())
        appendPage(page);
    updateSceneRect();
}

void GraphicsScene::deleteItems()
{
    // Resize frames belong to their items, and clear() must not find them.
    for (const GraphicsPage* const page : m_Pages) {
        for (GraphicsElement* const item : page->getElementItems())
            item->setSelected(false);
    }
    m_Pages.clear();
    m_Opened.clear();
    m_Covered = QRectF();
    clear();
}

void GraphicsScene::appendPage(const ZPointer<Page>& page)
{
    auto* const item = new GraphicsPage(page, m_DisplayMode);
    if (m_Pages.size() < FewPages && page->isRead())
        item->open();
    if (m_DebugFlags != 0)
        item->setDebugFlags(m_DebugFlags);
    if (!m_Pages.empty())
        item->setPos(0, m_Pages.back()->sceneBoundingRect().bottom() + PageGap);
    addItem(item);
    m_Pages.push_back(item);
    m_Covered |= item->sceneBoundingRect();
    listen(this, PAGE_GEOMETRY_CHANGED, &GraphicsScene::rebuild, page.get());
}

void GraphicsScene::updateSceneRect()
{
    setSceneRect(m_Covered.adjusted(-PageGap, -PageGap, PageGap, PageGap));
}

} // namespace zeb::diagram::report::graphics
