import { parseAccelerator } from "../host/accelerator";
import type { SystemDesktop } from "../host/system-desktop";

/** Keyboard shortcuts that work while another program has the focus. */
export interface GlobalShortcuts {
  /**
   * Registers a chord such as "Control+Alt+Space". Resolves to the function that releases it, or to undefined if the
   * system does not offer such shortcuts or another program holds the chord.
   */
  register(accelerator: string, pressed: () => void): Promise<(() => void) | undefined>;
}

export function globalShortcuts(desktop: Promise<SystemDesktop>): GlobalShortcuts {
  return {
    async register(accelerator, pressed) {
      return (await desktop).grabHotKey(parseAccelerator(accelerator), pressed);
    },
  };
}
