import { phoneNav } from "@/lib/phone/phone-nav";
import type { useStore } from "@/store";
import { clickTourAnchor, findTourAnchor } from "./anchors";

/** The parts of the app that the guided tour opens and closes itself. */
export type TourAction =
  "openComputer" | "closeComputer" | "openTools" | "openApps" | "closeApps" | "openAutomations" | "backToChat";

/** The actions that a click on the highlighted control performs itself. After such a click, the tour skips them. */
export const OPENING_TOUR_ACTIONS: ReadonlySet<TourAction> = new Set([
  "openComputer",
  "openTools",
  "openApps",
  "openAutomations",
]);

/** Opens or closes a part of the screen for the tour. Does nothing if it is already open or closed. */
export function runTourAction(action: TourAction, { state, dispatch }: ReturnType<typeof useStore>): void {
  const { computerOpen, pluginsOpen, activeView } = state();
  switch (action) {
    case "openComputer":
      if (!computerOpen) dispatch({ type: "toggleComputer", open: true });
      break;
    case "closeComputer":
      if (computerOpen) dispatch({ type: "toggleComputer", open: false });
      break;
    case "openTools": {
      const button = findTourAnchor("tools");
      if (button?.ariaExpanded !== "true") button?.click();
      break;
    }
    case "openApps":
      if (!pluginsOpen && !clickTourAnchor("nav-apps")) dispatch({ type: "togglePlugins", open: true });
      break;
    case "closeApps":
      if (pluginsOpen) dispatch({ type: "togglePlugins", open: false });
      break;
    case "openAutomations":
      if (activeView !== "routines" && !clickTourAnchor("nav-automations")) dispatch({ type: "showRoutines" });
      break;
    case "backToChat":
      dispatch({ type: "showChat" });
      phoneNav.openChat();
      break;
  }
}
