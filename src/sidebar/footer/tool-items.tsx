import { CalendarClock, ListChecks, Plug, Rocket, Store, Sun } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useSimpleMode } from "@/lib/layout/simple-mode";
import { type AppAction, useAppStore, useDispatch } from "@/store";
import type { SidebarMenuItem } from "./sidebar-popover-menu";

/** Pages hidden in simple mode. */
const NOT_SIMPLE: readonly string[] = ["deployments", "marketplace"];

/** The tools menu's items: one per app-wide page. */
export function useToolItems(): readonly SidebarMenuItem[] {
  const dispatch = useDispatch();
  const isSimple = useSimpleMode();
  const activeView = useAppStore((state) => state.activeView);
  const hasFailedRun = useAppStore(({ routineRuns }) =>
    routineRuns.some(({ status, seenAt }) => (status === "failed" || status === "missed") && !seenAt),
  );
  const toolItem = (
    screen: string,
    label: string,
    icon: SidebarMenuItem["icon"],
    action: AppAction,
  ): SidebarMenuItem => ({
    key: screen,
    label,
    icon,
    isActive: screen === activeView,
    onSelect: () => dispatch(action),
  });
  const items: readonly SidebarMenuItem[] = [
    toolItem("today", translate("chat.day.today"), <Sun />, { type: "showToday" }),
    toolItem("responsibilities", translate("responsibilities.title"), <ListChecks />, { type: "showResponsibilities" }),
    {
      ...toolItem("routines", translate("sidebar.nav.automations"), <CalendarClock />, { type: "showRoutines" }),
      tourId: "nav-automations",
      attention: hasFailedRun ? "danger" : undefined,
    },
    {
      ...toolItem("connected-apps", translate("sidebar.nav.connectedApps"), <Plug />, {
        type: "togglePlugins",
        open: true,
      }),
      tourId: "nav-apps",
    },
    toolItem("deployments", translate("sidebar.nav.deployments"), <Rocket />, { type: "showDeployments" }),
    toolItem("marketplace", translate("sidebar.nav.marketplace"), <Store />, { type: "showMarketplace" }),
  ];
  return items.filter(({ key }) => !(isSimple && NOT_SIMPLE.includes(key)));
}
