/*
 * Keeps the scene's elements both as a tree below m_Root and as the flat list m_Elements, which
 * the lookups search. Adding gives an element a free name and, for two types, a number, runs the
 * init functions registered for it and works out the common scale again; removing takes an element
 * out together with its children. The scene's own lock guards changes of the structure, while
 * m_ListMutex is held briefly for the lists and the init function maps and is free again before
 * init functions or events run. Others learn of changes through events, sent by fire(), and
 * through observers, called by notify().
 */
#include "module_scene/scene.h"

#include "kernel/log/logger.h"
#include "kernel/main/eventmanager.h"
#include "kernel/util/zobserver.h"
#include "module_scene/handlelist.h"
#include "module_scene/numberedelement.h"
#include "module_scene/scenecoordinatesystem.h"
#include "module_scene/sceneelementfactory.h"
#include "module_scene/sceneevents.h"

#include <QScopeGuard>

#include <cmath>
#include <limits>

using zeb::log::Logger;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

using SceneGuard = std::lock_guard<Scene>;
using ListGuard = std::lock_guard<std::mutex>;

constexpr char LogSource[] = "module_scene/scene";
// These names are compared with getTypeName(), so they have to match the elements' own type names
// exactly.
constexpr QLatin1String ClippingPlaneType("ClippingPlane");
constexpr QLatin1String LightSourceType("Lightsource");
constexpr QLatin1String LinesType("Lines");
constexpr QLatin1String SelectionNodeType("MultipleElementsSelection");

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
    // A size that is not finite counts as 0, so that one broken box cannot spoil the factor for
    // the whole scene.
    if (!element.hasScalingFactor() || !element.hasBoundingBox())
        return 0;
    const double size = element.getBoundingBox(false).getSize().length();
    return std::isfinite(size) ? size : 0;
}

/// The number n in "base_n" as the scene writes it, or 0.
std::size_t numberBehind(const QString& base, const QString& name)
{
    // At least the underscore and one digit have to follow the base.
    if (name.size() < base.size() + 2 || !name.startsWith(base) || name[base.size()] != '_')
        return 0;
    const QString digits = name.mid(base.size() + 1);
    const std::size_t number = digits.toUInt();
    // Turning the number back into text rejects other spellings: for the base "Part", "Part_3"
    // gives 3, but "Part_03" and "Part_x" give 0. A number too large for toUInt() also ends as 0.
    return QString::number(number) == digits ? number : 0;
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

    void update(void* data, void*) override
    {
        // The pointer carries a plain number here and must not be followed. Observers hear of
        // other changes too, but only a new transform marks the scene as changed.
        if (reinterpret_cast<std::intptr_t>(data) == SceneElement::CHANGED_TRANSFORM)
            m_Scene.m_Changed = true;
        m_Scene.notify(CHANGED_ELEMENT);
    }

private:
    Scene& m_Scene;
};

Scene::Numbers::Numbers(int available)
    : count(available)
{
    freeAll();
}

void Scene::Numbers::freeAll()
{
    free.fill(true);
}

// Gives the lowest free number below count, or -1 when they are all taken. Entries of the array
// from count on are never handed out.
int Scene::Numbers::findFree() const
{
    const auto end = free.begin() + count;
    const auto found = std::find(free.begin(), end, true);
    return found == end ? -1 : int(found - free.begin());
}

Scene::Scene()
    : mp_ElementObserver(new SceneElementObserver(*this))
    , m_TransformLock(
          [this](bool isLocked) { fire(isLocked ? events::SCENE_TRANSFORM_LOCKED : events::SCENE_TRANSFORM_UNLOCKED); })
    , m_StructureLock([this](bool isLocked) {
        // The pointer is to the callback's own parameter, so a handler may read it only during the
        // event.
        fire(isLocked ? events::SCENE_STRUCTURE_LOCKED : events::SCENE_STRUCTURE_UNLOCKED, &isLocked);
    })
{
    // Without events: who hears them would ask for the scene that is still being made.
    createRoot();
    enlist(m_Root.get());
    if (m_SelectionNode)
        enlist(m_SelectionNode.get());
    m_Changed = true;

    // Registers with this as the owner, which lets the destructor remove the handlers in one call.
    const auto listen = [this](unsigned long id, void (Scene::*handler)(const Event*)) {
        EventManager::registerEventFunction(
            id, new EventManager::Function([this, handler](const Event* event) { (this->*handler)(event); }), this,
            nullptr);
    };
    listen(events::SCENE_ELEMENT_FOCUSED, &Scene::elementFocused);
    listen(events::SCENE_ELEMENTS_SELECTION, &Scene::elementsSelected);
    listen(events::SCENE_ELEMENT_CHILDS_REORDERED, &Scene::childElementsReordered);
}

Scene::~Scene()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    // Parents and children hold each other.
    for (const auto& element : m_Elements) {
        // The observer belongs to the scene, and elements may live on through handles held
        // elsewhere; they must not keep a pointer to it.
        element->detachObserver(mp_ElementObserver.get());
        element->clearChilds();
    }
}

// The first call makes the scene, and other threads wait until it is done. The Scene constructor
// must not lead back here, since entering the same initialization again is undefined.
ZPointer<Scene> _GlobalScene()
{
    // Never destroyed: threads and modules may outlast the static objects.
    static const auto& scene = *new ZPointer<Scene>(new Scene);
    return scene;
}

// Only builds the nodes. The caller has to put them into m_Elements, by enlist() or
// addElementInternal(). The selection node stays null if the factory cannot make one.
void Scene::createRoot()
{
    m_Root = new SceneCoordinateSystem;
    m_SelectionNode = SceneElementFactory::getInstance()->createElement(SelectionNodeType);
    if (m_SelectionNode)
        m_Root->addChild(m_SelectionNode, true);
    updateRootUnit();
}

void Scene::addElement(SceneElement* element)
{
    // Holds the element for the whole call, whatever the init functions do with it.
    const ZPointer<SceneElement> handle(element);
    const SceneGuard guard(*this);
    // Set while setRootNode() takes in a new tree. Init functions that add elements then get here
    // on the same thread, when m_Root is still null; going on would create a second root.
    // setRootNode() adds the waiting elements at its end.
    if (mp_Pending) {
        const ListGuard listGuard(m_ListMutex);
        mp_Pending->push_back(handle);
        return;
    }
    if (isExisting(element))
        return;

    // A project that could not be loaded has left the scene without root.
    if (!m_Root) {
        createRoot();
        addElementInternal(m_Root.get());
        if (m_SelectionNode)
            addElementInternal(m_SelectionNode.get());
    }
    // Has to come before the element is listed, or it would find its own name taken.
    updateToFreeName(element);
    addElementInternal(element);
    if (!element->getParentSceneElement())
        m_Root->addChild(element, true);
    // Goes through a copy, because the init functions run for a child may change the parent's
    // list.
    for (const auto& child : List(element->getChilds()))
        if (!isExisting(child.get())) {
            updateToFreeName(child.get());
            addElementInternal(child.get());
        }

    m_Changed = true;
    sChangeInfos infos{0, element, nullptr};
    notify(CHANGED_STRUCTURE, &infos);
}

// Runs a fixed sequence: number, functions before adding, listing, scaling, functions by name,
// functions by type, event. Functions of the last two kinds can therefore find the element in the
// scene with its scale set. The name is not checked here; callers that need a free one call
// updateToFreeName() first.
void Scene::addElementInternal(SceneElement* element)
{
    if (Numbers* const numbers = numbersFor(element)) {
        auto* const numbered = static_cast<NumberedElement*>(element);
        // With no number left the element gets -1, which removeElementInternal() knows not to give
        // back.
        const int number = numbers->findFree();
        if (number >= 0)
            numbers->free[number] = false;
        if (number != numbered->getNumber())
            numbered->setNumber(number);
    }

    const auto callAll = [element](const InitFunctionList& functions) {
        for (const auto& entry : functions)
            entry.function(element, entry.data);
    };
    // Returns a copy, so that m_ListMutex is free while the functions run. It is not recursive,
    // and a function that registers another or looks up an element would otherwise block forever.
    const auto functionsOf = [this](const InitFunctions& functions, const QString& key) {
        const ListGuard guard(m_ListMutex);
        const auto found = functions.find(key);
        return found == functions.end() ? InitFunctionList() : found->second;
    };
    const QString type = element->getTypeName();

    {
        // While the first functions run, the element is not in m_Elements yet, but
        // getSceneElement() finds it through m_Adding. Adds started by such a function nest, so
        // taking off the last entry hits the right one.
        const auto setAdding = [this, element](bool isAdding) {
            const ListGuard guard(m_ListMutex);
            isAdding ? m_Adding.push_back(element) : m_Adding.pop_back();
        };
        setAdding(true);
        // Takes the entry off again even if a function throws.
        const auto atEnd = qScopeGuard([&] { setAdding(false); });
        callAll(functionsOf(m_InitByTypeBeforeAdd, type));
    }

    enlist(element);
    updateGlobalScalingFactor();

    // Read only now, as the functions before adding may have renamed the element.
    const QString name = element->getName();
    const InitFunctionList byName = functionsOf(m_InitByName, name);
    // Functions by name serve once. They are forgotten before they are called, so one that
    // registers anew for the same name is kept for the next element.
    forgetInitFunctions(name);
    callAll(byName);
    callAll(functionsOf(m_InitByType, type));
    fire(events::SCENE_ELEMENT_ADDED, element);
}

void Scene::enlist(SceneElement* element)
{
    // Attached before the lock is taken, so that no foreign code runs under m_ListMutex.
    element->attachObserver(mp_ElementObserver.get());
    const ListGuard guard(m_ListMutex);
    m_Elements.push_back(element);
}

void Scene::removeElement(SceneElement* element)
{
    const char* const refusal = element == m_Root.get()            ? "You aren't allowed to remove the root node!"
                                : element == m_SelectionNode.get() ? "You aren't allowed to remove the selection node!"
                                                                   : nullptr;
    if (refusal) {
        Logger::log(2000, LogSource, __LINE__, __func__, nullptr, "%s", refusal);
        return;
    }
    const ZPointer<SceneElement> handle(element);
    {
        const SceneGuard guard(*this);
        // An element that is not listed but hangs on a parent is still taken off it; with neither
        // there is nothing to do.
        if (!isExisting(element) && !element->getParentSceneElement())
            return;
        removeElementInternal(element);
        m_Changed = true;
    }
    sChangeInfos infos{1, element, nullptr};
    notify(CHANGED_STRUCTURE, &infos);
}

// Takes out the children first, then the element itself, and sends the event last, when neither
// tree nor list holds it any more. It does not refuse root or selection node, which clearScene()
// relies on.
void Scene::removeElementInternal(SceneElement* element)
{
    const ZPointer<SceneElement> handle(element);
    element->detachObserver(mp_ElementObserver.get());
    // Asks for the first child anew each time, since removing one changes the list being read.
    while (!element->getChilds().empty()) {
        const ZPointer<SceneElement> child = element->getChilds().front();
        if (child->getParentSceneElement().get() == element)
            removeElementInternal(child.get());
        // Some elements are listed by one that is not their parent.
        if (contains(element->getChilds(), child.get()))
            element->removeChild(child);
    }
    if (Numbers* const numbers = numbersFor(element)) {
        const int number = static_cast<NumberedElement*>(element)->getNumber();
        // Only a listed element gives its number back; otherwise removing it twice could free a
        // number that another element has received since. For the same reason this stands before
        // the element leaves m_Elements.
        if (number >= 0 && isExisting(element))
            numbers->free[number] = true;
    }
    dropFromSelection(element);
    if (const ZPointer<SceneElement> parent = element->getParentSceneElement())
        parent->removeChild(element);

    List removed;
    {
        const ListGuard guard(m_ListMutex);
        removed = takeOut(m_Elements, element);
    }
    // Functions still waiting for this name go too, so they cannot run for a later element of the
    // same name.
    forgetInitFunctions(element->getName());
    updateGlobalScalingFactor();
    fire(events::SCENE_ELEMENT_REMOVED, element);
}

void Scene::removeElementSubNodesOfType(SceneElement* parent, const QString& type)
{
    // A copy, because removeElement() takes the child out of the list being walked.
    for (const auto& child : List(parent->getChilds()))
        if (child->getTypeName() == type)
            removeElement(child.get());
}

// Empties the scene but keeps root and selection node, so it can be used on at once. A scene
// without root is left as it is, and observers are not told.
void Scene::cleanScene()
{
    {
        const SceneGuard guard(*this);
        if (!m_Root)
            return;
        // A copy again, walked from the back, so that children added last go first.
        const List children = m_Root->getChilds();
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (*child != m_SelectionNode)
                removeElement(child->get());
        clearSelectedPoints();
        m_ClippingPlaneNumbers.freeAll();
        m_LightSourceNumbers.freeAll();
        m_Measuring = 1;
        m_GlobalScalingFactor = 1;
        updateRootUnit();
        // Has to come after the removals, as removeElement() marks the scene as changed.
        m_Changed = false;
    }
    notify(CHANGED_STRUCTURE);
}

// Goes further than cleanScene(): root and selection node go as well. Until setRootNode() or
// addElement() provides a new root, m_Root is null, which other methods have to expect.
void Scene::clearScene()
{
    cleanScene();
    {
        const SceneGuard guard(*this);
        // Called directly because removeElement() refuses the selection node.
        if (m_SelectionNode)
            removeElementInternal(m_SelectionNode.get());
        List remaining;
        {
            const ListGuard listGuard(m_ListMutex);
            remaining.swap(m_Elements);
        }
        // The root is among these, with any element listed but not reached from it. They go
        // without a removal event.
        for (const auto& element : remaining) {
            element->detachObserver(mp_ElementObserver.get());
            dropFromSelection(element.get());
        }
        m_SelectionNode = {};
        m_Root = {};
    }
    notify(CHANGED_STRUCTURE);
}

// Replaces the whole scene by another tree, as when a project is loaded. A root of the wrong type
// is refused before anything is cleared, so the old scene then stays.
void Scene::setRootNode(const ZPointer<SceneElement>& newRoot)
{
    // The reference may be to a handle that clearScene() empties, even m_Root itself, so an own
    // handle is taken first.
    const ZPointer<SceneElement> root = newRoot;
    if (!root || root->getTypeName() != SceneCoordinateSystem::TypeName) {
        Logger::log(1000, LogSource, __LINE__, __func__, nullptr,
                    "Scene::setRootNode root nodes needs to be a CoordinateSystem!");
        return;
    }
    clearScene();
    {
        const SceneGuard guard(*this);
        {
            const ListGuard listGuard(m_ListMutex);
            // From here on addElement() only collects.
            mp_Pending = std::make_unique<List>();
        }
        ZPointer<SceneElement> selectionNode;
        List nodes;
        getAllNodes(root, nodes);
        // Names are taken over as they stand in the tree, without a search for free ones.
        for (const auto& node : nodes) {
            if (node->getTypeName() == SelectionNodeType)
                selectionNode = node;
            // A selection node lists elements that also stand elsewhere in the tree.
            if (!isExisting(node.get()))
                addElementInternal(node.get());
        }
        for (const auto& node : nodes)
            if (node->getTypeName() == LinesType)
                node->updateData();
        if (!selectionNode) {
            selectionNode = SceneElementFactory::getInstance()->createElement(SelectionNodeType);
            if (selectionNode) {
                root->addChild(selectionNode, true);
                addElementInternal(selectionNode.get());
            }
        }
        m_Root = root;
        m_SelectionNode = selectionNode;
        updateRootUnit();

        std::unique_ptr<List> pending;
        {
            const ListGuard listGuard(m_ListMutex);
            // Functions for names that did not turn up are dropped, so they don't run for an
            // unrelated element later.
            m_InitByName.clear();
            // Must be null again before the loop below, or addElement() would only queue the
            // elements once more.
            pending.swap(mp_Pending);
        }
        for (const auto& element : *pending)
            addElement(element.get());
        // Adding the waiting elements has marked the scene as changed; a scene just set counts as
        // unchanged.
        m_Changed = false;
    }
    notify(CHANGED_STRUCTURE);
}

// Leaves a name that is not in use alone, otherwise appends the lowest free number. With "Part",
// "Part_1" and "Part_3" listed, a new "Part" becomes "Part_2". The name is not taken apart, so a
// second "Part_1" becomes "Part_1_1".
void Scene::updateToFreeName(SceneElement* element)
{
    const QString base = element->getName();
    bool isTaken = false;
    std::vector<bool> takenNumbers;
    {
        const ListGuard guard(m_ListMutex);
        // With n elements at most n of the numbers 1 to n + 1 can be taken, so the search below
        // always finds one. Larger numbers, such as 900 in a small scene, don't matter and are
        // passed over.
        takenNumbers.resize(m_Elements.size() + 2);
        takenNumbers[0] = true;
        for (const auto& other : m_Elements) {
            const QString name = other->getName();
            isTaken = isTaken || name == base;
            const std::size_t number = numberBehind(base, name);
            if (number < takenNumbers.size())
                takenNumbers[number] = true;
        }
    }
    if (!isTaken)
        return;
    const auto free = std::find(takenNumbers.begin(), takenNumbers.end(), false);
    element->setName(base + "_" + QString::number(free - takenNumbers.begin()));
}

// Returns a copy, so callers can walk it without a lock and its handles keep the elements alive,
// even if some leave the scene meanwhile.
Scene::List Scene::getElements() const
{
    const ListGuard guard(m_ListMutex);
    return m_Elements;
}

// Puts a node before its children. An element listed under two nodes comes out twice, so callers
// have to expect duplicates.
void Scene::getAllNodes(const ZPointer<SceneElement>& node, List& out)
{
    out.push_back(node);
    for (const auto& child : node->getChilds())
        getAllNodes(child, out);
}

ZPointer<SceneElement> Scene::getSceneElement(QString name) const
{
    const auto hasName = [&name](const SceneElement& element) { return element.getName() == name; };
    const ListGuard guard(m_ListMutex);
    const auto found = findFirst(m_Elements, hasName);
    return found ? found : findFirst(m_Adding, hasName);
}

// While a new tree is taken in, this also finds elements that wait to be added;
// getSceneElementsOfType() does not.
ZPointer<SceneElement> Scene::getFirstSceneElementByType(QString type) const
{
    const auto hasType = [&type](const SceneElement& element) { return element.getTypeName() == type; };
    const ListGuard guard(m_ListMutex);
    const auto found = findFirst(m_Elements, hasType);
    return found || !mp_Pending ? found : findFirst(*mp_Pending, hasType);
}

Scene::List Scene::getSceneElementsOfType(const QString& type) const
{
    List result = getElements();
    result.remove_if([&type](const auto& element) { return element->getTypeName() != type; });
    return result;
}

bool Scene::isNameAvailable(QString name) const
{
    const ListGuard guard(m_ListMutex);
    return !findFirst(m_Elements, [&name](const SceneElement& element) { return element.getName() == name; });
}

bool Scene::isExisting(const SceneElement* element) const
{
    const ListGuard guard(m_ListMutex);
    return contains(m_Elements, const_cast<SceneElement*>(element));
}

// Looks at what the scene holds, not at m_Changed: a scene whose last model was removed is clean,
// though it has changed.
bool Scene::isClean() const
{
    const List elements = getElements();
    return std::all_of(elements.begin(), elements.end(), [this](const auto& element) {
        return element == m_Root || element == m_SelectionNode || element->isInternal();
    });
}

// Without a node it logs the flat list first and then the tree from the root, which shows where
// the two differ.
void Scene::dumpTree(SceneElement* node, int depth)
{
    const auto log = [](const QString& line) {
        // The text goes in as an argument, so a percent sign in an element's name is not read as a
        // format.
        Logger::log(4000, LogSource, __LINE__, "dumpTree", nullptr, "%s", line.toUtf8().constData());
    };
    const auto describe = [](const SceneElement* element) {
        return QString::asprintf("%s (%p)", element ? element->getName().toUtf8().constData() : "",
                                 static_cast<const void*>(element));
    };
    if (!node) {
        const List elements = getElements();
        log(QString("ElementList [# %1]").arg(elements.size()));
        log("====================");
        for (const auto& element : elements)
            log(describe(element.get()));
        log("");
        log("Tree");
        log("====");
        node = m_Root.get();
    }
    if (!node)
        return;
    log(QString("%1%2 [# childs: %3, parent: %4]")
            .arg(QString(depth, '\t'), describe(node), QString::number(node->getChilds().size()),
                 describe(node->getParentSceneElement().get())));
    for (const auto& child : node->getChilds())
        dumpTree(child.get(), depth + 1);
}

// Brings the flat list into the new order of the children by moving them to its end one after
// another. With A, B, C, D listed and the children now C, B, the list becomes A, D, C, B.
void Scene::childElementsReordered(const Event* event)
{
    auto* const parent = static_cast<SceneElement*>(event->getSender());
    const SceneGuard guard(*this);
    if (!m_Root || (parent != m_Root.get() && !m_Root->hasAsChild(parent, true))) {
        Logger::log(2000, LogSource, __LINE__, __func__, nullptr, "Element '%s' is not a (sub-)child of the rootnode",
                    parent->getName().toUtf8().constData());
        return;
    }
    const ListGuard listGuard(m_ListMutex);
    for (const auto& child : parent->getChilds())
        m_Elements.splice(m_Elements.end(), takeOut(m_Elements, child.get()));
}

void Scene::setMeasuring(double measuring)
{
    // updateRootUnit() divides by this value, so zero, negative, tiny and non-finite ones are
    // refused and the old one stays.
    if (!std::isfinite(measuring) || measuring < zeb::math::NumericTraits<double>::Epsilon) {
        Logger::log(2000, LogSource, __LINE__, __func__, nullptr, "Measuring cannot be 0.0");
        return;
    }
    m_Measuring = measuring;
    updateRootUnit();
    for (const auto& lines : getSceneElementsOfType(LinesType))
        lines->updateData();
    fire(events::SCENE_MEASURING_CHANGED, &measuring);
    m_Changed = true;
}

// Chooses the factor that brings the largest or the smallest element, depending on the mode, to a
// diagonal of 100. For diagonals of 50 and 200 that is 0.5 by the largest and 2 by the smallest.
void Scene::updateGlobalScalingFactor()
{
    const List elements = getElements();
    double largest = 0;
    double smallest = std::numeric_limits<double>::max();
    // Elements of size 0 are left out; as the smallest they would lead to a division by zero.
    for (const auto& element : elements)
        if (const double size = sizeForScaling(*element)) {
            largest = std::max(largest, size);
            smallest = std::min(smallest, size);
        }
    double factor = 1;
    if (largest > 0) {
        factor = 100 / (m_ScaleMode == SCALE_LARGEST ? largest : smallest);
        // Set even if the factor is the same as before, since an element just added does not have
        // it yet.
        for (const auto& element : elements)
            element->setScalingFactor(factor);
    }
    forceScaleFactor(factor);
}

// Sends the event only if the value differs, so adding an element that leaves the scale alone
// stays quiet. The elements' own factors are not touched, and the next element added or removed
// works the factor out anew.
void Scene::forceScaleFactor(double factor)
{
    if (m_GlobalScalingFactor.exchange(factor) == factor)
        return;
    updateRootUnit();
    fire(events::SCENE_GLOBALSCALING_CHANGED, &factor);
}

void Scene::updateRootUnit()
{
    // The cast holds because createRoot() makes this type and setRootNode() accepts no other.
    if (m_Root)
        static_cast<SceneCoordinateSystem*>(m_Root.get())->setUnit(m_GlobalScalingFactor / m_Measuring);
}

void Scene::setScaleMode(SCALEMODE mode)
{
    if (m_ScaleMode == mode)
        return;
    m_ScaleMode = mode;
    updateGlobalScalingFactor();
}

// Callers cast an element to NumberedElement when this returns a set of numbers, so a type added
// here has to derive from it.
Scene::Numbers* Scene::numbersFor(const SceneElement* element)
{
    const QString type = element->getTypeName();
    return type == ClippingPlaneType ? &m_ClippingPlaneNumbers
           : type == LightSourceType ? &m_LightSourceNumbers
                                     : nullptr;
}

// Runs for elements added from now on, after they are listed; those already in the scene are not
// visited. Unlike functions by name, these stay registered.
void Scene::registerInitFunctionForElementType(const QString& type, InitFunction function, void* data)
{
    const ListGuard guard(m_ListMutex);
    m_InitByType[type].push_back({std::move(function), data});
}

void Scene::registerInitFunctionForElementName(const QString& name, InitFunction function, void* data)
{
    const ListGuard guard(m_ListMutex);
    m_InitByName[name].push_back({std::move(function), data});
}

void Scene::registerInitFunctionForElementTypeBeforeAdd(const QString& type, InitFunction function, void* data)
{
    const ListGuard guard(m_ListMutex);
    m_InitByTypeBeforeAdd[type].push_back({std::move(function), data});
}

void Scene::forgetInitFunctions(const QString& name)
{
    const ListGuard guard(m_ListMutex);
    m_InitByName.erase(name);
}

void Scene::lock()
{
    // Has to allow the same thread to lock again: cleanScene() holds the lock while it calls
    // removeElement(), which takes it too.
    m_Mutex.lock();
}

void Scene::unlock()
{
    m_Mutex.unlock();
}

bool Scene::tryLock()
{
    return m_Mutex.try_lock();
}

void Scene::transformLock()
{
    m_TransformLock.lock();
}

void Scene::transformUnlock()
{
    m_TransformLock.unlock();
}

bool Scene::isTransformLocked() const
{
    return m_TransformLock.isLocked();
}

void Scene::structureLock()
{
    m_StructureLock.lock();
}

void Scene::structureUnlock()
{
    m_StructureLock.unlock();
}

bool Scene::isStructureLocked() const
{
    return m_StructureLock.isLocked();
}

void Scene::triggerUpdate()
{
    fire(events::SCENE_REDRAW);
}

void Scene::notify(unsigned int cause, sChangeInfos* infos)
{
    // The cause can be read only while the observers are being told. Bits are added rather than
    // assigned, so a different cause notified from within an observer leaves the outer one in
    // place.
    m_ChangeCause |= cause;
    informObservers(infos);
    m_ChangeCause &= ~cause;
}

void Scene::fire(unsigned long id, const void* data)
{
    // Several callers pass the address of a local variable, so handlers must not keep the data
    // pointer.
    EventManager::fireEvent(Event(id, data, this));
}

} // namespace zeb::scene
