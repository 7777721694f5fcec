#pragma once

#include "kernel/gui/deferredupdate.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/gui/shownelement.h"
#include "module_scene/tree/scene.h"

namespace zeb::gui {

/// Keeps a panel up to date with the scene. A change of the scene does not wait for the panel,
/// many changes cause one refresh, and none comes after the refresher is gone. Until then the panel may
/// show elements that have been removed, so it remembers them as ShownElement.
class Refresher : public DeferredUpdate
{
public:
    /// Asks for a refresh whenever the observed object changes. Must not outlive that.
    class Watch : public zeb::util::ZObserver
    {
    public:
        Watch(Refresher& refresher, zeb::util::ZObservedClass& observed);
        ~Watch() override;

        void update(void*, void*) override;

    private:
        Refresher& m_Refresher;
        zeb::util::ZObservedClass& m_Observed;
    };

    using DeferredUpdate::DeferredUpdate;
    ~Refresher();

    /// A null sender means any.
    void follow(std::initializer_list<unsigned long> events, const void* sender = nullptr);

private:
    void eventFired(const zeb::main::Event* event);
};

} // namespace zeb::gui
