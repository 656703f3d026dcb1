import { parseAccelerator } from "../host/accelerator";
import type { XDisplay } from "../host/linux/x-display";
import { grabHotKey } from "../host/linux/x-hot-keys";

/** Keyboard shortcuts that work while another program has the focus. */
export interface GlobalShortcuts {
  /**
   * Registers a chord such as "Control+Alt+Space". Resolves to the function that releases it, or to undefined if the
   * system does not offer such shortcuts or another program holds the chord.
   */
  register(accelerator: string, pressed: () => void): Promise<(() => void) | undefined>;
}

export function globalShortcuts(display: Promise<XDisplay | undefined>): GlobalShortcuts {
  return {
    async register(accelerator, pressed) {
      const connected = await display;
      return connected && grabHotKey(connected, parseAccelerator(accelerator), pressed);
    },
  };
}
