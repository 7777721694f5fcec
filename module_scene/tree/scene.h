#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/elements/selectedpoint.h"
#include "module_scene/tree/announcedlock.h"
#include "module_scene/tree/elementlist.h"
#include "module_scene/tree/sceneelement.h"
#include "module_scene/tree/scenemutex.h"

#include <boost/function.hpp>

#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <optional>

namespace zeb::scene {

/// The tree of elements, with their names, the focus, the selection and the selected points.
///
/// Any thread may call it, and needs no lock for that. Lists and handles are returned as copies, at
/// once, even while another thread holds the scene's lock. Changes of the structure and of the selection take the
/// lock themselves; a caller takes it only to keep these as they are over several calls.
class Scene : public zeb::util::ZObservedClass
{
public:
    /// Which element is brought to the size 100.
    enum SCALEMODE { SCALE_SMALLEST = 0, SCALE_LARGEST = 1 };
    /// What a click in the view selects.
    enum SELECTIONCOMMANDTYPE {
        SELECT_NOTHING = 0,
        SELECT_ELEMENT = 1,
        SELECT_FACE = 2,
        SELECT_NEAREST_VERTEX = 3,
        SELECT_POINT = 4
    };
    enum CHANGECAUSE { CHANGED_STRUCTURE = 1, CHANGED_ELEMENT = 2 };

    /// Observers get it as data when an element was added or removed.
    struct sChangeInfos
    {
        unsigned int kind; ///< 0 added, 1 removed; the scene tree panel has further kinds of its own.
        SceneElement* element;
        SceneElement* other;
    };

    using List = SceneElement::List;
    using PointList = std::list<zeb::util::ZPointer<SelectedPoint>>;
    using InitFunction = boost::function<void(SceneElement*, void*)>;

    Scene();
    ~Scene() override;

    // Structure

    /// Gives the element a free name and hangs it under the root when it has no parent; its direct
    /// children come along.
    void addElement(SceneElement* element);
    void removeElement(SceneElement* element);
    void removeElementSubNodesOfType(SceneElement* parent, const QString& type);
    /// Leaves the root and the selection node.
    void cleanScene();
    /// Leaves nothing, also no root, until setRootNode() or addElement().
    void clearScene();
    /// Takes over a whole tree; its root has to be a coordinate system.
    void setRootNode(const zeb::util::ZPointer<SceneElement>& root);
    /// Lists them behind all others, in this order.
    void listLast(const List& order);
    void updateToFreeName(SceneElement* element);

    /// All elements in the order in which they are drawn and listed.
    List getElementList() const;
    zeb::util::ZPointer<SceneElement> getRootNode() const { return m_Root.get(); }
    zeb::util::ZPointer<SceneElement> getSelectionNode() const { return m_SelectionNode.get(); }
    /// Appends the node and all below it, parents first.
    static void getAllNodes(const zeb::util::ZPointer<SceneElement>& node, List& out);
    zeb::util::ZPointer<SceneElement> getSceneElement(QString name) const;
    zeb::util::ZPointer<SceneElement> getFirstSceneElementByType(QString type) const;
    List getSceneElementsOfType(const QString& type) const;
    bool isNameAvailable(QString name) const;
    bool isExisting(const SceneElement* element) const;
    /// Whether the user has added nothing.
    bool isClean() const;
    /// Writes the tree to the log.
    void dumpTree(SceneElement* node = nullptr, int depth = 0);

    // Focus and selection

    void setFocus(const SceneElement* element);
    zeb::util::ZPointer<SceneElement> getFocusedNode() const;
    List getSelectedElements() const;
    bool isElementSelected(const zeb::util::ZPointer<SceneElement>& element) const;

    /// The number for switchSelectionMode().
    unsigned int registerSelectionMode(const QString& command, SELECTIONCOMMANDTYPE type);
    /// 0 switches selection off.
    void switchSelectionMode(unsigned int mode);
    QString getCurrentSelectionCommand() const;
    SELECTIONCOMMANDTYPE getCurrentSelectionType() const;

    // Selected points, in the order in which they were picked

    void addSelectedPoint(SelectedPoint* point);
    /// A point in scene coordinates on the element, or on the root when there is none.
    void addSelectedPoint(const zeb::math::Vector4& point, SceneElement* element);
    void removeSelectedPoint(SelectedPoint* point);
    void removeSelectedPoint(unsigned int index);
    void clearSelectedPoints();
    void replaceSelectedPoints(const PointList& points);
    PointList getSelectedPoints() const { return m_SelectedPoints.get(); }

    // Measure and scaling

    double getMeasuring() const { return m_Measuring; }
    void setMeasuring(double measuring);
    /// Brings models of any unit to a size that can be shown.
    double getGlobalScalingFactor() const { return m_GlobalScalingFactor; }
    void updateGlobalScalingFactor();
    /// Does not tell the elements.
    void forceScaleFactor(double factor);
    SCALEMODE getScaleMode() const { return m_ScaleMode; }
    void setScaleMode(SCALEMODE mode);

    // Numbers of clipping planes and lights: the lowest free one, or -1

    int findFreeClippingPlaneNumber() const;
    int findFreeLightSourceNumber() const;
    /// Six flags, true while the number is free.
    std::vector<bool> getAvailableClippingPlanes() const { return m_FreeClippingPlanes.get(); }
    /// Seven of them.
    std::vector<bool> getAvailableLightSources() const { return m_FreeLightSources.get(); }

    // Functions that are called with elements that are added

    void registerInitFunctionForElementType(const QString& type, InitFunction function, void* data);
    /// For the next element of that name only; it may come after the caller has gone.
    void registerInitFunctionForElementName(const QString& name, InitFunction function, void* data);
    void registerInitFunctionForElementTypeBeforeAdd(const QString& type, InitFunction function, void* data);

    // Locks; SceneLocker holds them for a scope

    /// Recursive. The application thread goes on serving workers while it waits.
    void lock() { m_Mutex.lock(); }
    void unlock() { m_Mutex.unlock(); }
    bool tryLock() { return m_Mutex.try_lock(); }
    void transformLock() { m_TransformLock.lock(); }
    void transformUnlock() { m_TransformLock.unlock(); }
    bool isTransformLocked() const { return m_TransformLock.isLocked(); }
    void structureLock() { m_StructureLock.lock(); }
    void structureUnlock() { m_StructureLock.unlock(); }
    bool isStructureLocked() const { return m_StructureLock.isLocked(); }

    /// Whether the scene differs from the last saved or loaded state.
    bool isChanged() const { return m_Changed; }
    void setChanged(bool changed) { m_Changed = changed; }
    /// For an observer in its update(): the CHANGECAUSE that the calling thread is telling, or 0.
    unsigned int getChangeCause() const;
    /// Has all views drawn again.
    void triggerUpdate();

private:
    class SceneElementObserver;
    struct sSelectionInfos
    {
        QString command;
        SELECTIONCOMMANDTYPE type = SELECT_NOTHING;
    };
    struct tInitFunctionListEntry
    {
        InitFunction function;
        void* data;
    };
    using InitFunctionList = std::list<tInitFunctionListEntry>;
    using InitFunctions = zeb::util::Guarded<std::map<QString, InitFunctionList>>;
    using FreeNumbers = zeb::util::Guarded<std::vector<bool>>;

    struct Elements
    {
        ElementList listed;
        /// About to be added; found by name.
        List adding;
        /// While setRootNode() runs, elements queue here.
        std::optional<List> pending;
    };
    struct Selection
    {
        zeb::util::ZPointer<SceneElement> focus;
        List elements;
    };
    struct SelectionModes
    {
        unsigned int current = 0;
        std::map<unsigned int, sSelectionInfos> registered;
    };

    void createRoot();
    void installTree(const zeb::util::ZPointer<SceneElement>& root);
    void dropAllElements();
    void addElementInternal(SceneElement* element);
    void removeElementInternal(SceneElement* element);
    void enlist(SceneElement* element);
    void callInitFunctionsForElementTypeBeforeAdd(SceneElement* element);
    void callInitFunctionsForElementType(SceneElement* element);
    void callInitFunctionsForElementName(SceneElement* element);
    static void callInitFunctions(const InitFunctions& functions, SceneElement* element);
    InitFunctionList takeInitFunctions(const QString& name);
    void notify(unsigned int cause, sChangeInfos* infos = nullptr);
    void fire(unsigned long id, const void* data = nullptr);
    bool isFromOtherScene(const zeb::main::Event* event) const;
    void announcePoints(unsigned long event, const SelectedPoint* point);
    /// Null for types without numbers.
    FreeNumbers* numbersFor(const SceneElement* element);
    void freeAllNumbers();
    void updateScalingFor(SceneElement* cameOrWent);
    void updateRootUnit();

    void elementFocused(const zeb::main::Event* event);
    void elementsSelected(const zeb::main::Event* event);
    void childElementsReordered(const zeb::main::Event* event);
    bool isInTree(const SceneElement* element) const;
    void setSelection(const zeb::util::ZPointer<SceneElement>& focus, const List& selected);
    void setGroup(const List& members);
    void dropFromSelection(SceneElement* element);
    sSelectionInfos getCurrentSelectionMode() const;

    zeb::util::Guarded<Elements> m_Elements;
    zeb::util::Guarded<zeb::util::ZPointer<SceneElement>> m_Root;
    const std::unique_ptr<SceneElementObserver> mp_ElementObserver;

    zeb::util::Guarded<Selection> m_Selection;
    zeb::util::Guarded<zeb::util::ZPointer<SceneElement>> m_SelectionNode;
    zeb::util::Guarded<SelectionModes> m_SelectionModes;
    zeb::util::Guarded<PointList> m_SelectedPoints;

    SceneMutex m_Mutex;
    AnnouncedLock m_TransformLock;
    AnnouncedLock m_StructureLock;
    FreeNumbers m_FreeClippingPlanes;
    FreeNumbers m_FreeLightSources;
    std::atomic<bool> m_Changed{false};
    std::atomic<double> m_Measuring{1};
    std::atomic<double> m_GlobalScalingFactor{1};
    /// The factor that all elements were told; none while no element has a size. Under the scene's lock.
    std::optional<double> m_ElementScaling;
    std::atomic<SCALEMODE> m_ScaleMode{SCALE_LARGEST};
    InitFunctions m_InitByName;
    InitFunctions m_InitByType;
    InitFunctions m_InitByTypeBeforeAdd;
};

/// The scene that every module works on, made when first asked for. It needs no window.
zeb::util::ZPointer<Scene> _GlobalScene();

} // namespace zeb::scene
