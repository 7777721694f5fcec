/*
 * Keeps the elements of a scene twice, as a tree under the root and as a flat list in drawing
 * order, and tells listeners and observers what changes. Adding and removing take the scene's
 * recursive lock, then run through addElementInternal() and removeElementInternal(), which keep
 * numbers, list, scale and events in step. Small state sits in guarded or atomic members, so that
 * reading it needs no scene lock. Changes of single elements arrive through an observer that is
 * set on them when they are listed. Scale factor and measuring meet in the unit of the root.
 */
#include "module_scene/tree/scene.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/elements/numberedelement.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/tree/sceneevents.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <cmath>
#include <limits>

using zeb::log::logError;
using zeb::log::Logger;
using zeb::log::warn;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

using SceneGuard = std::lock_guard<Scene>;

constexpr QLatin1String ClippingPlaneType("ClippingPlane");
constexpr QLatin1String LightSourceType("Lightsource");
constexpr QLatin1String LinesType("Lines");
constexpr int ClippingPlaneCount = 6;
constexpr int LightSourceCount = 7;

/// Threads tell of their changes side by side.
thread_local unsigned int t_ChangeCause = 0;
// Set by fire() while an event is under way and null otherwise, so that isFromOtherScene() can
// recognise another scene's event.
thread_local const Scene* t_FiringScene = nullptr;
/// All elements go, so the scale need not follow each.
thread_local bool t_IsClearing = false;

/// The first handle whose element matches, or null.
template <class Match>
ZPointer<SceneElement> findFirst(const Scene::List& elements, const Match& matches)
{
    const auto found =
        std::find_if(elements.begin(), elements.end(), [&](const auto& element) { return matches(*element); });
    return found == elements.end() ? ZPointer<SceneElement>() : *found;
}

/// The length of a box's diagonal; 0 for elements that don't take part in the scaling of the scene.
double sizeForScaling(const SceneElement& element)
{
    // The callers take 0 as "leave it out", so an element without a box has no say in the common
    // factor.
    if (!element.hasScalingFactor() || !element.hasBoundingBox())
        return 0;
    const double size = element.getBoundingBox(false).getSize().length();
    // An infinite or NaN diagonal would spoil 100 / size for the whole scene, so it counts as no
    // size.
    return std::isfinite(size) ? size : 0;
}

// The lowest index that is still true, or -1: with false, false, true it is 2.
int findFree(const std::vector<bool>& isFree)
{
    const auto found = std::find(isFree.begin(), isFree.end(), true);
    return found == isFree.end() ? -1 : int(found - isFree.begin());
}

// Search and marking belong together. Run it through with() of the guarded flags, or two threads
// could get the same number. When all are taken it returns -1 and changes nothing.
int takeFree(std::vector<bool>& isFree)
{
    const int number = findFree(isFree);
    if (number >= 0)
        isFree[number] = false;
    return number;
}

/// With what is below it. Others come and go by themselves, as with a look at a result.
bool isStored(const SceneElement& element)
{
    // The walk goes all the way down: a group that is not serializable itself still counts when
    // something deep below it is.
    const SceneElement::List children = element.getChilds();
    return element.isSerializable() ||
           std::any_of(children.begin(), children.end(), [](const auto& child) { return isStored(*child); });
}

} // namespace

/// Passes the changes of elements on to the observers of their scene.
class Scene::SceneElementObserver : public zeb::util::ZObserver
{
public:
    explicit SceneElementObserver(Scene& scene)
        : m_Scene(scene)
    {
    }

    void update(void* data, void* observed) override
    {
        const auto* const element = static_cast<SceneElement*>(observed);
        // The pointer carries the cause itself as a number and must not be dereferenced.
        const auto cause = reinterpret_cast<std::intptr_t>(data);
        // Of the root, a project keeps whether it is visible.
        const bool isStored = element->isSerializable() || m_Scene.getRootNode().get() == element;
        // A moved element marks the scene as changed whether it is stored or not; a changed
        // property does so only for what is stored.
        if (cause == SceneElement::CHANGED_TRANSFORM || (cause == SceneElement::CHANGED_PROPERTY && isStored))
            m_Scene.m_Changed = true;
        // The list finds elements by name, and any cause other than a transform may have come with
        // a new name.
        if (cause != SceneElement::CHANGED_TRANSFORM)
            m_Scene.m_Elements.with([element](Elements& elements) { elements.listed.followName(element); });
        m_Scene.notify(CHANGED_ELEMENT);
    }

private:
    Scene& m_Scene;
};

Scene::Scene()
    : mp_ElementObserver(new SceneElementObserver(*this))
    , m_TransformLock(
          [this](bool isLocked) { fire(isLocked ? events::SCENE_TRANSFORM_LOCKED : events::SCENE_TRANSFORM_UNLOCKED); })
    , m_StructureLock([this](bool isLocked) {
        // Listeners get the address of a local flag, which is valid only while the event is being
        // delivered.
        fire(isLocked ? events::SCENE_STRUCTURE_LOCKED : events::SCENE_STRUCTURE_UNLOCKED, &isLocked);
    })
{
    freeAllNumbers();
    // Without events: their listeners would ask for the scene that is still being made.
    createRoot();
    // Goes straight to enlist(), which skips the init functions, the numbers and the events of
    // addElementInternal().
    enlist(getRootNode().get());
    enlist(getSelectionNode().get());
    m_Changed = true;

    zeb::main::listen(this, events::SCENE_ELEMENT_FOCUSED, &Scene::elementFocused);
    zeb::main::listen(this, events::SCENE_ELEMENTS_SELECTION, &Scene::elementsSelected);
    zeb::main::listen(this, events::SCENE_ELEMENT_CHILDS_REORDERED, &Scene::childElementsReordered);
}

Scene::~Scene()
{
    // Comes first, so that no event reaches a scene that is being taken apart.
    EventManager::unregisterAllEventFunctionsOf(this);
    // Parents and children hold each other.
    for (const auto& element : getElementList()) {
        // Elements may live on in handles held elsewhere, and their raw pointer to the observer
        // would outlast it.
        element->mp_SceneObserver = nullptr;
        element->clearChilds();
    }
}

ZPointer<Scene> _GlobalScene()
{
    // Never destroyed: threads and modules may outlast the static objects.
    static const auto& scene = *new ZPointer<Scene>(new Scene);
    return scene;
}

// Makes both nodes but does not list them; the caller chooses between enlist() and
// addElementInternal(), that is, without or with events.
void Scene::createRoot()
{
    m_Root = new SceneCoordinateSystem;
    m_SelectionNode = new MultipleElementsSelection;
    getRootNode()->link(getSelectionNode().get(), true);
    updateRootUnit();
}

void Scene::addElement(SceneElement* element)
{
    // Holds the element during the call, as a listener may take it out of the scene again.
    const ZPointer<SceneElement> handle(element);
    const SceneGuard guard(*this);
    // While setRootNode() installs a tree, the element only joins the queue and is added once the
    // tree stands. Test and push share one guard, so the queue can't be taken away in between.
    const bool isQueued = m_Elements.with([&handle](Elements& elements) {
        if (elements.pending)
            elements.pending->push_back(handle);
        return elements.pending.has_value();
    });
    // Adding an element that is listed already has no effect and tells nobody.
    if (isQueued || isExisting(element))
        return;

    // A project that could not be loaded has left the scene without root.
    if (!getRootNode()) {
        createRoot();
        addElementInternal(getRootNode().get());
        addElementInternal(getSelectionNode().get());
    }
    // The name has to be final before the next step, which lists the element and looks up the init
    // functions that wait for this name.
    updateToFreeName(element);
    addElementInternal(element);
    // A listener may have removed it again.
    if (!isExisting(element))
        return;
    // The parent comes after SCENE_ELEMENT_ADDED, so a listener of that event may see an element
    // that hangs nowhere yet.
    if (!element->getParentSceneElement())
        getRootNode()->addChild(element, true);
    // Init functions and listeners may have added some of the children themselves, hence the test.
    for (const auto& child : element->getChilds())
        if (!isExisting(child.get())) {
            updateToFreeName(child.get());
            addElementInternal(child.get());
        }

    if (isStored(*element))
        m_Changed = true;
    // Lives on the stack: observers may use it during update() but must not keep its address.
    sChangeInfos infos{0, element, nullptr};
    notify(CHANGED_STRUCTURE, &infos);
}

// The order matters. The number is set before any init function sees the element, the element is
// listed before the scale is worked out from the list, and the event comes last, when all this is
// in place. The callers hold the scene's lock.
void Scene::addElementInternal(SceneElement* element)
{
    if (FreeNumbers* const numbers = numbersFor(element)) {
        auto* const numbered = static_cast<NumberedElement*>(element);
        // With six clipping planes holding 0 to 5, a seventh gets -1. An element that has the
        // right number already is not told again.
        if (const int number = numbers->with(takeFree); number != numbered->getNumber())
            numbered->setNumber(number);
    }
    callInitFunctionsForElementTypeBeforeAdd(element);
    enlist(element);
    updateScalingFor(element);
    callInitFunctionsForElementName(element);
    callInitFunctionsForElementType(element);
    fire(events::SCENE_ELEMENT_ADDED, element);
}

void Scene::enlist(SceneElement* element)
{
    // Set before listing, because a listed element without observer is taken as one that is just
    // being removed; see removeElement() and cleanScene().
    element->mp_SceneObserver = mp_ElementObserver.get();
    m_Elements.with([element](Elements& elements) { elements.listed.append(element); });
}

void Scene::removeElement(SceneElement* element)
{
    const char* const refusal = element == getRootNode().get() ? "You aren't allowed to remove the root node!"
                                : element == getSelectionNode().get()
                                    ? "You aren't allowed to remove the selection node!"
                                    : nullptr;
    if (refusal)
        return warn(refusal);
    const ZPointer<SceneElement> handle(element);
    {
        const SceneGuard guard(*this);
        // Neither listed nor hanging anywhere, so there is nothing to undo. An element that is not
        // listed but has a parent is still detached.
        if (!isExisting(element) && !element->getParentSceneElement())
            return;
        // A listener of its children may ask for an element that is on its way out already.
        if (isExisting(element) && !element->mp_SceneObserver)
            return;
        // Has to be asked before the removal, which takes the children away that may decide the
        // answer.
        if (isStored(*element))
            m_Changed = true;
        removeElementInternal(element);
    }
    // This function's own guard is gone by now, and the handle keeps the element alive for the
    // observers.
    sChangeInfos infos{1, element, nullptr};
    notify(CHANGED_STRUCTURE, &infos);
}

void Scene::removeElementInternal(SceneElement* element)
{
    const ZPointer<SceneElement> handle(element);
    // Marks the element as leaving, which stops a second removal from within a listener, and keeps
    // the changes made below from being reported as changes of the element.
    element->mp_SceneObserver = nullptr;
    // Listeners may take further children away, or bring new ones.
    for (List children; !(children = element->getChilds()).empty();)
        for (const auto& child : children) {
            // The children are a copy and may be out of date by now, so the parent is asked again.
            // A real child is removed with all below it; one that is merely listed here, as in a
            // selection node, stays in the scene.
            if (child->getParentSceneElement() == handle)
                removeElementInternal(child.get());
            // Some elements are listed by one that is not their parent.
            else if (element->hasAsChild(child, false))
                element->removeChild(child);
        }
    if (FreeNumbers* const numbers = numbersFor(element)) {
        const int number = static_cast<NumberedElement*>(element)->getNumber();
        // An element that is not listed holds no number of this scene, and freeing its number
        // could give away one in use. A number of -1 would index outside the flags.
        if (number >= 0 && isExisting(element))
            numbers->with([number](std::vector<bool>& isFree) { isFree[number] = true; });
    }
    dropFromSelection(element);
    if (const ZPointer<SceneElement> parent = element->getParentSceneElement())
        parent->removeChild(element);

    // Before the scale is updated, since that walks the list and must no longer count this
    // element.
    m_Elements.with([element](Elements& elements) { elements.listed.remove(element); });
    // The result is dropped on purpose: functions still waiting for this name must not meet a
    // later element that happens to bear it.
    takeInitFunctions(element->getName());
    updateScalingFor(element);
    // Children have gone through here before their parent, so their events come first.
    fire(events::SCENE_ELEMENT_REMOVED, element);
}

void Scene::removeElementSubNodesOfType(SceneElement* parent, const QString& type)
{
    // An earlier removal may have taken a later entry along; removeElement() then finds it neither
    // listed nor with a parent and returns.
    for (const auto& child : parent->findAllChildsOfType(type, false))
        removeElement(child.get());
}

void Scene::cleanScene()
{
    {
        const SceneGuard guard(*this);
        // After clearScene() there is nothing to clean, and the observers are not told either.
        if (!getRootNode())
            return;
        // All of it at once, and later the observers hear of all elements at once: a group or a panel that follows
        // each needs hours for a hundred thousand.
        if (!getSelectedElements().empty()) {
            setSelection({}, {});
            setGroup({});
            fire(events::SCENE_ELEMENT_FOCUSED);
        }
        {
            // While this is set updateScalingFor() returns at once. Otherwise every element with a
            // size would cause a walk over all those left; one update after the loop does for all.
            const QScopedValueRollback clearing(t_IsClearing, true);
            // A listener may have taken some away already, or do so just now.
            const auto isLeaving = [this](SceneElement& element) {
                return !element.getParentSceneElement() || (isExisting(&element) && !element.mp_SceneObserver);
            };
            // Works on a copy from the last child to the first, so listeners may change the tree
            // meanwhile.
            for (List children = getRootNode()->getChilds(); !children.empty(); children.pop_back())
                if (children.back() != getSelectionNode() && !isLeaving(*children.back()))
                    removeElementInternal(children.back().get());
        }
        updateGlobalScalingFactor();
        clearSelectedPoints();
        freeAllNumbers();
        m_Measuring = 1;
        m_GlobalScalingFactor = 1;
        // Both factors are 1 again, which makes the unit of the root 1 / 1 = 1.
        updateRootUnit();
        getRootNode()->setVisible(true);
        // Has to follow setVisible(), because the observer counts a property change of the root as
        // a change worth saving.
        m_Changed = false;
    }
    notify(CHANGED_STRUCTURE);
}

void Scene::clearScene()
{
    {
        const SceneGuard guard(*this);
        cleanScene();
        // Takes the internal way, as removeElement() refuses the selection node.
        if (const auto selectionNode = getSelectionNode())
            removeElementInternal(selectionNode.get());
        dropAllElements();
    }
    notify(CHANGED_STRUCTURE);
}

/// Takes the root too, and fires no events for the elements.
void Scene::dropAllElements()
{
    // Iterates over a copy, since the loop empties the list itself.
    for (const auto& element : getElementList()) {
        element->mp_SceneObserver = nullptr;
        dropFromSelection(element.get());
        m_Elements.with([&element](Elements& elements) { elements.listed.remove(element.get()); });
    }
    freeAllNumbers();
    m_ElementScaling.reset();
    m_SelectionNode = nullptr;
    m_Root = nullptr;
}

void Scene::setRootNode(const ZPointer<SceneElement>& root)
{
    // Checked before anything is cleared, so a refused root leaves the present scene as it was.
    // updateRootUnit() relies on this type for its cast.
    if (!root || root->getTypeName() != SceneCoordinateSystem::TypeName)
        return logError("Scene::setRootNode root nodes needs to be a CoordinateSystem!");
    {
        const SceneGuard guard(*this);
        clearScene();
        std::optional<List> pending = List();
        {
            const auto swapPending = [&] {
                // The first swap puts the empty list into the scene, which opens the queue and
                // leaves the local one without value. The second brings the filled queue back and
                // closes it, so that addElement() adds at once again.
                m_Elements.with([&pending](Elements& elements) { elements.pending.swap(pending); });
            };
            swapPending();
            const auto atEnd = qScopeGuard([&] { swapPending(); });
            // Half a tree is of no use.
            auto atFailure = qScopeGuard([this] { dropAllElements(); });
            // Guards run in reverse order: if this throws, the half-built tree is dropped first
            // and the queue closed after that.
            installTree(root);
            atFailure.dismiss();
        }
        // Functions whose names did not occur in the tree are forgotten before the queued elements
        // come, so these don't set them off.
        m_InitByName.exchange({});
        for (const auto& element : *pending)
            addElement(element.get());
        // The queued elements may have set the flag; a scene just taken over counts as unchanged
        // nonetheless.
        m_Changed = false;
    }
    notify(CHANGED_STRUCTURE);
}

// Lists a tree that is already linked and keeps the names it brings. Until m_Root is set near the
// end, getRootNode() returns null, so init functions and listeners called from here must cope with
// that.
void Scene::installTree(const ZPointer<SceneElement>& root)
{
    ZPointer<SceneElement> selectionNode;
    List nodes;
    getAllNodes(root, nodes);
    for (const auto& node : nodes) {
        if (node->getTypeName() == MultipleElementsSelection::TypeName)
            selectionNode = node;
        // A selection node lists elements that also stand elsewhere in the tree.
        if (!isExisting(node.get()))
            addElementInternal(node.get());
    }
    // A second pass, so that all nodes of the tree have been through the adding before any lines
    // are updated.
    for (const auto& node : nodes)
        if (node->getTypeName() == LinesType)
            node->updateData();
    // In the order in which they came, whatever parents they have got since.
    nodes.remove(root);
    nodes.sort(ByCreation());
    listLast(nodes);
    if (!selectionNode) {
        selectionNode = new MultipleElementsSelection;
        root->addChild(selectionNode, true);
        addElementInternal(selectionNode.get());
    }
    m_Root = root;
    m_SelectionNode = selectionNode;
    // Needs m_Root to be set; without a root it would do nothing.
    updateRootUnit();
}

void Scene::listLast(const List& order)
{
    // With A, B, C, D listed and C, A given, the list becomes B, D, C, A. It happens under one
    // guard, so readers see the old order or the new one.
    m_Elements.with([&order](Elements& elements) {
        for (const auto& element : order)
            elements.listed.moveToEnd(element.get());
    });
}

void Scene::updateToFreeName(SceneElement* element)
{
    const QString name = element->getName();
    // The guard is left before setName() runs, because the observer of a listed element enters
    // m_Elements again on a change of name.
    element->setName(m_Elements.with([&name](Elements& elements) { return elements.listed.findFreeName(name); }));
}

Scene::List Scene::getElementList() const
{
    return m_Elements.with([](const Elements& elements) { return elements.listed.all(); });
}

void Scene::getAllNodes(const ZPointer<SceneElement>& node, List& out)
{
    // A node that two others list appears twice in the result, and the caller has to allow for
    // that.
    out.push_back(node);
    for (const auto& child : node->getChilds())
        getAllNodes(child, out);
}

ZPointer<SceneElement> Scene::getSceneElement(QString name) const
{
    const auto hasName = [&name](const SceneElement& element) { return element.getName() == name; };
    return m_Elements.with([&](const Elements& elements) {
        const auto found = elements.listed.find(name);
        // An element whose before-add functions are running is not listed yet, but they can
        // already look it up by name.
        return found ? found : findFirst(elements.adding, hasName);
    });
}

ZPointer<SceneElement> Scene::getFirstSceneElementByType(QString type) const
{
    const auto hasType = [&type](const SceneElement& element) { return element.getTypeName() == type; };
    return m_Elements.with([&](const Elements& elements) {
        const auto found = findFirst(elements.listed.all(), hasType);
        // Queued elements are found too, so whoever looks for the one element of a type while a
        // tree is being installed does not make a second.
        return found || !elements.pending ? found : findFirst(*elements.pending, hasType);
    });
}

Scene::List Scene::getSceneElementsOfType(const QString& type) const
{
    List result = getElementList();
    result.remove_if([&type](const auto& element) { return element->getTypeName() != type; });
    return result;
}

bool Scene::isNameAvailable(QString name) const
{
    // Looks at listed elements only; names of queued ones are settled when they are added.
    return m_Elements.with([&name](const Elements& elements) { return !elements.listed.find(name); });
}

bool Scene::isExisting(const SceneElement* element) const
{
    return m_Elements.with([element](const Elements& elements) { return elements.listed.contains(element); });
}

bool Scene::isClean() const
{
    const List elements = getElementList();
    return std::all_of(elements.begin(), elements.end(), [root = getRootNode()](const auto& element) {
        return element == root || element->isInternal();
    });
}

void Scene::dumpTree(SceneElement* node, int depth)
{
    const auto log = [](const QString& line) { Logger::log(4000, "%s", line.toUtf8().constData()); };
    const auto describe = [](const SceneElement* element) {
        return QString::asprintf("%s (%p)", element ? element->getName().toUtf8().constData() : "",
                                 static_cast<const void*>(element));
    };
    const ZPointer<SceneElement> root = getRootNode();
    // Without a node the flat list is written first, then the tree from the root. The recursion
    // always passes a node, so the list appears once.
    if (!node) {
        const List elements = getElementList();
        log(QString("ElementList [# %1]").arg(elements.size()));
        log("====================");
        for (const auto& element : elements)
            log(describe(element.get()));
        log("");
        log("Tree");
        log("====");
        node = root.get();
    }
    if (!node)
        return;
    log(QString("%1%2 [# childs: %3, parent: %4]")
            .arg(QString(depth, '\t'), describe(node), QString::number(node->getChilds().size()),
                 describe(node->getParentSceneElement().get())));
    for (const auto& child : node->getChilds())
        dumpTree(child.get(), depth + 1);
}

void Scene::childElementsReordered(const Event* event)
{
    auto* const parent = static_cast<SceneElement*>(event->getSender());
    const SceneGuard guard(*this);
    const ZPointer<SceneElement> root = getRootNode();
    // Without this test, elements that hang outside this scene's tree could change its order.
    if (!root || (parent != root.get() && !root->hasAsChild(parent, true)))
        return warn(QString("Element '%1' is not a (sub-)child of the rootnode").arg(parent->getName()));
    const List children = parent->getChilds();
    if (findFirst(children, [](const SceneElement& child) { return child.isSerializable(); }))
        m_Changed = true;
    // Carries the new order of the children over to the flat list, which places them behind all
    // other elements.
    listLast(children);
}

void Scene::setMeasuring(double measuring)
{
    // The unit of the root is divided by this value, so zero and negative values are refused. NaN
    // passes every comparison with "less than", hence the separate test for finite values.
    if (!std::isfinite(measuring) || measuring < zeb::math::NumericTraits<double>::Epsilon)
        return warn("Measuring cannot be 0.0");
    m_Measuring = measuring;
    updateRootUnit();
    for (const auto& lines : getSceneElementsOfType(LinesType))
        lines->updateData();
    fire(events::SCENE_MEASURING_CHANGED, &measuring);
    m_Changed = true;
}

void Scene::updateGlobalScalingFactor()
{
    const SceneGuard guard(*this);
    const List elements = getElementList();
    double largest = 0;
    double smallest = std::numeric_limits<double>::max();
    for (const auto& element : elements)
        if (const double size = sizeForScaling(*element)) {
            largest = std::max(largest, size);
            smallest = std::min(smallest, size);
        }
    m_ElementScaling.reset();
    if (largest > 0) {
        // With diagonals of 50 and 200, SCALE_LARGEST gives 100 / 200 = 0.5 and SCALE_SMALLEST
        // gives 100 / 50 = 2.
        m_ElementScaling = 100 / (m_ScaleMode == SCALE_LARGEST ? largest : smallest);
        for (const auto& element : elements)
            element->setScalingFactor(*m_ElementScaling);
    }
    forceScaleFactor(m_ElementScaling.value_or(1));
}

/// Most elements have no size that counts, and need no walk over the others.
void Scene::updateScalingFor(SceneElement* cameOrWent)
{
    if (t_IsClearing)
        return;
    // An element with a size may be, or have been, the one that sets the factor, so all are
    // measured again.
    if (sizeForScaling(*cameOrWent) > 0) {
        updateGlobalScalingFactor();
        return;
    }
    // The others can't change the factor and only have to learn it.
    if (m_ElementScaling)
        cameOrWent->setScalingFactor(*m_ElementScaling);
    // Also brings back the common factor after an outside call of forceScaleFactor() has set
    // another.
    forceScaleFactor(m_ElementScaling.value_or(1));
}

void Scene::forceScaleFactor(double factor)
{
    // Storing and comparing are one step, so when two threads bring the same new value, one of
    // them fires the event.
    if (m_GlobalScalingFactor.exchange(factor) == factor)
        return;
    updateRootUnit();
    fire(events::SCENE_GLOBALSCALING_CHANGED, &factor);
}

void Scene::updateRootUnit()
{
    // Under the guard, so that of two threads the one with the newer values writes last.
    m_Root.with([this](const ZPointer<SceneElement>& root) {
        if (root)
            static_cast<SceneCoordinateSystem&>(*root).setUnit(m_GlobalScalingFactor / m_Measuring);
    });
}

void Scene::setScaleMode(SCALEMODE mode)
{
    if (m_ScaleMode.exchange(mode) != mode)
        updateGlobalScalingFactor();
}

int Scene::findFreeClippingPlaneNumber() const
{
    // Only looks and reserves nothing: the number may be gone by the time an element is added.
    return m_FreeClippingPlanes.with(findFree);
}

int Scene::findFreeLightSourceNumber() const
{
    return m_FreeLightSources.with(findFree);
}

// The callers cast an element to NumberedElement whenever this is not null, so a type listed here
// must derive from it.
Scene::FreeNumbers* Scene::numbersFor(const SceneElement* element)
{
    const QString type = element->getTypeName();
    return type == ClippingPlaneType ? &m_FreeClippingPlanes : type == LightSourceType ? &m_FreeLightSources : nullptr;
}

void Scene::freeAllNumbers()
{
    m_FreeClippingPlanes = std::vector<bool>(ClippingPlaneCount, true);
    m_FreeLightSources = std::vector<bool>(LightSourceCount, true);
}

void Scene::registerInitFunctionForElementType(const QString& type, InitFunction function, void* data)
{
    // Functions of one type run in the order of registration, and elements added earlier are not
    // visited. The data pointer is kept as it is and has to stay valid for later calls.
    m_InitByType.with([&](auto& byType) { byType[type].push_back({std::move(function), data}); });
}

void Scene::registerInitFunctionForElementName(const QString& name, InitFunction function, void* data)
{
    m_InitByName.with([&](auto& byName) { byName[name].push_back({std::move(function), data}); });
}

void Scene::registerInitFunctionForElementTypeBeforeAdd(const QString& type, InitFunction function, void* data)
{
    m_InitByTypeBeforeAdd.with([&](auto& byType) { byType[type].push_back({std::move(function), data}); });
}

void Scene::callInitFunctions(const InitFunctions& functions, SceneElement* element)
{
    // The list is copied, so that the functions run outside the guard and may register others or
    // add elements themselves.
    const InitFunctionList ofType = functions.with([type = element->getTypeName()](const auto& byType) {
        const auto found = byType.find(type);
        return found == byType.end() ? InitFunctionList() : found->second;
    });
    for (const auto& entry : ofType)
        entry.function(element, entry.data);
}

void Scene::callInitFunctionsForElementTypeBeforeAdd(SceneElement* element)
{
    m_Elements.with([element](Elements& elements) { elements.adding.push_back(element); });
    // An init function may add another element, so the entries nest like a stack, and the scene's
    // lock keeps other threads from mixing in theirs. The guard takes the entry off even when a
    // function throws.
    const auto atEnd = qScopeGuard([this] { m_Elements.with([](Elements& elements) { elements.adding.pop_back(); }); });
    callInitFunctions(m_InitByTypeBeforeAdd, element);
}

void Scene::callInitFunctionsForElementType(SceneElement* element)
{
    callInitFunctions(m_InitByType, element);
}

void Scene::callInitFunctionsForElementName(SceneElement* element)
{
    for (const auto& entry : takeInitFunctions(element->getName()))
        entry.function(element, entry.data);
}

Scene::InitFunctionList Scene::takeInitFunctions(const QString& name)
{
    // Looks up and removes in one step, so the functions for a name are handed out once.
    auto taken = m_InitByName.with([&name](auto& byName) { return byName.extract(name); });
    return taken ? std::move(taken.mapped()) : InitFunctionList();
}

void Scene::triggerUpdate()
{
    fire(events::SCENE_REDRAW);
}

void Scene::notify(unsigned int cause, sChangeInfos* infos)
{
    // An observer may cause another notification from its update(); the outer cause is restored
    // when that one is done, and 0 after the outermost.
    const QScopedValueRollback telling(t_ChangeCause, cause);
    informObservers(infos);
}

unsigned int Scene::getChangeCause() const
{
    return t_ChangeCause;
}

void Scene::fire(unsigned long id, const void* data)
{
    // Restores the previous scene afterwards, as a listener of one scene may make another one
    // fire.
    const QScopedValueRollback<const Scene*> firing(t_FiringScene, this);
    zeb::main::fire(id, data, this);
}

bool Scene::isFromOtherScene(const Event* event) const
{
    // Comparing the sender as well leaves out events that something else, such as an element,
    // sends while another scene is firing.
    return t_FiringScene && t_FiringScene != this && event->getSender() == t_FiringScene;
}

} // namespace zeb::scene
