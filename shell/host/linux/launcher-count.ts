import { DESKTOP_ENTRY } from "./desktop-entry";
import type { SessionBus } from "./session-bus";

const LAUNCHER = "com.canonical.Unity.LauncherEntry";

/** Shows a count on the app's icon in docks that support it; 0 removes it. */
export function setLauncherCount(bus: SessionBus, count: number): void {
  const properties = [
    ["count", ["x", count]],
    ["count-visible", ["b", count > 0]],
  ];
  const body = [`application://${DESKTOP_ENTRY}`, properties];
  bus.emit("/com/canonical/unity/launcherentry/orvane", LAUNCHER, "Update", "sa{sv}", body);
}
