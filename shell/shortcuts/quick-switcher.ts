import type { GlobalShortcuts } from "./global-shortcuts";

/** The possible shortcuts, in order of preference. They use the Control key on macOS too. */
const ACCELERATORS = ["Control+Alt+Space", "Control+Shift+Space", "Control+Alt+K"] as const;

/** Registers the first shortcut that is available. `open` receives it, so that the page can display it. */
export async function registerQuickSwitcher(
  shortcuts: GlobalShortcuts,
  open: (accelerator: string) => void,
): Promise<void> {
  const [preferred] = ACCELERATORS;
  for (const accelerator of ACCELERATORS) {
    const release = await shortcuts
      .register(accelerator, () => open(accelerator))
      .catch((error) => console.warn(`[orvane] could not register ${accelerator}:`, error));
    if (!release) continue;
    if (accelerator !== preferred) {
      console.info(`[orvane] quick switcher on ${accelerator} (${preferred} is held by another app)`);
    }
    return;
  }
  console.warn("[orvane] every quick switcher shortcut is held by another app; it stays in-app only");
}
