import type { CodeRuntime, WindowChrome, WindowManagerOptions } from "@shared/code/desktop-modules";
import { z } from "zod";

/** The position of the macOS window buttons, centred in the page's 54 px header. */
const MAC_BUTTON_POSITION = { x: 16, y: 20 };

const chromeReport = z.object({ backgroundColor: z.string().regex(/^#[\da-f]{3,8}$/i) });

export function register(runtime: CodeRuntime, { setBadgeCount, onChrome }: WindowManagerOptions): void {
  runtime.handle("havrel:window:setBadgeCount", (_page, count) => setBadgeCount(count));
  runtime.handle("havrel:window:updateChrome", (page, chrome) => onChrome(page, chromeReport.parse(chrome)));
}

export function withMacControls(chrome: WindowChrome): WindowChrome {
  return { ...chrome, buttonPosition: MAC_BUTTON_POSITION };
}
